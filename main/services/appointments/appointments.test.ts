/*
 * Follows bookings of a salon from the diary to the till: what is refused, who may change what,
 * when a time is taken and what is charged in the end. Each test opens a fresh shop, books through
 * the appointments channels and reads the diary back. Where money matters, tradeWork.bill turns a
 * booking into sale lines, which are then sold like any cart, so a shift has to be opened first.
 * Prices are whole numbers in the smallest unit, 1150 being 11.50.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { addDays } from '../../../shared/days.ts';
import type { ChannelInput } from '../../ipc/schemas/index.ts';
import { openShop, type Shop, type ShopPerson } from '../../testing/shop.ts';
import { addRole } from '../../testing/staff.ts';
import { openSyncedShops } from '../../testing/syncedShops.ts';
import { type Line, type Till, tillOf } from '../../testing/till.ts';
import { today } from '../../testing/today.ts';

type Booking = ChannelInput<'appointments.save'>;

/**
 * Well ahead of the real clock, so that bookings on it are still to come. A test that depends on
 * the present day uses today() instead.
 */
const DAY = '2031-03-10';
let shop: Shop;
let till: Till;
let stylist: number;

// A new shop also starts the numbering afresh, which is why tests can expect APT-000001.
beforeEach(() => {
  shop = openShop({ type: 'salon' });
  till = tillOf(shop);
  stylist = till.personId('manager');
});
afterEach(() => shop.close());

/**
 * The given fields come last and win over the defaults, null and undefined included. With an id
 * the same call changes that booking, but sends the default name, service and stylist again unless
 * they are given.
 */
const book = (time: string, fields: Booking = {}) =>
  shop.call('appointments.save', {
    customer_name: 'Amina',
    service: 'Braids',
    staff_user_id: stylist,
    starts_at: `${DAY}T${time}:00`,
    ...fields,
  });
const diary = (day = DAY, as?: ShopPerson) => shop.call('appointments.day', { day }, { as });
const setStatus = (id: number, status: ChannelInput<'appointments.setStatus'>['status']) =>
  shop.call('appointments.setStatus', { id, status });
const refusal = (key: string) => ({ key: `errors.appointments.${key}` });

// The second row has two faults, a blank service and an unreadable start, and so fixes which is
// reported first. 30 February has the right form but is no day of the calendar.
test.each<[string, Booking]>([
  ['not_a_service', { product_id: 999 }],
  ['what_appointment', { service: ' ', starts_at: 'soon' }],
  ['bad_price', { price: -1 }],
  ['choose_when_starts', { starts_at: '2031-02-30T10:00:00' }],
  ['choose_when_starts', { starts_at: 'March 10' }],
  ['appointment_lasts_between_five_minutes', { duration_minutes: 4 }],
  ['appointment_lasts_between_five_minutes', { duration_minutes: 721 }],
  ['who_appointment', { customer_name: ' ' }],
])('a booking is refused with %s', async (key, fields) => {
  await expect(book('10:00', fields)).rejects.toMatchObject(refusal(key));
  // A refusal must leave nothing behind in the diary.
  expect(await diary()).toEqual([]);
});

test('a staff member is never booked twice at once', async () => {
  const first = await book('10:00');
  // No length is given. That 09:45 runs into 10:00 while 10:30 is free puts the default above 15
  // and at most 30 minutes.
  await expect(book('09:45')).rejects.toMatchObject({
    params: { customer_name: 'Amina', appointment_no: 'APT-000001' },
  });
  const second = await book('10:30');
  // Overlaps both bookings, but without a staff member there is nobody to be booked twice.
  await book('10:15', { staff_user_id: null });
  // The new time overlaps the booking's own old one, so a booking must not be compared with
  // itself.
  await book('10:45', { id: second });
  await expect(book('10:15', { id: second })).rejects.toMatchObject(
    refusal('time_taken_customer_name_booked'),
  );
  const coming = () => shop.call('appointments.coming', { staff_user_id: stylist });
  expect(await coming()).toBe(2);
  // A no-show gives its time back, so 10:15 is free for the second booking, and it no longer
  // counts as coming. The booking without a stylist was in neither count.
  await setStatus(first, 'no_show');
  await book('10:15', { id: second });
  expect(await coming()).toBe(1);
});

