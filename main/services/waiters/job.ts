/*
 * Runs the automatic calls on a timer, then broadcasts the waiting pushes, and signals
 * `event.kdsChanged` only if the pass called or escalated something.
 */
import { loopJob } from '../../platform/backgroundJobs.ts';
import { autoNudge } from './nudges.ts';
import { takePushes } from './pushes.ts';

export const waiterNudgeJob = loopJob('Waiter nudges', { every: 5000, first: 5000 }, (app) => {
  const pass = autoNudge(app.serviceContext());
  for (const push of takePushes()) app.broadcast('event.waiter', push);
  if (pass.nudged.length + pass.escalated.length > 0) app.broadcast('event.kdsChanged', pass);
});
