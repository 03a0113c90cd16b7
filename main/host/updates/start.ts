import type { AppContext } from '../context.ts';
import { UpdateManager } from './manager.ts';

export async function startUpdates(ctx: AppContext, quit: () => void): Promise<void> {
  const updates = new UpdateManager({
    changed: (status) => ctx.broadcast('event.updateStatus', status),
    quit,
  });
  ctx.updates = updates;
  ctx.settingsFollowers.push((_, after) => updates.setChannel(after.update_channel));
  await updates.init(ctx.settings().update_channel);
  void updates.check();
}
