/*
 * Tests the gym through its channels, on a shop that is opened afresh for each test. Memberships
 * are sold the way the desk does it: a plan is saved, a pending membership is created and its bill
 * is paid at the till. Time cannot pass in a test, so many cases write earlier dates straight into
 * the rows and then call the service. Most expectations are pairs of first and last days counted
 * from today, so they can be checked by hand.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { addDays } from '../../../shared/days.ts';
import { updateRow } from '../../db/rows.ts';
import { now } from '../../db/time.ts';
import type { ChannelInput } from '../../ipc/schemas/index.ts';
import { assertConsistent } from '../../testing/consistency.ts';
import { openShop, type Shop, type ShopPerson } from '../../testing/shop.ts';
import { personWithRole } from '../../testing/staff.ts';
import { type Line, type Till, tillOf } from '../../testing/till.ts';
import { today } from '../../testing/today.ts';
import { scanDues } from './dues.ts';
import { isLive } from './standing.ts';

let shop: Shop;
let till: Till;
let amina: number;

// gym_pro is switched on, so the door is strict unless a test turns the module off. Amina is the
// member whom the helpers use by default, with both an email address and a phone for the
// reminders.
beforeEach(async () => {
  shop = openShop({ type: 'gym', modules: ['gym_pro'] });
  till = tillOf(shop);
  await till.openShifts(['owner']);
  amina = await till.customer({ name: 'Amina', phone: '0801234567', email: 'amina@example.com' });
});
// The consistency check runs after every test, so a case can fail on the data it leaves behind
// even when its own expectations hold.
afterEach(() => {
  assertConsistent(shop.db);
  shop.close();
});

type Plan = Partial<ChannelInput<'gym.savePlan'>>;
/**
 * day(0) is today and negative numbers lie in the past. The last day of a membership is included,
 * so 30 days from day(0) end on day(29).
 */
const day = (days: number) => addDays(today(), days);
/**
 * Without an id each call saves another plan. The price is in the smallest unit, so 3000 is 30.00.
 */
const savePlan = (fields: Plan = {}) =>
  shop.call('gym.savePlan', { name: 'Monthly', duration_days: 30, price: 3000, ...fields });
const member = (customer_id = amina) => shop.call('gym.member', { customer_id });
const checkIn = (override_reason?: string, as?: ShopPerson) =>
  shop.call('gym.checkIn', { customer_id: amina, override_reason }, { as });
const refusal = (key: string) => ({ key: `errors.gym.${key}` });
/**
 * The history comes latest first. Turning it round makes the expected lists read in the order of
 * time.
 */
const periods = async () =>
  (await member()).history.map(({ starts_on, ends_on }) => [starts_on, ends_on]).reverse();

/** Sells a membership that starts in so many days, or when the service says, and has it paid at the till. */
async function join(startsIn: number | null, plan: Plan = {}, customer_id = amina): Promise<number> {
  const starts_on = startsIn === null ? null : day(startsIn);
  const { id } = await shop.call('gym.createPending', {
    customer_id,
    plan_id: (await savePlan(plan)).id,
    starts_on,
  });
  return pay(id);
}

/**
 * Takes the lines and the amount from the bill, so the till sells exactly what the service asks
 * for and no price is repeated here.
 */
async function pay(id: number): Promise<number> {
  const { lines, due } = await shop.call('tradeWork.bill', { kind: 'gym_membership', id, part: 'full' });
  await till.sell(lines as Line[], [till.pay('cash', due)]);
  return id;
}

/**
 * Finds the sale through the membership, so it works only for one that has been paid.
 */
const voidSaleOf = (id: number) =>
  till.voidSale(till.value('SELECT sale_id FROM gym_memberships WHERE id = ?', id));

/**
 * The quantity is a share of the one membership sold, so 0.5 returns half of it. It reads a single
 * item of the sale, which fits because pay sells the membership alone.
 */
async function giveBack(id: number, quantity: number): Promise<void> {
  const sale_id = till.value('SELECT sale_id FROM gym_memberships WHERE id = ?', id);
  const sale_item_id = till.value('SELECT id FROM sale_items WHERE sale_id = ?', sale_id);
  const authorized_by = till.personId('owner');
  const items = [{ sale_item_id, quantity }];
  await shop.call('sales.refund', { sale_id, items, reason: 'Moves away', authorized_by });
}

