/*
 * Builds the form fields for how an asset is paid, and the matching part of the request. The
 * chosen account decides which further question appears: the place of the cash, or the supplier
 * who is owed. The form's values stay with the caller, which passes them in and draws the returned
 * fields.
 */
import { useT } from '../../core/language.ts';
import { Field, type FormState, minorUnits, SelectField, type TypedAmount } from '../../kit/index.ts';
import { useCashPlace } from '../cash/index.ts';
import { SupplierChoice, useSeesSuppliers } from '../quickCreate/index.ts';

/** `paid_from` is the account: the bank, cash, or what is owed to suppliers. */
type AssetPayment = {
  paid_from: '1010' | '1000' | '2000';
  supplier_id: number | null;
  place: string | null;
};

/**
 * Initial values for a form: with the bank, neither a place nor a supplier is needed.
 */
export const PAID_BY_BANK: AssetPayment = { paid_from: '1010', supplier_id: null, place: null };

type Purchase = AssetPayment & { cost: TypedAmount; purchase_date: string };

/** The fields that ask what a new asset was paid from. Send `payment` with the request. */
export function useAssetPayment({ values, field }: Pick<FormState<Purchase>, 'values' | 'field'>) {
  const { t } = useT();
  const seesSuppliers = useSeesSuppliers();
  const { paid_from, supplier_id, cost, purchase_date } = values;
  const isOwed = paid_from === '2000';
  // A hook has to run on every render, so it is switched by `enabled` rather than called only for
  // cash.
  const { placeField, said } = useCashPlace({
    ...field('place'),
    enabled: paid_from === '1000',
    amount: minorUnits(cost),
    day: purchase_date,
  });
  // Owing a supplier is offered only to users who may see suppliers.
  const paymentFields = (
    <>
      <SelectField
        {...field('paid_from')}
        label={t('fashion.workers.paid_from')}
        options={[
          { value: '1010', label: t('fashion.equipment.the_bank') },
          { value: '1000', label: t('finance.expenses.cash') },
          ...(seesSuppliers ? [{ value: '2000', label: t('fashion.equipment.owed_supplier') } as const] : []),
        ]}
      />
      {placeField}
      {isOwed && (
        <Field label={t('purchasing.col.supplier')} name="supplier_id" required>
          <SupplierChoice {...field('supplier_id')} />
        </Field>
      )}
    </>
  );
  // A supplier chosen before switching to another account is still in the form, so it is sent only
  // while the purchase is owed. What the cash place adds comes last and wins over a key of the
  // same name.
  return { paymentFields, payment: { paid_from, supplier_id: isOwed ? supplier_id : null, ...said } };
}
