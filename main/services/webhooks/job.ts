import { loopJob } from '../../platform/backgroundJobs.ts';
import { deliverDue, postWebhook } from './deliveries.ts';

export const webhookJob = loopJob('Webhook delivery', { every: 15_000 }, (app) =>
  deliverDue(app.serviceContext(), postWebhook, () => app.broadcast('event.webhookAttempted', {})),
);
