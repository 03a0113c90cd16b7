import type { ServiceContext } from '../../../context.ts';
import { parseJson } from '../../../json.ts';
import { listConnections, setCursor, type WooConnection } from '../connections.ts';
import { linkByLocal } from '../links.ts';
import { enqueue, recordJob } from '../queue.ts';
import type { StoreRun } from '../run.ts';
import { knowOpenOrders, type Ordered, quantityHeld } from './openOrders.ts';

/** One till may fill several stores. What an open order of one of them holds is not offered in the others. */

/** What a line of an order takes out of the till's stock once it is booked. */
export type PromisedGoods = { order: number; product_id: number; variant_id: number } & Ordered;

const otherStores = ({ ctx, connection }: StoreRun): WooConnection[] =>
  listConnections(ctx).filter((other) => other.is_active && other.store_url !== connection.store_url);

/** Notes what this store's open orders hold, and has the others offer more or less where that changed. */
export async function tellOtherStores(run: StoreRun): Promise<void> {
  const others = otherStores(run);
  if (others.length === 0) return;
  const { promised } = await knowOpenOrders(run);
  const { ctx, connection } = run;
  const before = promisedBy(connection);
  const [was, is] = [before, promised].map((goods) => new Set(goods.map((each) => JSON.stringify(each))));
  const changed = [...before, ...promised].filter((each) => {
    const key = JSON.stringify(each);
    return was!.has(key) !== is!.has(key);
  });
  if (changed.length === 0) return;
  const ids = withTheirSets(
    ctx,
    changed.map(({ product_id }) => product_id),
  );
  ctx.db.transaction(() => {
    connection.cursors.promised_goods = JSON.stringify(promised);
    setCursor(ctx, connection.id, 'promised_goods', connection.cursors.promised_goods);
    for (const other of others.filter(({ options }) => options.stock === 'push')) {
      for (const id of ids)
        if (linkByLocal({ ctx, connection: other }, 'product', id))
          enqueue(ctx, other.id, recordJob('push_product', id));
    }
  });
}

/** How much of a product, or of one variant, open orders of the other stores hold. */
export function heldByOtherStores(run: StoreRun, productId: number, variantId?: number): number {
  run.heldElsewhere ??= otherStores(run).flatMap((connection) =>
    promisedBy(connection).map((goods) => ({
      ...goods,
      quantity: quantityHeld({ ...run, connection }, goods),
    })),
  );
  return run.heldElsewhere
    .filter(({ product_id }) => product_id === productId)
    .filter(({ variant_id }) => !variantId || variant_id === variantId)
    .reduce((sum, { quantity }) => sum + quantity, 0);
}

const promisedBy = ({ cursors }: WooConnection) =>
  (parseJson(cursors.promised_goods) ?? []) as PromisedGoods[];

function withTheirSets({ db }: ServiceContext, ids: readonly number[]): number[] {
  return db
    .prepare<{ id: number }>(
      `SELECT value AS id FROM json_each(?1) UNION SELECT bundle_product_id FROM product_bundle_items
       WHERE component_product_id IN (SELECT value FROM json_each(?1))`,
    )
    .all(JSON.stringify(ids))
    .map(({ id }) => id);
}