/** One that was paused 20 days ago, with five days left, and the renewal that was to begin five days later. */
async function pausedWithRenewal() {
  const [paused, renewal] = [await join(-20), await join(10)];
  await shop.call('gym.freeze', { id: paused });
  // Writes the dates past the service, because freezing today would leave a pause that has not
  // lasted a single day.
  const moveTo = (id: number, dates: object) => updateRow(shop.ctx(), 'gym_memberships', id, dates);
  moveTo(paused, { starts_on: day(-45), ends_on: day(-16), frozen_on: day(-20) });
  moveTo(renewal, { starts_on: day(-15), ends_on: day(14) });
  return { paused, renewal, moveTo };
}

// Each row spoils one field of an otherwise good plan. The name is a space, which shows that
// blanks do not count as a name.
test.each<[string, Plan]>([
  ['plan_name_required', { name: ' ' }],
  ['bad_duration', { duration_days: 0 }],
  ['bad_duration', { duration_days: 3661 }],
  ['bad_price', { price: -1 }],
  ['plan_missing', { id: 99 }],
])('a plan is refused with %s', async (key, fields) => {
  await expect(savePlan(fields)).rejects.toMatchObject(refusal(key));
});

// The tax rate and barcode are put on the product by hand, to show that saving the plan again
// leaves them alone. The membership was created at 3000 before the price went up to 3500, and it
// keeps 3000.
test("a plan's new price reaches its product, which keeps its tax rate and barcode, but no membership already sold", async () => {
  const plan = await savePlan();
  const kept = { tax_rate_id: till.value('SELECT id FROM tax_rates WHERE rate > 0'), barcode: 'GYM30' };
  updateRow(shop.ctx(), 'products', plan.product_id!, kept);
  await shop.call('gym.createPending', { customer_id: amina, plan_id: plan.id });
  await savePlan({ id: plan.id, price: 3500 });
  expect(shop.db.prepare('SELECT * FROM products').all()).toMatchObject([
    { ...kept, name: 'Monthly membership', selling_price: 3500 },
  ]);
  expect((await member()).pending?.price_paid).toBe(3000);
  // The plan's product must not turn up among the services that can be booked as appointments.
  expect(await shop.call('appointments.services')).toEqual([]);
});

// Thirty days from day -30 ended yesterday, and from day -29 they end today with one day left. The
// last two rows mark the border between 'expiring' and 'active', which lies between 7 and 8 days
// left.
test.each([
  { startsIn: -30, standing: 'expired', days_left: 0, outcome: 'refused' },
  { startsIn: -29, standing: 'expiring', days_left: 1, outcome: 'ok' },
  { startsIn: -23, standing: 'expiring', days_left: 7, outcome: 'ok' },
  { startsIn: -22, standing: 'active', days_left: 8, outcome: 'ok' },
])('30 days from day $startsIn stand as $standing', async ({ startsIn, standing, days_left, outcome }) => {
  await join(startsIn);
  expect(await checkIn()).toMatchObject({
    checkin: { outcome },
    member: { standing, current: { days_left } },
  });
});

// The coming membership is already shown as current while the standing is 'none'. That standing
// makes the door try to begin a renewal, and the first day must still be day 14 afterwards.
test('a membership opens no strict door before its first day, and loses no visit', async () => {
  await join(14, { visit_limit: 5 });
  expect(await checkIn()).toMatchObject({
    admitted: false,
    checkin: { outcome: 'refused', standing: 'none' },
    member: { current: { starts_on: day(14), visits_used: 0 } },
  });
});

// A first month that was given a start of its own is not a renewal to be brought forward. Trying
// the door early must not cost the days in between, nor move the second month.
test('who tries the door before the first of two paid months keeps both', async () => {
  for (const startsIn of [14, null]) await join(startsIn);
  expect((await checkIn()).admitted).toBe(false);
  expect(await periods()).toEqual([
    [day(14), day(43)],
    [day(44), day(73)],
  ]);
});

// The membership at 3000 and the soap at 1000 make 4000, and the discount of 1000 is shared in
// that proportion. The membership bears 750 of it, which leaves 2250.
test('a membership shows what the sale took for it', async () => {
  const { id } = await shop.call('gym.createPending', { customer_id: amina, plan_id: (await savePlan()).id });
  const { lines } = await shop.call('tradeWork.bill', { kind: 'gym_membership', id, part: 'full' });
  const soap = till.line(await till.product(), 1);
  await till.sell([...(lines as Line[]), soap], [till.pay('cash', 3000)], { order_discount_amount: 1000 });
  expect((await member()).history).toMatchObject([{ price_paid: 2250 }]);
});

