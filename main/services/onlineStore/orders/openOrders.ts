import type { StoreOrder, StoreProduct, StoreVariation } from '../api/types.ts';
import { normaliseGmt } from '../api/values.ts';
import type { StoreRun } from '../run.ts';
import { importedSale, isFromImportDay, wasCleared } from './importOrder.ts';

type Held = { order: number; created_at: string; quantity: number };

/** What the open orders of a store hold of each of its products and variations. */
export type OpenOrders = {
  /** They were read after the store had answered with a product at this time. */
  readAfter: string;
  byGoods: Map<number, Held[]>;
};

type Counted = Pick<StoreProduct | StoreVariation, 'id' | 'stock_quantity' | 'answered_at'>;

/**
 * How much of a store product or variation is promised to orders that are not booked here, such as one that waits for
 * a bank transfer. The store has taken it off its count. A till count that was taken from the store at `countedAt` lacks
 * the older orders already, but for those that may still come in.
 */
export async function heldByOpenOrders(
  run: StoreRun,
  { id, answered_at = '' }: Counted,
  countedAt: string | null | undefined,
): Promise<number> {
  run.openOrders ??= await readOpenOrders(run, answered_at);
  return heldOf(
    run,
    id,
    ({ created_at }) => !countedAt || created_at > countedAt || isFromImportDay(run, created_at),
  );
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
    id,
    ({ created_at }) => created_at <= answered_at && isFromImportDay(run, created_at),
  );
  return (Number(stock_quantity) || 0) + held;
}

function heldOf(run: StoreRun, remoteId: number, counts: (held: Held) => boolean): number {
  return (run.openOrders?.byGoods.get(remoteId) ?? [])
    .filter(counts)
    .filter(({ order }) => {
      const sale = importedSale(run, order);
      return sale ? sale.status === 'voided' : !wasCleared(run, order);
    })
    .reduce((sum, { quantity }) => sum + quantity, 0);
}

async function readOpenOrders({ client }: StoreRun, readAfter: string): Promise<OpenOrders> {
  const byGoods: OpenOrders['byGoods'] = new Map();
  const query = { status: 'on-hold,processing', orderby: 'id', order: 'asc' };
  for await (const { items } of client.eachPage<StoreOrder>('orders', query)) {
    for (const { id, date_created_gmt, line_items } of items) {
      const created_at = normaliseGmt(date_created_gmt) ?? '';
      for (const { variation_id, product_id, quantity } of Object.values(line_items)) {
        // A product that is counted as a whole lacks what its variations have sold.
        for (const goods of [variation_id, product_id]) {
          if (!goods) continue;
          const lines = byGoods.get(goods) ?? [];
          byGoods.set(goods, [...lines, { order: id, created_at, quantity: Number(quantity) || 0 }]);
        }
      }
    }
  }
  return { readAfter, byGoods };
}
