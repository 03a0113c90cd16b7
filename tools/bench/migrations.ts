import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { DatabaseSync } from 'node:sqlite';

import { openDatabase } from '../../main/db/driver.ts';
import { runMigrations } from '../../main/db/migrate.ts';
import { MIGRATIONS } from '../../main/db/migrations/index.ts';
import type { BenchRow } from './bench.ts';
import { Recorder, type Step } from './recorder.ts';

const RUNS = 7;

/** New books on the disk against the same SQL run straight on SQLite. */
export async function benchMigrations(): Promise<BenchRow[]> {
  const recorder = new Recorder(':memory:', new DatabaseSync(':memory:'));
  runMigrations(recorder, MIGRATIONS);
  recorder.close();

  const folder = mkdtempSync(join(tmpdir(), 'zorvaline-bench-'));
  try {
    const built: number[] = [];
    const bare: number[] = [];
    for (let run = 0; run < RUNS; run++) {
      built.push(timed(join(folder, `built-${run}`), (path) => buildDatabase(path)));
      bare.push(timed(join(folder, `bare-${run}`), (path) => replay(path, recorder.steps)));
    }
    const [building, running] = [Math.min(...built), Math.min(...bare)];
    return [
      { name: 'new books', value: building, unit: 'ms' },
      { name: 'new books, against their bare SQL', value: building / running, unit: 'times', limit: 1.2 },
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
  db.close();
}

function replay(path: string, steps: Step[]): void {
  const connection = new DatabaseSync(path);
  connection.exec('PRAGMA journal_mode = WAL; PRAGMA synchronous = FULL; PRAGMA temp_store = MEMORY');
  for (const { sql, params } of steps) {
    if (params) connection.prepare(sql).all(...params);
    else connection.exec(sql);
  }
  connection.close();
}
