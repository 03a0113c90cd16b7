/*
 * Follows pieces from the shelf to a partner store and back, and checks stock, the partner's
 * balance and the ledger at each stop. The shared setup gives a shop, one partner and one style;
 * the helpers send lines of that style and report on the first line sent. Several tests change
 * costs, counts or sales between sending and reporting, because a report has to build on what was
 * true when the pieces left. The database is checked for consistency after each test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { ChannelInput } from '../../ipc/schemas/index.ts';
import { assertConsistent } from '../../testing/consistency.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { type Till, tillOf } from '../../testing/till.ts';
import { workshopOf } from '../../testing/workshop.ts';
import { run } from '../dataReset/engine.ts';
import { resetWithAccounts } from '../dataReset/openAccounts.ts';
import { stockLevel } from '../inventory/movements.ts';
import type { ConsignmentDetail } from './records.ts';

type Sent = ChannelInput<'rtw.sendConsignment'>['lines'][number];

let shop: Shop;
let till: Till;
let partner: number;
let style: Awaited<ReturnType<Till['product']>>;

beforeEach(async () => {
  shop = openShop({ type: 'fashion_design' });
  till = tillOf(shop);
  partner = await till.customer({ name: 'Marina Boutique' });
  // Ten pieces that cost 2000 and sell at 5000; the amounts expected below are multiples of these.
  style = await till.product({ name: 'Kaftan', cost_price: 2000, selling_price: 5000, opening_stock: 10 });
});
afterEach(() => {
  assertConsistent(shop.db);
  shop.close();
});

/**
 * A line is one piece of the shared style unless it says otherwise, so send({}) is a complete
 * consignment.
 */
const send = (...lines: Partial<Sent>[]) =>
  shop.call('rtw.sendConsignment', {
    partner_customer_id: partner,
    lines: lines.map((line) => ({ product_id: style.id, quantity: 1, ...line })),
  });
/** Every report is about the first line. */
const settle = (
  { consignment, lines }: ConsignmentDetail,
  ...reports: Omit<ChannelInput<'rtw.settleConsignment'>['lines'][number], 'line_id'>[]
) =>
  shop.call('rtw.settleConsignment', {
    id: consignment.id,
    lines: reports.map((report) => ({ line_id: lines[0]!.id, ...report })),
  });
const owed = () => till.value('SELECT account_balance FROM customers WHERE id = ?', partner);

test('pieces away are still worth what they cost when they left', async () => {
  const sent = await send({ quantity: 6 });
  const { id, name, selling_price } = style;
  // The cost doubles while six pieces are away. Only the four on the shelf take the new cost.
  await shop.call('products.save', { id, name, selling_price, cost_price: 4000 });
  await settle(sent, { sold: 1, returned: 5 });
  // Four at 40.00 and five at 20.00 are nine at 28.89, and a cent too much.
  expect((await shop.call('products.get', { id })).cost_price).toBe(2889);
  // Nine pieces at 2889 make 26,001, but they are worth 16,000 + 10,000. The extra cent is taken
  // off the 2000 that the sold piece cost, so the two accounts still add up.
  expect([till.ledger()[5000], till.ledger()[1200]]).toEqual([2000 - 1, 9 * 2889]);
});

test('pieces that went or came back before their shelf was counted are missing once, though it is entered later', async () => {
  const count = (quantity: number) =>
    shop.call('inventory.adjust', { product_id: style.id, quantity, set_to: true, reason: 'adjustment' });
  // The shelf is counted at 6 because four pieces have already gone, though nobody has entered
  // that yet.
  await count(6);
  const sending = (before_count: boolean | 'ask') =>
    shop.call('rtw.sendConsignment', {
      partner_customer_id: partner,
      lines: [{ product_id: style.id, quantity: 4 }],
      before_count,
    });
  // With 'ask' the sending is refused and names the difference that the count found, so the user
  // can say which came first.
  await expect(sending('ask')).rejects.toMatchObject({ code: 'before_count', details: { found: -4 } });
  const { consignment, lines } = await sending(true);
  // The four were already missing in the count, so the shelf stays at 6. Six there and four away
  // are ten pieces at 2000, hence 20,000.
  expect([till.stock(style), till.ledger()[1200]]).toEqual([6, 20_000]);
  await count(9);
  await shop.call('rtw.settleConsignment', {
    id: consignment.id,
    lines: [{ line_id: lines[0]!.id, returned: 3 }],
    before_count: true,
  });
  // The count of 9 already held the three that came back, so they are not added again. Nine on the
  // shelf and one away are still worth 20,000.
  expect([till.stock(style), till.ledger()[1200]]).toEqual([9, 20_000]);
});

