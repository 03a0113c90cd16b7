/*
 * Opens and closes cash shifts one after the other, calling the services directly, and checks that
 * the closed shifts and the journal entries are equal in number. A note follows each close, so
 * after the restart there must be at least as many closed shifts as notes.
 */
import { pathsWithin } from '../../main/platform/paths.ts';
import { runWithPlatform } from '../../main/platform/platform.ts';
import { closeShift, openShift } from '../../main/services/cash/shifts.ts';
import { assertConsistent } from '../../main/testing/consistency.ts';
import { createTestPlatform } from '../../main/testing/platform.ts';
import { openShop } from '../../main/testing/shop.ts';
import { openApplication, type Scene, versionLeft } from './scene.ts';

const SHIFTS = 50;

/** Shifts open and close short. No shift is ever closed without its journal entry, nor the other way round. */
export const shift: Scene = {
  name: 'shift',
  prepare() {
    const shop = openShop();
    shop.db.close();
    return shop.folder;
  },
  async act(_, note) {
    const app = await openApplication();
    for (let n = 1; n <= SHIFTS; n++) {
      // Opened with 500 and counted at 400, each shift is 100 short, which gives the close a
      // difference to post.
      openShift(app.serviceContext(), 500);
      closeShift(app.serviceContext(), { actual_cash: 400 });
      note(String(n));
    }
    app.db.close();
  },
  async check(folder, noted) {
    versionLeft(pathsWithin(folder).database);
    await runWithPlatform(createTestPlatform(folder), async () => {
      const { db } = await openApplication();
      const { closed, posted } = db
        .prepare<{ closed: number; posted: number }>(
          `SELECT (SELECT COUNT(*) FROM cash_shifts WHERE status = 'closed') AS closed,
                  (SELECT COUNT(*) FROM journal_entries) AS posted`,
        )
        .get()!;
      assertConsistent(db);
      db.close();
      // With 20 notes, 21 closed and 21 posted is fine: the last close was stored before its note
      // got out. 19 closed would be a lost one, and 21 closed with 20 posted half of one. A shift
      // that is still open isn't counted.
      if (closed < noted.length || posted !== closed) {
        throw new Error(
          `${noted.length} closes were answered, ${closed} are stored and ${posted} are posted`,
        );
      }
    });
  },
};
