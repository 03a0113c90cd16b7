/*
 * Runs the order side of the atelier against a fresh fashion shop: orders, fittings, alterations,
 * groups and fabric. Requests go through shop.call or the till and atelier helpers, and the
 * answers are held against exact figures or error keys. Shop, till and atelier are rebuilt before
 * each test, so numbering starts again and literals such as ATL-000001 hold. A few tests write to
 * the database directly to set up a state, or read it to see what was stored.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { addDays } from '../../../shared/days.ts';
import type { ChannelInput } from '../../ipc/schemas/index.ts';
import { type Atelier, atelierOf } from '../../testing/atelier.ts';
import { assertConsistent } from '../../testing/consistency.ts';
import type { ShopPerson } from '../../testing/shop.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { personWithRole } from '../../testing/staff.ts';
import { type Till, tillOf } from '../../testing/till.ts';
import { momentOf, today } from '../../testing/today.ts';

let shop: Shop;
let till: Till;
let atelier: Atelier;

beforeEach(async () => {
  shop = openShop({ type: 'fashion_design' });
  till = tillOf(shop);
  atelier = atelierOf(shop);
  await till.openShifts();
});
// The consistency check needs the database open, so it comes before the close. A test whose own
// expectations pass can still fail here on what it left stored.
afterEach(() => {
  assertConsistent(shop.db);
  shop.close();
});

const inHours = (hours: number) => new Date(Date.now() + hours * 3_600_000).toISOString();
const gown = { garment_type: 'Gown', unit_price: 5000 };

// The lines come to 2 × 5000 + 2345 = 12,345. Rush adds half, 6172.5 rounded up to 6173, which
// makes 18,518 and a deposit of 9259. Express adds a quarter, 3086, so a discount of 99,999 is cut
// to 15,431 and nothing is due. A deposit above the total is likewise cut to it, while an explicit
// 0 stays 0 and does not fall back to half.
test.each([
  [{ priority: 'rush' }, { surcharge: 6173, total: 18_518, deposit_required: 9259 }],
  [{}, { total: 12_345, deposit_required: 6173 }],
  [{ deposit: 0 }, { deposit_required: 0 }],
  [
    { discount: 345, deposit: 99_999 },
    { total: 12_000, deposit_required: 12_000 },
  ],
  [
    { priority: 'express', discount: 99_999 },
    { discount: 15_431, total: 0, balance_due: 0 },
  ],
] as const)('an order taken with %j comes to %j', async (fields, figures) => {
  const { order } = await atelier.order({
    ...fields,
    lines: [
      { ...gown, quantity: 2 },
      { ...gown, unit_price: 2345 },
    ],
  });
  expect(order).toMatchObject(figures);
});

test.each<[string, Partial<ChannelInput<'atelier.createOrder'>>]>([
  ['errors.atelier.bespoke_order_needs_named_client_measure', { customer_id: 1 }],
  ['errors.atelier.choose_when_order_due', { expected_at: 'next Friday' }],
  ['errors.atelier.choose_when_fitting', { fittings: ['2031-13-45T10:00'] }],
  [
    'errors.atelier.describe_fabric_client_brought_garment',
    { lines: [{ ...gown, fabric_source: 'customer' }] },
  ],
  [
    'errors.atelier.more_than_balance_due_still_owed',
    { payments: [{ payment_method_id: 1, amount: 10_001 }] },
  ],
  ['errors.atelier.amount_too_large', { lines: [{ ...gown, unit_price: 1e14, quantity: 500 }] }],
  ['errors.missing.fabric', { lines: [{ ...gown, fabric_product_id: 999, fabric_qty: 1 }] }],
  ['errors.missing.measurements', { measurement_version_id: 999 }],
  ['errors.missing.person', { designer_id: 999 }],
])('an order refused with %s leaves nothing behind', async (key, fields) => {
  // The customer is made before the dump, or their row would count as something left behind.
  const customer_id = await till.customer();
  const before = till.dump();
  await expect(atelier.order({ customer_id, ...fields })).rejects.toMatchObject({ key });
  // The whole dump is compared, so a row written before the refusal and not rolled back would show
  // up.
  expect(till.dump()).toEqual(before);
});

test('an edit clears what is emptied, keeps what is not sent and refuses an unreadable due time', async () => {
  const { order } = await atelier.order({
    occasion: 'Wedding',
    event_date: '2031-05-04',
    expected_at: inHours(5),
  });
  const edit = (patch: object) => shop.call('atelier.updateOrder', { id: order.id, ...patch });
  await expect(edit({ expected_at: 'some time soon' })).rejects.toMatchObject({
    key: 'errors.atelier.choose_when_order_due',
  });
  // An empty string clears the date to null, and the occasion stays because it is not sent. The
  // due time is stored in UTC: 18:00 at +01:00 becomes 17:00Z.
  expect((await edit({ event_date: '', expected_at: '2031-05-01T18:00:00+01:00' })).order).toMatchObject({
    occasion: 'Wedding',
    event_date: null,
    expected_at: '2031-05-01T17:00:00.000Z',
  });
});

test('a client who is measured after ordering gets the measurements on the work order', async () => {
  const { order, lines } = await atelier.order();
  // Each call makes a profile of its own, so both have a version 1 and are told apart by label and
  // version id. Reading the id back as the highest one works only while nothing else records
  // measurements in between.
  const measure = async (value: number) => {
    const profile = { customer_id: order.customer_id, label: `Size ${value}` };
    const { id: profile_id } = await shop.call('atelier.saveProfile', profile);
    await shop.call('atelier.recordMeasurements', { profile_id, values: [{ field_code: 'hip', value }] });
    return till.value('SELECT MAX(id) FROM measurement_versions');
  };
  const cutFrom = (measurement_version_id: number) =>
    shop.call('atelier.updateOrder', { id: order.id, measurement_version_id });
  const [first, second] = [await measure(41.25), await measure(43.75)];
  await expect(cutFrom(999)).rejects.toMatchObject({ key: 'errors.missing.measurements' });
  await cutFrom(first);
  expect(await cutFrom(second)).toMatchObject({
    measurements: { label: 'Size 43.75', version_no: 1 },
    lines: [{ id: lines[0]!.id, measurement_version_id: second }],
  });
  const { html } = await shop.call('atelier.workOrder', { order_id: order.id });
  expect(html).toContain('43.75');
});

test('the list runs by due time, and narrows by risk and by a garment’s code', async () => {
  // The orders are made in the reverse of the expected sequence, so insertion order cannot pass by
  // chance: the overdue one comes first, then 30 hours, 100 hours, and the one without a due time
  // last.
  for (const expected_at of [null, inHours(100), inHours(30), inHours(-1)])
    await atelier.order({ expected_at });
  const ids = async (filter = {}) => (await shop.call('atelier.orders', filter)).map(({ id }) => id);
  expect(await ids()).toEqual([4, 3, 2, 1]);
  expect([await ids({ risk: 'late' }), await ids({ risk: 'at_risk' })]).toEqual([[4], [3]]);
  // The text 0002-1 is part of the code of order 2's garment. A percent sign is searched for as a
  // plain character, so it finds nothing instead of everything.
  expect([await ids({ q: '0002-1' }), await ids({ q: '%' })]).toEqual([[2], []]);
  // Order 4 is past its due time, but once its work is ready it no longer counts as late.
  await atelier.scan('ATL-000004', 'ready');
  expect(await ids({ risk: 'late' })).toEqual([]);
});

test('a tailor works on an order that they may neither list nor open', async () => {
  const { order } = await atelier.order({ fittings: [inHours(24)] });
  const as = (await personWithRole(shop, 'tailor')) as ShopPerson;
  const order_id = order.id;
  // The list leaves the order out without an error, while opening it or its slip is refused
  // outright.
  expect(await shop.call('atelier.orders', {}, { as })).toEqual([]);
  await expect(shop.call('atelier.order', { id: order_id }, { as })).rejects.toMatchObject({
    code: 'forbidden',
  });
  await expect(shop.call('atelier.orderSlip', { order_id }, { as })).rejects.toMatchObject({
    code: 'forbidden',
  });
  expect((await shop.call('atelier.workOrder', { order_id }, { as })).html).toContain('ATL-000001-1');
  expect((await shop.call('atelier.scan', { code: order.order_no }, { as })).moved).toBe(1);
});

test('fittings are numbered without the cancelled ones, and each is recorded once', async () => {
  const { order, fittings } = await atelier.order({ fittings: [inHours(24), inHours(48)] });
  const done = {
    id: fittings[0]!.id,
    status: 'done',
    signed_off: true,
    adjustments: 'Take in the waist',
  } as const;
  // Cancelling fitting 2 before another is booked frees its number, so the new one is 2 again and
  // not 3.
  await shop.call('atelier.recordFitting', { id: fittings[1]!.id, status: 'cancelled' });
  await shop.call('atelier.bookFitting', { order_id: order.id, scheduled_at: inHours(72) });
  const after = await shop.call('atelier.recordFitting', done);
  // Two fittings share number 2, and the cancelled one stands first because equal numbers are
  // sorted by id.
  expect(after.fittings.map(({ fitting_no, status }) => `${fitting_no} ${status}`)).toEqual([
    '1 done',
    '2 cancelled',
    '2 booked',
  ]);
  expect(after.history.map(({ note }) => note)).toEqual([
    'Fitting 1 signed off: Take in the waist',
    'Order taken',
  ]);
  await expect(shop.call('atelier.recordFitting', done)).rejects.toMatchObject({
    key: 'errors.atelier.fitting_already_been_recorded',
  });
  // Each fitting has its own appointment, whose status follows the fitting's. The cancelled one
  // keeps its row and its number in the service text.
  const diary = shop.db.prepare('SELECT service, status, reference_id FROM appointments ORDER BY id').all();
  expect(diary).toEqual([
    { service: 'Fitting 1 · ATL-000001', status: 'done', reference_id: order.id },
    { service: 'Fitting 2 · ATL-000001', status: 'cancelled', reference_id: order.id },
    { service: 'Fitting 2 · ATL-000001', status: 'booked', reference_id: order.id },
  ]);
});

test('a fitting follows its appointment in the diary', async () => {
  // Lagos is one hour ahead of UTC, so the appointment moved to 12:30 shop time must give 11:30Z
  // on the fitting.
  await shop.call('settings.update', { timezone: 'Africa/Lagos' });
  const days = ['04', '05', '07'].map((day) => `2031-05-${day}T10:00:00.000Z`);
  const { order, fittings } = await atelier.order({ fittings: days });
  const [moved, cancelled, missed] = fittings.map(({ appointment_id }) => appointment_id!);
  await shop.call('appointments.save', {
    id: moved,
    customer_name: 'Amina',
    service: 'Fitting',
    starts_at: '2031-05-06T12:30:00',
  });
  await shop.call('appointments.setStatus', { id: cancelled!, status: 'cancelled' });
  await shop.call('appointments.setStatus', { id: missed!, status: 'no_show' });
  expect((await shop.call('atelier.order', { id: order.id })).fittings).toMatchObject([
    { status: 'booked', scheduled_at: '2031-05-06T11:30:00.000Z' },
    { status: 'cancelled' },
    { status: 'missed' },
  ]);
});

test('a fitting is refused while its designer is busy', async () => {
  const { order } = await atelier.order();
  // The same request is sent twice, so person and time clash exactly. Belonging to the same order
  // does not excuse the second one.
  const fitting = { order_id: order.id, scheduled_at: inHours(24), staff_user_id: till.personId('manager') };
  await shop.call('atelier.bookFitting', fitting);
  await expect(shop.call('atelier.bookFitting', fitting)).rejects.toMatchObject({
    key: 'errors.appointments.time_taken_customer_name_booked',
  });
  expect(till.value('SELECT COUNT(*) FROM atelier_fittings')).toBe(1);
});

// The last day of the warranty still counts: ending today (0) the work is free, ending yesterday
// (-1) the gown costs its 5000. The free one also gets a note naming the parent order in front of
// the text that was sent.
test.each([
  { endsIn: 0, total: 0, notes: 'Free under warranty on ATL-000001. Hem' },
  { endsIn: -1, total: 5000, notes: 'Hem' },
])('an alteration whose warranty ends in $endsIn days costs $total', async ({ endsIn, ...expected }) => {
  const parent = await atelier.readyOrder();
  await atelier.handOver([parent], [till.pay('cash', 10_000)]);
  shop.db.prepare('UPDATE atelier_orders SET warranty_until = ?').run(addDays(today(), endsIn));
  // The customer sent here is a new one, yet the alteration must take the parent's.
  const request = {
    parent_order_id: parent.order.id,
    customer_id: await till.customer(),
    notes: 'Hem',
    lines: [gown],
  };
  const { order } = await shop.call('atelier.alteration', request);
  expect(order).toMatchObject({
    ...expected,
    order_type: 'alteration',
    customer_id: parent.order.customer_id,
  });
  expect((await atelier.read(parent)).alterations).toMatchObject([{ id: order.id }]);
});

test('a guest joins a group once, also on a computer where their row names no order', async () => {
  const [leader_customer_id, guest, freeGuest] = [
    await till.customer(),
    await till.customer(),
    await till.customer(),
  ];
  const { id: group_id } = await shop.call('atelier.createGroup', {
    name: 'Wedding',
    leader_customer_id,
    event_date: '2031-05-04',
    fabric_product_id: await atelier.cloth('Lace', [20]),
    fabric_per_member: 1.5,
    price_per_member: 8000,
  });
  // Without a unit_price the group's 8000 applies; a 0 is a price of its own and not a missing
  // one.
  const add = (customer_id: number, unit_price?: number) =>
    shop.call('atelier.addGroupMember', { group_id, customer_id, garment_type: 'Gown', unit_price });
  expect((await add(guest)).order).toMatchObject({
    occasion: 'Wedding',
    expected_at: momentOf('2031-05-04T09:00'),
  });
  await add(freeGuest, 0);
  const cancelled = await add(leader_customer_id);
  await shop.call('atelier.cancel', {
    order_id: cancelled.order.id,
    reason: 'Has a gown',
    refund_as: 'none',
  });
  // With the link gone, a membership no longer leads to its order, so a second joining has to be
  // recognised by something other than order_id.
  shop.db.exec('UPDATE atelier_group_members SET order_id = NULL');

  for (const again of [guest, leader_customer_id]) {
    await expect(add(again)).rejects.toMatchObject({ key: 'errors.atelier.client_already_group' });
  }
  // The leader's cancelled order is left out: 2 members × 1.5 gives fabric 3, the free guest
  // counts as paid in full and the other owes 8000.
  expect((await shop.call('atelier.group', { id: group_id })).totals).toMatchObject({
    members: 2,
    paid_in_full: 1,
    fabric: 3,
    owing: 8000,
  });
  // The list counts memberships, the cancelled one included, so it says 3 where the totals say 2.
  expect(await shop.call('atelier.groups')).toMatchObject([{ members: 3, total: 8000, owing: 8000 }]);
});

test('a garment gets the fabric that was left open, and the cut takes it from stock', async () => {
  const { order, lines } = await atelier.order();
  const fabric_product_id = await atelier.cloth('Linen', [10]);
  const fabric = { line_id: lines[0]!.id, fabric_product_id, fabric_qty: 3 };
  const choose = () => shop.call('atelier.updateOrder', { id: order.id, fabric });
  const chosen = await choose();
  expect(chosen.lines[0]).toMatchObject({ fabric_name: 'Linen', fabric_qty: 3 });
  expect(chosen.order.estimated_cost).toBe(1500);
  await expect(choose()).rejects.toMatchObject({ key: 'errors.atelier.fabric_is_settled' });
  // Moving to cutting issues the 3, so the roll of 10 goes down to 7.
  await atelier.scan(order.order_no, 'cutting');
  expect(await shop.call('materials.rolls', { product_id: fabric_product_id })).toMatchObject([
    { quantity: 7 },
  ]);
});

// In the first case 4 are issued by hand and the later choice of 3 takes no more, so the cost is 4
// × 500 = 2000 and 6 remain. In the second nothing was issued before sewing, and the choice made
// there still takes its 3: the cost is 1500 and 7 remain.
test.each([
  ['that was given out by hand before', 'received', 4],
  ['once it is cut', 'sewing', 0],
])('cloth %s leaves stock once, though it is chosen only then', async (_when, stage, given) => {
  const { order, lines } = await atelier.order();
  const fabric_product_id = await atelier.cloth('Linen', [10]);
  const cloth = { order_id: order.id, product_id: fabric_product_id, quantity: given };
  if (given > 0) await shop.call('atelier.issueMaterial', cloth);
  if (stage !== 'received') await atelier.scan(order.order_no, stage);
  const fabric = { line_id: lines[0]!.id, fabric_product_id, fabric_qty: 3 };
  await shop.call('atelier.updateOrder', { id: order.id, fabric });
  const cut = await atelier.scan(order.order_no, 'fitting');
  const used = given || 3;
  expect(cut.lines[0]!.material_cost).toBe(used * 500);
  expect(cut.order.actual_cost).toBe(used * 500);
  expect(await shop.call('materials.rolls', { product_id: fabric_product_id })).toMatchObject([
    { quantity: 10 - used },
  ]);
});

test('a group that is put off keeps its orders, and events that are over stand last', async () => {
  const leader_customer_id = await till.customer();
  const group = (name: string, event_date: string | null) =>
    shop.call('atelier.createGroup', { name, leader_customer_id, event_date });
  for (const [name, day] of [
    ['Past', '2020-01-01'],
    ['Later', '2090-02-01'],
    ['Some day', null],
  ] as const)
    await group(name, day);
  const { id } = await group('Wedding', '2020-05-01');
  await shop.call('atelier.updateGroup', { id, name: 'Wedding', event_date: '2090-01-01', notes: 'Put off' });
  // Coming events run soonest first, then the one without a date, then the one that is over.
  expect((await shop.call('atelier.groups')).map(({ name }) => name)).toEqual([
    'Wedding',
    'Later',
    'Some day',
    'Past',
  ]);
});
