/*
 * Turns a failed start into one of two outcomes, 'restart' or 'quit', by asking a person. A full
 * disk and books that are out of reach get a plain question before any repair or restore is tried.
 * Damaged books get a repair attempt next, and only then are a report recorded, backups looked up
 * and a menu shown in a loop. The order matters, because each stage relies on the earlier ones
 * having returned for their own cases. A choice that settles nothing leads back to the menu.
 */
import { existsSync } from 'node:fs';
import { readdir } from 'node:fs/promises';
import { dirname } from 'node:path';
import { BUILD } from '../../../shared/build.ts';
import { isDiskFull } from '../../errors.ts';
import { platform } from '../../platform/platform.ts';
import { backupFolders, findLatestGoodBackup } from '../../services/backups/backupFiles.ts';
import { inspectBooks, isFromNewerVersion } from '../../services/backups/inspection.ts';
import { isOutOfReach } from '../../sqliteErrors.ts';
import type { CrashReports } from '../problems/crashReports.ts';
import type { ReportDialogs } from '../problems/dialogs.ts';
import type { ProblemReport } from '../problems/report.ts';
import type { Dialogs, Question } from '../shell/dialogs.ts';
import { repairDatabase, restoreDatabase } from './restoreDatabase.ts';

export interface RecoverySurroundings {
  ask: Dialogs['ask'];
  /** Shows what is being done until the next question. */
  tell(message: string, detail: string): void;
  chooseFile: Dialogs['chooseFile'];
  reports: CrashReports;
  dialogs: ReportDialogs;
  /** The books may still be open from the start that failed. */
  closeDatabase(): unknown;
}

/**
 * `act` ends the recovery by giving an outcome; undefined means that nothing was settled and the
 * menu is asked again.
 */
type Choice = { label: string; act(): Promise<'restart' | 'quit' | undefined> };

const TITLE = 'Zorvaline could not start';

