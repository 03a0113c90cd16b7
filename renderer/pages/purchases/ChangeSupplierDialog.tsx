/*
 * Moves an order to another supplier by one call. The form starts with the order's present
 * supplier, so it cannot be saved until a different one is picked.
 */
import type { PurchaseOrderDetail } from '../../../main/services/purchasing/records.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { SupplierChoice } from '../../features/quickCreate/index.ts';
import { Field, FormDialog, useForm } from '../../kit/index.ts';

/** For an order that was entered for the wrong supplier. */
export function ChangeSupplierDialog({
  order,
  onClose,
}: {
  order: PurchaseOrderDetail;
  onClose: () => void;
}) {
  const { t } = useT();
  const form = useForm({
    initial: { supplier_id: order.supplier_id as number | null },
    // The id can be asserted because canSave rules out null.
    save: ({ supplier_id }) => call('purchasing.changeSupplier', { id: order.id, supplier_id: supplier_id! }),
    done: t('purchasing.orders.supplier_changed'),
    failed: t('purchasing.orders.save_failed'),
    onClose,
  });
  const { supplier_id } = form.values;
  // Both an emptied choice and the supplier the order already has keep the button off, so no call
  // is made that would change nothing.
  return (
    <FormDialog
      form={form}
      title={t('purchasing.orders.change_supplier')}
      description={order.po_number}
      canSave={supplier_id !== null && supplier_id !== order.supplier_id}
    >
      <p className="muted">{t('purchasing.orders.change_supplier_lead')}</p>
      <Field name="supplier_id" required label={t('purchasing.col.supplier')}>
        <SupplierChoice {...form.field('supplier_id')} />
      </Field>
    </FormDialog>
  );
}
