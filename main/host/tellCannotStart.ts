import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { errorText, isDiskFull } from '../errors.ts';
import { openLog } from '../platform/log.ts';
import { pathsWithin } from '../platform/paths.ts';
import { CannotStartError } from './cannotStart.ts';
import { openDesktop } from './desktop.ts';
import { displayOptions } from './launch.ts';

/**
 * Tells whoever pressed an icon, in a dialog, why nothing opens. It keeps its files in a folder of its own: the user
 * data may belong to a running copy, or be out of reach.
 */
export async function tellCannotStart(failure: unknown, args: string[]): Promise<void> {
  const display = displayOptions(args);
  if (display.headless) return;
  const { title, message } = reasonOf(failure);
  const paths = pathsWithin(mkdtempSync(join(tmpdir(), 'zorvaline-dialog-')));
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

function reasonOf(failure: unknown): CannotStartError {
  if (failure instanceof CannotStartError) return failure;
  return new CannotStartError(
    isDiskFull(failure)
      ? 'There is no space left on the disk. Free some space, then start Zorvaline again.'
      : errorText(failure),
  );
}
