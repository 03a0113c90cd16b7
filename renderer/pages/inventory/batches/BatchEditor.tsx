/*
 * Dialog that corrects one batch and saves it through products.saveBatch. The form starts from the
 * row's values, with the quantity as text. On saving, askingCount hands before_count to a
 * callback, and the request is made inside it. A quantity whose text was not changed is sent as
 * null.
 */
import type { BatchRow } from '../../../../main/services/inventory/records.ts';
import { readNumber } from '../../../../shared/typedNumbers.ts';
import { useOnce } from '../../../core/calls.ts';
import { useT } from '../../../core/language.ts';
import { OffTheShelfNotices, stockKey, useBeforeCount, useStockAt } from '../../../features/stock/index.ts';
import {
  DateField,
  FormDialog,
  MoneyField,
  NumberField,
  TextField,
  type TypedAmount,
  useForm,
} from '../../../kit/index.ts';

/** Corrects a batch's number, expiry date, cost or quantity. */
export function BatchEditor({ batch, onClose }: { batch: BatchRow; onClose: () => void }) {
  const { t } = useT();
  const callOnce = useOnce();
  const { askingCount, countQuestion } = useBeforeCount();
  // The last two have no field in the form; they go back with the save just as they were read.
  const { id, product_id, warehouse_id, selling_price, supplier_id } = batch;
  const variants = batch.variant_id ? [batch.variant_id] : [];
  const { offTheShelf } = useStockAt([product_id], [warehouse_id], variants);
  // Undefined while there is no stock data or no entry for this key; the notice above the quantity
  // is then left out.
  const elsewhere = offTheShelf?.get(stockKey(product_id, warehouse_id, batch.variant_id));
  const form = useForm({
    initial: {
      batch_no: batch.batch_no,
      expiry_date: batch.expiry_date ?? '',
      cost_price: batch.cost_price as TypedAmount,
      quantity: String(batch.quantity),
    },
    save({ batch_no, expiry_date, cost_price, quantity }) {
      // Text is compared with text. With 12 booked, typing 10 sends quantity 10 and booked_so_far
      // 12, while an untouched 12 sends null and no booked_so_far, so correcting only the expiry
      // date states no new quantity.
      const isCounted = quantity !== String(batch.quantity);
      return askingCount((before_count) =>
        callOnce('products.saveBatch', {
          ...{ id, product_id, warehouse_id, selling_price, supplier_id, batch_no },
          expiry_date: expiry_date || null,
          cost_price: Number(cost_price),
          // What was sold while the dialog was open must not come back. A batch that is sold out has left the list.
          quantity: isCounted ? (readNumber(quantity) ?? 0) : null,
          before_count,
          booked_so_far: isCounted ? batch.quantity : undefined,
        }),
      );
    },
    done: t('inventory.batches.edit.saved'),
    onClose,
  });
  return (
    <FormDialog
      form={form}
      size="sm"
      title={t('inventory.batches.edit.title')}
      description={batch.product_name}
    >
      <TextField
        {...form.field('batch_no')}
        required
        autoFocus
        label={t('inventory.batches.field.batch_no')}
      />
      <DateField {...form.field('expiry_date')} label={t('inventory.batches.field.expiry')} />
      <MoneyField {...form.field('cost_price')} label={t('inventory.batches.field.cost')} />
      {elsewhere && <OffTheShelfNotices goods={[{ name: batch.product_name, ...elsewhere }]} />}
      <NumberField
        {...form.field('quantity')}
        min={0}
        label={t('inventory.batches.field.quantity')}
        hint={t('inventory.batches.field.quantity_hint')}
      />
      {countQuestion}
    </FormDialog>
  );
}
