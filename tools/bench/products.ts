import { runWithPlatform } from '../../main/host/platform.ts';
import type { ChannelInput } from '../../main/ipc/schemas/index.ts';
import { findByBarcode, searchProducts } from '../../main/services/catalogue/lookups.ts';
import { listProducts } from '../../main/services/catalogue/products.ts';
import type { Shop } from '../../main/testing/shop.ts';
import type { BenchRow } from './bench.ts';
import { timed } from './median.ts';

const PAGE = 25;

/** What the till and the products page ask while somebody scans, types or turns the page. */
export function benchProducts(shop: Shop, products: number): BenchRow[] {
  const ctx = shop.ctx('cashier');
  const barcode = String(4000000000000 + 4711);
  const search = (name: string, q: string, limit: number) =>
    timed(`products, ${name} in the search box`, limit, () => searchProducts(ctx, { q, for_sale: true }));
  const page = (name: string, query: ChannelInput<'products.list'>, limit = PAGE) =>
    timed(`products, ${name}`, limit, () => listProducts(ctx, query));
  const middle = Math.round(products / 100);
  return runWithPlatform(shop.platform, () => [
    timed('products, a barcode scanned', 0.2, () => findByBarcode(ctx, { barcode, for_sale: true })),
    search('a whole code', barcode, 1),
    search('a beginning', 'product 47', 30),
    search('words of the middle', '4711 of a', 30),
    search('what nothing has', 'zebra', 30),
    page('first page', {}),
    page('middle page', { page: middle }),
    page('searched', { search: '471' }),
    page('one category', { categoryId: 7 }),
    page('middle page by name', { sort: 'name', page: middle }),
    page('middle page by SKU', { sort: 'sku', page: middle }),
    page('middle page by price', { sort: 'selling_price', page: middle }),
    page('middle page by category', { sort: 'category_name', page: middle }),
    page('middle page by last change', { sort: 'updated_at', page: middle }),
    page('first page by stock', { sort: 'stock_on_hand' }, 100),
    page('low ones', { lowStock: true }, 100),
  ]);
}
