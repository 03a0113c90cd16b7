import { msg } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import type { NodeSqliteDriver } from '../../db/driver.ts';
import { JOURNAL_REFERENCES } from '../../db/references.ts';
import { AppError } from '../../errors.ts';
import { clearableRows, GROUP_BY_KEY, GROUP_OF_TABLE, KEEP_ROWS, type ResetGroupKey } from './groups.ts';
import { IS_UNSENT, isKept, keepMadeSince } from './madeSince.ts';

/** Table and column names here come from the schema and the list of groups, never from input. */

/** A foreign key. A row on a hard edge cannot outlive its parent; one on a soft edge stays and loses the link. */
export type ResetEdge = { child: string; column: string; parent: string; to: string; hard: boolean };

type JoiningGroup = { group: ResetGroupKey; because: string };

const MAX_PASSES = 50;
const LISTS = ['zvl_reset_marked', 'zvl_reset_kept'] as const;

/** Synced tables declare no foreign key on a person, yet a staff profile means nothing without its user. */
const UNDECLARED_EDGES: readonly ResetEdge[] = [
  { child: 'worker_profiles', column: 'user_id', parent: 'users', to: 'id', hard: true },
  { child: 'waiter_profiles', column: 'user_id', parent: 'users', to: 'id', hard: true },
];

/** The documents that journal entries name, also those that the entries don't travel with. */
const POSTING_DOCUMENTS: ReadonlyMap<string, string> = new Map<string, string>([
  ...JOURNAL_REFERENCES,
  ['layby', 'held_sales'],
  ['repair_job_part', 'repair_job_parts'],
]);

/** Work on which deposits are taken. What it posts to them belongs to the payments, not to the work. */
const DEPOSIT_WORK: ReadonlySet<string> = new Set(['atelier_order', 'laundry_ticket', 'repair_job']);
const ON_DEPOSITS = `id IN (SELECT entry_id FROM journal_lines WHERE posted_as = '2200')`;

/** In the order of the schema, which decides which group is reported first when several must join. */
function edgesOf(db: NodeSqliteDriver): ResetEdge[] {
  const declared = db
    .prepare<Omit<ResetEdge, 'hard'> & { hard: number }>(
      `SELECT t.name AS child, k."from" AS "column", k."table" AS parent, COALESCE(k."to", 'id') AS "to",
         k.on_delete = 'CASCADE' OR ((c."notnull" OR c.pk) AND k.on_delete <> 'SET NULL') AS hard
       FROM sqlite_schema t JOIN pragma_foreign_key_list(t.name) k JOIN pragma_table_info(t.name) c ON c.name = k."from"
       WHERE t.type = 'table' ORDER BY t.rowid, k.id, k.seq`,
    )
    .all();
  return [...declared.map((edge) => ({ ...edge, hard: edge.hard === 1 })), ...UNDECLARED_EDGES];
}

/**
 * The rows that a reset deletes: those of the requested groups, and every row that cannot outlive them. A table that
 * goes whole needs no marks; single rows are listed in a temporary table.
 */
export class Marks {
  readonly edges: readonly ResetEdge[];
  readonly groups: Set<ResetGroupKey> = new Set();
  /** The groups that had to join the requested ones, in the order in which they joined. */
  readonly added: JoiningGroup[] = [];
  /** What was made here after this time stays, in whichever table. */
  readonly since: string | null;
  #db: NodeSqliteDriver;

  constructor(
    ctx: Pick<ServiceContext, 'db' | 'deviceId'>,
    requested: readonly ResetGroupKey[],
    since: string | null = null,
  ) {
    const { db } = ctx;
    this.#db = db;
    this.edges = edgesOf(db);
    this.since = since;
    for (const list of LISTS)
      db.exec(
        `DROP TABLE IF EXISTS temp.${list};
         CREATE TEMP TABLE ${list} (tbl TEXT NOT NULL, rid INTEGER NOT NULL, PRIMARY KEY (tbl, rid))`,
      );
    if (since) keepMadeSince(ctx, this.edges, since);
    for (const group of requested) this.#markGroup(group);
    for (let joining = this.#markDependents(); joining; joining = this.#markDependents()) {
      this.added.push(joining);
      this.#markGroup(joining.group);
    }
    if (this.groups.has('sales')) this.#markPaidWork();
    if (!this.groups.has('finance')) this.#markPostings();
    this.#markFittings();
    if (this.since) this.#keepPostings();
  }

  isWhole(table: string): boolean {
    return !this.since && this.#isCleared(table);
  }