test('charges the partner for what they sold, and is settled when nothing is left with them', async () => {
  const before = till.ledger();
  const sent = await send({ quantity: 6 });
  // Sending lowers the stock by six but leaves the ledger as it was.
  expect([till.stock(style), till.ledger()]).toEqual([4, before]);

  // Six sent, less two sold and one returned, leaves three, so the consignment stays open.
  expect(await settle(sent, { sold: 2, returned: 1 })).toMatchObject({
    consignment: { status: 'open' },
    totals: { with_partner: 3, sold_value: 10_000 },
  });
  // Only the two sold pieces are posted: 2 x 5000 as the charge and 2 x 2000 as their cost. The
  // returned one moves stock and no money.
  const sold = { ...before, 1100: 10_000, 4000: -10_000, 5000: 4000, 1200: (before['1200'] ?? 0) - 4000 };
  expect([till.stock(style), owed(), till.ledger()]).toEqual([5, 10_000, sold]);

  await settle(sent, { returned: 3 });
  expect([till.stock(style), owed(), till.ledger()]).toEqual([8, 10_000, sold]);
  expect(await shop.call('rtw.consignments')).toMatchObject([
    { status: 'settled', with_partner: 0, sold_value: 10_000 },
  ]);
  // Once settled, a consignment takes no further report.
  await expect(settle(sent, { sold: 1 })).rejects.toMatchObject({ key: 'errors.rtw.consignment_no_settled' });
});

test('a partner in a customer group pays its price, unless another was agreed', async () => {
  const group_id = await shop.call('customerGroups.save', { name: 'Resellers', color: '#0d9488' });
  const prices = [{ group_id, price: 3500 }];
  await shop.call('customerGroups.setPrices', { product_id: style.id, prices });
  // Replaces the shared partner, which send reads when it is called.
  partner = await till.customer({ name: 'Harbour Deli', customer_group_id: group_id });
  // The first line names no price and gets the 3500 of the group; the second keeps the 4000 that
  // was agreed.
  const { lines } = await send({}, { unit_price: 4000 });
  expect(lines.map(({ unit_price }) => unit_price)).toEqual([3500, 4000]);
});

test('takes pieces from the shop, and back into it, when the default warehouse is an empty store', async () => {
  await till.backStore();
  const sent = await send({ quantity: 6 });
  await settle(sent, { sold: 2, returned: 4 });
  // 10 - 6 + 4 = 8, all in the shop's own warehouse: returns go where the pieces were taken from
  // and not to the default place.
  expect(stockLevel(shop.ctx(), style.id, shop.warehouseId)).toBe(8);
});

test('adds up a line that is named twice', async () => {
  const sent = await send({ quantity: 6 });
  // Four and three each fit into six, but together they are seven. Checking the entries one at a
  // time would let this through.
  await expect(settle(sent, { sold: 4 }, { returned: 3 })).rejects.toMatchObject({
    params: { with_partner: '6' },
  });
  expect((await settle(sent, { sold: 2 }, { sold: 3 })).lines).toMatchObject([
    { qty_sold: 5, with_partner: 1 },
  ]);
});

// The whole line is worth 0.3 x 5 = 1.5, which is charged as 2. Three reports of 0.5, each rounded
// alone, would add up to 0 or 3, so a charge has to follow from what was sold so far. The line
// must also close although 0.1 + 0.1 + 0.1 is not exactly 0.3 in floating point.
test('fractions that are reported one by one cost what the line is worth', async () => {
  const sent = await send({ quantity: 0.3, unit_price: 5 });
  for (const sold of [0.1, 0.1, 0.1]) await settle(sent, { sold });
  expect([owed(), till.value('SELECT status FROM consignments')]).toEqual([2, 'settled']);
});

