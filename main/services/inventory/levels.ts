/*
 * Answers questions about stock without changing any. The paged product list works in two steps:
 * it first finds the ids of one page, then reads the figures of those products only. Stock is
 * added up for every product only when a filter or the sort depends on it. The remaining queries
 * give the stock per warehouse, the goods to reorder and the batches about to expire.
 */
import { addDays } from '../../../shared/days.ts';
import type { PageResult } from '../../../shared/paging.ts';
import { QUANTITY_EPSILON } from '../../../shared/quantity.ts';
import type { ServiceContext } from '../../context.ts';
import { filters } from '../../db/filters.ts';
import {
  allIds,
  type LargeList,
  listPage,
  type OrderTerm,
  type PageOfIds,
  type PageRange,
  pageIds,
  pageIdsByFigure,
  pageIdsByGroup,
  pageIdsOfQuery,
  selectFrom,
} from '../../db/largeLists.ts';
import { contains } from '../../db/like.ts';
import { requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { today } from '../settings/clock.ts';
import { IN_USE } from './batches.ts';
import { takenOffLately } from './counts/corrections.ts';
import { GOODS_NAME, JOIN_CATEGORY, matchesSearch, orWholeCode, STOCK_COST } from './goods.ts';
import { stockLevel } from './movements.ts';
import { offTheShelf } from './offTheShelf.ts';
import type { ExpiringBatch, LevelRow, LowStockRow, StockAtRow } from './records.ts';
import { wasEverStocked } from './stockValue.ts';

/**
 * Rounded to six decimals, so that a sum such as 0.1 + 0.2 reads as 0.3. A product without any
 * level row gets 0. The query must name the levels table l.
 */
const ON_HAND = 'COALESCE(ROUND(SUM(l.quantity), 6), 0)';

/** The stock of each product, variants included, in one warehouse or in all. */
export function listLevels(
  ctx: ServiceContext,
  query: ChannelData<'inventory.levels'> = {},
): PageResult<LevelRow> {
  return listPage(
    query,
    (range) => levelIds(ctx, query, range),
    (ids) => readLevels(ctx, ids, query.warehouseId ?? null),
  );
}

/** Whether the stock of every product has to be added up for the page: a job for the read worker. */
export function needsEveryLevel({ lowOnly, outOnly, sort }: ChannelData<'inventory.levels'>): boolean {
  // The id search below branches on this same test, so a new filter or sort on stock has to be
  // added here as well.
  return Boolean(lowOnly || outOnly) || sort === 'quantity';
}

function levelIds(ctx: ServiceContext, query: ChannelData<'inventory.levels'>, range: PageRange): PageOfIds {
  const { conditions, params, where } = filters('p.deleted_at IS NULL', 'p.track_stock = 1');
  if (query.categoryId) where('p.category_id = ?', query.categoryId);
  if (query.search) {
    const [found, ...texts] = contains(query.search, { names: ['p.name'], others: ['p.sku', 'p.barcode'] });
    // The words of all products are in one index, and leave few products whose own texts have to be read.
    const [narrowed, ...patterns] = matchesSearch(query.search);
    // The parameters follow the order of the placeholders: the narrowing condition stands first in
    // the SQL, so its patterns come before the other texts.
    where(...orWholeCode(ctx, [`${narrowed} AND ${found}`, ...patterns, ...texts], query.search.trim()));
  }
  // SQLite refuses a query whose INDEXED BY index does not exist, so searching depends on this
  // index being kept under this name.
  const from = query.search ? 'products p INDEXED BY idx_products_list' : 'products p';
  const list: LargeList = { from, conditions, params, id: 'p.id' };
  const { search, sort = '' } = query;
  const dir = query.dir === 'desc' ? 'DESC' : 'ASC';
  // Has to come before the branch for searches, since a search can be combined with a stock
  // filter. The list already carries the search conditions.
  if (needsEveryLevel(query)) return pageIdsByStock(ctx, list, query, range);
  if (search) {
    return pageIdsOfQuery(
      ctx.db,
      `${selectFrom('p.id', list)} ORDER BY ${orderBy(sort, dir)}`,
      params,
      range,
    );
  }
  if (sort === 'category_name') {
    return pageIdsByGroup(
      ctx.db,
      list,
      { by: 'p.category_id', name: categoryName('found.value'), dir },
      range,
    );
  }
  if (sort === 'reorder_level') {
    return pageIdsByGroup(ctx.db, list, { by: 'p.reorder_level', name: 'found.value', dir }, range);
  }
  // The id settles ties between equal names, so that pages do not overlap, and is the whole order
  // when no known sort is given: highest id first.
  const order: OrderTerm[] = [{ by: 'p.id', dir: 'DESC' }];
  if (sort === 'name') order.unshift({ by: 'p.name COLLATE NOCASE', dir });
  return pageIds(ctx.db, list, order, range);
}

/** Not rounded, since rounding every sum would take longer than adding it up. */
const SUM = 'COALESCE(SUM(l.quantity), 0)';
/**
 * Stock equal to the reorder level counts as low: with 5 left and a level of 5, 5 is less than 5
 * plus the epsilon. The epsilon also absorbs small errors in the unrounded sum.
 */
const IS_LOW = `${SUM} < p.reorder_level + ${QUANTITY_EPSILON}`;

/** Filtering or sorting by stock needs the sum for every product first. */
function pageIdsByStock(
  ctx: ServiceContext,
  list: LargeList,
  { warehouseId, lowOnly, outOnly, sort = '', dir }: ChannelData<'inventory.levels'>,
  range: PageRange,
): PageOfIds {
  // The warehouse is tested in the join and not in WHERE, so a product with no row there stays in
  // the list with a sum of 0 and is found as out of stock.
  const here = warehouseId ? 'AND l.warehouse_id = ?' : '';
  // The warehouse id goes first because the placeholder in the join precedes those of the
  // conditions.
  const held = {
    ...list,
    from: `${list.from} LEFT JOIN inventory_levels l ON l.product_id = p.id ${here}`,
    params: warehouseId ? [warehouseId, ...list.params] : list.params,
  };
  // With both filters on, a product must meet both. One with a reorder level of 0 is never low,
  // and stock below zero counts as out.
  const having = [
    ...(lowOnly ? [`p.reorder_level > 0 AND ${IS_LOW}`] : []),
    ...(outOnly ? [`${SUM} < ${QUANTITY_EPSILON}`] : []),
  ];
  const direction = dir === 'desc' ? 'DESC' : 'ASC';
  // Without a stock filter only the sort by quantity leads here, and that takes its sums from
  // stockOfEach, so the join is left out.
  const { sql, params } =
    having.length > 0
      ? {
          sql: `${selectFrom('p.id', held)} GROUP BY p.id HAVING ${having.join(' AND ')}`,
          params: held.params,
        }
      : { sql: selectFrom('p.id', list), params: list.params };
  if (sort !== 'quantity')
    return pageIdsOfQuery(ctx.db, `${sql} ORDER BY ${orderBy(sort, direction)}`, params, range);
  const stock = stockOfEach(ctx, warehouseId);
  return pageIdsByFigure(allIds(ctx.db, sql, params), (id) => stock[id] ?? 0, direction, range);
}

/**
 * What there is of each product, in millionths. Adding that up here takes half as long as joining the levels to 100,000
 * products.
 */
export function stockOfEach({ db }: ServiceContext, warehouseId?: number | null): readonly number[] {
  // Everything comes back in one row with two JSON arrays, where equal positions belong to the
  // same level. Whole millionths add up exactly: 2.5 becomes 2500000.
  const levels = db
    .prepare<{ products: string; quantities: string }>(
      `SELECT json_group_array(product_id) AS products,
         json_group_array(CAST(ROUND(quantity * 1000000) AS INTEGER)) AS quantities
       FROM inventory_levels ${warehouseId ? 'WHERE warehouse_id = ?' : ''}`,
    )
    .get(...(warehouseId ? [warehouseId] : []))!;
  const products: number[] = JSON.parse(levels.products);
  const quantities: number[] = JSON.parse(levels.quantities);
  const stock: number[] = [];
  for (let row = 0; row < products.length; row += 1) {
    const id = products[row]!;
    // Indexed by product id, this adds up all variants and, without a warehouse, all warehouses.
    // Products without levels leave gaps, which the reader has to take as 0.
    stock[id] = (stock[id] ?? 0) + quantities[row]!;
  }
  return stock;
}

function orderBy(sort: string, dir: 'ASC' | 'DESC'): string {
  const sorted = SORTS.get(sort);
  // Only the category is nullable; NULLS LAST would slow the other sorts down.
  const nulls = sort === 'category_name' ? 'NULLS LAST' : '';
  // The sort text only picks an entry from the map and never enters the SQL itself. The plus sign
  // keeps SQLite from using an index for that order.
  return sorted ? `${sorted} ${dir} ${nulls}, p.id DESC` : '+p.id DESC';
}

const SORTS = new Map([
  ['name', 'p.name COLLATE NOCASE'],
  ['category_name', categoryName('p.category_id')],
  ['reorder_level', 'p.reorder_level'],
]);

/**
 * The id is an SQL expression, not a value. A deleted category gives NULL, so its products sort
 * along with those that have no category.
 */
function categoryName(id: string): string {
  return `(SELECT name FROM categories WHERE id = ${id} AND deleted_at IS NULL) COLLATE NOCASE`;
}

/** In the order of the ids. */
function readLevels(ctx: ServiceContext, ids: readonly number[], warehouseId: number | null): LevelRow[] {
  // The key from json_each is the position in the id list, so grouping and ordering by it keep the
  // order of the page. A null warehouse means all of them. The filter sits on each sum and not in
  // WHERE, because stock_on_hand covers all warehouses even when the other figures cover one.
  return ctx.db
    .prepare<LevelRow>(
      `SELECT p.id AS product_id, p.name, p.sku, p.barcode, p.reorder_level, p.cost_price, p.selling_price,
         p.has_variants, p.track_serials, c.name AS category_name, u.abbreviation AS unit_abbreviation, ${ON_HAND} AS stock_on_hand,
         COALESCE(ROUND(SUM(l.quantity) FILTER (WHERE ?2 IS NULL OR l.warehouse_id = ?2), 6), 0) AS quantity,
         COALESCE(ROUND(SUM(l.quantity * ${STOCK_COST}) FILTER (WHERE ?2 IS NULL OR l.warehouse_id = ?2)), 0) AS value,
         COALESCE(ROUND(SUM(l.reserved) FILTER (WHERE ?2 IS NULL OR l.warehouse_id = ?2), 6), 0) AS reserved
       FROM json_each(?1) listed
       JOIN products p ON p.id = listed.value
       ${JOIN_CATEGORY}
       LEFT JOIN units u ON u.id = p.unit_id
       LEFT JOIN inventory_levels l ON l.product_id = p.id
       LEFT JOIN product_variants v ON v.id = l.variant_id
       GROUP BY listed.key ORDER BY listed.key`,
    )
    .all(JSON.stringify(ids), warehouseId);
}

/**
 * Applies to products and variants separately, so an answer has at most (200 + 200) × 20 = 8000
 * rows. Ids beyond a limit are left out without an error.
 */
const MOST_PRODUCTS = 200;
const MOST_WAREHOUSES = 20;

/** What each warehouse holds of each product, variants apart: one row for every pair. */
export function stockAt(
  ctx: ServiceContext,
  { product_ids, variant_ids, warehouse_ids }: ChannelData<'inventory.stockAt'>,
): StockAtRow[] {
  requireUser(ctx);
  const products = [...new Set(product_ids)].slice(0, MOST_PRODUCTS);
  const warehouses = [...new Set(warehouse_ids)].slice(0, MOST_WAREHOUSES);
  const variants = ctx.db
    .prepare<{ product_id: number; variant_id: number }>(
      `SELECT product_id, id AS variant_id FROM product_variants WHERE id IN (SELECT value FROM json_each(?)) LIMIT ?`,
    )
    .all(JSON.stringify(variant_ids ?? []), MOST_PRODUCTS);
  // Each product asked for gets an entry without a variant, followed by the variants found. A
  // variant id that does not exist gives no row.
  const wanted = [...products.map((product_id) => ({ product_id, variant_id: null })), ...variants];
  // Prepared once for each warehouse, and then called for each of the goods below.
  const places = warehouses.map((warehouse_id) => ({
    warehouse_id,
    elsewhere: offTheShelf(ctx, warehouse_id),
  }));
  return wanted.flatMap((goods) => {
    // Does not depend on the warehouse, so it is worked out once and repeated in each row of these
    // goods.
    const never_stocked = !wasEverStocked(ctx, goods);
    return places.map(({ warehouse_id, elsewhere }) => ({
      ...goods,
      warehouse_id,
      quantity: stockLevel(ctx, goods.product_id, warehouse_id, goods.variant_id),
      missed: takenOffLately(ctx, { ...goods, warehouse_id }),
      never_stocked,
      ...elsewhere(goods),
    }));
  });
}

/** What has to be reordered, the emptiest first. An index finds the low ones, and only those are read. */
export function lowStock(
  ctx: ServiceContext,
  { limit = 50 }: ChannelData<'inventory.lowStock'> = {},
): LowStockRow[] {
  // Sorted by the share of the reorder level that is left: 2 of 10 (0.2) comes before 3 of 5
  // (0.6). Levels of 0 are excluded inside, so the division has no zero divisor. Inactive products
  // drop out before the limit is applied.
  return ctx.db
    .prepare<LowStockRow>(
      `SELECT p.id, p.name, p.sku, p.reorder_level, low.quantity
       FROM (SELECT p.id, ${ON_HAND} AS quantity
             FROM products p LEFT JOIN inventory_levels l ON l.product_id = p.id
             WHERE p.deleted_at IS NULL AND p.track_stock = 1 AND p.reorder_level > 0
             GROUP BY p.id HAVING ${IS_LOW}) low
       JOIN products p ON p.id = low.id AND p.is_active = 1
       ORDER BY low.quantity / p.reorder_level, p.id LIMIT ?`,
    )
    .all(limit);
}

/** Batches in stock that expire soon or already have, the earliest first. */
export function expiringBatches(
  ctx: ServiceContext,
  { withinDays = 30, limit = 50 }: ChannelData<'inventory.expiring'> = {},
): ExpiringBatch[] {
  // The date has only an upper bound, today plus the given days, which is why expired batches are
  // included and come first. When the limit cuts the list, the batches with the most time left are
  // dropped.
  return ctx.db
    .prepare<ExpiringBatch>(
      `SELECT b.id, b.batch_no, b.expiry_date, b.quantity, ${GOODS_NAME} AS product_name, b.product_id
       FROM product_batches b JOIN products p ON p.id = b.product_id LEFT JOIN product_variants v ON v.id = b.variant_id
       WHERE ${IN_USE} AND ROUND(b.quantity, 6) > 0 AND b.expiry_date <> '' AND b.expiry_date <= ?
       ORDER BY b.expiry_date, b.id LIMIT ?`,
    )
    .all(addDays(today(ctx), withinDays), limit);
}
