/*
 * Runs the update manager as a background job, which follows the channel setting and checks once
 * at start.
 */
import type { BackgroundJob } from '../../platform/backgroundJobs.ts';

export const updateJob: BackgroundJob = {
  name: 'The update check',
  async start(app) {
    const { updates } = app;
    app.settingsFollowers.push((_, after) => updates.setChannel(after.update_channel));
    updates.setFeed(app.cloud.endpoints().updatesUrl);
    // At start, a channel from the link goes before the setting.
    await updates.init(app.link?.updateChannel ?? app.settings().update_channel);
    await updates.check();
  },
  stop: (app) => app.updates.stop(),
};
