import { useApp } from '../../core/app.ts';
import { useT } from '../../core/language.ts';
import { Field, type FieldBinding, Stack } from '../../kit/index.ts';
import { type ChosenCustomer, CustomerChoice, QuickCustomerAdd } from '../quickCreate/index.ts';

/** Whose ticket or job it is: a customer on file, or one who is added on the spot. */
export function WorkCustomerField({ name, value, onChange }: FieldBinding<ChosenCustomer | null>) {
  const { t } = useT();
  const mayAdd = useApp((app) => app.can('customer.manage'));
  return (
    <Stack gap="s">
      <Field
        name={name}
        label={t('trades.customer')}
        hint={value?.phone && <bdi dir="ltr">{value.phone}</bdi>}
        required
      >
        <CustomerChoice value={value} onChange={onChange} placeholder={t('trades.search_customer')} />
      </Field>
      {!value && mayAdd && <QuickCustomerAdd onAdded={onChange} />}
    </Stack>
  );
}
