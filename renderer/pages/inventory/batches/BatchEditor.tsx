import type { BatchRow } from '../../../../main/services/inventory/records.ts';
import { readNumber } from '../../../../shared/typedNumbers.ts';
import { call } from '../../../core/calls.ts';
import { useT } from '../../../core/language.ts';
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
  const { id, product_id, warehouse_id, selling_price, supplier_id } = batch;
  const form = useForm({
    initial: {
      batch_no: batch.batch_no,
      expiry_date: batch.expiry_date ?? '',
      cost_price: batch.cost_price as TypedAmount,
      quantity: String(batch.quantity),
    },
    save: ({ batch_no, expiry_date, cost_price, quantity }) =>
      call('products.saveBatch', {
        ...{ id, product_id, warehouse_id, selling_price, supplier_id, batch_no },
        expiry_date: expiry_date || null,
        cost_price: Number(cost_price),
        // An untouched quantity is left out: sending it would put back what was sold while the dialog was open.
        quantity: quantity === String(batch.quantity) ? null : (readNumber(quantity) ?? 0),
      }),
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
      <NumberField
        {...form.field('quantity')}
        min={0}
        label={t('inventory.batches.field.quantity')}
        hint={t('inventory.batches.field.quantity_hint')}
      />
    </FormDialog>
  );
}
