import type { StoreOrder } from '../api/types.ts';
import { normaliseGmt } from '../api/values.ts';
import type { StoreRun } from '../run.ts';
import { importedSale } from './importOrder.ts';

/** What the open orders of a store hold of each of its products and variations. */
export type OpenOrders = Map<number, { order: number; created_at: string; quantity: number }[]>;

/**
 * How much of a store product or variation is promised to orders that are not booked here, such as one that waits for
 * a bank transfer. The store has taken it off its count. A till count that was taken from the store lacks the orders
 * before `countedAt` already.
 */
export async function heldByOpenOrders(
  run: StoreRun,
  remoteId: number,
  countedAt: string | null | undefined,
): Promise<number> {
  run.openOrders ??= await readOpenOrders(run);
  return (run.openOrders.get(remoteId) ?? [])
    .filter(({ created_at }) => !countedAt || created_at > countedAt)
    .filter(({ order }) => (importedSale(run, order)?.status ?? 'voided') === 'voided')
    .reduce((held, { quantity }) => held + quantity, 0);
}

async function readOpenOrders({ client }: StoreRun): Promise<OpenOrders> {
  const held: OpenOrders = new Map();
  const query = { status: 'on-hold,processing', orderby: 'id', order: 'asc' };
  for await (const { items } of client.eachPage<StoreOrder>('orders', query)) {
    for (const { id, date_created_gmt, line_items } of items) {
      const created_at = normaliseGmt(date_created_gmt) ?? '';
      for (const { variation_id, product_id, quantity } of Object.values(line_items)) {
        // A product that is counted as a whole lacks what its variations have sold.
        for (const goods of [variation_id, product_id]) {
          if (!goods) continue;
          const lines = held.get(goods) ?? [];
          held.set(goods, [...lines, { order: id, created_at, quantity: Number(quantity) || 0 }]);
        }
      }
    }
  }
  return held;
}
