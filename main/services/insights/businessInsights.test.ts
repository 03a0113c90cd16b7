/*
 * Checks the business report, its trimming by permission and the data health checks against a new
 * shop for each test. A test records history in days counted back from a chosen day, then reads
 * the report and compares it. Amounts are in minor units, and a plain sale brings 1000 at a cost
 * of 600, a margin of 40%. Many expected numbers follow from those defaults, so changing them in
 * the testing helpers would upset cases throughout.
 */
import { expect, onTestFinished, test } from 'vitest';

import type { BusinessType } from '../../../shared/business/businessTypes.ts';
import { type History, historyOf, times } from '../../testing/history.ts';
import { openShop } from '../../testing/shop.ts';
import { today } from '../../testing/today.ts';
import { dashboardSummary } from '../dashboard/summary.ts';
import { businessInsights, visibleInsights } from './businessInsights.ts';
import { money } from './wording.ts';

/**
 * The report is built when read is called, not here, so a test can record more and read again.
 * Passing the same day to the history and to the report keeps results independent of the real
 * date.
 */
function setUp(type?: BusinessType, day = '2025-03-20') {
  const shop = openShop({ type });
  onTestFinished(() => shop.close());
  return { shop, past: historyOf(shop, day), read: () => businessInsights(shop.ctx(), { to: day }) };
}

const spend = (past: History, amount: number) => past.add('expenses', { amount, expense_date: past.day(0) });

// Seven days back lies in the previous period, so a pair of sales makes a change. The rise and the
// fall keep cost at 60% of the total, so that the margin stays still and one finding is expected.
// A discount is measured against the price before it: 250 on a sale of 1000 is 250 of 1250, or
// 20%. When the whole margin falls, the thin product behind it is not reported as well.
test.each<[string, (past: History) => unknown, string[]]>([
  ['nothing', () => {}, ['info: No sales to read yet']],
  ['a first sale', (past) => past.sale(0), []],
  [
    'a rise of 10%',
    (past) => [past.sale(7), past.sale(0, { total: 1100, cost_total: 660 })],
    ['good: Sales are up 10%'],
  ],
  [
    'a fall of 10%',
    (past) => [past.sale(7), past.sale(0, { total: 900, cost_total: 540 })],
    ['watch: Sales are down 10%'],
  ],
  [
    'a thin product',
    (past) => past.sale(0, {}, { product_id: past.product('Tea', 0), cost_price: 900 }),
    ['watch: Tea earns only 10%', 'info: Items without a category bring 100% of sales'],
  ],
  [
    'a thin product in a falling margin',
    (past) => [
      past.sale(7),
      past.sale(0, { cost_total: 630 }, { product_id: past.product('Tea', 0), cost_price: 900 }),
    ],
    ['act: Your margin fell from 40% to 37%', 'info: Items without a category bring 100% of sales'],
  ],
  [
    'a loss',
    (past) => [past.sale(0), spend(past, 500)],
    ['act: Expenses of $5 are above the gross profit of $4'],
  ],
  [
    'heavy expenses',
    (past) => [past.sale(0), spend(past, 300)],
    ['watch: Expenses take 75% of the gross profit'],
  ],
  [
    'discounts, refunds and debts',
    (past) => [
      past.add('sale_returns', {
        sale_id: past.sale(0, { discount_total: 250 }),
        refund_total: 40,
        created_at: past.at(0),
      }),
      past.add('customers', { account_balance: 900 }),
    ],
    [
      'watch: Discounts take 20% off your sales',
      'watch: Refunds are 4% of sales',
      'info: Customers owe you $9',
    ],
  ],
  [
    'three regulars who stay away',
    (past) =>
      [[60, 400], [100, 200], [364, 365], [59, 100], [100], [365, 366]].map((days) => {
        // Each inner list is one customer's purchases in days ago. The first three count: they
        // bought more than once and last came 60 to 364 days ago. The others came back 59 days
        // ago, bought just once, or have been gone for 365 days.
        const customer_id = past.add('customers');
        return days.map((daysAgo) => past.sale(daysAgo, { customer_id }));
      }),
    ['watch: 3 regulars have not been back for 60 days', 'info: No sales to read yet'],
  ],
])('the findings for %s', (_, record, expected) => {
  const { past, read } = setUp();
  record(past);
  // The data health checks count from the real today, for which these sales are old.
  const found = read().inferences.filter(({ key }) => key !== 'data_health');
  // The order is compared too, so the cases also pin that urgent findings come first.
  expect(found.map(({ level, title }) => `${level}: ${title}`)).toEqual(expected);
});

