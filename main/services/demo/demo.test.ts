/*
 * Checks sample data by two ways in: as a step of setting up a new installation, and through
 * `demo.seed` in a shop that is already open. Each test puts its database in the shared `shop`,
 * which `column` queries and the hook after the test closes. The expectations are read from the
 * tables with plain SQL, and several tests also run `assertConsistent` over the whole database.
 * Many exact counts repeat the seed lists, so a change to those lists needs a change here too.
 */
import { afterEach, describe, expect, it, vi } from 'vitest';

import { BUSINESS_TYPES } from '../../../shared/business/businessTypes.ts';
import { addDays } from '../../../shared/days.ts';
import { assertConsistent } from '../../testing/consistency.ts';
import { openNewInstallation, setUpAnswers } from '../../testing/newInstallation.ts';
import { openShop, SHOP_PASSWORD, type Shop, type ShopOptions } from '../../testing/shop.ts';
import { tillOf } from '../../testing/till.ts';

/**
 * Holds the database of the running test, whether it came from `openShop` or from a new
 * installation; both offer at least these two members.
 */
let shop: Pick<Shop, 'db' | 'close'>;
// The faked date must go as well, or the next test would run on the day that this one had set.
afterEach(() => {
  vi.useRealTimers();
  shop.close();
});

/**
 * Remembers the shop before handing it over, so that `column` reads the right database and the
 * hook can close it.
 */
function open(options?: ShopOptions): Shop {
  const opened = openShop(options);
  shop = opened;
  return opened;
}
/**
 * The first column of each row, as a flat list. With UNION ALL, two counts come back as a list of
 * two numbers.
 */
const column = (sql: string) =>
  shop.db
    .prepare(sql)
    .all()
    .map((row) => Object.values(row)[0]);

describe('the set-up', () => {
  it.each(BUSINESS_TYPES)('of a %s loads sample data that adds up', async (business_type) => {
    const installation = openNewInstallation();
    // Assigned before the set-up runs, so that the database is closed even when the set-up throws.
    shop = installation;
    const answer = await installation.setUp({
      ...setUpAnswers,
      business_type,
      tax_rate: 7.5,
      seed_demo: true,
    });
    expect(answer).toMatchObject({ needs_demo: false, session: { username: 'ada' } });
    assertConsistent(shop.db);
    // Checkout refused none of the week's sales, and none is left owing.
    expect(column(`SELECT COUNT(*) FROM sales WHERE balance_due = 0 AND tax_total > 0`)).toEqual([19]);
  });

  it('gives sample products the tax that the business chose', async () => {
    const installation = openNewInstallation();
    shop = installation;
    await installation.setUp({ ...setUpAnswers, tax_rate: 7.5, tax_inclusive: true, seed_demo: true });
    expect(column('SELECT DISTINCT tax_inclusive FROM products')).toEqual([1]);
    // What was paid is the price on the shelf.
    const shelfPrice = 'SELECT SUM(unit_price * quantity) FROM sale_items WHERE sale_id = sales.id';
    // With tax included, the total equals the sum of price times quantity. Tax added on top would
    // make the total larger, and the count would fall below 19.
    expect(column(`SELECT COUNT(*) FROM sales WHERE tax_total > 0 AND total = (${shelfPrice})`)).toEqual([
      19,
    ]);
  });

  // In the second case the card payment method is gone. `seedDemo` looks it up before it creates
  // anything and throws, yet the set-up itself must succeed and keep offering the sample data.
  it.each([
    ['is not asked for', false, ''],
    ['fails', true, `DELETE FROM payment_methods WHERE code = 'card'`],
  ])('stands when sample data %s, which stays on offer', async (_, seed_demo, sabotage) => {
    const installation = openNewInstallation();
    shop = installation;
    shop.db.exec(sabotage);
    const answer = await installation.setUp({ ...setUpAnswers, seed_demo });
    expect(answer).toMatchObject({ onboarded: true, needs_demo: true, session: { username: 'ada' } });
    expect(column('SELECT id FROM products')).toEqual([]);
  });
});

