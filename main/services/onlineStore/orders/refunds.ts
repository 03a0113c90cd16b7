import { english } from '../../../../shared/i18n/english.ts';
import { decimalText } from '../../../../shared/money.ts';
import { UNDOING_STATUSES } from '../../../../shared/onlineStore/onlineStore.ts';
import { tidyQuantity } from '../../../../shared/quantity.ts';
import { isDiscountLine, numbersToName, OVERPAID, serialsOfLine } from '../../../../shared/sales/returns.ts';
import { updateRow } from '../../../db/rows.ts';
import { asSameAct } from '../../../db/sameAct.ts';
import { pick } from '../../../pick.ts';
import { getSale } from '../../sales/queries.ts';
import type { SaleDetail, SaleItem, SaleReturn } from '../../sales/records.ts';
import { lowerReturn, type PaidReturn, refundSale } from '../../sales/refunds.ts';
import type { StoreOrder, StoreRefund } from '../api/types.ts';
import { pastMoment } from '../api/values.ts';
import { linkByRemote } from '../links.ts';
import type { StoreRun } from '../run.ts';
import { takeBackSent, wasSentBy } from './countedBefore.ts';
import {
  goodsSold,
  type ImportedSale,
  importedSale,
  inTillUnits,
  onlineMethodId,
  orderedTotals,
  paidToStore,
  REST,
  returnForStore,
  wasPaidHere,
  withTillProduct,
} from './importOrder.ts';
import { type MappedOrder, type MappedRefund, mapRefunds } from './mapping.ts';
import { sendStockOf } from './openOrders.ts';
import { ONLINE_METHOD } from './paidTwice.ts';
import { undoneInStore } from './voidReasons.ts';
import { tookTooMany } from './warehouse.ts';

/** What the link of an order begins with that the shop was asked to record a refund of. */
const LEFT_TO_SHOP = 'refunded:';

/** What returns name that were recorded before they named a refund: they may stand for any of the same sum. */
const FROM_BEFORE = 0;

/** What returns name that are in the sale of a changed order for one that a till paid out. */
export const PAID_HERE = -1;

/** What the store paid back of the order, unless it is recorded here and stays so. An order itself names only the sums. */
export async function refundsOf(
  run: StoreRun,
  stored: StoreOrder,
  order: MappedOrder,
  isBookedAnew: boolean,
): Promise<MappedRefund[]> {
  const { client } = run;
  const { status, refunded, paid_back, remote_id } = order;
  const sale = importedSale(run, remote_id);
  const isLeftToShop = linkByRemote(run, 'order', remote_id)?.remote_hash?.includes(LEFT_TO_SHOP);
  const isNew =
    (sale
      ? unrecorded(run, order, sale, () => ({ isSent: true, hasGoods: true })).isOpen
      : paid_back.length > 0) &&
    (UNDOING_STATUSES.includes(status) ? sale && sale.status !== 'voided' : !isLeftToShop);
  if (!isNew && !(isBookedAnew && refunded > 0)) return [];
  const page = await client.page<StoreRefund>(`orders/${remote_id}/refunds`, {}).catch(client.nullUnlessDown);
  return mapRefunds(stored, order, page?.items ?? [], run.decimals);
}

type Refund = MappedOrder['paid_back'][number];

/**
 * How much the store paid back that no return here has. Each return names the refund that it stands for. One that was entered at a
 * till stands for one of the same sum: somebody has noted in the store what the till paid out, unless the store has sent it.
 * What was only paid back beyond the order stands for none that has goods.
 */
