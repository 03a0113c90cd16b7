/*
 * Cancels an open order and settles the money already paid on it. The paid sum is split into a
 * kept part and a part given back as cash or store credit; then the deposit is released, the
 * issued material written off, the order closed, and the act audited and announced. The order row
 * is updated before the event goes out and the detail is read back.
 */
import { keptOnCancellation } from '../../../shared/fashion/orders.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import { english } from '../../../shared/i18n/english.ts';
import type { ServiceContext } from '../../context.ts';
import { insertRow, requireRow, updateRow } from '../../db/rows.ts';
import { asSameAct } from '../../db/sameAct.ts';
import { now } from '../../db/time.ts';
import { invalid, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { requireShift } from '../cash/drawer.ts';
import { loseMaterial } from '../materials/lostMaterial.ts';
import { releaseDeposit } from '../sales/deposits.ts';
import { approver } from './approval.ts';
import { onOrderEvent } from './events.ts';
import { getOrder, openOrder } from './orders.ts';
import type { AtelierOrderDetail } from './records.ts';
import { fashionOf } from './settings.ts';

const NO_SHIFT = msg('errors.atelier.open_your_shift_before_paying_money');

/** Garments keep their stages and fittings stay booked. Cloth that was issued and not returned is lost. */
export function cancelOrder(ctx: ServiceContext, input: ChannelData<'atelier.cancel'>): AtelierOrderDetail {
  requireUser(ctx);
  const { order_id, refund_as, payment_method_id } = input;
  const reason = input.reason.trim();
  if (!reason) throw invalid(msg('errors.atelier.say_why_order_cancelled'), { field: 'reason' });

  // All steps stand or fall together: if no shift is open for a cash refund, for instance, the
  // order stays open and nothing is written.
  return ctx.db.transaction(() => {
    const { uuid, order_no, customer_id, paid } = openOrder(ctx, order_id);
    const approved_by = approver(ctx, input.authorized_by, 'atelier.override', 'Cancelling an order');
    const percent = fashionOf(ctx).cancellation_keep_percent;
    // With "none" the client gets nothing back, and neither the percentage nor keep_amount is
    // consulted. If 100 was paid and 30 is kept, "cash" gives refund 70 and credit 0, while
    // "store_credit" gives refund 0 and credit 70.
    const kept = refund_as === 'none' ? paid : keptOnCancellation(paid, percent, input.keep_amount);
    const refund = refund_as === 'cash' ? paid - kept : 0;
    const store_credit = refund_as === 'store_credit' ? paid - kept : 0;

    // Only cash leaves a payment row; store credit is noted on the order and in the deposit
    // release.
    if (refund > 0) asSameAct(ctx, [uuid, 'refund'], () => recordRefund(ctx, input, refund));
    // The whole paid sum is passed as held, whatever part goes back. At most one of the two
    // amounts is above zero.
    const card = releaseDeposit(ctx, {
      reference_type: 'atelier_order',
      reference_id: order_id,
      memo: english('finance.memo.cancelled', { number: order_no }),
      held: paid,
      refund: {
        amount: refund,
        method_id: payment_method_id,
        drawer: input.drawer,
        reason: english('finance.memo.refund', { number: order_no }),
        noShift: NO_SHIFT,
      },
      storeCredit: { amount: store_credit, customer_id },
    });
    loseMaterial(ctx, 'atelier_order', order_id);
    updateRow(ctx, 'atelier_orders', order_id, {
      status: 'cancelled',
      cancelled_at: now(),
      cancel_reason: reason,
      refund_amount: refund,
      store_credit,
      gift_card_id: card?.id,
      balance_due: 0,
      override_by: approved_by,
    });
    const after = { status: 'cancelled', kept, refund, store_credit, approved_by };
    audit(ctx, 'atelier.cancelled', 'atelier_order', order_id, { status: 'open', paid }, after);
    onOrderEvent(ctx, 'order_cancelled', order_id);
    return getOrder(ctx, order_id);
  });
}

function recordRefund(
  ctx: ServiceContext,
  { order_id, payment_method_id, drawer }: ChannelData<'atelier.cancel'>,
  amount: number,
): void {
  const shift = requireShift(ctx, NO_SHIFT, drawer);
  if (payment_method_id)
    requireRow(ctx, 'payment_methods', payment_method_id, msg('errors.missing.payment_method'));
  // The amount arrives positive and is stored negative, so a refund of 70 is written as -70 among
  // the order's payments.
  const row = { order_id, kind: 'refund', amount: -amount, payment_method_id, shift_id: shift.id };
  insertRow(ctx, 'atelier_payments', { ...row, user_id: ctx.user?.id, created_at: now() }, false);
}
