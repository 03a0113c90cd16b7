import { allIds } from '../../../db/largeLists.ts';
import { findRow } from '../../../db/rows.ts';
import type { Tables } from '../../../db/tables.ts';
import { parseJson } from '../../../json.ts';
import { stockedGoods } from '../../sales/stock.ts';
import type { StoreOrder, StoreOrderItem, StoreProduct, StoreVariation } from '../api/types.ts';
import { setCursor } from '../connections.ts';
import { linkOfGoods } from '../links.ts';
import { makeWayFor } from '../restoredStore.ts';
import type { StoreRun } from '../run.ts';
import {
  goodsSold,
  importedSale,
  inTillUnits,
  isFromImportDay,
  isOff,
  recogniseOrder,
  wasCleared,
} from './importOrder.ts';
import { itemsOf, type MappedOrder, mapWooOrder } from './mapping.ts';
import type { PromisedGoods } from './otherStores.ts';
import { orderedProduct } from './warehouse.ts';

/** An order that the store can't show as a whole, such as with a broken note, holds its goods all the same. */
const ORDERED_GOODS =
  'id,order_key,status,payment_method,date_created,date_created_gmt,date_paid,date_paid_gmt,line_items';
/** A longer list of ids may be refused for its length. */
const MOST_ASKED_FOR = 500;

/** What an order has of something, and how much of that is beyond its sale: it was made larger after it was booked. */
export type Ordered = { quantity: number; beyond?: number };

type Held = { order: number; created_at: string } & Ordered;

/** What the open orders of a store hold of each of its products and variations. */
export type OpenOrders = {
  /** They were read after the store had answered with a product at this time. */
  readAfter: string;
  byGoods: Map<number, Held[]>;
  /** What sets hold of the till's products. */
  inSets: Map<number, Held[]>;
  promised: PromisedGoods[];
};

type Counted = Pick<StoreProduct | StoreVariation, 'id' | 'stock_quantity' | 'answered_at'>;

export async function knowOpenOrders(run: StoreRun, stored?: Counted): Promise<OpenOrders> {
  run.openOrders ??= await readOpenOrders(run, stored?.answered_at ?? '');
  return run.openOrders;
}

/**
 * How much of a store product or variation is promised to orders that are not booked here, such as one that waits for
 * a bank transfer. The store has taken it off its count. A till count that was taken from the store at `countedAt` lacks
 * the older orders already, but for those that may still come in.
 */
export const heldByOpenOrders = (run: StoreRun, remoteId: number, countedAt: string | null | undefined) =>
  heldOf(run, run.openOrders?.byGoods.get(remoteId), (held) => isOffCount(run, held, countedAt));

const isOffCount = (run: StoreRun, { created_at }: Pick<Held, 'created_at'>, countedAt?: string | null) =>
  !countedAt || created_at > countedAt || isFromImportDay(run, created_at);

/** The same of a till product as a part of sets, which the store counts by themselves. */
export const heldInSets = (run: StoreRun, productId: number) =>
  heldOf(run, run.openOrders?.inSets.get(productId));

/** The parts of sets, sold alone or in them, that orders hold which are not booked here. */
export function partsHeld(run: StoreRun, { promised }: OpenOrders): number[] {
  const held = promised.filter((goods) => quantityHeld(run, goods) > 0).map(({ product_id }) => product_id);
  return allIds(
    run.ctx.db,
    `SELECT DISTINCT component_product_id AS id FROM product_bundle_items
     WHERE component_product_id IN (SELECT value FROM json_each(?))`,
    [JSON.stringify(held)],
  );
}

const linkOfLine = (run: StoreRun, { variation_id, product_id }: StoreOrderItem) =>
  linkOfGoods(run, variation_id) ?? linkOfGoods(run, product_id);

/** The till's products that a line of an order takes out of stock: of a set, its parts. */
export function productsHeld(run: StoreRun, line: StoreOrderItem, quantity = line.quantity ?? 1) {
  const link = linkOfLine(run, line);
  const variant = link?.entity === 'variation' && findRow(run.ctx, 'product_variants', link.local_id);
  const id = variant ? variant.product_id : link?.local_id;
  const product = id ? orderedProduct(run.ctx, id) : undefined;
  const goods = stockedGoods(run.ctx, { product, variant_id: null, quantity: Number(quantity) || 0 });
  return goods.map((part) => ({ ...part, in_set: part.id !== product?.id }));
}

/**
 * The count with which goods of the store open here. What its open orders have taken off it is still there: they come in
 * as sales later on, or are cancelled.
 */
export async function openingCount(run: StoreRun, stored: Counted): Promise<number> {
  const { id, stock_quantity, answered_at = '' } = stored;
  if (!run.openOrders || run.openOrders.readAfter < answered_at)
    run.openOrders = await readOpenOrders(run, answered_at);
  const held = heldOf(
    run,
    run.openOrders.byGoods.get(id),
    ({ created_at }) => created_at <= answered_at && isFromImportDay(run, created_at),
  );
  return (Number(stock_quantity) || 0) + held;
}

function heldOf(run: StoreRun, held: Held[] = [], counts: (held: Held) => boolean = () => true): number {
  return held.filter(counts).reduce((sum, goods) => sum + quantityHeld(run, goods), 0);
}

/** What an order holds of the till's count: what its sale has not taken off it. */
export const quantityHeld = (
  run: StoreRun,
  { order, quantity, beyond = 0 }: Pick<Held, 'order'> & Ordered,
) => (isUnbooked(run, order) ? quantity : beyond);

