/*
 * Times the workshop's reads and the reminder scan on one large fashion design shop. Each case
 * goes to timeRead with a limit and a check of its answer, so a read that is fast because it
 * returns too little doesn't pass. The lists come first, against the books as they were opened.
 * The scan comes last, as it changes settings and fills the outbox. Both give back rows that end
 * up in one list.
 */
import { deepStrictEqual, ok } from 'node:assert';
import { scan } from '../../main/services/atelier/reminders/scan.ts';
import type { Shop } from '../../main/testing/shop.ts';
import { today } from '../../main/testing/today.ts';
import type { BenchRow } from './bench.ts';
import { openLargeShop } from './largeShop.ts';
import { LONGEST_STALL, timeRead } from './measure.ts';

const LIST = 100;
/** Counts and sorts all orders of three years, in the worker. */
const EVERY_ORDER = 400;
const IDLE_SCAN = 20;

/** Measurements, materials, equipment and the reminder scan. */
export async function benchWorkshop(): Promise<BenchRow[]> {
  const shop = await openLargeShop({ type: 'fashion_design' });
  try {
    return [...(await benchLists(shop)), ...(await benchScan(shop))];
  } finally {
    shop.close();
  }
}

async function benchLists(shop: Shop): Promise<BenchRow[]> {
  // Pastes its argument after FROM, so a table with a condition, a join or a subquery in brackets
  // all work. The counts are taken while the table of cases is built, before the first read is
  // timed.
  const count = (from: string) =>
    shop.db.prepare<{ n: number }>(`SELECT COUNT(*) AS n FROM ${from}`).get()!.n;
  const product_id = (await shop.call('materials.findRoll', { code: 'roll-1' }))!.product_id;
  // The same first day goes into the request and into the count of machines with fuel logs, so
  // both look at one stretch of days.
  const month = { from: `${today().slice(0, 7)}-01`, to: today() };
  // biome-ignore format: one case a line
  const cases: [name: string, read: () => Promise<unknown[]>, rows: number][] = [
    ['a client’s measurements', async () => (await shop.call('atelier.client', { customer_id: 5000 })).profiles, count('measurement_profiles WHERE customer_id = 5000')],
    ['materials', () => shop.call('materials.list'), count('products WHERE material_kind IS NOT NULL AND deleted_at IS NULL')],
    ['materials, searched by roll', () => shop.call('materials.list', { q: 'ROLL-9999' }), 1],
    ['a material’s rolls', () => shop.call('materials.rolls', { product_id }), count(`product_batches WHERE product_id = ${product_id}`)],
    ['clients’ fabric', () => shop.call('atelier.clientFabrics'), count(`atelier_order_lines l JOIN atelier_orders o ON o.id = l.order_id WHERE o.status = 'open' AND l.fabric_source = 'customer'`)],
    ['estimated and actual cost of batches', async () => (await shop.call('production.costs')).rows, 50],
    ['machines', () => shop.call('equipment.list'), count(`fixed_assets WHERE status = 'active'`)],
    ['a machine’s history', async () => (await shop.call('equipment.get', { id: 1001 })).repairs, count('asset_repairs WHERE asset_id = 1001')],
    ['services due', () => shop.call('equipment.due'), count(`asset_maintenance WHERE julianday('now') - julianday(last_done_at) >= 57`)],
    ['equipment incidents', () => shop.call('equipment.incidents'), count('asset_incidents')],
    ['running costs of the month', async () => (await shop.call('equipment.costs', month)).filter(({ fuel }) => fuel > 0), count(`(SELECT DISTINCT asset_id FROM fuel_logs WHERE log_date >= '${month.from}')`)],
  ];
  const rows: BenchRow[] = [];
  for (const [name, read, expected] of cases) {
    rows.push(
      ...(await timeRead(shop, {
        name,
        limit: LIST,
        read,
        check: ({ length }) => deepStrictEqual(length, expected),
      })),
    );
  }
  // Stands apart from the cases because it has its own limit, a limit for the main thread as well,
  // and an answer that is checked by its total instead of the length of a list.
  const everyOrder = await timeRead(shop, {
    name: 'estimated and actual cost of orders',
    limit: EVERY_ORDER,
    mainThreadLimit: LONGEST_STALL,
    read: () => shop.call('atelier.costs'),
    check: ({ total }) => deepStrictEqual(total, count(`atelier_orders WHERE status <> 'cancelled'`)),
  });
  return [...rows, ...everyOrder];
}

/** Everything that is due has been sent, and the scan finds it all again. */
async function benchScan(shop: Shop): Promise<BenchRow[]> {
  // The scan below gets its times in UTC. With the shop on UTC too, 20:00 is also 20:00 by the
  // shop's clock.
  await shop.call('settings.update', { timezone: 'UTC' });
  shop.db.exec(
    `INSERT OR REPLACE INTO notification_transports (channel, is_enabled, updated_at) VALUES ('whatsapp', 1, '')`,
  );
  // Outbox and notifications are added up, so a reminder written to either one changes the number.
  const written = shop.db.prepare<{ n: number }>(
    'SELECT (SELECT COUNT(*) FROM notification_outbox) + (SELECT COUNT(*) FROM notifications) AS n',
  );
  const rows: BenchRow[] = [];
  for (const [when, time] of [
    ['by day', '12:00'],
    ['after closing, with the digest', '20:00'],
  ]) {
    const run = () => scan(shop.ctx(null), `${today()}T${time}:00.000Z`);
    // Scans until a scan adds nothing. From 0 rows, a first scan that writes 6000 sets before to 0
    // and calls for a second; that one starts with before at 6000, adds none, and the loop ends.
    // The -1 makes sure that at least one scan runs.
    for (let before = -1; written.get()!.n > before; run()) before = written.get()!.n;
    const settled = written.get()!.n;
    ok(settled > 5000, 'Thousands of reminders were due');
    const timed = await timeRead(shop, {
      name: `reminder scan that finds nothing new, ${when}`,
      limit: IDLE_SCAN,
      read: async () => run(),
      // A timed scan that wrote even one row was not idle, and its time would say nothing about
      // this case.
      check: () => deepStrictEqual(written.get()!.n, settled),
    });
    rows.push(...timed);
  }
  return rows;
}
