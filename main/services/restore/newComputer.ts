import { join } from 'node:path';

import { msg } from '../../../shared/i18n/descriptor.ts';
import { AppError } from '../../errors.ts';
import { writeFileAtomic } from '../../files.ts';
import type { AppContext } from '../../host/context.ts';
import { platform } from '../../platform/platform.ts';
import type { RestoredDatabase } from '../backups/restore.ts';
import { type RestoreOptions, restoreAndRestart } from './restoreAndRestart.ts';

export const FINISH_SETUP_FILE = 'finish-setup.json';

/** Some channels are public, so they must never touch a computer that holds a business. */
export function assertNotSetUp(app: AppContext): void {
  if (app.settings().onboarded) {
    throw new AppError('already_onboarded', msg('errors.web.already_set_up'), undefined, 409);
  }
}

/** Puts a copy of a business in place of a new computer's empty database, and restarts on it. */
export function startOnCopy(
  app: AppContext,
  path: string,
  options: Pick<RestoreOptions, 'stop' | 'ask' | 'isComplete' | 'isForeign' | 'keepUnsent'> = {},
): Promise<RestoredDatabase | null> {
  return restoreAndRestart(app, path, {
    ...options,
    // The copy took a while to come, and the wizard may have been finished meanwhile.
    beforeClosing: () => assertNotSetUp(app),
    beforeRestart: ({ setUp }) => setUp || askToFinishSetup(),
  });
}

/** Makes the next start finish the set-up from the database that was just brought in. */
function askToFinishSetup(): void {
  writeFileAtomic(join(platform().paths.userData, FINISH_SETUP_FILE), '{}');
}
