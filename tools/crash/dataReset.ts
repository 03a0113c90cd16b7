/*
 * Loads sample data and clears it again for four rounds, noting each step once it has returned.
 * The check doesn't know where the kill fell, so it works out from the books whether they are
 * loaded or empty. It then compares that with the number of loads in the activity log and of
 * resets in the history. All three must tell the same story, and none may fall behind the notes.
 */
import { pathsWithin } from '../../main/platform/paths.ts';
import { runWithPlatform } from '../../main/platform/platform.ts';
import { remainingRows } from '../../main/services/dataReset/engine.ts';
import { RESET_GROUPS } from '../../main/services/dataReset/groups.ts';
import { appliedResets } from '../../main/services/dataReset/history.ts';
import { applyRemoteReset } from '../../main/services/dataReset/remote.ts';
import { performReset } from '../../main/services/dataReset/reset.ts';
import { demoSeedAvailable, seedDemo } from '../../main/services/demo/demo.ts';
import { assertConsistent } from '../../main/testing/consistency.ts';
import { createTestPlatform } from '../../main/testing/platform.ts';
import { openShop } from '../../main/testing/shop.ts';
import { openApplication, type Scene, versionLeft } from './scene.ts';

const ROUNDS = 4;
/** Both steps write to the activity log, so its size tells nothing. */
const GROUPS = RESET_GROUPS.map(({ key }) => key).filter((key) => key !== 'activity');

/**
 * Sample data is loaded and cleared in turns, by the owner and as by another device. Each step happens whole or not
 * at all, and a reset is noted as applied exactly when it has happened.
 */
export const dataReset: Scene = {
  name: 'dataReset',
  prepare() {
    const shop = openShop();
    shop.db.exec(`DELETE FROM users WHERE username <> 'owner'`);
    shop.db.close();
    return shop.folder;
  },
  async act(_, note) {
    const ctx = (await openApplication()).serviceContext();
    for (let round = 1; round <= ROUNDS; round++) {
      seedDemo(ctx, 'retail');
      note(`loaded ${remainingRows(ctx, GROUPS)}`);
      const reset_id = `reset-${round}`;
      // Rounds 1 and 3 reset as the owner does, 2 and 4 as a reset from another device. Each round
      // has its own id, so that every reset counts as a new one.
      if (round % 2 === 0) applyRemoteReset(ctx, { reset_id, groups: GROUPS, by: null });
      else performReset(ctx, GROUPS, { reset_id, backup: '', cloud: 'local_only' });
      note('cleared');
    }
    ctx.db.close();
  },
  async check(folder, noted) {
    versionLeft(pathsWithin(folder).database);
    await runWithPlatform(createTestPlatform(folder), async () => {
      const ctx = (await openApplication()).serviceContext();
      const rows = remainingRows(ctx, GROUPS);
      const loaded = !demoSeedAvailable(ctx);
      const resets = appliedResets(ctx).length;
      // These entries outlive the resets because GROUPS leaves the activity log out, so they count
      // the loads of all rounds.
      const loads = ctx.db.prepare(`SELECT 1 FROM audit_logs WHERE action = 'demo.seeded'`).all().length;
      assertConsistent(ctx.db);
      ctx.db.close();
      // Loaded books must hold exactly as many rows as the first load noted, which needs every
      // load to write the same number. That note is there, as a scene is killed only after a note.
      const whole = loaded ? `loaded ${rows}` === noted[0] : rows === 0;
      // Killed after the third note, the books may show 2 loads and 1 reset: the difference is 1
      // while loaded, and the sum 3 covers the notes. If the second reset was committed but not
      // yet noted, 2 and 2 give 0 for empty books, and 4 still covers 3.
      if (!whole || loads - resets !== Number(loaded) || loads + resets < noted.length) {
        throw new Error(
          `${rows} rows are left after ${loads} loads and ${resets} resets; answered: ${noted}`,
        );
      }
    });
  },
};
