import type { PageResult } from '../../../shared/paging.ts';
import type { ServiceContext } from '../../context.ts';
import type { SqlParam } from '../../db/driver.ts';
import {
  type Cut,
  countList,
  cutIds,
  cutIdsByGroup,
  cutWhole,
  type LargeList,
  type OrderTerm,
  type PageOfIds,
  selectFrom,
} from '../../db/largeLists.ts';
import { likeAnywhere } from '../../db/like.ts';
import { pageOf } from '../../db/paginate.ts';
import type { TableName } from '../../db/tables.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import type { MovementRow } from './records.ts';

/** Every change of stock, the newest first. */
export function listMovements(
  ctx: ServiceContext,
  query: ChannelData<'inventory.movements'> = {},
): PageResult<MovementRow> {
  const cut = pageOf(query);
  const { ids, total } = movementIds(ctx, movementsIn(query), query, cut);
  return { rows: readMovements(ctx, ids), total, ...cut };
}

function movementsIn(query: ChannelData<'inventory.movements'>): LargeList {
  const { search, productId, from, to } = query;
  const conditions: string[] = [];
  const params: SqlParam[] = [];
  const where = (sql: string, ...values: SqlParam[]) => {
    conditions.push(sql);
    params.push(...values);
  };
  if (productId) where('m.product_id = ?', productId);
  if (from) where('m.created_at >= ?', from);
  if (to) where('m.created_at <= ?', `${to}T23:59:59.999Z`);
  if (search?.trim()) {
    const found = likeAnywhere(search);
    where(
      `(m.note LIKE ? ESCAPE '\\' OR m.product_id IN (
         SELECT id FROM products WHERE name LIKE ? ESCAPE '\\' OR sku LIKE ? ESCAPE '\\' OR barcode LIKE ? ESCAPE '\\'))`,
      ...[found, found, found, found],
    );
  }
  const shared = [
    ['m.warehouse_id', query.warehouseId],
    ['m.movement_type', query.type],
    ['m.user_id', query.userId],
  ] as const;
  const wanted = shared.filter(([, value]) => value);
  // Each of them has an index of its own, which helps only where nothing else is asked.
  const ways = conditions.length + wanted.length + (GROUPS.has(query.sort ?? '') ? 1 : 0);
  if (ways === 1 && conditions.length === 0) where('m.id > 0');
  for (const [column, value] of wanted) where(`${column} = ?`, value);
  return { from: 'stock_movements m', conditions, params, id: 'm.id' };
}

/** What many movements share, with the name that it is sorted by. */
const GROUPS = new Map([
  ['movement_type', { by: 'm.movement_type', name: 'found.value' }],
  ['warehouse_name', { by: 'm.warehouse_id', name: nameIn('warehouses', 'name') }],
  ['user_name', { by: 'm.user_id', name: nameIn('users', 'full_name') }],
  ['product_name', { by: 'm.product_id', name: nameIn('products', 'name') }],
]);

function nameIn(table: TableName, column: string): string {
  return `(SELECT ${column} FROM ${table} WHERE id = found.value) COLLATE NOCASE`;
}

const COLUMNS = new Map([
  ['created_at', 'm.created_at'],
  ['quantity', 'm.quantity'],
  ['before_quantity', 'm.before_quantity'],
  ['after_quantity', 'm.after_quantity'],
  ['note', 'm.note COLLATE NOCASE'],
]);

function movementIds(
  ctx: ServiceContext,
  list: LargeList,
  query: ChannelData<'inventory.movements'>,
  cut: Cut,
): PageOfIds {
  const { sort = '', search } = query;
  const dir = query.dir === 'desc' ? 'DESC' : 'ASC';
  const group = GROUPS.get(sort);
  if (group) return cutIdsByGroup(ctx.db, list, { ...group, dir }, cut);
  const column = COLUMNS.get(sort);
  if (search?.trim()) {
    const order = column ? `${column} ${dir} NULLS LAST, m.id DESC` : 'm.id DESC';
    return cutWhole(ctx.db, `${selectFrom('m.id', list)} ORDER BY ${order}`, list.params, cut);
  }
  const order: OrderTerm[] = column ? [{ by: column, dir }] : [];
  // Only a note may be missing.
  if (sort === 'note') order.unshift({ by: 'm.note IS NULL', dir: 'ASC' });
  order.push({ by: 'm.id', dir: column ? dir : 'DESC' });
  return cutIds(ctx.db, list, order, cut, countMovements(ctx, list, query));
}

/** Whoever pages through the movements of one warehouse should not have them counted again for every page. */
function countMovements(
  ctx: ServiceContext,
  list: LargeList,
  { productId, from, to, warehouseId, type, userId }: ChannelData<'inventory.movements'>,
): number {
  const count = () => countList(ctx.db, list);
  if (productId || from || to) return count();
  return ctx.db.remember(`movements of ${warehouseId}, ${type}, ${userId}`, count);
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