describe('sample data', () => {
  const trades = ['pharmacy', 'restaurant', 'laundry', 'fashion_design'] as const;
  it.each(trades)('of a %s loads again after the catalogue was cleared', async (type) => {
    const opened = open({ type });
    await opened.call('demo.seed');
    // The reset is performed with the groups of the plan, not with the list that was asked for.
    const { plan } = await opened.call('dataReset.preview', { groups: ['products'] });
    await opened.call('dataReset.perform', {
      groups: plan!.groups,
      phrase: 'Corner Shop',
      password: SHOP_PASSWORD,
      acknowledged: true,
    });
    // The reset leaves customers in place. The second loading must find them by `knownContact`
    // instead of creating them twice, so the count has to stay the same.
    const [customers] = column('SELECT COUNT(*) FROM customers');
    expect(await opened.call('demo.seed')).toMatchObject({ sales: 19 });
    expect(column('SELECT COUNT(*) FROM customers')).toEqual([customers]);
    assertConsistent(shop.db);
  });

  it.each([['rtw'], ['bespoke']] as const)('suits a fashion house that makes only %s', async (subtype) => {
    const installation = openNewInstallation();
    shop = installation;
    const fashion = { subtypes: [subtype] };
    const business = { ...setUpAnswers, business_type: 'fashion_design', seed_demo: true } as const;
    expect(await installation.setUp({ ...business, fashion })).toMatchObject({ needs_demo: false });
    // Counts the low-stock notices for products whose stock is in fact above their reorder level.
    // None may be left once loading is done.
    const [low] = column(`SELECT COUNT(*) FROM notifications WHERE kind = 'low_stock'
      AND entity_id IN (SELECT p.id FROM products p WHERE p.reorder_level <
        (SELECT TOTAL(quantity) FROM inventory_levels WHERE product_id = p.id))`);
    expect(low).toBe(0);
  });

  it('gives payments, points and stock the time of their sale, and numbers the sales in order', async () => {
    await open({ type: 'restaurant' }).call('demo.seed');
    // Counts the mismatches, so zero means that payments and stock movements carry exactly the
    // moment of their sale.
    expect(
      column(`SELECT COUNT(*) FROM sales s JOIN sale_payments p ON p.sale_id = s.id
        JOIN stock_movements m ON m.reference_type = 'sale' AND m.reference_id = s.id
        WHERE p.created_at <> s.created_at OR m.created_at <> s.created_at`),
    ).toEqual([0]);
    // Sorting by time and sorting by id must give the same receipts, which fails if a later sale
    // is dated before an earlier one.
    expect(column('SELECT receipt_no FROM sales ORDER BY created_at')).toEqual(
      column('SELECT receipt_no FROM sales ORDER BY id'),
    );
  });

  it('loads once', async () => {
    const { call } = open({ type: 'hardware' });
    expect(await call('demo.seed')).toEqual({ products: 18, customers: 4, suppliers: 3, sales: 19 });
    await expect(call('demo.seed')).rejects.toMatchObject({ code: 'already_seeded' });
    expect(column('SELECT COUNT(*) FROM products')).toEqual([18]);
  });

  it('loads nothing when one of its records is refused', async () => {
    const opened = open();
    const till = tillOf(opened);
    // A customer who already holds this phone number makes one of the sample records fail
    // validation partway through the loading.
    await till.customer({ phone: '08031110003' });
    const before = till.dump();
    await expect(opened.call('demo.seed')).rejects.toMatchObject({ code: 'validation' });
    // Compares the dump from before with the one after, which shows that the transaction undid the
    // records written ahead of the refusal.
    expect(till.dump()).toEqual(before);
  });

  it('skips the sales that the shop’s rules refuse', async () => {
    const { call } = open();
    await call('settings.update', { pos: { require_customer: true } });
    const { sales } = await call('demo.seed');
    // Both bounds matter: sales that name a customer still go through, while those without one are
    // left out and not counted.
    expect(sales).toBeGreaterThan(0);
    expect(sales).toBeLessThan(19);
    expect(column('SELECT COUNT(*) FROM sales')).toEqual([sales]);
    assertConsistent(shop.db);
  });

  it('dates its sales over the last week, in the ledger and for other tills too', async () => {
    // Without fake timers switched on, this replaces only the date, so asynchronous work still
    // runs normally.
    vi.setSystemTime('2026-03-02T12:00:00.000Z');
    await open().call('demo.seed');
    expect(column('SELECT DISTINCT sale_date FROM sales ORDER BY 1')).toEqual(
      [-6, -5, -4, -3, -2, -1, 0].map((days) => addDays('2026-03-02', days)),
    );
    // A sale is counted only if its journal entry has the same date and its queued upload the same
    // creation time. All 19 must pass both joins.
    expect(
      column(`SELECT COUNT(*) FROM sales s
        JOIN journal_entries e ON e.reference_type = 'sale' AND e.reference_id = s.id AND e.entry_date = s.sale_date
        JOIN sync_queue q ON q.entity_uuid = s.uuid AND q.payload_json ->> 'created_at' = s.created_at`),
    ).toEqual([19]);
  });

  // The seed amounts are in hundredths. Water at 150 becomes 150 * 10 ** 0 / 100 = 1.5, rounded to
  // 2, in yen, stays 150 in US cents, and becomes 150 * 10 ** 3 / 100 = 1500 in Kuwaiti dinars.
  it.each([
    ['JPY', 2, 5, 150],
    ['USD', 150, 500, 15_000],
    ['KWD', 1500, 5000, 150_000],
  ])('is priced in the minor units of %s', async (currency, water, change, electricity) => {
    await open({ currency }).call('demo.seed');
    expect(column(`SELECT selling_price FROM products WHERE name = 'Bottled Water 75cl'`)).toEqual([water]);
    expect(column('SELECT DISTINCT change_due FROM sales ORDER BY 1')).toEqual([0, change]);
    expect(column('SELECT MAX(amount) FROM expenses')).toEqual([electricity]);
  });

  it('gives a pharmacy its medicines in batches, three of which expire soon', async () => {
    await open({ type: 'pharmacy' }).call('demo.seed');
    expect(column('SELECT COUNT(*) FROM product_batches')).toEqual([16]);
    // SQLite reads the real clock here, which `vi.setSystemTime` does not change, so this test
    // leaves the date alone.
    expect(
      column(`SELECT batch_no FROM product_batches WHERE expiry_date < date('now', '+30 days') ORDER BY id`),
    ).toEqual(['B2401', 'B2404', 'B2407']);
  });

  // Tables and menu options depend on the profile of the trade. A supermarket that has merely
  // switched the restaurant module on gets none.
  it.each([
    [{ type: 'cafe' }, 12, 3],
    [{ type: 'supermarket', modules: ['restaurant'] }, 0, 0],
  ] as const)('gives %j so many tables and menu options', async (options, tables, links) => {
    await open(options).call('demo.seed');
    expect(
      column('SELECT COUNT(*) FROM restaurant_tables UNION ALL SELECT COUNT(*) FROM product_modifier_groups'),
    ).toEqual([tables, links]);
  });

  // The first day makes dates a few days ahead fall in the next year. The second is years after
  // the fixed purchase date of the machines.
  it.each(['2025-12-30', '2031-07-01'])(
    'gives a fashion house a workshop in mid-season, also on %s',
    async (day) => {
      vi.setSystemTime(`${day}T12:00:00.000Z`);
      const { call } = open({ type: 'fashion_design' });
      await call('demo.seed');
      assertConsistent(shop.db);
      const count = (table: string) => column(`SELECT COUNT(*) FROM ${table}`)[0];
      // The 20 measurement versions are one for each entry in the client list, and the 10 assets
      // are the machines of `seedEquipment`.
      expect(
        ['worker_profiles', 'measurement_versions', 'atelier_orders', 'fixed_assets'].map(count),
      ).toEqual([8, 20, 15, 10]);
      // Two orders are delivered, and both must be fully paid.
      expect(column(`SELECT balance_due FROM atelier_orders WHERE status = 'delivered'`)).toEqual([0, 0]);
      expect((await call('rtw.collections')).map(({ styles, units }) => [styles, units])).toEqual([
        [2, 24],
        [2, 24],
        [2, 11],
      ]);
    },
  );

  // The gown costs 850,000 naira, which is 85,000,000 in minor units. Elsewhere that is divided by
  // 500, giving 1700 dollars or 170,000 cents, and 1700 yen, which has no minor unit.
  it.each([
    ['NGN', 85_000_000],
    ['USD', 170_000],
    ['JPY', 1700],
  ])('prices a bridal gown as a shop in %s would', async (currency, price) => {
    await open({ type: 'fashion_design', currency }).call('demo.seed');
    expect(column('SELECT MAX(unit_price) FROM atelier_order_lines')).toEqual([price]);
    assertConsistent(shop.db);
  });

  // The first number counts services and the second garment types. A repair shop loads neither.
  it.each([
    ['tailoring', [6, 10]],
    ['repair', [0, 0]],
  ] as const)('gives %s so many laundry services and garment types', async (type, counts) => {
    await open({ type }).call('demo.seed');
    expect(
      column('SELECT COUNT(*) FROM laundry_services UNION ALL SELECT COUNT(*) FROM garment_types'),
    ).toEqual(counts);
  });
});