test('the month is projected from two weeks, and weekdays average the days with sales', () => {
  const { shop, past, read } = setUp('retail', '2025-03-31');
  // Counted from Monday 31 March, these are that Monday, two sales on the Monday before, 28
  // February and 1 February. March has 4200, all within the last 14 days, hence a pace of 300 a
  // day. Mondays average 4200 over the two that had sales, not over the empty ones.
  for (const daysAgo of [0, 7, 7, 31, 58]) past.sale(daysAgo, { total: 1400 });
  expect(read()).toMatchObject({
    month: {
      to_date: 4200,
      run_rate: 300,
      days_left: 0,
      projected: 4200,
      last_month: 2800,
      last_month_to_date: 2800,
    },
    rhythm: { best_day: 'Monday', worst_day: 'Friday', quiet_hour: null, peak_hour: { share: 100 } },
  });
  expect(read().rhythm.weekdays[1]).toEqual({ day: 'Monday', average: 2100 });
  // A week earlier, March stands at 2800, a pace of 200 a day. Seven more days add 1400 and give
  // 4200, which is 50% above February's 2800. By 24 February just the sale of the 1st had been
  // made.
  expect(businessInsights(shop.ctx(), { to: '2025-03-24' }).month).toMatchObject({
    days_left: 7,
    projected: 4200,
    last_month_to_date: 1400,
    projected_change: 50,
  });
});

test('a new shop’s pace, and that of new goods, is that of the days since they began', () => {
  const { past, read } = setUp('retail', '2025-03-12');
  // The product is as old as the first sale, so its pace is spread over ten days: 200 sold is 20 a
  // day, and a stock of 30 lasts 1.5 days, shown as 1.
  const product_id = past.product('Bread', 30, { created_at: past.at(9, '08:00') });
  for (let daysAgo = 0; daysAgo < 10; daysAgo++) {
    // A sale feeds the money figures and taken feeds the stock figures, so a test that reads both
    // must record both.
    past.sale(daysAgo, {}, { product_id, name: 'Bread', quantity: 20 });
    past.taken(daysAgo, product_id, 20);
  }
  // Ten days of 1000 are divided by ten, not by fourteen. The 19 days left then add 19,000 to the
  // 10,000 so far.
  expect(read()).toMatchObject({
    month: { to_date: 10_000, run_rate: 1000, days_left: 19, projected: 29_000 },
    stock: { at_risk: [{ name: 'Bread', per_day: 20, days_left: 1 }] },
  });
});

test('practice sales that were cleared say neither how long the stock lasts nor when it was last sold', () => {
  const { past, read } = setUp('grocery', '2025-03-12');
  const [bread, rice] = [past.product('Bread', 30), past.product('Rice', 30)];
  // Nothing but stock movements is recorded here, since the stock figures are what is read. The
  // 600 loaves make 20 a day over 30 days, so a stock of 30 is nearly gone.
  past.taken(70, rice);
  past.taken(20, bread, 600);
  const found = () => {
    const { at_risk, dead } = read().stock!;
    return { at_risk: at_risk.map(({ name }) => name), dead: dead.items };
  };
  expect(found()).toMatchObject({ at_risk: ['Bread'], dead: [{ name: 'Rice', last_sold: past.day(70) }] });
  const clearSales = (daysAgo: number) =>
    past.add('audit_logs', {
      action: 'data.reset',
      after_json: '{"groups":["sales"]}',
      created_at: past.at(daysAgo),
    });
  // This clearing falls between the two movements: rice loses its last sale date but remains dead
  // after 65 days without one, and bread is untouched.
  clearSales(65);
  expect(found()).toMatchObject({ at_risk: ['Bread'], dead: [{ name: 'Rice', last_sold: null }] });
  // Now the movement of bread is wiped from view as well, and ten days since the clearing are too
  // few to call anything dead.
  clearSales(10);
  expect(found()).toEqual({ at_risk: [], dead: [] });
  past.taken(5, bread, 110);
  // The pace counts from the day of the clearing, today included: 110 over 11 days is 10 a day, so
  // 30 in stock last 3 days.
  expect(read().stock!.at_risk).toMatchObject([{ name: 'Bread', per_day: 10, days_left: 3 }]);
});

