/*
 * Ties polling for platform settings to the starting and stopping of background jobs.
 */
import type { BackgroundJob } from '../../platform/backgroundJobs.ts';

export const platformConfigJob: BackgroundJob = {
  name: 'Platform settings',
  start: ({ cloud }) => cloud.platformConfig.start(),
  stop: ({ cloud }) => cloud.platformConfig.stop(),
};
