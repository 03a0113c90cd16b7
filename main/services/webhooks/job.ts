import { loopJob } from '../../platform/backgroundJobs.ts';
import { deliverDue } from './deliveries.ts';

export const webhookJob = loopJob('Webhook delivery', { every: 15_000 }, (app) =>
  deliverDue(app.serviceContext()),
);