test('what has expired counts as sold out', () => {
  const { past, read } = setUp('grocery', '2025-03-12');
  const product_id = past.product('Milk', 40, { track_expiry: 1 });
  // The batch holds the entire stock and expired the day before, so none of the 40 is left to
  // sell.
  past.add('product_batches', { product_id, quantity: 40, expiry_date: '2025-03-11' });
  past.taken(1, product_id, 30);
  expect(read()).toMatchObject({ stock: { at_risk: [{ name: 'Milk', on_hand: 0, days_left: 0 }] } });
});

test('stock is at risk, dead or too much by its sales of 30 and 60 days', () => {
  const { past, read } = setUp();
  // The stock given is what remains after the sale: taken records a movement without lowering the
  // level, as the 6 days left for Fast show.
  const sell = (name: string, stock: number, daysAgo: number, quantity: number) => {
    const product_id = past.product(name, stock);
    past.sale(daysAgo, {}, { product_id, name, quantity });
    past.taken(daysAgo, product_id, quantity);
  };
  // The names mark both sides of the limits. At one a day, 6 in stock is at risk and 7 is not,
  // while 121 is too much. Two sales put Oversold at risk, but a single one does not do so for One
  // sold. A last sale 60 days ago makes stock dead, and 59 does not.
  sell('Fast', 6, 3, 30);
  sell('A week left', 7, 10, 30);
  sell('Oversold', -1, 20, 2);
  sell('One sold', 0, 20, 1);
  sell('Plenty', 121, 29, 30);
  sell('Slow', 5, 59, 1);
  sell('Dead', 5, 60, 1);
  past.product('Never sold', 2);
  // Parts used in repairs count as movement, so this product is not dead although it was never
  // sold at the till.
  past.taken(10, past.product('Fitted in repairs', 40), 30, 'repair_part');
  // Never sold either, but 30 days on the shelf are too few to call it dead.
  past.product('New', 9, { created_at: past.at(30) });
  // Days left come from the unrounded pace: 2 sold in 30 days shows as 0.1 a day, but -1 divided
  // by 0.0667 gives -15. The dead stock is 5 and 2 pieces at 600, so 4200. Fast has no earlier
  // sales to compare with, so its change is null.
  expect(read()).toMatchObject({
    stock: {
      at_risk: [
        { name: 'Fast', per_day: 1, days_left: 6 },
        { name: 'Oversold', per_day: 0.1, days_left: -15 },
      ],
      dead: {
        count: 2,
        value: 4200,
        items: [
          { name: 'Dead', last_sold: past.day(60) },
          { name: 'Never sold', last_sold: null },
        ],
      },
      overstock: { count: 1, value: 72_600 },
    },
    products: {
      rising: [{ name: 'Fast', now: 30, change: null }],
      falling: [{ name: 'A week left', change: -100 }],
    },
  });
});

