import { setTimeout as wait } from 'node:timers/promises';

import type { ServiceContext } from '../../context.ts';
import { type BackgroundJob, loopJob } from '../../host/backgroundJobs.ts';
import { platform } from '../../host/platform.ts';
import { waitForPrintJobs } from './dispatcher.ts';
import { emptySentDocuments } from './jobs.ts';
import { printersHere } from './printers.ts';

/** How long quitting waits for a job in progress. One that printed but stays "pending" invites a second print. */
const QUIT_GRACE_MS = 3000;

const upkeep = loopJob('Printing upkeep', { every: 30_000, first: 1000 }, async (app) => {
  const ctx = app.serviceContext();
  emptySentDocuments(ctx);
  if (printsOnPaper(ctx)) await platform().preparePrinting();
});

export const printingJob: BackgroundJob = {
  ...upkeep,
  async stop(app) {
    await upkeep.stop(app);
    await Promise.race([waitForPrintJobs(app.db), wait(QUIT_GRACE_MS, undefined, { ref: false })]);
  },
};

/** Every database starts with a profile for the default printer, which counts only once it has printed. */
function printsOnPaper(ctx: ServiceContext): boolean {
  const anySent = ctx.db.prepare(
    `SELECT 1 FROM print_job_targets WHERE printer_profile_id = ? AND status = 'sent' LIMIT 1`,
  );
  return printersHere(ctx).some(
    ({ id, is_active, connection, address }) =>
      is_active && connection !== 'preview' && (address || anySent.get(id)),
  );
}
