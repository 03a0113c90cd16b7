/*
 * Tests the dashboard's summary, exceptions and panels against a shop whose past is written record
 * by record. setUp opens the shop with a history tied to one day; each test then adds records a
 * number of days before it, where a negative number lies ahead, and compares the answers. A sale
 * added without amounts comes to 1000 with a profit of 400, and several totals rest on that.
 */
import { expect, onTestFinished, test } from 'vitest';
import { historyOf } from '../../testing/history.ts';
import { openShop, type ShopOptions, type ShopPerson } from '../../testing/shop.ts';
import { addRole } from '../../testing/staff.ts';
import { tillOf } from '../../testing/till.ts';
import { today } from '../../testing/today.ts';
import { dashboardSummary } from './summary.ts';

/**
 * onTestFinished closes the shop even when an expectation fails.
 */
function setUp(day: string, options?: ShopOptions) {
  const shop = openShop(options);
  onTestFinished(() => shop.close());
  const { personId } = tillOf(shop);
  return { shop, past: historyOf(shop, day), cashier: personId('cashier'), manager: personId('manager') };
}

test('a period is set against the one before, and a single day is charted with its two weeks', async () => {
  const { shop, past } = setUp('2025-03-31');
  for (const daysAgo of [0, 1, 6, 7, 13, 14]) past.sale(daysAgo);
  past.sale(0, { status: 'refunded' });
  past.sale(0, { status: 'voided' });

  // The seven days ending on the 31st hold the sales of 0, 1 and 6 days ago and the refunded one,
  // 4 × 1000; the voided one isn't counted. Days 7 and 13 make up the 2000 before, and day 14
  // falls outside both.
  expect(await shop.call('dashboard.summary', { to: '2025-03-31' })).toMatchObject({
    period: { from: '2025-03-25', days: 7 },
    previous_period: { from: '2025-03-18', to: '2025-03-24' },
    sales: 4000,
    sales_previous: 2000,
    transactions: 4,
    gross_profit: 1600,
  });
  // The date outweighs the from beside it: 2000 is the sale and the refunded sale of that day, and
  // 1000 the one of the day before.
  const day = await shop.call('dashboard.summary', { date: '2025-03-31', from: '2025-01-01' });
  expect(day).toMatchObject({ sales: 2000, sales_previous: 1000 });
  expect(day.weekly.map(({ date }) => date)).toEqual([13, 7, 6, 1, 0].map(past.day));
  expect(day.recent_sales[0]).toMatchObject({ status: 'voided' });
  // A start after the end gives one day rather than a negative count, and it isn't the 31st, whose
  // sales would be 2000.
  expect(await shop.call('dashboard.summary', { from: '2025-03-31', to: '2025-03-01' })).toMatchObject({
    period: { days: 1 },
    sales: 0,
  });
});

test('a product that was renamed, or sold in sizes, is one best seller and hasn’t stopped selling', async () => {
  const { shop, past } = setUp(today());
  const product_id = past.product('Cola 50cl', 9);
  past.sale(8, {}, { product_id, name: 'Cola', quantity: 5 });
  past.sale(1, {}, { product_id, name: 'Cola · Cold', quantity: 3, line_total: 3000 });
  past.sale(0, {}, { product_id, name: 'Cola 50cl', quantity: 2, line_total: 2000 });
  const { top_products } = await shop.call('dashboard.summary');
  // 3 + 2 pieces and 3000 + 2000, under the product's present name. The 5 of eight days ago lie
  // outside the period.
  expect(top_products).toEqual([{ product_id, name: 'Cola 50cl', quantity: 5, total: 5000 }]);
  expect((await shop.call('dashboard.insights')).products).toMatchObject({ rising: [], falling: [] });
});

test('the latest sales are those sold last, also when another computer’s come in later', async () => {
  const { shop, past } = setUp(today());
  for (const daysAgo of [1, 3, 0, 2]) past.sale(daysAgo);
  // Ids follow the order of adding, so the sales of 0, 1, 2 and 3 days ago have the ids 3, 1, 4
  // and 2.
  const latest = [3, 1, 4, 2];
  const { recent_sales } = await shop.call('dashboard.summary');
  const lists = [recent_sales, await shop.call('sales.recent'), (await shop.call('sales.list')).rows];
  expect(lists.map((sales) => sales.map(({ id }) => id))).toEqual([latest, latest, latest]);
});

test('a cashier gets their own figures and no profit; scheduled work gets the whole business', async () => {
  const { shop, past, cashier, manager } = setUp(today());
  past.product('Tea', 3, { reorder_level: 5 });
  past.add('customers', { account_balance: 700 });
  for (const user_id of [cashier, manager]) {
    past.sale(1, { user_id }, { name: `Sold by ${user_id}` });
    past.add('expenses', { user_id, amount: 50, expense_date: past.day(1) });
    for (const status of ['ready', 'delivered'])
      past.add('laundry_tickets', { user_id, status, expected_at: past.at(2) });
  }

  // One of the two sales and one of the two expenses are the cashier's. Their delivered ticket is
  // neither ready nor overdue, though its time has passed. Low stock is still counted, while
  // balances and stock value are zero.
  expect(await shop.call('dashboard.summary', {}, { as: 'cashier' })).toMatchObject({
    scope: 'own',
    sales: 1000,
    gross_profit: 0,
    expenses: 50,
    low_stock: 1,
    top_products: [{ name: `Sold by ${cashier}` }],
    recent_sales: [{ cashier_name: 'Chi Cashier' }],
    cashier_activity: [{ name: 'Chi Cashier' }],
    customer_balances: { total: 0, customers: 0 },
    stock_value: { cost: 0, retail: 0 },
    laundry: { in_progress: 0, ready: 1, overdue: 1 },
  });
  // A context without a user covers both people's records. The 3 teas cost 600 and sell at 1000
  // each, hence 1800 and 3000.
  expect(dashboardSummary(shop.ctx(null))).toMatchObject({
    scope: 'all',
    sales: 2000,
    gross_profit: 800,
    expenses: 100,
    customer_balances: { total: 700, customers: 1 },
    stock_value: { cost: 1800, retail: 3000 },
  });
});

