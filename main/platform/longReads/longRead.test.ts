/*
 * Runs reads in real worker threads against a shop's database that is new for each test. Most go
 * through a pool with a worker file of its own, whose reads can wait, write, refuse or crash on
 * demand. A gate in shared memory holds a read open while the main thread acts.
 */
import { existsSync } from 'node:fs';
import { afterEach, beforeEach, expect, it } from 'vitest';

import { openDatabase } from '../../db/driver.ts';
import { AppError } from '../../errors.ts';
import { audit } from '../../services/audit/audit.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { longRead } from './longRead.ts';
import { ReadPool } from './pool.ts';

/**
 * One pool serves all tests. Closing it for one database leaves it open to the next shop's.
 */
const pool = new ReadPool(new URL('../../testing/readWorker.ts', import.meta.url));
let shop: Shop;

beforeEach(() => {
  shop = openShop();
  rename('First');
});
afterEach(() => shop.close());

const run = (name: string, ...args: unknown[]) => pool.run(shop.ctx(), name, args);
const rename = (name: string) => shop.db.prepare('UPDATE branches SET name = ?').run(name);
/**
 * Two slots of four bytes: the test polls the first for the number of waiting reads and sets the
 * second to let them go on. Shared memory isn't copied by `postMessage`, so both threads see the
 * same numbers.
 */
const newGate = () => new Int32Array(new SharedArrayBuffer(8));
const waitingAt = (gate: Int32Array, reads: number) => expect.poll(() => Atomics.load(gate, 0)).toBe(reads);

it('reads as whoever asks: a user limited to their own records gets only those', async () => {
  audit(shop.ctx('owner'), 'drawer.opened');
  audit(shop.ctx('cashier'), 'drawer.opened');
  const names = ({ rows }: { rows: { user_name: string | null }[] }) => rows.map((row) => row.user_name);
  expect(names(await shop.call('audit.list', { search: 'drawer' }))).toEqual(['Chi Cashier', 'Ada Owner']);
  expect(names(await longRead(shop.ctx('cashier'), 'audit.list', { search: 'drawer' }))).toEqual([
    'Chi Cashier',
  ]);
});

it('sees one moment of the database while the main thread writes, and the write the next time', async () => {
  expect(await run('cached')).toBe('First');
  const gate = newGate();
  const reading = run('twice', gate);
  await waitingAt(gate, 1);
  rename('Second');
  Atomics.store(gate, 1, 1);
  Atomics.notify(gate, 1);
  expect(await reading).toEqual(['First', 'First']);
  // The same idle worker answers again, so nothing it kept from "First" may outlive the write.
  expect(await run('cached')).toBe('Second');
});

it('passes a refusal on whole', async () => {
  const refusal = await run('refuse').catch((error) => error);
  expect(refusal).toBeInstanceOf(AppError);
  expect(refusal).toMatchObject({
    code: 'forbidden',
    key: 'errors.permission',
    status: 403,
    details: { permission: 'audit.view' },
  });
});

it.each([
  ['writes', () => run('write'), 'readonly'],
  ['ends its worker', () => run('crash'), 'exited (3)'],
  ['is given a function', () => run('cached', () => {}), 'could not be cloned'],
  ['is asked for in a transaction', () => shop.db.transaction(() => [run('cached')])[0], 'open transaction'],
])('fails a read that %s, and answers the next ones', async (_, read, message) => {
  await expect(read()).rejects.toThrow(message);
  // Five reads for at most three workers: two have to queue, and are answered only if finished
  // threads take up the next task.
  const answers = await Promise.all(Array.from({ length: 5 }, () => run('cached')));
  expect(answers).toEqual(Array(5).fill('First'));
});

it('ends running and waiting reads before the database closes, so that no log file stays behind', async () => {
  const gate = newGate();
  // Three reads fill the workers and the fourth stays in the queue. The gate is never opened, so
  // only `close` can end them.
  const reads = Promise.allSettled(Array.from({ length: 4 }, () => run('twice', gate)));
  await waitingAt(gate, 3);
  await pool.close(shop.db);
  expect((await reads).map(({ status }) => status)).toEqual(Array(4).fill('rejected'));
  await expect(run('cached')).rejects.toThrow('closed');
  shop.db.close();
  // SQLite deletes this file when the last connection closes, so a worker still connected would
  // leave it there. It is looked for before the database is opened again for `afterEach`.
  const logLeft = existsSync(`${shop.db.path}-wal`);
  shop.db = openDatabase(shop.db.path);
  expect(logLeft).toBe(false);
});
