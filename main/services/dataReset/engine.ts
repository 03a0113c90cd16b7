import { msg } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import type { NodeSqliteDriver, NotPromise } from '../../db/driver.ts';
import { updateRow } from '../../db/rows.ts';
import { SYNC_TABLES, syncEntity } from '../../db/syncEntities.ts';
import { now } from '../../db/time.ts';
import { AppError, invalid } from '../../errors.ts';
import { forgetUnposted } from '../inventory/valueApart.ts';
import { NUMBERED } from '../settings/numbering.ts';
import {
  clearableRows,
  countRows,
  GROUP_BY_KEY,
  GROUP_OF_TABLE,
  IS_OWNER,
  isResetGroup,
  RESET_GROUPS,
  type ResetGroupKey,
} from './groups.ts';
import { isKept } from './madeSince.ts';
import { Marks } from './marking.ts';
import { clearAndRecalculate, workOutSums } from './recalculate.ts';
import type { ResetPlan } from './records.ts';
import { dropDeferredArrivals, dropTraces, markedEntities, noteForSync } from './syncTraces.ts';

/** Counted before and after the deletions: a reset that changes one of them is rolled back. */
const SYSTEM_CHECKS = {
  organizations: 'organizations',
  branches: 'branches',
  warehouses: 'warehouses',
  roles: 'roles',
  permissions: 'permissions',
  role_permissions: 'role_permissions',
  payment_methods: 'payment_methods',
  tax_rates: 'tax_rates',
  units: 'units',
  accounts: 'accounts',
  expense_categories: 'expense_categories',
  printer_profiles: 'printer_profiles',
  stations: 'stations',
  settings: `settings WHERE key <> 'demo_seeded'`,
  walk_in_customer: 'customers WHERE is_walk_in = 1',
  owners: `users WHERE ${IS_OWNER}`,
};

/** Each number series with the table that it numbers. An adjustment's number stands only in its movements. */
const SEQUENCE_TABLES: readonly (readonly [series: string, table: string])[] = [
  ...[...NUMBERED].map(([series, [table]]) => [series, table] as const),
  ['adjustment', 'stock_movements'],
  ['sku', 'products'],
];

/**
 * Clears the groups in one transaction. A dry run only finds the rows, which a read worker can do: deleting them takes
 * half a minute in a large shop, and no till could sell meanwhile.
 * No deletion is queued for sync: each device makes the same ones itself. What was made here after `since` stays.
 */
export function run(
  ctx: ServiceContext,
  keys: readonly string[],
  dryRun: boolean,
  resetId: string,
  since: string | null = null,
): ResetPlan {
  const { db } = ctx;
  const unknown = keys.find((key) => !isResetGroup(key));
  if (unknown !== undefined) throw invalid(msg('errors.data_reset.unknown_group', { group: unknown }));
  if (keys.length === 0) throw invalid(msg('errors.data_reset.nothing_chosen'));
  const requested = keys.filter(isResetGroup);
  const work = () => {
    const marks = new Marks(ctx, requested, since);
    const plan = planOf(db, marks, requested, resetId);
    if (!dryRun) clearMarked(ctx, marks, plan);
    marks.discard();
    return plan;
  };
  return dryRun ? work() : resetTransaction(db, work);
}

/**
 * The transaction of a reset and of whatever must commit with it. The reset follows the foreign keys itself and checks
 * them before it ends. With SQLite enforcing them too, it deletes row by row: minutes in a large shop.
 */
export function resetTransaction<T extends NotPromise>(db: NodeSqliteDriver, work: () => T): T {
  if (db.inTransaction()) {
    // Too late to switch them off, unless an outer call has.
    db.exec('PRAGMA defer_foreign_keys = ON');
    return db.transaction(work);
  }
  db.exec('PRAGMA foreign_keys = OFF');
  try {
    return db.transaction(work);
  } finally {
    db.exec('PRAGMA foreign_keys = ON');
  }
}

/** The rows that the groups still hold. Unknown keys are skipped. */
export function remainingRows({ db }: Pick<ServiceContext, 'db'>, keys: readonly string[]): number {
  const tables = keys.flatMap((key) => GROUP_BY_KEY.get(key)?.tables ?? []);
  return tables.reduce((sum, table) => sum + countRows(db, clearableRows(table)), 0);
}

function planOf(db: NodeSqliteDriver, marks: Marks, requested: ResetGroupKey[], resetId: string): ResetPlan {
  const groups = RESET_GROUPS.map(({ key }) => key).filter((key) => marks.groups.has(key));
  const tables = marks
    .tables()
    .map((table) => ({ table, rows: countRows(db, marks.rows(table)) }))
    .filter(({ rows }) => rows > 0);
  const rowsOf = (list: ResetPlan['tables']) => list.reduce((sum, { rows }) => sum + rows, 0);
  return {
    reset_id: resetId,
    requested,
    groups,
    added: marks.added,
    tables,
    total: rowsOf(tables),
    by_group: groups.map((group) => ({
      group,
      rows: rowsOf(tables.filter(({ table }) => GROUP_OF_TABLE.get(table) === group)),
    })),
    detached: softLinks(marks)
      .map(({ table, column, pointing }) => ({
        table,
        column,
        rows: countRows(db, `${table} WHERE ${pointing}`),
      }))
      .filter(({ rows }) => rows > 0),
    preserved: systemSnapshot(db),
    entities: markedEntities(db, marks, tables),
    remaining: 0,
    at: now(),
  };
}