// Two members buy the same plan, so the two lines look alike and only the link to each membership
// tells them apart.
test('a sale that pays for a family says whose membership each line is, so that the right one is given back', async () => {
  const ben = await till.customer({ name: 'Ben' });
  const { id: plan_id } = await savePlan();
  const lines: Line[] = [];
  for (const customer_id of [amina, ben]) {
    const { id } = await shop.call('gym.createPending', { customer_id, plan_id });
    const bill = await shop.call('tradeWork.bill', { kind: 'gym_membership', id, part: 'full' });
    lines.push(...(bill.lines as Line[]));
  }
  const sold = await till.sell(lines, [till.pay('cash', 6000)]);
  const { works } = await shop.call('sales.get', { id: sold.sale.id });
  expect(works.map(({ customer_name }) => customer_name)).toEqual(['Amina', 'Ben']);
  // The quantities go by line: nothing of Amina's, and one of Ben's.
  await till.refund(sold, [0, 1]);
  expect([(await member()).standing, (await member(ben)).standing]).toEqual(['active', 'cancelled']);
});

// The plan lasts three days, so a renewal is due as soon as it is sold. That lets the same test
// look at the price in the plan list, on the bill and in the open renewals.
test('a member pays what their group pays for the plan, also for the renewal', async () => {
  const { id: plan_id, product_id } = await savePlan({ duration_days: 3 });
  const group_id = await shop.call('customerGroups.save', { name: 'Students' });
  const prices = [{ group_id, price: 2000 }];
  await shop.call('customerGroups.setPrices', { product_id: product_id!, prices });
  const student = await till.customer({ customer_group_id: group_id });
  for (const [customer_id, price] of [
    [amina, 3000],
    [student, 2000],
  ] as const) {
    expect(await shop.call('gym.plans', { customer_id })).toMatchObject([{ price }]);
    const { id } = await shop.call('gym.createPending', { customer_id, plan_id });
    const { lines } = await shop.call('tradeWork.bill', { kind: 'gym_membership', id, part: 'full' });
    expect((await till.sell(lines as Line[], [till.pay('cash', price)])).sale.total).toBe(price);
  }
  const due = await shop.call('tradeWork.open', {});
  expect(due.map(({ customer_id, amount_due }) => [customer_id, amount_due])).toEqual([
    [amina, 3000],
    [student, 2000],
  ]);
});

// The price list finds the plan through the name of its product and gives the price as text:
// '33.00' becomes 3300. The edit sends that price back along with the new name, as a form would.
test('what a price list asks for a membership is charged, and editing its plan keeps that', async () => {
  const plan = await savePlan();
  const rows = [{ name: 'Monthly membership', price: '33.00' }];
  await shop.call('products.importPrices', { rows });
  const [listed] = await shop.call('gym.plans');
  expect(listed?.price).toBe(3300);
  await savePlan({ id: plan.id, name: 'Month', price: listed!.price });
  expect(await shop.call('gym.createPending', { customer_id: amina, plan_id: plan.id })).toMatchObject({
    price_paid: 3300,
  });
});

// The error carries the number of the membership that is still open, so the desk can find it and
// have it paid.
test('an unpaid membership opens no door, and holds back a second one', async () => {
  const sale = { customer_id: amina, plan_id: (await savePlan()).id };
  const { membership_no: ref } = await shop.call('gym.createPending', sale);
  await expect(shop.call('gym.createPending', sale)).rejects.toMatchObject({ params: { ref } });
  expect(await checkIn()).toMatchObject({ admitted: false, checkin: { standing: 'none' } });
});

// The open entry is seen once before the customer is deleted, so the empty list at the end is
// known to come from the deletion.
test('nobody is asked to pay for a membership whose member was deleted, for the door would not know them', async () => {
  await shop.call('gym.createPending', { customer_id: amina, plan_id: (await savePlan()).id });
  expect(await shop.call('tradeWork.open', {})).toHaveLength(1);
  await shop.call('customers.delete', { id: amina });
  expect(await shop.call('tradeWork.open', {})).toEqual([]);
});

// The first month ends on day 4, so the next two run from 5 to 34 and from 35 to 64.
test('each renewal starts the day after the last paid day', async () => {
  await join(-25);
  // Nothing has been created for the renewal yet, so the entry has no parts to bill. Once
  // startRenewal has made a pending membership, the same list shows the amount due.
  expect(await shop.call('tradeWork.open', {})).toMatchObject([{ status: 'due_to_renew', parts: [] }]);
  await join(null);
  await shop.call('gym.startRenewal', { customer_id: amina });
  expect(await periods()).toEqual([
    [day(-25), day(4)],
    [day(5), day(34)],
    [day(35), day(64)],
  ]);
  expect(await shop.call('tradeWork.open', {})).toMatchObject([{ status: 'pending', amount_due: 3000 }]);
});

