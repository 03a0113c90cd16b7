import type { PageResult } from '../../../shared/paging.ts';
import type { ServiceContext } from '../../context.ts';
import type { SqlParam } from '../../db/driver.ts';
import {
  allIds,
  countList,
  type LargeList,
  listPage,
  type OrderTerm,
  type PageOfIds,
  type PageRange,
  pageIds,
  pageIdsByGroup,
  selectFrom,
  slicePage,
} from '../../db/largeLists.ts';
import { contains } from '../../db/like.ts';
import type { TableName } from '../../db/tables.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { beginningOf, endOf } from '../settings/clock.ts';
import { GOODS_NAME } from './goods.ts';
import { customerName, IN_WAREHOUSE } from './history/rows.ts';
import type { MovementRow } from './records.ts';

/** Every change of stock, the newest first. */
export function listMovements(
  ctx: ServiceContext,
  query: ChannelData<'inventory.movements'> = {},
): PageResult<MovementRow> {
  return listPage(
    query,
    (range) => movementIds(ctx, query, range),
    (ids) => readMovements(ctx, ids),
  );
}

const EVERY: LargeList = { from: 'stock_movements m', conditions: [], params: [], id: 'm.id' };

/** Left to itself, SQLite counts along the uuid index, which is three times as slow as the narrowest one. */
const EVERY_COUNTED: LargeList = {
  ...EVERY,
  from: 'stock_movements m INDEXED BY idx_stock_movements_warehouse',
  conditions: ['m.id > 0'],
};

function movementIds(
  ctx: ServiceContext,
  query: ChannelData<'inventory.movements'>,
  range: PageRange,
): PageOfIds {
  const wanted = filtered(ctx, query);
  if (!query.search?.trim()) return sorted(ctx, wanted, query, range);

  const ids = searched(ctx, wanted, query.search.trim());
  if (!query.sort)
    return slicePage(
      ids.sort((a, b) => b - a),
      range,
    );
  const found = ['m.id IN (SELECT value FROM json_each(?))'];
  return sorted(ctx, { ...EVERY, conditions: found, params: [JSON.stringify(ids)] }, query, range);
}

function sorted(
  ctx: ServiceContext,
  list: LargeList,
  query: ChannelData<'inventory.movements'>,
  range: PageRange,
): PageOfIds {
  const dir: OrderTerm['dir'] = query.dir === 'desc' ? 'DESC' : 'ASC';
  const group = GROUPS.get(query.sort ?? '');
  if (group) return pageIdsByGroup(ctx.db, list, { ...group, dir }, range);
  const sort = SORTS.get(query.sort ?? '');
  const total = countList(ctx.db, list.conditions.length > 0 ? list : EVERY_COUNTED);
  if (!sort) return pageIds(ctx.db, list, [{ by: 'm.id', dir: 'DESC' }], range, total);

  const order = [...sort.order, { by: 'm.id' }].map((term) => ({ ...term, dir }));
  // Scanning the sort index also visits rows that don't match, so it only pays when over an eighth of them do.
  const followed = total * 8 > countList(ctx.db, EVERY_COUNTED);
  const { from, conditions } = followed ? sort.along : { from: sort.from, conditions: [] };
  return pageIds(
    ctx.db,
    { ...list, from, conditions: [...conditions, ...list.conditions] },
    order,
    range,
    total,
  );
}

function filtered(ctx: ServiceContext, query: ChannelData<'inventory.movements'>): LargeList {
  const { productId, from, to } = query;
  const filters: [sql: string, value: SqlParam | undefined][] = [
    ['m.product_id = ?', productId],
    ['m.created_at >= ?', from && beginningOf(ctx, from)],
    ['m.created_at < ?', to && endOf(ctx, to)],
    ['m.warehouse_id = ?', query.warehouseId],
    ['m.movement_type = ?', query.type],
    ['m.user_id = ?', query.userId],
  ];
  const wanted = filters.filter(([, value]) => value);
  const conditions = wanted.map(([sql]) => sql);
  // The partial indexes on warehouse, type and user help only when that is the only filter.
  const ways = wanted.length + (GROUPS.has(query.sort ?? '') ? 1 : 0);
  if (ways === 1 && !productId && !from && !to) conditions.push('m.id > 0');
  return { ...EVERY, conditions, params: wanted.map(([, value]) => value!) };
}

