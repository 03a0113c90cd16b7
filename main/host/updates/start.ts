/*
 * Creates the update manager, shares it through the context and broadcasts its status changes.
 */
import type { AppContext } from '../context.ts';
import { platform } from '../platform.ts';
import { UpdateManager } from './manager.ts';

export function startUpdates(ctx: AppContext, quit: () => void): void {
  const updates = new UpdateManager({
    changed: (status) => ctx.broadcast('event.updateStatus', status),
    quit,
  });
  ctx.updates = updates;
  ctx.settingsFollowers.push((_, after) => updates.setChannel(after.update_channel));
  // The check follows init because it does nothing until init has marked updates as supported.
  updates
    .init(ctx.settings().update_channel)
    .then(() => updates.check())
    .catch((error) => platform().log.warn('The look for updates could not be started', error));
}