test('a booking says to which branch the customer comes, and another computer hears when that changes', async () => {
  const synced = await openSyncedShops(2, { type: 'salon', modules: ['multi_branch'] });
  const [here, there] = synced.shops as [Shop, Shop];
  try {
    const branches = await here.call('branches.save', { code: 'MALL', name: 'Mall' });
    const mall = branches.find(({ code }) => code === 'MALL')!.id;
    const booking = { customer_name: 'Amina', service: 'Braids', starts_at: `${DAY}T10:00:00` };
    const id = await here.call('appointments.save', { ...booking, branch_id: mall });
    // Without a branch the booking goes to the one where it is made.
    await here.call('appointments.save', { ...booking, customer_name: 'Bola' });
    const comeTo = async (shop: Shop) =>
      (await shop.call('appointments.day', { day: DAY })).map((one) => one.branch_name);
    // The other computer knows nothing of the bookings until the shops have exchanged their
    // changes.
    await synced.settle();
    expect(await comeTo(there)).toEqual(['Mall', 'Main Branch']);
    // Whoever only moves it leaves the branch as it is.
    await here.call('appointments.save', { ...booking, id, duration_minutes: 45 });
    expect(await comeTo(here)).toEqual(['Mall', 'Main Branch']);
    // Only a branch that is sent along changes the booking's branch.
    await here.call('appointments.save', { ...booking, id, branch_id: here.branchId });
    await synced.settle();
    expect(await comeTo(there)).toEqual(['Main Branch', 'Main Branch']);
  } finally {
    await synced.close();
  }
});

test("a start with a zone is listed, counted and tested for clashes on the shop's clock", async () => {
  await shop.call('settings.update', { timezone: 'Asia/Tokyo' });
  const early = await book('08:00');
  // Tokyo is nine hours ahead of UTC, so 23:30 on the 9th is 08:30 on the 10th in the shop. The
  // empty time is harmless, since starts_at is replaced.
  const fitting = await book('', { starts_at: '2031-03-09T23:30:00.000Z' });
  expect((await diary()).map(({ id }) => id)).toEqual([early, fitting]);
  // The date written in the stored start is not the shop's day, and must not be used to list it.
  expect(await diary('2031-03-09')).toEqual([]);
  const params = { from: '2031-03-10', to: '2031-03-10' };
  // The report gives the latest first, and 08:00 in the shop comes back as 23:00 UTC of the day
  // before.
  expect((await shop.call('reports.run', { key: 'appointments', params })).rows).toMatchObject([
    { starts_at: '2031-03-09T23:30:00.000Z' },
    { starts_at: '2031-03-09T23:00:00.000Z' },
  ]);
  // By the shop's clock this falls into the booking that began at 08:30, the second one.
  await expect(book('08:45')).rejects.toMatchObject({ params: { appointment_no: 'APT-000002' } });
});

test("a booking takes the customer's name and what the service costs at the till, with its tax", async () => {
  await shop.call('settings.saveTaxRate', { name: 'Services', rate: 15 });
  const tax_rate_id = till.value('SELECT id FROM tax_rates WHERE rate = 15');
  const taxed = { tax_rate_id, tax_inclusive: false, allow_price_override: false };
  const cut = await till.product({ name: 'Épilation', product_type: 'service', ...taxed });
  await till.product({ name: 'Épingle' });
  await till.product({
    name: 'Repair Labour',
    sku: 'REPAIR-LABOUR',
    product_type: 'service',
    selling_price: 0,
  });
  // Capitals are searched with an accented letter, which SQLite's own LIKE would not match, as it
  // ignores case for ASCII only.
  const found = await shop.call('appointments.services', { search: 'ÉP' });
  expect(found).toEqual([{ id: cut.id, name: 'Épilation', sku: found[0]!.sku, selling_price: 1150 }]);
  // Without a search the list is the same: the pin is no service, and the repair labour, though
  // one, isn't offered for booking.
  expect(await shop.call('appointments.services')).toEqual(found);

  const customer_id = await till.customer({ name: 'Bola', phone: '0801234567' });
  // Name and service are null on purpose, to be filled in from the customer and the product.
  const id = await book('10:00', { customer_id, customer_name: null, service: null, product_id: cut.id });
  expect(await diary()).toMatchObject([
    { customer_name: 'Bola', phone: '0801234567', service: 'Épilation', price: 1150 },
  ]);

  // A cashier may not change prices.
  await till.openShifts(['cashier']);
  const { lines } = await shop.call('tradeWork.bill', { kind: 'appointment', id, part: 'charge' });
  const { sale, items } = await till.sell(lines as Line[], [till.pay('cash', 1150)], { as: 'cashier' });
  // The 1150 already includes the tax on 1000, so it must not be added again: 1150 × 15 / 115 =
  // 150.
  expect([sale.total, sale.tax_total, items[0]?.staff_user_id]).toEqual([1150, 150, stylist]);
  await expect(setStatus(id, 'cancelled')).rejects.toMatchObject(refusal('charged_void_sale_first'));
});

