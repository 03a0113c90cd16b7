import type { BackgroundJob } from '../../platform/backgroundJobs.ts';

export const problemReportJob: BackgroundJob = {
  name: 'The problem report outbox',
  start: (app) => app.crashReports.startOutbox(),
  stop: (app) => app.crashReports.stopOutbox(),
};
