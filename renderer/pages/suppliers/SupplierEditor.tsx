/*
 * Creates or edits one supplier in a drawer, depending on whether a record or null is passed in.
 * The form keeps each value as text, with null columns shown as empty strings. On saving, the
 * credit days become a number again, and the custom field values, held in their own state, join
 * the same 'suppliers.save' call.
 */
import type { Supplier } from '../../../main/services/purchasing/records.ts';
import { readNumber } from '../../../shared/typedNumbers.ts';
import { call } from '../../core/calls.ts';
import { money } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { CustomFields, useCustomFields } from '../../features/customFields/index.ts';
import { FormDrawer, FormGrid, NumberField, Stat, TextField, useForm } from '../../kit/index.ts';

type Props = {
  /** Null for a new one. */
  supplier: Supplier | null;
  onClose: () => void;
};

export function SupplierEditor({ supplier, onClose }: Props) {
  const { t } = useT();
  const customFields = useCustomFields('suppliers', supplier?.uuid ?? null);
  // The draft key carries the supplier's id, so supplier 7 uses "supplier 7" and a new one
  // "supplier new", and their drafts stay apart.
  const form = useForm({
    draft: `supplier ${supplier?.id ?? 'new'}`,
    initial: {
      name: supplier?.name ?? '',
      contact_person: supplier?.contact_person ?? '',
      phone: supplier?.phone ?? '',
      email: supplier?.email ?? '',
      address: supplier?.address ?? '',
      tax_id: supplier?.tax_id ?? '',
      credit_days: String(supplier?.credit_days ?? 0),
    },
    customFields,
    // Credit days are taken out of the texts because the field holds a string: "30" goes out as
    // 30, and a text readNumber finds no number in goes out as 0. A new supplier is sent with an
    // undefined id.
    save: ({ credit_days, ...texts }) =>
      call('suppliers.save', {
        ...texts,
        id: supplier?.id,
        credit_days: readNumber(credit_days) ?? 0,
        custom_fields: customFields.payload(),
      }),
    done: t('purchasing.suppliers.saved'),
    onClose,
  });

  // A name made only of spaces does not count as a name, so saving stays off. The balance is shown
  // for any value but zero, negative ones included.
  return (
    <FormDrawer
      form={form}
      title={t(supplier ? 'purchasing.suppliers.edit' : 'purchasing.suppliers.new')}
      canSave={form.values.name.trim() !== ''}
    >
      {supplier && supplier.balance !== 0 && (
        <Stat label={t('purchasing.suppliers.outstanding')} value={money(supplier.balance)} tone="warn" />
      )}
      <TextField {...form.field('name')} required autoFocus label={t('purchasing.suppliers.name')} />
      <TextField {...form.field('contact_person')} label={t('purchasing.suppliers.contact_person')} />
      <FormGrid>
        <TextField {...form.field('phone')} type="tel" label={t('purchasing.suppliers.phone')} />
        <TextField {...form.field('email')} type="email" label={t('purchasing.suppliers.email')} />
      </FormGrid>
      <TextField {...form.field('address')} label={t('purchasing.suppliers.address')} />
      <FormGrid>
        <TextField {...form.field('tax_id')} label={t('purchasing.suppliers.tax_id')} />
        <NumberField
          {...form.field('credit_days')}
          whole
          min={0}
          max={365}
          label={t('purchasing.suppliers.credit_days')}
        />
      </FormGrid>
      <CustomFields state={customFields} />
    </FormDrawer>
  );
}