function clearMarked(ctx: ServiceContext, marks: Marks, { tables, preserved }: ResetPlan): void {
  const { db } = ctx;
  const chosen = marks.groups;
  switchOffPromotions(ctx, marks);
  resendParents(db, marks);
  for (const { table, column, pointing } of softLinks(marks))
    db.exec(`UPDATE ${table} SET "${column}" = NULL WHERE ${pointing}`);
  dropDeferredArrivals(db, chosen);
  forgetUnposted(db);
  for (const { table } of tables) dropTraces(db, marks, table);
  const clear = () => {
    for (const { table } of tables) db.prepare(`DELETE FROM ${marks.rows(table)}`).run();
    assertCleared(db, marks, tables);
    resetDerivedValues(db, chosen);
  };
  if (marks.since) clearAndRecalculate(ctx, marks, clear);
  else clear();
  restartEmptySequences(db);
  assertSystemDataKept(preserved, systemSnapshot(db));
  assertLinked(db, marks, tables);
}

/**
 * Without its customer group a promotion would apply to everybody. It is sent, although the reset itself is not: a
 * computer that joins later gets the promotion as it was sent last.
 */
function switchOffPromotions(ctx: ServiceContext, marks: Marks): void {
  if (marks.isWhole('promotions')) return;
  const limited = ctx.db
    .prepare<{ id: number }>(
      `SELECT id FROM promotions WHERE is_active = 1 AND customer_group_id IN (SELECT id FROM ${marks.rows('customer_groups')})`,
    )
    .all();
  for (const { id } of limited) updateRow(ctx, 'promotions', id, { is_active: false });
}

/**
 * Child rows travel inside their parent. Sent as it was before, a parent that stays would name records that are gone,
 * and a computer that joins later would wait for them without end.
 */
function resendParents(db: NodeSqliteDriver, marks: Marks): void {
  for (const table of SYNC_TABLES) {
    if (marks.isWhole(table)) continue;
    for (const { table: child, key } of syncEntity(table)!.children) {
      noteForSync(
        db,
        table,
        `${table} WHERE id IN (SELECT "${key}" FROM ${marks.rows(child)})
           AND id NOT IN (SELECT id FROM ${marks.rows(table)})`,
      );
    }
  }
}

/** The links of remaining rows to marked ones. */
function softLinks(marks: Marks): { table: string; column: string; pointing: string }[] {
  return marks.edges.flatMap((edge) => {
    const pointing = !edge.hard && marks.pointingRows(edge);
    return pointing ? [{ table: edge.child, column: edge.column, pointing }] : [];
  });
}

/** What the remaining rows hold only because of the cleared ones. */
function resetDerivedValues(db: NodeSqliteDriver, chosen: ReadonlySet<ResetGroupKey>): void {
  if (chosen.has('sales')) {
    db.exec(
      `UPDATE customers AS c SET account_balance = 0 - (SELECT TOTAL(amount) FROM customer_payments WHERE customer_id = c.id),
         loyalty_points = 0, lifetime_points = 0, tier = 'standard'`,
    );
    // What was handed over on account is no longer owed.
    db.exec(
      `UPDATE atelier_orders SET balance_due = 0 WHERE status <> 'open' AND NOT ${isKept('atelier_orders')}`,
    );
    for (const work of ['laundry_tickets', 'repair_jobs', 'atelier_orders'] as const) workOutSums(db, work);
  }
  // Equipment that was bought on account is still owed when only the purchasing goes.
  if (chosen.has('purchasing') || chosen.has('assets') || chosen.has('cheques')) workOutSums(db, 'suppliers');
  if (chosen.has('orders'))
    db.exec(
      `UPDATE restaurant_tables SET current_order_id = NULL, status = 'available'
       WHERE current_order_id IS NULL OR current_order_id NOT IN (SELECT id FROM restaurant_orders)`,
    );
  if (chosen.has('products')) {
    db.exec(`DELETE FROM settings WHERE key = 'demo_seeded'`);
    // A printer that is limited to cleared categories would print nothing any more.
    db.exec('UPDATE printer_profiles SET category_ids = NULL, category_uuids = NULL');
  }
}

function restartEmptySequences(db: NodeSqliteDriver): void {
  for (const [series, table] of SEQUENCE_TABLES) {
    if (db.prepare(`SELECT 1 FROM ${clearableRows(table)}`).get()) continue;
    db.prepare('DELETE FROM document_sequences WHERE key = ?').run(series);
  }
}

function systemSnapshot(db: NodeSqliteDriver): Record<string, number> {
  return Object.fromEntries(Object.entries(SYSTEM_CHECKS).map(([key, rows]) => [key, countRows(db, rows)]));
}

function assertSystemDataKept(before: Record<string, number>, after: Record<string, number>): void {
  const what = Object.keys(before).find((key) => before[key] !== after[key]);
  if (what) throw new AppError('reset_failed', msg('errors.data_reset.system_data_changed', { what }));
  if (!after.owners) throw new AppError('reset_failed', msg('errors.data_reset.no_owner_left'));
}

function assertCleared(db: NodeSqliteDriver, marks: Marks, cleared: ResetPlan['tables']): void {
  const left = cleared.reduce((sum, { table }) => sum + countRows(db, marks.rows(table)), 0);
  if (left > 0) throw new AppError('reset_failed', msg('errors.data_reset.rows_remain', { count: left }));
}

function assertLinked(db: NodeSqliteDriver, marks: Marks, cleared: ResetPlan['tables']): void {
  // Links to other tables can't have broken, and checking them all takes as long as the deletions.
  const linked = marks.edges.filter(({ parent }) => cleared.some(({ table }) => table === parent));
  const broken = db.prepare('SELECT 1 FROM pragma_foreign_key_check(?)');
  if ([...new Set(linked.map(({ child }) => child))].some((child) => broken.get(child)))
    throw new AppError('reset_failed', msg('errors.data_reset.links_broken'));
}
