import { setImmediate } from 'node:timers/promises';

import type { ServiceContext } from '../context.ts';
import { checkpointIsDue } from '../db/checkpoint.ts';
import type { AppContext } from '../host/context.ts';
import type { BackgroundJob } from './backgroundJobs.ts';
import { longRead } from './longReads/longRead.ts';
import { Loop } from './loops.ts';

const NAME = 'Copying the database log';
const EVERY_MS = 1000;

/**
 * Copies the write-ahead log into the database while the till goes on selling. Otherwise SQLite does it within a
 * commit, and every tenth sale or so waits until hundreds of pages are written all over the disk.
 */
export async function checkpointWhenDue(ctx: ServiceContext): Promise<void> {
  if (checkpointIsDue(ctx.db)) await longRead(ctx, 'database.checkpoint');
}

/**
 * Lets the till's requests in. Awaited between the parts of a job that writes much: it fills the log within a second,
 * so it has the log copied itself.
 */
export async function yieldToTill(ctx: ServiceContext): Promise<void> {
  await checkpointWhenDue(ctx);
  // After the copy: the turn in which that ends would otherwise hold the next part and the one after it.
  await setImmediate();
}

const loops = new WeakMap<AppContext, Loop>();

/** Looks once a second while something is written, and sleeps until the next write. */
export const checkpointJob: BackgroundJob = {
  name: NAME,
  start(app) {
    const loop = loops.get(app) ?? new Loop(NAME, look);
    loops.set(app, loop);
    // The first write may be any request's: its scope must not stay with the timer.
    const wake = () => {
      if (!loop.running) app.inBackground(() => loop.start({ first: EVERY_MS, every: EVERY_MS }));
    };
    async function look() {
      loop.stop();
      await checkpointWhenDue(app.serviceContext());
      // A long read may still have needed the log.
      if (checkpointIsDue(app.db)) wake();
    }
    app.db.onWrite = wake;
    wake();
  },
  stop(app) {
    app.db.onWrite = () => {};
    loops.get(app)?.stop();
  },
};
