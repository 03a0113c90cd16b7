/*
 * Adjusts stock by one piece at a time through the dispatcher and, after a restart, counts the
 * pieces in the books. `act` and `check` share `press`, whose request key depends on nothing but
 * the number of the press, so `check` can repeat a request that an ended process already sent. The
 * number of notes tells `check` how far `act` came.
 */
import { insertRow } from '../../main/db/rows.ts';
import type { AppContext } from '../../main/host/context.ts';
import { dispatch } from '../../main/ipc/dispatch.ts';
import { registerAllHandlers } from '../../main/ipc/handlers.ts';
import { pathsWithin } from '../../main/platform/paths.ts';
import { runWithPlatform } from '../../main/platform/platform.ts';
import { assertConsistent } from '../../main/testing/consistency.ts';
import { createTestPlatform } from '../../main/testing/platform.ts';
import { openShop } from '../../main/testing/shop.ts';
import { openApplication, type Scene, versionLeft } from './scene.ts';

const PRESSES = 100;

/** Stock is booked piece by piece, and what got no answer is pressed again after the restart. */
export const request: Scene = {
  name: 'request',
  prepare() {
    const shop = openShop();
    insertRow(shop.ctx(), 'products', { name: 'Tea', cost_price: 100, selling_price: 200, track_stock: 1 });
    shop.db.close();
    return shop.folder;
  },
  async act(_, note) {
    registerAllHandlers();
    const app = await openApplication();
    for (let n = 1; n <= PRESSES; n++) {
      await press(app, n);
      // Noted after the answer, so a press without a note may still have been booked.
      note(String(n));
    }
    app.db.close();
  },
  async check(folder, noted) {
    versionLeft(pathsWithin(folder).database);
    await runWithPlatform(createTestPlatform(folder), async () => {
      const app = await openApplication();
      // With 37 notes `next` is 38, and 37, 38 and 38 are sent: an answered press, the one in
      // doubt, and that one again. The total must then be 38. Without notes, press 0 is skipped;
      // after all 100 the cap keeps the total at 100.
      const next = Math.min(noted.length + 1, PRESSES);
      for (const n of [next - 1, next, next]) if (n > 0) await press(app, n);
      const booked = app.db
        .prepare<{ movements: number; held: number; sent: number }>(
          `SELECT (SELECT COUNT(*) FROM stock_movements) AS movements,
                  (SELECT SUM(quantity) FROM inventory_levels) AS held,
                  (SELECT COUNT(*) FROM sync_queue WHERE entity = 'stock_movements') AS sent`,
        )
        .get()!;
      assertConsistent(app.db);
      app.db.close();
      for (const [what, count] of Object.entries(booked)) {
        if (count !== next) throw new Error(`${next} pieces were booked, and ${what} says ${count}`);
      }
    });
  },
};

/** One person's press of one button: it carries the same key however often it is sent. */
async function press(app: AppContext, n: number): Promise<void> {
  // One piece per press makes the movements, the quantity held and the queue entries the same
  // figure.
  const piece = {
    product_id: 1,
    quantity: 1,
    reason: 'adjustment',
    note: '',
    request_key: `press-${n}-of-tea`,
  };
  const reply = await dispatch(app, 'inventory.adjust', piece);
  if (!reply.ok) throw new Error(`Press ${n} was refused: ${reply.error.message}`);
}
