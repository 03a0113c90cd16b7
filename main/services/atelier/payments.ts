/*
 * Takes money on an order by one of two roads. Before the handover it goes through the till as a
 * deposit, or, with without_shift, is posted here directly; after the handover it is received on
 * account. takePayments checks the amounts and chooses the road inside one transaction, so a
 * tender that fails undoes the ones before it. For money booked here, the payment rows, the
 * order's paid and balance_due, the audit entry and the event go together.
 */
import { msg } from '../../../shared/i18n/descriptor.ts';
import { english } from '../../../shared/i18n/english.ts';
import { decimalText, roundMoney } from '../../../shared/money.ts';
import type { ServiceContext } from '../../context.ts';
import { findRow, insertRow, updateRow } from '../../db/rows.ts';
import { now } from '../../db/time.ts';
import { invalid, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { addCashMovement, currentShift, requireShift } from '../cash/drawer.ts';
import { postJournal } from '../ledger/posting.ts';
import { tenderAccountOfKind } from '../ledger/tenders.ts';
import { asSamePayment, receiveCustomerPayment } from '../receivables/payments.ts';
import { takeDeposits } from '../sales/deposits.ts';
import { sumOf } from '../sales/tenders.ts';
import { takeableMethodKind } from '../settings/money.ts';
import { getSettings } from '../settings/settings.ts';
import { onOrderEvent } from './events.ts';
import { getOrder, liveOrder, readOrder } from './orders.ts';
import type { AtelierOrderDetail, OrderWithNames } from './records.ts';
import { atelierWork } from './tillWork.ts';

export type OrderTender = ChannelData<'atelier.pay'>['payments'][number];

/** Money on an order that was handed over on credit. Anything earlier is taken at the till. */
export function payDeliveredOrder(
  ctx: ServiceContext,
  { order_id, payments, kind }: ChannelData<'atelier.pay'>,
): AtelierOrderDetail {
  if (readOrder(ctx, order_id).status !== 'delivered') throw invalid(msg('errors.trade.take_at_till'));
  return takePayments(ctx, order_id, payments, kind);
}

/** Before the handover the money is a till deposit; afterwards it is received on the client's account. */
export function takePayments(
  ctx: ServiceContext,
  orderId: number,
  payments: readonly OrderTender[],
  kind: 'deposit' | 'part' = 'part',
  { without_shift = false }: { without_shift?: boolean } = {},
): AtelierOrderDetail {
  const user = requireUser(ctx);
  // Rounding comes before the filter, so an amount that rounds to zero is dropped along with zeros
  // and negatives.
  const tenders = payments
    .map((tender) => ({ ...tender, amount: roundMoney(tender.amount) }))
    .filter(({ amount }) => amount > 0);
  if (tenders.length === 0) throw invalid(msg('errors.atelier.enter_amount'));

  return ctx.db.transaction(() => {
    const order = liveOrder(ctx, orderId);
    const amount = sumOf(tenders);
    // The tenders are judged by their sum: 6000 and 4001 against a balance of 10,000 are refused,
    // though each alone would fit.
    if (amount > order.balance_due) {
      const balance_due = decimalText(order.balance_due, getSettings(ctx.db).decimal_places);
      throw invalid(msg('errors.atelier.more_than_balance_due_still_owed', { balance_due }));
    }
    const isDelivered = order.status === 'delivered';
    // This branch hands the booking to takeDeposits and returns, so none of the steps below run
    // for it.
    if (!isDelivered && !without_shift) {
      const { lines } = atelierWork.bill(ctx, orderId, 'deposit', { amount });
      takeDeposits(ctx, { lines, payments: tenders, customer_id: order.customer_id });
      return getOrder(ctx, orderId);
    }

    // Even when no shift is required, one that is open is noted on the payment; otherwise shift
    // stays undefined.
    const shift = without_shift
      ? currentShift(ctx)
      : requireShift(ctx, msg('errors.atelier.open_your_shift_before_taking_money'));
    // Only the first money on an order can be called a deposit. order.paid is the figure from
    // before the loop, so several tenders of that first payment share the kind.
    const advanceKind = order.paid === 0 ? kind : 'part';
    for (const tender of tenders) {
      const list = (kind: string) => {
        const row = { order_id: orderId, kind, shift_id: shift?.id, user_id: user.id, created_at: now() };
        insertRow(ctx, 'atelier_payments', { ...tender, ...row }, false);
      };
      if (isDelivered) receiveOnAccount(ctx, order, tender, shift?.id, () => list('balance'));
      else {
        postDeposit(ctx, order, tender, shift?.id);
        list(advanceKind);
      }
    }
    // Both columns move by the same amount: with 3000 paid and 7000 due, 2000 more gives 5000 and
    // 5000.
    const paid = order.paid + amount;
    updateRow(ctx, 'atelier_orders', orderId, { paid, balance_due: order.balance_due - amount });
    audit(ctx, 'atelier.payment', 'atelier_order', orderId, { paid: order.paid }, { paid, amount });
    onOrderEvent(ctx, 'payment_received', orderId, { amount });
    return getOrder(ctx, orderId);
  });
}

/** The debt is that of the handover sale, which the cashier may have made out to somebody else. */
function receiveOnAccount(
  ctx: ServiceContext,
  order: OrderWithNames,
  tender: OrderTender,
  shift_id: number | undefined,
  list: () => void,
): void {
  const sale = findRow(ctx, 'sales', order.sale_id ?? 0);
  const customer_id = sale?.customer_id ?? order.customer_id;
  // The payment row is written in the same callback, after the receipt, so it is not made if the
  // receipt fails.
  asSamePayment(ctx, { ...tender, customer_id }, () => {
    receiveCustomerPayment(ctx, {
      ...tender,
      customer_id,
      sale_id: sale?.id,
      reference: tender.reference || order.order_no,
      note: `Balance on ${order.order_no}`,
      shift_id,
    });
    list();
  });
}

function postDeposit(
  ctx: ServiceContext,
  order: OrderWithNames,
  tender: OrderTender,
  shift_id?: number,
): void {
  const { amount } = tender;
  const kind = takeableMethodKind(ctx, tender.payment_method_id);
  const memo = english('finance.memo.deposit', { number: order.order_no });
  const reference = { reference_type: 'atelier_order', reference_id: order.id } as const;
  // Cash is entered in the drawer only if there is a shift to hold it; the journal entry below is
  // posted either way.
  if (kind === 'cash' && shift_id)
    addCashMovement(ctx, { ...reference, shift_id, kind: 'cash_in', amount, reason: memo });
  postJournal(ctx, {
    ...reference,
    memo,
    lines: [
      { account: tenderAccountOfKind(kind), debit: amount },
      { account: '2200', credit: amount },
    ],
  });
}
