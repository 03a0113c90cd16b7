/*
 * Tells the person that the program can't start because a running copy stays silent. The words go
 * to the terminal first and then, unless the options say headless, into a dialog of a desktop that
 * lives only as long as the question.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { openLog } from '../platform/log.ts';
import { pathsWithin } from '../platform/paths.ts';
import { type DesktopOptions, openDesktop } from './desktop.ts';

const MESSAGE = 'Zorvaline is already running, but it does not answer.';
const ADVICE =
  'It may be busy with an update of your data, so wait a minute and try again. If that does not help, restart the computer.';

/** Says so in the terminal and, for whoever pressed an icon, in a dialog. The running copy's files stay untouched. */
export async function reportNotAnswering(
  options: Pick<DesktopOptions, 'headless' | 'ownDialogs'>,
): Promise<void> {
  console.error(`${MESSAGE} ${ADVICE}`);
  if (options.headless) return;
  // A new folder for each call keeps this desktop's log away from the folder that the other copy
  // holds.
  const paths = pathsWithin(mkdtempSync(join(tmpdir(), 'zorvaline-dialog-')));
  const { shell } = openDesktop({
    ...options,
    paths,
    log: openLog({ folder: paths.logs, console: 'problems' }),
  });
  try {
    await shell.ask({
      kind: 'warning',
      title: 'Zorvaline does not answer',
      message: MESSAGE,
      detail: ADVICE,
      buttons: ['Close'],
      defaultButton: 0,
      cancelButton: 0,
    });
  } finally {
    // The desktop closes first, since files still in use can keep the folder from being deleted.
    await shell.close();
    rmSync(paths.userData, { recursive: true, force: true, maxRetries: 10 });
  }
}