// The first visit uses up the only one, yet it is admitted itself. The refused attempt is recorded
// but not counted, so visits_30d stays at 1.
test('who has used up their visits is refused until they pay again, even for a shorter plan', async () => {
  await join(0, { visit_limit: 1, duration_days: 90 });
  expect(await checkIn()).toMatchObject({ admitted: true, member: { standing: 'used_up' } });
  expect(await checkIn()).toMatchObject({ admitted: false, member: { visits_30d: 1 } });
  expect((await shop.call('gym.insights')).active_members).toBe(0);
  // The new plan ends on day 29, long before the used-up one on day 89. The member must still
  // stand on the new one, so the later end date cannot be what decides.
  await join(0);
  expect(await checkIn()).toMatchObject({ admitted: true, member: { standing: 'active' } });
  expect((await shop.call('gym.insights')).active_members).toBe(1);
});

// Both memberships run today. The visit goes to the one without a limit, so the other keeps all
// five.
test('a monthly membership saves the visits of a longer one that counts them', async () => {
  await join(0, { visit_limit: 5, duration_days: 90 });
  await join(0);
  await checkIn();
  expect((await member()).history).toMatchObject([{ visit_limit: 5, visits_used: 0 }, { visit_limit: null }]);
});

// The renewals were due on days 30 and 60. When the visits have run out, the second attempt at the
// door starts the first renewal today, and the other moves up to day 30. The one from day 100 did
// not follow on directly and stays where it is.
test('who has used up their visits and paid ahead trains on the renewal', async () => {
  await join(0, { visit_limit: 1 });
  for (const startsIn of [null, null, 100]) await join(startsIn);
  await checkIn();
  expect(await checkIn()).toMatchObject({ admitted: true, member: { standing: 'active' } });
  expect(await periods()).toEqual([
    [day(0), day(29)],
    [day(0), day(29)],
    [day(30), day(59)],
    [day(100), day(129)],
  ]);
});

// The first month runs from day -10 to 19, with renewals from days 20 and 50. Once its sale is
// voided, they begin today and on day 30. Cancelling it beforehand must not change the result. The
// voided month stays in the history with its old dates.
test.each([false, true])(
  'who has paid ahead trains on the renewal once the first sale is voided (cancelled before: %s)',
  async (cancelledBefore) => {
    const id = await join(-10);
    for (const startsIn of [null, null, 100]) await join(startsIn);
    if (cancelledBefore) await shop.call('gym.cancel', { id, reason: 'Wrong plan' });
    await voidSaleOf(id);
    expect(await periods()).toEqual([
      [day(-10), day(19)],
      [day(0), day(29)],
      [day(30), day(59)],
      [day(100), day(129)],
    ]);
    expect((await checkIn()).admitted).toBe(true);
  },
);

// The trainer may check people in but may not manage memberships, so the reason given is neither
// accepted nor stored. Only the one real override reaches the audit log.
test('only who manages memberships overrides a strict door; a lenient one warns', async () => {
  const trainer = (await personWithRole(shop, 'trainer')) as ShopPerson;
  expect((await checkIn('Old friend', trainer)).checkin).toMatchObject({ outcome: 'refused', reason: null });
  expect((await checkIn('Pays tomorrow')).checkin).toMatchObject({
    outcome: 'override',
    reason: 'Pays tomorrow',
  });
  expect(till.value(`SELECT COUNT(*) FROM audit_logs WHERE action = 'gym.door_override'`)).toBe(1);
  // Switching the module off makes the same door lenient, without any change to the member.
  await shop.call('settings.update', { modules: { gym_pro: false } });
  expect(await checkIn()).toMatchObject({ admitted: true, checkin: { outcome: 'warned' } });
});

// By the pause on day -10 the first month had used 10 days, so 20 are left and it now ends on day
// 19. The renewal from day 10 moves to 20 and then ends on 49. The one from day 44 therefore moves
// to 50, six days and not ten.
test('a pause gives its days back, and moves renewals only as far as they would overlap', async () => {
  const id = await join(-20);
  await join(10);
  await join(44);
  await shop.call('gym.freeze', { id });
  expect((await checkIn()).admitted).toBe(false);
  updateRow(shop.ctx(), 'gym_memberships', id, { frozen_on: day(-10) });
  // The days left are already right while the pause lasts, before anybody resumes it.
  const { days_left } = (await checkIn()).member.current!;
  expect(days_left).toBe(20);
  expect(await shop.call('gym.unfreeze', { id })).toMatchObject({ days_left });
  await expect(shop.call('gym.unfreeze', { id })).rejects.toMatchObject(refusal('not_frozen'));
  expect(await periods()).toEqual([
    [day(-20), day(19)],
    [day(20), day(49)],
    [day(50), day(79)],
  ]);
});

