/*
 * Tests the laundry through the channels that the app itself calls, from the price list to
 * tickets, their route, the till and the lists. Each test gets a fresh shop with one customer and
 * one service at 800, so ticket numbers and ids start at 1 and the expected values can name them.
 * After each test the whole database is checked for consistency, so a test also fails when its
 * books don't agree. Amounts are in cents.
 */
import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import type { LaundryStatus } from '../../../shared/laundry/stages.ts';
import { updateRow } from '../../db/rows.ts';
import type { ChannelInput } from '../../ipc/schemas/index.ts';
import { assertConsistent } from '../../testing/consistency.ts';
import { linesOf } from '../../testing/sampleDocuments.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { type Line, type Till, tillOf } from '../../testing/till.ts';
import { addLaundryService } from '../../testing/trades/laundry.ts';

type NewTicket = ChannelInput<'laundry.create'>;

let shop: Shop;
let till: Till;
let customer_id: number;
let wash: number;

beforeEach(async () => {
  shop = openShop({ type: 'laundry' });
  till = tillOf(shop);
  customer_id = await till.customer({ name: 'Amina', phone: '0801' });
  wash = await addLaundryService(shop, 'Wash & Iron');
});
// The check needs the database open, so it runs before the shop is closed.
afterEach(() => {
  assertConsistent(shop.db);
  shop.close();
});

const HOUR = 3_600_000;
const PICKUP = { intake: 'pickup', pickup_address: '4 Mill Lane' } as const;
const DELIVERY = { return_mode: 'delivery', delivery_address: '4 Mill Lane' } as const;
/**
 * The part of an error that the tests compare: its message key, without the shared prefix.
 */
const refusal = (key: string) => ({ key: `errors.${key}` });
/**
 * Reads `wash` at the moment of the call, so it can be used inside a test but not while the tests
 * are being declared.
 */
const shirt = (fields: Partial<NewTicket['items'][number]> = {}) => ({
  garment_name: 'Shirt',
  service_id: wash,
  quantity: 1,
  ...fields,
});
/**
 * One plain shirt at 800 for Amina, unless the test says otherwise.
 */
const create = (fields: Partial<NewTicket> = {}) =>
  shop.call('laundry.create', { customer_id, items: [shirt()], ...fields });
const move = (id: number, status: LaundryStatus, rider?: string) =>
  shop.call('laundry.setStatus', { id, status, rider });

describe('the price list', () => {
  // "Per kg" names no step at all and still gets a full wash, while "Steam press" gets ironing and
  // nothing else.
  test.each([
    ['Dry Clean', ['dry_cleaning', 'ironing']],
    ['Steam press', ['ironing']],
    ['Express Wash', ['washing', 'drying', 'ironing']],
    ['Starch and fold', ['washing', 'drying', 'starching', 'ironing']],
    ['Per kg', ['washing', 'drying', 'folding']],
  ])('gives "%s" the steps that its name suggests', async (name, steps) => {
    const services = await shop.call('laundry.saveService', { name, price: 1 });
    expect(services.find((service) => service.name === name)?.steps).toEqual(steps);
  });

  test('keeps known steps in their order, also through an edit that names none', async () => {
    const service = { id: wash, name: 'Wash', price: 900 };
    // "boiling" is no known step. Alone it leaves the service with none, which is refused.
    await expect(shop.call('laundry.saveService', { ...service, steps: ['boiling'] })).rejects.toMatchObject(
      refusal('laundry.service_needs_step'),
    );
    // Beside known steps it is dropped, and the others are put in working order, washing before
    // ironing. The next save names no steps and must not clear them.
    await shop.call('laundry.saveService', { ...service, steps: ['ironing', 'boiling', 'washing'] });
    expect(await shop.call('laundry.saveService', service)).toMatchObject([
      { steps: ['washing', 'ironing'] },
    ]);
  });

  test('charges a garment its own price, 0 too, until that is removed', async () => {
    const [duvet] = await shop.call('laundry.saveGarment', { name: 'Duvet' });
    const garment_type_id = duvet!.id;
    const totals = [];
    // The 0 is a real price and must not be taken for a missing one. Null removes the garment's
    // own price, so the last ticket falls back to the service's 800.
    for (const price of [3000, 0, null]) {
      await shop.call('laundry.savePrice', { garment_type_id, service_id: wash, price });
      totals.push((await create({ items: [shirt({ garment_type_id })] })).total);
    }
    expect(totals).toEqual([3000, 0, 800]);
  });

  test('holds the settings within their limits, and keeps those that were not sent', async () => {
    // All three are out of range: 750 is held at 500, 0.4 hours is raised to 1, and -3 becomes 0.
    await shop.call('laundry.saveSettings', {
      express_surcharge_percent: 750,
      express_hours: 0.4,
      pickup_fee: -3,
    });
    // Sends one setting alone, which is rounded from 99.6 to 100. The others must come back as
    // they were stored before.
    expect(await shop.call('laundry.saveSettings', { starch_price: 99.6 })).toEqual({
      express_surcharge_percent: 500,
      express_hours: 1,
      pickup_fee: 0,
      delivery_fee: 0,
      starch_price: 100,
    });
  });
});

