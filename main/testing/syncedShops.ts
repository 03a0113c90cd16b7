import type { NodeSqliteDriver } from '../db/driver.ts';
import { linkTargets } from '../db/links.ts';
import { SYNC_TOUCHED } from '../db/syncEntities.ts';
import { tableNames } from './addRow.ts';
import { startCloud, type TestCloud } from './cloud/index.ts';
import { openShop, type Shop, type ShopOptions } from './shop.ts';

export type SyncedShops = {
  cloud: TestCloud;
  shops: Shop[];
  /** One more computer of the business, which has read nothing yet. */
  join(): Promise<Shop>;
  /** Runs passes on every computer until nothing moves. Rejects when a pass fails. */
  settle(): Promise<void>;
  close(): Promise<void>;
};

/** Computers of one business, whose row ids differ, and their server. No engine is started: call `settle`. */
export async function openSyncedShops(count: number, options: ShopOptions = {}): Promise<SyncedShops> {
  const cloud = await startCloud();
  const shops: Shop[] = [];

  async function join(): Promise<Shop> {
    const shop = openShop({ ...options, modules: ['sync', ...(options.modules ?? [])] });
    shiftIds(shop.db, shops.length);
    shops.push(shop);
    await cloud.connect(shop);
    return shop;
  }

  async function settle(): Promise<void> {
    const { log } = cloud.sync.business();
    for (let round = 0; round < 20; round++) {
      const changes = log.length;
      let unsent = 0;
      for (const { app, db } of shops) {
        let { last_error, pending } = await app.sync.runOnce();
        // The program sends at once what a pass has settled here.
        if (pending > 0 && !last_error) ({ last_error, pending } = await app.sync.runOnce());
        if (last_error)
          throw new Error(`Sync failed: ${last_error}. ${JSON.stringify(app.sync.status().blocked)}`);
        const cursor = db
          .prepare<{ value: string }>(`SELECT value FROM sync_state WHERE key = 'pull_cursor'`)
          .get();
        unsent += pending + log.length - Number(cursor?.value);
      }
      if (unsent === 0 && log.length === changes) return;
    }
    throw new Error('The computers never came to rest');
  }

  for (let i = 0; i < count; i++) await join();
  return {
    cloud,
    shops,
    join,
    settle,
    async close() {
      for (const shop of shops) shop.app.sync.stop();
      await cloud.close();
      for (const shop of shops) shop.close();
    },
  };
}

/** Seeded lists that hardly a record does not name. */
const SHIFTED = ['users', 'roles', 'accounts', 'payment_methods', 'units', 'customers', 'expense_categories'];

/** The shops are copies of one template. Here an id from another one comes to name a wrong row, or none. */
function shiftIds(db: NodeSqliteDriver, by: number): void {
  if (by === 0) return;
  const declared = db.prepare<{ from: string; table: string }>(
    'SELECT "from", "table" FROM pragma_foreign_key_list(?)',
  );
  const shift = (table: string, column: string) =>
    // By way of negative numbers, so that no two rows share an id in between.
    db.exec(`UPDATE ${table} SET ${column} = -${column} - ${by}; UPDATE ${table} SET ${column} = -${column}`);
  db.exec('PRAGMA foreign_keys = OFF');
  db.transaction(() => {
    for (const table of tableNames(db).filter((name) => db.prepare(`SELECT 1 FROM ${name}`).get())) {
      const keys = declared.all(table).map((key) => [key.from, key.table] as const);
      for (const [column, target] of new Map([...keys, ...linkTargets(db, table)])) {
        if (SHIFTED.includes(target)) shift(table, column);
      }
    }
    for (const table of SHIFTED) shift(table, 'id');
    for (const table of SYNC_TOUCHED) {
      db.prepare(
        'INSERT INTO sqlite_sequence SELECT ?, 0 WHERE ? NOT IN (SELECT name FROM sqlite_sequence)',
      ).run(table, table);
      db.prepare('UPDATE sqlite_sequence SET seq = seq + ? WHERE name = ?').run(by * 3, table);
    }
  });
  db.exec('PRAGMA foreign_keys = ON');
}