// The paused month has five days left from its pause on day -20, while the renewal's own dates
// include today. The member must still be refused, because the renewal may not run before the
// paused one is finished. Nobody is asked to renew in the meantime either.
test('a renewal waits for a paused membership, until the member resumes it or pays to train today', async () => {
  const id = await join(-20);
  const renewal = await join(10);
  await shop.call('gym.freeze', { id });
  const paused = { starts_on: day(-45), ends_on: day(-16), frozen_on: day(-20) };
  updateRow(shop.ctx(), 'gym_memberships', id, paused);
  updateRow(shop.ctx(), 'gym_memberships', renewal, { starts_on: day(-15), ends_on: day(3) });
  expect(await checkIn()).toMatchObject({ admitted: false, member: { standing: 'frozen', current: { id } } });
  expect((await shop.call('gym.insights')).active_members).toBe(0);
  expect(await shop.call('tradeWork.open', {})).toEqual([]);

  const { plan_id } = (await member()).history[0]!;
  const further = await shop.call('gym.createPending', { customer_id: amina, plan_id: plan_id! });
  // A further membership follows the renewal, whose last day is day 3.
  expect(further.starts_on).toBe(day(4));
  for (const unwanted of [further.id, renewal])
    await shop.call('gym.cancel', { id: unwanted, reason: 'Moved away' });
  // With the other two cancelled, only the paused month is left when this one is paid. The paused
  // one runs again with its five days, from today to day 4, and the new month begins on day 5.
  await join(null);
  expect(await checkIn()).toMatchObject({ admitted: true, member: { current: { id, ends_on: day(4) } } });
  expect((await periods()).at(-1)).toEqual([day(5), day(34)]);
});

// The renewal was standing still anyway, so its own pause saves it nothing. The paused month gets
// its five days, up to day 4, and the renewal keeps its thirty from day 5, not ten more.
test('a renewal that is paused while it waits for a paused membership gains no days', async () => {
  const { paused, renewal, moveTo } = await pausedWithRenewal();
  await shop.call('gym.freeze', { id: renewal });
  moveTo(renewal, { frozen_on: day(-10) });
  for (const id of [renewal, paused]) await shop.call('gym.unfreeze', { id });
  expect(await periods()).toEqual([
    [day(-45), day(4)],
    [day(5), day(34)],
  ]);
});

// By its own dates the renewal would have only 15 days left, from today to day 14. It was waiting
// all that time, so it starts today with all thirty.
test('a renewal that waits for a paused membership has all its days when the sale of that is voided', async () => {
  const { paused, renewal } = await pausedWithRenewal();
  await voidSaleOf(paused);
  expect(await checkIn()).toMatchObject({
    admitted: true,
    member: { current: { id: renewal, starts_on: day(0), ends_on: day(29) } },
  });
});

// When it is created, the new membership is placed behind the old one, from day 25. By the time it
// is paid the old one is gone, so it begins today and its 90 days end on day 89.
test('who changes plans trains at once, when the old sale is voided before the new one is paid', async () => {
  const old = await join(-5);
  const plan_id = (await savePlan({ duration_days: 90 })).id;
  const { id, starts_on } = await shop.call('gym.createPending', { customer_id: amina, plan_id });
  expect(starts_on).toBe(day(25));
  await voidSaleOf(old);
  await pay(id);
  expect(await checkIn()).toMatchObject({ admitted: true, member: { current: { id, ends_on: day(89) } } });
});

// Both renewals were paused on day -15. The first is due on day 10 and is resumed before that, so
// its dates do not change. The second should have begun on day -5 and lost five days to the pause,
// so it moves by five, to day 0, and not by fifteen.
test('a renewal that is paused before its first day gains nothing until then', async () => {
  await join(-20);
  const [soon, begun] = [await join(10), await join(40)];
  for (const id of [soon, begun]) await shop.call('gym.freeze', { id });
  updateRow(shop.ctx(), 'gym_memberships', soon, { frozen_on: day(-15) });
  updateRow(shop.ctx(), 'gym_memberships', begun, {
    frozen_on: day(-15),
    starts_on: day(-5),
    ends_on: day(24),
  });
  await shop.call('gym.unfreeze', { id: soon });
  expect((await shop.call('gym.unfreeze', { id: begun })).standing).toBe('active');
  expect(await periods()).toEqual([
    [day(-20), day(9)],
    [day(0), day(29)],
    [day(10), day(39)],
  ]);
});