  #isCleared(table: string): boolean {
    const group = GROUP_OF_TABLE.get(table);
    return group !== undefined && this.groups.has(group) && !KEEP_ROWS.has(table);
  }

  /** The FROM clause of a table's marked rows. */
  rows(table: string): string {
    return this.isWhole(table) ? table : `${table} WHERE ${isListed(table)}`;
  }

  /** The condition for the unmarked child rows that point at a marked parent. Null when there can be none. */
  pointingRows({ child, column, parent, to }: ResetEdge): string | null {
    if (this.isWhole(child) || !this.#db.prepare(`SELECT 1 FROM ${this.rows(parent)}`).get()) return null;
    return `"${column}" IN (SELECT "${to}" FROM ${this.rows(parent)}) AND NOT ${isListed(child)}`;
  }

  /** Every table that may have marked rows, by name. */
  tables(): string[] {
    const listed = this.#db.prepare<{ tbl: string }>('SELECT DISTINCT tbl FROM temp.zvl_reset_marked').all();
    const whole = [...GROUP_OF_TABLE.keys()].filter((table) => this.isWhole(table));
    return [...new Set([...whole, ...listed.map(({ tbl }) => tbl)])].sort();
  }

  discard(): void {
    for (const list of LISTS) this.#db.exec(`DROP TABLE temp.${list}`);
  }

  #markGroup(group: ResetGroupKey): void {
    this.groups.add(group);
    for (const table of GROUP_BY_KEY.get(group)?.tables ?? []) {
      if (!this.isWhole(table)) this.#mark(table, clearableRows(table));
    }
  }

  /** Without its sale a paid appointment would be charged again, and an order would count payments that are gone. */
  #markPaidWork(): void {
    this.#mark('appointments', 'appointments WHERE sale_id IS NOT NULL');
    this.#mark('atelier_payments', 'atelier_payments');
  }

  /** What the marked documents have posted, or their money would stay in the accounts for ever. */
  #markPostings(): void {
    for (const [type, table] of POSTING_DOCUMENTS) {
      // A document that is gone already, like a lay-by that was collected, has left its entries.
      const isChosen = this.groups.has(GROUP_OF_TABLE.get(table)!);
      const cleared = this.#isCleared(table)
        ? 'TRUE'
        : `reference_id IN (SELECT id FROM ${this.rows(table)} ${isChosen ? `UNION SELECT id FROM ${clearableRows(table)}` : ''})`;
      const condition = DEPOSIT_WORK.has(type)
        ? `iif(${ON_DEPOSITS}, ${this.groups.has('sales')}, ${cleared})`
        : cleared;
      this.#mark('journal_entries', `journal_entries WHERE reference_type = '${type}' AND ${condition}`);
    }
    const entries = `SELECT rid FROM temp.zvl_reset_marked WHERE tbl = 'journal_entries'`;
    this.#mark('journal_lines', `journal_lines WHERE entry_id IN (${entries})`);
  }

  /**
   * What stays keeps what it has posted. The accounts begin anew with what isn't cleared, as far as that was known where the reset was
   * made.
   */
  #keepPostings(): void {
    const named = [...POSTING_DOCUMENTS].map(([type, table]) => {
      const isOpened = this.groups.has('finance') && !this.groups.has(GROUP_OF_TABLE.get(table)!);
      const stays = isOpened ? IS_UNSENT : `reference_id IN (SELECT id FROM ${table} WHERE ${isKept(table)})`;
      return `(reference_type = '${type}' AND ${stays})`;
    });
    const kept = `INSERT OR IGNORE INTO temp.zvl_reset_kept SELECT tbl, rid FROM temp.zvl_reset_marked WHERE`;
    this.#db.exec(
      `${kept} tbl = 'journal_entries' AND rid IN (SELECT id FROM journal_entries WHERE ${named.join(' OR ')});
       ${kept} tbl = 'journal_lines'
         AND rid IN (SELECT id FROM journal_lines WHERE entry_id IN (SELECT id FROM journal_entries WHERE ${isKept('journal_entries')}));
       DELETE FROM temp.zvl_reset_marked WHERE (tbl, rid) IN (SELECT tbl, rid FROM temp.zvl_reset_kept)
         AND tbl IN ('journal_entries', 'journal_lines')`,
    );
  }

  /** The appointment for a fitting means nothing without its order. */
  #markFittings(): void {
    const orders = `SELECT id FROM ${this.rows('atelier_orders')}`;
    this.#mark(
      'appointments',
      `appointments WHERE reference_type = 'atelier_order' AND reference_id IN (${orders})`,
    );
  }

  /** Leaves out what was made since. */
  #mark(table: string, rows: string): void {
    this.#db.exec(
      `INSERT OR IGNORE INTO temp.zvl_reset_marked SELECT '${table}', rowid FROM ${rows}
       EXCEPT SELECT tbl, rid FROM temp.zvl_reset_kept WHERE tbl = '${table}'`,
    );
  }

  /** For rows that can't outlive a marked one. Returns how many of them are new. */
  #markDependent(table: string, rows: string): number {
    return this.#db
      .prepare(`INSERT OR IGNORE INTO temp.zvl_reset_marked SELECT ?, rowid FROM ${rows}`)
      .run(table).changes;
  }

  /** Follows the hard edges until nothing new is marked, or until it meets rows of a group that is not chosen. */
  #markDependents(): JoiningGroup | null {
    for (let pass = 0; pass < MAX_PASSES; pass++) {
      let newlyMarked = 0;
      for (const edge of this.edges) {
        const condition = edge.hard && this.pointingRows(edge);
        if (!condition) continue;
        const pointing = `${edge.child} WHERE ${condition}`;
        const group = GROUP_OF_TABLE.get(edge.child);
        if (!group || this.groups.has(group)) newlyMarked += this.#markDependent(edge.child, pointing);
        else if (this.#db.prepare(`SELECT 1 FROM ${pointing}`).get()) {
          return { group, because: GROUP_OF_TABLE.get(edge.parent) ?? edge.parent };
        }
      }
      if (newlyMarked === 0) return null;
    }
    throw new AppError('reset_failed', msg('errors.data_reset.links_unresolved'));
  }
}

function isListed(table: string): string {
  return `rowid IN (SELECT rid FROM temp.zvl_reset_marked WHERE tbl = '${table}')`;
}
