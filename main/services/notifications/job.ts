import type { BackgroundJob } from '../../platform/backgroundJobs.ts';
import { onSignal } from './push.ts';

/** Broadcasts every push, which the desktop shows as a system notification, and sends it on to phones. */
export const pushListenerJob: BackgroundJob = {
  name: 'Push listener',
  start: (app) =>
    onSignal((signal) => {
      app.broadcast('event.push', signal);
      app.notificationCenter.flushPushesSoon();
    }),
  stop: () => onSignal(),
};
