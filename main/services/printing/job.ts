import { setImmediate, setTimeout as wait } from 'node:timers/promises';

import type { ServiceContext } from '../../context.ts';
import { type BackgroundJob, loopJob } from '../../platform/backgroundJobs.ts';
import { platform } from '../../platform/platform.ts';
import { sampleReceipt } from '../documents/receipt/preview.ts';
import { renderReceiptHtml } from '../documents/receipt/renderReceiptHtml.ts';
import { waitForPrintJobs } from './dispatcher.ts';
import { emptySentDocuments } from './jobs.ts';
import { isReal, printersHere } from './printers.ts';

/** How long quitting waits for a job in progress. One that printed but stays "pending" invites a second print. */
const QUIT_GRACE_MS = 3000;

const upkeep = loopJob('Printing upkeep', { every: 30_000, first: 1000 }, async (app) => {
  const ctx = app.serviceContext();
  emptySentDocuments(ctx);
  if (!printsOnPaper(ctx)) return;
  if (!formattersLoaded) await loadFormatters(ctx);
  // Starting the off-screen browser takes longer than a receipt may.
  await platform().preparePrinting();
});

let formattersLoaded = false;

/** Making the date and number formatters takes some 30 ms, which would otherwise fall on the first receipt. */
async function loadFormatters(ctx: ServiceContext): Promise<void> {
  formattersLoaded = true;
  const sample = sampleReceipt(ctx);
  await setImmediate();
  renderReceiptHtml(sample);
  await setImmediate();
}

export const printingJob: BackgroundJob = {
  ...upkeep,
  async stop(app) {
    await upkeep.stop(app);
    await Promise.race([waitForPrintJobs(app.db), wait(QUIT_GRACE_MS, undefined, { ref: false })]);
  },
};

function printsOnPaper(ctx: ServiceContext): boolean {
  return printersHere(ctx).some((printer) => printer.is_active && isReal(ctx, printer));
}
