/*
 * Times product lookups by calling the catalogue services directly, and the pages of the product
 * list through the shop's calls. Both run over one large shop and compare answers with SQL that is
 * written separately from the services. The cases are tables of a name, a query and what to
 * expect, with a limit where the usual one doesn't fit, so a new case is mostly one more row.
 */
import { deepStrictEqual, ok, strictEqual } from 'node:assert';

import type { ChannelInput } from '../../main/ipc/schemas/index.ts';
import { findByBarcode, searchProducts } from '../../main/services/catalogue/lookups.ts';
import { readsEveryProduct } from '../../main/services/catalogue/products.ts';
import type { ProductListRow } from '../../main/services/catalogue/records.ts';
import type { Shop } from '../../main/testing/shop.ts';
import type { BenchRow } from './bench.ts';
import { openLargeShop } from './largeShop.ts';
import { checkPage, LONGEST_STALL, timeRead } from './measure.ts';
import { PRODUCTS } from './rows/sql.ts';

const PAGE = 25;
/** The stock of every product has to be added up first. */
const BY_STOCK = 100;
/** Every product's row has to be read and sorted. */
const UNINDEXED = 150;

/** What the till and the products page ask while somebody scans, types or turns the page. */
export async function benchProducts(): Promise<BenchRow[]> {
  const shop = await openLargeShop();
  try {
    return [...(await benchLookups(shop)), ...(await benchPages(shop))];
  } finally {
    shop.close();
  }
}

async function benchLookups(shop: Shop): Promise<BenchRow[]> {
  const ctx = shop.ctx('cashier');
  // Gives 4000000004711, the code expected to belong to the product with id 4711.
  const barcode = String(4000000000000 + 4711);
  const rows = await timeRead(shop, {
    name: 'products, a barcode scanned',
    limit: 0.2,
    read: () => findByBarcode(ctx, { barcode, for_sale: true }),
    check: (match) => strictEqual(match?.product.id, 4711),
  });
  const searches: [name: string, q: string, limit: number][] = [
    ['a whole code', barcode, 1],
    ['a beginning', 'product 47', 30],
    ['words of the middle', '4711 of a', 30],
    ['what nothing has', 'zebra', 30],
  ];
  for (const [name, q, limit] of searches) {
    // Fetches all matches without a limit, so that the check can tell a full answer from one that
    // was cut short.
    const matching = shop.db.prepare('SELECT id FROM products WHERE instr(search_text, ?)').all(q);
    const timed = await timeRead(shop, {
      name: `products, ${name} in the search box`,
      limit,
      read: () => searchProducts(ctx, { q, limit: 40, for_sale: true }),
      check(found) {
        // At most 40 come back, and fewer only if fewer match. For the word that nothing has, this
        // length is the real check, since the next one passes on an empty list.
        deepStrictEqual(found.length, Math.min(40, matching.length));
        ok(found.every((product) => product.search_text?.includes(q)));
      },
    });
    rows.push(...timed);
  }
  return rows;
}

async function benchPages(shop: Shop): Promise<BenchRow[]> {
  const page = PRODUCTS / 100;
  // TOTAL gives 0 where SUM would give NULL, so a product without a stock row still sorts and
  // compares as having none.
  const stock = '(SELECT TOTAL(quantity) FROM inventory_levels WHERE product_id = p.id)';
  const category = '(SELECT name FROM categories WHERE id = category_id)';
  const active = 'FROM products p WHERE deleted_at IS NULL AND is_active';
  const newest = (condition: string) => `SELECT id ${active} AND ${condition} ORDER BY id DESC`;
  // ORDER BY 1 sorts by the selected expression itself. These cases are checked by the sorted
  // column instead of the id, since SQL leaves the order of equal values open.
  const sorted = (by: string) => `SELECT ${by} ${active} ORDER BY 1 COLLATE NOCASE`;
  // biome-ignore format: one case a line
  const cases: [string, ChannelInput<'products.list'>, keyof ProductListRow, string, number?][] = [
    ['first page', {}, 'id', newest('TRUE')],
    ['middle page', { page }, 'id', newest('TRUE')],
    ['searched', { search: '471' }, 'id', newest(`instr(search_text, '471')`)],
    ['searched for what all have', { search: 'usual' }, 'id', newest('TRUE'), LONGEST_STALL],
    ['one category', { categoryId: 7 }, 'id', newest('category_id = 7')],
    ['middle page by name', { sort: 'name', page }, 'name', sorted('name')],
    ['middle page by SKU', { sort: 'sku', page }, 'sku', sorted('sku')],
    ['middle page by price', { sort: 'selling_price', page }, 'selling_price', sorted('selling_price')],
    ['middle page by category', { sort: 'category_name', page }, 'category_name', sorted(category)],
    ['middle page by last change', { sort: 'updated_at', page }, 'updated_at', sorted('updated_at')],
    ['first page by stock', { sort: 'stock_on_hand', dir: 'desc' }, 'stock_on_hand', `${sorted(stock)} DESC`, BY_STOCK],
    ['first page by brand', { sort: 'brand_name' }, 'brand_name', sorted('(SELECT name FROM brands WHERE id = brand_id)'), UNINDEXED],
    ['low ones', { lowStock: true }, 'id', newest(`track_stock AND reorder_level > 0 AND ${stock} <= reorder_level`), BY_STOCK],
  ];
  const rows: BenchRow[] = [];
  // A case without a fifth entry gets the ordinary page limit.
  for (const [name, query, column, sql, limit = PAGE] of cases) {
    // Queries that read every product get a separate limit for the main thread. The search for
    // what all have may take as long as the longest stall in total, yet may hold the main thread
    // only as long as an ordinary page.
    const timed = await timeRead(shop, {
      name: `products, ${name}`,
      limit,
      mainThreadLimit: readsEveryProduct(query) ? PAGE : undefined,
      read: () => shop.call('products.list', query),
      check: (answer) => checkPage(shop, answer, column, sql),
    });
    rows.push(...timed);
  }
  return rows;
}