/** When the books can't be opened, a person chooses what happens. Every choice but the last two comes back here. */
export async function startupRecovery(
  error: unknown,
  surroundings: RecoverySurroundings,
): Promise<'restart' | 'quit'> {
  const { ask, chooseFile, reports, closeDatabase } = surroundings;
  const { database, backups } = platform().paths;
  // Closing comes first because the inspection, the repair and the restore below all work on the
  // file by its path.
  try {
    await closeDatabase();
  } catch {
    // They were never opened.
  }
  // Checking a database and writing a report need space too.
  const askForSpace = () =>
    askToTryAgain(ask, {
      message: 'There is no space left on the disk.',
      detail: `Your business data is safe, but it can only be opened when there is some space on the disk that holds it:\n${dirname(database)}\n\nDelete or move what you don't need there, then try again.`,
    });
  if (isDiskFull(error)) return askForSpace();
  // No backup may take the place of data that is sound.
  const check = !isOutOfReach(error) && existsSync(database) ? await inspectBooks(database) : undefined;
  // `check` is undefined in two cases: the error itself says the books are out of reach, or there
  // is no database file. Only the first ends here; a missing file goes on to the menu, where a
  // backup can be put in its place. An inspection that could not finish proves nothing about
  // damage, so it counts as out of reach too.
  if (isOutOfReach(error) || check?.unfinished) {
    return askToTryAgain(ask, {
      message: 'Zorvaline cannot reach your business data.',
      detail: `Another program is using it, or Zorvaline is not allowed to change it:\n${database}\n\nClose programs that may have it open, for instance for backups or synchronization, or restart the computer. Then try again.`,
    });
  }
  const showMessage = (question: Pick<Question, 'kind' | 'title' | 'message' | 'detail'>) =>
    ask({ ...question, buttons: ['OK'], defaultButton: 0, cancelButton: 0 });
  // Undefined both for sound books and for a missing file, so it must not be read as "sound";
  // `check?.ok` tells the two apart.
  const damage = check?.ok === false ? check.message : undefined;
  if (damage !== undefined) {
    surroundings.tell(
      'Your business data file is damaged.',
      'Zorvaline is looking for the best way to go on. This can take some minutes.',
    );
    // The repair comes before any backup is looked up, because it can keep newer records than a
    // backup has. There are three ways on: a path in `kept` restarts, a full disk asks for space,
    // and anything else falls through to the menu.
    try {
      // Changed only when the repair asks about doubtful records. If it never has to ask, this
      // stays true and the message may promise all records.
      let complete = true;
      const kept = await repairDatabase(database, (doubtful) => {
        complete = false;
        return acceptRepair(ask, doubtful);
      });
      if (kept) {
        platform().log.info(`Made the damaged indexes anew (${damage}); the previous file is in ${kept}`);
        await showMessage({
          kind: 'info',
          title: 'Business data repaired',
          message: complete
            ? 'Zorvaline will now restart with all your records.'
            : 'Zorvaline will now restart.',
          detail: `Your business data file was damaged only where it can be made anew from your records. The damaged file was kept in:\n${kept}`,
        });
        return 'restart';
      }
    } catch (failure) {
      platform().log.error('The business data could not be repaired', failure);
      if (isDiskFull(failure)) return askForSpace();
    }
  }
  // Recorded only after the ways out above, so a full disk, unreachable books or a successful
  // repair add no report here. Without a report the menu has no choice to send one.
  const report = reports.record('startup', error);
  // Folders are gathered only for damaged books. Otherwise the list is empty, which also means
  // that no folder can count as closed further down.
  const folders = damage === undefined ? [] : await backupFolders();
  const backup = await findLatestGoodBackup(folders);
  const time = backup?.modified.toLocaleString(undefined, { dateStyle: 'medium', timeStyle: 'short' });
  // Sound books win over any backup. A backup that is not ok gives false and a missing one
  // undefined, and both skip the version check. When the data is newer than the program, the
  // question below returns before the menu, so no restore is offered.
  const newestSound = check?.ok ? database : backup?.ok && backup.path;
  if (newestSound && isFromNewerVersion(newestSound)) {
    const found = check?.ok
      ? 'Your business data is safe.'
      : `Your business data file appears to be damaged (${damage}). The newest good backup, from ${time}, can be restored after the update.`;
    return askToTryAgain(ask, {
      message: 'Your business data comes from a newer version of Zorvaline.',
      detail: `${found}\n\nInstall the newest version of Zorvaline on this computer, then start it again.`,
    });
  }

  // A failure is shown and then swallowed: undefined brings the menu back, so another backup can
  // be tried.
  async function restore(path: string): Promise<'restart' | undefined> {
    try {
      // `quarantined` is empty when there was no previous file; the log then says so and the
      // message leaves out its detail.
      const { restored, quarantined, message } = await restoreDatabase(path, database);
      const kept = quarantined ?? 'nowhere (there was none)';
      platform().log.info(`Recovered from ${restored} (${message}); the previous file is in ${kept}`);
      await showMessage({
        kind: 'info',
        title: 'Backup restored',
        message: 'Zorvaline will now restart with the restored data.',
        detail: quarantined ? `The file that would not open was kept in:\n${quarantined}` : undefined,
      });
      return 'restart';
    } catch (failure) {
      platform().log.error('Restoring a backup at startup failed', failure);
      await showMessage({
        kind: 'error',
        title: 'That backup could not be restored',
        message: messageOf(failure),
        detail: 'Your data was not changed. Try another backup, or send a report to support.',
      });
      return undefined;
    }
  }

  // A failing disk says the same as one that has come loose.
  const isUnread = damage !== undefined && /disk I\/O/i.test(damage);
  // The answers stand in the order of `folders`, which the lookup by index below needs.
  const closed = await Promise.all(folders.map(isUnreadable));
  // Without any backup yet, the program's own folder doesn't exist.
  const closedFolder = folders.find((folder, i) => closed[i] && (folder !== backups || existsSync(folder)));
  // Trouble that may pass: a read error from the disk, a newest backup that cannot be read now, or
  // a closed folder. For instance, damage reported as "disk I/O error" puts 'Try again' first in
  // the menu, ahead of any restoring.
  const mayPass = isUnread || backup?.ok === false || closedFolder !== undefined;
  // The order counts: the number of the pressed button picks from this list, the first entry is
  // the default and the last one, 'Quit', is the cancel button. With no passing trouble, no good
  // backup and no report, two entries are left: 0 chooses a file and 1 quits.
  const choices: Choice[] = [
    ...(mayPass ? [{ label: 'Try again', act: async () => 'restart' as const }] : []),
    ...(backup?.ok ? [{ label: `Restore the backup from ${time}`, act: () => restore(backup.path) }] : []),
    {
      label: 'Restore from another backup file…',
      // Leaving the file choice without a file gives undefined, so the menu returns.
      async act() {
        const filter = { label: 'Zorvaline backup', extensions: ['sqlite', 'db'] };
        const chosen = await chooseFile('Choose a Zorvaline backup', filter, backups);
        return chosen ? restore(chosen) : undefined;
      },
    },
    ...(report
      ? [{ label: 'Send a report to support', act: () => sendReport(report, showMessage, surroundings) }]
      : []),
    { label: 'Quit', act: async () => 'quit' },
  ];
  for (;;) {
    const { button } = await ask({
      kind: 'error',
      title: TITLE,
      message:
        damage === undefined ? 'Zorvaline could not start.' : 'Zorvaline could not open your business data.',
      detail: describe(),
      buttons: choices.map(({ label }) => label),
      defaultButton: 0,
      cancelButton: choices.length - 1,
    });
    // A button number outside the list gives undefined as well, and the question is asked again
    // instead of ending the recovery.
    const outcome = await choices[button]?.act();
    if (outcome) return outcome;
  }

  // Goes through the cases in turn: no damage, damage without a backup, a backup that cannot be
  // read, a good backup. Each one returns, so the later texts can rely on the earlier cases being
  // ruled out.
  function describe(): string {
    if (damage === undefined) {
      // A `check` that exists here is a sound one: an unfinished one has returned long before, and
      // a failed one would have set `damage`.
      const found = check
        ? 'Your business data checks out, so restoring a backup is probably not needed. '
        : '';
      return `${found}Please send a report so support can help.\n\n${messageOf(error)}`;
    }
    const found = isUnread
      ? `Your business data file cannot be read (${damage})`
      : `Your business data file appears to be damaged (${damage})`;
    // Both warnings can apply at once. Those that don't are false or undefined and are filtered
    // out, so an empty text remains when neither does.
    const first = [
      isUnread &&
        '\n\nThe file itself may be sound: restart the computer and try again before you restore anything.',
      closedFolder &&
        `\n\nNewer backups may be in a folder that cannot be read now:\n${closedFolder}\nPlug in its drive or give yourself access to it, then try again before you restore anything.`,
    ]
      .filter(Boolean)
      .join('');
    if (!backup) {
      return `${found}, and no usable backup was found in the backup folder.${first}\n\nIf you have a backup elsewhere (a USB drive, or a folder chosen in Settings), restore from it. Otherwise please send a report to support.`;
    }
    if (!backup.ok) {
      return `${found}, and the newest backup, from ${time}, cannot be read now (${backup.message}):\n${backup.path}\n\nClose programs that may have it open, or restart the computer. Then try again. An older backup would lack what was sold since.`;
    }
    const clock = backup.isMisdated
      ? " Others have a later date, but only because this computer's clock was wrong."
      : '';
    return `${found}.${first}\n\nThe newest good backup is from ${time} (${backup.message}).${clock} Restoring it brings back everything up to that moment. The damaged file is kept aside, not deleted, so support can try to rescue anything newer.`;
  }
}

