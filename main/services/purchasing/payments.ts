import { msg } from '../../../shared/i18n/descriptor.ts';
import { english } from '../../../shared/i18n/english.ts';
import { percentOf, taxInInclusive } from '../../../shared/money.ts';
import { shareExtraCosts } from '../../../shared/purchasing/costs.ts';
import type { ServiceContext } from '../../context.ts';
import { madeHere, REPLACED_IDS } from '../../db/madeHere.ts';
import { findRow, insertRow, requireRow, updateRow } from '../../db/rows.ts';
import { asSameAct, isDoneElsewhere, isInAct, writtenInAct } from '../../db/sameAct.ts';
import type { Tables } from '../../db/tables.ts';
import { invalid, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { may } from '../../may.ts';
import { audit } from '../audit/audit.ts';
import { addCashMovement, drawerThatTook, followsCorrections, requireShift } from '../cash/drawer.ts';
import { cashMovedBefore } from '../cash/enteredCash.ts';
import { leaveToCount, takeBackLeftToCount, uuidOfLeft } from '../cash/leftToCount.ts';
import type { CashShift } from '../cash/records.ts';
import { type JournalPosting, postJournal, signedLine } from '../ledger/posting.ts';
import { type TenderAccount, tenderAccount, tenderAccountOfKind } from '../ledger/tenders.ts';
import { dayOf, type Paid, today, whenPaid } from '../settings/clock.ts';
import { takeableMethodKind } from '../settings/money.ts';
import { moneyText } from '../settings/moneyText.ts';
import { changeSupplierBalance } from './balance.ts';
import { DELIVERED_TAX } from './billedPrices.ts';
import { orderOfSupplier } from './orders.ts';
import { owedByOrder } from './owedByOrder.ts';
import { mostRefund } from './paidTwice.ts';
import { storedSupplier } from './suppliers.ts';

/**
 * Records a payment and returns its id. The whole amount settles the supplier's balance; the part that is withheld is
 * owed to the tax authority instead of leaving the bank or the safe, and what the supplier waives is income, but for its tax.
 * A refund is a payment the other way round: the supplier pays back credit that the business has with them, and its amount is
 * stored below 0.
 */
export function paySupplier(ctx: ServiceContext, input: ChannelData<'suppliers.pay'>): number {
  requireUser(ctx);
  const { amount, payment_method_id, purchase_order_id, refund = false } = input;
  const discount = refund ? 0 : (input.discount ?? 0);
  if (amount <= 0 || discount > amount)
    throw invalid(msg('errors.cash.amount_must_greater_than_zero'), { field: 'amount' });
  const rate = input.withholding_rate ?? 0;
  if (rate < 0 || rate >= 100) {
    throw invalid(msg('errors.suppliers.withholding_percentage_below_100'), { field: 'withholding_rate' });
  }
  const withheld = refund ? 0 : percentOf(amount - discount, rate);
  const settled = refund ? -amount : amount;
  const reference = input.reference || null;

  return ctx.db.transaction(() => {
    const supplier = storedSupplier(ctx, input.supplier_id);
    const most = refund ? mostRefund(ctx, supplier) : amount;
    if (amount > most) {
      const credit = moneyText(ctx.db, most);
      throw invalid(msg('errors.suppliers.refund_above_credit', { name: supplier.name, credit }), {
        field: 'amount',
      });
    }
    const order = purchase_order_id ? orderOfSupplier(ctx, purchase_order_id, supplier.id) : null;
    // A shop that takes no cheques at the till has that method switched off, and still writes cheques itself.
    const paidFrom = payment_method_id
      ? tenderAccountOfKind(takeableMethodKind(ctx, payment_method_id, { allowInactive: true }))
      : '1010';

    const handedOver = amount - withheld - discount;
    // Whoever enters it again for the right supplier may leave the day at today.
    const day = input.paid_on && input.paid_on < today(ctx) ? input.paid_on : undefined;
    const isFromDrawer = input.from_drawer && paidFrom === '1000';
    const cash = { amount: refund ? -handedOver : handedOver, branch_id: ctx.branchId };
    const before = paidFrom === '1000' ? cashMovedBefore(ctx, cash, input) : null;
    // A drawer that is still to be counted pays today.
    const paid = whenPaid(ctx, before ? (day ?? before.day) : input.from_drawer ? null : day);

    const payment = {
      supplier_id: supplier.id,
      purchase_order_id: order?.id ?? null,
      amount: settled,
      withholding: withheld,
      discount,
      discount_by_rate: discount ? discountByRate(ctx, { ...input, discount }) : null,
      payment_method_id: payment_method_id ?? null,
      reference,
      note: input.note || null,
    };
    const memo = english(refund ? 'finance.memo.supplier_refund' : 'finance.memo.supplier_payment', {
      name: supplier.name,
    });
    const act = [
      ...[supplier.uuid, 'pay', order?.uuid ?? '', paid.entry_date, reference ?? '', paidFrom],
      ...[order?.paid_total ?? supplier.balance, settled, withheld, discount].map(String),
    ];
    // Two computers that record the same payment of one debt on a day have paid it once, unless cash left both drawers.
    const isOwn = before || input.from_drawer || isInAct(ctx.db) || isDoneElsewhere(ctx, act);
    const record = () => recordPayment(ctx, payment, { memo, paidFrom, paid });
    const id = isOwn ? record() : asSameAct(ctx, act, record);
    settleDebt(ctx, payment);
    const shift_id = before?.shift_id ?? (isFromDrawer ? requireShift(ctx, NO_SHIFT, input.drawer).id : null);
    if (shift_id && !before?.by_hand) moveCash(ctx, shift_id, { ...payment, id, memo });
    audit(ctx, 'supplier.paid', 'supplier', supplier.id, null, { amount: settled, withheld, reference });
    return id;
  });
}

/**
 * Takes back a payment that was entered wrongly, by one the other way round, and returns the supplier. No money has moved, so
 * that is on the payment's own day, and the bank comes right in the month in which it was wrong. What came out of a
 * drawer goes back into it, also where it was counted since: whoever enters the payment rightly is asked about that count. Where it
 * doesn't follow, the cash goes into the person's own: whatever that count found, the next one finds the reverse.
 */
export function voidSupplierPayment(ctx: ServiceContext, { id: paymentId }: { id: number }): number {
  requireUser(ctx);
  return ctx.db.transaction(() => {
    const voided = requireRow(ctx, 'supplier_payments', paymentId, msg('errors.receivables.payment_missing'));
    const { supplier_id, uuid, amount, withholding, discount, payment_method_id } = voided;
    const act = [uuid, 'void'];
    const isVoided = voided.voids_uuid || writtenInAct(ctx.db, 'supplier_payments', act);
    if (isVoided || isDoneElsewhere(ctx, act))
      throw invalid(msg('errors.receivables.payment_already_voided'));
    if (
      ctx.db.prepare('SELECT 1 FROM cheques WHERE payment_id = ? AND direction = ?').get(paymentId, 'issued')
    )
      throw invalid(msg('errors.suppliers.cancel_cheque_instead'));

    const memo = english('finance.memo.supplier_payment_voided', {
      name: storedSupplier(ctx, supplier_id).name,
    });
    const payment = {
      ...{ supplier_id, purchase_order_id: voided.purchase_order_id, payment_method_id },
      ...{
        amount: -amount,
        withholding: -withholding,
        discount: -discount,
        discount_by_rate: voided.discount_by_rate && negated(voided.discount_by_rate),
        reference: voided.reference,
        note: memo,
        voids_uuid: uuid,
      },
    };
    const reverses = { reference_type: 'supplier_payment', reference_id: paymentId } as const;
    const paidFrom = tenderAccount(ctx, payment_method_id, '1010');
    const drawer = ctx.db
      .prepare<CashShift>(
        `SELECT s.* FROM cash_movements m JOIN cash_shifts s ON s.id = m.shift_id
         WHERE m.reference_type = 'supplier_payment' AND m.reference_id = ?`,
      )
      .get(paymentId);
    const counted = drawer?.status === 'closed' && followsCorrections(ctx, drawer.id) ? drawer : null;
    const paid = whenPaid(ctx, drawer && !counted ? null : dayOf(ctx, voided.created_at));
    const id = asSameAct(ctx, act, () => {
      const id = recordPayment(ctx, payment, { memo, paidFrom, paid, reverses });
      takeBackLeftToCount(ctx, reverses);
      return id;
    });
    settleDebt(ctx, payment);
    // Inventory officers have no shifts: whoever corrects the count also enters the payment again, and is asked about that drawer.
    const noShift = may(ctx, 'cash.shift') ? NO_SHIFT : msg('errors.suppliers.drawer_counted');
    if (drawer)
      moveCash(ctx, (counted ?? drawerThatTook(ctx, drawer.id) ?? requireShift(ctx, noShift)).id, {
        ...payment,
        id,
        memo,
      });
    audit(ctx, 'supplier.payment_voided', 'supplier', supplier_id, null, {
      amount,
      reference: voided.reference,
    });
    return supplier_id;
  });
}

/**
 * Another computer has taken back what a drawer here had paid, and doesn't know of that drawer. Its count finds the cash, or has found it.
 */
export function leaveVoidedToCount(ctx: ServiceContext, ids: readonly number[]): void {
  const voided = ctx.db
    .prepare<Pick<CashShift, 'id' | 'closed_at'> & { reference_id: number; amount: number; reason: string }>(
      `SELECT s.id, s.closed_at, v.id AS reference_id, v.amount - v.withholding - v.discount AS amount, v.note AS reason
       FROM supplier_payments v JOIN supplier_payments p ON p.uuid = v.voids_uuid
       JOIN cash_movements m ON m.reference_type = 'supplier_payment' AND m.reference_id = p.id
       JOIN cash_shifts s ON s.id = m.shift_id
       WHERE v.id IN (SELECT value FROM json_each(?)) AND NOT ${madeHere('v.device_id')} AND v.device_id NOT IN (${REPLACED_IDS})
         AND NOT EXISTS (SELECT 1 FROM cash_movements WHERE reference_type = 'supplier_payment' AND reference_id = v.id)`,
    )
    .all(JSON.stringify(ids), ctx.deviceId);
  const booked = ctx.db.prepare('SELECT 1 FROM journal_entries WHERE uuid = ?');
  for (const { id, closed_at, ...cash } of voided) {
    const left = { ...cash, reference_type: 'supplier_payment' };
    if (!booked.get(uuidOfLeft(ctx, left))) leaveToCount(ctx, { id, closed_at }, left);
  }
}

/**
 * A payment settles the oldest deliveries and carriers' bills, or the deliveries of the order that it names. What is waived of
 * it lowers their tax, as the supplier's credit for goods does. Freight that came with goods has none, nor have advances.
 */
function discountByRate(
  { db }: ServiceContext,
  { supplier_id, purchase_order_id, amount, discount }: ChannelData<'suppliers.pay'> & { discount: number },
): string {
  const settled = db
    .prepare<{ tax_rate: number; value: number }>(
      `WITH settled AS MATERIALIZED (
         SELECT p.*, o.supplier_id = p.supplier_id AS delivers, 1.0 * settled / delivered_value AS part FROM (
           SELECT *, MAX(0, MIN(owed, ?1 + owed - SUM(owed) OVER (ORDER BY delivered_on, id))) AS settled
           FROM (${owedByOrder('u.id = ?2')}) WHERE ?3 IS NULL OR id = ?3
         ) p JOIN purchase_orders o ON o.id = p.id WHERE p.settled > 0
       )
       SELECT tax_rate, SUM(value) AS value FROM (
         SELECT ${DELIVERED_TAX} AS tax_rate, i.line_total * p.part AS value FROM settled p
         CROSS JOIN goods_receipts g ON g.purchase_order_id = p.id
         CROSS JOIN goods_receipt_items i ON i.goods_receipt_id = g.id
         CROSS JOIN purchase_order_items l ON l.id = i.purchase_order_item_id WHERE p.delivers
         UNION ALL SELECT i.tax_rate, -i.line_total * p.part FROM settled p
         CROSS JOIN supplier_returns r ON r.purchase_order_id = p.id AND r.supplier_id = p.supplier_id AND r.total < 0
         CROSS JOIN supplier_return_items i ON i.return_id = r.id WHERE NOT p.delivers
       ) WHERE tax_rate > 0 GROUP BY 1 ORDER BY 1`,
    )
    .all(amount, supplier_id, purchase_order_id ?? null);
  const values = settled.map(({ value }) => value);
  const untaxed = values.reduce((left, value) => left - value, amount);
  const shares = shareExtraCosts(discount, [...values, Math.max(0, untaxed)]);
  return JSON.stringify(Object.fromEntries(settled.map(({ tax_rate }, index) => [tax_rate, shares[index]])));
}

const ratesOf = (byRate: string | null) =>
  Object.entries<number>(JSON.parse(byRate ?? '{}')).map(([rate, part]) => [Number(rate), part] as const);
const negated = (byRate: string) =>
  JSON.stringify(Object.fromEntries(ratesOf(byRate).map(([rate, part]) => [rate, -part])));

const NO_SHIFT = msg('errors.cash.open_shift_before_recording_cash');

/** All amounts are below 0 where money comes back. */
type Payment = Pick<
  Tables['supplier_payments'],
  | 'supplier_id'
  | 'purchase_order_id'
  | 'amount'
  | 'withholding'
  | 'discount'
  | 'discount_by_rate'
  | 'payment_method_id'
  | 'reference'
  | 'note'
> & { voids_uuid?: string | null };

function recordPayment(
  ctx: ServiceContext,
  payment: Payment,
  {
    paidFrom,
    paid: { created_at, entry_date },
    ...entry
  }: Pick<JournalPosting, 'memo' | 'reverses'> & { paidFrom: TenderAccount; paid: Paid },
): number {
  const { amount, withholding, discount } = payment;
  const tax = ratesOf(payment.discount_by_rate).reduce(
    (sum, [rate, part]) => sum + taxInInclusive(part, rate),
    0,
  );
  const id = insertRow(ctx, 'supplier_payments', { ...payment, user_id: ctx.user?.id, created_at });
  const heading = { ...entry, reference_type: 'supplier_payment', reference_id: id } as const;
  postJournal(ctx, {
    ...heading,
    entry_date,
    lines: [
      signedLine('2000', amount),
      signedLine(paidFrom, withholding + discount - amount),
      signedLine('2400', -withholding),
      signedLine('4300', -discount),
    ],
  });
  // The tax of the month in which the money moved may have been declared by now.
  postJournal(ctx, { ...heading, lines: [signedLine('4300', tax), signedLine('2100', -tax)] });
  return id;
}

function settleDebt(ctx: ServiceContext, { supplier_id, purchase_order_id, amount }: Payment): void {
  changeSupplierBalance(ctx, supplier_id, -amount);
  const order = purchase_order_id && findRow(ctx, 'purchase_orders', purchase_order_id);
  if (order) updateRow(ctx, 'purchase_orders', order.id, { paid_total: order.paid_total + amount });
}

function moveCash(
  ctx: ServiceContext,
  shift_id: number,
  { id, memo, amount, withholding, discount }: Payment & { id: number; memo: string },
): void {
  const paid = amount - withholding - discount;
  if (paid === 0) return;
  addCashMovement(ctx, {
    shift_id,
    kind: paid < 0 ? 'cash_in' : 'cash_out',
    amount: Math.abs(paid),
    reason: memo,
    reference_type: 'supplier_payment',
    reference_id: id,
  });
}
