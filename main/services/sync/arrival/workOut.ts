import type { ServiceContext } from '../../../context.ts';
import type { NodeSqliteDriver } from '../../../db/driver.ts';
import { enqueueRow } from '../../../db/outbox.ts';
import { SOLD_TABLES, SYNCED_COLUMNS } from '../../../db/syncedColumns.ts';
import type { TableName } from '../../../db/tables.ts';
import { WORK_TO_SETTLE } from '../../../db/workToSettle.ts';
import { setOffCredit } from '../../customers/balance.ts';
import { addUpMovedTwice } from '../../inventory/movedTwice.ts';
import { noteStock } from '../arrivedStock.ts';
import { noteToSettle } from '../recordsToSettle.ts';
import { AFTER_ALL, AFTER_MERGE, AFTER_STATE, AFTER_SUMS } from './adjustments.ts';
import { deleteArrived } from './shapes.ts';

type Ids = Map<string, Set<number>>;
type RemovedLine = { table: string; key: string; id: number; recordId: number; recordUuid: string };

/** What is done once for all changes that one transaction applies, just before it commits. */
export type Arrivals = {
  /** The records that were written, by table. */
  written: Ids;
  /** Those of them that another computer has taken to a further state than they had here. */
  advanced: Ids;
  /** Records that differ from every copy that was sent, because both sides had something to add. */
  merged: Ids;
  /** The records that arrived documents counted for before: a payment may now be spread over other sales. */
  former: Ids;
  /** Lines that left their record. By the end, one may have moved to another record, or a later copy has brought it back. */
  removed: RemovedLine[];
};

const open = new WeakMap<NodeSqliteDriver, { txn: number; arrivals: Arrivals }>();

/** `changed` gets the tables whose sums change. */
export function arrivalsOf(ctx: ServiceContext, changed: Set<string>): Arrivals {
  const { db } = ctx;
  const txn = db.transactionId();
  const running = open.get(db);
  if (running?.txn === txn) return running.arrivals;
  const arrivals: Arrivals = {
    written: new Map(),
    advanced: new Map(),
    merged: new Map(),
    former: new Map(),
    removed: [],
  };
  open.set(db, { txn, arrivals });
  db.beforeCommit(() => {
    for (const { table, key, id, recordId, recordUuid } of arrivals.removed)
      deleteArrived(
        db,
        table,
        `id = ? AND ${key} = ? AND uuid IN (SELECT line_uuid FROM removed_lines WHERE record_uuid = ?)`,
        ...[id, recordId, recordUuid],
      );
    for (const [table, ids] of arrivals.written) AFTER_ALL[table as TableName]?.(ctx, ids);
    for (const [table, ids] of arrivals.advanced) AFTER_STATE[table as TableName]?.(ctx, ids);
    addUpMovedTwice(db, arrivals.written, changed);
    for (const [table, ids] of arrivals.former)
      for (const id of ids) addId(arrivals.written, table as TableName, id);
    workOutSums(db, arrivals.written, changed);
    noteSoldWork(db, arrivals.written);
    noteToSettle(db, arrivals.written);
    noteStock(db, arrivals.written);
    for (const [table, ids] of arrivals.written) AFTER_SUMS[table as TableName]?.(ctx, ids);
    for (const [table, ids] of arrivals.merged) {
      // A copy that arrived after the merge may have replaced it.
      const waits = db.prepare(`SELECT 1 FROM ${table} WHERE id = ? AND sync_status = 'pending'`);
      for (const id of ids) {
        if (!waits.get(id)) continue;
        AFTER_MERGE[table as TableName]?.(ctx, id);
        enqueueRow(ctx, table, id);
      }
    }
  });
  return arrivals;
}

export function addId(ids: Ids, table: TableName, id: number): void {
  if (!ids.has(table)) ids.set(table, new Set());
  ids.get(table)!.add(id);
}

type Step = { table: TableName; sources: readonly (readonly [table: string, sql: string])[]; update: string };

const IDS = '(SELECT value FROM json_each(?))';

