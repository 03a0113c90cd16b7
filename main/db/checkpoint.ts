import { DatabaseSync } from 'node:sqlite';

import type { ServiceContext } from '../context.ts';
import type { NodeSqliteDriver } from './driver.ts';

/**
 * Pages in the write-ahead log. At 1000, the commit that reaches them copies them into the database itself. To raise that
 * would hold up the till for longer during bulk work.
 */
const PAGES_DUE = 500;

export function checkpointIsDue(db: NodeSqliteDriver): boolean {
  const { log, checkpointed } = db
    .prepare<{ log: number; checkpointed: number }>('PRAGMA wal_checkpoint(NOOP)')
    .get()!;
  return log - checkpointed >= PAGES_DUE;
}

/** Writes all over the disk and waits for it, so it runs in a worker thread. */
export function checkpoint({ db }: ServiceContext): void {
  // The worker's other connection only reads.
  const connection = new DatabaseSync(db.path, { timeout: 5000 });
  try {
    connection.exec('PRAGMA wal_checkpoint(PASSIVE)');
  } finally {
    connection.close();
  }
}
