import { useState } from 'react';
import type { Supplier } from '../../../main/services/purchasing/records.ts';
import { useApp } from '../../core/app.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { Combobox, type ComboboxOption, useDebounced } from '../../kit/index.ts';
import { QuickSupplierDialog } from './QuickPartyDialogs.tsx';

type Props = {
  value: number | null;
  onChange: (id: number | null, supplier?: Supplier) => void;
  placeholder?: string;
  /** The label of a first choice that stands for no supplier. */
  none?: string;
  /** A filter offers no new ones. */
  existing?: boolean;
  'aria-label'?: string;
};

/** Whether the shop keeps suppliers, and the person may see them. Without that, a form has no {@link SupplierChoice}. */
export function useSeesSuppliers(): boolean {
  return useApp((app) => app.can('supplier.view') && app.moduleOn('suppliers'));
}

/** Chooses a supplier, or creates one. The newest 200 are listed, and typing finds the others. */
export function SupplierChoice({ value, onChange, none, existing, ...props }: Props) {
  const { t } = useT();
  const mayCreate = useApp((app) => app.can('supplier.manage')) && !existing;
  const [text, setText] = useState('');
  const [newName, setNewName] = useState<string | null>(null);
  const [picked, setPicked] = useState<Supplier>();
  const search = useDebounced(text, 200).trim().slice(0, 200);
  const listed = useQuery('suppliers.list', { pageSize: 200, search }, { keepPrevious: true }).data?.rows;

  // A record may name a supplier that is not among those listed, or one that was deleted.
  const known = [...(listed ?? []), picked].some((supplier) => supplier?.id === value);
  const enabled = value !== null && listed !== undefined && !known;
  const stored = useQuery('suppliers.get', { id: value ?? 0 }, { enabled, live: false }).data;
  const suppliers = new Map<string, Supplier>();
  for (const supplier of [...(listed ?? []), picked, stored]) {
    if (supplier && !suppliers.has(String(supplier.id))) suppliers.set(String(supplier.id), supplier);
  }

  function choose(supplier: Supplier | undefined) {
    setPicked(supplier);
    onChange(supplier?.id ?? null, supplier);
  }

  const options = [...suppliers].map(
    ([id, { name, phone, email, contact_person }]): ComboboxOption => ({
      value: id,
      label: name,
      hint: phone ?? undefined,
      keywords: [email, contact_person].join(' '),
    }),
  );
  return (
    <>
      <Combobox
        {...props}
        value={String(value ?? '')}
        onChange={(id) => choose(suppliers.get(id))}
        onQuery={setText}
        options={none ? [{ value: '', label: none }, ...options] : options}
        limit={options.length + 1}
        onCreate={mayCreate ? setNewName : undefined}
        createLabel={(name) => t('common.quick_create.new_supplier', { name })}
        createBlankLabel={t('common.quick_create.new_supplier_blank')}
      />
      <QuickSupplierDialog
        open={newName !== null}
        initialName={newName ?? ''}
        onClose={() => setNewName(null)}
        onCreated={choose}
      />
    </>
  );
}