test('a report that is taken back leaves no trace in what is owed, in stock and in the ledger', async () => {
  const sent = await send({ quantity: 6 });
  await settle(sent, { sold: 1, returned: 1 });
  // Taken after the first report, because only the second one is undone and the first has to
  // stand.
  const before = [till.stock(style), owed(), till.ledger()];
  const { reports } = await settle(sent, { sold: 2, returned: 2 });
  const { id, name, selling_price } = style;
  // The cost moves between the report and its correction, so an undo that used today's cost would
  // leave a difference in the ledger.
  await shop.call('products.save', { id, name, selling_price, cost_price: 2600 });

  // A report has no id of its own here; the consignment and the time of the report name it. The
  // newest comes first in the list.
  const report = { id: sent.consignment.id, reported_at: reports[0]!.reported_at };
  expect(await shop.call('rtw.takeReportBack', report)).toMatchObject({
    consignment: { status: 'open' },
    totals: { with_partner: 4, sold_value: 5000 },
  });
  // Sets the cost back, so that the ledger can be compared with the one from before.
  await shop.call('products.save', { id, name, selling_price, cost_price: 2000 });
  expect([till.stock(style), owed(), till.ledger()]).toEqual(before);
  await expect(shop.call('rtw.takeReportBack', report)).rejects.toMatchObject({
    key: 'errors.rtw.report_taken_back',
  });
});

test('sends nothing when one line is short or names a size of another style', async () => {
  const variant_id = await workshopOf(shop).variant((await till.product()).id, 'M');
  const before = till.dump();
  // 6 + 5 is more than the ten in stock. The first line fits and is handled before the second
  // fails, so the equal dumps show that it was undone too.
  await expect(send({ quantity: 6 }, { quantity: 5 })).rejects.toMatchObject({ code: 'insufficient_stock' });
  // The size exists but belongs to another product, and is refused like one that does not exist.
  await expect(send({}, { variant_id })).rejects.toMatchObject({ key: 'errors.missing.size_colour' });
  expect(till.dump()).toEqual(before);
});

test('pieces that are not entered yet are sent where they may be sold too', async () => {
  await shop.call('settings.update', { pos: { allow_negative_stock: true } });
  // 10 - 14 + 2 = -2 on the shelf. The twelve sold post 12 x 5000 = 60,000 and 12 x 2000 = 24,000,
  // as if the stock had been there.
  await settle(await send({ quantity: 14 }), { sold: 12, returned: 2 });
  expect(till.stock(style)).toBe(-2);
  expect(till.posted()).toEqual({ 1100: 60_000, 1200: -24_000, 4000: -60_000, 5000: 24_000 });
});

test('pieces come back into the batches that they left', async () => {
  const workshop = workshopOf(shop);
  const product_id = await workshop.style('Gown', { track_batches: true });
  for (const batch_no of ['A', 'B'])
    await shop.call('products.saveBatch', { product_id, batch_no, quantity: 3, cost_price: 100 });
  const inBatches = () =>
    till.value<string>('SELECT json_group_array(quantity ORDER BY id) FROM product_batches');

  const sent = await send({ product_id, quantity: 5 });
  // Five pieces empty batch A and take two from B, which leaves one.
  expect(inBatches()).toBe('[0.0,1.0]');
  await settle(sent, { returned: 1 });
  await settle(sent, { sold: 1, returned: 3 });
  // Four of the five came back: B is full again with 3 and A has 2, so the sold piece is the one
  // missing from A.
  expect(inBatches()).toBe('[2.0,3.0]');
});

test('pieces come back although the style was oversold meanwhile', async () => {
  const sent = await send({ quantity: 10 });
  await till.openShifts(['owner']);
  await shop.call('settings.update', { pos: { allow_negative_stock: true } });
  await till.sell([till.line(style, 5)], [till.pay('cash', 25_000)]);
  await settle(sent, { returned: 2 });
  // The shelf goes from 0 to -5 with the sale and to -3 with the return; stock below zero must not
  // block pieces from coming in.
  expect(till.stock(style)).toBe(-3);
});

test('the account statement charges each report on its own day, also when the accounts were reset', async () => {
  // Only Date is replaced, so timers and whatever waits on them keep running.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-03-02T12:00:00Z') });
  const sent = await send({ quantity: 6 }, { quantity: 1, unit_price: 700 });
  // Called directly and not through settle, since that reports on the first line only. One piece
  // of each line makes 5000 + 700 = 5700 in a single charge.
  await shop.call('rtw.settleConsignment', {
    id: sent.consignment.id,
    lines: sent.lines.map(({ id }) => ({ line_id: id, sold: 1 })),
  });
  vi.setSystemTime(new Date('2026-04-06T12:00:00Z'));
  await settle(sent, { sold: 2, returned: 1 });
  const statement = async () =>
    (
      await shop.call('reports.run', {
        key: 'contact_statement',
        params: { from: '2026-03-01', to: '2026-04-30', customerId: partner },
      })
    ).rows.map(({ date, charged, balance }) => [date, charged, balance]);
  const charged = [
    ['2026-03-02', 5700, 5700],
    ['2026-04-06', 10_000, 15_700],
  ];
  expect(await statement()).toEqual(charged);
  // After the finance data is reset the statement must still show both charges on their own days,
  // not one opening sum.
  resetWithAccounts(shop.ctx(), () => run(shop.ctx(), ['finance'], false, 'reset-1'));
  expect(await statement()).toEqual(charged);
});

