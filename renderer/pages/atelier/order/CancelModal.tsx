/*
 * Cancels an order through the shared CancelDialog, which gets the paid amount and the deposit
 * payments, and adds the order's id to what is sent.
 */
import { call } from '../../../core/calls.ts';
import { useT } from '../../../core/language.ts';
import { CancelDialog } from '../../../features/atelier/index.ts';
import type { OrderDialogProps } from './dialogProps.ts';

export function CancelModal({ detail: { order, deposit_payments, materials }, onClose }: OrderDialogProps) {
  const { t } = useT();
  // Returns count as negative: 5 issued and 5 returned give 0, which hides the note.
  const held = materials.reduce(
    (sum, { kind, quantity }) => sum + (kind === 'return' ? -quantity : quantity),
    0,
  );
  return (
    <CancelDialog
      order={order.order_no}
      paid={order.paid}
      payments={deposit_payments}
      send={(cancellation) => call('atelier.cancel', { ...cancellation, order_id: order.id })}
      onClose={onClose}
    >
      {held > 0 && <p>{t('fashion.production.cancel_batch_note')}</p>}
    </CancelDialog>
  );
}