test('a booking costs the customer what their group pays at the till', async () => {
  const cut = await till.product({ name: 'Cut', product_type: 'service' });
  const group_id = await shop.call('customerGroups.save', { name: 'Regulars' });
  await shop.call('customerGroups.setPrices', { product_id: cut.id, prices: [{ group_id, price: 800 }] });
  const customer_id = await till.customer({ customer_group_id: group_id });
  // The group's 800 takes the place of the usual 1000.
  expect(await shop.call('appointments.services', { customer_id })).toMatchObject([{ selling_price: 800 }]);
  const booking = { customer_id, product_id: cut.id, staff_user_id: null };
  // Once without a price and once with 800 typed in: both are what the group pays, so the cashier
  // needs no approval.
  await shop.call('appointments.save', { ...booking, starts_at: `${DAY}T10:00:00` }, { as: 'cashier' });
  await shop.call(
    'appointments.save',
    { ...booking, starts_at: `${DAY}T11:00:00`, price: 800 },
    { as: 'cashier' },
  );
  expect(await diary()).toMatchObject([{ price: 800 }, { price: 800 }]);

  const { id } = (await diary())[0]!;
  // The new customer is in no group, so for them 800 is a reduction.
  const handedOn = { ...booking, id, customer_id: await till.customer(), starts_at: `${DAY}T10:00:00` };
  // Dropping the product and only naming the service must not spare the cashier the approval.
  for (const product_id of [cut.id, null]) {
    const cheap = { ...handedOn, product_id, service: 'Cut', price: 800 };
    await expect(shop.call('appointments.save', cheap, { as: 'cashier' })).rejects.toMatchObject({
      code: 'authorization_required',
    });
  }
});

test('a booked service that was deleted can still be moved, and is charged with its tax', async () => {
  await till.openShifts(['owner']);
  await shop.call('settings.saveTaxRate', { name: 'Services', rate: 15 });
  const tax_rate_id = till.value('SELECT id FROM tax_rates WHERE rate = 15');
  const cut = await till.product({ product_type: 'service', tax_rate_id, tax_inclusive: false });
  const id = await book('10:00', { product_id: cut.id });
  await shop.call('products.delete', { id: cut.id });
  // The deleted service is accepted because this booking already had it; the new booking below is
  // refused the same product.
  await book('11:00', { id, product_id: cut.id, price: 1150, staff_user_id: null });
  await expect(book('12:00', { product_id: cut.id })).rejects.toMatchObject(refusal('not_a_service'));

  const { lines } = await shop.call('tradeWork.bill', { kind: 'appointment', id, part: 'charge' });
  const { sale } = await till.sell(lines as Line[], [till.pay('cash', 1150)]);
  // The tax is still split out of 1150, although the product that carries the rate was deleted.
  expect([sale.total, sale.tax_total]).toEqual([1150, 150]);
});

