import { BUILD } from '../../../shared/build.ts';
import { NO_UPDATE } from '../../../shared/updates/updates.ts';
import { handle } from '../../ipc/registry.ts';
import { openExternal } from '../../services/app/files.ts';
import { platform } from '../platform.ts';

const anybody = { public: true } as const;

export function registerUpdateHandlers(): void {
  handle('updates.status', anybody, ({ updates }) => updates?.current() ?? NO_UPDATE);
  handle('updates.check', anybody, ({ updates }) => updates?.check() ?? NO_UPDATE);
  handle('updates.download', {}, ({ updates }) => updates?.downloadNow() ?? NO_UPDATE);
  handle('updates.install', {}, ({ updates }) => updates?.install() ?? NO_UPDATE);
  handle('updates.openDownload', anybody, ({ updates }) =>
    openExternal(updates?.current().download_url ?? BUILD.downloadPage),
  );
  handle('updates.hostVersion', anybody, ({ cloud }) => {
    const { ios, android } = cloud.platformStatus().downloads;
    return { version: platform().version, update_requested: null, store: { ios, android } };
  });
}
