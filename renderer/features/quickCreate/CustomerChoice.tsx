/*
 * Offers customers in a combobox fed by a debounced search, together with the current value and an
 * optional original, so that those two keep their labels when the search doesn't return them.
 * Choosing an entry looks its id up among the choices and passes the whole customer on. Creating
 * one opens a dialog whose result goes to the same onChange.
 */
import { useState } from 'react';
import { useApp } from '../../core/app.ts';
import { useQuery } from '../../core/queries.ts';
import { useCustomerT } from '../../core/tradeTerms.ts';
import { Combobox, useDebounced } from '../../kit/index.ts';
import { QuickCustomerDialog } from './QuickPartyDialogs.tsx';

export type ChosenCustomer = {
  id: number;
  name: string;
  phone: string | null;
  code?: string | null;
  email?: string | null;
  customer_group_id?: number | null;
};

type Props = {
  value: ChosenCustomer | null;
  onChange: (customer: ChosenCustomer | null) => void;
  /** Stays among the choices whatever is searched for. */
  original?: ChosenCustomer | null;
  placeholder: string;
  /** Where the customer is optional: the label of a first entry that clears the choice. */
  none?: string;
  /** A filter offers no new ones. */
  existing?: boolean;
  'aria-label'?: string;
};

/** Chooses a named customer, or creates one. Never offers the walk-in customer. */
export function CustomerChoice({ value, onChange, original, none, existing, ...props }: Props) {
  const customerT = useCustomerT();
  // Needs both the permission and a use that isn't a filter. Otherwise the combobox gets no create
  // handler.
  const mayCreate = useApp((app) => app.can('customer.manage')) && !existing;
  const [text, setText] = useState('');
  // Null means the dialog is closed, so even an empty name opens it.
  const [newName, setNewName] = useState<string | null>(null);
  const q = useDebounced(text, 200).trim();
  // An empty search is sent too, so there can be choices before anything is typed.
  const found = useQuery('customers.search', { q }, { keepPrevious: true }).data ?? [];
  // Keyed by the id as a string, as the combobox handles it. The first entry for an id wins: if
  // customer 7 is both found and the value, the found row is used and 7 is listed once.
  const choices = new Map<string, ChosenCustomer>();
  for (const customer of [...found.filter((row) => !row.is_walk_in), value, original]) {
    if (customer && !choices.has(String(customer.id))) choices.set(String(customer.id), customer);
  }
  return (
    <>
      <Combobox
        value={String(value?.id ?? '')}
        onChange={(id) => onChange(choices.get(id) ?? null)}
        onQuery={setText}
        options={[
          ...(none ? [{ value: '', label: none }] : []),
          ...[...choices].map(([id, { name, phone, code, email }]) => ({
            value: id,
            label: name,
            hint: phone ?? undefined,
            keywords: [code, email].join(' '),
          })),
        ]}
        {...props}
        onCreate={mayCreate ? setNewName : undefined}
        createLabel={(name) => customerT('common.quick_create.new_customer', { name })}
        createBlankLabel={customerT('common.quick_create.new_customer_blank')}
      />
      <QuickCustomerDialog
        open={newName !== null}
        initialName={newName ?? ''}
        onClose={() => setNewName(null)}
        onCreated={onChange}
      />
    </>
  );
}
