import { mkdirSync, writeFileSync } from 'node:fs';
import { platform } from '../platform/platform.ts';
import { previousPath } from '../services/backups/restore.ts';
import type { AppContext } from './context.ts';
import type { Dialogs } from './shell/dialogs.ts';

/**
 * Ends the work on a data folder that another computer has started to use, before either replaces the other's sales. What
 * this computer has recorded is kept among the backups. The program then has to exit without closing the database.
 */
export async function leaveFolder(
  context: AppContext,
  { ask }: Pick<Dialogs, 'ask'>,
  computer: string,
): Promise<void> {
  const { log } = platform();
  log.warn(`The computer "${computer}" has started to work with the same data folder`);
  const language = context.screenTranslator();
  const { t } = language;
  context.restores.refuseAsTakenOver();
  await context.endWork();
  const path = keepOwnCopy(context);
  const kept = path === null ? [] : [t('shell.native.taken_over_kept', { path })];
  await ask({
    kind: 'warning',
    title: t('shell.native.taken_over_title'),
    message: t('shell.native.taken_over_title'),
    detail: [t('shell.native.taken_over_detail', { computer }), ...kept].join('\n\n'),
    buttons: [t('common.actions.close')],
    defaultButton: 0,
    cancelButton: 0,
    language,
  });
}

/** From the open connection: the file under the database's name may be the other computer's by now. */
function keepOwnCopy({ db }: AppContext): string | null {
  const copy = previousPath();
  try {
    mkdirSync(platform().paths.backups, { recursive: true });
    // Whoever can read a copy can read the people's PINs out of it.
    writeFileSync(copy, '', { mode: 0o600 });
    db.prepare('VACUUM INTO ?').run(copy);
    // Closing would delete the log under the database's name, which may be the other's. Our own is left there empty.
    db.exec('PRAGMA wal_checkpoint(TRUNCATE)');
    return copy;
  } catch (error) {
    platform().log.error('What this computer has recorded could not be copied', error);
    return null;
  }
}
