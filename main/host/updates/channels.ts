import { BUILD } from '../../../shared/build.ts';
import { handle } from '../../ipc/registry.ts';
import { platform } from '../../platform/platform.ts';
import { openExternal } from '../../services/app/files.ts';

const anybody = { public: true } as const;

export function registerUpdateHandlers(): void {
  handle('updates.status', anybody, ({ updates }) => updates.current());
  handle('updates.check', anybody, ({ updates }) => updates.check());
  handle('updates.download', {}, ({ updates }) => updates.downloadNow());
  handle('updates.install', {}, ({ updates }) => updates.install());
  handle('updates.openDownload', anybody, ({ updates }) =>
    openExternal(updates.current().download_url ?? BUILD.downloadPage),
  );
  handle('updates.hostVersion', anybody, ({ cloud }) => {
    const { ios, android } = cloud.platformStatus().downloads;
    return { version: platform().version, update_requested: null, store: { ios, android } };
  });
}
