import { existsSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { errorText, isDiskFull } from '../errors.ts';
import { openLog } from '../platform/log.ts';
import { pathsWithin } from '../platform/paths.ts';
import { CannotStartError, noSpaceLeft } from './cannotStart.ts';
import { openDesktop } from './desktop.ts';
import { displayOptions } from './launch.ts';
import { hasRoomForProfile } from './shell/profile.ts';

/**
 * Tells whoever pressed an icon, in a dialog, why nothing opens. It keeps its files in a folder of its own: the user
 * data may belong to a running copy, or be out of reach.
 */
export async function tellCannotStart(failure: unknown, args: string[]): Promise<void> {
  const display = displayOptions(args);
  if (display.headless) return;
  const { title, message } = reasonOf(failure);
  const paths = pathsWithin(mkdtempSync(join(temporaryFolder(), 'zorvaline-dialog-')));
  const { shell } = openDesktop({
    ...display,
    paths,
    log: openLog({ folder: paths.logs, console: 'problems' }),
  });
  try {
    await shell.ask({
      kind: 'warning',
      title,
      message: title,
      detail: message,
      buttons: ['Close'],
      defaultButton: 0,
      cancelButton: 0,
    });
  } finally {
    await shell.close();
    rmSync(paths.userData, { recursive: true, force: true, maxRetries: 10 });
  }
}

/** The usual one may be on the disk that is full; Linux has others in memory. */
function temporaryFolder(): string {
  const folders = [tmpdir(), process.env.XDG_RUNTIME_DIR, '/dev/shm'];
  return folders.find((folder) => folder && existsSync(folder) && hasRoomForProfile(folder)) ?? tmpdir();
}

function reasonOf(failure: unknown): CannotStartError {
  if (failure instanceof CannotStartError) return failure;
  return isDiskFull(failure) ? noSpaceLeft() : new CannotStartError(errorText(failure));
}
