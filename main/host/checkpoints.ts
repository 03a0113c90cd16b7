import { setImmediate } from 'node:timers/promises';

import type { ServiceContext } from '../context.ts';
import { checkpointIsDue } from '../db/checkpoint.ts';
import { loopJob } from './backgroundJobs.ts';
import { longRead } from './longReads/longRead.ts';

/**
 * Copies the write-ahead log into the database while the till goes on selling. Otherwise SQLite does it within a
 * commit, and every tenth sale or so waits until hundreds of pages are written all over the disk.
 */
export async function checkpointWhenDue(ctx: ServiceContext): Promise<void> {
  if (checkpointIsDue(ctx.db)) await longRead(ctx, 'database.checkpoint');
}

export const checkpointJob = loopJob('Copying the database log', { every: 1000 }, (app) =>
  checkpointWhenDue(app.serviceContext()),
);

/**
 * Lets the till's requests in. Awaited between the parts of a job that writes much: it fills the log within a second,
 * so it has the log copied itself.
 */
export async function yieldToTill(ctx: ServiceContext): Promise<void> {
  await setImmediate();
  await checkpointWhenDue(ctx);
}