test('a cashier charges what was agreed at booking without asking again, also after the service became dearer', async () => {
  await till.openShifts(['cashier']);
  const cut = await till.product({ name: 'Cut', product_type: 'service', allow_price_override: false });
  // The first takes the price of the day, 1000, and the second a lower one agreed with the
  // customer.
  const [usual, friend] = [
    await book('10:00', { product_id: cut.id, price: undefined }),
    await book('11:00', { product_id: cut.id, price: 800 }),
  ];
  // Raised after booking: both must still be charged as agreed, not at 1200.
  await till.product({ id: cut.id, name: 'Cut', product_type: 'service', selling_price: 1200 });
  for (const [id, agreed] of [
    [usual, 1000],
    [friend, 800],
  ] as const) {
    const { lines } = await shop.call('tradeWork.bill', { kind: 'appointment', id, part: 'charge' });
    const { sale } = await till.sell(lines as Line[], [till.pay('cash', agreed)], { as: 'cashier' });
    expect(sale.total).toBe(agreed);
  }
});

test('no discount given at the till takes a booked service below its minimum price, and a price agreed below it is paid', async () => {
  await till.openShifts(['owner']);
  await shop.call('settings.saveTaxRate', { name: 'Services', rate: 15 });
  const tax_rate_id = till.value('SELECT id FROM tax_rates WHERE rate = 15');
  // 11.50 with its tax, and never below 10.35.
  const taxed = { tax_rate_id, tax_inclusive: false, minimum_price: 900 };
  const cut = await till.product({ product_type: 'service', ...taxed });
  // The discount is given on the whole order at the till, not on the booking, which keeps its
  // price.
  const charge = async (id: number, order_discount_percent: number) => {
    const { lines } = await shop.call('tradeWork.bill', { kind: 'appointment', id, part: 'charge' });
    return till.sell(lines as Line[], [till.pay('cash', 1150)], { order_discount_percent });
  };
  const usual = await book('10:00', { product_id: cut.id });
  // 11% off 1150 leaves 1023.50, under the minimum of 1035 with tax. The refused sale leaves the
  // booking unpaid, so it can be charged again.
  await expect(charge(usual, 11)).rejects.toMatchObject({ key: 'errors.sales.line_name_err' });
  // 10% off gives exactly 1035, and the minimum itself is allowed.
  expect((await charge(usual, 10)).sale.total).toBe(1035);
  // The minimum holds back discounts at the till, not a price settled when booking.
  expect((await charge(await book('11:00', { product_id: cut.id, price: 800 }), 0)).sale.total).toBe(800);
});

test('a promotion takes as much off a booked service as off one that is rung up', async () => {
  await till.openShifts(['owner']);
  await shop.call('settings.saveTaxRate', { name: 'Services', rate: 15 });
  const tax_rate_id = till.value('SELECT id FROM tax_rates WHERE rate = 15');
  const cut = await till.product({ product_type: 'service', tax_rate_id, tax_inclusive: false });
  await shop.call('promotions.save', { name: 'Student day', kind: 'fixed', value: 200 });
  const id = await book('10:00', { product_id: cut.id });
  const { lines } = await shop.call('tradeWork.bill', { kind: 'appointment', id, part: 'charge' });
  // The 200 comes off the price before tax in both carts: 800 and 15% make 920, with 120 of tax.
  // Taken off the 1150 it would have left 950.
  for (const cart of [[till.line(cut)], lines as Line[]]) {
    const { sale } = await till.sell(cart, [till.pay('cash', 1150)]);
    expect([sale.total, sale.tax_total]).toEqual([920, 120]);
  }
});

test('a status only moves forward, and a booking that has started stays where it is', async () => {
  const id = await book('10:00');
  await setStatus(id, 'arrived');
  // Somebody who has arrived can't be marked as not having come, but may still cancel, as below.
  await expect(setStatus(id, 'no_show')).rejects.toMatchObject({
    params: { a_status: 'arrived', status: 'no_show' },
  });
  await expect(book('11:00', { id })).rejects.toMatchObject(refusal('only_booking_not_started_moved'));
  await setStatus(id, 'cancelled');
  await expect(shop.call('appointments.saveDetails', { id })).rejects.toMatchObject(
    refusal('booking_cancelled'),
  );
});

