/*
 * Supplies the customer and supplier versions of the quick creation form. Each dialog wraps an
 * inner form in a key that changes with every opening. The inner form gathers the contact details
 * and custom fields, while QuickCreateForm owns the name, checks the input and calls the save
 * function given here. The saved record then goes to onCreated, and the dialog closes.
 */
import { type ReactNode, useState } from 'react';
import type { Answers } from '../../../main/ipc/answers.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { useCustomerT } from '../../core/tradeTerms.ts';
import { Field, FormGrid, Input } from '../../kit/index.ts';
import { requiredPayload, useCustomFields } from '../customFields/index.ts';
import { QuickCreateForm, type QuickCreateProps, useOpenings } from './QuickCreateForm.tsx';

type CustomerProps = QuickCreateProps<Answers['customers.save']>;
type SupplierProps = QuickCreateProps<Answers['suppliers.save']>;

/** Notes a customer with just what it takes to use them now, without leaving the screen that needs them. */
export function QuickCustomerDialog(props: CustomerProps) {
  // The key changes on opening, not on closing, so each opening starts with empty fields and the
  // given initial name, while a closing dialog keeps its contents.
  return <CustomerForm key={useOpenings(props.open)} {...props} />;
}

/** The same for a supplier. */
export function QuickSupplierDialog(props: SupplierProps) {
  return <SupplierForm key={useOpenings(props.open)} {...props} />;
}

function CustomerForm(props: CustomerProps) {
  const { t } = useT();
  const customerT = useCustomerT();
  // The custom fields load while the dialog is open. The same state goes to QuickCreateForm, which
  // validates it, and into the payload, so both see the same answers.
  const own = useCustomFields('customers', null, props.open);
  const ways = useWaysToReach();
  return (
    <QuickCreateForm
      {...props}
      title={customerT('common.quick_create.customer_title')}
      lead={t('common.quick_create.party_lead')}
      own={own}
      tellMade={(name) => customerT('common.quick_create.customer_made', { name })}
      save={(name) => call('customers.save', { name, ...ways.typed, custom_fields: requiredPayload(own) })}
    >
      {ways.fields}
    </QuickCreateForm>
  );
}

/**
 * Differs from the customer form by a contact person, kept here and sent as null when blank.
 */
function SupplierForm(props: SupplierProps) {
  const { t } = useT();
  const own = useCustomFields('suppliers', null, props.open);
  const ways = useWaysToReach();
  const [contact, setContact] = useState('');
  return (
    <QuickCreateForm
      {...props}
      title={t('common.quick_create.supplier_title')}
      lead={t('common.quick_create.party_lead')}
      own={own}
      tellMade={(name) => t('common.quick_create.supplier_made', { name })}
      save={(name) =>
        call('suppliers.save', {
          name,
          ...ways.typed,
          contact_person: contact.trim() || null,
          custom_fields: requiredPayload(own),
        })
      }
    >
      {ways.fields}
      <Field label={t('common.quick_create.contact')}>
        <Input value={contact} onChange={(event) => setContact(event.target.value)} />
      </Field>
    </QuickCreateForm>
  );
}

/** Phone and e-mail, side by side. */
function useWaysToReach(): { typed: { phone: string | null; email: string | null }; fields: ReactNode } {
  const { t } = useT();
  // This state belongs to the form that calls the hook, so a new key on that form empties phone
  // and email as well.
  const [phone, setPhone] = useState('');
  const [email, setEmail] = useState('');
  // The trimmed values are worked out on every render, so a save sends what the inputs show. A
  // field with nothing but spaces is sent as null.
  return {
    typed: { phone: phone.trim() || null, email: email.trim() || null },
    fields: (
      <FormGrid>
        <Field label={t('common.quick_create.phone')}>
          <Input type="tel" value={phone} onChange={(event) => setPhone(event.target.value)} />
        </Field>
        <Field label={t('common.quick_create.email')}>
          <Input type="email" value={email} onChange={(event) => setEmail(event.target.value)} />
        </Field>
      </FormGrid>
    ),
  };
}
