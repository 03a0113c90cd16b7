/*
 * Tests the fashion dashboard with orders, payments and workshop records made through the shop's
 * own services. The date stands still at nine in the morning of TODAY, in UTC, so that hours and
 * days can be compared exactly. A new shop is built before each test, and figures reads the
 * dashboard for that one day, as seen at a later time when one is given.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type Atelier, atelierOf } from '../../testing/atelier.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { type Till, tillOf } from '../../testing/till.ts';
import { workshopOf } from '../../testing/workshop.ts';
import { updateSettings } from '../settings/settings.ts';
import { fashionDashboard } from './fashion.ts';

const TODAY = '2030-12-25';

let shop: Shop;
let till: Till;
let atelier: Atelier;

beforeEach(async () => {
  // Set before the shop opens, so that what is written while it opens has this time too.
  vi.setSystemTime(`${TODAY}T09:00:00.000Z`);
  shop = openShop({ type: 'fashion_design' });
  // Its records are given in UTC.
  updateSettings(shop.ctx(), { timezone: 'UTC' });
  till = tillOf(shop);
  atelier = atelierOf(shop);
  await till.openShifts(['owner']);
});
// Without the return to real time the fixed date would outlast the test.
afterEach(() => {
  vi.useRealTimers();
  shop.close();
});

const figures = (at?: string) => fashionDashboard(shop.ctx(), TODAY, TODAY, at);

test('counts what is due, fitted, paid and owed today, and nothing of a cancelled order', async () => {
  const fittings = [`${TODAY}T11:00:00.000Z`, '2030-12-26T11:00:00.000Z'];
  await atelier.order({ expected_at: '2030-12-20T17:00:00.000Z', fittings });
  await atelier.readyOrder({ expected_at: `${TODAY}T17:00:00.000Z`, payments: [till.pay('cash', 4000)] });
  await atelier.order({ expected_at: '2030-12-26T08:00:00.000Z' });
  await atelier.order({ expected_at: '2031-03-01T17:00:00.000Z' });
  const { order } = await atelier.order({ fittings });
  await shop.call('atelier.cancel', { order_id: order.id, reason: 'Called off', refund_as: 'none' });

  // Four orders of 10,000 less the 4000 paid leave 36,000. The order due on the 20th is late, the
  // ready one is due today and on time, tomorrow morning's is at risk, and that of March isn't
  // listed. One fitting remains, since the first order's other one is tomorrow and the fifth order
  // is cancelled.
  expect(figures()).toMatchObject({
    due: {
      today: 1,
      tomorrow: 1,
      late: 1,
      at_risk: 1,
      list: [{ risk: 'late' }, { risk: 'on_time' }, { risk: 'at_risk' }],
    },
    fittings: [{ order_id: 1, fitting_no: 1 }],
    deposits_today: 4000,
    outstanding: { total: 36_000, orders: 4 },
  });
});

test('work is uncollected 14 days after it was ready, to the hour', async () => {
  await atelier.readyOrder();
  // At eight an hour is missing; at nine the 14 days are exactly full, which is enough.
  expect(figures('2031-01-08T08:00:00.000Z').uncollected).toEqual([]);
  expect(figures('2031-01-08T09:00:00.000Z').uncollected).toMatchObject([
    { ready_at: `${TODAY}T09:00:00.000Z` },
  ]);
});

test('lists the occasions of two weeks in their order, across the new year', async () => {
  await till.customer({ name: 'Too late', birthday: '1990-01-08' });
  const customer_id = await till.customer({
    name: 'Amina',
    birthday: '1990-01-03',
    anniversary: '2015-12-27',
  });
  await atelier.order({ customer_id, event_date: '2031-01-07', occasion: 'Wedding' });
  await atelier.order({ customer_id, event_date: '2032-01-02' });
  // The two weeks run from 25 December to 7 January, so the birthday on the 8th is out. The order
  // for 2 January 2032 matches by month and day but not by year.
  expect(figures().events.map(({ kind, day }) => `${day} ${kind}`)).toEqual([
    '12-27 Anniversary',
    '01-03 Birthday',
    '01-07 Wedding',
  ]);
});

test('a dress paid half in advance counts whole, beside what partners sold', async () => {
  const ready = await atelier.readyOrder({ payments: [till.pay('cash', 5000)] });
  await atelier.handOver([ready], [till.pay('cash', 5000)]);
  const { consignment, lines } = await shop.call('rtw.sendConsignment', {
    partner_customer_id: await till.customer(),
    lines: [{ product_id: (await till.product()).id, quantity: 3, unit_price: 1250 }],
  });
  await shop.call('rtw.settleConsignment', {
    id: consignment.id,
    lines: [{ line_id: lines[0]!.id, sold: 2 }],
  });
  // 5000 + 5000 for the dress and 2 × 1250 for what was sold of the 3 sent; 10,000 of 12,500 is 80
  // percent.
  expect((await shop.call('fashion.dashboard', { from: TODAY, to: TODAY })).revenue).toEqual([
    { stream: 'Bespoke', amount: 10_000, share: 80 },
    { stream: 'Consignment', amount: 2500, share: 20 },
  ]);
});

test('who sees only their own figures gets their own sales and deposits, and no artisan’s earnings', async () => {
  await till.openShifts(['cashier']);
  await atelier.readyOrder({ payments: [till.pay('cash', 4000)] });
  await till.sell([till.line(await till.product(), 2)], [till.pay('cash', 2000)]);
  await till.sell([till.line(await till.product())], [till.pay('cash', 1000)], { as: 'cashier' });
  const workshop = workshopOf(shop);
  const { batch } = await workshop.plan(await workshop.style('Kaftan'), { M: 4 });
  const user_id = till.personId('cashier');
  // The finished work is the cashier's own, so their empty list of artisans doesn't come from a
  // lack of work.
  await shop.call('workforce.assign', { user_id, stage: 'sewing', batch_id: batch.id });
  await shop.call('workforce.finish', { id: 1 });

  const seenBy = (person: 'owner' | 'cashier') => {
    const seen = fashionDashboard(shop.ctx(person), TODAY, TODAY);
    return [seen.revenue[0]?.amount, seen.deposits_today, seen.top_artisans.length];
  };
  // The owner sees both sales, 2000 + 1000, and the deposit.
  expect(seenBy('owner')).toEqual([3000, 4000, 1]);
  expect(seenBy('cashier')).toEqual([1000, 0, 0]);
});

test('a machine is down until its repair is closed or it is lost', async () => {
  const bought = { asset_type: 'overlocker', cost: 9000, purchase_date: TODAY, life_months: 60 };
  const [stolen, broken] = [
    await shop.call('equipment.register', { ...bought, name: 'Juki' }),
    await shop.call('equipment.register', { ...bought, name: 'Brother' }),
  ];
  for (const { id } of [stolen, broken])
    await shop.call('equipment.reportFault', { asset_id: id, fault: 'Needle' });
  await shop.call('equipment.incident', { asset_id: stolen.id, kind: 'stolen' });
  // Neither repair was closed; the theft alone takes the Juki off the list.
  expect(figures().equipment.down).toMatchObject([{ asset_name: 'Brother' }]);
});

test('without the atelier only its figures are empty', async () => {
  const workshop = workshopOf(shop);
  await atelier.order({ expected_at: `${TODAY}T17:00:00.000Z` });
  await workshop.plan(await workshop.style('Kaftan'), { M: 4 });
  await shop.call('settings.update', { modules: { atelier: false } });
  // The order was made before the module was switched off, so the zeros come from the switch. The
  // 4 planned pieces belong to production and stay.
  const { due, outstanding, wip } = figures();
  expect([due.today, outstanding.total, wip.stages, wip.batches[0]?.pieces]).toEqual([0, 0, [], 4]);
});
