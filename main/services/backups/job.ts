import type { BackgroundJob } from '../../host/backgroundJobs.ts';

export const backupJob: BackgroundJob = {
  name: 'The backup schedule',
  start: (app) => app.backups.start(),
  stop: (app) => app.backups.stop(),
};
