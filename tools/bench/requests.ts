import { copyFileSync } from 'node:fs';
import { join } from 'node:path';
import { DatabaseSync } from 'node:sqlite';

import { openDatabase } from '../../main/db/driver.ts';
import { insertRow } from '../../main/db/rows.ts';
import { dispatch } from '../../main/ipc/dispatch.ts';
import { openShop, type Shop } from '../../main/testing/shop.ts';
import type { BenchRow } from './bench.ts';
import { median } from './median.ts';
import { Recorder, type Step } from './recorder.ts';

/** What the road of a request and the writing of a record add to their bare SQL. */
export async function benchRequests(): Promise<BenchRow[]> {
  const shop = openShop();
  try {
    return [await benchRead(shop), benchInsert(shop)];
  } finally {
    shop.close();
  }
}

const READS = 5000;

async function benchRead({ app, db, ctx }: Shop): Promise<BenchRow> {
  app.setSession(ctx().user);
  const read = () => dispatch(app, 'settings.listTaxRates', null);
  const recorder = new Recorder(db.path, new DatabaseSync(db.path));
  app.db = recorder;
  await read();
  // What is remembered from the first request is not asked again.
  recorder.steps.length = 0;
  await read();
  app.db = db;
  recorder.close();

  const bare = new DatabaseSync(db.path);
  const statements = prepareSteps(bare, recorder.steps);
  const [through, plain]: [number[], number[]] = [[], []];
  for (let i = 0; i < READS; i++) {
    let began = performance.now();
    await read();
    through.push(performance.now() - began);
    began = performance.now();
    for (const { statement, params } of statements) statement.all(...params);
    plain.push(performance.now() - began);
  }
  bare.close();
  return {
    name: 'a small read through dispatch',
    value: median(through) * 1000,
    unit: 'µs',
    limit: Math.round(median(plain) * 1500 + 30),
  };
}

const ROWS = 5000;
const ROUNDS = 5;

/** In one transaction, since beginning and committing would be most of both. */
function benchInsert(shop: Shop): BenchRow {
  const ctx = shop.ctx();
  const product = (i: number) => ({ name: `Tea ${i}`, sku: `TEA-${i}`, cost_price: 120, selling_price: 200 });
  shop.db.exec('PRAGMA wal_checkpoint(TRUNCATE)');
  let copies = 0;
  const copy = () => {
    const path = join(shop.folder, `copy-${copies++}.sqlite`);
    copyFileSync(shop.db.path, path);
    return path;
  };

  const recorded = copy();
  const recorder = new Recorder(recorded, new DatabaseSync(recorded));
  for (let i = 0; i < ROWS; i++) insertRow({ ...ctx, db: recorder }, 'products', product(i));
  recorder.close();
  const inserts = recorder.steps.filter(({ sql }) => /^\s*INSERT/.test(sql));

  const built: number[] = [];
  const bare: number[] = [];
  for (let round = 0; round < ROUNDS; round++) {
    const db = openDatabase(copy());
    let began = performance.now();
    db.transaction(() => {
      for (let i = 0; i < ROWS; i++) insertRow({ ...ctx, db }, 'products', product(i));
    });
    built.push(performance.now() - began);
    db.close();

    const connection = new DatabaseSync(copy());
    connection.exec('PRAGMA journal_mode = WAL; PRAGMA synchronous = FULL; PRAGMA temp_store = MEMORY');
    const statements = prepareSteps(connection, inserts);
    began = performance.now();
    connection.exec('BEGIN IMMEDIATE');
    for (const { statement, params } of statements) statement.run(...params);
    connection.exec('COMMIT');
    bare.push(performance.now() - began);
    connection.close();
  }
  return {
    name: 'insertRow with its queue entry, against the two bare inserts',
    value: median(built) / median(bare),
    unit: 'times',
    limit: 3,
  };
}

function prepareSteps(connection: DatabaseSync, steps: readonly Step[]) {
  const prepared = new Map(steps.map(({ sql }) => [sql, connection.prepare(sql)]));
  return steps.map(({ sql, params = [] }) => ({ statement: prepared.get(sql)!, params }));
}
