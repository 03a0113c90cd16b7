/*
 * Times three parts of syncing: storing a page of received changes beside plain inserts, working
 * through a long backlog from a local server, and carrying a fresh sale from one till to another.
 * The first two share a large shop and one generator of sales, whose version counter runs on, so
 * that receipt numbers don't repeat. They must run in this order, because the page test counts
 * arrived sales from nothing, while the backlog test counts only the growth. The third opens a
 * pair of shops of its own.
 */
import { deepStrictEqual, strictEqual } from 'node:assert';
import { randomUUIDv7 } from 'node:crypto';
import { monitorEventLoopDelay } from 'node:perf_hooks';
import type { DatabaseSync, SQLInputValue } from 'node:sqlite';
import { setTimeout as sleep } from 'node:timers/promises';

import type { SyncChange } from '../../main/services/cloud/wire.ts';
import { applyChange } from '../../main/services/sync/arrival/applyChange.ts';
import { syncJob } from '../../main/services/sync/host.ts';
import { PULL_CURSOR, writeState } from '../../main/services/sync/state.ts';
import { startCloud } from '../../main/testing/cloud/index.ts';
import type { Shop } from '../../main/testing/shop.ts';
import { openSyncedShops } from '../../main/testing/syncedShops.ts';
import { tillOf } from '../../main/testing/till.ts';
import type { BenchRow } from './bench.ts';
import { openLargeShop } from './largeShop.ts';
import { compareWithFloor, LONGEST_STALL, median, openFloorConnection } from './measure.ts';

/** A sale of two lines is four changes, so this is a page of 200, as the stand-in sends them. */
const SALES_PER_PAGE = 50;
const CATCH_UP_PAGES = 500;

type Row = Record<string, SQLInputValue>;

export async function benchSync(): Promise<BenchRow[]> {
  const shop = await openLargeShop({ modules: ['sync'] });
  try {
    const nextPage = await pagesOfSales(shop);
    return [
      ...(await applyPages(shop, nextPage)),
      ...(await catchUp(shop, nextPage)),
      await saleToOtherTill(),
    ];
  } finally {
    shop.close();
  }
}

/** Copies of what a real sale sends, each with its own numbers and with products from all over the catalogue. */
async function pagesOfSales(shop: Shop): Promise<() => SyncChange[]> {
  const till = tillOf(shop);
  await till.openShifts(['owner']).catch(() => 'One is open already');
  const goods = [await till.product(), await till.product()];
  // Clears whatever the shift and the products queued, so that the query below finds the sale's
  // own rows alone.
  shop.db.exec('DELETE FROM sync_queue');
  const { sale } = await till.sell(
    goods.map((product) => till.line(product)),
    [till.pay('cash', 2000)],
  );
  const sent = shop.db
    .prepare<{ entity: string; entity_uuid: string; payload_json: string }>(
      `SELECT * FROM sync_queue WHERE entity <> 'accounts' ORDER BY id`,
    )
    .all();
  // Later steps lean on this order: the journal entry is read as `sent[3]`, and pages are sorted
  // by it.
  deepStrictEqual(
    sent.map(({ entity }) => entity),
    ['sales', 'stock_movements', 'stock_movements', 'journal_entries'],
  );
  shop.db.exec('DELETE FROM sync_queue');
  const sold = goods.map(({ id }) => till.value<string>('SELECT uuid FROM products WHERE id = ?', id));
  const products = shop.db
    .prepare<{ uuid: string; cost_price: number }>('SELECT uuid, cost_price FROM products')
    .all();
  const entryNumber = JSON.parse(sent[3]!.payload_json).entry_no;
  let version = 0;

  function anotherSale(): SyncChange[] {
    // `version` grows by four with each sale, so the picks jump through the catalogue. With 10,000
    // products the first sale takes places 0 and 7919, and the second, at version 4, takes 1676
    // and 9595.
    const others = sold.map((_, line) => products[((version + line) * 7919) % products.length]!);
    // Sold at the cost that this computer has too, as nearly always.
    const costs = new Map(others.map(({ uuid, cost_price }) => [uuid, cost_price]));
    // Maps old text to new. All four payloads of a sale go through the same map, so the movements
    // and the entry still point to their own new sale and products.
    const replacements = new Map<string, string>([
      ...sent.map(({ entity_uuid }) => [entity_uuid, randomUUIDv7()] as const),
      ...sold.map((uuid, line) => [uuid, others[line]!.uuid] as const),
      [sale.receipt_no, `OTHER-${1_000_000 + version}`],
      [entryNumber, `OTHER-${1_000_000 + version}`],
    ]);
    return sent.map(({ entity, entity_uuid, payload_json }) => ({
      entity,
      entity_uuid: replacements.get(entity_uuid)!,
      operation: 'upsert',
      payload: JSON.parse(
        [...replacements].reduce((json, [from, to]) => json.replaceAll(from, to), payload_json),
        function atCost(this: { product_id__uuid?: string }, key, value) {
          // The reviver is a plain function because it needs `this`, the object that holds the
          // key. The product uuid in it is already the new one, since the text was replaced before
          // parsing.
          const isCost = key === 'unit_cost' || key === 'cost_price';
          return (isCost ? costs.get(this.product_id__uuid ?? '') : undefined) ?? value;
        },
      ),
      server_version: ++version,
      updated_at: sale.created_at,
    }));
  }
  const rank = ({ entity }: SyncChange) => sent.findIndex((entry) => entry.entity === entity);
  // Groups the page by entity: 50 sales, 100 movements, 50 entries. Versions therefore don't rise
  // steadily through a page: in the first one the sales have 1, 5, 9 and so on, and the movements
  // start again at 2.
  return () =>
    Array.from({ length: SALES_PER_PAGE }, anotherSale)
      .flat()
      .sort((a, b) => rank(a) - rank(b));
}

