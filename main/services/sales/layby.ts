/*
 * Takes, returns and hands over the money of held sales that are paid off in parts. Each payment
 * is a row in layby_payments with a journal entry that credits account 2200, and cash also moves
 * through a drawer; what has been paid is worked out from those rows whenever a lay-by is loaded.
 * Money leaves by one of three ways: payBack returns it, closeHeldSale assigns it to the sale that
 * collects the goods, and takeOffPaidOut writes off what was paid out elsewhere after a void. At
 * checkout, laybyToCollect has to come before the sale is made and closeHeldSale after its row
 * exists.
 */
import { msg } from '../../../shared/i18n/descriptor.ts';
import { english } from '../../../shared/i18n/english.ts';
import { type CartLine, priceCart } from '../../../shared/sales/cart.ts';
import { LAYBY_METHOD_CODE } from '../../../shared/settings/paymentMethods.ts';
import type { ServiceContext } from '../../context.ts';
import { STANDING } from '../../db/heldSales.ts';
import { madeHere } from '../../db/madeHere.ts';
import { findRow, insertRow, updateRow } from '../../db/rows.ts';
import type { Tables } from '../../db/tables.ts';
import { now } from '../../db/time.ts';
import { invalid, notFound, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { pick } from '../../pick.ts';
import { audit } from '../audit/audit.ts';
import { addCashMovement, currentShift, drawerForCash, requireShift } from '../cash/drawer.ts';
import { drawerGivingBack } from '../cash/enteredCash.ts';
import { changeAccountBalance } from '../customers/balance.ts';
import { nameReceipt } from '../inventory/bins/soldPicks.ts';
import { postJournal } from '../ledger/posting.ts';
import { tenderAccountOfKind } from '../ledger/tenders.ts';
import { assertMaySell } from '../quotes/fulfilment.ts';
import { takeableMethodKind } from '../settings/money.ts';
import { isNumberOf } from '../settings/numbering.ts';
import { requireRightToCancel } from './approvals.ts';
import { applyPromotionsAndCoupon, assertAboveMinimum } from './checkout/discounts.ts';
import { priceLine } from './checkout/pricing.ts';
import { type Promised, promisedByHeldSale, promisedByQuote } from './checkout/promised.ts';
import { type CheckoutInput, newRequest } from './checkout/request.ts';
import { NO_SHIFT } from './deposits.ts';
import {
  assertMayRingUp,
  findHeld,
  heldSaleGone,
  holdSale,
  keepNumber,
  laybyPaid,
  removeHeld,
} from './held.ts';
import { oweInsteadOfDeposit } from './missingDeposits.ts';
import type { HeldSale, LaybyInstalment, SalesAnswers } from './records.ts';
import { laybyToRebuild } from './takenOverLaybys.ts';
import { cashPaid, sumOf } from './tenders.ts';

/**
 * A held sale that its customer pays off over time. The money is owed to the customer (customer deposits) until
 * checkout takes it as the sale's first tender, or the lay-by is called off.
 */

export type Layby = HeldSale & { paid: number };

/**
 * Tests the cart as checkout would, parks it, marks it as a lay-by and takes the deposit, all in
 * one transaction, so a refused payment leaves no held sale behind. The deposit must lie strictly
 * between nothing and the total: for 1000, both 0 and 1000 are refused and 300 passes.
 */
export function createLayby(ctx: ServiceContext, input: ChannelData<'layby.create'>): Layby {
  requireUser(ctx);
  // The fields taken out here concern the payment, the approval or the quote, and holdSale gets
  // the cart without them.
  const { deposit, payment_method_id, due_date, authorized_by, invoice_id, quoted_total, ...cart } = input;
  const customer = cart.customer_id ? findRow(ctx, 'customers', cart.customer_id) : undefined;
  // The money is owed to somebody by name, so the walk-in customer won't do.
  if (!customer || customer.is_walk_in)
    throw invalid(msg('errors.layby.lay_kept_somebody_choose_customer_first'));
  if (deposit <= 0) throw invalid(msg('errors.layby.lay_starts_deposit'));
  if (deposit >= cart.total) throw invalid(msg('errors.layby.whole_price_sell_instead'));
  // It waits on its own page, where it could be charged again.
  if (cart.lines.some(({ source }) => source)) throw invalid(msg('errors.trade.part_not_offered'));
  return ctx.db.transaction(() => {
    // Refuses a quote that may not be sold, for instance because another lay-by already stands for
    // it.
    if (invoice_id) assertMaySell(ctx, invoice_id);
    const promised = invoice_id
      ? promisedByQuote(ctx, invoice_id, quoted_total)
      : promisedByHeldSale(ctx, null);
    const lines = testedLines(ctx, { ...cart, authorized_by }, customer, promised);
    const held = holdSale(ctx, { ...cart, lines });
    // requireLayby treats a held sale without this mark as missing, so it must be set before the
    // last step. An empty due date is stored as null.
    const layby = { layby: true, due_date: due_date || null, quote_uuid: promised.quote };
    updateRow(ctx, 'held_sales', held.id, layby, false);
    takeMoney(ctx, held, deposit, payment_method_id);
    audit(ctx, 'layby.created', 'held_sale', held.id, null, { reference: held.reference, deposit });
    // Loaded again after the payment, so that the answer already counts the deposit as paid.
    return requireLayby(ctx, held.id);
  });
}

/** The lines at prices and discounts that the customer can be promised: checkout's tests pass now, or nobody may. */
function testedLines(
  ctx: ServiceContext,
  cart: Pick<CheckoutInput, 'lines' | 'customer_id' | 'authorized_by'>,
  customer: Tables['customers'],
  promised: Promised,
): CartLine[] {
  // There are no payments, as the request serves to price the lines and to find out who answers
  // for a discount.
  const request = newRequest(ctx, { ...cart, payments: [] }, customer, promised);
  const priced = applyPromotionsAndCoupon(
    request,
    cart.lines.map((line) => priceLine(request, line)),
  );
  assertAboveMinimum(priced, priceCart(priced));
  // These fields come from checkout's pricing and replace what the till sent; the rest of each
  // line stays as it was. Lines are matched by position, so the pricing steps must keep their
  // number and order. The shelf price is stored as well: a line at 900 with a shelf price of 1000
  // keeps 1000 as its list price, and one without a shelf price keeps its own unit price.
  const tested = [
    'name',
    'unit_price',
    'discount_amount',
    'discount_percent',
    'discount_reason',
    'promotion_id',
    'is_group_price',
  ] as const;
  // Whoever collects it gives nothing away.
  return cart.lines.map((line, i) => ({
    ...line,
    ...pick(priced[i]!, tested),
    approved_by: request.givenAwayBy,
    list_price: priced[i]!.shelf_price ?? priced[i]!.unit_price,
  }));
}

/** The payment that completes a lay-by is taken by ringing it up, which also hands over the goods. */
export function payLayby(
  ctx: ServiceContext,
  { id, amount, payment_method_id }: ChannelData<'layby.pay'>,
): SalesAnswers['layby.pay'] {
  requireUser(ctx);
  return ctx.db.transaction(() => {
    const layby = requireLayby(ctx, id);
    if (amount <= 0) throw invalid(msg('errors.layby.enter_what_being_paid'));
    // With 300 paid of 1000, another 100 gives 400 and leaves 600. A further 600 would reach the
    // total and is refused before any money is taken.
    const paid = layby.paid + amount;
    if (paid >= layby.total) throw invalid(msg('errors.layby.pays_off_ring_lay_up_till'));
    takeMoney(ctx, layby, amount, payment_method_id);
    audit(ctx, 'layby.paid', 'held_sale', id, null, { amount });
    return { paid, remaining: layby.total - paid };
  });
}

/** The deposit and the instalments, the newest first. */
export function laybyPayments(ctx: ServiceContext, { id }: { id: number }): LaybyInstalment[] {
  // An unknown id gives an empty list and not an error. Payments already given back are left out.
  return ctx.db
    .prepare<LaybyInstalment>(
      `SELECT p.id, p.amount, p.created_at, m.name AS method_name, m.kind AS method_kind
       FROM layby_payments p JOIN payment_methods m ON m.id = p.payment_method_id
       WHERE held_sale_id = ? AND ${STANDING} ORDER BY p.id DESC`,
    )
    .all(id);
}

/** Takes one payment back that was entered wrongly, and the lay-by goes on with the others. */
export function voidLaybyPayment(
  ctx: ServiceContext,
  { id, ...input }: ChannelData<'layby.voidPayment'>,
): SalesAnswers['layby.voidPayment'] {
  requireUser(ctx);
  return ctx.db.transaction(() => {
    // The payment stores its shift by uuid, while the drawer functions work with the local id, so
    // that is looked up here. It is null if the payment had no shift or the shift isn't in this
    // database.
    const payment = ctx.db
      .prepare<Tables['layby_payments'] & { shift_id: number | null }>(
        `SELECT *, (SELECT id FROM cash_shifts WHERE uuid = shift_uuid) AS shift_id
         FROM layby_payments WHERE id = ? AND ${STANDING}`,
      )
      .get(id);
    // Also reached when the same payment is taken back a second time.
    if (!payment) throw notFound(msg('errors.receivables.payment_missing'));
    const { amount } = payment;
    const layby = requireLayby(ctx, payment.held_sale_id);
    const approved_by = requireRightToCancel(ctx, 'sale.refund', input.authorized_by);
    const paid = layby.paid - amount;
    // The last remaining payment can't be taken back alone; giving up the whole lay-by is what
    // cancelLayby is for. With 300 and 100 paid, the 100 may go, but then the 300 has to stay.
    if (paid <= 0) throw invalid(msg('errors.layby.lay_starts_deposit'));
    updateRow(ctx, 'layby_payments', id, { refunded_at: now() }, false);
    const memo = english('finance.memo.layby_payment', { number: layby.reference });
    // Nothing for a payment by card or transfer. Then no drawer is involved and the whole amount
    // is credited to 1010.
    const cash = cashPaid(ctx, [payment]);
    const drawer = cash > 0 ? drawerGivingBack(ctx, payment, input) : null;
    payBack(ctx, layby.id, { memo, refunded: amount, cash, giveBack: drawer?.giveBack });
    // If no drawer gives the cash back, the audit entry records which payment it was and how much.
    // Otherwise this is empty and adds nothing to the entry.
    const outside = drawer?.no_drawer && { payment_id: id, cash_outside_shifts: cash };
    audit(ctx, 'layby.payment_voided', 'held_sale', layby.id, null, { amount, approved_by, ...outside });
    return { paid, remaining: layby.total - paid };
  });
}

/** Gives all the money back, the way it came. */
export function cancelLayby(
  ctx: ServiceContext,
  { id, reason, authorized_by, drawer }: ChannelData<'layby.cancel'>,
): SalesAnswers['layby.cancel'] {
  requireUser(ctx);
  if (!reason.trim()) throw invalid(msg('errors.layby.say_why_lay_being_called_off'));
  return ctx.db.transaction(() => {
    const layby = requireLayby(ctx, id);
    const approved_by = requireRightToCancel(ctx, 'sale.refund', authorized_by);
    // Summed by payment method, since the customer gets one amount back for each: a deposit of 300
    // and an instalment of 200, both in cash, become a single 500.
    const payments = ctx.db
      .prepare<{ payment_method_id: number; name: string; amount: number }>(
        `SELECT payment_method_id, m.name, SUM(amount) AS amount
         FROM layby_payments JOIN payment_methods m ON m.id = payment_method_id
         WHERE held_sale_id = ? AND ${STANDING} GROUP BY m.id ORDER BY m.sort_order, m.id`,
      )
      .all(id);
    const refunded = sumOf(payments);
    const cash = cashPaid(ctx, payments);
    const memo = english('finance.memo.layby_ended', { number: layby.reference });
    // A drawer is needed only if some of the money was cash. Without any, shift is false and
    // giveBack does nothing.
    const shift = cash > 0 && drawerForCash(ctx, drawer);
    const giveBack: GiveBack = (movement) =>
      shift && addCashMovement(ctx, { ...movement, shift_id: shift.id, kind: 'refund', amount: cash });
    payBack(ctx, id, { memo, refunded, cash, giveBack });
    // Uses the same condition as the sum above and runs in the same transaction, so the payments
    // marked are the ones that were added up. It has to come after that sum, which would otherwise
    // find nothing.
    ctx.db
      .prepare(`UPDATE layby_payments SET refunded_at = ? WHERE held_sale_id = ? AND ${STANDING}`)
      .run(now(), id);
    removeHeld(ctx, id);
    audit(ctx, 'layby.cancelled', 'held_sale', id, null, { reason: reason.trim(), refunded, approved_by });
    return { refunded, payments: payments.map(({ name, amount }) => ({ name, amount })) };
  });
}

/**
 * Taken from drawerGivingBack so that both ways of returning cash fit payBack.
 */
type GiveBack = ReturnType<typeof drawerGivingBack>['giveBack'];
type PaidBack = { memo: string; refunded: number; cash: number; giveBack: GiveBack | undefined };

/**
 * Books money going back to the customer, for one payment or for all. The cash is part of the
 * refunded amount, not on top of it: 400 with 300 in cash debits 2200 by 400 and credits 1000 by
 * 300 and 1010 by 100.
 */
function payBack(ctx: ServiceContext, id: number, { memo, refunded, cash, giveBack }: PaidBack): void {
  const reference = { reference_type: 'layby', reference_id: id } as const;
  // Naming the lay-by's own entries as the ones reversed makes the refund clear the accounts they
  // used, even if the account mapping has changed since.
  postJournal(ctx, {
    ...reference,
    reverses: reference,
    memo,
    layby: laybyToRebuild(ctx, id),
    lines: [
      { account: '2200', debit: refunded },
      { account: '1000', credit: cash },
      { account: '1010', credit: refunded - cash },
    ],
  });
  // Takes the cash out of the drawer under the same reference and wording as the journal entry.
  // There is nothing to call when no cash was paid.
  giveBack?.({ ...reference, reason: memo });
}

/**
 * What the voided sale counted as paid by the lay-by, and what its returns paid out in money.
 * Returns settled as credit, gift card or voucher don't count as paid out, and one without a
 * method counts as cash.
 */
type VoidedLayby = { held_sale_id: number; counted: number; paid_out: number };

/** Its payments name the sale that counts them now, which is another one if it was collected again. */
const VOIDED_LAYBY = `SELECT h.id AS held_sale_id, p.amount AS counted, (
    SELECT TOTAL(r.payout) FROM sale_returns r LEFT JOIN payment_methods m ON m.id = r.refund_method_id
    WHERE r.sale_id = s.id AND COALESCE(m.kind, 'cash') NOT IN ('credit', 'gift', 'voucher')) AS paid_out
  FROM sales s JOIN sale_payments p ON p.sale_id = s.id JOIN payment_methods m ON m.id = p.payment_method_id
  JOIN held_sales h ON h.layby = 1 AND h.reference = p.reference AND h.customer_id = s.customer_id
  WHERE s.id = ? AND s.status = 'voided' AND m.code = '${LAYBY_METHOD_CODE}' AND ${madeHere('s.device_id')}`;

/**
 * A lay-by is open again, with its money, once its sale is voided. Another computer that hadn't heard of the void may have
 * paid that money out for the goods. If the lay-by was collected again meanwhile, that sale owes it.
 */
export function takeOffPaidOut(ctx: ServiceContext, saleId: number): void {
  // Finds nothing, and so changes nothing, unless the sale is voided, was paid by a lay-by of the
  // same customer and is tied to this device. The function opens no transaction, so it needs its
  // caller's for the writes below to succeed or fail together.
  const layby = ctx.db.prepare<VoidedLayby>(VOIDED_LAYBY).get(saleId, ctx.deviceId);
  if (!layby) return;
  const { held_sale_id, counted, paid_out } = layby;
  // Reads the payments already given back as well, because the next step has to know how much is
  // gone already.
  const payments = ctx.db
    .prepare<Tables['layby_payments']>('SELECT * FROM layby_payments WHERE held_sale_id = ? ORDER BY id DESC')
    .all(held_sale_id);
  const standing = payments.filter(({ refunded_at }) => !refunded_at);
  // Say 300 and 100 were paid, the sale counted 400 and 250 were paid out: 250 are gone. A second
  // run finds those 250 marked as refunded, arrives at 0 and stops, so calling this again does no
  // harm.
  const gone = Math.min(Math.min(paid_out, counted) - (sumOf(payments) - sumOf(standing)), sumOf(standing));
  if (gone <= 0) return;

  let left = gone;
  const refunded_at = now();
  // Works from the newest payment back. For 250 out of 100 and 300, the 100 is marked whole, and
  // the 300 is split into 150 that stay and a new row of 150 marked as refunded. The rows still
  // add up to 400.
  for (const { id, ...payment } of standing) {
    const amount = Math.min(left, payment.amount);
    if (amount === 0) break;
    left -= amount;
    if (amount < payment.amount) {
      updateRow(ctx, 'layby_payments', id, { amount: payment.amount - amount }, false);
      insertRow(ctx, 'layby_payments', { ...payment, amount, refunded_at }, false);
    } else updateRow(ctx, 'layby_payments', id, { refunded_at }, false);
  }
  // There is a first payment, since gone can't be above 0 without one standing. Its sale is the
  // one that counts the money now.
  oweAgain(ctx, standing[0]!.applied_sale_uuid, gone);
  const held = findRow(ctx, 'held_sales', held_sale_id);
  const reference = { reference_type: 'layby', reference_id: held_sale_id } as const;
  // No cash or bank account is touched, because the payout already left with the return. What is
  // booked here is that the deposit is no longer owed.
  postJournal(ctx, {
    ...reference,
    reverses: reference,
    memo: english('finance.memo.layby_ended', { number: held?.reference ?? '' }),
    lines: [
      { account: '2200', debit: gone },
      { account: '4000', credit: gone },
    ],
  });
  // The amounts in standing were read before the loop and still hold the old sums. So this is true
  // only if nothing is left, and the 150 of the example keep the lay-by open.
  if (gone === sumOf(standing)) removeHeld(ctx, held_sale_id);
}

/** The sale that has collected a lay-by owes what it counts of money that is gone. */
function oweAgain(ctx: ServiceContext, saleUuid: string | null, amount: number): void {
  // A payment that no sale has collected, or whose sale is voided, finds no row here, and then
  // nobody owes anything.
  const deposit = ctx.db
    .prepare<Tables['sale_payments'] & Pick<Tables['sales'], 'receipt_no' | 'due_date' | 'customer_id'>>(
      `SELECT p.*, s.receipt_no, s.due_date, s.customer_id FROM sales s JOIN sale_payments p ON p.sale_id = s.id
       JOIN payment_methods m ON m.id = p.payment_method_id
       WHERE s.uuid = ? AND s.status <> 'voided' AND m.code = '${LAYBY_METHOD_CODE}'`,
    )
    .get(saleUuid);
  if (!deposit) return;
  const { sale_id, customer_id } = deposit;
  oweInsteadOfDeposit(ctx, deposit, amount, customer_id);
  // Read after oweInsteadOfDeposit, so that the new sums build on whatever it left in the sale.
  const { balance_due, paid_total } = findRow(ctx, 'sales', sale_id)!;
  // Moves the amount from paid to due and leaves their sum alone: with 250 gone, a sale paid at
  // 1000 stands at 750 paid and 250 due. The customer's account grows by the same 250.
  updateRow(ctx, 'sales', sale_id, { balance_due: balance_due + amount, paid_total: paid_total - amount });
  changeAccountBalance(ctx, customer_id!, amount);
}

/**
 * The lay-by that a checkout rings up; null for a plain held sale. One that was collected or called off since the
 * till resumed it is refused: the money that the till shows as paid would otherwise become the customer's debt.
 * Ringing a held sale up ends it, so it takes whoever may resume it.
 */
export function laybyToCollect(ctx: ServiceContext, heldId: number | null | undefined): Layby | null {
  if (!heldId) return null;
  const held = findHeld(ctx, heldId);
  if (held) assertMayRingUp(ctx, held);
  // Asks for any payment, also one refunded or already used by a sale. That is how a lay-by that
  // has ended is still told apart from a plain held sale, and refused by requireLayby instead of
  // being sold as if nothing had been paid.
  const wasLayby = ctx.db.prepare('SELECT 1 FROM layby_payments WHERE held_sale_id = ?').get(heldId);
  // Another till rang it up: the same goods would be sold twice.
  if (!held && !wasLayby) throw heldSaleGone();
  return wasLayby ? requireLayby(ctx, heldId) : null;
}

/** Ends a held sale that was rung up. A lay-by's money now belongs to the sale, for as long as that stands. */
export function closeHeldSale(
  ctx: ServiceContext,
  heldId: number,
  sale: { id: number; receipt_no: string },
): void {
  // The sale's row must exist by now, because its uuid is read from it. If any payment was
  // assigned, this was a lay-by, and its held sale is kept so that voiding the sale can open it
  // again.
  const { changes } = ctx.db
    .prepare(
      `UPDATE layby_payments SET applied_sale_uuid = (SELECT uuid FROM sales WHERE id = ?)
       WHERE held_sale_id = ? AND ${STANDING}`,
    )
    .run(sale.id, heldId);
  if (changes > 0) return;
  // From here on it is a plain held sale, which is over for good. It is read before it may be
  // removed, as its reference is still needed.
  const held = findRow(ctx, 'held_sales', heldId);
  if (held?.reference) nameReceipt(ctx, held.reference, sale.receipt_no);
  // A number from the shop's own series, such as HOLD-0001, is kept together with the sale that
  // used it. With any other reference the held sale is simply removed.
  if (held && isNumberOf(ctx, 'held', held.reference)) keepNumber(ctx, heldId, sale.id);
  else removeHeld(ctx, heldId);
}

/**
 * A plain held sale gets the same answer as a missing one. The paid amount is computed on each
 * call and goes stale once money moves, so load the lay-by again after a payment.
 */
function requireLayby(ctx: ServiceContext, id: number): Layby {
  const held = findHeld(ctx, id);
  if (!held?.layby) throw notFound(msg('errors.missing.lay_by'));
  return { ...held, paid: laybyPaid(ctx, id) };
}

/**
 * The one way in for money, for the deposit and for instalments alike. Both callers check the
 * amount beforehand and wrap this in their transaction, because it writes a payment, a journal
 * entry and perhaps a cash movement that belong together.
 */
function takeMoney(ctx: ServiceContext, held: HeldSale, amount: number, methodId: number): void {
  // Refuses methods that bring in no new money, such as a gift card.
  const kind = takeableMethodKind(ctx, methodId, {
    unavailable: msg('errors.layby.choose_how_money_paid'),
    notMoney: msg('errors.layby.lay_paid_cash_card_transfer'),
  });
  // Otherwise no drawer would miss the cash.
  const shift = kind === 'cash' ? requireShift(ctx, NO_SHIFT) : currentShift(ctx);
  const payment = { held_sale_id: held.id, amount, payment_method_id: methodId, created_at: now() };
  // A card payment made while no shift is open simply has no shift; cash can't get this far
  // without one.
  const taker = { user_id: requireUser(ctx).id, branch_id: ctx.branchId, shift_uuid: shift?.uuid };
  insertRow(ctx, 'layby_payments', { ...payment, ...taker }, false);
  const reference = { reference_type: 'layby', reference_id: held.id } as const;
  postJournal(ctx, {
    ...reference,
    memo: english('finance.memo.layby_payment', { number: held.reference }),
    layby: laybyToRebuild(ctx, held.id),
    lines: [
      { account: tenderAccountOfKind(kind), debit: amount },
      { account: '2200', credit: amount },
    ],
  });
  // An open shift alone isn't enough: a card payment carries its shift too, but must not raise the
  // cash that the drawer is expected to hold.
  if (shift && kind === 'cash') {
    const reason = english('finance.memo.layby', { number: held.reference });
    addCashMovement(ctx, { ...reference, shift_id: shift.id, kind: 'cash_in', amount, reason });
  }
}
