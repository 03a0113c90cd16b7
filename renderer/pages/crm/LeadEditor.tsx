/*
 * Form dialog for a new lead or an existing one, told apart by whether the lead prop is given. The
 * customer is either picked with CustomerPicker or, for a new lead, typed in as a prospect whose
 * details go along in the same call. The form keeps the values of both ways side by side, and the
 * prospect toggle decides which one is checked, shown and saved.
 */
import type { CrmLead } from '../../../main/services/crm/records.ts';
import { CRM_SOURCES } from '../../../shared/crm/crm.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { PersonField, useDefaultOwner } from '../../features/pickers/index.ts';
import {
  Columns,
  DateField,
  Field,
  FormDialog,
  FormGrid,
  MoneyField,
  minorUnits,
  SelectField,
  TextareaField,
  TextField,
  ToggleField,
  type TypedAmount,
  useForm,
} from '../../kit/index.ts';
import { CustomerPicker } from './CustomerPicker.tsx';

type Props = { lead?: CrmLead; onSaved?: (lead: CrmLead) => void; onClose: () => void };

export function LeadEditor({ lead, onSaved, onClose }: Props) {
  const { t } = useT();
  // Meant for a new lead. An existing lead without an owner keeps its null, which is why owner_id
  // below tests for the lead and not for an empty value; with ?? such a lead would get the default
  // owner on its next save.
  const defaultOwner = useDefaultOwner('crm');
  // The draft name contains the lead's id, so what is typed for lead 7 goes under 'lead 7' and
  // stays apart from 'lead new'.
  const form = useForm({
    draft: `lead ${lead?.id ?? 'new'}`,
    initial: {
      title: lead?.title ?? '',
      customer: lead ? { id: lead.customer_id, name: lead.customer_name } : null,
      prospect: false,
      name: '',
      phone: '',
      email: '',
      value: (lead?.value ?? 0) as TypedAmount,
      expected_close_on: lead?.expected_close_on ?? '',
      source: lead?.source ?? null,
      owner_id: lead ? lead.owner_id : defaultOwner,
      notes: lead?.notes ?? '',
    },
    // A prospect has no customer record yet, so the pick is required only while the toggle is off.
    // CustomerPicker reports null as soon as the user types, so a half-typed name after a pick
    // fails here too.
    check: ({ prospect, customer }) => ({
      customer: !prospect && !customer && t('errors.crm.customer_required'),
    }),
    // Takes out the values that the service wants in another shape and passes the rest on through
    // fields. Turning the toggle on does not clear an earlier pick, so customer_id is set to null
    // explicitly; with the toggle off, the typed prospect is dropped in the same way. A new lead
    // has an undefined id.
    save: ({ customer, prospect, name, phone, email, value, ...fields }) =>
      call('crm.saveLead', {
        ...fields,
        id: lead?.id,
        customer_id: prospect ? null : customer?.id,
        new_customer: prospect ? { name, phone, email } : null,
        value: minorUnits(value),
      }),
    refusals: { 'errors.missing.customer': 'customer', 'errors.customers.email_address_not_valid': 'email' },
    onSaved,
    onClose,
  });

  return (
    <FormDialog form={form} title={t(lead ? 'trades.crm.edit_lead' : 'trades.crm.new_lead')}>
      <TextField
        {...form.field('title')}
        label={t('trades.crm.lead_title')}
        maxLength={200}
        required
        autoFocus
      />
      {!lead && (
        <ToggleField
          {...form.field('prospect')}
          label={t('trades.crm.new_prospect')}
          hint={t('trades.crm.new_prospect_hint')}
        />
      )}
      {form.values.prospect ? (
        <Columns least={150}>
          <TextField {...form.field('name')} label={t('trades.crm.prospect_name')} maxLength={200} required />
          <TextField {...form.field('phone')} label={t('trades.crm.phone')} type="tel" maxLength={40} />
          <TextField {...form.field('email')} label={t('trades.crm.email')} type="email" maxLength={200} />
        </Columns>
      ) : (
        <Field name="customer" label={t('trades.crm.customer')} required>
          <CustomerPicker value={form.values.customer} onPick={(customer) => form.set({ customer })} />
        </Field>
      )}
      <FormGrid>
        <MoneyField {...form.field('value')} label={t('trades.crm.value')} />
        <DateField {...form.field('expected_close_on')} label={t('trades.crm.expected_close')} />
        <SelectField
          {...form.field('source')}
          label={t('trades.crm.source')}
          options={[
            { value: null, label: t('trades.crm.source_unknown') },
            ...CRM_SOURCES.map((value) => ({ value, label: t(`trades.crm.source.${value}`) })),
          ]}
        />
        <PersonField
          {...form.field('owner_id')}
          label={t('trades.crm.owner')}
          none={t('trades.crm.no_owner')}
          stored={lead && { id: lead.owner_id, name: lead.owner_name }}
        />
      </FormGrid>
      <TextareaField {...form.field('notes')} label={t('trades.crm.notes')} rows={3} maxLength={5000} />
    </FormDialog>
  );
}
