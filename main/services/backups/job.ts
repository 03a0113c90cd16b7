import type { AppContext } from '../../host/context.ts';
import type { BackgroundJob } from '../../platform/backgroundJobs.ts';

// Private on purpose: `app.background.restart(backupJob)` knows that a linked till makes no backups.
const startBackupSchedule = (app: AppContext) => app.backups.start();
const stopBackupSchedule = (app: AppContext) => app.backups.stop();

export const backupJob: BackgroundJob = {
  name: 'The backup schedule',
  start: startBackupSchedule,
  stop: stopBackupSchedule,
};