test('profit and the shop’s figures reach only those who may see them', async () => {
  const { shop, past, read } = setUp();
  const customer_id = past.add('customers');
  past.sale(0, { customer_id }, { product_id: past.product('Tea', 5), cost_price: 900 });
  past.product('Dusty', 7);
  spend(past, 5000);
  // Proves that the unwanted words do occur in the full report. Without this, their absence below
  // would prove nothing.
  expect(JSON.stringify(visibleInsights(shop.ctx(), read()))).toMatch(/Dusty.*net_loss.*thin_margin/);

  const manager = shop.ctx('manager');
  // Taking away the report permissions leaves a manager who still sees the whole dashboard but not
  // the profit. The context is copied, so the original user keeps its permissions.
  const permissions = manager.user!.permissions.filter((code) => !code.startsWith('reports.'));
  const withoutProfit = { ...manager, user: { ...manager.user!, permissions } };
  const trimmed = visibleInsights(withoutProfit, read());
  expect(trimmed.pulse).toHaveLength(7);
  // What lies too long is shown with its worth, which would give the cost of each away.
  expect(JSON.stringify(trimmed)).not.toMatch(/margin|profit|expenses|Dusty/i);
  // The summary hides profit and cost by giving 0, not by leaving the fields out.
  expect(dashboardSummary(withoutProfit, past.day(0))).toMatchObject({
    sales: 1000,
    gross_profit: 0,
    stock_value: { cost: 0 },
  });

  expect(await shop.call('dashboard.insights', { to: past.day(0) }, { as: 'cashier' })).toMatchObject({
    stock: { at_risk: [], low: 0 },
    pulse: [],
    inferences: [],
    products: { thin: [] },
    month: null,
    rhythm: null,
    customers: null,
    section: null,
  });
  const seenByCashier = await shop.call('dashboard.insights', { to: past.day(0) }, { as: 'cashier' });
  // toMatchObject ignores extra fields, so the whole answer is searched for the name of the dead
  // product.
  expect(JSON.stringify(seenByCashier)).not.toContain('Dusty');
});

