/*
 * Syncs a till with a test server that already holds another till's sales, and checks that both
 * sets end up in the books once. `prepare` builds the two shops and leaves the other one's changes
 * as a file in the folder, from which `syncAll` fills a new server in `act` and again in `check`.
 * The uuids that were sent go into the notes, so `check` can add its own to them and see whether
 * each sale has left.
 */
import { deepStrictEqual, strictEqual } from 'node:assert';
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

import { insertRow } from '../../main/db/rows.ts';
import type { AppContext } from '../../main/host/context.ts';
import { pathsWithin } from '../../main/platform/paths.ts';
import { platform, runWithPlatform } from '../../main/platform/platform.ts';
import { openShift } from '../../main/services/cash/shifts.ts';
import { CloudServices } from '../../main/services/cloud/cloudServices.ts';
import type { UploadedChange } from '../../main/services/cloud/wire.ts';
import { recordMovement } from '../../main/services/inventory/movements.ts';
import { checkout } from '../../main/services/sales/checkout/checkout.ts';
import { updateSettings } from '../../main/services/settings/settings.ts';
import { startCloud } from '../../main/testing/cloud/index.ts';
import { assertConsistent } from '../../main/testing/consistency.ts';
import { createTestPlatform } from '../../main/testing/platform.ts';
import { openShop, type Shop } from '../../main/testing/shop.ts';
import { tillOf } from '../../main/testing/till.ts';
import { openApplication, type Scene, versionLeft } from './scene.ts';

/** On each of the two tills, which therefore give out the same receipt numbers. */
const SALES = 40;
const OTHER_TILL = 'other-till.json';

/**
 * Called once per till, so both have the same history in separate databases: 100 pieces in, 40
 * sold one at a time, 60 left. The caller closes the shop.
 */
function sellApart(): Shop {
  const shop = openShop({ modules: ['sync'] });
  const ctx = shop.ctx();
  const product_id = insertRow(ctx, 'products', {
    name: 'Tea',
    cost_price: 100,
    selling_price: 300,
    track_stock: true,
  });
  recordMovement(ctx, {
    product_id,
    warehouse_id: shop.warehouseId,
    movement_type: 'opening_stock',
    quantity: 100,
    unit_cost: 100,
  });
  openShift(ctx, 0, null);
  const lines = [{ key: 'tea', product_id, name: 'Tea', quantity: 1, unit_price: 300 }];
  for (let n = 0; n < SALES; n++) checkout(ctx, { lines, payments: [tillOf(shop).pay('cash', 300)] });
  return shop;
}

/** Syncs until nothing is left, with a server that holds the other till's changes. `heard` gets what each request sent. */
async function syncAll(app: AppContext, folder: string, heard: (uuids: string[]) => void): Promise<void> {
  const cloud = await startCloud();
  try {
    // Accepted before this till connects, so the other till's changes take the first `sent.length`
    // places in the server's log. The pull handler below counts on that.
    const sent: UploadedChange[] = JSON.parse(readFileSync(join(folder, OTHER_TILL), 'utf8'));
    for (const change of sent) cloud.sync.business().accept(change);
    // Reports the uuids before the request is handled, so a change is on record as sent even if
    // the process ends before the answer. A request without items reports an empty list.
    cloud.sync.options.network = ({ json }, handle) => {
      heard(json<{ items?: UploadedChange[] }>().items?.map(({ entity_uuid }) => entity_uuid) ?? []);
      return handle();
    };
    // The server dies with the process, and the next one numbers only the other till's changes alike.
    cloud.on('POST /api/sync/pull', (request) => {
      heard([]);
      // The cursor is a position in the log, and a page holds at most 10 changes. With 25 from the
      // other till the cursor goes 0, 10, 20, 25, and `has_more` is false at 25. The upper bound
      // leaves out what this till uploaded itself, which stands behind them in the log.
      const from = Number(request.json().cursor);
      const changes = cloud.sync.business().log.slice(from, Math.min(from + 10, sent.length));
      const position = from + changes.length;
      return {
        changes: changes.map(({ change }) => change),
        cursor: String(position),
        has_more: position < sent.length,
      };
    });
    app.cloud = new CloudServices(app, platform());
    app.cloud.saveAccount({ token: cloud.issueToken('corner-shop') });
    // Set on each call, because the address belongs to the server that was just started.
    updateSettings(app.serviceContext(), { sync: { server_url: cloud.url } });
    // Runs at least once even with nothing pending, so that the other till's changes are still
    // fetched. Any error ends the loop by throwing.
    do strictEqual((await app.sync.runOnce()).last_error, null);
    while (app.sync.status().pending > 0);
  } finally {
    await cloud.close();
  }
}

/** Killed while sending or reading. After the next start every sale has left or arrived, and none twice. */
export const sync: Scene = {
  name: 'sync',
  prepare() {
    const other = sellApart();
    // Reshapes the queue's rows into what the server accepts: the payload as an object instead of
    // text, and a device id that marks them as the other till's.
    const changes = other.db
      .prepare<{ payload_json: string }>(
        `SELECT idempotency_key, entity, entity_uuid, operation, payload_json, 'other' AS device_id FROM sync_queue ORDER BY id`,
      )
      .all()
      .map(({ payload_json, ...entry }) => ({ ...entry, payload: JSON.parse(payload_json) }));
    other.close();
    const shop = sellApart();
    writeFileSync(join(shop.folder, OTHER_TILL), JSON.stringify(changes));
    shop.db.close();
    return shop.folder;
  },
  async act(folder, note) {
    const app = await openApplication();
    await syncAll(app, folder, (uuids) => note(uuids.join(' ')));
    app.db.close();
  },
  async check(folder, noted) {
    versionLeft(pathsWithin(folder).database);
    await runWithPlatform(createTestPlatform(folder), async () => {
      const app = await openApplication();
      try {
        // Undoes the `join(' ')` in `act`. An empty note becomes an empty string, which matches no
        // sale.
        const uploaded = noted.flatMap((line) => line.split(' '));
        await syncAll(app, folder, (uuids) => uploaded.push(...uuids));
        const sales = app.db.prepare<{ uuid: string }>('SELECT uuid FROM sales').all();
        const stock = app.db.prepare<{ quantity: number }>('SELECT quantity FROM inventory_levels').all();
        strictEqual(sales.length, 2 * SALES);
        // Of the 80 sales, only this till's own 40 may be among the uploads. 39 would mean that
        // one never left, and more than 40 that a received sale was sent back. A sale that was
        // sent twice still counts once here.
        strictEqual(sales.filter(({ uuid }) => uploaded.includes(uuid)).length, SALES, 'A sale never left');
        // One row for each till's product. A movement applied twice would leave 59 instead of 60,
        // and a lost one 61.
        deepStrictEqual(
          stock.map(({ quantity }) => quantity),
          [100 - SALES, 100 - SALES],
        );
        assertConsistent(app.db);
      } finally {
        app.db.close();
      }
    });
  },
};
