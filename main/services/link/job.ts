import { loopJob } from '../../platform/backgroundJobs.ts';
import { platform } from '../../platform/platform.ts';

/** Keeps a linked till with a printer of its own ready to print, as `printingJob` does where the database is. */
export const linkedPrinterJob = loopJob(
  'Printing upkeep of a linked till',
  { every: 30_000, first: 2000 },
  (app) => (app.link?.client?.hasPrinter ? platform().preparePrinting() : undefined),
);