/** A table comes after those that it links to, so the last ones are worked out first: a sale before its customer. */
const STEPS: readonly Step[] = Object.entries(SYNCED_COLUMNS)
  .flatMap(([table, { sums, totals, from = {}, only = 'TRUE' }]): Step[] => {
    if (!sums && !totals) return [];
    const all = { ...totals, ...sums };
    const columns = Object.keys(all);
    const figures = Object.entries(all).map(([column, sql]) => `${sql} AS ${column}`);
    const update = `UPDATE ${table} SET ${columns.map((column) => `${column} = sums.${column}`).join(', ')}
      FROM (SELECT id, ${figures.join(', ')} FROM ${table} AS own WHERE id IN ${IDS} AND ${only}) AS sums
      WHERE ${table}.id = sums.id
        AND (${columns.map((column) => `${table}.${column} IS NOT sums.${column}`).join(' OR ')})`;
    return [
      {
        table: table as TableName,
        update,
        sources: Object.entries(from).map(([source, sql]) => [source, sql.replace('ids', IDS)]),
      },
    ];
  })
  .reverse();

/** Notes whose sums a document counts for, before another copy of it is written. */
export function noteFormerSums(
  db: NodeSqliteDriver,
  { former }: Arrivals,
  document: string,
  id: number,
): void {
  for (const { table, sources } of STEPS)
    for (const [source, sql] of sources)
      if (source === document) for (const owner of ownersOf(db, sql, [id])) addId(former, table, owner);
}

function ownersOf(db: NodeSqliteDriver, sql: string, documents: Iterable<number>): number[] {
  return db
    .prepare(sql)
    .all(JSON.stringify([...documents]))
    .map((row) => Number(Object.values(row)[0]));
}

/**
 * Works out what follows from documents, for the records that arrived and those that their documents belong to, which
 * join the arrived ones.
 */
export function workOutSums(db: NodeSqliteDriver, arrived: Ids, changed: Set<string>): void {
  for (const { table, sources, update } of STEPS) {
    const ids = new Set(arrived.get(table));
    for (const [source, sql] of sources) {
      const documents = arrived.get(source);
      for (const id of documents ? ownersOf(db, sql, documents) : []) ids.add(id);
    }
    if (ids.size === 0) continue;
    arrived.set(table, ids);
    if (db.prepare(update).run(JSON.stringify([...ids])).changes > 0) changed.add(table);
    if (table === 'customers' && setOffCredit(db, ids)) changed.add('sales');
  }
}

/**
 * The work that arrived or was worked out, what the sales and returns whose journal entries arrived have sold, and the work
 * whose deposits other entries took off the books.
 */
const NOTE_WORK = `INSERT OR IGNORE INTO sync_state (key)
  ${SOLD_TABLES.map((table) => `SELECT '${WORK_TO_SETTLE}' || uuid FROM ${table} WHERE id IN (SELECT value FROM json_each(?1, '$.${table}'))`).join('\n  UNION ALL ')}
  UNION ALL SELECT '${WORK_TO_SETTLE}' || i.source_uuid FROM json_each(?1, '$.journal_entries') CROSS JOIN journal_entries e ON e.id = value
    LEFT JOIN sale_returns r ON e.reference_type = 'sale_return' AND r.id = e.reference_id
    CROSS JOIN sale_items i ON i.sale_id = iif(e.reference_type = 'sale', e.reference_id, r.sale_id)
  WHERE i.source_uuid IS NOT NULL
  UNION ALL SELECT '${WORK_TO_SETTLE}' || l.source_uuid FROM json_each(?1, '$.journal_entries') CROSS JOIN journal_entries e ON e.id = value
    CROSS JOIN deposit_receipt_lines l ON (l.source_kind = e.reference_type AND l.source_id = e.reference_id)
      OR (e.reference_type = 'deposit_receipt_reversal' AND l.receipt_id = e.reference_id)
  WHERE l.source_uuid IS NOT NULL`;

/**
 * What two computers did to the same work is settled when nothing more is on its way (`soldWork.ts`), since its sales,
 * returns and deposits may arrive in several transactions.
 */
function noteSoldWork(db: NodeSqliteDriver, arrived: Ids): void {
  const ids = [...SOLD_TABLES, 'journal_entries'].map((table) => [table, [...(arrived.get(table) ?? [])]]);
  db.prepare(NOTE_WORK).run(JSON.stringify(Object.fromEntries(ids)));
}