// The ten days from -15 to -6 went by entirely within the pause, which began on day -20. None was
// used, so all ten start today.
test('who pauses a membership before its first day, for longer than it lasts, has all of it on coming back', async () => {
  const id = await join(5, { duration_days: 10 });
  await shop.call('gym.freeze', { id });
  const paused = { starts_on: day(-15), ends_on: day(-6), frozen_on: day(-20) };
  updateRow(shop.ctx(), 'gym_memberships', id, paused);
  await shop.call('gym.unfreeze', { id });
  expect(await periods()).toEqual([[day(0), day(9)]]);
});

// The voided month held days 5 to 34, and two more followed from 35 and 65. Those move up to 5 and
// 35, while the one from day 100 had a gap before it and stays. Voided ones are still in the
// history, so isLive leaves them out.
test('those that follow a membership that is voided before it began take its place', async () => {
  await join(-25);
  const voided = await join(null);
  for (const startsIn of [null, null, 100]) await join(startsIn);
  await voidSaleOf(voided);
  const starts = (await member()).history.filter(isLive).map(({ starts_on }) => starts_on);
  expect(starts.sort()).toEqual([day(-25), day(5), day(35), day(100)]);
});

// The first month ends on day 4 and the other begins on day 35, so days 5 to 34 are free. Thirty
// days fit exactly. Thirty-one do not, and go behind the last day, 64.
test('a membership fits between the others, or follows them', async () => {
  await join(-25);
  await join(35);
  const startOf = async (duration_days: number) => {
    const plan_id = (await savePlan({ duration_days })).id;
    const { id, starts_on } = await shop.call('gym.createPending', { customer_id: amina, plan_id });
    // A pending membership holds back the next one, so each trial is cancelled before another is
    // asked for.
    await shop.call('gym.cancel', { id, reason: 'Only asked' });
    return starts_on;
  };
  expect([await startOf(30), await startOf(31)]).toEqual([day(5), day(65)]);
});

// Walks one class of a single place through its life: refused without a membership, booked twice
// without a second place, full, given up and taken by somebody else.
test('a class takes members with a membership on its day, once each, up to its capacity', async () => {
  const bola = await till.customer({ name: 'Bola' });
  const yoga = { name: 'Yoga', starts_at: now(), capacity: 1 };
  const { id } = await shop.call('gym.saveClass', yoga);
  const book = (customer_id: number) => shop.call('gym.book', { class_id: id, customer_id });
  await expect(book(amina)).rejects.toMatchObject(refusal('no_membership_on_day'));
  await join(0);
  await join(0, {}, bola);
  const { bookings } = await book(amina);
  expect((await book(amina)).booked).toBe(1);
  await expect(book(bola)).rejects.toMatchObject(refusal('class_full'));
  await shop.call('gym.setBooking', { id: bookings[0]!.id, status: 'cancelled' });
  await book(bola);
  await shop.call('gym.saveClass', { ...yoga, id, capacity: 2 });
  // Amina's cancelled booking is taken up again. With Bola's that makes two bookings, where a new
  // row would have made three.
  expect(await book(amina)).toMatchObject({ booked: 2, bookings: { length: 2 } });
  // This sends the old capacity of 1 again, now that two are booked.
  await expect(shop.call('gym.saveClass', { ...yoga, id })).rejects.toMatchObject({ params: { booked: 2 } });
  await shop.call('gym.cancelClass', { id });
  await expect(book(amina)).rejects.toMatchObject(refusal('class_cancelled'));
});

