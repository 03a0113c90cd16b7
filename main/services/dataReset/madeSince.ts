import type { ServiceContext } from '../../context.ts';
import type { NodeSqliteDriver } from '../../db/driver.ts';
import { columnNames, linkTargets } from '../../db/links.ts';
import { madeHere } from '../../db/madeHere.ts';
import { JOURNAL_REFERENCES, TYPED_REFERENCES } from '../../db/references.ts';
import { SYNC_TOUCHED, syncParent } from '../../db/syncEntities.ts';
import { GROUP_OF_TABLE } from './groups.ts';
import type { ResetEdge } from './marking.ts';

/**
 * A till may hear of a reset days after it was made, and has sold meanwhile. What it has made since then stays, with the
 * older records that it goes on from: a repair that was paid since stays with its deposit, and a shift with its float.
 */

/** `kind` is the condition for the rows that have this link. */
type Link = Pick<ResetEdge, 'child' | 'column' | 'parent' | 'to' | 'hard'> & { kind?: string };

/** What many records share. It stays for those that need it, and they don't stay for it. */
const SHARED: ReadonlySet<string> = new Set([
  ...['products', 'product_variants', 'product_batches', 'categories', 'brands', 'modifier_groups'],
  ...['promotions', 'collections', 'style_boms', 'garment_types', 'laundry_services', 'gym_plans'],
  ...['customers', 'customer_groups', 'suppliers', 'users', 'measurement_profiles', 'measurement_versions'],
  ...['restaurant_sections', 'restaurant_tables', 'fixed_assets', 'bank_reconciliations'],
]);

/** What neither the schema nor sync knows as links. */
const OTHER_LINKS: readonly Link[] = [
  { child: 'held_sales', column: 'sale_id', parent: 'sales', to: 'id', hard: false },
  { child: 'layby_payments', column: 'applied_sale_uuid', parent: 'sales', to: 'uuid', hard: false },
  { child: 'layby_payments', column: 'held_sale_id', parent: 'held_sales', to: 'id', hard: true },
  {
    ...{ child: 'journal_entries', column: 'reference_id', parent: 'held_sales', to: 'id', hard: false },
    kind: `reference_type = 'layby'`,
  },
  ...['customer_payments', 'supplier_payments'].map((table) => ({
    child: table,
    column: 'voids_uuid',
    parent: table,
    to: 'uuid',
    hard: false,
  })),
];

export const isKept = (table: string) =>
  `rowid IN (SELECT rid FROM temp.zvl_reset_kept WHERE tbl = '${table}')`;

/** What only this computer has. The server may have kept another computer's copy of a row that has no version. */
export const IS_UNSENT = `(server_version = 0 AND sync_status = 'pending')`;