async function applyPages(shop: Shop, nextPage: () => SyncChange[]): Promise<BenchRow[]> {
  const connection = openFloorConnection(shop);
  const applyFloor = floorOf(connection);
  const ctx = shop.ctx(null);
  const rounds = 21;
  let pages: SyncChange[][] = [];
  const rows = await compareWithFloor({
    name: 'sync: apply a page of 200 changes',
    limit: 4,
    rounds,
    // Each side gets sales of its own, since both write to the same database.
    before() {
      pages = [nextPage(), nextPage()];
    },
    ours: (round) =>
      shop.db.transaction(() => {
        for (const change of pages[0]!) applyChange(ctx, change, new Set());
        writeState(shop.db, 'bench', String(round));
      }),
    floor: () => applyFloor(pages[1]!),
  });
  connection.close();
  // 21 rounds of two pages with 50 sales each make 2,100, so each side must run once a round and
  // leave no sale half stored.
  strictEqual(arrivedSales(shop), rounds * 2 * SALES_PER_PAGE);
  return rows;
}

/** The sales from elsewhere that have their journal entry and both stock movements. */
function arrivedSales(shop: Shop): number {
  // In ASCII `.` comes right after `-`, so these bounds take in the receipt numbers that begin
  // with `OTHER-`.
  return tillOf(shop).value(
    `SELECT COUNT(*) FROM sales s WHERE receipt_no > 'OTHER-' AND receipt_no < 'OTHER.'
       AND EXISTS (SELECT 1 FROM journal_entries WHERE reference_type = 'sale' AND reference_id = s.id)
       AND (SELECT COUNT(*) FROM stock_movements WHERE reference_type = 'sale' AND reference_id = s.id) = 2`,
  );
}

/** One insert for each row, one look-up for each link, and the stock level. */
function floorOf(connection: DatabaseSync): (page: SyncChange[]) => void {
  function inserter(table: string, links: Record<string, string>) {
    const columns = connection
      .prepare(`SELECT name FROM pragma_table_info(?) WHERE name <> 'id'`)
      .all(table)
      .map(({ name }) => String(name));
    // A linked column is filled from a uuid: `product_id` becomes `(SELECT id FROM products WHERE
    // uuid = ?)` and reads the field `product_id__uuid`. A uuid that isn't found gives NULL. A
    // link for a column that the table lacks has no effect.
    const values = columns.map((column) =>
      links[column] ? `(SELECT id FROM ${links[column]} WHERE uuid = ?)` : '?',
    );
    const fields = columns.map((column) => (links[column] ? `${column}__uuid` : column));
    const insert = connection.prepare(`INSERT INTO ${table} (${columns}) VALUES (${values})`);
    // A field that the payload lacks is stored as NULL, so column defaults don't come into play.
    return (row: Row) => insert.run(...fields.map((field) => row[field] ?? null)).lastInsertRowid;
  }
  const made = {
    user_id: 'users',
    created_by_user_id: 'users',
    updated_by_user_id: 'users',
    branch_id: 'branches',
  };
  const sale = inserter('sales', {
    ...made,
    customer_id: 'customers',
    shift_id: 'cash_shifts',
    warehouse_id: 'warehouses',
  });
  const item = inserter('sale_items', { product_id: 'products' });
  const payment = inserter('sale_payments', { payment_method_id: 'payment_methods' });
  const movement = inserter('stock_movements', {
    ...made,
    product_id: 'products',
    warehouse_id: 'warehouses',
    reference_id: 'sales',
  });
  const entry = inserter('journal_entries', { ...made, reference_id: 'sales' });
  const line = inserter('journal_lines', { account_id: 'accounts' });
  // Reads the stored movement back, because its product and warehouse uuids have become ids by
  // then. A level of 50 and a movement of -2 give 48.
  const level = connection.prepare(
    `INSERT INTO inventory_levels (product_id, warehouse_id, quantity, updated_at)
     SELECT product_id, warehouse_id, quantity, created_at FROM stock_movements WHERE id = ?
     ON CONFLICT DO UPDATE SET quantity = quantity + excluded.quantity, updated_at = excluded.updated_at`,
  );
  const cursor = connection.prepare(
    `INSERT OR REPLACE INTO sync_state (key, value) VALUES ('bench', random())`,
  );
  return (page) => {
    connection.exec('BEGIN IMMEDIATE');
    for (const { entity, payload } of page) {
      const row = payload as Row;
      const children = (field: string) => payload[field] as Row[];
      if (entity === 'sales') {
        // The sale goes in first, because its items and payments need the id that this insert
        // hands out.
        const sale_id = sale(row);
        for (const child of children('items')) item(Object.assign(child, { sale_id }));
        for (const child of children('payments')) payment(Object.assign(child, { sale_id }));
      } else if (entity === 'stock_movements') {
        level.run(movement(row));
      } else {
        // The entry's payload names its sale in `reference_uuid`, while the inserter looks for
        // `reference_id__uuid`.
        const entry_id = entry(Object.assign(row, { reference_id__uuid: row.reference_uuid }));
        for (const child of children('lines')) line(Object.assign(child, { entry_id }));
      }
    }
    cursor.run();
    connection.exec('COMMIT');
  };
}

