import { stockedGoods } from '../../sales/stock.ts';
import type { StoreOrder, StoreOrderItem, StoreProduct, StoreVariation } from '../api/types.ts';
import { entriesOf, normaliseGmt } from '../api/values.ts';
import { linkByRemote } from '../links.ts';
import { makeWayFor } from '../restoredStore.ts';
import type { StoreRun } from '../run.ts';
import { importedSale, isFromImportDay, recogniseOrder, wasCleared } from './importOrder.ts';
import { mapWooOrder } from './mapping.ts';
import type { PromisedGoods } from './otherStores.ts';
import { orderedProduct } from './warehouse.ts';

/** An order that the store can't show as a whole, such as with a broken note, holds its goods all the same. */
const ORDERED_GOODS = 'id,order_key,status,date_created,date_created_gmt,line_items';

type Held = { order: number; created_at: string; quantity: number };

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

/** The till's products that sets in orders hold which are not booked here. */
export const partsHeld = (run: StoreRun): number[] =>
  [...(run.openOrders?.inSets.keys() ?? [])].filter((id) => heldInSets(run, id) > 0);

/** The till's products that a line of an order takes out of stock: of a set, its parts. */
export function productsHeld(run: StoreRun, { product_id, quantity = 1 }: StoreOrderItem) {
  const link = product_id ? linkByRemote(run, 'product', product_id) : undefined;
  const product = link && orderedProduct(run.ctx, link.local_id);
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
  return held
    .filter(counts)
    .filter(({ order }) => isUnbooked(run, order))
    .reduce((sum, { quantity }) => sum + quantity, 0);
}

export function isUnbooked(run: StoreRun, order: number): boolean {
  const sale = importedSale(run, order);
  return sale ? sale.status === 'voided' : !wasCleared(run, order);
}

async function readOpenOrders(run: StoreRun, readAfter: string): Promise<OpenOrders> {
  const byGoods: OpenOrders['byGoods'] = new Map();
  const inSets: OpenOrders['inSets'] = new Map();
  const promised: PromisedGoods[] = [];
  const hold = (goods: Map<number, Held[]>, id: number, held: Held) =>
    goods.set(id, [...(goods.get(id) ?? []), held]);
  const query = { status: 'on-hold,processing', orderby: 'id', order: 'asc', _fields: ORDERED_GOODS };
  for await (const { items } of run.client.eachPage<StoreOrder>('orders', query)) {
    for (const order of items) {
      const { id, date_created_gmt, line_items } = order;
      const mapped = mapWooOrder(order, run.decimals);
      recogniseOrder(run, mapped);
      makeWayFor(run, mapped);
      const created_at = normaliseGmt(date_created_gmt) ?? '';
      for (const line of entriesOf(line_items)) {
        const held = { order: id, created_at, quantity: Number(line.quantity) || 0 };
        // A product that is counted as a whole lacks what its variations have sold.
        for (const goods of [line.variation_id, line.product_id]) if (goods) hold(byGoods, goods, held);
        const link =
          (line.variation_id && linkByRemote(run, 'variation', line.variation_id)) ||
          (line.product_id && linkByRemote(run, 'product', line.product_id)) ||
          undefined;
        for (const { id: part, quantity, in_set } of productsHeld(run, line)) {
          if (in_set) hold(inSets, part, { ...held, quantity });
          const variant_id = !in_set && link?.entity === 'variation' ? link.local_id : 0;
          if (in_set || isOffCount(run, held, link?.counted_at))
            promised.push({ order: id, product_id: part, variant_id, quantity });
        }
      }
    }
  }
  return { readAfter, byGoods, inSets, promised };
}
