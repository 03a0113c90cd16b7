/*
 * Registers the public channels by which a computer without users finds, chooses and restores a
 * backup instead of being set up; stopping one is refused once it holds a business.
 */
import { handle } from '../../ipc/registry.ts';
import { assertNotSetUp } from './newComputer.ts';
import { chooseForSetUp, findOwnBackup, setUpFromBackup } from './setUpFromBackup.ts';

export function registerRestoreHandlers(): void {
  // A computer that is not set up has no users yet.
  const beforeSetUp = { public: true } as const;
  handle('onboarding.findBackup', beforeSetUp, findOwnBackup);
  handle('onboarding.chooseBackup', beforeSetUp, chooseForSetUp);
  handle('onboarding.restoreBackup', beforeSetUp, setUpFromBackup);
  handle('onboarding.stopRestore', beforeSetUp, (app) => {
    assertNotSetUp(app);
    app.restores.stop();
    return { ok: true as const };
  });
}