describe('a ticket', () => {
  // A ticket with a bit of everything: starch, two services, express, pickup, a discount and a
  // deposit above the total. No payment method is given, so the deposit is asked for and not paid.
  async function expressTicket() {
    await shop.call('laundry.saveSettings', { starch_price: 100, pickup_fee: 500 });
    const dryClean = await addLaundryService(shop, 'Dry Clean', { price: 2500, turnaround_hours: 72 });
    const items = [
      shirt(),
      shirt({ starch: 'light' }),
      shirt({ garment_name: 'Suit', service_id: dryClean, damage_notes: 'Torn lining' }),
    ];
    return create({
      ...PICKUP,
      pickup_at: '2030-05-01T08:00:00.000Z',
      items,
      express: true,
      discount: 300,
      deposit: 9999,
    });
  }

  test('is priced, tagged and routed from its garments', async () => {
    const ticket = await expressTicket();
    // The garments come to 800 + 900 + 2500 = 4200. Express adds half of that, 2100, and pickup
    // 500; less the discount of 300 this makes 6500. The requested 9999 is cut to that total. The
    // due time is 6 hours after pickup, not the 72 of the dry cleaning.
    expect(ticket).toMatchObject({
      status: 'pickup_scheduled',
      subtotal: 4200,
      express_fee: 2100,
      pickup_fee: 500,
      total: 6500,
      deposit: 0,
      deposit_requested: 6500,
      contact_phone: '0801',
      expected_at: '2030-05-01T14:00:00.000Z',
      items: [{ unit_price: 800 }, { unit_price: 900, tag_no: 'LDY-000001-2' }, { unit_price: 2500 }],
    });
    // One route covers all garments: dry cleaning comes from the suit, starching from the one
    // starched shirt, and no step appears twice.
    expect(ticket.route.join(' ')).toBe(
      'pickup_scheduled picked_up received sorting washing dry_cleaning drying starching ironing quality_check ready collected',
    );
    expect(linesOf((await shop.call('laundry.ticketHtml', ticket)).html).join('\n')).toMatch(
      /Damage: Torn lining[\s\S]*LDY-000001-3[\s\S]*65\.00/,
    );
  });

  test('keeps its agreed prices through an edit, whatever the settings say by then', async () => {
    const { id, items, expected_at } = await expressTicket();
    // Every price the ticket was made with changes, so a total that is worked out anew by mistake
    // would show.
    await shop.call('laundry.saveSettings', {
      starch_price: 5000,
      express_surcharge_percent: 100,
      pickup_fee: 700,
    });
    const edit = (fields: Partial<ChannelInput<'laundry.update'>>) =>
      shop.call('laundry.update', { id, ...fields });
    // An edit of the phone number alone leaves prices, garments and due time as they were.
    expect(await edit({ contact_phone: '0802' })).toMatchObject({ total: 6500, items, expected_at });
    // A fee of 0 is kept as 0 and takes 500 off. Null asks for the fee in the settings, now 700,
    // which makes 6700.
    expect(await edit({ pickup_fee: 0 })).toMatchObject({ total: 6000, contact_phone: '0802' });
    expect(await edit({ pickup_fee: null })).toMatchObject({ total: 6700 });
    // New garments are priced by the settings of now: the surcharge is 100 percent, so 800 on a
    // shirt of 800. With no garment kept, the tags start at 1 again.
    expect(await edit({ items: [shirt()] })).toMatchObject({
      express_fee: 800,
      items: [{ tag_no: 'LDY-000001-1' }],
    });
  });

  test('leaves the garments their tags when one is taken off and another added', async () => {
    const { id, items } = await create({ items: [shirt(), shirt(), shirt()] });
    // The kept garments go back with their ids, which tie them to their tags, and without a unit
    // price, as an edit that doesn't touch prices.
    const kept = items.slice(1).map((item) => ({ ...item, unit_price: undefined }));
    const edited = await shop.call('laundry.update', { id, items: [shirt(), ...kept] });
    // The new shirt stands first but gets number 4. Number 1 is free and is not given out again,
    // since 2 and 3 are still in use on their garments.
    expect(edited.items.map(({ tag_no }) => tag_no)).toEqual(
      [4, 2, 3].map((number) => `LDY-000001-${number}`),
    );
  });

  test('is ready after its slowest service, counted from now when the pickup time is unreadable', async () => {
    const ticket = await create({ ...PICKUP, pickup_at: 'after lunch' });
    // Rounded to whole hours, as the two times need not be taken at the same millisecond. 48 is
    // the turnaround of the service.
    expect(Math.round((Date.parse(ticket.expected_at!) - Date.parse(ticket.received_at)) / HOUR)).toBe(48);
  });

  // The fields are functions because this table is built before `beforeEach` has set `till` and
  // `wash`.
  test.each([
    [
      () => ({ customer_id: till.value('SELECT id FROM customers WHERE is_walk_in') }),
      'laundry.laundry_tickets_need_named_customer_so',
    ],
    [() => ({ items: [shirt({ service_id: 99 })] }), 'missing.service'],
    [() => ({ ...PICKUP, pickup_address: ' ' }), 'laundry.pickup_address_required'],
    [() => ({ ...DELIVERY, delivery_address: null }), 'laundry.delivery_address_required'],
    [
      () => ({ deposit: 100, deposit_method_id: till.methodId('cash') }),
      'sales.open_your_shift_before_making_sales',
    ],
  ])('is not written at all when refused (%#)', async (fields, key) => {
    // Comparing the whole database shows that a refusal leaves nothing half written, whether it
    // comes from the customer, a garment, an address or the deposit.
    const before = till.dump();
    await expect(create(fields())).rejects.toMatchObject(refusal(key));
    expect(till.dump()).toEqual(before);
  });

  test('keeps its garments once work has started, and its total above its deposit', async () => {
    await till.openShifts(['owner']);
    const { id, balance_due } = await create({ deposit: 500, deposit_method_id: till.methodId('card') });
    expect(balance_due).toBe(300);
    await move(id, 'washing');
    await expect(shop.call('laundry.update', { id, items: [shirt()] })).rejects.toMatchObject(
      refusal('laundry.items_locked'),
    );
    // A discount of 301 would bring the total to 499, below the 500 already paid. With 300 it is
    // exactly 500, which is allowed.
    await expect(shop.call('laundry.update', { id, discount: 301 })).rejects.toMatchObject(
      refusal('laundry.total_below_deposit'),
    );
    await shop.call('laundry.update', { id, discount: 300 });

    // Nothing is owed, and it still takes a sale to close the ticket.
    const { lines } = await shop.call('tradeWork.bill', { kind: 'laundry_ticket', id, part: 'balance' });
    // The deposit covers it all, so the sale has no payments.
    await till.sell(lines as Line[], []);
    await expect(shop.call('laundry.update', { id })).rejects.toMatchObject(refusal('laundry.ticket_closed'));
    // The card account got 500, sales earned 800, and the discount of 300 makes up the difference.
    expect(till.ledger()).toEqual({ 1010: 500, 4000: -800, 4200: 300 });
  });

  test('never costs less than its deposit once its garments have come back one after another', async () => {
    await till.openShifts(['owner']);
    const deposit_method_id = till.methodId('cash');
    const items = [shirt(), shirt(), shirt()];
    // The deposit of 2300 is the whole total: three shirts at 800 less 100.
    const { id } = await create({ items, discount: 100, deposit: 2300, deposit_method_id });
    const pay = async () => {
      const { lines } = await shop.call('tradeWork.bill', { kind: 'laundry_ticket', id, part: 'balance' });
      return till.sell(lines as Line[], []);
    };
    const sold = await pay();
    // A third of 2300 is 766.67, so some rounding is left over. It is this leftover cent that the
    // test is about.
    expect(await till.refund(sold, [0, 0, 1])).toMatchObject({ refund_total: 766 });
    await till.refund(sold, [1, 1, 0]);
    // 2300 less 766 leaves 1534 as deposit. Two shirts with their rounded share of the discount
    // would come to 1533, and the ticket must not cost less than what was paid.
    expect((await pay()).sale.total).toBe(1534);
  });

  test('earns only what was not paid back, and can be cancelled when nothing but its surcharge is left', async () => {
    await till.openShifts(['owner']);
    const deposit_method_id = till.methodId('cash');
    // 800 and an express surcharge of 400 make 1200, of which 300 is paid ahead and 900 at the
    // till.
    const { id } = await create({ express: true, deposit: 300, deposit_method_id });
    const { lines, due } = await shop.call('tradeWork.bill', { kind: 'laundry_ticket', id, part: 'balance' });
    const sold = await till.sell(lines as Line[], [till.pay('cash', due)]);
    const total = async () => (await shop.call('reports.run', { key: 'laundry_tickets' })).rows[0]!.total;
    expect(await total()).toBe(1200);
    // Gives the shirt back and keeps the surcharge, so the sale stands and the report counts 400.
    await till.refund(sold, [1, 0]);
    expect(await total()).toBe(400);
    expect(linesOf((await shop.call('laundry.ticketHtml', { id })).html).join('\n')).toMatch(
      /Returned\W+8\.00[\s\S]*Total\W+4\.00/,
    );
    await till.refund(sold, [0, 1]);
    // Returning the surcharge as well undoes the whole sale and reopens the ticket. The shirt,
    // returned earlier, is gone from it, but the surcharge is owed again.
    expect(await shop.call('laundry.get', { id })).toMatchObject({ status: 'ready', items: [], total: 400 });
    await shop.call('laundry.cancel', { id, refund: true, refund_method_id: deposit_method_id });
    // Cancelling pays the deposit of 300 back, so no account has anything left on it.
    expect(till.ledger()).toEqual({});
  });

  test('can be edited whatever became of its services and prices', async () => {
    await shop.call('laundry.saveSettings', { starch_price: 100 });
    // 900 for the starched shirt and twice 800 make 2500, whatever the price list says from here
    // on.
    const { id, items } = await create({ items: [shirt({ starch: 'light' }), shirt(), shirt()] });
    await shop.call('laundry.saveSettings', { starch_price: 2000 });
    await shop.call('laundry.saveService', { id: wash, name: 'Wash & Iron', price: 999, is_active: false });
    // A ticket of another computer whose price list has a service that this one lacks.
    shop.db.prepare('UPDATE laundry_ticket_items SET service_id = NULL WHERE id = ?').run(items[1]!.id);
    expect(await shop.call('laundry.update', { id, contact_phone: '0802' })).toMatchObject({
      contact_phone: '0802',
      total: 2500,
    });
    // Keeps the starched shirt and the one that lost its service: 900 + 800 = 1700. At the new
    // prices it would be more, and the name of the service must survive without its id.
    const kept = (await shop.call('laundry.get', { id })).items.slice(0, 2);
    const again = kept.map((item) => ({ ...item, unit_price: undefined }));
    const edited = await shop.call('laundry.update', { id, items: again });
    expect(edited).toMatchObject({
      total: 1700,
      items: [{ unit_price: 900 }, { service_name: 'Wash & Iron' }],
    });
    // Kept garments may have a service that is switched off, but a new one may not.
    await expect(shop.call('laundry.update', { id, items: [...again, shirt()] })).rejects.toMatchObject(
      refusal('missing.service'),
    );
  });

  test('goes back in cash only with a shift, and never onto a gift card', async () => {
    // Only the manager has a shift. The deposit is taken as the manager, while the cancelling
    // below is called without `as`, by someone who has none.
    await till.openShifts(['manager']);
    const deposit = { deposit: 500, deposit_method_id: till.methodId('cash') };
    const { id } = await shop.call(
      'laundry.create',
      { customer_id, items: [shirt()], ...deposit },
      { as: 'manager' },
    );
    const cancel = (refund_method_id?: number) =>
      shop.call('laundry.cancel', { id, refund: true, refund_method_id });
    await expect(cancel()).rejects.toMatchObject(refusal('laundry.refund_needs_shift'));
    await expect(
      cancel(till.value(`SELECT id FROM payment_methods WHERE kind = 'gift'`)),
    ).rejects.toMatchObject(refusal('sales.selected_payment_method_not_available'));
    // It may go back the way it came, though the shop takes no cards any more.
    shop.db.prepare(`UPDATE payment_methods SET is_active = 0 WHERE code = 'card'`).run();
    expect(await cancel(till.methodId('card'))).toMatchObject({
      status: 'cancelled',
      refunded: 1,
      deposit: 500,
    });
    // The 500 stays in the cash account it was paid into, and the card account has paid the same
    // amount out.
    expect(till.ledger()).toEqual({ 1000: 500, 1010: -500 });
  });
});