async function catchUp(shop: Shop, nextPage: () => SyncChange[]): Promise<BenchRow[]> {
  const cloud = await startCloud();
  try {
    await cloud.connect(shop);
    // The server shares this thread, so its answers are made beforehand.
    const pages = Array.from({ length: CATCH_UP_PAGES }, (_, page) =>
      Buffer.from(
        JSON.stringify({
          changes: nextPage(),
          cursor: String(page + 1),
          has_more: page + 1 < CATCH_UP_PAGES,
        }),
      ),
    );
    // The cursor counts the pages already taken, so it is also the index of the next one: page 0
    // answers with cursor 1, and page 499 with 500 and no more to come.
    cloud.on('POST /api/sync/pull', ({ json, response }) =>
      response.writeHead(200).end(pages[Number(json().cursor)]),
    );
    const before = arrivedSales(shop);
    const delay = monitorEventLoopDelay({ resolution: 1 });
    delay.enable();
    const began = performance.now();
    const readPages = () =>
      Number(tillOf(shop).value('SELECT value FROM sync_state WHERE key = ?', PULL_CURSOR) ?? 0);
    // The stored cursor decides when the backlog is done, however many pages one run takes. A run
    // that reports an error ends the test at once instead of being repeated.
    while (readPages() < CATCH_UP_PAGES) strictEqual((await shop.app.sync.runOnce()).last_error, null);
    const seconds = (performance.now() - began) / 1000;
    delay.disable();
    strictEqual(arrivedSales(shop) - before, CATCH_UP_PAGES * SALES_PER_PAGE);
    return [
      { name: 'sync: catch up on 100,000 changes', value: seconds, unit: 's' },
      {
        name: 'sync: catch-up, longest hold of the main thread',
        value: delay.max / 1e6,
        unit: 'ms',
        limit: LONGEST_STALL,
      },
    ];
  } finally {
    await cloud.close();
  }
}

/** Two running engines with their live streams, from the checkout until the other till has the sale. */
async function saleToOtherTill(): Promise<BenchRow> {
  const business = await openSyncedShops(2);
  try {
    const [seller, other] = business.shops as [Shop, Shop];
    const till = tillOf(seller);
    await till.openShifts(['owner']);
    const product = await till.product();
    for (const { app } of business.shops) syncJob.start(app);
    const times: number[] = [];
    // `sold` is also the number of sales that the other till must have by then, so both tills have
    // to start without any.
    for (let sold = 1; sold <= 7; sold++) {
      await sleep(500);
      const began = performance.now();
      await till.sell([till.line(product)], [till.pay('cash', 1000)]);
      // Looks about every 2 ms, and the sleep lets other work on this thread go on. After 20
      // seconds it stops waiting and records that time, which the median may still outweigh.
      while (tillOf(other).value('SELECT COUNT(*) FROM sales') < sold && performance.now() - began < 20_000)
        await sleep(2);
      times.push(performance.now() - began);
    }
    return { name: 'sync: a sale reaches the other till', value: median(times), unit: 'ms', limit: 1000 };
  } finally {
    await business.close();
  }
}