export function unrecorded(
  { ctx }: StoreRun,
  { paid_back }: MappedOrder,
  { id }: ImportedSale,
  knownOf: (refund: Refund) => { isSent: boolean; hasGoods: boolean },
): {
  left: readonly Refund[];
  amount: number;
  isOpen: boolean;
  hasOther: boolean;
  found: ReadonlyMap<number, Refund>;
  /** What somebody has entered here as paid back by the store, which has paid no such sum. */
  entered: readonly { id: number; amount: number }[];
} {
  const returns = ctx.db
    .prepare<{
      id: number;
      amount: number;
      for_goods: number;
      store_refund: number | null;
      is_stores: 0 | 1;
    }>(
      `SELECT r.id, r.refund_total AS amount, NULLIF(r.store_refund, ${PAID_HERE}) AS store_refund,
         IFNULL(m.code, '') = '${ONLINE_METHOD}' AND r.store_refund IS NOT ${PAID_HERE} AS is_stores,
         r.refund_total - (SELECT TOTAL(b.amount) FROM sale_return_items b JOIN sale_items i ON i.id = b.sale_item_id
           WHERE b.return_id = r.id AND i.note = '${OVERPAID}') AS for_goods
       FROM sale_returns r LEFT JOIN payment_methods m ON m.id = r.refund_method_id WHERE r.sale_id = ? ORDER BY is_stores DESC`,
    )
    .all(id);
  const named = new Set(returns.map(({ store_refund }) => store_refund));
  const found = new Map<number, Refund>();
  const left = paid_back.filter((refund) => {
    if (refund.id && named.has(refund.id)) return false;
    const { isSent, hasGoods } = knownOf(refund);
    const same = returns.find(
      (one) =>
        !one.store_refund &&
        !found.has(one.id) &&
        one.amount === refund.amount &&
        (one.is_stores || one.store_refund === FROM_BEFORE || !isSent) &&
        (one.for_goods > 0 || one.amount === 0 || !hasGoods),
    );
    if (same) found.set(same.id, refund);
    return !same;
  });
  const others = returns.filter((one) => !one.store_refund && !found.has(one.id) && one.for_goods > 0);
  const amount =
    left.reduce((sum, one) => sum + one.amount, 0) -
    others.reduce((sum, { for_goods, is_stores }) => sum + (is_stores ? for_goods : 0), 0);
  const entered = others.filter(({ is_stores }) => is_stores);
  return {
    left,
    amount,
    entered,
    // Goods may come back for nothing, such as for others or once they were paid back.
    isOpen:
      amount > 0 ||
      left.some((one) => one.amount === 0 || entered.some((other) => other.amount > one.amount)),
    hasOther: others.some(({ is_stores }) => !is_stores),
    found,
  };
}

type Recorded = { amount: number; message: string; hasGoods: boolean };

/**
 * Records what the store paid back, with the goods that it names. What somebody has recorded before stands for an earlier
 * refund, so the newest come first.
 */
export function recordRefunds(
  run: StoreRun,
  order: MappedOrder,
  sale: ImportedSale,
  refunds: readonly MappedRefund[],
): Recorded[] {
  lowerEntered(run, order, sale, refunds);
  const { amount, hasOther, found, left: open } = unrecorded(run, order, sale, knownFrom(refunds));
  for (const [id, { id: store_refund }] of found)
    if (store_refund) updateRow(run.ctx, 'sale_returns', id, { store_refund });
  let left = amount;
  return refunds
    .filter(({ id, is_sent }) => open.some((refund) => refund.id === id) && (is_sent || !hasOther))
    .toSorted((one, other) => other.id - one.id)
    .flatMap((refund) => {
      const recorded = refund.amount <= Math.max(0, left) && recordRefund(run, order, sale, refund);
      if (!recorded) return [];
      left -= refund.amount;
      return recorded;
    });
}

/** Whoever enters goods that came back then pays for them in the store, and may keep the postage there. */
function lowerEntered(
  run: StoreRun,
  order: MappedOrder,
  sale: ImportedSale,
  refunds: readonly MappedRefund[],
): void {
  const { ctx } = run;
  const { left, entered } = unrecorded(run, order, sale, knownFrom(refunds));
  const waiting = new Map(entered.map((one) => [one.id, one]));
  for (const refund of refunds.filter(({ id }) => left.some((one) => one.id === id))) {
    const detail = getSale(ctx, sale.id);
    const same = detail.returns.find(
      (one) =>
        waiting.has(one.id) &&
        one.refund_total > refund.amount &&
        one.payout === one.refund_total &&
        hasGoodsOf(run, detail, one, refund),
    );
    if (!same) continue;
    waiting.delete(same.id);
    asSameAct(ctx, returnForStore(detail.sale.uuid, 'less', String(refund.id)), () =>
      lowerReturn(ctx, sale.id, { id: same.id, refund_total: refund.amount, store_refund: refund.id }),
    );
  }
}