test('records a report once when its answer got lost', async () => {
  const { consignment, lines } = await send({ quantity: 6 });
  const report = {
    id: consignment.id,
    lines: [{ line_id: lines[0]!.id, sold: 2 }],
    request_key: 'one press',
  };
  // The same press is sent twice, the second time with the count as it stands after the first
  // report. The request key shows that it is a repeat, so the partner is charged 2 x 5000 once.
  for (const booked_so_far of [0, 1]) {
    await shop.call('rtw.settleConsignment', Object.assign({}, report, { booked_so_far }));
  }
  expect(owed()).toBe(10_000);
  // A new key makes it a new report, and one that has seen 0 reports where there is 1 is refused
  // as out of date.
  const another = Object.assign({}, report, { booked_so_far: 0, request_key: 'another press' });
  await expect(shop.call('rtw.settleConsignment', another)).rejects.toThrow('changed elsewhere');
});

test('keeps the numbers of the pieces with a partner, through reports and their corrections', async () => {
  await shop.call('settings.update', { extra_business_types: ['retail'], modules: { serials: true } });
  await till.openShifts(['owner']);
  const bag = await till.product({ track_serials: true, opening_stock: 5 });
  const product_id = bag.id;
  await shop.call('serials.register', { product_id, serials: ['B1', 'B2', 'B3', 'B4', 'B5'] });
  const shelf = async () =>
    (await shop.call('serials.available', { product_id })).map(({ serial }) => serial).join();
  const holds = ({ lines }: ConsignmentDetail) => lines[0]!.serials.join();
  const notThere = { key: 'errors.serials.not_here' };

  // One number is typed in lower case and comes back as B3, so what is kept is the registered
  // spelling and not the input.
  const sent = await send({ product_id, quantity: 4, serials: ['B1', 'B2', 'b3', 'B4'] });
  expect([holds(sent), await shelf()]).toEqual(['B1,B2,B3,B4', 'B5']);
  // B1 is already with the partner and cannot be sent from the shelf again.
  await expect(send({ product_id, serials: ['B1'] })).rejects.toMatchObject(notThere);

  // One piece cannot be both sold and returned in the same report.
  const twice = { sold: 1, sold_serials: ['B1'], returned: 1, returned_serials: ['B1'] };
  await expect(settle(sent, twice)).rejects.toMatchObject(notThere);
  const first = await settle(sent, { ...twice, returned: 2, returned_serials: ['B2', 'B3'] });
  expect([holds(first), await shelf()]).toEqual(['B4', 'B2,B3,B5']);
  const found = (serial: string) => shop.call('serials.lookup', { serial });
  expect(await found('B1')).toMatchObject([{ status: 'sold', customer_name: 'Marina Boutique' }]);

  // One of those that came back is sold at the till before anybody sees that the report was wrong.
  await till.sell([till.line(bag, 1, { serials: ['B2'] })], [till.pay('cash', bag.selling_price)]);
  const { reported_at } = first.reports[0]!;
  const again = await shop.call('rtw.takeReportBack', { id: sent.consignment.id, reported_at });
  // The partner holds all four numbers again, B2 included, although the till has sold that piece.
  // The shelf loses B3, which had come back with the wrong report.
  expect([holds(again), await shelf()]).toEqual(['B1,B2,B3,B4', 'B5']);
  // The sale at the till is the later fact, so the correction must not overwrite the status of B2.
  expect(await found('B2')).toMatchObject([{ status: 'sold' }]);
  await settle(sent, { returned: 4, returned_serials: ['B1', 'B2', 'B3', 'B4'] });
  // All four are returned, but B2 stays sold and does not reappear on the shelf. Five pieces less
  // that one sale leaves 4 in stock.
  expect([await shelf(), till.stock(bag)]).toEqual(['B1,B3,B4,B5', 4]);
});
