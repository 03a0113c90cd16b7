/*
 * Compares the migration runner, on new database files, with a replay of the SQL it ran and with
 * creating the finished schema directly. One pass in memory through a Recorder supplies both lists
 * of statements, so it must come before the timed runs.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { DatabaseSync } from 'node:sqlite';

import { openDatabase } from '../../main/db/driver.ts';
import { runMigrations } from '../../main/db/migrate.ts';
import { MIGRATIONS } from '../../main/db/migrations/index.ts';
import type { BenchRow } from './bench.ts';
import { median } from './measure.ts';
import { Recorder, type Step } from './recorder.ts';

const RUNS = 7;

/**
 * Creating a database. The limit is on what the migration runner adds to the migrations' own SQL, so here alone the
 * comparison is a replay. The last row shows what it costs to reach the schema step by step rather than at once.
 */
export async function benchMigrations(): Promise<BenchRow[]> {
  const recorder = new Recorder(':memory:', new DatabaseSync(':memory:'));
  runMigrations(recorder, MIGRATIONS);
  // Copied before the next query, which goes through the recorder too and must not end up in the
  // replay.
  const steps = [...recorder.steps];
  // In rowid order a table comes before its indexes. SQLite makes the sqlite_ objects itself and
  // refuses them by hand.
  const finalSchema = recorder
    .prepare<Step>(`SELECT sql FROM sqlite_schema WHERE name NOT LIKE 'sqlite_%' ORDER BY rowid`)
    .all();
  recorder.close();
  const atOnce = [{ sql: 'BEGIN' }, ...finalSchema, { sql: 'COMMIT' }];

  const folder = mkdtempSync(join(tmpdir(), 'zorvaline-bench-'));
  try {
    // Every timing gets a file of its own, and the three sides take turns.
    const runs = Array.from({ length: RUNS }, (_, run) => ({
      ours: timed(join(folder, `ours-${run}`), buildDatabase),
      replayed: timed(join(folder, `replayed-${run}`), (path) => replay(path, steps)),
      floor: timed(join(folder, `floor-${run}`), (path) => replay(path, atOnce)),
    }));
    const time = (side: keyof (typeof runs)[number]) => median(runs.map((run) => run[side]));
    const name = 'new database';
    return [
      { name, value: time('ours'), unit: 'ms' },
      {
        name: `${name}, against its migrations' SQL`,
        value: time('ours') / time('replayed'),
        unit: 'times',
        limit: 1.2,
      },
      {
        name: `${name}, against creating the final schema`,
        value: time('ours') / time('floor'),
        unit: 'times',
      },
    ];
  } finally {
    rmSync(folder, { recursive: true, force: true });
  }
}

function timed(path: string, work: (path: string) => void): number {
  const start = performance.now();
  work(path);
  return performance.now() - start;
}

function buildDatabase(path: string): void {
  const db = openDatabase(path);
  runMigrations(db, MIGRATIONS);
  // Closing is timed here and in replay, so both include what SQLite does when the last connection
  // closes.
  db.close();
}

function replay(path: string, steps: Step[]): void {
  const connection = new DatabaseSync(path);
  // These come before the steps because the journal mode cannot change to WAL inside a
  // transaction.
  connection.exec('PRAGMA journal_mode = WAL; PRAGMA synchronous = FULL; PRAGMA temp_store = MEMORY');
  for (const { sql, params } of steps) {
    if (params) connection.prepare(sql).all(...params);
    else connection.exec(sql);
  }
  connection.close();
}
