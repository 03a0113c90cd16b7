/*
 * Answers the update requests by handing each to the update manager in the app context, whose
 * current status is the usual reply. Reading, checking and opening the download page need no
 * sign-in, while downloading and installing pass through changeable first.
 */
import { BUILD } from '../../../shared/build.ts';
import { checkAccess } from '../../ipc/access.ts';
import { handle } from '../../ipc/registry.ts';
import { platform } from '../../platform/platform.ts';
import { openExternal } from '../../services/app/files.ts';
import type { AppContext } from '../context.ts';
import type { UpdateManager } from './manager.ts';

const anybody = { public: true } as const;

export function registerUpdateHandlers(): void {
  handle('updates.status', anybody, ({ updates }) => updates.current());
  handle('updates.check', anybody, ({ updates }) => updates.check());
  // Registered as open to anybody because changeable does the access check itself and leaves it
  // out while the link's client is incompatible.
  handle('updates.download', anybody, (app) => changeable(app).downloadNow());
  handle('updates.install', anybody, (app) => changeable(app).install());
  handle('updates.openDownload', anybody, ({ updates }) =>
    openExternal(updates.current().download_url ?? BUILD.downloadPage),
  );
  handle('updates.hostVersion', anybody, ({ cloud }) => {
    const { ios, android } = cloud.platformStatus().downloads;
    return { version: platform().version, update_requested: null, store: { ios, android } };
  });
}

/** Takes somebody who is signed in, but for a linked till where nobody can be until it has its main till's version. */
function changeable(app: AppContext): UpdateManager {
  if (!app.link?.client?.incompatible) checkAccess(app, {});
  return app.updates;
}
