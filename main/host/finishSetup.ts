import { existsSync, readFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { now } from '../db/time.ts';
import { writeFileAtomic } from '../files.ts';
import { platform } from '../platform/platform.ts';
import { completeFromSyncedBooks } from '../services/onboarding/completeFromSyncedBooks.ts';
import { FINISH_SETUP_FILE } from '../services/restore/newComputer.ts';
import type { AppContext } from './context.ts';

/**
 * Books that came from another till hold a business, but this computer's own settings don't say so yet. A small
 * file, left by the program or by support, asks to finish the set-up from them; another one tells how it went.
 */
export function finishSetupIfAsked(ctx: AppContext): void {
  const { log, paths, deviceId } = platform();
  const request = join(paths.userData, FINISH_SETUP_FILE);
  if (!existsSync(request)) return;
  const before = ctx.settings();
  let answer: object | undefined;
  if (!before.onboarded) {
    try {
      const hint = JSON.parse(readFileSync(request, 'utf8'));
      const nobody = {
        db: ctx.db,
        user: null,
        branchId: null,
        deviceId: deviceId(),
        origin: { device: null, ip: null },
      };
      const business = completeFromSyncedBooks(nobody, hint);
      log.info(`Set up from the books the tills sent, as support asked: ${business.business_name}`);
      ctx.settingsChanged(before);
      answer = { ok: true, ...business };
    } catch (error) {
      log.warn('Setting up from the books the tills sent did not work', error);
      answer = { ok: false, message: error instanceof Error ? error.message : String(error) };
    }
  }
  try {
    if (answer) {
      writeFileAtomic(
        join(paths.userData, 'finish-setup-result.json'),
        JSON.stringify({ ...answer, at: now() }, null, 2),
      );
    }
    rmSync(request);
  } catch (error) {
    log.warn('The finish-setup ask could not be cleared', error);
  }
}
