/*
 * Adds a customer or edits an existing one in a form drawer. The row passed in supplies the first
 * values, and the queried detail takes its place once loaded, bringing the owed_before amount with
 * it. Saving turns the form's texts back into numbers and nulls and sends them with the custom
 * fields through the approval wrapper, whose dialog is rendered beside the drawer. Refusals with a
 * known key are matched to the field they concern.
 */
import type { CustomerGroup, CustomerRow } from '../../../main/services/customers/records.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { useCustomerT } from '../../core/tradeTerms.ts';
import { useApproval } from '../../features/authorization/index.ts';
import { CustomFields, useCustomFields } from '../../features/customFields/index.ts';
import {
  DateField,
  FormDrawer,
  FormGrid,
  MoneyField,
  NumberField,
  optionsOf,
  SelectField,
  TextareaField,
  TextField,
  type TypedAmount,
  useForm,
} from '../../kit/index.ts';

type Props = {
  /** None for a new one. */
  customer: CustomerRow | null;
  /**
   * When this is empty, the group field is left out of the form.
   */
  groups: readonly CustomerGroup[];
  onClose: () => void;
};

export function CustomerEditor({ customer: opened, groups, onClose }: Props) {
  const { t } = useT();
  // The hook must run for a new customer too, so the query is switched off instead of skipped, and
  // the id 0 is only a filler that is not requested.
  const detail = useQuery('customers.get', { id: opened?.id ?? 0 }, { enabled: opened !== null }).data;
  const customer = detail ?? opened;
  // True for a new customer, but for an existing one only after the detail has loaded and shows
  // that it is not a walk-in. Until then the form holds 0 merely as a default. The field is
  // therefore hidden and the save sends undefined, because sending that 0 would pass it off as the
  // real amount.
  const knowsDebt = opened ? detail !== null && !detail.is_walk_in : true;
  const customerT = useCustomerT();
  const customFields = useCustomFields('customers', customer?.uuid ?? null);
  const { withApproval, dialog } = useApproval();
  // The draft name, such as 'customer 12' or 'customer new', keeps the entries of different
  // customers apart. Missing payment terms become an empty text, while terms of 0 days become '0',
  // so the two remain distinct in the form.
  const form = useForm({
    draft: `customer ${customer?.id ?? 'new'}`,
    initial: {
      name: customer?.name ?? '',
      // A group that was deleted on another device still stands in the row, and the save would refuse it.
      customer_group_id: customer?.group_name ? customer.customer_group_id : null,
      phone: customer?.phone ?? '',
      email: customer?.email ?? '',
      address: customer?.address ?? '',
      birthday: customer?.birthday ?? '',
      credit_limit: (customer?.credit_limit ?? 0) as TypedAmount,
      payment_terms_days: String(customer?.payment_terms_days ?? ''),
      owed_before: (detail?.owed_before ?? 0) as TypedAmount,
      notes: customer?.notes ?? '',
    },
    customFields,
    // The request is built inside the callback because authorized_by comes from withApproval. The
    // id is undefined for a new customer. A phone number of only spaces is trimmed and sent as
    // null. Payment terms are tested while still text: '0' is truthy and is sent as 0, and only ''
    // is sent as null.
    save: (values) =>
      withApproval((authorized_by) =>
        call('customers.save', {
          authorized_by,
          id: customer?.id,
          name: values.name.trim(),
          customer_group_id: values.customer_group_id,
          phone: values.phone.trim() || null,
          email: values.email.trim() || null,
          address: values.address || null,
          birthday: values.birthday || null,
          credit_limit: Number(values.credit_limit),
          payment_terms_days: values.payment_terms_days ? Number(values.payment_terms_days) : null,
          owed_before: knowsDebt ? Number(values.owed_before) : undefined,
          notes: values.notes || null,
          custom_fields: customFields.payload(),
        }),
      ),
    refusals: {
      'errors.customers.phone_number_already_belongs_dup_name': 'phone',
      'errors.customers.email_address_not_valid': 'email',
      'errors.customers.customer_group_no_longer_exists': 'customer_group_id',
    },
    done: customerT(customer ? 'customers.form.updated' : 'customers.form.added'),
    onClose,
  });

  // The name is trimmed for this check just as it is for the save, so a name made of spaces cannot
  // be saved. The approval dialog is a sibling of the form drawer and has to be rendered here for
  // withApproval to show it.
  return (
    <>
      <FormDrawer
        form={form}
        title={customerT(customer ? 'customers.form.edit_title' : 'customers.form.new_title')}
        canSave={form.values.name.trim() !== ''}
      >
        <TextField {...form.field('name')} required autoFocus label={t('customers.form.name')} />
        {groups.length > 0 && (
          <SelectField
            {...form.field('customer_group_id')}
            label={t('customers.form.group')}
            hint={t('customers.form.group_hint')}
            options={optionsOf(groups, t('customers.form.no_group'))}
          />
        )}
        <FormGrid>
          <TextField {...form.field('phone')} type="tel" label={t('customers.form.phone')} />
          <TextField {...form.field('email')} type="email" label={t('customers.form.email')} />
        </FormGrid>
        <TextField {...form.field('address')} label={t('customers.form.address')} />
        <DateField
          {...form.field('birthday')}
          yearsAhead={0}
          label={t('customers.form.birthday')}
          hint={t('customers.form.birthday_hint')}
        />
        <FormGrid>
          <MoneyField
            {...form.field('credit_limit')}
            label={t('customers.form.credit_limit')}
            hint={t('customers.form.credit_limit_hint')}
          />
          <NumberField
            {...form.field('payment_terms_days')}
            whole
            min={0}
            max={365}
            label={t('customers.form.payment_terms')}
            hint={t('customers.form.payment_terms_hint')}
          />
        </FormGrid>
        {knowsDebt && (
          <MoneyField
            {...form.field('owed_before')}
            label={t('customers.form.owed_before')}
            hint={t('customers.form.owed_before_hint')}
          />
        )}
        <TextareaField {...form.field('notes')} rows={3} label={t('customers.form.notes')} />
        <CustomFields state={customFields} />
      </FormDrawer>
      {dialog}
    </>
  );
}