test('until it is paid, a client who has come may have another service, price or stylist', async () => {
  const cut = await till.product({ product_type: 'service' });
  const other = await till.product({ product_type: 'service', selling_price: 3000 });
  const id = await book('10:00', { product_id: cut.id });
  await setStatus(id, 'arrived');
  const cashier = { as: 'cashier' } as const;
  const instead = { id, customer_name: 'Amina', product_id: other.id, starts_at: `${DAY}T10:00:00` };
  // The start stays the same, so this is no move, and a cashier may do it while nothing is paid.
  await shop.call('appointments.save', { ...instead, staff_user_id: till.personId('owner') }, cashier);
  await setStatus(id, 'done');
  await till.openShifts(['owner']);
  // Bills afresh on every call, as the price changes between the two charges.
  const charge = async () => {
    const { lines } = await shop.call('tradeWork.bill', { kind: 'appointment', id, part: 'charge' });
    return till.sell(lines as Line[], [till.pay('cash', lines[0]!.unit_price)]);
  };
  const sold = await charge();
  expect(sold.items).toMatchObject([{ line_total: 3000, staff_user_id: till.personId('owner') }]);
  // Once paid the booking is closed to changes, even with the start left as it was.
  await expect(book('10:00', { id })).rejects.toMatchObject(refusal('only_booking_not_started_moved'));

  // Paid back and forgiven: nothing is owed any more.
  await till.refund(sold, [1]);
  const free = { ...instead, price: 0 };
  // Bringing the price down to nothing needs approval from a cashier; the same call goes through
  // for the shop's default person.
  await expect(shop.call('appointments.save', free, cashier)).rejects.toMatchObject({
    code: 'authorization_required',
  });
  await shop.call('appointments.save', free);
  await expect(charge()).rejects.toMatchObject({ key: 'errors.trade.nothing_owing' });
});

test('who pays ahead keeps their time, whoever serves them earns it, and once paid back they may call off', async () => {
  await till.openShifts(['owner']);
  const id = await book('10:00', { price: 2500 });
  const { lines } = await shop.call('tradeWork.bill', { kind: 'appointment', id, part: 'charge' });
  const sold = await till.sell(lines as Line[], [till.pay('cash', 2500)]);
  // Paying before the day doesn't free the time: the booking still blocks its stylist.
  await expect(book('10:15')).rejects.toMatchObject(refusal('time_taken_customer_name_booked'));

  const colleague = till.personId('cashier');
  // Moving a paid booking is allowed as long as the customer hasn't come and the price stays the
  // same.
  await book('11:00', { id, price: 2500, staff_user_id: colleague });
  const sale = await shop.call('sales.get', { id: sold.sale.id });
  // The line already sold follows the booking to the colleague, so that the one who serves is
  // credited.
  expect(sale.items).toMatchObject([{ staff_user_id: colleague }]);

  await till.refund(sold, [1]);
  await setStatus(id, 'cancelled');
  // The refund takes the sale off the booking, and without it cancelling is no longer refused.
  expect(await diary()).toMatchObject([{ status: 'cancelled', sale_id: null }]);
});

test("the till lists today's bookings, after earlier ones that were done and not paid", async () => {
  // No stylist is named, so bookings at the same hour don't clash.
  const on = (days: number, price = 500) =>
    book('', { starts_at: `${addDays(today(), days)}T10:00:00`, price, staff_user_id: null });
  // Only the first two are expected in the list. The others are one of yesterday that nobody came
  // to, one of tomorrow, and one of today that costs nothing.
  const [due, done] = [await on(0), await on(-1), await on(-1), await on(1), await on(0, 0)];
  await setStatus(done, 'arrived');
  await setStatus(done, 'done');
  expect((await shop.call('tradeWork.open', {})).map(({ id }) => id)).toEqual([done, due]);
});

test('who sees only their own bookings can neither list nor change those of others', async () => {
  // The role has to exist before its person can be looked up or act, and the cast is needed
  // because the type knows only the built-in people.
  await addRole(shop, 'barber', ['customer.view']);
  const as = 'barber' as ShopPerson;
  const others = await book('10:00');
  const own = await book('10:00', { staff_user_id: till.personId(as) });
  const anyones = await book('11:00', { staff_user_id: null });
  // Bookings without a staff member belong to nobody else, so they are listed as well.
  expect((await diary(DAY, as)).map(({ id }) => id)).toEqual([own, anyones]);
  await expect(
    shop.call('appointments.setStatus', { id: others, status: 'cancelled' }, { as }),
  ).rejects.toMatchObject({
    code: 'forbidden',
  });
});