test.each<[BusinessType, (past: History) => unknown, Record<string, number>, string[]]>([
  [
    'restaurant',
    ({ add, at }) => {
      // With one table over a week of seven days, the single dine-in order gives 1/7, shown as 0.1
      // turns. The takeaway adds its tip but no covers, and the split bill adds no turn, or the
      // figure would be 0.3.
      add('restaurant_tables');
      const closed = {
        status: 'closed',
        opened_at: at(1),
        closed_at: at(1, '12:45'),
        subtotal: 6000,
        tip: 100,
        guest_count: 4,
      };
      const order_id = add('restaurant_orders', { ...closed, order_type: 'dine_in' });
      add('restaurant_orders', { ...closed, order_type: 'takeaway' });
      // One guest's bill, split off the first.
      add('restaurant_orders', { ...closed, order_type: 'dine_in', subtotal: 0, tip: 0, guest_count: 0 });
      times(5, () => add('kitchen_tickets', { order_id, created_at: at(1), ready_at: at(1, '12:20') }));
    },
    { covers: 4, per_cover: 1500, turns: 0.1, dining: 45, kitchen: 20, tips: 200 },
    ['watch kitchen_slow', 'watch turns_low'],
  ],
  [
    'pharmacy',
    ({ add, at, day, product }) => {
      // A negative number of days ago lies ahead. The batches sit on both sides of each limit:
      // yesterday is expired, today and 30 days ahead are within 30, 31 falls within 90, and 91 is
      // left out. With a batch cost of 0, the product's own 600 is used, so two pieces are worth
      // 1200.
      const product_id = product('Syrup', 0, { track_batches: 1 });
      for (const daysAgo of [1, 0, -30, -31, -91])
        add('product_batches', { product_id, quantity: 2, cost_price: 0, expiry_date: day(daysAgo) });
      // Both records carry the same prescription number, so two dispensed items make one script.
      for (const is_restricted of [0, 1])
        add('dispense_records', { product_id, is_restricted, prescription_no: 'RX1', created_at: at(1) });
    },
    { expired_value: 1200, expiring_30: 2400, expiring_90: 1200, dispensed: 2, scripts: 1, restricted: 1 },
    ['act expired_stock', 'watch expiring_30'],
  ],
  [
    'laundry',
    ({ add, at }) => {
      // Two of the five tickets miss their promised time. The three without one count as on time,
      // which gives 60%.
      times(5, (n) => {
        const ticket_id = add('laundry_tickets', {
          status: 'ready',
          total: 800,
          piece_count: 2,
          received_at: at(3),
          expected_at: n < 2 ? at(3, '18:00') : null,
        });
        // A ticket can become ready twice. The first time counts, 24 hours after it was received.
        for (const daysAgo of [2, 1])
          add('laundry_status_history', { ticket_id, to_status: 'ready', created_at: at(daysAgo) });
      });
      // These lie outside the week, so they are not among its five tickets. They test the limit
      // for uncollected work, where 8 days count and 7 do not.
      for (const daysAgo of [7, 8]) add('laundry_tickets', { status: 'ready', received_at: at(daysAgo) });
    },
    { tickets: 5, pieces: 10, per_ticket: 800, turnaround: 24, on_time: 60, uncollected: 1 },
    ['act laundry_late', 'watch laundry_uncollected'],
  ],
  [
    'repair',
    ({ add, at }) => {
      add('repair_jobs', {
        status: 'collected',
        received_at: at(3),
        collected_at: at(1),
        labour_charge: 300,
        parts_total: 100,
      });
      // A cancelled job still counts as received, but it is not open and its labour stays out of
      // the share: 300 of 400 is 75%.
      add('repair_jobs', { status: 'cancelled', received_at: at(3), labour_charge: 900 });
      add('repair_jobs', { status: 'awaiting_approval', received_at: at(4) });
      add('repair_jobs', { status: 'received', received_at: at(9), promised_at: at(1) });
    },
    { received: 3, collected: 1, days: 2, labour_share: 75, open: 2, overdue: 1 },
    ['act repair_stuck', 'watch repair_overdue'],
  ],
  [
    'salon',
    ({ add, at }) =>
      times(10, (n) =>
        add('appointments', { status: n < 2 ? 'no_show' : 'done', starts_at: at(1), duration_minutes: 45 }),
      ),
    { booked: 10, done: 8, no_show: 20, hours: 6, ahead: 0 },
    ['act no_shows', 'watch empty_week'],
  ],
  [
    'warehouse',
    ({ add, at, product, sale }) => {
      // Twenty pieces at 600 are 12,000 in stock. The week's one sale cost 600, which over a year
      // comes to about 2.6 turns. The sale 30 days back lies outside the week.
      product('Pallet', 20);
      sale(30);
      sale(1);
      // Open lists count however old they are, while the number of picks is taken from the period,
      // so these eleven raise one figure and not the other.
      times(11, () => add('pick_lists', { status: 'open', created_at: at(20) }));
      add('pick_lists', { status: 'dispatched', created_at: at(1), dispatched_at: at(1, '15:30') });
    },
    { picks: 1, dispatched: 1, hours: 3.5, open: 11, turns: 2.6, transfers: 0 },
    ['watch picks_backlog', 'watch slow_turns'],
  ],
  [
    'gym',
    ({ add, sale }) => [add('suppliers', { balance: 900 }), sale(1, {}, {})],
    { suppliers: 900 },
    ['info one_category'],
  ],
  [
    'fashion_design',
    ({ add, at }) => {
      // Both orders are past their expected day, but the one that is ready is not late. It still
      // counts as open and owing.
      for (const stage of ['cutting', 'ready'])
        add('atelier_orders', { status: 'open', stage, expected_at: at(1), balance_due: 400 });
      add('atelier_orders', { status: 'cancelled', balance_due: 400 });
    },
    { open: 2, late: 1, held: 0, owing: 800 },
    ['act fashion_late', 'info fashion_owing'],
  ],
])('the section of a %s', (type, record, stats, findings) => {
  const { past, read } = setUp(type);
  record(past);
  const section = read().section!;
  // Comparing the whole object also catches a figure that was added or dropped, not just a wrong
  // value.
  expect(Object.fromEntries(section.stats.map(({ key, value }) => [key, value]))).toEqual(stats);
  expect(section.inferences.map(({ level, key }) => `${level} ${key}`)).toEqual(findings);
  // A text that the catalogue lacks would show as its key.
  expect(
    [
      section.title,
      ...section.stats.map(({ label }) => label),
      ...section.lists.map(({ title }) => title),
    ].join(),
  ).not.toContain('dashboard.');
});

test('amounts in sentences are compact', () => {
  const ctx = setUp().shop.ctx();
  // The unit is chosen before rounding, so 999,600 dollars reads $1000k instead of $1m. Twenty
  // cents below zero round to $0 without a minus sign.
  expect(
    [123_456_700, 4_560_000, 987_040, 99_960_000, -1_500_000, -20].map((minor) => money(ctx, minor)),
  ).toEqual(['$1.2m', '$46k', '$9,870', '$1000k', '$-15k', '$0']);
});