// Half of 30 days back leaves 15. Another quarter of what was sold leaves 7.5, which is rounded up
// to 8, so the month ends on day 7 and the renewal begins on day 8.
test('who returns part of a membership keeps the rest of its days or visits, and a renewal follows at once', async () => {
  const month = await join(0);
  await join(null);
  await giveBack(month, 0.5);
  await giveBack(month, 0.25);
  expect(await periods()).toEqual([
    [day(0), day(7)],
    [day(8), day(37)],
  ]);

  const bola = await till.customer({ name: 'Bola' });
  // With a visit limit the visits shrink instead of the days: 0.7 of 10 goes back, three are left,
  // and the last day stays day 29.
  await giveBack(await join(0, { visit_limit: 10 }, bola), 0.7);
  expect((await member(bola)).current).toMatchObject({ visit_limit: 3, ends_on: day(29) });

  // What followed one that has ended is not sold again.
  const chidi = await till.customer({ name: 'Chidi' });
  const ended = await join(-40, {}, chidi);
  await join(-10, {}, chidi);
  await giveBack(ended, 0.5);
  expect((await member(chidi)).current).toMatchObject({ starts_on: day(-10), ends_on: day(19) });
});

// The third membership was sold for day 60, behind the one that is cancelled here. Half of the
// running one goes back, so it ends on day 14, and the third closes up to day 15.
test('what was paid for after a cancelled renewal follows the running membership, also when that gets shorter', async () => {
  const [running, cancelled] = [await join(0), await join(null), await join(null)];
  await shop.call('gym.cancel', { id: cancelled, reason: 'Away in spring' });
  await giveBack(running, 0.5);
  expect((await member()).history.filter(isLive)).toMatchObject([
    { starts_on: day(15), ends_on: day(44) },
    { id: running, ends_on: day(14) },
  ]);
});

// Resumed today, the paused month would end on day 4. Half of the thirty days sold, 15, comes off
// that and leads to day -11, which is already past. Nothing is left to resume, so the renewal no
// longer waits and has its thirty days from today.
test('who gives the rest of a paused membership back trains on the next one', async () => {
  const { paused } = await pausedWithRenewal();
  await giveBack(paused, 0.5);
  expect(await periods()).toEqual([
    [day(-45), day(-11)],
    [day(0), day(29)],
  ]);
  expect((await checkIn()).admitted).toBe(true);
});

// Twenty days were left at the pause, and half of the thirty sold goes back, so 20 less 15 leaves
// 5. The membership stays paused all the same.
test('who gives half of a paused membership back stays paused with the days that are left', async () => {
  const id = await join(0);
  await shop.call('gym.freeze', { id });
  // Ten days were used before a pause that has lasted for 20.
  updateRow(shop.ctx(), 'gym_memberships', id, {
    starts_on: day(-30),
    ends_on: day(-1),
    frozen_on: day(-20),
  });
  await giveBack(id, 0.5);
  expect((await member()).current).toMatchObject({ standing: 'frozen', days_left: 5 });
});

// It now spans 40 days, of which 30 were sold. Half of those 30 comes off, which moves the last
// day from 25 to 10. Half of all 40 would have cut it to day 5.
test('a refund takes back none of the days that a pause has added', async () => {
  const id = await join(0);
  // Paused for ten days since it was sold.
  updateRow(shop.ctx(), 'gym_memberships', id, { starts_on: day(-14), ends_on: day(25) });
  await giveBack(id, 0.5);
  expect(await periods()).toEqual([[day(-14), day(10)]]);
});

// Amina has a renewal that can take over when her first month is voided, so she keeps her place.
// Bola has nothing else and loses both. The classes are listed by start, and within each the
// bookings by time of booking.
test('who gives their membership back leaves their places in coming classes, unless another one covers those', async () => {
  const bola = await till.customer({ name: 'Bola' });
  const classes = [1, 2].map((days) => ({ name: 'Yoga', starts_at: `${day(days)}T12:00:00.000Z` }));
  const [soon, later] = await Promise.all(classes.map((yoga) => shop.call('gym.saveClass', yoga)));
  // The second argument is a whole class, of which only the id is used. Left out, it is the
  // earlier class.
  const book = (customer_id: number, { id: class_id } = soon!) =>
    shop.call('gym.book', { class_id, customer_id });
  const [first, second] = [await join(0), await join(0, {}, bola)];
  await join(null);
  for (const who of [amina, bola]) await book(who);
  await book(bola, later);
  await voidSaleOf(first);
  await voidSaleOf(second);
  const booked = (await shop.call('gym.classes')).map(({ bookings }) => bookings.map(({ status }) => status));
  expect(booked).toEqual([['booked', 'cancelled'], ['cancelled']]);
});

