import { checkpointIsDue } from '../db/checkpoint.ts';
import { loopJob } from './backgroundJobs.ts';
import type { AppContext } from './context.ts';
import { longRead } from './longReads/longRead.ts';

/**
 * Copies the write-ahead log into the database while the till goes on selling. Otherwise SQLite does it within a
 * commit, and every tenth sale or so waits until hundreds of pages are written all over the disk.
 */
export async function checkpointWhenDue(app: AppContext): Promise<void> {
  if (checkpointIsDue(app.db)) await longRead(app.serviceContext(), 'database.checkpoint');
}

export const checkpointJob = loopJob('Copying the database log', { every: 1000 }, checkpointWhenDue);
