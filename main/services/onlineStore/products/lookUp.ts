import type { StoreProduct } from '../api/types.ts';
import { textOf } from '../api/values.ts';
import type { WooLink } from '../links.ts';
import type { StoreRun } from '../run.ts';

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