describe('the route', () => {
  // Skipping ahead, staying put and going one step back are accepted. Two steps back, a step that
  // this service lacks, and closing the ticket without a sale are not.
  test.each([
    ['ready', null],
    ['washing', null],
    ['sorting', null],
    ['received', 'only_one_step_back'],
    ['folding', 'step_not_on_route'],
    ['collected', 'use_collect_action_complete_payment'],
  ] as const)('from washing to %s', async (status, key) => {
    const { id } = await create();
    await move(id, 'washing');
    if (key) await expect(move(id, status)).rejects.toMatchObject(refusal(`laundry.${key}`));
    else expect(await move(id, status)).toMatchObject({ status });
  });

  test('can be joined anywhere after it changed under the ticket', async () => {
    const { id } = await create();
    await move(id, 'ironing');
    // The service now consists of washing, so the ticket stands on a step that its route no longer
    // has. There is no place to count back from, and the rule of one step back doesn't hold it.
    await shop.call('laundry.saveService', { id: wash, name: 'Wash', price: 800, steps: ['washing'] });
    expect(await move(id, 'received')).toMatchObject({ status: 'received' });
  });

  test('tells the staff once that the ticket is ready, and needs a rider to leave', async () => {
    const { id } = await create(DELIVERY);
    // The ticket becomes ready twice, with a step back in between, and there must still be one
    // notification.
    for (const status of ['ready', 'quality_check', 'ready'] as const) await move(id, status);
    expect(shop.db.prepare('SELECT title, body FROM notifications').all()).toEqual([
      { title: 'Ticket LDY-000001 is ready to deliver', body: 'Amina · 0801' },
    ]);
    // A rider of blanks counts as none.
    await expect(move(id, 'out_for_delivery', ' ')).rejects.toMatchObject(refusal('laundry.rider_required'));
    expect(await move(id, 'out_for_delivery', 'Tunde')).toMatchObject({ rider: 'Tunde' });
  });

  test('can be paid before its rider leaves, and then stays open for them', async () => {
    await till.openShifts(['owner']);
    const { id, ticket_no } = await create(DELIVERY);
    const offered = async () => (await shop.call('tradeWork.open', { search: ticket_no }))[0]!.parts;
    await move(id, 'ready');
    // The garments are still in the shop and money is owed, so a deposit is offered beside the
    // balance.
    expect(await offered()).toEqual(['balance', 'deposit']);
    // The full 800 is paid as a deposit, because paying it as the balance would close the ticket
    // before the rider has left.
    const ahead = { kind: 'laundry_ticket', id, part: 'deposit', amount: 800 } as const;
    const { lines } = await shop.call('tradeWork.bill', ahead);
    await shop.call('sales.checkout', { lines: lines as Line[], payments: [till.pay('cash', 800)] });
    expect(await move(id, 'out_for_delivery', 'Tunde')).toMatchObject({ balance_due: 0 });
    // With nothing owed the deposit is no longer offered; the balance remains as the way to close
    // the ticket.
    expect(await offered()).toEqual(['balance']);
  });

  test('decides what the till offers', async () => {
    // No payment method, so the 300 is a request and the full 800 is still owing.
    const { id } = await create({ ...PICKUP, deposit: 300 });
    const offers = [];
    for (const status of ['pickup_scheduled', 'washing', 'ready'] as const) {
      await move(id, status);
      const [work] = await shop.call('tradeWork.open', { search: 'amina' });
      // Joins the offered parts, the suggested one first, with the amount for it.
      offers.push(`${work!.parts} ${work!.amount_due}`);
    }
    // The deposit comes first until the ticket is ready. From then on the balance does, and the
    // amount changes from 300 to 800 with it.
    expect(offers).toEqual(['deposit 300', 'deposit,balance 300', 'balance,deposit 800']);
    // Takes the ticket out of the open list, which is compared as a whole below.
    await shop.call('laundry.cancel', { id });
    // Whoever pays for everything when they bring the garments doesn't take them home yet. A day later they do.
    const collected = await create({ expected_at: new Date(Date.now() + HOUR).toISOString() });
    const received_at = new Date(Date.now() - 23 * HOUR).toISOString();
    // Came in 23 hours ago and is due in one, so the customer has probably come to collect and the
    // balance is offered first. The ticket after it is new and due in 48 hours, so there the
    // deposit leads.
    updateRow(shop.ctx(), 'laundry_tickets', collected.id, { received_at });
    await create();
    expect(await shop.call('tradeWork.open')).toMatchObject([
      { parts: ['balance', 'deposit'], amount_due: 800 },
      { parts: ['deposit', 'balance'], amount_due: 800 },
    ]);
    const waiting = await create(PICKUP);
    await expect(
      shop.call('tradeWork.bill', { kind: 'laundry_ticket', id: waiting.id, part: 'balance' }),
    ).rejects.toMatchObject(refusal('laundry.not_collected_yet'));
  });
});

