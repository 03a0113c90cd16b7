import type { NodeSqliteDriver, SqlRow } from './driver.ts';
import { TYPED_REFERENCES } from './references.ts';
import { SYNC_TABLES, syncParent } from './syncEntities.ts';

/**
 * Row ids mean nothing on another device, so every link between synced records is sent twice: as the local id, and as
 * the linked row's uuid in "<column>__uuid". A line of a document has no uuid, so a link to one
 * carries the document's uuid, and the line's place among its lines in "<column>__place".
 */

/** Columns whose target can't be told from their name. Null means that the column is not a link. */
const OVERRIDES: Record<string, Record<string, string | null>> = {
  users: { created_by_user_id: 'users', updated_by_user_id: 'users' },
  accounts: { parent_id: 'accounts' },
  branches: { branch_id: 'branches' },
  categories: { parent_id: 'categories' },
  departments: { parent_id: 'departments' },
  customers: { referrer_id: 'customers' },
  atelier_orders: { parent_order_id: 'atelier_orders' },
  restaurant_orders: { merged_into_order_id: 'restaurant_orders' },
  atelier_group_members: { order_id: 'atelier_orders' },
  journal_lines: { reconciliation_id: 'bank_reconciliations' },
  worker_tasks: { batch_id: 'production_batches', line_id: 'atelier_order_lines' },
  preorders: { batch_id: 'production_batches' },
  rework_log: { line_id: 'atelier_order_lines' },
  order_status_history: { line_id: 'atelier_order_lines' },
  atelier_order_materials: { line_id: 'atelier_order_lines' },
  sale_return_items: { sale_item_id: 'sale_items' },
  product_serials: { sale_item_id: 'sale_items' },
  goods_receipts: { repeats_id: 'goods_receipts' },
  goods_receipt_items: { purchase_order_item_id: 'purchase_order_items' },
  supplier_return_items: { purchase_order_item_id: 'purchase_order_items' },
  consignment_reports: { line_id: 'consignment_lines' },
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
  // A person, except for the date in "needed_by".
  [/(?<!^needed)_by$/, 'users'],
  [/(^|_)branch_id$/, 'branches'],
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

/** Columns that name an account by its code, which another computer may have changed by now. */
const ACCOUNT_CODES: Readonly<Record<string, string>> = {
  bank_accounts: 'ledger_code',
  cheques: 'counter_account',
};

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
    if (!/_(id|by)$/.test(column)) continue;
    const named = OVERRIDES[table]?.[column];
    const target = named !== undefined ? named : (declared.get(column) ?? targetByName(table, column));
    if (!target || (target === table && named === undefined)) continue;
    const record = syncParent(target)?.parent ?? target;
    if (SYNC_TABLES.has(record) && columnNames(db, record).includes('uuid')) links.set(column, target);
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

export type Link = { column: string; target: string; uuidField: string };

type Fields = Readonly<Record<string, unknown>>;

/** The links of one row: those of its table, and its typed reference if the row's kind names a synced table. */
export function linksOf(db: NodeSqliteDriver, table: string, row: Fields): readonly Link[] {
  const links = db.remember(`linksOf ${table}`, () =>
    [...linkTargets(db, table)].map(([column, target]) => ({ column, target, uuidField: `${column}__uuid` })),
  );
  const typed = TYPED_REFERENCES.get(table);
  const target = typed?.targets.get(String(row[typed.kindColumn]));
  return typed && target ? [...links, { column: typed.column, target, uuidField: typed.uuidField }] : links;
}

/** A record whose uuid is known, so that its child rows need not look it up. */
export type KnownRecord = { table: string; id: number; uuid: string };

/** Adds the uuids of the rows that this row links to. Copying it first would cost more than the rest of the work. */
export function addLinkUuids(db: NodeSqliteDriver, table: string, row: SqlRow, known?: KnownRecord): SqlRow {
  for (const { column, target, uuidField } of linksOf(db, table, row)) {
    const id = row[column];
    if (typeof id !== 'number' || id === 0) continue;
    if (known?.id === id && known.table === target) {
      row[uuidField] = known.uuid;
      continue;
    }
    const { uuid, place } = addressOf(db, target, id);
    if (uuid) row[uuidField] = uuid;
    if (uuid && place !== undefined) row[`${column}__place`] = place;
  }
  const code = ACCOUNT_CODES[table];
  if (code && row[code]) {
    const account = db.prepare<{ uuid: string }>('SELECT uuid FROM accounts WHERE code = ?').get(row[code]);
    if (account) row[`${code}__uuid`] = account.uuid;
  }
  return row;
}

/** What names a row on every device. For a line, `uuid` is its document's and `place` counts from 0. */
export type RowAddress = { target: string; uuid: string; place?: number };

function addressOf(db: NodeSqliteDriver, table: string, id: number): { uuid: string | null; place?: number } {
  const owner = syncParent(table);
  if (!owner) return { uuid: uuidOf(db, table, id) };
  const line = db
    .prepare<{ uuid: string | null; place: number }>(
      `SELECT document.uuid, (SELECT COUNT(*) FROM ${table} WHERE ${owner.key} = document.id AND id < line.id) AS place
       FROM ${table} line JOIN ${owner.parent} document ON document.id = line.${owner.key} WHERE line.id = ?`,
    )
    .get(id);
  return line ?? { uuid: null };
}

/** Small tables that nearly every document links to, and that seldom change. */
const CACHED_UUIDS = new Set([
  ...['accounts', 'branches', 'payment_methods', 'users', 'warehouses'],
  ...['brands', 'categories', 'tax_rates', 'units'],
]);

export function uuidOf(db: NodeSqliteDriver, table: string, id: number): string | null {
  const read = () => {
    // An upgrade queues rows before every table has its uuids.
    if (!hasUuids(db, table)) return null;
    return (
      db.prepare<{ uuid: string | null }>(`SELECT uuid FROM ${table} WHERE id = ?`).get(id)?.uuid || null
    );
  };
  return CACHED_UUIDS.has(table) ? db.remember(`uuidOf ${table} ${id}`, read) : read();
}

function hasUuids(db: NodeSqliteDriver, table: string): boolean {
  return db.remember(`hasUuids ${table}`, () => columnNames(db, table).includes('uuid'));
}

/** The row that a link of an incoming payload names. Undefined when the link came without a uuid. */
export function linkedAddress({ column, target, uuidField }: Link, raw: Fields): RowAddress | undefined {
  const uuid = raw[uuidField];
  if (typeof uuid !== 'string' || uuid === '') return undefined;
  if (!syncParent(target)) return { target, uuid };
  const place = raw[`${column}__place`];
  return Number.isSafeInteger(place) ? { target, uuid, place: place as number } : undefined;
}

/** This device's id of a row, if the row is here. */
export function localId(db: NodeSqliteDriver, { target, uuid, place = 0 }: RowAddress): number | undefined {
  const owner = syncParent(target);
  if (!owner) return db.prepare<{ id: number }>(`SELECT id FROM ${target} WHERE uuid = ?`).get(uuid)?.id;
  return db
    .prepare<{ id: number }>(
      `SELECT id FROM ${target} WHERE ${owner.key} = (SELECT id FROM ${owner.parent} WHERE uuid = ?)
       ORDER BY id LIMIT 1 OFFSET ?`,
    )
    .get(uuid, place)?.id;
}

/**
 * A record that is read again, as after a restore, goes on naming what only this computer has, such as a lay-by:
 * `data` leaves that column as it is.
 */
export function keepOwnReference(table: string, data: SqlRow): void {
  const typed = TYPED_REFERENCES.get(table);
  if (typed && data[typed.column] === null && !typed.targets.has(String(data[typed.kindColumn])))
    delete data[typed.column];
}

/**
 * A link that was left empty because the row it names is not here yet. One to an account by its code holds the `code`
 * that it came with, which the account may no longer have when it arrives.
 */
export type OpenLink = RowAddress & { column: string; code?: string };

/**
 * Rewrites the links of an incoming row (`data`) to this device's ids, using the uuids that came with it (`raw`).
 * Links that had to be left empty are added to `open`.
 */
export function resolveLinks(
  db: NodeSqliteDriver,
  table: string,
  data: SqlRow,
  raw: Fields,
  open: OpenLink[] = [],
): SqlRow {
  const typed = TYPED_REFERENCES.get(table);
  // Unless a uuid says otherwise below, it names something that only the sender has, such as a lay-by.
  if (typed && !typed.keepsOtherKinds && data[typed.column] && allowsNull(db, table, typed.column)) {
    data[typed.column] = null;
  }
  for (const link of linksOf(db, table, raw)) {
    const address = linkedAddress(link, raw);
    if (!address) continue;
    const id = localId(db, address);
    if (id !== undefined) data[link.column] = id;
    else if (allowsNull(db, table, link.column)) {
      data[link.column] = null;
      open.push({ ...address, column: link.column });
    }
  }
  const code = ACCOUNT_CODES[table];
  const uuid = code && raw[`${code}__uuid`];
  if (typeof uuid === 'string') {
    const account = db.prepare<{ code: string }>('SELECT code FROM accounts WHERE uuid = ?').get(uuid);
    if (account) data[code!] = account.code;
    else open.push({ target: 'accounts', uuid, column: code!, code: String(data[code!]) });
  }
  return data;
}

export function allowsNull(db: NodeSqliteDriver, table: string, column: string): boolean {
  const nullable = db.remember(`nullable ${table}`, () => {
    const columns = db.prepare<{ name: string }>('SELECT name FROM pragma_table_info(?) WHERE "notnull" = 0');
    return new Set(columns.all(table).map(({ name }) => name));
  });
  return nullable.has(column);
}
