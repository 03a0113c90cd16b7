import type { MessageDescriptor } from '../../shared/i18n/descriptor.ts';
import { kept } from '../../shared/i18n/kept.ts';
import type { ServiceContext } from '../context.ts';
import { notFound } from '../errors.ts';
import type { NodeSqliteDriver, SqlParam } from './driver.ts';
import { changedNow, detailsChangedBy, fieldName } from './editTimes.ts';
import { freeUuid, naturalUuid } from './identities.ts';
import { enqueueRow } from './outbox.ts';
import { uuidInAct } from './sameAct.ts';
import { entityShared, SYNC_TABLES, syncEntity, syncParent } from './syncEntities.ts';
import { followsFromDocuments, SYNCED_COLUMNS } from './syncedColumns.ts';
import { signalSyncQueued } from './syncSignal.ts';
import type { TableName, Tables } from './tables.ts';
import { aDayAhead, changeTime, changeTimeSql, LATEST, now, rowUuid } from './time.ts';

/** The sync columns of every synced table. */
export type SyncedRecord = {
  uuid: string;
  created_at: string;
  updated_at: string;
  /** Set by a soft delete; lists leave such rows out. */
  deleted_at: string | null;
  sync_status: 'local' | 'pending' | 'synced' | 'conflict';
  /** 0 until the server has the record. */
  server_version: number;
  /** The device that created the record. */
  device_id: string | null;
  branch_id: number | null;
  created_by_user_id: number | null;
  updated_by_user_id: number | null;
};

/** Column values for a write. Booleans are stored as 1 and 0, dates as ISO text, undefined as NULL. */
export type RowData<T extends TableName> = {
  [C in keyof Tables[T]]?: Tables[T][C] | Spelled<Tables[T][C]> | undefined;
};
type Spelled<Column> = number extends Column ? boolean : string extends Column ? Date : never;

/**
 * Their cost price is an average, which each device weighs for itself and writes without `sync`. One that somebody set
 * travels beside it, with its time.
 */
const KEEPS_SET_COST: ReadonlySet<string> = new Set<TableName>(['products', 'product_variants']);

/** New goods have no earlier cost. By a clock that is ahead, what comes in afterwards would seem to be older than this one. */
const SINCE_EVER = '0';

/**
 * When the cost of such a row was last set or its goods last moved, by a clock that may be ahead by up to a day. A cost
 * that is set now replaces what those movements made of it.
 */
function lastCostChange(db: NodeSqliteDriver, table: string, id: number): string | undefined {
  const product = table === 'products' ? 'id' : 'product_id';
  return db
    .prepare<{ at: string }>(
      `SELECT MAX(COALESCE(cost_set_at, ''), COALESCE((SELECT MAX(created_at) FROM stock_movements
         WHERE product_id = own.${product} AND created_at < ${LATEST}), '')) AS at FROM ${table} own WHERE id = ?1`,
    )
    .get(id, aDayAhead())?.at;
}

type TableWithId = { [T in TableName]: Tables[T] extends { id: number } ? T : never }[TableName];

/** The row with this id. A soft-deleted row counts as absent. */
export function findRow<T extends TableWithId>(
  ctx: Pick<ServiceContext, 'db'>,
  table: T,
  id: number,
): Tables[T] | undefined {
  const row = ctx.db
    .prepare<Tables[T] & { deleted_at?: string | null }>(`SELECT * FROM ${table} WHERE id = ?`)
    .get(id);
  return row?.deleted_at ? undefined : row;
}

/** As `findRow`, but refuses with "not_found" and this message when there is no such row. */
export function requireRow<T extends TableWithId>(
  ctx: Pick<ServiceContext, 'db'>,
  table: T,
  id: number,
  message: string | MessageDescriptor,
): Tables[T] {
  const row = findRow(ctx, table, id);
  if (!row) throw notFound(message);
  return row;
}

/**
 * Refuses an optional link to a row that does not exist. A link that the record already has (`storedId`) stays
 * valid, so that a record can still be edited after what it names was deleted.
 */
export function assertLink(
  ctx: Pick<ServiceContext, 'db'>,
  table: TableWithId,
  id: number | null | undefined,
  storedId: number | null | undefined,
  message: string | MessageDescriptor,
): void {
  if (id && id !== storedId) requireRow(ctx, table, id, message);
}

/**
 * Inserts a row and returns its id. With `sync` it fills the sync columns and queues the row in the outbox: once per
 * transaction, in its state just before the commit. Table and column names must never come from input.
 */
