import { basename, dirname, resolve } from 'node:path';

import { msg } from '../../../shared/i18n/descriptor.ts';
import { invalid } from '../../errors.ts';
import type { AppContext } from '../../host/context.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { platform } from '../../platform/platform.ts';
import { backupFolders, businessNameIn, latestBackupFiles } from '../backups/backupFiles.ts';
import { businessIn } from '../backups/backupLog.ts';
import { readCopy } from '../backups/inspect.ts';
import { isFromAnotherComputer } from '../backups/ownDevice.ts';
import { IS_IN_TOUCH, LAST_SALE } from './lastSale.ts';
import { assertNotSetUp, startOnCopy } from './newComputer.ts';
import type { FoundBackup, RestoreAnswers } from './records.ts';

/** The file that the person has chosen. No path comes from a page, since these channels are public. */
let chosen: string | null = null;

export async function chooseBackupFile(): Promise<string | null> {
  return platform().chooseFile({
    title: msg('shell.files.choose_backup'),
    extensionLabel: msg('shell.files.backup'),
    extensions: ['sqlite', 'db'],
  });
}

export async function chooseForSetUp(app: AppContext): Promise<RestoreAnswers['onboarding.chooseBackup']> {
  assertNotSetUp(app);
  chosen = await chooseBackupFile();
  return { chosen: chosen && basename(chosen) };
}

/** The newest copy that this computer made of a business, for one whose database is gone. */
export async function findOwnBackup(app: AppContext): Promise<FoundBackup | null> {
  assertNotSetUp(app);
  return (await newestOwnBackup())?.found ?? null;
}

async function newestOwnBackup(): Promise<{ path: string; found: FoundBackup } | null> {
  for (const { path, modified } of await latestBackupFiles(await backupFolders())) {
    const business_name = isFromAnotherComputer(path) ? null : businessNameIn(path);
    if (business_name !== null) return { path, found: { business_name, created_at: modified.toISOString() } };
  }
  return null;
}

export function setUpFromBackup(
  app: AppContext,
  { source }: ChannelData<'onboarding.restoreBackup'>,
): Promise<RestoreAnswers['onboarding.restoreBackup']> {
  assertNotSetUp(app);
  return app.restores.run(async (stop) => {
    const file = source === 'chosen' ? chosen : (await newestOwnBackup())?.path;
    if (!file) throw invalid(msg('errors.stored.backup_gone'));
    const questions = source === 'chosen' && {
      ask: (copy: string) => isRightBackup(file, copy),
      isComplete: (copy: string) => isComplete(file, copy),
    };
    return { restored: (await startOnCopy(app, file, { stop, ...questions })) !== null };
  });
}

const readLast = (copy: string) =>
  readCopy(copy, (connection) => ({
    last: connection.prepare(LAST_SALE).get(),
    isInTouch: connection.prepare(IS_IN_TOUCH).get() !== undefined,
  }));

/** A USB drive may hold the backups of a month. The last receipt tells people which one they have chosen. */
async function isRightBackup(file: string, copy: string): Promise<boolean> {
  const { last, isInTouch } = readLast(copy);
  return platform().confirm({
    title: msg('shell.native.restore_title'),
    message: msg('shell.native.restore_chosen', { business: businessNameIn(copy) ?? basename(file) }),
    detail: msg('shell.native.restore_chosen_detail', {
      number: String(last?.number ?? 'none'),
      date: String(last?.date),
      shared: isInTouch ? 'yes' : 'no',
      newer: (await newerBeside(file, businessIn(copy))) ?? 'none',
    }),
    confirmLabel: msg('shell.native.restore_and_restart'),
  });
}

/** A shop that moves to a new computer loses nothing. Its receipts can go on with the next number. */
async function isComplete(file: string, copy: string): Promise<boolean> {
  const { last, isInTouch } = readLast(copy);
  if (isInTouch || (await newerBeside(file, businessIn(copy)))) return false;
  return platform().confirm({
    title: msg('shell.native.restore_title'),
    message: msg('shell.native.restore_complete'),
    detail: msg('shell.native.restore_complete_detail', {
      number: String(last?.number ?? 'none'),
      date: String(last?.date),
    }),
    confirmLabel: msg('shell.native.restore_complete_yes'),
    cancelLabel: msg('shell.native.restore_complete_no'),
  });
}

/** The name of the newest backup of the business in the same folder, unless it is the file itself. */
async function newerBeside(file: string, business: string | undefined): Promise<string | null> {
  for (const { path } of await latestBackupFiles([dirname(file)])) {
    if (path === resolve(file)) break;
    try {
      if (businessIn(path) === business) return basename(path);
    } catch {
      // A damaged one is no better choice.
    }
  }
  return null;
}
