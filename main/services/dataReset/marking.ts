import { msg } from '../../../shared/i18n/descriptor.ts';
import type { NodeSqliteDriver } from '../../db/driver.ts';
import { AppError } from '../../errors.ts';
import { clearableRows, GROUP_BY_KEY, GROUP_OF_TABLE, KEEP_ROWS, type ResetGroupKey } from './groups.ts';

/**
 * Everything that a reset deletes is first marked in a temporary table. Table and column names here come from the
 * schema and the list of groups, never from input.
 */

/** A foreign key. A row on a hard edge cannot outlive its parent; one on a soft edge stays and loses the link. */
export type ResetEdge = { child: string; column: string; parent: string; to: string; hard: boolean };

type JoiningGroup = { group: ResetGroupKey; because: string };

const MAX_PASSES = 50;

/** Synced tables declare no foreign key on a person, yet a staff profile means nothing without its user. */
const UNDECLARED_EDGES: readonly ResetEdge[] = [
  { child: 'worker_profiles', column: 'user_id', parent: 'users', to: 'id', hard: true },
  { child: 'waiter_profiles', column: 'user_id', parent: 'users', to: 'id', hard: true },
];

/** In the order of the schema, which decides which group is reported first when several must join. */
export function edgesOf(db: NodeSqliteDriver): ResetEdge[] {
  const declared = db
    .prepare<Omit<ResetEdge, 'hard'> & { hard: number }>(
      `SELECT t.name AS child, k."from" AS "column", k."table" AS parent, COALESCE(k."to", 'id') AS "to",
         k.on_delete = 'CASCADE' OR (c."notnull" AND k.on_delete <> 'SET NULL') AS hard
       FROM sqlite_schema t JOIN pragma_foreign_key_list(t.name) k JOIN pragma_table_info(t.name) c ON c.name = k."from"
       WHERE t.type = 'table' ORDER BY t.rowid, k.id, k.seq`,
    )
    .all();
  return [...declared.map((edge) => ({ ...edge, hard: edge.hard === 1 })), ...UNDECLARED_EDGES];
}

/** The condition for the marked rows of a table. */
export function isMarked(table: string): string {
  return `rowid IN (SELECT rid FROM temp.zvl_reset_marked WHERE tbl = '${table}')`;
}

/** The condition for the child rows that point at a marked parent and are not marked themselves. */
export function pointsAtMarked({ child, column, parent, to }: ResetEdge): string {
  return `"${column}" IN (SELECT "${to}" FROM ${parent} WHERE ${isMarked(parent)}) AND NOT ${isMarked(child)}`;
}

export function clearMarks(db: NodeSqliteDriver): void {
  db.exec(`CREATE TEMP TABLE IF NOT EXISTS zvl_reset_marked (
      tbl TEXT NOT NULL, rid INTEGER NOT NULL, PRIMARY KEY (tbl, rid)
    ) WITHOUT ROWID;
    DELETE FROM temp.zvl_reset_marked`);
}

/** Marks the requested groups and every row that cannot outlive them. Returns the groups that had to join. */
export function markRows(
  db: NodeSqliteDriver,
  requested: readonly ResetGroupKey[],
  edges: readonly ResetEdge[],
): JoiningGroup[] {
  clearMarks(db);
  const chosen = new Set<ResetGroupKey>();
  const added: JoiningGroup[] = [];
  for (const group of requested) markGroup(db, group, chosen);
  for (
    let joining = markDependents(db, chosen, edges);
    joining;
    joining = markDependents(db, chosen, edges)
  ) {
    added.push(joining);
    markGroup(db, joining.group, chosen);
  }
  return added;
}

function markGroup(db: NodeSqliteDriver, group: ResetGroupKey, chosen: Set<ResetGroupKey>): void {
  chosen.add(group);
  for (const table of GROUP_BY_KEY.get(group)?.tables ?? []) mark(db, table, clearableRows(table));
}

function mark(db: NodeSqliteDriver, table: string, rows: string): number {
  return db.prepare(`INSERT OR IGNORE INTO temp.zvl_reset_marked SELECT ?, rowid FROM ${rows}`).run(table)
    .changes;
}

/** Follows the hard edges until nothing new is marked, or until it meets rows of a group that is not chosen. */
function markDependents(
  db: NodeSqliteDriver,
  chosen: ReadonlySet<ResetGroupKey>,
  edges: readonly ResetEdge[],
): JoiningGroup | null {
  for (let pass = 0; pass < MAX_PASSES; pass++) {
    let newlyMarked = 0;
    for (const edge of edges) {
      if (!edge.hard) continue;
      const group = GROUP_OF_TABLE.get(edge.child);
      const pointing = `${edge.child} WHERE ${pointsAtMarked(edge)}`;
      if (group && !chosen.has(group)) {
        const because = GROUP_OF_TABLE.get(edge.parent) ?? edge.parent;
        if (db.prepare(`SELECT 1 FROM ${pointing}`).get()) return { group, because };
      } else if (!isClearedWhole(edge.child, chosen)) {
        newlyMarked += mark(db, edge.child, pointing);
      }
    }
    if (newlyMarked === 0) return null;
  }
  throw new AppError('reset_failed', msg('errors.data_reset.links_unresolved'));
}

/** Such a table has no unmarked row, so there is no need to search it. */
export function isClearedWhole(table: string, chosen: ReadonlySet<ResetGroupKey>): boolean {
  const group = GROUP_OF_TABLE.get(table);
  return group !== undefined && chosen.has(group) && !KEEP_ROWS.has(table);
}