function hasGoodsOf(
  run: StoreRun,
  { items, returned_items }: SaleDetail,
  { id }: Pick<SaleReturn, 'id'>,
  refund: MappedRefund,
): boolean {
  const here = returned_items
    .filter(({ return_id, quantity }) => return_id === id && quantity > 0)
    .map((row) => ({ ...items.find((item) => item.id === row.sale_item_id)!, quantity: row.quantity }))
    .filter((item) => !isDiscountLine(item))
    .map(({ product_id, variant_id, name, quantity }) => [product_id ?? name, variant_id, quantity]);
  const there = goodsIn(refund).map((line) => {
    const goods = goodsSold(run, line);
    const { name, quantity } = inTillUnits(run, line, goods);
    return [goods?.product_id ?? name, goods?.variant_id ?? null, quantity];
  });
  return here.length > 0 && JSON.stringify(here.sort()) === JSON.stringify(there.sort());
}

/** Whether the store has sent a refund itself, and took goods back for it, as far as these say. */
export const knownFrom =
  (refunds: readonly MappedRefund[]) =>
  ({ id }: Refund) => {
    const refund = refunds.find((one) => one.id === id);
    return { isSent: refund?.is_sent === true, hasGoods: refund !== undefined && goodsIn(refund).length > 0 };
  };

function recordRefund(
  run: StoreRun,
  order: MappedOrder,
  { id }: ImportedSale,
  refund: MappedRefund,
): Recorded | undefined {
  const { number } = order;
  const { amount } = refund;
  const paid_at = pastMoment(refund.paid_at);
  const detail = getSale(run.ctx, id);
  const back = linesOf(run, detail, refund);
  const isLost = back?.items.some((item) => item.isLost);
  if (!back || (isLost && back.items.some((item) => item.isLost === false))) return undefined;
  const hasGoods = back.items.length > 0 && !isLost;
  if (amount > paidFor(detail) || !isPaidByStore(run, detail, amount)) return undefined;
  if (amount === 0 && back.items.length === 0) return undefined;
  const returned = {
    items: back.items.map((item) => pick(item, ['sale_item_id', 'quantity'])),
    restock: !isLost || (!wasSentBy(paid_at, order, detail.sale) && wereNeverThere(run, detail, refund)),
    paid_back: amount,
    paid_for: back.paid_for,
    paid_at,
    reason: refund.reason || english('errors.stored.store_order_paid_back'),
  };
  const { return_id, return_no } = takeBackSent(run, order, detail.sale, paid_at, (said) =>
    takeBack(run, detail, ['refund', String(refund.id)], { ...returned, ...said }),
  );
  updateRow(run.ctx, 'sale_returns', return_id, { store_refund: refund.id, restock: !isLost });
  const figures = { number, amount: decimalText(amount, run.decimals), return_no };
  const names = goodsIn(refund)
    .map(({ name, quantity }) => `${quantity} × ${name}`)
    .join(', ');
  const message = !hasGoods
    ? english('errors.stored.store_order_refund_recorded', figures)
    : amount > 0
      ? english('errors.stored.store_order_goods_returned', { ...figures, names })
      : english('errors.stored.store_order_goods_returned_free', { number, return_no, names });
  return { amount, message, hasGoods };
}

const goodsIn = ({ lines }: MappedRefund) => lines.filter(({ quantity }) => quantity > 0);

/** Whether the store has paid for goods that it didn't get back. */
export const hasLostGoods = (refund: MappedRefund) =>
  goodsIn(refund).some(({ lost }) => lost !== null && lost > 0);

/**
 * Nobody puts goods back on the website's shelf that the till had sold before they could be sent. Here they are off the stock all the
 * same, and would be missing in the next delivery.
 */