/** Any backup would lack more than these few records. */
async function acceptRepair(ask: Dialogs['ask'], doubtful: string[]): Promise<boolean> {
  // Cancelling is button 1 and so counts as a refusal; only the first button lets the repair go
  // on.
  const { button } = await ask({
    kind: 'warning',
    title: TITLE,
    message: 'Your business data file is damaged, but it can be repaired.',
    detail: `Everything up to now is kept. Only these records may be missing or out of date afterwards, so please check them:\n${firstOf(doubtful)}`,
    buttons: ['Repair the data', 'Show other choices'],
    defaultButton: 0,
    cancelButton: 1,
  });
  return button === 0;
}

/**
 * With 15 records and a limit of 12 this gives 12 lines and "and 3 more"; exactly 12 records get
 * no extra line.
 */
function firstOf(records: string[], limit = 12): string {
  const more = records.length > limit ? [`and ${records.length - limit} more`] : [];
  return [...records.slice(0, limit), ...more].join('\n');
}

/**
 * Both outcomes become a boolean, so one folder that fails to open, or is missing, cannot reject
 * the `Promise.all` that checks them together.
 */
const isUnreadable = (folder: string) =>
  readdir(folder).then(
    () => false,
    () => true,
  );

/**
 * Nothing is tried again in here: 'Try again' is handed back as 'restart', and the whole start
 * runs anew.
 */
async function askToTryAgain(
  ask: Dialogs['ask'],
  why: Pick<Question, 'message' | 'detail'>,
): Promise<'restart' | 'quit'> {
  const { button } = await ask({
    kind: 'error',
    title: TITLE,
    ...why,
    buttons: ['Try again', 'Quit'],
    defaultButton: 0,
    cancelButton: 1,
  });
  return button === 0 ? 'restart' : 'quit';
}

/**
 * Gives undefined after success and failure alike, so the person returns to the menu and still has
 * to choose how to go on.
 */
async function sendReport(
  report: ProblemReport,
  showMessage: (question: Pick<Question, 'kind' | 'title' | 'message' | 'detail'>) => Promise<unknown>,
  { reports, dialogs }: RecoverySurroundings,
): Promise<undefined> {
  const result = await reports.send(report.id);
  if (result.ok) {
    await showMessage({
      kind: 'info',
      title: 'Report sent',
      message: result.reference
        ? `Zorvaline support has your report. Your reference is ${result.reference}.`
        : 'Zorvaline support has your report.',
    });
    return;
  }
  await showMessage({
    kind: 'warning',
    title: 'Report not sent',
    message: result.retry
      ? 'Zorvaline could not be reached. The report is saved and will be sent once the app starts with a connection.'
      : `The report could not be sent: ${result.error}`,
    detail: `You can also email ${BUILD.supportAddress}.`,
  });
  // A report that will be sent later needs no second way; email is turned to only when no retry
  // will follow.
  if (!result.retry) await dialogs.emailInstead(report);
}

const messageOf = (error: unknown) => (error instanceof Error ? error.message : String(error));
