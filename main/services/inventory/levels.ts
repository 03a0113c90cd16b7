import { addDays } from '../../../shared/days.ts';
import type { PageResult } from '../../../shared/paging.ts';
import type { ServiceContext } from '../../context.ts';
import type { SqlParam } from '../../db/driver.ts';
import { likeAnywhere } from '../../db/like.ts';
import { type OrderTerm, pageIds, pageOf } from '../../db/paginate.ts';
import { now } from '../../db/time.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { stockLevel } from './movements.ts';
import type { ExpiringBatch, LevelRow, LowStockRow, StockAtRow } from './records.ts';

const ON_HAND = 'COALESCE(ROUND(SUM(l.quantity), 6), 0)';

/** What a list can be sorted by. Texts go without regard to letter case, and what is missing comes last. */
const SORTS = new Map([
  ['name', 'p.name COLLATE NOCASE'],
  ['category_name', 'c.name COLLATE NOCASE'],
  ['quantity', ON_HAND],
  ['reorder_level', 'p.reorder_level'],
]);

/** What is held of each product, variants included, in one warehouse or in all. */
export function listLevels(
  ctx: ServiceContext,
  query: ChannelData<'inventory.levels'> = {},
): PageResult<LevelRow> {
  const { lowOnly, outOnly, sort = '' } = query;
  const warehouseId = query.warehouseId ?? null;
  const conditions = ['p.deleted_at IS NULL', 'p.track_stock = 1'];
  const params: SqlParam[] = [];
  const where = (sql: string, ...values: SqlParam[]) => {
    conditions.push(sql);
    params.push(...values);
  };
  if (query.search) {
    const found = likeAnywhere(query.search);
    const matches = ['name', 'sku', 'barcode'].map((column) => `p.${column} LIKE ? ESCAPE '\\'`);
    where(`(${matches.join(' OR ')})`, found, found, found);
  }
  if (query.categoryId) where('p.category_id = ?', query.categoryId);
  const low = `p.reorder_level > 0 AND ${ON_HAND} <= p.reorder_level`;
  const having = [lowOnly ? low : '', outOnly ? `${ON_HAND} <= 0` : ''].filter(Boolean).join(' AND ');

  let from = 'FROM products p';
  if (having || sort === 'quantity') {
    from += ' LEFT JOIN inventory_levels l ON l.product_id = p.id';
    if (warehouseId) {
      from += ' AND l.warehouse_id = ?';
      params.unshift(warehouseId);
    }
  }
  if (sort === 'category_name') from += ' LEFT JOIN categories c ON c.id = p.category_id';
  from += ` WHERE ${conditions.join(' AND ')}`;
  if (having || sort === 'quantity') from += ` GROUP BY p.id${having ? ` HAVING ${having}` : ''}`;

  const { page, pageSize } = pageOf(query);
  const { total } = ctx.db
    .prepare<{ total: number }>(`SELECT COUNT(*) AS total FROM (SELECT p.id ${from})`)
    .get(...params)!;
  const column = SORTS.get(sort);
  const order: OrderTerm[] = [{ by: 'p.id', dir: 'DESC' }];
  if (column) order.unshift({ by: column, dir: query.dir === 'desc' ? 'DESC' : 'ASC', nulls: 'LAST' });
  const ids = pageIds(ctx.db, { from, params, id: 'p.id' }, order, { total, page, pageSize });
  return { rows: readLevels(ctx, ids, warehouseId), total, page, pageSize };
}

/** In the order of the ids. */
function readLevels(ctx: ServiceContext, ids: readonly number[], warehouseId: number | null): LevelRow[] {
  return ctx.db
    .prepare<LevelRow>(
      `SELECT p.id AS product_id, p.name, p.sku, p.barcode, p.reorder_level, p.cost_price, p.selling_price,
         c.name AS category_name, ${ON_HAND} AS quantity, COALESCE(ROUND(SUM(l.reserved), 6), 0) AS reserved
       FROM json_each(?1) listed
       JOIN products p ON p.id = listed.value
       LEFT JOIN categories c ON c.id = p.category_id
       LEFT JOIN inventory_levels l ON l.product_id = p.id AND (?2 IS NULL OR l.warehouse_id = ?2)
       GROUP BY listed.key ORDER BY listed.key`,
    )
    .all(JSON.stringify(ids), warehouseId);
}

const MOST_PRODUCTS = 200;
const MOST_WAREHOUSES = 20;

/** What each warehouse holds of each product, variants apart: one row for every pair. */
export function stockAt(
  ctx: ServiceContext,
  productIds: readonly number[],
  warehouseIds: readonly number[],
): StockAtRow[] {
  const products = [...new Set(productIds)].slice(0, MOST_PRODUCTS);
  const warehouses = [...new Set(warehouseIds)].slice(0, MOST_WAREHOUSES);
  return products.flatMap((product_id) =>
    warehouses.map((warehouse_id) => ({
      product_id,
      warehouse_id,
      quantity: stockLevel(ctx, product_id, warehouse_id),
    })),
  );
}

/** What has to be reordered, the emptiest first. */
export function lowStock(ctx: ServiceContext, limit = 50): LowStockRow[] {
  return ctx.db
    .prepare<LowStockRow>(
      `SELECT p.id, p.name, p.sku, p.reorder_level, ${ON_HAND} AS quantity
       FROM products p LEFT JOIN inventory_levels l ON l.product_id = p.id
       WHERE p.deleted_at IS NULL AND p.track_stock = 1 AND p.is_active = 1 AND p.reorder_level > 0
       GROUP BY p.id HAVING ${ON_HAND} <= p.reorder_level
       ORDER BY ${ON_HAND} / p.reorder_level, p.id LIMIT ?`,
    )
    .all(limit);
}

/** Batches in stock that expire soon or already have, the earliest first. */
export function expiringBatches(ctx: ServiceContext, withinDays = 30, limit = 50): ExpiringBatch[] {
  return ctx.db
    .prepare<ExpiringBatch>(
      `SELECT b.id, b.batch_no, b.expiry_date, b.quantity, p.name AS product_name, b.product_id
       FROM product_batches b JOIN products p ON p.id = b.product_id
       WHERE b.deleted_at IS NULL AND ROUND(b.quantity, 6) > 0 AND b.expiry_date <> '' AND b.expiry_date <= ?
       ORDER BY b.expiry_date, b.id LIMIT ?`,
    )
    .all(addDays(now(), withinDays), limit);
}