function wereNeverThere(run: StoreRun, { sale }: SaleDetail, refund: MappedRefund): boolean {
  const place = sale.warehouse_id;
  return (
    place !== null && goodsIn(refund).every((line) => tookTooMany(run.ctx, withTillProduct(run, line), place))
  );
}

/** Which of these lines so many units are on. */
export function unitsOn<Item extends SaleItem>(items: readonly Item[], units: number) {
  let left = units;
  return items
    .map((item) => {
      const quantity = Math.min(left, unitsLeft(item));
      left = tidyQuantity(left - quantity);
      return { item, quantity };
    })
    .filter(({ quantity }) => quantity > 0);
}

/** The sale's lines that came back or were paid back. Undefined where nothing tells which piece came back. */
function linesOf(
  run: StoreRun,
  { items: sold, serials, returns, returned_items }: SaleDetail,
  { lines }: MappedRefund,
) {
  const left = sold.map((item) => ({ ...item }));
  const writtenOff = new Set(returns.filter(({ restock }) => !restock).map(({ id }) => id));
  /** The store takes all goods of a refund back or none, but only knows that of those that it counts. */
  const items: { sale_item_id: number; quantity: number; isLost: boolean | null }[] = [];
  const paid_for = new Map<number, number>();
  for (const line of lines) {
    const goods = goodsSold(run, line);
    const { name, quantity } = inTillUnits(run, line, goods);
    const same = left.filter((item) =>
      item.product_id
        ? item.product_id === goods?.product_id && item.variant_id === goods.variant_id
        : item.name === name,
    );
    const known = returned_items
      .filter((row) => writtenOff.has(row.return_id) && same.some(({ id }) => id === row.sale_item_id))
      .reduce((sum, row) => sum + row.quantity, 0);
    const isLost = line.lost === null ? null : (line.lost * quantity) / line.quantity > known;
    const back = unitsOn(same, quantity);
    if (tidyQuantity(back.reduce((sum, part) => sum + part.quantity, 0)) < quantity) return undefined;
    for (const { item, quantity } of back) {
      const numbered = serialsOfLine(item, serials).length;
      if (numbersToName(quantity, { pieces: unitsLeft(item), numbered }).most > 0) return undefined;
      item.returned_quantity = tidyQuantity(item.returned_quantity + quantity);
      items.push({ sale_item_id: item.id, quantity, isLost });
    }
    const first = back[0]?.item ?? same[0];
    if (first) paid_for.set(first.id, (paid_for.get(first.id) ?? 0) + line.paid_back);
  }
  return { items, paid_for };
}

/**
 * Takes back what is left of an order that was undone in the store. A void can't, once a part has come back, and would put
 * goods back in stock that are broken or lost.
 */
export function returnRest(
  run: StoreRun,
  order: MappedOrder,
  sale: ImportedSale,
  refunds: readonly MappedRefund[],
): boolean {
  // As of a part of an order, the store doesn't know what a till has paid back, unless it has sent the money itself.
  const { left, hasOther } = unrecorded(run, order, sale, knownFrom(refunds));
  const open = refunds.filter(({ id }) => left.some((refund) => refund.id === id));
  if (hasOther && open.length > 0 && open.every(({ is_sent }) => !is_sent)) return false;
  const owed = stillOwed(run.ctx, order, sale);
  // A refund that names no goods is for all that is left, and not for what was paid beyond the order.
  const named = refunds.filter((refund) => owed === 0 || goodsIn(refund).length > 0);
  recordRefunds(run, order, sale, named);
  const reason = undoneInStore(order.number, order.status);
  const paid_at = undoneAt(order, refunds);
  return takeBackSent(run, order, sale, paid_at, (said) =>
    takeBackRest(run, sale, { reason, paid_at, ...said }, owed),
  );
}

/** When the store undid an order. What happens to a refunded one later has nothing to do with its money. */
export function undoneAt({ status, modified_at }: MappedOrder, refunds: readonly MappedRefund[]): string {
  const paid = status === 'refunded' ? refunds.map(({ paid_at }) => paid_at ?? '').sort() : [];
  return pastMoment(paid.at(-1) || modified_at);
}

