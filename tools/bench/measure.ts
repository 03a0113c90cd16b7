import { deepStrictEqual, ok, strictEqual } from 'node:assert';
import { DatabaseSync } from 'node:sqlite';
import { setImmediate } from 'node:timers/promises';

import type { NodeSqliteDriver } from '../../main/db/driver.ts';
import { tableNames } from '../../main/testing/addRow.ts';
import type { Shop } from '../../main/testing/shop.ts';
import type { PageResult } from '../../shared/paging.ts';
import type { BenchRow } from './bench.ts';

/** Milliseconds for which anything may hold the main thread. */
export const LONGEST_STALL = 50;

export function median(values: readonly number[]): number {
  return values.toSorted((a, b) => a - b)[values.length >> 1] ?? Number.NaN;
}

/** The median milliseconds of `runs` runs. `before` prepares each and is not timed. */
export function medianTime(runs: number, run: (i: number) => void, before?: () => void): number {
  return median(
    Array.from({ length: runs }, (_, i) => {
      before?.();
      const start = performance.now();
      run(i);
      return performance.now() - start;
    }),
  );
}

export type TimedRead<Answer> = {
  name: string;
  /** Milliseconds until the answer is there. */
  limit?: number;
  /** For a read in the worker: milliseconds for which it may keep the main thread busy. */
  mainThreadLimit?: number;
  read: () => Answer | Promise<Answer>;
  /** Throws when the answer is wrong. Compare it with plain SQL, not with the code that is timed. */
  check: (answer: Answer) => void;
};

const READ_RUNS = 9;

/** Times a read as a busy shop meets it: every run follows a write, so no cached count or sum helps. */
export async function timeRead<Answer>(
  shop: Shop,
  { name, limit, mainThreadLimit, read, check }: TimedRead<Answer>,
): Promise<BenchRow[]> {
  const waits: number[] = [];
  const busy: number[] = [];
  for (let run = 1; run <= READ_RUNS; run++) {
    await setImmediate();
    writeToLargeTables(shop.db);
    const loop = performance.eventLoopUtilization();
    const began = performance.now();
    const answer = await read();
    waits.push(performance.now() - began);
    busy.push(performance.eventLoopUtilization(loop).active);
    if (run === READ_RUNS) checkAnswer(name, () => check(answer));
  }
  const rows: BenchRow[] = [{ name, value: median(waits), unit: 'ms', limit }];
  if (mainThreadLimit === undefined) return rows;
  return [...rows, { name: `${name}, main thread`, value: median(busy), unit: 'ms', limit: mainThreadLimit }];
}

function checkAnswer(name: string, check: () => void): void {
  try {
    check();
  } catch (cause) {
    throw new Error(`Wrong answer: ${name}`, { cause });
  }
}

const largeTableWrites = new WeakMap<NodeSqliteDriver, string[]>();

/** Commits a write to every table of over a thousand rows, without changing what any read answers. */
function writeToLargeTables(db: NodeSqliteDriver): void {
  const writes = largeTableWrites.get(db) ?? tableNames(db).flatMap((table) => rewriteOneRow(db, table));
  largeTableWrites.set(db, writes);
  db.transaction(() => {
    for (const sql of writes) db.prepare(sql).run();
    // SQLite skips a page that stays the same; this one makes the commit real for other connections too.
    db.prepare(`INSERT OR REPLACE INTO sync_state (key, value) VALUES ('bench', random())`).run();
  });
}

function rewriteOneRow(db: NodeSqliteDriver, table: string): string[] {
  if (!db.prepare(`SELECT 1 FROM ${table} LIMIT 1 OFFSET 1000`).get()) return [];
  const { name } = db
    .prepare<{ name: string }>('SELECT name FROM pragma_table_info(?) WHERE pk = 0 ORDER BY cid DESC')
    .get(table) ?? { name: 'rowid' };
  return [`UPDATE ${table} SET "${name}" = "${name}" WHERE rowid = (SELECT MAX(rowid) FROM ${table})`];
}

/**
 * Checks a page against plain SQL that selects one column for the whole list, in the list's order. Name the sorted
 * column rather than the id where equal values may come in any order.
 */
export function checkPage<Row>(shop: Shop, page: PageResult<Row>, column: keyof Row, sql: string): void {
  const { total } = shop.db.prepare<{ total: number }>(`SELECT COUNT(*) AS total FROM (${sql})`).get()!;
  const wanted = shop.db
    .prepare(`${sql} LIMIT ? OFFSET ?`)
    .all(page.pageSize, (page.page - 1) * page.pageSize);
  ok(wanted.length > 0, 'An empty page measures nothing');
  strictEqual(page.total, total);
  deepStrictEqual(
    page.rows.map((row) => row[column]),
    wanted.map((row) => Object.values(row)[0]),
  );
}

/** A connection without our driver, set up like the shop's own, to run a floor on. */
export function openFloorConnection({ db }: Shop): DatabaseSync {
  const connection = new DatabaseSync(db.path);
  for (const pragma of ['synchronous', 'temp_store', 'foreign_keys', 'cache_size', 'mmap_size']) {
    const [value] = Object.values(db.prepare(`PRAGMA ${pragma}`).get()!);
    connection.exec(`PRAGMA ${pragma} = ${value}`);
  }
  return connection;
}

export type FloorComparison = {
  name: string;
  /** How many times its floor the job may take. */
  limit: number;
  rounds: number;
  ours: (round: number) => unknown;
  /** The least SQL that the job needs, written by hand: for a write also its audit, outbox and numbering rows. */
  floor: (round: number) => unknown;
  /** Prepares a round of `ours` and is not timed. */
  before?: (round: number) => unknown;
};

/**
 * Runs a job and its floor in turns, so that both meet the same load, and compares the medians. Make a round of a
 * small job a batch of them: each turn starts with a page cache that the other connection's writes have emptied.
 */
export async function compareWithFloor(job: FloorComparison): Promise<BenchRow[]> {
  const times = { ours: [] as number[], floor: [] as number[] };
  for (let round = 0; round < job.rounds; round++) {
    await job.before?.(round);
    for (const side of ['ours', 'floor'] as const) {
      const began = performance.now();
      await job[side](round);
      times[side].push(performance.now() - began);
    }
  }
  const [ours, floor] = [median(times.ours), median(times.floor)];
  return [
    { name: job.name, value: ours, unit: 'ms' },
    { name: `${job.name}, against its floor`, value: ours / floor, unit: 'times', limit: job.limit },
  ];
}