// Amina also has a renewal, but it waits behind the paused month and so does not keep her place.
// Her cancelled booking stays in the list without counting, which lets Bola into a class of one.
test('who pauses their only membership leaves their place in a full class to somebody else', async () => {
  const bola = await till.customer({ name: 'Bola' });
  const yoga = { name: 'Yoga', starts_at: `${day(2)}T12:00:00.000Z`, capacity: 1 };
  const { id: class_id } = await shop.call('gym.saveClass', yoga);
  const book = (customer_id: number) => shop.call('gym.book', { class_id, customer_id });
  const [paused] = [await join(0), await join(null), await join(0, {}, bola)];
  await book(amina);
  await shop.call('gym.freeze', { id: paused });
  expect(await book(bola)).toMatchObject({
    booked: 1,
    bookings: [{ customer_id: amina, status: 'cancelled' }, { customer_id: bola }],
  });

  // Another membership that runs keeps the place.
  const also = await join(0, { duration_days: 10 }, bola);
  // Bola's 30-day membership still runs on the day of the class, so pausing the ten-day one costs
  // no place.
  await shop.call('gym.freeze', { id: also });
  expect((await shop.call('gym.classes'))[0]?.booked).toBe(1);
});

// The limit of 1 makes the result plain: the member can get in again only if the visit really went
// back.
test('a visit that was recorded by mistake is given back', async () => {
  const id = await join(0, { visit_limit: 1 });
  const { checkin } = await checkIn();
  // The loop over two letters just removes the same visit twice. The second time must change
  // nothing, or visits_used would end up at -1.
  for (const _ of 'ab') await shop.call('gym.removeCheckIn', { id: checkin.id }, { as: 'owner' });
  expect((await member()).current).toMatchObject({ id, visits_used: 0 });
  expect(await shop.call('gym.checkins')).toEqual([]);
  expect((await checkIn()).admitted).toBe(true);
});

// Each name sits at the edge of a figure. Amina's month ends in 14 days and is the one renewal
// due, while 15 days is too far off. Who ended yesterday counts as lost in the last 30 days, who
// ended 31 days ago does not.
test('the figures count renewals due, members lost, visits and who stays away', async () => {
  const named = async (name: string, ...starts: number[]) => {
    const id = await till.customer({ name });
    for (const start of starts) await join(start, {}, id);
  };
  await join(-15);
  await named('Ends in 15 days', -14);
  await named('Renewed', -20, 10);
  await named('Ended yesterday', -30);
  await named('Ended 31 days ago', -60);
  // Amina is the only one to come in, so the other two active members are the ones listed as
  // staying away.
  await checkIn();
  expect(await shop.call('gym.insights')).toMatchObject({
    active_members: 3,
    renewals_due: 1,
    expired_last_30d: 1,
    visits_today: 1,
    visits_30d: 1,
    drifting: [{ name: 'Ends in 15 days', last_visit_at: null }, { name: 'Renewed' }],
  });
  // The member list has no such window, so both of those who have ended are found.
  expect(await shop.call('gym.members', { standing: 'expired' })).toHaveLength(2);
});

// Amina's month ends on day 2, and both channels are switched on. The other two differ from her in
// one respect each, a renewal or an opt-out, and must get nothing. They have only a phone number,
// so the count of 2 is Amina's email and text message.
test('dues reminders leave once for each end date, by day, and not to who renewed or opted out', async () => {
  for (const channel of ['email', 'sms']) {
    shop.db
      .prepare(
        `INSERT OR REPLACE INTO notification_transports (channel, is_enabled, updated_at) VALUES (?, 1, '')`,
      )
      .run(channel);
  }
  const id = await join(-27);
  const [renewed, optedOut] = [
    await till.customer({ phone: '0801111111' }),
    await till.customer({ phone: '0802222222' }),
  ];
  for (const customer of [renewed, optedOut]) await join(-27, {}, customer);
  await join(null, {}, renewed);
  updateRow(shop.ctx(), 'customers', optedOut, { reminders_opt_out: true });

  const scanAt = (time: string) => scanDues(shop.app, new Date(`${today()}T${time}`));
  // The scan just after midnight falls into the quiet hours. The one at noon sends both messages,
  // and a minute later their keys are already in the outbox.
  expect([scanAt('00:01'), scanAt('12:00'), scanAt('12:01')]).toEqual([0, 2, 0]);
  expect(till.value(`SELECT body FROM notification_outbox WHERE channel = 'sms'`)).toBe(
    `Corner Shop: hi Amina, your Monthly membership ends ${day(2)}. Renew at the desk to keep training.`,
  );
  // A new end date makes new keys, so both channels are due again. Day 5 is also the last day that
  // the reminders reach.
  updateRow(shop.ctx(), 'gym_memberships', id, { ends_on: day(5) });
  expect(await shop.call('gym.remindDues')).toEqual({ queued: 2 });
});
