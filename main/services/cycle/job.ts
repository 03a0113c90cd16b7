/*
 * Starts and stops the app's notification center as a background job.
 */
import type { BackgroundJob } from '../../platform/backgroundJobs.ts';

export const notificationCycleJob: BackgroundJob = {
  name: 'Notification cycle',
  start: (app) => app.notificationCenter.start(),
  stop: (app) => app.notificationCenter.stop(),
};
