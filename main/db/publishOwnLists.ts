import type { ServiceContext } from '../context.ts';
import { NATURAL_UUID_TABLES } from './identities.ts';
import { enqueueRow } from './outbox.ts';
import { now } from './time.ts';

/**
 * Offers the other devices the tax rates, payment methods and printers that never reached the server. Call it after
 * a pull, so that the business's own lists have arrived first. It acts once per table in the life of a database.
 */
export function publishOwnLists(ctx: ServiceContext): void {
  const { db } = ctx;
  for (const table of NATURAL_UUID_TABLES) {
    const key = `published.${table}`;
    if (db.prepare('SELECT 1 FROM sync_state WHERE key = ?').get(key)) continue;
    db.transaction(() => {
      const unsent = db.prepare<{ id: number }>(`SELECT id FROM ${table} WHERE server_version = 0`).all();
      for (const { id } of unsent) enqueueRow(ctx, table, id);
      db.prepare('INSERT INTO sync_state (key, value) VALUES (?, ?)').run(key, now());
    });
  }
}