test('the run sheet has the day’s trips, those left over, and whatever is out', async () => {
  const at = (day: number) => `2030-05-0${day}T09:00:00.000Z`;
  // Gives ids 1 to 4, with the pickup times out of order so that the sorting shows.
  for (const pickup_at of [null, at(3), at(2), at(1)]) await create({ ...PICKUP, pickup_at });
  for (const [day, status] of [
    [2, 'ready'],
    [3, 'ready'],
    [3, 'out_for_delivery'],
    [1, 'washing'],
  ] as const)
    await move((await create({ ...DELIVERY, delivery_at: at(day) })).id, status, 'Tunde');
  const { pickups, deliveries } = await shop.call('laundry.runs', { date: '2030-05-02' });
  // Pickups run from the one left over from the 1st to the one without a time. Of the deliveries,
  // 7 comes first because it is out already, though meant for the 3rd. 6 is for the next day and 8
  // isn't ready.
  expect([pickups, deliveries].map((stops) => stops.map(({ id }) => id))).toEqual([
    [4, 3, 1],
    [7, 5],
  ]);
});

test('the list filters, searches and sorts', async () => {
  // The first ticket is overdue, the second belongs to another customer, and the third is
  // cancelled. The piece counts are 5, 1 and 3.
  await create({ items: [shirt({ quantity: 5 })], expected_at: '2020-01-01T00:00:00.000Z' });
  await create({ customer_id: await till.customer({ name: 'Bola 100%' }) });
  await shop.call('laundry.cancel', await create({ items: [shirt({ quantity: 3 })] }));
  const ids = async (query: ChannelInput<'laundry.tickets'>) =>
    (await shop.call('laundry.tickets', query)).rows.map(({ id }) => id);
  expect(await ids({ active: true })).toEqual([2, 1]);
  expect(await ids({ overdue: true })).toEqual([1]);
  // The percent sign is searched for as typed. As a wildcard it would find all three.
  expect(await ids({ search: '%' })).toEqual([2]);
  expect(await ids({ search: '0801', active: true })).toEqual([1]);
  expect(await ids({ sort: 'piece_count', dir: 'desc' })).toEqual([1, 3, 2]);
  // Two tickets belong to Amina; between equal names the newer one comes first.
  expect(await ids({ sort: 'customer_name' })).toEqual([3, 1, 2]);
});

