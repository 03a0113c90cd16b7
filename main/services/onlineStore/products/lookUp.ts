import type { StoreProduct } from '../api/types.ts';
import { decodeEntities, textOf } from '../api/values.ts';
import { linkByRemote, type WooLink } from '../links.ts';
import type { StoreRun } from '../run.ts';
import { uuidFromStore } from '../tillMark.ts';
import type { LocalProduct } from './local.ts';

/** The store products of up to 100 links, by id, in one request. */
export async function fetchPartners(
  run: StoreRun,
  links: readonly WooLink[],
): Promise<Map<number, StoreProduct>> {
  if (links.length === 0) return new Map();
  const include = links.map(({ remote_id }) => remote_id);
  const { items } = await run.client.page<StoreProduct>('products', { include, status: 'any' });
  return new Map(items.map((stored) => [stored.id, stored]));
}

/** The look-up also answers variations, and reads a comma as a list of SKUs. */
export async function storeProductsWithSku(run: StoreRun, sku: string): Promise<StoreProduct[]> {
  const { items } = await run.client.page<StoreProduct>('products', { sku, status: 'any' });
  return items.filter((stored) => textOf(stored.sku).toLowerCase() === sku.toLowerCase());
}

/** What the till has made there already, though the answer was lost. Without a SKU, only its mark tells. */
export async function storeProductMadeFrom(
  run: StoreRun,
  { uuid }: Pick<LocalProduct, 'uuid'>,
): Promise<StoreProduct | undefined> {
  const newest = { status: 'any', orderby: 'id', order: 'desc', _fields: 'id,name,meta_data' };
  const { items } = await run.client.page<StoreProduct>('products', newest);
  const made = items.find(
    (stored) =>
      uuidFromStore(stored, decodeEntities(textOf(stored.name))) === uuid &&
      !linkByRemote(run, 'product', stored.id),
  );
  return made && run.client.get<StoreProduct>(`products/${made.id}`);
}
