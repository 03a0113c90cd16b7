import type { PageResult } from '../../../shared/paging.ts';
import type { ServiceContext } from '../../context.ts';
import type { SqlParam } from '../../db/driver.ts';
import { likeAnywhere } from '../../db/like.ts';
import { type OrderTerm, pageIds, pageOf } from '../../db/paginate.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import type { MovementRow } from './records.ts';

type Sort = { by: string; join?: string };

/** What the list can be sorted by. Texts go without regard to letter case, and what is missing comes last. */
const SORTS = new Map<string, Sort>([
  ['created_at', { by: 'm.created_at' }],
  ['movement_type', { by: 'm.movement_type' }],
  ['quantity', { by: 'm.quantity' }],
  ['before_quantity', { by: 'm.before_quantity' }],
  ['after_quantity', { by: 'm.after_quantity' }],
  ['note', { by: 'm.note COLLATE NOCASE' }],
  ['product_name', { by: 'p.name COLLATE NOCASE', join: 'JOIN products p ON p.id = m.product_id' }],
  [
    'warehouse_name',
    { by: 'w.name COLLATE NOCASE', join: 'LEFT JOIN warehouses w ON w.id = m.warehouse_id' },
  ],
  ['user_name', { by: 'u.full_name COLLATE NOCASE', join: 'LEFT JOIN users u ON u.id = m.user_id' }],
]);

/** Every change of stock, the newest first. */
export function listMovements(
  ctx: ServiceContext,
  query: ChannelData<'inventory.movements'> = {},
): PageResult<MovementRow> {
  const conditions: string[] = [];
  const params: SqlParam[] = [];
  const where = (sql: string, ...values: SqlParam[]) => {
    conditions.push(sql);
    params.push(...values);
  };
  if (query.userId) where('m.user_id = ?', query.userId);
  if (query.productId) where('m.product_id = ?', query.productId);
  if (query.warehouseId) where('m.warehouse_id = ?', query.warehouseId);
  if (query.type) where('m.movement_type = ?', query.type);
  if (query.from) where('m.created_at >= ?', query.from);
  if (query.to) where('m.created_at <= ?', `${query.to}T23:59:59.999Z`);
  if (query.search?.trim()) {
    const found = likeAnywhere(query.search);
    where(
      `(m.note LIKE ? ESCAPE '\\' OR m.product_id IN (
         SELECT id FROM products WHERE name LIKE ? ESCAPE '\\' OR sku LIKE ? ESCAPE '\\' OR barcode LIKE ? ESCAPE '\\'))`,
      ...[found, found, found, found],
    );
  }
  const filter = conditions.length > 0 ? `WHERE ${conditions.join(' AND ')}` : '';
  const { page, pageSize } = pageOf(query);
  const { total } = ctx.db
    .prepare<{ total: number }>(`SELECT COUNT(*) AS total FROM stock_movements m ${filter}`)
    .get(...params)!;
  const order: OrderTerm[] = [{ by: 'm.id', dir: 'DESC' }];
  const sort = SORTS.get(query.sort ?? '');
  if (sort) order.unshift({ by: sort.by, dir: query.dir === 'desc' ? 'DESC' : 'ASC', nulls: 'LAST' });
  const from = `FROM stock_movements m ${sort?.join ?? ''} ${filter}`;
  const ids = pageIds(ctx.db, { from, params, id: 'm.id' }, order, { total, page, pageSize });
  return { rows: readMovements(ctx, ids), total, page, pageSize };
}

/** In the order of the ids. */
function readMovements(ctx: ServiceContext, ids: readonly number[]): MovementRow[] {
  return ctx.db
    .prepare<MovementRow>(
      `SELECT m.*, p.name AS product_name, u.full_name AS user_name, w.name AS warehouse_name, ${MOVEMENT_ROUTE}
       FROM json_each(?) listed
       JOIN stock_movements m ON m.id = listed.value
       LEFT JOIN products p ON p.id = m.product_id
       LEFT JOIN users u ON u.id = m.user_id
       LEFT JOIN warehouses w ON w.id = m.warehouse_id
       ORDER BY listed.key`,
    )
    .all(JSON.stringify(ids));
}

const warehouse = (id: string) => `(SELECT name FROM warehouses WHERE id = ${id})`;

/** Where a movement `m` in the warehouse `w` came from and went to, by the document that caused it. */
export const MOVEMENT_ROUTE = `
  CASE m.reference_type
    WHEN 'stock_transfer' THEN
      (SELECT ${warehouse('t.from_warehouse_id')} FROM stock_transfers t WHERE t.id = m.reference_id)
    WHEN 'stock_issue' THEN
      (SELECT CASE m.movement_type WHEN 'issue_return' THEN COALESCE(${warehouse('i.to_warehouse_id')}, i.department)
         ELSE ${warehouse('i.from_warehouse_id')} END FROM stock_issues i WHERE i.id = m.reference_id)
    WHEN 'goods_receipt' THEN
      (SELECT s.name FROM goods_receipts g JOIN purchase_orders o ON o.id = g.purchase_order_id
       JOIN suppliers s ON s.id = o.supplier_id WHERE g.id = m.reference_id)
    WHEN 'sale_return' THEN
      (SELECT c.name FROM sale_returns r JOIN sales s ON s.id = r.sale_id
       JOIN customers c ON c.id = s.customer_id WHERE r.id = m.reference_id)
    ELSE w.name
  END AS from_place,
  CASE m.reference_type
    WHEN 'stock_transfer' THEN
      (SELECT ${warehouse('t.to_warehouse_id')} FROM stock_transfers t WHERE t.id = m.reference_id)
    WHEN 'stock_issue' THEN
      (SELECT CASE m.movement_type WHEN 'issue_return' THEN ${warehouse('i.from_warehouse_id')}
         ELSE COALESCE(${warehouse('i.to_warehouse_id')}, i.department) END FROM stock_issues i WHERE i.id = m.reference_id)
    WHEN 'goods_receipt' THEN w.name
    WHEN 'sale_return' THEN w.name
    WHEN 'sale' THEN
      (SELECT c.name FROM sales s JOIN customers c ON c.id = s.customer_id WHERE s.id = m.reference_id)
    WHEN 'supplier_return' THEN
      (SELECT s.name FROM supplier_returns r JOIN suppliers s ON s.id = r.supplier_id WHERE r.id = m.reference_id)
  END AS to_place`;
