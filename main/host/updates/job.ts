import type { BackgroundJob } from '../backgroundJobs.ts';
import { UpdateManager } from './manager.ts';

export const updateJob: BackgroundJob = {
  name: 'The update check',
  async start(app) {
    if (app.updates) return;
    const updates = new UpdateManager({
      changed: (status) => app.broadcast('event.updateStatus', status),
      quit: () => app.quit?.(),
    });
    app.updates = updates;
    app.settingsFollowers.push((_, after) => updates.setChannel(after.update_channel));
    updates.setFeed(app.cloud.endpoints().updatesUrl);
    await updates.init(app.settings().update_channel);
    await updates.check();
  },
  stop: (app) => app.updates?.stop(),
};