test('counter staff reach only their own tickets, and cancel none', async () => {
  // The role may use the laundry but not manage it, and sees its own tickets only.
  const role = { code: 'counter', name: 'Counter', permissions: ['laundry.use', 'laundry.view_my'] };
  await shop.call('roles.save', role);
  shop.db
    .prepare(
      `UPDATE user_roles SET role_id = (SELECT id FROM roles WHERE code = 'counter') WHERE user_id = ?`,
    )
    .run(till.personId('cashier'));
  const as = { as: 'cashier' } as const;
  const others = await create();
  const { id } = await shop.call('laundry.create', { customer_id, items: [shirt()] }, as);
  expect((await shop.call('laundry.tickets', {}, as)).rows).toMatchObject([{ id }]);
  await expect(shop.call('laundry.get', others, as)).rejects.toMatchObject(refusal('visibility.not_yours'));
  // Refused although the ticket is the cashier's own: what is lacking here is the permission, not
  // the ownership.
  await expect(shop.call('laundry.setStatus', { id, status: 'cancelled' }, as)).rejects.toMatchObject({
    code: 'forbidden',
  });
  // The same move goes through for a user who has the permission, and nothing is owed afterwards.
  expect(await move(id, 'cancelled')).toMatchObject({ status: 'cancelled', balance_due: 0 });
});
