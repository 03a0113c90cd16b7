import type { NodeSqliteDriver, SqlRow } from './driver.ts';
import { SYNC_TABLES } from './syncEntities.ts';

/**
 * Row ids mean nothing on another device, so every link between synced records is sent twice: as the local id, and as
 * the linked row's uuid in "<column>__uuid". This file works out which column links to which table.
 */

/** Columns whose target can't be told from their name. Null means that the column is not a link. */
const OVERRIDES: Record<string, Record<string, string | null>> = {
  users: { created_by_user_id: 'users', updated_by_user_id: 'users' },
  accounts: { parent_id: 'accounts' },
  categories: { parent_id: 'categories' },
  departments: { parent_id: 'departments' },
  customers: { referrer_id: 'customers' },
  atelier_orders: { parent_order_id: 'atelier_orders' },
  restaurant_orders: { merged_into_order_id: 'restaurant_orders' },
  atelier_group_members: { order_id: 'atelier_orders' },
  journal_lines: { reconciliation_id: 'bank_reconciliations' },
  worker_tasks: { batch_id: 'production_batches' },
  preorders: { batch_id: 'production_batches' },
};

/** Where "batch_id" means a batch of a product; elsewhere it is a production batch or a list of gift cards. */
const BATCH_TABLES: ReadonlySet<string> = new Set([
  'stock_levels',
  'stock_movements',
  'sale_items',
  'sale_return_items',
  'goods_receipt_items',
  'stock_transfer_items',
  'stock_count_items',
  'stock_issue_items',
  'supplier_return_items',
  'serial_numbers',
]);

/** For links that the schema does not declare as foreign keys. The first match wins. */
const BY_NAME: readonly (readonly [RegExp, string])[] = [
  [
    /(^|_)(user|supervisor|manager|technician|waiter|trainer|assignee|owner|reviewer|author|sales_rep|designer|worker)_id$/,
    'users',
  ],
  [/(^|_)product_id$/, 'products'],
  [/(^|_)variant_id$/, 'product_variants'],
  [/(^|_)customer_id$/, 'customers'],
  [/(^|_)supplier_id$/, 'suppliers'],
  [/(^|_)warehouse_id$/, 'warehouses'],
  [/(^|_)unit_id$/, 'units'],
  [/(^|_)sale_id$/, 'sales'],
  [/(^|_)shift_id$/, 'cash_shifts'],
  [/(^|_)account_id$/, 'accounts'],
  [/^payment_method_id$/, 'payment_methods'],
  [/^tax_rate_id$/, 'tax_rates'],
  [/^brand_id$/, 'brands'],
  [/^category_id$/, 'categories'],
  [/^promotion_id$/, 'promotions'],
  [/^collection_id$/, 'collections'],
  [/^printer_profile_id$/, 'printer_profiles'],
  [/^refund_method_id$/, 'payment_methods'],
  [/^payroll_run_id$/, 'payroll_runs'],
  [/^expense_id$/, 'expenses'],
  [/^appointment_id$/, 'appointments'],
  [/^movement_id$/, 'stock_movements'],
];

export type LinkMap = ReadonlyMap<string, string>;

export function linkTargets(db: NodeSqliteDriver, table: string): LinkMap {
  return db.remember(`linkTargets ${table}`, () => readLinks(db, table));
}

function readLinks(db: NodeSqliteDriver, table: string): LinkMap {
  const columns = columnNames(db, table);
  const declared = new Map(
    db
      .prepare<{ from: string; table: string }>('SELECT "from", "table" FROM pragma_foreign_key_list(?)')
      .all(table)
      .map((key) => [key.from, key.table]),
  );
  const links = new Map<string, string>();
  for (const column of columns) {
    if (!column.endsWith('_id') || column === 'branch_id' || column === 'device_id') continue;
    const named = OVERRIDES[table]?.[column];
    const target = named !== undefined ? named : (declared.get(column) ?? targetByName(table, column));
    if (!target || (target === table && named === undefined)) continue;
    if (SYNC_TABLES.has(target) && columnNames(db, target).includes('uuid')) links.set(column, target);
  }
  return links;
}

function targetByName(table: string, column: string): string | null {
  if (column === 'batch_id') return BATCH_TABLES.has(table) ? 'product_batches' : null;
  return BY_NAME.find(([pattern]) => pattern.test(column))?.[1] ?? null;
}

export function columnNames(db: NodeSqliteDriver, table: string): string[] {
  return db
    .prepare<{ name: string }>('SELECT name FROM pragma_table_info(?) ORDER BY cid')
    .all(table)
    .map((column) => column.name);
}

export function tableExists(db: NodeSqliteDriver, table: string): boolean {
  return db.remember(
    `tableExists ${table}`,
    () =>
      db.prepare(`SELECT 1 FROM sqlite_master WHERE type = 'table' AND name = ?`).get(table) !== undefined,
  );
}

/** The row with the uuids of the rows that it links to. */
export function withLinkUuids(db: NodeSqliteDriver, table: string, row: SqlRow): SqlRow {
  const links = linkTargets(db, table);
  if (links.size === 0) return row;
  const linked: SqlRow = { ...row };
  for (const [column, target] of links) {
    const id = row[column];
    if (typeof id !== 'number' || id === 0) continue;
    const uuid = uuidOf(db, target, id);
    if (uuid) linked[`${column}__uuid`] = uuid;
  }
  return linked;
}

export function uuidOf(db: NodeSqliteDriver, table: string, id: number): string | null {
  return db.prepare<{ uuid: string | null }>(`SELECT uuid FROM ${table} WHERE id = ?`).get(id)?.uuid || null;
}

/** Rewrites the links of an incoming row (`data`) to this device's ids, using the uuids that came with it (`raw`). */
export function resolveLinks(
  db: NodeSqliteDriver,
  table: string,
  data: SqlRow,
  raw: Readonly<Record<string, unknown>>,
): SqlRow {
  for (const [column, target] of linkTargets(db, table)) {
    const uuid = raw[`${column}__uuid`];
    if (typeof uuid !== 'string' || uuid === '') continue;
    const here = db.prepare<{ id: number }>(`SELECT id FROM ${target} WHERE uuid = ?`).get(uuid);
    if (here) data[column] = here.id;
    else if (allowsNull(db, table, column)) data[column] = null;
  }
  return data;
}

function allowsNull(db: NodeSqliteDriver, table: string, column: string): boolean {
  return (
    db.prepare('SELECT 1 FROM pragma_table_info(?) WHERE name = ? AND "notnull" = 0').get(table, column) !==
    undefined
  );
}