export function isUnbooked(run: StoreRun, order: number): boolean {
  const sale = importedSale(run, order);
  return sale ? isOff(run, sale) : !wasCleared(run, order);
}

/** An order's lines, each with how much the order's sale lacks of it. */
function orderedGoods(
  run: StoreRun,
  stored: StoreOrder,
  { lines }: MappedOrder,
): (Required<Ordered> & { line: StoreOrderItem })[] {
  const sale = importedSale(run, stored.id);
  const sold = sale
    ? run.ctx.db
        .prepare<Pick<Tables['sale_items'], 'name' | 'product_id' | 'variant_id' | 'quantity'>>(
          'SELECT name, product_id, variant_id, quantity FROM sale_items WHERE sale_id = ?',
        )
        .all(sale.id)
    : [];
  return itemsOf(stored).map((line, place) => {
    const goods = goodsSold(run, lines[place]!);
    const ordered = inTillUnits(run, lines[place]!, goods);
    const { quantity } = ordered;
    let beyond = sale ? quantity : 0;
    for (const item of sold) {
      const isSame =
        item.product_id === goods?.product_id && (!item.variant_id || item.variant_id === goods.variant_id);
      // Sizes may share a name.
      const isOtherSize = !isSame && item.variant_id && goods?.variant_id;
      if (isOtherSize || (!isSame && item.name !== ordered.name)) continue;
      const taken = Math.min(beyond, item.quantity);
      item.quantity -= taken;
      beyond -= taken;
    }
    return { line, quantity, beyond };
  });
}

/** Whether the order holds goods that no sale here has taken out of stock. */
export const holdsGoods = (run: StoreRun, order: StoreOrder) =>
  isUnbooked(run, order.id) ||
  orderedGoods(run, order, mapWooOrder(order, run.decimals)).some(({ beyond }) => beyond > 0);

/**
 * The store has counted goods of this sale up or down by itself, and its count may have been set right before their return
 * was known here.
 */
export function sendStockOf(run: StoreRun, saleId: number): void {
  const sql = `SELECT DISTINCT product_id AS id FROM stock_movements WHERE reference_type = 'sale' AND reference_id = ?`;
  for (const id of allIds(run.ctx.db, sql, [saleId])) run.heldAnew.add(id);
  run.ctx.db.afterCommit(run.salesChanged);
}

/** The store has no word for "any status of a plugin", so such orders are remembered and asked for by their ids. */
export function rememberOpenOrder(run: StoreRun, order: StoreOrder): void {
  const { ctx, connection } = run;
  const ids = ordersOfPlugins(run);
  const isOpen = hasStatusOfPlugin(run, order) && holdsGoods(run, order);
  if (isOpen === ids.includes(order.id)) return;
  const open = isOpen ? [...ids, order.id].slice(-MOST_ASKED_FOR) : ids.filter((id) => id !== order.id);
  connection.cursors.orders_of_plugins = JSON.stringify(open);
  setCursor(ctx, connection.id, 'orders_of_plugins', connection.cursors.orders_of_plugins);
}

const ordersOfPlugins = ({ connection }: StoreRun) =>
  (parseJson(connection.cursors.orders_of_plugins) ?? []) as number[];

const hasStatusOfPlugin = ({ decimals }: StoreRun, order: StoreOrder) =>
  mapWooOrder(order, decimals).status !== order.status;

async function* openOrders(run: StoreRun): AsyncGenerator<StoreOrder> {
  const include = ordersOfPlugins(run);
  for (const which of [{ status: 'on-hold,processing' }, ...(include.length > 0 ? [{ include }] : [])]) {
    const query = { ...which, orderby: 'id', order: 'asc', _fields: ORDERED_GOODS };
    for await (const { items } of run.client.eachPage<StoreOrder>('orders', query))
      yield* items.filter((order) => hasStatusOfPlugin(run, order) === 'include' in which);
  }
}

async function readOpenOrders(run: StoreRun, readAfter: string): Promise<OpenOrders> {
  const byGoods: OpenOrders['byGoods'] = new Map();
  const inSets: OpenOrders['inSets'] = new Map();
  const promised: PromisedGoods[] = [];
  const hold = (goods: Map<number, Held[]>, id: number, held: Held) =>
    goods.set(id, [...(goods.get(id) ?? []), held]);
  for await (const stored of openOrders(run)) {
    const order = mapWooOrder(stored, run.decimals);
    recogniseOrder(run, order);
    makeWayFor(run, order);
    const { created_at } = order;
    for (const { line, ...ordered } of orderedGoods(run, stored, order)) {
      const held = { order: stored.id, created_at, ...ordered };
      // A product that is counted as a whole lacks what its variations have sold.
      for (const goods of [line.variation_id, line.product_id]) if (goods) hold(byGoods, goods, held);
      const link = linkOfLine(run, line);
      for (const { id: part, quantity, in_set } of productsHeld(run, line, ordered.quantity)) {
        const ofPart = { order: stored.id, quantity, beyond: (quantity * ordered.beyond) / ordered.quantity };
        if (in_set) hold(inSets, part, { ...ofPart, created_at });
        const variant_id = !in_set && link?.entity === 'variation' ? link.local_id : 0;
        if (in_set || isOffCount(run, held, link?.counted_at))
          promised.push({ ...ofPart, product_id: part, variant_id });
      }
    }
  }
  return { readAfter, byGoods, inSets, promised };
}