test('the counter sees the whole diary on its dashboard, a stylist their own and what anybody may take', async () => {
  const { shop, past, manager } = setUp(today(), { type: 'salon' });
  await addRole(shop, 'stylist', ['dashboard.view', 'customer.view']);
  const stylist = tillOf(shop).personId('stylist' as ShopPerson);
  for (const staff_user_id of [manager, stylist, null])
    past.add('appointments', { staff_user_id, status: 'booked', starts_at: `${today()}T10:00:00` });
  // Of the three appointments the stylist sees two: their own and the one without a staff member.
  for (const [as, count] of [
    ['owner', 3],
    ['cashier', 3],
    ['stylist', 2],
  ] as const) {
    const { appointments } = await shop.call('dashboard.summary', {}, { as: as as ShopPerson });
    expect([as, appointments]).toEqual([as, { today: count, waiting: count }]);
    const diary = await shop.call('appointments.day', { day: today() }, { as: as as ShopPerson });
    expect(diary).toHaveLength(count);
  }
});

test('stock alerts count a product without levels, and an expired batch twice', async () => {
  const { shop, past } = setUp(today());
  const product_id = past.product('No levels', 0, { reorder_level: 5, track_batches: 1 });
  past.product('No reorder level', 0);
  past.product('Retired', 0, { reorder_level: 5, is_active: 0 });
  for (const [daysAgo, quantity] of [
    [1, 1],
    [1, 0],
    [-30, 1],
    [-40, 1],
  ] as const) {
    past.add('product_batches', {
      product_id,
      warehouse_id: shop.warehouseId,
      quantity,
      expiry_date: past.day(daysAgo),
    });
  }
  // The active product with a reorder level and no stock counts as low. Yesterday's batch counts
  // as expired and as expiring soon, the one 30 days ahead just as expiring; the empty one and the
  // one 40 days ahead count as neither.
  expect(await shop.call('dashboard.summary')).toMatchObject({ low_stock: 1, expiring_soon: 2, expired: 1 });
});

test('exceptions count a void on the day it was voided, and list who only approved', async () => {
  const { shop, past, cashier, manager } = setUp('2025-03-31');
  past.sale(30, { user_id: cashier, status: 'voided', voided_at: past.at(0) });
  past.sale(0, { user_id: cashier, discount_total: 200, total: 2800 }, { quantity: 3 });
  past.add('audit_logs', {
    action: 'auth.authorized',
    after_json: JSON.stringify({ by: manager }),
    created_at: past.at(1),
  });
  // The void of a sale made 30 days ago counts by its voided_at. Three pieces at 1000 less 200
  // give 2800, and 200 of the full 3000 is 6.7 percent. The manager has a row for the approval
  // alone.
  expect(await shop.call('dashboard.exceptions', { to: past.day(0) })).toMatchObject([
    {
      user_id: cashier,
      sales: 1,
      takings: 2800,
      voids: 1,
      void_value: 1000,
      discounts: 1,
      discount_rate: 6.7,
    },
    { user_id: manager, sales: 0, takings: 0, discount_rate: 0, approvals_given: 1 },
  ]);
});

test('the module panels follow the modules and the person’s permissions', async () => {
  const { shop, past } = setUp(today(), {
    type: 'gym',
    modules: ['gym', 'gym_pro', 'crm'],
  });
  await shop.call('settings.update', {
    extra_business_types: ['service'],
    modules: { project_management: true },
  });
  const member = (...memberships: [startedAgo: number, endsIn: number, status?: string][]) => {
    const customer_id = past.add('customers');
    for (const [startedAgo, endsIn, status = 'active'] of memberships) {
      past.add('gym_memberships', {
        customer_id,
        status,
        starts_on: past.day(startedAgo),
        ends_on: past.day(-endsIn),
      });
    }
    return customer_id;
  };
  // The first member's next membership is still pending, so a renewal is due; the second member's
  // is active and settles it.
  const due = member([20, 5], [-6, 36, 'pending']);
  const renewed = member([20, 5], [-6, 36]);
  member([20, 5, 'frozen']);
  member([60, -5]);
  past.add('gym_checkins', { customer_id: due, outcome: 'ok', checked_in_at: past.at(3) });
  // A refused check-in is no visit: visits_today stays 0, and this member is the one drifting,
  // while the other was let in three days ago.
  past.add('gym_checkins', { customer_id: renewed, outcome: 'refused', checked_in_at: past.at(0) });
  for (const stage of ['new', 'proposal', 'won']) past.add('crm_leads', { stage, value: 500 });
  for (const daysAgo of [2, -2]) past.add('crm_activities', { kind: 'call', due_at: past.at(daysAgo) });
  for (const status of ['active', 'on_hold', 'completed'])
    past.add('projects', { status, due_on: past.day(2) });

  // Frozen and ended memberships aren't active. The won lead is left out, so 500 + 500 are open.
  // The overdue projects are the active one and the one on hold.
  expect(await shop.call('dashboard.panels')).toMatchObject({
    gym: { visits_today: 0, active_members: 2, renewals_due: 1, drifting: 1 },
    crm: { open_value: 1000, overdue_followups: 1 },
    projects: { active: 1, overdue: 2 },
  });
  // A panel that the person may not see is missing, not empty.
  expect(await shop.call('dashboard.panels', {}, { as: 'cashier' })).not.toHaveProperty('projects');
});