/** A store that refunds a whole order gives back what that costs. What was paid beyond it is still to be paid back. */
export function stillOwed(
  ctx: StoreRun['ctx'],
  { refunded, total }: MappedOrder,
  sale: ImportedSale,
): number {
  if (!refunded || refunded !== total || sale.status === 'voided') return 0;
  return Math.max(0, Math.min(orderedTotals(ctx, sale).toPayBack, paidToStore(ctx, sale.id) - refunded));
}

/** All but what is still `owed` to the customer. */
export function takeBackRest(
  run: StoreRun,
  sale: ImportedSale,
  about: Pick<Returned, 'reason' | 'paid_at' | 'before_count'>,
  owed = 0,
): boolean {
  const detail = getSale(run.ctx, sale.id);
  const items = detail.items
    .filter((item) => !isDiscountLine(item) && unitsLeft(item) > 0 && !(owed > 0 && item.note === OVERPAID))
    .map((item) => ({ sale_item_id: item.id, quantity: unitsLeft(item) }));
  const paid_back = paidFor(detail) - owed;
  if (items.length === 0 && paid_back === 0) return true;
  if (!isPaidByStore(run, detail, paid_back)) return false;
  takeBack(run, detail, [REST], { ...about, items, restock: true, paid_back });
  return true;
}

/** What is left of the price of an order whose goods all came back, such as that of its delivery. */
export function leftBesideGoods(run: StoreRun, { id }: ImportedSale): number {
  const detail = getSale(run.ctx, id);
  return detail.items.every((item) => item.note || unitsLeft(item) === 0) ? paidFor(detail) : 0;
}

/** What the store has sent of an order for which a till had paid back as much before. */
export function sentTwice({ ctx }: StoreRun, { id }: ImportedSale, refunds: readonly MappedRefund[]): number {
  const sent = refunds.reduce((sum, { is_sent, amount }) => sum + (is_sent ? amount : 0), 0);
  if (sent === 0) return 0;
  const paidBack = { store: 0, till: 0 };
  for (const { refund_method_id, store_refund, payout, refund_total } of getSale(ctx, id).returns) {
    const isStores = refund_method_id === onlineMethodId(ctx) && store_refund !== PAID_HERE;
    paidBack[isStores ? 'store' : 'till'] += payout ?? refund_total;
  }
  return Math.max(0, Math.min(paidBack.till, sent - paidBack.store));
}

export const unitsLeft = ({ quantity, returned_quantity }: SaleItem) =>
  tidyQuantity(quantity - returned_quantity);

/** What the customer has paid, or owes, for what they still have. Two computers may have paid the same back. */
export const paidFor = ({ sale, returned_items }: SaleDetail) =>
  Math.max(
    0,
    returned_items.reduce((left, { amount }) => left - amount, sale.total),
  );

/** Otherwise a till has taken the money, or the customer's credit has paid. What nobody has paid yet is no longer owed. */
function isPaidByStore({ ctx }: StoreRun, { sale, payments, returns }: SaleDetail, amount: number): boolean {
  const isOnline = payments.some(({ method_code }) => method_code === ONLINE_METHOD);
  if (isOnline && !wasPaidHere(ctx, sale.id)) return true;
  const left = returns.reduce((sum, { payout }) => sum - (payout ?? 0), paidToStore(ctx, sale.id));
  return (left > 0 ? left : sale.balance_due) >= amount;
}

type Returned = Pick<PaidReturn, 'items' | 'restock' | 'reason' | 'before_count'> &
  Pick<PaidReturn, 'paid_back' | 'paid_for' | 'paid_out' | 'paid_at'>;

/** Two computers may be connected to the store. */
export function takeBack(
  run: StoreRun,
  { sale }: Pick<SaleDetail, 'sale'>,
  what: string[],
  returned: Returned,
) {
  const { ctx } = run;
  sendStockOf(run, sale.id);
  return asSameAct(ctx, returnForStore(sale.uuid, ...what), () =>
    refundSale(ctx, {
      ...returned,
      sale_id: sale.id,
      refund_method_id: onlineMethodId(ctx),
      authorized_by: ctx.user?.id,
    }),
  );
}
