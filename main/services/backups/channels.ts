/*
 * Connects the backup channels to the services that copy, list, check and restore the books, all
 * under one permission. Paths that come with a request pass through `ownPath` before a service
 * gets them. Making a copy runs in a fixed order of copying, pruning, audit entry and online copy,
 * while a restore goes through the context's `restores`, which can also stop it.
 */
import { existsSync, realpathSync } from 'node:fs';
import { dirname, resolve, sep } from 'node:path';
import { msg } from '../../../shared/i18n/descriptor.ts';

import { AppError } from '../../errors.ts';
import type { AppContext } from '../../host/context.ts';
import { handle } from '../../ipc/registry.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { platform } from '../../platform/platform.ts';
import { audit } from '../audit/audit.ts';
import { askToReplace, restoreAndRestart } from '../restore/restoreAndRestart.ts';
import { chooseBackupFile } from '../restore/setUpFromBackup.ts';
import { createBackup, listBackups, pruneBackups } from './backups.ts';
import { enterFoundBackups } from './foundBackups.ts';
import type { BackupAnswers, BackupEntry } from './records.ts';

const manage = { permission: 'backup.manage' } as const;

export function registerBackupHandlers(): void {
  handle('backup.list', manage, async ({ db }) => {
    // Has to finish first, since the list shows only what is in the log.
    await enterFoundBackups(db);
    return listBackups(db);
  });
  handle('backup.create', manage, backUpNow);
  handle('backup.chooseFile', manage, async () => ({ path: await chooseBackupFile() }));
  handle('backup.validate', manage, ({ restores }, { path }) => restores.check(ownPath(path)));
  handle('backup.restore', manage, restoreLocalCopy);
  handle('backup.stopRestore', manage, ({ restores }) => {
    restores.stop();
    return { ok: true as const };
  });
}

async function backUpNow(
  ctx: AppContext,
  { directory, kind = 'manual' }: ChannelData<'backup.create'>,
): Promise<BackupEntry> {
  const { backup } = ctx.settings();
  // The folder of the request comes before the one in the settings. With neither, null goes on to
  // `createBackup`, which takes the platform's own folder.
  const folder = directory ?? backup.directory;
  const entry = await createBackup(ctx.db, kind, folder && ownPath(folder));
  // Comes after the copy, so that the new one counts towards `keep` and an older one goes. When
  // copying throws, nothing is pruned.
  await pruneBackups(ctx.db, backup.keep);
  audit(ctx.serviceContext(), 'backup.created', 'backup', null, null, { path: entry.path });
  // Not awaited, so the answer doesn't wait for an upload.
  ctx.copyBackupOnline(entry.path);
  return entry;
}

async function restoreLocalCopy(
  ctx: AppContext,
  { path }: ChannelData<'backup.restore'>,
): Promise<BackupAnswers['backup.restore']> {
  const file = ownPath(path);
  const done = await ctx.restores.run((stop) =>
    restoreAndRestart(ctx, file, { stop, ask: askToReplace(ctx, 'shell.native.restore_title') }),
  );
  // Without a result no books were replaced, and the answer has no paths.
  return done ? { restored: true, from: done.restored, previous: done.previous } : { restored: false };
}
/** A host that serves a business to browsers lets it reach only its own folder; this computer's people reach all. */
function ownPath(requested: string): string {
  const host = platform();
  if (host.name !== 'web') return requested;
  const root = realpathSync(host.paths.userData);
  const target = resolve(requested);
  let probe = target;
  // `realpathSync` needs a path that exists, and a new folder doesn't yet. For /data/new/a.sqlite
  // without /data/new, the probe climbs to /data.
  while (!existsSync(probe)) probe = dirname(probe);
  // The separator keeps /data-old from passing as a part of /data.
  const inside = (path: string) => path === root || path.startsWith(root + sep);
  // The first test catches paths that climb out with dots, the second a link inside the folder
  // that leads elsewhere.
  if (inside(target) && inside(realpathSync(probe))) return target;
  throw new AppError('forbidden', msg('errors.unavailable.outside_storage'), undefined, 403);
}
