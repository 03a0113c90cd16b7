import type { BackgroundJob } from '../../platform/backgroundJobs.ts';
import { rescheduleAll } from '../reports/schedules/schedules.ts';

export const notificationCycleJob: BackgroundJob = {
  name: 'Notification cycle',
  start(app) {
    app.settingsFollowers.push((before, after) => {
      if (before.timezone !== after.timezone) rescheduleAll(app.serviceContext());
    });
    app.notificationCenter.start();
  },
  stop: (app) => app.notificationCenter.stop(),
};
