import type { BackgroundJob } from '../../../platform/backgroundJobs.ts';

/** No count stays half applied to the stock levels. */
export const resumeCountRuns: BackgroundJob = {
  name: 'Stock counts',
  start: (app) => app.countRunner.resumeInterrupted(),
  stop: (app) => app.countRunner.stop(),
};
