import type { BackgroundJob } from '../../host/backgroundJobs.ts';
import { onSignal } from './push.ts';

/** Broadcasts every push, which the desktop shows as a system notification. */
export const pushListenerJob: BackgroundJob = {
  name: 'Push listener',
  start: (app) => onSignal((signal) => app.broadcast('event.push', signal)),
  stop: () => onSignal(),
};
