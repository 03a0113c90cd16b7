import type { BackgroundJob } from '../../../host/backgroundJobs.ts';

/** No count stays half applied to the stock levels. */
export const resumeCountRuns: BackgroundJob = {
  name: 'Stock counts',
  start: (app) => app.countRunner.resumeInterrupted(),
  stop: (app) => app.countRunner.stop(),
};
