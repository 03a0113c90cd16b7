/*
 * Ends the tickets of paid orders together, so a failing round leaves none half done.
 */
import { loopJob } from '../../../platform/backgroundJobs.ts';
import { endPaidTickets } from './tickets.ts';

export const paidTicketsJob = loopJob('Paid kitchen tickets', { every: 60_000, first: 1000 }, (app) => {
  const ctx = app.serviceContext();
  ctx.db.transaction(() => endPaidTickets(ctx));
});
