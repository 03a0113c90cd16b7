import { nullOn } from '../api/errors.ts';
import type { StoreProduct } from '../api/types.ts';
import { decodeEntities, textOf } from '../api/values.ts';
import { linkByRemote, type WooLink } from '../links.ts';
import type { StoreRun } from '../run.ts';
import { uuidFromStore } from '../tillMark.ts';
import type { LocalProduct } from './local.ts';
import { sameText } from './mapping.ts';

/** What the store sells as a size of one of its products, in the form in which it answers where products are asked for. */
export const asSizeOf = <T extends object>(parent_id: number, size: T) => ({
  ...size,
  type: 'variation',
  parent_id,
});

/** The store products of up to 100 links, by id, in one request, and one for each product that has sizes among them. */
export async function fetchPartners(
  run: StoreRun,
  links: readonly WooLink[],
): Promise<Map<number, StoreProduct>> {
  const partners = new Map<number, StoreProduct>();
  for (const [parent, linked] of Map.groupBy(links, (link) => link.remote_parent_id ?? 0)) {
    const include = linked.map(({ remote_id }) => remote_id);
    const path = parent ? `products/${parent}/variations` : 'products';
    const query = { include, status: 'any' };
    const page = run.client.page<StoreProduct>(path, query);
    const found = await (parent ? page.catch(nullOn(404)) : page);
    for (const stored of found?.items ?? [])
      partners.set(stored.id, parent ? asSizeOf(parent, stored) : stored);
  }
  return partners;
}

/** So that the address stays short enough for every host. */
const SKUS_PER_REQUEST = 50;

/** The look-up also answers variations, and reads a comma as a list of SKUs. */
export async function storeProductsWithSku(run: StoreRun, ...skus: string[]): Promise<StoreProduct[]> {
  const found: StoreProduct[] = [];
  for (let start = 0; start < skus.length; start += SKUS_PER_REQUEST) {
    const asked = skus.slice(start, start + SKUS_PER_REQUEST);
    const query = { sku: asked.join(','), status: 'any' };
    const { items } = await run.client.page<StoreProduct>('products', query);
    found.push(...items.filter((stored) => asked.some((sku) => sameText(textOf(stored.sku), sku))));
  }
  return found;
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
