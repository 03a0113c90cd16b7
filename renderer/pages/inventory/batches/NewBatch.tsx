/*
 * One dialog for two jobs, told apart by whether from is given: entering goods of a product picked
 * here, or splitting a part off an existing batch. Both end in products.saveBatch, where a split
 * carries from_batch_id. In a split the product is fixed, and the fields for cost, origin and
 * warehouse are not shown, so their initial nulls are what is sent.
 */
import type { BatchRow } from '../../../../main/services/inventory/records.ts';
import { readNumber } from '../../../../shared/typedNumbers.ts';
import { useSeesCost } from '../../../core/app.ts';
import { useOnce } from '../../../core/calls.ts';
import { dotted, number } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { ProductChoice } from '../../../features/catalogue/index.ts';
import { OriginField, StockPlaceField } from '../../../features/stock/index.ts';
import {
  DateField,
  Field,
  FormDialog,
  FormGrid,
  MoneyField,
  minorUnits,
  NumberField,
  TextField,
  type TypedAmount,
  useForm,
} from '../../../kit/index.ts';

/**
 * Null until a product is picked, and canSave is false for that long. A split starts with it
 * filled.
 */
type Chosen = { id: number; name: string } | null;

/**
 * Enters goods with their batch number and expiry date, as a shop does that begins with several batches of one medicine. Later
 * ones come with their deliveries. With `from`, the goods are a part of that batch.
 */
export function NewBatch({ from, onClose }: { from?: BatchRow; onClose: () => void }) {
  const { t } = useT();
  const once = useOnce();
  // Decides two things for new goods: whether the cost field is shown, and whether picking a
  // product fills in its cost. Each pick replaces the cost typed before; without this right it is
  // set to null.
  const seesCost = useSeesCost();
  const form = useForm({
    initial: {
      product: (from ? { id: from.product_id, name: from.product_name } : null) as Chosen,
      batch_no: '',
      // A part of the goods expires with them unless somebody knows better.
      expiry_date: from?.expiry_date ?? '',
      quantity: '',
      cost_price: null as TypedAmount,
      warehouse_id: null as number | null,
      is_bought: null as boolean | null,
    },
    untracked: ['warehouse_id', 'is_bought'],
    // The field's min of 0 still admits a zero, so zero is refused here. For 5 the comparison
    // gives false, which stands for no message. The upper limit of a split comes from the field's
    // max.
    check: ({ quantity }) => ({
      quantity: readNumber(quantity) === 0 && t('errors.sale_line.quantity_not_positive'),
    }),
    // The rest carries batch_no, warehouse_id and is_bought unchanged. The assertion on product
    // relies on canSave. A cost left empty stays null instead of becoming 0.
    save: ({ product, expiry_date, quantity, cost_price, ...batch }) =>
      once('products.saveBatch', {
        ...batch,
        product_id: product!.id,
        from_batch_id: from?.id,
        expiry_date: expiry_date || null,
        quantity: readNumber(quantity),
        cost_price: cost_price === null ? null : minorUnits(cost_price),
      }),
    done: t('inventory.batches.edit.saved'),
    onClose,
  });
  const { product } = form.values;
  return (
    <FormDialog
      form={form}
      title={t('inventory.batches.new')}
      description={from && dotted(from.product_name, `${from.batch_no} (${number(from.quantity)})`)}
      canSave={product !== null}
    >
      {!from && (
        <Field name="product" required label={t('inventory.batches.column.product')}>
          <ProductChoice
            autoFocus
            limit={8}
            // Each variant has a stock of its own.
            exclude={({ track_stock, variant_count }) => !track_stock || variant_count > 0}
            value={product}
            onChange={(pick) =>
              form.set({
                product: pick && { id: pick.product.id, name: pick.name },
                cost_price: pick && seesCost ? pick.cost : null,
              })
            }
          />
        </Field>
      )}
      <FormGrid>
        <TextField
          {...form.field('batch_no')}
          required
          autoFocus={from !== undefined}
          maxLength={100}
          label={t('inventory.batches.field.batch_no')}
        />
        <DateField {...form.field('expiry_date')} label={t('inventory.batches.field.expiry')} />
        <NumberField
          {...form.field('quantity')}
          required
          min={0}
          max={from?.quantity}
          label={t('inventory.batches.field.quantity')}
        />
        {seesCost && !from && (
          <MoneyField {...form.field('cost_price')} label={t('inventory.batches.field.cost')} />
        )}
      </FormGrid>
      {!from && <OriginField {...form.field('is_bought')} />}
      {!from && <StockPlaceField {...form.field('warehouse_id')} />}
    </FormDialog>
  );
}
