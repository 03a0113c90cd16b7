import { isSet } from '../../../shared/catalogue/goods.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import { english } from '../../../shared/i18n/english.ts';
import { roundMoney } from '../../../shared/money.ts';
import { tidyQuantity } from '../../../shared/quantity.ts';
import { shareOut } from '../../../shared/sales/cart.ts';
import {
  isDiscountLine,
  OVERPAID,
  returnedDeposits,
  returnedDiscounts,
  returnedShare,
  returnedValue,
  serialsOfLine,
} from '../../../shared/sales/returns.ts';
import { isPaidEarlier } from '../../../shared/settings/paymentMethods.ts';
import type { ServiceContext } from '../../context.ts';
import { madeHere } from '../../db/madeHere.ts';
import { findRow, insertRow, updateRow } from '../../db/rows.ts';
import { endedBySale, SOLD_TABLES, SYNCED_COLUMNS, stillPays } from '../../db/syncedColumns.ts';
import { now } from '../../db/time.ts';
import { invalid, notFound, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { addCashMovement, currentShift, drawerForCash } from '../cash/drawer.ts';
import { cashMovedBefore } from '../cash/enteredCash.ts';
import { changeAccountBalance } from '../customers/balance.ts';
import { applyPoints } from '../customers/loyalty.ts';
import { saveValuesForId } from '../customFields/saveValues.ts';
import { refundToCard } from '../giftCards/redeem.ts';
import { assertWholeUnits, storedGoods } from '../inventory/goods.ts';
import { type JournalPostingLine, postJournal, signedLine } from '../ledger/posting.ts';
import { tenderAccountOfKind } from '../ledger/tenders.ts';
import { unfulfil } from '../quotes/fulfilment.ts';
import { dayOf, today } from '../settings/clock.ts';
import { nextDocumentNumber } from '../settings/numbering.ts';
import { soldIn } from '../tradeWork/providers.ts';
import { reverseTradeSale } from '../tradeWork/till.ts';
import { emit, salePayload } from '../webhooks/events.ts';
import { approvalTrail, requireApproval } from './approvals.ts';
import { costedItem, postedCosts } from './checkout/posting.ts';
import { depositsPaidBack, takeOffDeposits } from './deposits.ts';
import { awaitsVariant } from './lateGoods.ts';
import { getSale } from './queries.ts';
import type { RefundResult, Sale, SaleDetail, SaleItem, SalePayment, SaleReturn } from './records.ts';
import { productOfLine, restockReturnedLine, takenForOptions, takenForSet } from './restock.ts';
import { isCardKind, paymentMethods, sumOf } from './tenders.ts';

export type RefundInput = ChannelData<'sales.refund'>;

/**
 * A return that an online store has paid back already: just that much, whatever its goods are worth. It may say how much of that
 * was `paid_for` which lines. Unless it says how much was `paid_out`, that is what the store has. It belongs to the day when the
 * store did that (`paid_at`), though the till may hear of it days later.
 */
export type PaidReturn = Omit<RefundInput, 'money_only'> & {
  paid_back: number;
  /** By the ids of the lines. */
  paid_for?: ReadonlyMap<number, number>;
  paid_out?: number;
  paid_at?: string | undefined;
};

/** A return that is being written. Its `items` and `returned_items` follow the rows, line by line. */
type Return = SaleDetail & {
  id: number;
  return_no: string;
  /** The payments that the return takes off the sale have the same. */
  created_at: string;
  restock: boolean;
  back_where_sold: RefundInput['back_where_sold'];
  before_count: RefundInput['before_count'];
  /** Null for what a website has paid back: nobody at a till did. */
  cash: Pick<RefundInput, 'drawer' | 'moved_by_hand' | 'explains_shortage'> | null;
  /** The kind of the method that pays the customer back. */
  kind: string;
};

const COSTS_STAY = new Set<string | null>(['atelier_order', 'repair_job']);

/** What returned units were charged (tax included), the tax in that, what they cost, and how much of it for services. */
type Value = { amount: number; tax: number; cost: number; serviceCost: number };

/** Takes goods back and pays the customer out. A sale may have returns until every unit has come back. */
export function refundSale(ctx: ServiceContext, input: RefundInput | PaidReturn): RefundResult {
  requireUser(ctx);
  const reason = input.reason.trim();
  if (!reason) throw invalid(msg('errors.cash.reason_required'));
  const paidBack = 'paid_back' in input ? input.paid_back : undefined;
  const moneyOnly = 'money_only' in input ? (input.money_only ?? 0) : 0;
  if (input.items.length === 0 && !(paidBack ?? moneyOnly))
    throw invalid(msg('errors.sales.select_least_one_item_return'));
  return ctx.db.transaction(() => {
    const approver = requireApproval(ctx, 'sale.refund', input.authorized_by, 'Refunds');
    const saleReturn = startReturn(ctx, input, reason);
    const { id, return_no, sale, items } = saleReturn;
    const deposits = returnedDeposits(saleReturn, unitsByLine(input.items));
    const returning = input.items.length > 0 ? withDiscounts(saleReturn, input.items) : [];
    let left = paidBack ?? Number.POSITIVE_INFINITY;
    const paidFor = ('paid_for' in input && input.paid_for) || new Map<number, number>();
    const values = returning.map((entry) => {
      const most = Math.min(left, paidFor.get(entry.sale_item_id) ?? left);
      const value = returnLine(ctx, saleReturn, entry, most);
      left -= value.amount;
      return value;
    });
    const value = values
      .concat(payBackAlone(ctx, saleReturn, paidBack === undefined ? moneyOnly : left, paidFor))
      .reduce((a, b) => ({
        amount: a.amount + b.amount,
        tax: a.tax + b.tax,
        cost: a.cost + b.cost,
        serviceCost: a.serviceCost + b.serviceCost,
      }));
    const refund_total = value.amount;

    // Work that opens again holds its deposits. Of the rest, what the sale still owes is cancelled before any is paid out.
    const heldAgain = deposits.reduce((sum, { held }) => sum + held, 0);
    // An online store gives back the money that it has.
    const kept = 'paid_back' in input ? (input.paid_out ?? moneyLeft(saleReturn)) : 0;
    const offBalance = Math.max(Math.min(sale.balance_due, refund_total - heldAgain - kept), 0);
    const payout = refund_total - heldAgain - offBalance;
    if (payout > 0) payOut(ctx, saleReturn, payout);
    postRefund(ctx, saleReturn, value, { payout, offBalance, heldAgain });
    const points = returnPoints(ctx, saleReturn, refund_total);
    updateRow(ctx, 'sale_returns', id, { refund_total, payout, ...points });
    takeDepositsOffSale(ctx, deposits, saleReturn.created_at);
    updateRow(ctx, 'sales', sale.id, {
      balance_due: sale.balance_due - offBalance,
      paid_total: sale.paid_total - heldAgain,
      status: items.every((item) => item.returned_quantity >= item.quantity)
        ? 'refunded'
        : 'partially_refunded',
    });
    const toAccount = offBalance + (saleReturn.kind === 'credit' ? payout : 0);
    if (sale.customer_id) changeAccountBalance(ctx, sale.customer_id, -toAccount);

    const returned = {
      lines: returning.map((entry) => entry.sale_item_id),
      return_id: id,
      serials: returning.flatMap((entry) => entry.serials ?? []),
    };
    reverseTradeSale(ctx, sale.id, 'refund', returned, (work, uuid) => {
      const counted = deposits.find(({ deposit }) => deposit.source_uuid === uuid);
      return counted ? takeOffDeposits(ctx, work, counted.deposit.amount - counted.held) : [];
    });

    const summary = { return_no, refund_total, reason };
    audit(ctx, 'sale.refunded', 'sale', sale.id, null, {
      ...summary,
      items: returning,
      ...approvalTrail(ctx, approver),
    });
    emit(ctx, 'sale.refunded', () => ({ ...summary, sale: salePayload(ctx, sale.id) }));
    return { return_id: id, return_no, refund_total };
  });
}

type Unpaid = { sale_id: number; voided: 0 | 1; item_ids: string };

/** Of several computers, the one with the last return of the work `w` opens it again, or else the one with its last sale. */
export const LAST_DEVICE = `COALESCE(
  (SELECT r.device_id FROM sale_items i JOIN sale_returns r ON r.sale_id = i.sale_id
   WHERE i.source_uuid = w.uuid ORDER BY r.created_at DESC, r.uuid DESC LIMIT 1),
  (SELECT s.device_id FROM sale_items i JOIN sales s ON s.id = i.sale_id
   WHERE i.source_uuid = w.uuid ORDER BY s.created_at DESC, s.uuid DESC LIMIT 1))`;

/**
 * Two computers that worked apart may each have voided another sale of some work, or taken another part of it back, and
 * neither saw that nothing pays for it any more. It holds no deposit after such returns: each part was paid back in full.
 */
export function reopenUnpaidWork(ctx: ServiceContext, workUuids: string): void {
  for (const table of SOLD_TABLES) {
    const { sold } = SYNCED_COLUMNS[table]!;
    if (!sold?.states) continue;
    const unpaid = ctx.db
      .prepare<Unpaid>(
        `SELECT w.sale_id, s.status = 'voided' AS voided,
           (SELECT json_group_array(id) FROM sale_items WHERE sale_id = s.id AND source_uuid = w.uuid) AS item_ids
         FROM ${table} w JOIN sales s ON s.id = w.sale_id
         WHERE w.uuid IN (SELECT value FROM json_each(?)) AND ${endedBySale(sold, 'w')}
           AND NOT ${stillPays(sold, 'w.uuid')} AND ${madeHere(LAST_DEVICE)}`,
      )
      .all(workUuids, ctx.deviceId);
    for (const { sale_id, voided, item_ids } of unpaid) {
      if (table === 'invoices') {
        unfulfil(ctx, sale_id);
        continue;
      }
      const { payments } = getSale(ctx, sale_id);
      reverseTradeSale(
        ctx,
        sale_id,
        voided ? 'void' : 'refund',
        { lines: JSON.parse(item_ids) as number[] },
        (work, uuid) => {
          if (voided || soldIn(ctx, work) !== sale_id) return [];
          const counted = payments.filter(({ source_uuid }) => source_uuid === uuid);
          // The return of the last part may have noted it, where another sale still paid for the work.
          return takeOffDeposits(ctx, work, Math.max(sumOf(counted) - depositsPaidBack(ctx, work), 0));
        },
      );
    }
  }
}

/** What an online store has left of the money for a sale. A till may have taken the rest. */
const moneyLeft = ({ payments, returns }: SaleDetail) =>
  Math.max(
    0,
    returns.reduce((left, { payout }) => left - (payout ?? 0), sumOf(payments)),
  );

function startReturn(ctx: ServiceContext, input: RefundInput | PaidReturn, reason: string): Return {
  const detail = getSale(ctx, input.sale_id);
  if (detail.sale.status === 'voided') throw invalid(msg('errors.sales.voided_sales_cannot_refunded'));
  const method = paymentMethods(ctx).get(input.refund_method_id ?? 0);
  // It would be booked as paid out, and nobody would get anything.
  if (method && isPaidEarlier(method))
    throw invalid(msg('errors.sales.selected_payment_method_not_available'));

  const cash = 'paid_back' in input ? null : input;
  const return_no = nextDocumentNumber(ctx, 'return');
  const restock = input.restock !== false;
  const created_at = ('paid_back' in input && input.paid_at) || now();
  const id = insertRow(ctx, 'sale_returns', {
    return_no,
    created_at,
    sale_id: detail.sale.id,
    user_id: ctx.user?.id,
    shift_id: cash && currentShift(ctx)?.id,
    reason,
    refund_total: 0,
    refund_method_id: method?.id,
    restock,
    never_delivered: input.never_delivered,
  });
  saveValuesForId(ctx, 'sale_returns', id, input.custom_fields, { creating: true });
  const { before_count, back_where_sold } = input;
  return {
    ...detail,
    id,
    return_no,
    created_at,
    restock,
    back_where_sold,
    before_count,
    cash,
    kind: method?.kind ?? 'cash',
  };
}

/**
 * What the returned goods had earned comes off, and the points that paid for them come back. Each is what all returns
 * so far come to, less what the earlier ones moved.
 */
function returnPoints(
  ctx: ServiceContext,
  { return_no, sale, items, returns }: Return,
  refund_total: number,
): Pick<SaleReturn, 'points_taken' | 'points_given'> {
  const refunded = returns.reduce((sum, earlier) => sum + earlier.refund_total, refund_total);
  const paidInPoints = items.reduce(
    (sum, { points_discount, returned_quantity, quantity }) =>
      sum + (points_discount * returned_quantity) / quantity,
    0,
  );
  const due = (points: number, part: number, whole: number, moved: 'points_taken' | 'points_given') => {
    const upToNow = whole > 0 ? Math.round(points * Math.min(1, part / whole)) : points;
    return Math.max(0, upToNow - returns.reduce((sum, earlier) => sum + earlier[moved], 0));
  };
  const points_taken = due(sale.points_earned, refunded, sale.total, 'points_taken');
  const points_given = due(sale.points_redeemed, paidInPoints, sale.points_discount, 'points_given');
  if (sale.customer_id) {
    const reference = { type: 'sale', id: sale.id };
    applyPoints(ctx, sale.customer_id, points_given, 'redeem', reference, return_no);
    applyPoints(ctx, sale.customer_id, -points_taken, 'earn', reference, return_no);
  }
  return { points_taken, points_given };
}

export type CountedDeposit = Pick<SalePayment, 'sale_id' | 'payment_method_id' | 'reference' | 'source_uuid'>;

/** What the work holds again no longer pays for this sale. */
export function takeDepositsOffSale(
  ctx: ServiceContext,
  deposits: readonly { deposit: CountedDeposit; held: number }[],
  created_at = now(),
): void {
  for (const { deposit, held } of deposits) {
    const { sale_id, payment_method_id, reference, source_uuid } = deposit;
    const back = { sale_id, payment_method_id, reference, source_uuid, amount: -held, created_at };
    if (held > 0) insertRow(ctx, 'sale_payments', back, false);
  }
}

/** The chosen goods, and what they bring back of the discounts on the whole sale. */
function withDiscounts({ items }: SaleDetail, chosen: RefundInput['items']): RefundInput['items'] {
  const discounts = new Set(items.filter(isDiscountLine).map(({ id }) => id));
  const goods = chosen.filter(({ sale_item_id }) => !discounts.has(sale_item_id));
  if (goods.length === 0) throw invalid(msg('errors.sales.select_least_one_item_return'));
  const returned = [...returnedDiscounts(items, unitsByLine(goods))];
  return [...goods, ...returned.map(([sale_item_id, quantity]) => ({ sale_item_id, quantity }))];
}

function unitsByLine(items: RefundInput['items']): Map<number, number> {
  const units = new Map<number, number>();
  for (const { sale_item_id, quantity } of items)
    units.set(sale_item_id, tidyQuantity((units.get(sale_item_id) ?? 0) + quantity));
  return units;
}

/** It pays back what the units are worth, but not more than `most`. */
function returnLine(
  ctx: ServiceContext,
  saleReturn: Return,
  entry: RefundInput['items'][number],
  most: number,
): Value {
  const { sale, return_no } = saleReturn;
  const item = saleReturn.items.find(({ id }) => id === entry.sale_item_id);
  if (!item) throw notFound(msg('errors.missing.sale_item'));
  const quantity = tidyQuantity(entry.quantity);
  const remaining = tidyQuantity(item.quantity - item.returned_quantity);
  if (quantity <= 0 || quantity > remaining) {
    const figures = { quantity: String(quantity), remaining: String(remaining) };
    throw invalid(msg('errors.sales.cannot_return_quantity_name_only', { ...figures, it_name: item.name }));
  }
  // What is left of a line can always come back, whatever its unit is by now.
  // Half a phone would release its serial number for half the money, and leave stock that checkout can't sell.
  if (quantity < remaining && Number.isInteger(item.quantity) && !isDiscountLine(item))
    assertWholeUnits(ctx, item, quantity);

  for (const serial of entry.serials ?? []) {
    if (!serialsOfLine(item, saleReturn.serials).includes(serial))
      throw invalid(msg('errors.serials.serial_not_record_input_name', { serial, input_name: item.name }));
  }

  const earlier = saleReturn.returned_items
    .filter((row) => row.sale_item_id === item.id)
    .map((row) => row.quantity);
  const share = (whole: number) => returnedShare(whole, item.quantity, earlier, quantity);
  const worth = returnedValue(item, saleReturn.returned_items, quantity);
  const amount = Math.min(worth.amount, most);
  const tax = amount === worth.amount ? worth.tax : roundMoney((worth.tax * amount) / worth.amount);
  // Whatever cloth or parts come back, the work sees to that itself.
  const costs = postedCosts(ctx, COSTS_STAY.has(item.source_kind) ? [] : [costedItem(ctx, sale, item)]);
  // `bringLateGoodsBack` restocks what names no product.
  const isLate = awaitsVariant(ctx, item);
  const value = {
    amount,
    tax,
    cost: share(costs.cost_total),
    serviceCost: share(isLate ? costs.service_cost : costWithoutGoods(ctx, sale, item, costs)),
  };
  const returned = {
    return_id: saleReturn.id,
    sale_item_id: item.id,
    product_id: isLate ? null : item.product_id,
    quantity,
    amount: value.amount,
    tax_amount: value.tax,
  };
  saleReturn.returned_items.push({ ...returned, id: insertRow(ctx, 'sale_return_items', returned, false) });
  item.returned_quantity =
    quantity === remaining ? item.quantity : tidyQuantity(item.returned_quantity + quantity);
  updateRow(ctx, 'sale_items', item.id, { returned_quantity: item.returned_quantity }, false);

  if (saleReturn.restock) {
    const { before_count } = saleReturn;
    const variant_id = item.variant_id ? null : entry.variant_id;
    if (variant_id) storedGoods(ctx, { product_id: item.product_id ?? 0, variant_id });
    const back = { quantity, serials: entry.serials, before_count, variant_id };
    const user = ctx.user && { ...ctx.user, outlet_id: sale.warehouse_id };
    const there = saleReturn.back_where_sold ? { ...ctx, branchId: sale.branch_id, user } : ctx;
    if (!isLate) restockReturnedLine(there, sale, item, back, saleReturn);
  } else if (hadStock(productOfLine(ctx, item))) {
    postReturnEntry(ctx, saleReturn, english('finance.memo.return_not_restocked', { number: return_no }), [
      { account: '5100', debit: value.cost - value.serviceCost },
      { account: '5000', credit: value.cost - value.serviceCost },
    ]);
  }
  return value;
}

/**
 * Money without goods: what an online store gave back, or what a customer who still owes need not pay, such as a discount for
 * early payment. What was paid beyond an order goes first, then the lines that it was `paidFor`, such as the delivery. Of the
 * rest each line pays its share. Whatever has paid is worth less when it comes back later.
 */
function payBackAlone(
  ctx: ServiceContext,
  saleReturn: Return,
  money: number,
  paidFor: NonNullable<PaidReturn['paid_for']>,
): Value[] {
  if (money === 0) return [];
  const { id, sale, items, returned_items } = saleReturn;
  const paidBack = (item: SaleItem, inReturn?: number) =>
    sumOf(
      returned_items.filter(
        (row) => row.sale_item_id === item.id && (inReturn ?? row.return_id) === row.return_id,
      ),
    );
  const leftOf = (item: SaleItem) => item.line_total - paidBack(item);
  const sumOfAll = (amounts: readonly number[]) => amounts.reduce((sum, amount) => sum + amount, 0);
  const limit = sale.source === 'woocommerce' ? Number.POSITIVE_INFINITY : sale.balance_due;
  if (money > Math.min(sumOfAll(items.map(leftOf)), limit))
    throw invalid(msg('errors.sales.refund_above_rest'));
  const paying = items.filter((item) => leftOf(item) > 0);
  const shares = paying.map(() => 0);
  let left = money;
  for (const most of [
    (item: SaleItem) => (item.note === OVERPAID ? leftOf(item) : 0),
    (item: SaleItem) => (paidFor.get(item.id) ?? 0) - paidBack(item, id),
    leftOf,
  ]) {
    const open = paying.map((item, place) =>
      Math.max(0, Math.min(most(item), leftOf(item)) - shares[place]!),
    );
    const part = Math.min(left, sumOfAll(open));
    left -= part;
    for (const [place, share] of shareOut(part, open).entries()) shares[place]! += share;
  }
  return paying.flatMap((item, place) => {
    const amount = shares[place]!;
    if (amount === 0) return [];
    const tax = roundMoney((amount * item.tax_amount) / item.line_total);
    const quantity = item.note === OVERPAID && amount === leftOf(item) ? item.quantity : 0;
    const row = { return_id: id, sale_item_id: item.id, product_id: item.product_id, quantity, amount };
    insertRow(ctx, 'sale_return_items', { ...row, tax_amount: tax }, false);
    if (quantity > 0) {
      item.returned_quantity = quantity;
      updateRow(ctx, 'sale_items', item.id, { returned_quantity: quantity }, false);
    }
    return { amount, tax, cost: 0, serviceCost: 0 };
  });
}

/**
 * What of a line's cost doesn't come back into stock with it. Its sale says that: since then the recipe may have changed, what its
 * parts cost, or whether they are counted.
 */
function costWithoutGoods(
  ctx: ServiceContext,
  sale: Sale,
  item: SaleItem,
  { cost_total, service_cost }: ReturnType<typeof postedCosts>,
): number {
  const product = productOfLine(ctx, item);
  if (cost_total === 0 || !product || (product.track_stock && !isSet(product))) return service_cost;
  const parts = takenForOptions(ctx, sale.id, item, item.quantity);
  const taken = isSet(product) ? [...parts, ...takenForSet(ctx, sale.id, product, item.quantity)] : parts;
  const cost = taken.reduce((sum, part) => sum + part.quantity * (part.unit_cost ?? 0), 0);
  const rest = cost_total - roundMoney(cost);
  // What each part took off the stock's worth was rounded.
  return rest > taken.length ? rest : 0;
}

/** What a set took is worth as much as what a product of its own took. */
function hadStock(product: ReturnType<typeof productOfLine>): boolean {
  return product !== undefined && (product.track_stock === 1 || isSet(product));
}

/** Cash leaves the open drawer and a card is loaded. Credit needs an account; other methods are paid outside the program. */
function payOut(ctx: ServiceContext, saleReturn: Return, amount: number): void {
  const { id, return_no, sale, payments, kind, cash } = saleReturn;
  if (isCardKind(kind)) {
    const methods = paymentMethods(ctx);
    const paidBy = payments.find(
      (paid) => paid.reference && methods.get(paid.payment_method_id)?.kind === kind,
    );
    if (!paidBy?.reference) throw invalid(msg('errors.sales.sale_not_paid_card_so_cannot'));
    refundToCard(ctx, { code: paidBy.reference, amount, sale_id: sale.id });
  } else if (kind === 'credit') {
    const customer = sale.customer_id ? findRow(ctx, 'customers', sale.customer_id) : undefined;
    if (!customer || customer.is_walk_in)
      throw invalid(msg('errors.sales.credit_sales_require_registered_customer'));
  } else if (kind === 'cash' && cash) {
    // A cashier who was alone may have paid the customer without a supervisor.
    const paid = { amount, since: sale.created_at, branch_id: ctx.branchId };
    const before = cashMovedBefore(ctx, paid, cash);
    const shift_id = before?.shift_id ?? drawerForCash(ctx, cash.drawer)?.id;
    if (!shift_id) return;
    updateRow(ctx, 'sale_returns', id, { shift_id });
    if (before?.by_hand) return;
    addCashMovement(ctx, {
      shift_id,
      kind: 'refund',
      amount,
      reason: english('finance.memo.refund', { number: return_no }),
      reference_type: 'sale_return',
      reference_id: id,
    });
  }
}

function postRefund(
  ctx: ServiceContext,
  saleReturn: Return,
  { amount, tax, cost, serviceCost }: Value,
  { payout, offBalance, heldAgain }: { payout: number; offBalance: number; heldAgain: number },
): void {
  const { return_no, sale, kind, restock } = saleReturn;
  const paidOut = kind === 'credit' ? 0 : payout;
  const restocked = restock ? cost - serviceCost : 0;
  const undone = restock ? serviceCost : 0;
  postReturnEntry(
    ctx,
    saleReturn,
    english('finance.memo.refund_for', { number: return_no, sale: sale.receipt_no }),
    [
      // Rounding can leave the last unit of a very cheap line more tax than money.
      signedLine('4000', amount - tax),
      { account: '2100', debit: tax },
      { account: '1100', credit: offBalance + payout - paidOut },
      { account: '2200', credit: heldAgain },
      { account: tenderAccountOfKind(kind), credit: paidOut },
      { account: '1200', debit: restocked },
      { account: '5200', debit: undone },
      { account: '5000', credit: restocked + undone },
    ],
  );
}

/**
 * An online store has paid back less than somebody had entered before, such as without the postage. The return then is as if it
 * had come from the store.
 */
export function lowerReturn(
  ctx: ServiceContext,
  sale_id: number,
  { id, refund_total, store_refund }: Pick<SaleReturn, 'id' | 'refund_total' | 'store_refund'>,
): void {
  const detail = getSale(ctx, sale_id);
  const entered = detail.returns.find((one) => one.id === id)!;
  const rows = detail.returned_items.filter(({ return_id }) => return_id === id);
  const less = entered.refund_total - refund_total;
  let tax = 0;
  for (const [place, share] of shareOut(
    less,
    rows.map(({ amount }) => amount),
  ).entries()) {
    const { id: row, amount, tax_amount } = rows[place]!;
    const taxInShare = amount === 0 ? 0 : roundMoney(((tax_amount ?? 0) * share) / amount);
    tax += taxInShare;
    const left = { amount: amount - share, tax_amount: (tax_amount ?? 0) - taxInShare };
    updateRow(ctx, 'sale_return_items', row, left, false);
  }
  updateRow(ctx, 'sale_returns', id, { refund_total, payout: refund_total, store_refund });
  const memo = english('finance.memo.refund_for', {
    number: entered.return_no,
    sale: detail.sale.receipt_no,
  });
  postReturnEntry(ctx, { ...entered, sale: detail.sale }, memo, [
    { account: tenderAccountOfKind('online'), debit: less },
    { account: '4000', credit: less - tax },
    { account: '2100', credit: tax },
  ]);
  const change = { return_no: entered.return_no, refund_total };
  audit(ctx, 'sale.refund_lowered', 'sale', sale_id, { refund_total: entered.refund_total }, change);
}

function postReturnEntry(
  ctx: ServiceContext,
  { id, sale, created_at }: Pick<Return, 'id' | 'sale' | 'created_at'>,
  memo: string,
  lines: JournalPostingLine[],
): void {
  const day = dayOf(ctx, created_at);
  postJournal(ctx, {
    entry_date: day < today(ctx) ? day : undefined,
    memo,
    lines,
    reference_type: 'sale_return',
    reference_id: id,
    reverses: { reference_type: 'sale', reference_id: sale.id },
  });
}