export function insertRow<T extends TableName>(
  ctx: ServiceContext,
  table: T,
  data: RowData<T>,
  sync = true,
): number {
  if (sync && !ctx.db.inTransaction()) return ctx.db.transaction(() => insertRow(ctx, table, data));
  const row = { ...data } as Record<string, SqlParam> & Partial<SyncedRecord>;
  if (sync) {
    const moment = now();
    row.uuid ??= uuidInAct(ctx.db, table) ?? rowUuid();
    row.created_at ??= moment;
    row.updated_at ??= moment;
    row.sync_status ??= 'pending';
    row.server_version ??= 0;
    row.device_id ??= ctx.deviceId;
    row.branch_id ??= ctx.branchId;
    if (ctx.user && keepsAuthors(ctx.db, table)) {
      row.created_by_user_id ??= ctx.user.id;
      row.updated_by_user_id ??= ctx.user.id;
    }
  }
  if (syncParent(table)?.merges) row.uuid ??= uuidInAct(ctx.db, table) ?? rowUuid();
  if (sync && KEEPS_SET_COST.has(table) && row.cost_price !== undefined) {
    Object.assign(row, { set_cost: row.cost_price, cost_set_at: SINCE_EVER });
  }
  const columns = Object.keys(row);
  const id = ctx.db
    .prepare(`INSERT INTO ${table} (${columns.join(', ')}) VALUES (${columns.map(() => '?').join(', ')})`)
    .run(...Object.values(row)).lastInsertRowid;
  if (sync) queueWritten(ctx, table, id);
  return id;
}

/**
 * Updates a row and returns the number of changed rows. With `sync` and no data it only marks the row as changed.
 * Figures that follow from documents are not queued: the documents are, and other devices add them up themselves.
 */
export function updateRow<T extends TableName>(
  ctx: ServiceContext,
  table: T,
  id: number,
  data: RowData<T>,
  sync = true,
): number {
  if (sync && !ctx.db.inTransaction()) return ctx.db.transaction(() => updateRow(ctx, table, id, data));
  const row = { ...data } as Record<string, SqlParam> & Partial<SyncedRecord>;
  sync &&= !followsFromDocuments(table, Object.keys(data));
  if (sync) {
    row.updated_at = now();
    row.sync_status = 'pending';
    if (ctx.user && keepsAuthors(ctx.db, table)) row.updated_by_user_id = ctx.user.id;
  }
  const times = ['updated_at', 'ordered_at', ...(SYNCED_COLUMNS[table]?.latest ?? []).map(({ at }) => at)];
  const assignments = Object.keys(row).map((column) => {
    // Emptied, it forgets the state but not the time: the next move is later, though this clock may be behind.
    if (column === 'state_since')
      return `state_since = COALESCE(?, substr(state_since, 1, instr(state_since || ' ', ' ') - 1))`;
    return `${column} = ${times.includes(column) ? changeTimeSql(column) : '?'}`;
  });
  const values = Object.values(row);
  if (sync && KEEPS_SET_COST.has(table) && row.cost_price !== undefined) {
    assignments.push(
      'set_cost = iif(cost_price = ?, set_cost, ?)',
      'cost_set_at = iif(cost_price = ?, cost_set_at, ?)',
    );
    const setAt = changeTime(lastCostChange(ctx.db, table, id));
    values.push(row.cost_price, row.cost_price, row.cost_price, setAt);
  }
  const details_at = detailsChangedBy(ctx.db, table, id, row);
  if (details_at) {
    assignments.push('details_at = ?');
    values.push(details_at);
  }
  const ordered = SYNCED_COLUMNS[table]?.ordered?.split(' ').filter((column) => column in data) ?? [];
  if (ordered.length > 0 && !('ordered_at' in data)) {
    assignments.push(
      `ordered_at = iif(${ordered.map((column) => `${column} IS ?`).join(' AND ')}, ordered_at, ${changeTimeSql('ordered_at')})`,
    );
    values.push(...ordered.map((column) => row[column]), now());
  }
  if (assignments.length === 0) return 0;
  const { changes } = ctx.db
    .prepare(`UPDATE ${table} SET ${assignments.join(', ')} WHERE id = ?`)
    .run(...values, id);
  if (sync && changes > 0) queueWritten(ctx, table, id);
  return changes;
}

/**
 * Runs `write`, which replaces the lines that a record has in a table. They travel inside the record, so it is queued if
 * they have changed, with the time of that.
 */