/** The ids of movements whose note or product matches, in no order. */
function searched(ctx: ServiceContext, list: LargeList, text: string): number[] {
  const inAll = list.conditions.length === 0;
  const from = inAll ? 'stock_movements m INDEXED BY idx_stock_movements_note' : list.from;
  const [noted, ...notes] = contains(text, { others: ['m.note'] });
  const [named, ...names] = contains(text, { names: ['name'], others: ['sku', 'barcode'] });
  const [coded, ...codes] = contains(text, { others: ['sku', 'barcode'] });
  const goods = allIds(
    ctx.db,
    `SELECT id FROM products WHERE ${named} UNION SELECT product_id FROM product_variants WHERE ${coded}`,
    [...names, ...codes],
  );
  // Mostly a document is looked for: reading the notes alone takes half as long.
  const found = goods.length > 0 ? `(${noted} OR m.product_id IN (SELECT value FROM json_each(?)))` : noted;
  const conditions = [...(inAll ? ['m.id > 0'] : list.conditions), found];
  const params = [...list.params, ...notes, ...(goods.length > 0 ? [JSON.stringify(goods)] : [])];
  return allIds(ctx.db, selectFrom('m.id', { ...list, from, conditions }), params);
}

/** Sort columns whose values many movements share, with the name that each is sorted by. */
const GROUPS = new Map([
  ['movement_type', { by: 'm.movement_type', name: 'found.value' }],
  ['warehouse_name', { by: 'm.warehouse_id', name: nameIn('warehouses', 'name') }],
  ['user_name', { by: 'm.user_id', name: nameIn('users', 'full_name') }],
]);

function nameIn(table: TableName, column: string): string {
  return `(SELECT ${column} FROM ${table} WHERE id = found.value) COLLATE NOCASE`;
}

type Sort = {
  order: readonly Omit<OrderTerm, 'dir'>[];
  /** Scans an index that is already in this order. */
  along: Pick<LargeList, 'from' | 'conditions'>;
  /** Reads only the matching rows, which are then sorted. */
  from: string;
};

const SORTS = new Map<string, Sort>([
  ['created_at', columns('day', 'created_at', 'warehouse_id', 'movement_type', 'user_id')],
  ['quantity', columns('quantity', 'quantity')],
  // No index is in their order: reading all of the narrow one takes a moment, and spares every sale two more indexes.
  ['before_quantity', columns('page', 'before_quantity')],
  ['after_quantity', columns('page', 'after_quantity')],
  ['note', columns('note', 'note COLLATE NOCASE', 'product_id')],
  [
    'product_name',
    {
      order: [{ by: 's.name COLLATE NOCASE' }, { by: 's.id' }],
      along: {
        from: `products s INDEXED BY idx_products_every_name
          CROSS JOIN stock_movements m INDEXED BY idx_stock_movements_of_product ON m.product_id = s.id`,
        conditions: ['s.id > 0'],
      },
      from: 'stock_movements m CROSS JOIN products s ON s.id = m.product_id',
    },
  ],
]);

/** Ties are ordered by the index's other columns, so that SQLite needs no sort step. */
function columns(index: string, ...names: string[]): Sort {
  return {
    order: names.map((name) => ({ by: `m.${name}`, gaps: name.startsWith('note') })),
    along: { from: `stock_movements m INDEXED BY idx_stock_movements_${index}`, conditions: ['m.id > 0'] },
    from: EVERY.from,
  };
}

/** In the order of the ids. */
function readMovements(ctx: ServiceContext, ids: readonly number[]): MovementRow[] {
  return ctx.db
    .prepare<MovementRow>(
      `SELECT m.*, ${GOODS_NAME} AS product_name, u.full_name AS user_name, w.name AS warehouse_name,
         ${IN_WAREHOUSE} AS moved_within, ${movementRoute(ctx)}
       FROM json_each(?) listed
       JOIN stock_movements m ON m.id = listed.value
       LEFT JOIN products p ON p.id = m.product_id
       LEFT JOIN product_variants v ON v.id = m.variant_id
       LEFT JOIN users u ON u.id = m.user_id
       LEFT JOIN warehouses w ON w.id = m.warehouse_id
       ORDER BY listed.key`,
    )
    .all(JSON.stringify(ids));
}

const warehouse = (id: string) => `(SELECT name FROM warehouses WHERE id = ${id})`;

/** Where a movement `m` in the warehouse `w` came from and went to, by the document that caused it. */
const movementRoute = (ctx: ServiceContext) => `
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
      (SELECT ${customerName(ctx, 's.customer_id')} FROM sale_returns r JOIN sales s ON s.id = r.sale_id
       WHERE r.id = m.reference_id)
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
      (SELECT ${customerName(ctx, 's.customer_id')} FROM sales s WHERE s.id = m.reference_id)
    WHEN 'supplier_return' THEN
      (SELECT s.name FROM supplier_returns r JOIN suppliers s ON s.id = r.supplier_id WHERE r.id = m.reference_id)
  END AS to_place`;
