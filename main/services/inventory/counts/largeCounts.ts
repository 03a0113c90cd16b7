import { setTimeout } from 'node:timers/promises';
import type { ServiceContext } from '../../../context.ts';
import { enqueueWithChildren } from '../../../db/outbox.ts';
import { dirtyKey, markDirty, type RowData, updateRow } from '../../../db/rows.ts';
import { now } from '../../../db/time.ts';
import { longRead } from '../../../host/longReads/longRead.ts';

/**
 * A count syncs as one record with all its lines, and serializing thousands of them would hold up the till. So a
 * write only marks a large count as dirty, and a worker thread serializes its lines afterwards. Should the program
 * stop in between, the sync engine finds the mark.
 */
const LARGE = 1000;

export function isLargeCount(ctx: ServiceContext, id: number): boolean {
  const sql = 'SELECT 1 FROM stock_count_items WHERE count_id = ? LIMIT 1 OFFSET ?';
  return ctx.db.prepare(sql).get(id, LARGE) !== undefined;
}

/** `updateRow` for a count. Follow it with `queueLargeCount` after the commit. */
export function updateCount(ctx: ServiceContext, id: number, data: RowData<'stock_counts'>): void {
  if (isLargeCount(ctx, id)) {
    updateCountLocally(ctx, id, data);
    markDirty(ctx, 'stock_counts', id, 'Its lines are not queued yet');
  } else updateRow(ctx, 'stock_counts', id, data);
}

/** Keeps the change on this device, until the next `updateCount`. */
export function updateCountLocally(ctx: ServiceContext, id: number, data: RowData<'stock_counts'>): void {
  const stamps = {
    updated_at: now(),
    sync_status: 'pending',
    ...(ctx.user && { updated_by_user_id: ctx.user.id }),
  };
  updateRow(ctx, 'stock_counts', id, { ...data, ...stamps }, false);
  clearMark(ctx, id);
}

function clearMark(ctx: ServiceContext, id: number): void {
  ctx.db.prepare('DELETE FROM sync_state WHERE key = ?').run(dirtyKey('stock_counts', id));
}

export async function queueLargeCount(ctx: ServiceContext, id: number): Promise<void> {
  const key = dirtyKey('stock_counts', id);
  const readMark = () =>
    ctx.db.prepare<{ value: string }>('SELECT value FROM sync_state WHERE key = ?').get(key)?.value;
  const mark = readMark();
  if (!mark) return;
  const children = await longRead(ctx, 'outbox.children', 'stock_counts', id);
  // A write that came meanwhile queues the count itself.
  if (readMark() !== mark) return;
  await writeThenCheckpoint(ctx, () => {
    enqueueWithChildren(ctx, 'stock_counts', id, children);
    clearMark(ctx, id);
  });
}

/** A commit of megabytes sets off a checkpoint that takes as long again. Requests are served between the two. */
async function writeThenCheckpoint({ db }: ServiceContext, write: () => void): Promise<void> {
  const { wal_autocheckpoint: pages } = db
    .prepare<{ wal_autocheckpoint: number }>('PRAGMA wal_autocheckpoint')
    .get()!;
  db.exec('PRAGMA wal_autocheckpoint = 0');
  try {
    db.transaction(write);
  } finally {
    db.exec(`PRAGMA wal_autocheckpoint = ${pages}`);
  }
  await setTimeout(1);
  db.exec('PRAGMA wal_checkpoint(PASSIVE)');
}