export function replaceLines(
  ctx: ServiceContext,
  lines: TableName,
  recordId: number,
  write: () => void,
): void {
  const { key } = syncParent(lines)!;
  const read = ctx.db.prepare(`SELECT * FROM ${lines} WHERE ${key} = ? ORDER BY rowid`);
  const contents = () => JSON.stringify(read.all(recordId).map(({ id: _, ...line }) => line));
  const before = contents();
  write();
  if (contents() !== before) noteChangedLines(ctx, lines, recordId);
}

/** `changed` names those that have a time of their own (`SyncChild.each`). */
export function noteChangedLines(
  ctx: ServiceContext,
  lines: TableName,
  recordId: number,
  changed: readonly string[] = [],
): void {
  const parent = syncParent(lines)!.parent as 'products';
  const record = ctx.db.prepare(`SELECT details_at FROM ${parent} WHERE id = ?`).get(recordId);
  const names = [lines, ...changed.map((line) => fieldName(lines, line))];
  if (record) updateRow(ctx, parent, recordId, { details_at: changedNow(parent, record, names) });
}

/** For a row written with plain SQL: gives it a uuid if it has none, and queues it in the outbox. */
export function markForSync(ctx: ServiceContext, table: TableName, id: number): void {
  const row = ctx.db.prepare(`SELECT * FROM ${table} WHERE id = ?`).get(id);
  if (!row) return;
  if (!row.uuid) {
    const identity = freeUuid(ctx.db, table, naturalUuid(table, row));
    ctx.db
      .prepare(`UPDATE ${table} SET uuid = ?, created_at = COALESCE(NULLIF(created_at, ''), ?) WHERE id = ?`)
      .run(identity, now(), id);
  }
  updateRow(ctx, table, id, {});
}

/** Whether the table has the columns that record who created and updated a row. */
function keepsAuthors(db: NodeSqliteDriver, table: string): boolean {
  return db.remember(
    `keepsAuthors ${table}`,
    () =>
      db.prepare(`SELECT 1 FROM pragma_table_info(?) WHERE name = 'updated_by_user_id'`).get(table) !==
      undefined,
  );
}

type Target = { table: string; id: number };
/** The ids of the written rows, by table. */
type PendingQueue = { txn: number; targets: Map<string, Set<number>> };

const pendingQueues = new WeakMap<NodeSqliteDriver, PendingQueue>();

function queueWritten(ctx: ServiceContext, table: string, id: number): void {
  const target = targetOf(ctx.db, table, id);
  if (!target || !entityShared(ctx.db, target.table)) return;
  const txn = ctx.db.transactionId();
  const waiting = pendingQueues.get(ctx.db);
  if (waiting?.txn === txn) {
    kept(waiting.targets, target.table, () => new Set()).add(target.id);
    return;
  }
  const targets = new Map([[target.table, new Set([target.id])]]);
  pendingQueues.set(ctx.db, { txn, targets });
  ctx.db.beforeCommit(() => {
    pendingQueues.delete(ctx.db);
    // A sale is void elsewhere before the work that its void opens again: what is named goes before what names it.
    const order = (table: string) => syncEntity(table)!.order;
    for (const [table, ids] of [...targets].sort(([a], [b]) => order(a) - order(b)))
      for (const id of ids) enqueueOrMarkDirty(ctx, table, id);
  });
}

/** A child row syncs inside its parent's record, so the parent is queued. */
function targetOf(db: NodeSqliteDriver, table: string, id: number): Target | null {
  if (SYNC_TABLES.has(table)) return { table, id };
  const owner = syncParent(table);
  if (!owner) return null;
  const parentId = db
    .prepare<{ parent: number | null }>(`SELECT ${owner.key} AS parent FROM ${table} WHERE id = ?`)
    .get(id)?.parent;
  return parentId ? { table: owner.parent, id: parentId } : null;
}

/** A failure to queue must not fail the sale: the row is marked dirty, and the sync engine retries. */
function enqueueOrMarkDirty(ctx: ServiceContext, table: string, rowId: number): void {
  try {
    enqueueRow(ctx, table, rowId);
  } catch (error) {
    markDirty(ctx, table, rowId, error instanceof Error ? error.message : String(error));
    signalSyncQueued(ctx);
  }
}

const dirtyKey = (table: string, rowId: number) => `dirty_sync:${table}:${rowId}`;

/** Notes that a row is not in the outbox yet, and why. The sync engine queues it at its next pass. */
function markDirty(ctx: ServiceContext, table: string, rowId: number, error: string): void {
  const note = JSON.stringify({ entity: table, rowId, error, since: now() });
  ctx.db
    .prepare('INSERT OR REPLACE INTO sync_state (key, value) VALUES (?, ?)')
    .run(dirtyKey(table, rowId), note);
}
