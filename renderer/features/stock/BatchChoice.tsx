/*
 * Loads the batches of a product in one warehouse, keeps those that fit the variant and offers
 * them in a select. The parent holds the choice; this component only translates between its null
 * and the empty option.
 */
import { fitsVariant } from '../../../shared/inventory/serials.ts';
import { date, number } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { Select } from '../../kit/index.ts';

type Props = {
  goods: { product_id: number; variant_id?: number | null };
  warehouseId: number;
  label: string;
  /**
   * Null means that no particular batch is chosen, which shows as the first option.
   */
  value: number | null;
  onChange: (batchId: number | null) => void;
};

/** Which of a warehouse's batches goods leave. */
export function BatchChoice({ goods, warehouseId, label, value, onChange }: Props) {
  const { t } = useT();
  const { data } = useQuery('products.batches', { productId: goods.product_id, warehouseId });
  // While the query has no data the list is empty, so only the option for any batch can be picked.
  const batches = (data?.rows ?? []).filter((batch) => fitsVariant(batch, goods.variant_id));
  // Option values are text, so the choice is turned back into a number: "17" becomes 17, while the
  // empty option gives Number('') = 0 and then null.
  return (
    <Select
      aria-label={label}
      value={value ?? ''}
      onChange={(event) => onChange(Number(event.target.value) || null)}
    >
      <option value="">{t('inventory.issues.batch.any')}</option>
      {batches.map(({ id, batch_no: batch, expiry_date, quantity: held }) => {
        const quantity = number(held, 6);
        return (
          <option key={id} value={id}>
            {expiry_date
              ? t('inventory.issues.batch.option_expiry', { batch, quantity, date: date(expiry_date) })
              : t('inventory.issues.batch.option', { batch, quantity })}
          </option>
        );
      })}
    </Select>
  );
}