/** Lists what stays in `zvl_reset_kept`. `since` is a time by this computer's clock. */
export function keepMadeSince(
  { db, deviceId }: Pick<ServiceContext, 'db' | 'deviceId'>,
  edges: readonly ResetEdge[],
  since: string,
): void {
  const tables = [...GROUP_OF_TABLE.keys()];
  let found = new Set<string>();
  const keep = (table: string, condition: string, ...params: string[]) => {
    const listed = `INSERT OR IGNORE INTO temp.zvl_reset_kept SELECT '${table}', rowid FROM ${table} WHERE ${condition}`;
    if (db.prepare(listed).run(...params).changes > 0) found.add(table);
  };
  for (const table of tables) {
    if (!columnNames(db, table).includes('created_at')) continue;
    const later = madeSince(db, table, since);
    const maker = makerOf(db, table);
    // What others have sent is older, although their clocks may be ahead.
    if (maker) keep(table, `${later} AND (${maker} IS NULL OR ${madeHere(maker)})`, deviceId);
    else keep(table, later);
  }

  const links = linksAmong(db, tables, edges);
  const keepNamed = ({ child, column, parent, to, kind = 'TRUE' }: Link) =>
    keep(parent, `"${to}" IN (SELECT "${column}" FROM ${child} WHERE ${kind} AND ${isKept(child)})`);
  const keepNaming = ({ child, column, parent, to, kind = 'TRUE' }: Link) =>
    keep(child, `${kind} AND "${column}" IN (SELECT "${to}" FROM ${parent} WHERE ${isKept(parent)})`);
  // Only those in which something was done since: a drawer that was counted before is cleared with its sales.
  for (const link of links) if (link.parent === 'cash_shifts') keepNamed(link);

  // The entries of what stays are added once it is known which of them the reset would take (`Marks`).
  const followed = links.filter(({ parent }) => parent !== 'cash_shifts');
  while (found.size > 0) {
    const last = found;
    found = new Set();
    for (const link of followed) {
      const { child, parent } = link;
      if (last.has(child) && parent !== 'journal_entries') keepNamed(link);
      if (last.has(parent) && child !== 'journal_entries' && (isPart(link) || !SHARED.has(parent)))
        keepNaming(link);
    }
    if (last.has('customers'))
      keep(
        'customer_payments',
        `is_opening = 1 AND customer_id IN (SELECT id FROM customers WHERE ${isKept('customers')})`,
      );
  }

  const paid = [...JOURNAL_REFERENCES, ['layby', 'held_sales'] as const]
    .filter(([, table]) => table !== 'cash_shifts')
    .map(
      ([type, table]) =>
        `(reference_type = '${type}' AND reference_id IN (SELECT id FROM ${table} WHERE ${isKept(table)}))`,
    );
  keep(
    'cash_movements',
    `shift_id IN (SELECT id FROM cash_shifts WHERE ${isKept('cash_shifts')}) AND (kind = 'float' OR ${paid.join(' OR ')})`,
  );
}

/** Whether a record's own lines are meant, or what no group clears by itself, such as somebody's profile. */
const isPart = ({ child, column, parent }: Link) =>
  (syncParent(child)?.parent === parent && syncParent(child)?.key === column) || !GROUP_OF_TABLE.has(child);

/** SQL for the computer that made a row, where others send theirs. Null for what was added here to another one's record. */
function makerOf(db: NodeSqliteDriver, table: string): string | null {
  const record = syncParent(table);
  if (!record) return columnNames(db, table).includes('device_id') ? 'device_id' : null;
  return `(SELECT iif(sync_status = 'pending', NULL, device_id) FROM ${record.parent} WHERE id = ${table}.${record.key})`;
}

/** A payment may have the day on which the money moved, while its uuid begins with the time when it was entered. */
function madeSince(db: NodeSqliteDriver, table: string, since: string): string {
  const later = `created_at > '${since}'`;
  if (!columnNames(db, table).includes('uuid')) return later;
  const digits = Date.parse(since).toString(16).padStart(12, '0');
  return `(${later} OR (uuid GLOB '????????-????-7*' AND uuid > '${digits.slice(0, 8)}-${digits.slice(8)}'))`;
}

function linksAmong(db: NodeSqliteDriver, tables: readonly string[], edges: readonly ResetEdge[]): Link[] {
  const named = tables
    .filter((child) => SYNC_TOUCHED.has(child))
    .flatMap((child) =>
      [...linkTargets(db, child)].map(([column, parent]) => ({
        child,
        column,
        parent,
        to: 'id',
        hard: false,
      })),
    )
    .filter((link) => !edges.some(({ child, column }) => child === link.child && column === link.column));
  const typed = [...TYPED_REFERENCES].flatMap(([child, { column, kindColumn, targets }]) =>
    [...targets].map(([kind, parent]) => ({
      ...{ child, column, parent, to: 'id', hard: false },
      kind: `${kindColumn} = '${kind}'`,
    })),
  );
  return [...edges, ...named, ...typed, ...OTHER_LINKS].filter(
    ({ child, parent, hard }) => GROUP_OF_TABLE.has(parent) && (GROUP_OF_TABLE.has(child) || hard),
  );
}