test('the data health checks find gaps in products, stock and customers', async () => {
  const { shop, past } = setUp('retail', today());
  // Products five days old are too new to be reported as never sold, which keeps each of them to
  // the one gap it is made for.
  const young = { created_at: past.at(5) };
  expect((await shop.call('insights.dataHealth')).checks).toEqual([]);
  past.product('Loss', 1, { ...young, selling_price: 500 });
  past.product('Free', 1, { ...young, selling_price: 0 });
  // Two stock levels of one product are added up: 3 and -5 make -2.
  past.add('inventory_levels', { product_id: past.product('Oversold', 3, young), quantity: -5 });
  past.product('No cost', 1, { ...young, cost_price: 0 });
  past.product('Service', 0, { cost_price: 0, barcode: null, product_type: 'service' });
  // A barcode of nothing but a space counts as missing. Goods sold by weight and goods with an
  // extra barcode, added below, do not lack one.
  past.product('No code', 1, { ...young, barcode: ' ', sku: 'NC' });
  const weighed = shop.db.prepare<{ id: number }>('SELECT id FROM units WHERE allow_decimal = 1').get()!;
  past.product('Tomatoes', 1, { ...young, barcode: null, unit_id: weighed.id });
  past.add('product_barcodes', { product_id: past.product('Extra code', 1, { ...young, barcode: null }) });
  const cameBack = past.product('Came back', 4);
  past.taken(10, cameBack);
  // The return cancels the sale, so this product counts as never sold.
  past.taken(9, cameBack, -1, 'return');
  past.taken(100, past.product('Sold in spring', 1));
  // A and B share a phone once spaces are ignored, B and C an email once case is, and D and E a
  // number written in local and international form. A dash or an empty text is no contact detail,
  // so F and G do not match.
  for (const [name, phone, email] of [
    ['A', '080 1', null],
    ['B', '0801', 'b@x.org'],
    ['C', null, 'B@x.org'],
    ['D', '0712 345 678', 'd@x.org'],
    ['E', '+254 712-345-678', null],
    ['F', '-', ''],
    ['G', '-', ''],
  ] as const) {
    past.add('customers', { name, phone, email });
  }

  const found = async (never_sold_days?: number) =>
    (await shop.call('insights.dataHealth', { never_sold_days })).checks.map(
      ({ code, examples }) => `${code}: ${examples.map(({ name, detail }) => `${name} ${detail}`)}`,
    );
  expect(await found()).toEqual([
    'price_below_cost: Loss -100',
    'negative_stock: Oversold -2',
    'no_cost_price: No cost null',
    'missing_barcode: No code NC',
    'never_sold: Came back 4',
    'duplicate_customers: A 2,B 2,D 2',
  ]);
  // The product list must select the same products in the same order as the check, because a
  // finding's link leads to that list.
  for (const gap of ['price_below_cost', 'no_cost_price', 'missing_barcode'] as const) {
    const { rows } = await shop.call('products.list', { gap });
    const { checks } = await shop.call('insights.dataHealth');
    expect(rows.map(({ id }) => id)).toEqual(
      checks.find(({ code }) => code === gap)!.examples.map(({ id }) => id),
    );
  }
  const duplicates = await shop.call('customers.list', { duplicates: true });
  // The check names the first customer of each matching group, while the list shows everyone in
  // those groups.
  expect(duplicates.rows.map(({ name }) => name).join()).toBe('A,B,C,D,E');
  expect(await found(1)).toContain('never_sold: Came back 4,Sold in spring 1');
  // The checks found 1, 1, 1, 1, 1 and 3 records, 8 together. The link goes to the first gap.
  expect(businessInsights(shop.ctx()).inferences[0]).toMatchObject({
    key: 'data_health',
    level: 'act',
    title: '8 records need putting right',
    path: '/products?gap=price_below_cost',
  });

  await shop.call('settings.update', { modules: { inventory: false } });
  expect(await found()).not.toContain('negative_stock: Oversold -2');
});
