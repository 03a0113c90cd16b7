import { addDays } from '../../../shared/days.ts';
import { errorText } from '../../errors.ts';
import { isNumberedSku } from '../catalogue/codes.ts';
import { beginningOf, dayOf, today } from '../settings/clock.ts';
import type { StoreOrder, StoreProduct } from './api/types.ts';
import { decodeEntities, normaliseGmt, plainName, storeTime, textOf } from './api/values.ts';
import { getConnection } from './connections.ts';
import type { WooEngine } from './engine.ts';
import { isFromImportDay } from './orders/importOrder.ts';
import { storeProductsWithSku } from './products/lookUp.ts';
import { isInTheMaking, isSynced, partnersOf } from './products/reconcile.ts';
import type { BeforeFirstSync } from './records.ts';
import type { StoreRun } from './run.ts';

/** An older order that nobody has sent is forgotten. */
const DAYS_TO_SEND = 14;

/** What somebody has to say before a store is first synced. A failure of the store is a result, not a refusal. */
export async function beforeFirstSync(engine: WooEngine, id: number): Promise<BeforeFirstSync> {
  try {
    const run = await engine.openRun(getConnection(engine.baseCtx(), id));
    return { ...(await productsApart(run)), unsent: await unsentOrders(run), problem: null };
  } catch (error) {
    return { till: [], store: [], unsent: null, problem: errorText(error) };
  }
}

/**
 * Orders from before the day from which they are taken in, whose goods are still on the shelf. Where the till has counted these, it
 * would never hear that they leave.
 */
async function unsentOrders(run: StoreRun): Promise<BeforeFirstSync['unsent']> {
  const { ctx, client, connection } = run;
  const isCounted = ctx.db.prepare('SELECT 1 FROM inventory_levels WHERE quantity > 0').get();
  if (!isCounted || connection.options.orders !== 'pull') return null;
  const { items } = await client.page<StoreOrder>('orders', {
    ...{ status: 'on-hold,processing', orderby: 'date', order: 'asc', dates_are_gmt: true },
    after: storeTime(beginningOf(ctx, addDays(today(ctx), -DAYS_TO_SEND))),
    _fields: 'id,date_created_gmt',
  });
  const days = items
    .flatMap(({ date_created_gmt }) => normaliseGmt(date_created_gmt) ?? [])
    .filter((created) => !isFromImportDay(run, created))
    .map((created) => dayOf(ctx, created))
    .sort();
  return days[0] ? { count: days.length, since: days[0] } : null;
}

/**
 * What only the till or only the store has, which the first pass makes on the other side too. Whoever knows the goods sees there
 * what is the same under two names, and would be in stock twice.
 */
async function productsApart(run: StoreRun): Promise<Pick<BeforeFirstSync, 'till' | 'store'>> {
  const products = run.ctx.db
    .prepare<{ id: number; name: string; sku: string | null }>(
      `SELECT id, name, sku FROM products
       WHERE id > 0 AND deleted_at IS NULL AND is_active AND product_type <> 'service' AND material_kind IS NULL`,
    )
    .all();
  if (products.length === 0 || run.connection.options.products === 'off') return { till: [], store: [] };
  const names = products.map(({ name }) => name.toLowerCase());
  const given = products.flatMap(({ sku }) => (sku && !isNumberedSku(sku) ? sku : []));
  const held = await storeProductsWithSku(run, ...given);
  const paired = new Set<number>();
  const store: string[] = [];
  const query = {
    orderby: 'id',
    order: 'asc',
    _fields: 'id,name,sku,global_unique_id,type,status,date_created_gmt,meta_data',
  };
  for await (const { items } of run.client.eachPage<StoreProduct>('products', query)) {
    for (const stored of items.filter(isSynced)) {
      await run.yieldToTill();
      const name = plainName(decodeEntities(textOf(stored.name)));
      const begun = name.toLowerCase();
      const isBegun = names.some((one) => one.length > begun.length && one.startsWith(begun));
      const partners = await partnersOf(run, stored, { held, isBegun });
      if (partners.length === 0 && !isInTheMaking(stored)) store.push(name);
      for (const id of partners) paired.add(id);
    }
  }
  const till = products.filter(({ id }) => !paired.has(id)).map(({ name }) => name);
  const sorted = (names: string[]) => names.sort((one, other) => one.localeCompare(other));
  return { till: sorted(till), store: sorted(store) };
}
