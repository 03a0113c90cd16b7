import { errorText } from '../../../errors.ts';
import type { StoreProduct } from '../api/types.ts';
import { decodeEntities, plainName, textOf } from '../api/values.ts';
import { getConnection } from '../connections.ts';
import type { WooEngine } from '../engine.ts';
import type { ProductsApart } from '../records.ts';
import type { StoreRun } from '../run.ts';
import { isSynced, partnersOf } from './reconcile.ts';

/**
 * What only the till or only the store has, before a first pass makes it on the other side too. Whoever knows the goods sees there
 * what is the same under two names, which would be in stock twice. A failure of the store is a result, not a refusal.
 */
export async function productsApart(engine: WooEngine, id: number): Promise<ProductsApart> {
  try {
    return { ...(await compare(await engine.openRun(getConnection(engine.baseCtx(), id)))), problem: null };
  } catch (error) {
    return { till: [], store: [], problem: errorText(error) };
  }
}

async function compare(run: StoreRun): Promise<Pick<ProductsApart, 'till' | 'store'>> {
  const products = run.ctx.db
    .prepare<{ id: number; name: string }>(
      `SELECT id, name FROM products
       WHERE id > 0 AND deleted_at IS NULL AND is_active AND product_type <> 'service' AND material_kind IS NULL`,
    )
    .all();
  if (products.length === 0) return { till: [], store: [] };
  const paired = new Set<number>();
  const store: string[] = [];
  const query = {
    orderby: 'id',
    order: 'asc',
    _fields: 'id,name,sku,type,status,date_created_gmt,meta_data',
  };
  for await (const { items } of run.client.eachPage<StoreProduct>('products', query)) {
    for (const stored of items.filter(isSynced)) {
      await run.yieldToTill();
      const name = plainName(decodeEntities(textOf(stored.name)));
      const isBegun = products.some((one) => one.name.length > name.length && one.name.startsWith(name));
      const partners = await partnersOf(run, stored, isBegun);
      if (partners.length === 0) store.push(name);
      for (const id of partners) paired.add(id);
    }
  }
  const till = products.filter(({ id }) => !paired.has(id)).map(({ name }) => name);
  const sorted = (names: string[]) => names.sort((one, other) => one.localeCompare(other));
  return { till: sorted(till), store: sorted(store) };
}
