import { existsSync, realpathSync } from 'node:fs';
import { dirname, resolve, sep } from 'node:path';
import { msg } from '../../../shared/i18n/descriptor.ts';

import { AppError, invalid } from '../../errors.ts';
import type { AppContext } from '../../host/context.ts';
import { handle } from '../../ipc/registry.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { platform } from '../../platform/platform.ts';
import { audit } from '../audit/audit.ts';
import { createBackup, listBackups, pruneBackups } from './backups.ts';
import { validateBackup } from './inspection.ts';
import type { BackupAnswers, BackupEntry } from './records.ts';
import { restoreAndRestart } from './restore.ts';

const manage = { permission: 'backup.manage' } as const;

export function registerBackupHandlers(): void {
  handle('backup.list', manage, (ctx) => listBackups(ctx.db, ctx.settings().backup.keep));
  handle('backup.create', manage, backUpNow);
  handle('backup.validate', manage, (_, { path }) => validateBackup(ownPath(path)));
  handle('backup.restore', manage, (ctx, { path }) => confirmAndRestore(ctx, ownPath(path)));
}

async function backUpNow(
  ctx: AppContext,
  { directory, kind = 'manual' }: ChannelData<'backup.create'>,
): Promise<BackupEntry> {
  const { backup } = ctx.settings();
  const folder = directory ?? backup.directory;
  const entry = await createBackup(ctx.db, kind, folder && ownPath(folder));
  await pruneBackups(ctx.db, backup.keep);
  audit(ctx.serviceContext(), 'backup.created', 'backup', null, null, { path: entry.path });
  ctx.copyBackupOnline(entry.path);
  return entry;
}

/** The file is tested before anybody is asked, and again before the books close. */
async function confirmAndRestore(ctx: AppContext, path: string): Promise<BackupAnswers['backup.restore']> {
  const { ok, message } = await validateBackup(path);
  if (!ok) throw invalid(message);
  const confirmed = await platform().confirm({
    title: msg('shell.native.restore_title'),
    message: msg('shell.native.restore_replaces'),
    detail: msg('shell.native.restore_detail'),
    confirmLabel: msg('shell.native.restore_and_restart'),
  });
  if (!confirmed) return { restored: false };

  audit(ctx.serviceContext(), 'backup.restored', 'backup', null, null, { path });
  const { restored, previous } = await restoreAndRestart(ctx, path);
  return { restored: true, from: restored, previous };
}

/** A host that serves a business to browsers lets it reach only its own folder; this computer's people reach all. */
function ownPath(requested: string): string {
  const host = platform();
  if (host.name !== 'web') return requested;
  const root = realpathSync(host.paths.userData);
  const target = resolve(requested);
  let probe = target;
  while (!existsSync(probe)) probe = dirname(probe);
  const inside = (path: string) => path === root || path.startsWith(root + sep);
  if (inside(target) && inside(realpathSync(probe))) return target;
  throw new AppError('forbidden', msg('errors.unavailable.outside_storage'), undefined, 403);
}
