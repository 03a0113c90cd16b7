/*
 * Prepares a full stock count that differs from the books on every line, then applies it in the
 * process that gets killed. The check opens the same folder again, resumes the count and waits
 * until the runner is idle. Consistency is asserted before and after resuming, because a half
 * applied count must already leave sound books.
 */
import { deepStrictEqual } from 'node:assert';
import { setImmediate } from 'node:timers/promises';

import { pathsWithin } from '../../main/platform/paths.ts';
import { runWithPlatform } from '../../main/platform/platform.ts';
import {
  countProgress,
  getCount,
  saveCountItems,
  startCount,
} from '../../main/services/inventory/counts/counts.ts';
import { resumeCountRuns } from '../../main/services/inventory/counts/job.ts';
import { assertConsistent } from '../../main/testing/consistency.ts';
import { createTestPlatform } from '../../main/testing/platform.ts';
import { openShop } from '../../main/testing/shop.ts';
import { stockKeeperOf } from '../../main/testing/stockKeeper.ts';
import { openApplication, type Scene, versionLeft } from './scene.ts';

const LINES = 400;
/**
 * Prepare starts the only count of a new shop, and act relies on it having this id.
 */
const COUNT_ID = 1;

/** A stock count is being applied. The next start finishes it, and every line is booked once. */
export const count: Scene = {
  name: 'count',
  prepare() {
    const shop = openShop();
    const [ctx, keeper] = [shop.ctx(), stockKeeperOf(shop)];
    shop.db.transaction(() => {
      // 10 in stock against 7 counted gives each line a difference to book. A line without one
      // couldn't show whether it was applied.
      for (let n = 0; n < LINES; n++) keeper.addProduct(`Item ${n}`, 10);
      const { id, items } = getCount(ctx, startCount(ctx, { kind: 'full' }));
      saveCountItems(ctx, {
        count_id: id,
        items: items.map((line) => ({ id: line.id, counted_quantity: 7 })),
      });
    });
    shop.db.close();
    return shop.folder;
  },
  async act(_, note) {
    const app = await openApplication();
    app.countRunner.start(COUNT_ID, null, false);
    let last = -1;
    while (app.countRunner.isRunning(COUNT_ID)) {
      const { applied } = countProgress(app.serviceContext(), COUNT_ID);
      // Notes only a change, since the killing moments are spread over the notes. The -1 lets a
      // progress of 0 be noted too.
      if (applied !== last) note(String(applied));
      last = applied;
      // Gives the runner its turn; without this pause the loop would hold the thread.
      await setImmediate();
    }
    await app.shutdown();
  },
  async check(folder) {
    versionLeft(pathsWithin(folder).database);
    // Several attempts are checked at the same time in one process, so each check runs with a
    // platform for its own folder.
    await runWithPlatform(createTestPlatform(folder), async () => {
      const app = await openApplication();
      assertConsistent(app.db);
      app.withRequest(() => resumeCountRuns.start(app));
      await app.countRunner.idle();
      const left = app.db
        .prepare(
          `SELECT (SELECT status FROM stock_counts) AS status,
             (SELECT COUNT(*) FROM stock_movements WHERE movement_type = 'count') AS booked,
             (SELECT COUNT(*) FROM inventory_levels WHERE quantity = 7) AS corrected`,
        )
        .get();
      assertConsistent(app.db);
      await app.shutdown();
      // A line applied again after the restart would give 401 bookings for 400 lines, and a
      // skipped one 399. The row is spread into a plain object because deepStrictEqual compares
      // prototypes as well.
      deepStrictEqual({ ...left }, { status: 'completed', booked: LINES, corrected: LINES });
    });
  },
};
