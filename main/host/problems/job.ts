import type { BackgroundJob } from '../backgroundJobs.ts';

export const problemReportJob: BackgroundJob = {
  name: 'The problem report outbox',
  start: (app) => app.crashReports.startOutbox(),
  stop: (app) => app.crashReports.stopOutbox(),
};
