import { msg } from '../../../shared/i18n/descriptor.ts';
import { sayAgain } from '../../../shared/i18n/sayAgain.ts';
import { now } from '../../db/time.ts';
import type { AppContext } from '../../host/context.ts';
import { platform } from '../../platform/platform.ts';
import { businessNameIn } from '../backups/backupFiles.ts';
import { isOwnDevice, makerOf } from '../backups/ownDevice.ts';
import { restoringPath } from '../backups/rebuild.ts';
import {
  previousPath,
  type RestoredDatabase,
  removeStaged,
  replaceDatabase,
  stageCopy,
} from '../backups/restore.ts';
import { keepLinks } from '../link/linkSettings.ts';
import { moneyText } from '../settings/moneyText.ts';
import { prepareBroughtInCopy } from './broughtInCopy.ts';
import { carryOn } from './carryOn.ts';
import { hasReplaced, leaveNote, undoesReset, workMissingIn } from './restoreNote.ts';

export type RestoreOptions = {
  stop?: AbortSignal;
  /** Asks the person at the till once everything is ready. `check` is what was found in the copy. */
  ask?: (copy: string, check: string) => Promise<boolean>;
  /** Whether nothing was recorded after the copy. Where its own computer isn't asked, only people know. */
  isComplete?: (copy: string) => Promise<boolean>;
  /** For an online copy, whose computer the service knows. Otherwise the copy itself tells. */
  isForeign?: boolean;
  /** Whether another computer's unsent changes are sent from here: it may be lost, and they with it. */
  keepUnsent?: boolean;
  /** May still refuse. */
  beforeClosing?: () => void;
  beforeRestart?: (copy: { setUp: boolean }) => void;
};

/**
 * Replaces the running program's database with a copy of `file`, and restarts on it. Everything that takes long comes
 * first, while people go on working; from the confirmation on no request is accepted. Null when nothing was restored.
 */
export async function restoreAndRestart(
  app: AppContext,
  file: string,
  { stop, ask, isComplete, isForeign, keepUnsent = true, beforeClosing, beforeRestart }: RestoreOptions = {},
): Promise<RestoredDatabase | null> {
  const { host } = app.cloud;
  const copy = restoringPath(host.paths.database);
  let closed = false;
  try {
    const check = await stageCopy(file, copy, stop);
    const foreign = isForeign ?? isFromAnotherComputer(app, copy);
    const { setUp } = foreign ? prepareBroughtInCopy(copy, { keepUnsent }) : { setUp: true };
    if (ask && !(await ask(copy, check))) return null;
    const complete = isComplete ? await isComplete(copy) : hasReplaced(app.db, file);
    if (stop?.aborted) return null;
    beforeClosing?.();

    app.restores.setClosing(true);
    const previous = previousPath();
    const at = now();
    carryOn(copy, app.db.path, { isComplete: complete });
    leaveNote(app.serviceContext(), copy, { file, previous, at, isComplete: complete });
    keepLinks(copy, app.db.path);
    closed = true;
    await app.shutdown();
    await replaceDatabase(copy, previous);
    beforeRestart?.({ setUp });
    host.log.info(`Database restored from ${file}; previous copy kept at ${previous}`);
    return { restored: file, previous };
  } catch (error) {
    if (stop?.aborted && !closed) return null;
    throw error;
  } finally {
    // Also after a failure, which leaves the old database closed. When a linked till asked, `platform()` is that till.
    if (closed) host.restart();
    else {
      if (app.restores.isClosing) app.restores.setClosing(false);
      await removeStaged(copy);
    }
  }
}

function isFromAnotherComputer({ db }: AppContext, copy: string): boolean {
  const maker = makerOf(copy);
  return maker !== null && !isOwnDevice(db, maker);
}

/** The question before the records of this computer are replaced, which says what is lost. */
export function askToReplace(
  app: AppContext,
  title: 'shell.native.restore_title' | 'shell.native.restore_online_title',
): RestoreOptions['ask'] {
  return (copy, check) => {
    const { sales, amount, others } = workMissingIn(app.db, copy);
    const sharing = undoesReset(app.serviceContext(), copy) ? 'reset' : 'yes';
    return platform().confirm({
      title: msg(title),
      message: msg('shell.native.restore_replaces'),
      detail: msg('shell.native.restore_detail', {
        what: [businessNameIn(copy), sayAgain(app.screenTranslator(), check)].filter(Boolean).join(' · '),
        count: String(sales),
        amount: moneyText(app.db, amount),
        others: others ? sayAgain(app.screenTranslator(), others) : 'none',
        shared: app.sync.status().enabled ? sharing : 'no',
      }),
      confirmLabel: msg('shell.native.restore_and_restart'),
    });
  };
}
