/*
 * Runs the collection and lookbook channels against a fresh shop and sells through a real till, so
 * that markdowns are proved by what a sale charges and not by what is stored. The tests cover the
 * days on which markdowns change, how a save replaces them, what input is refused, the sales
 * figures of a collection and which looks are shown. The database is checked for consistency after
 * each test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { ChannelInput } from '../../ipc/schemas/index.ts';
import { assertConsistent } from '../../testing/consistency.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { type Till, tillOf } from '../../testing/till.ts';
import { collectionReport } from './collections.ts';

let shop: Shop;
let till: Till;

beforeEach(() => {
  shop = openShop({ type: 'fashion_design' });
  till = tillOf(shop);
});
afterEach(() => {
  // Gives the real clock back first, since the markdown test sets the date and would otherwise
  // pass it on to the next test.
  vi.useRealTimers();
  assertConsistent(shop.db);
  shop.close();
});

const MARCH = { starts_on: '2030-03-01', percent: 15 };
const APRIL = { starts_on: '2030-04-01', percent: 30 };
const save = (fields: Partial<ChannelInput<'rtw.saveCollection'>> = {}) =>
  shop.call('rtw.saveCollection', { name: 'Resort', ...fields });

// The last and first seconds around each start: a markdown begins at midnight of its day and runs
// until the next one replaces it.
test.each([
  ['2030-02-28T23:59:58', 0],
  ['2030-03-01T00:00:00', 15],
  ['2030-03-31T23:59:58', 15],
  ['2030-04-01T00:00:00', 30],
])('at %s the till takes %i percent off the collection’s styles only', async (moment, percent) => {
  vi.setSystemTime(new Date(moment));
  // The later step is given first, so the result cannot depend on the order in which markdowns are
  // entered.
  const { id } = await save({ markdowns: [APRIL, MARCH] });
  const [style, other] = [await till.product(), await till.product()];
  await shop.call('rtw.assignStyles', { collection_id: id, product_ids: [style.id] });
  await till.openShifts(['owner']);
  const { items } = await till.sell([till.line(style), till.line(other)], [till.pay('cash', 2000)]);
  // Both products cost 1000. At 15 percent the assigned style comes to 1000 - 150 = 850, while the
  // other one stays at full price.
  expect(items.map(({ line_total }) => line_total)).toEqual([1000 - 10 * percent, 1000]);
  expect(collectionReport(shop.ctx(), id).collection.markdown_now).toBe(percent);
});

test('a save replaces its markdowns and leaves its other promotions alone', async () => {
  const promotions = () =>
    shop.db
      .prepare('SELECT name FROM promotions WHERE deleted_at IS NULL ORDER BY id')
      .all()
      .map(({ name }) => name);
  const { id } = await save({ markdowns: [MARCH, APRIL] });
  await shop.call('promotions.save', {
    name: 'Launch week',
    kind: 'percentage',
    value: 5,
    collection_id: id,
  });
  // March is left out, so its promotion ends; April stays and takes on the new name of the
  // collection.
  await save({ id, name: 'Cruise', markdowns: [APRIL] });
  expect(promotions()).toEqual(['Launch week', 'Markdown · Cruise 30%']);
  // Switching the collection off ends its markdown although the step is still sent. The promotion
  // made by hand stays, and the default list no longer shows the collection.
  await save({ id, markdowns: [APRIL], is_active: false });
  expect([promotions(), await shop.call('rtw.collections')]).toEqual([['Launch week'], []]);
});

// The last two cases are a day that the calendar does not have and an id that no collection has.
test.each([
  [{ markdowns: [MARCH, { ...MARCH, percent: 20 }] }, { key: 'errors.rtw.two_markdowns_start_same_day' }],
  [
    { markdowns: [MARCH], launch_date: '2030-03-02' },
    { key: 'errors.rtw.markdown_cannot_start_before_collection' },
  ],
  [{ launch_date: '2030-02-30' }, { code: 'validation' }],
  [{ id: 99, markdowns: [MARCH] }, { key: 'errors.missing.collection' }],
])('refuses %j', (fields, refusal) => expect(save(fields)).rejects.toMatchObject(refusal));

test('reports what sold, without voided sales, and keeps a style code unless it is cleared', async () => {
  const { id } = await save();
  const [gown, shirt] = [
    await till.product({ name: 'Gown', opening_stock: 4 }),
    await till.product({ name: 'Shirt', opening_stock: 0 }),
  ];
  // Product 999 does not exist; it is passed over without an error but still counts, which is why
  // the answer is 3.
  const assign = (style_codes: Record<number, string>) =>
    shop.call('rtw.assignStyles', { collection_id: id, product_ids: [gown.id, shirt.id, 999], style_codes });
  await assign({ [gown.id]: ' G-1 ', [shirt.id]: 'S-1' });
  // The gown has no entry this time and keeps its code, whereas the empty text clears that of the
  // shirt.
  expect(await assign({ [shirt.id]: '' })).toEqual({ count: 3 });
  await till.openShifts(['owner']);
  // The voided sale puts its gown back, so selling three of the four leaves one: 3 of 4 pieces is
  // 75 percent. The shirt has neither sales nor stock and gets 0 instead of a division by zero.
  await till.voidSale((await till.sell([till.line(gown)], [till.pay('cash', 1000)])).sale.id);
  await till.sell([till.line(gown, 3)], [till.pay('cash', 3000)]);

  expect(await shop.call('rtw.collection', { id })).toMatchObject({
    collection: { styles: 2, units: 1 },
    styles: [
      { style_code: 'G-1', sold: 3, on_hand: 1, revenue: 3000, sell_through: 75 },
      { style_code: null, sold: 0, sell_through: 0 },
    ],
    totals: { sold: 3, on_hand: 1, revenue: 3000, sell_through: 75 },
  });
});

test('the lookbook shows private looks only on request, and removed ones never', async () => {
  const titles = async (all: boolean) => (await shop.call('rtw.lookbook', { all })).map(({ title }) => title);
  const { id } = await shop.call('rtw.saveLook', { title: 'Old' });
  await shop.call('rtw.saveLook', { title: 'Public' });
  await shop.call('rtw.saveLook', { title: 'Private', is_public: false });
  // Removing goes through the same channel as saving. Afterwards the look is in neither list, and
  // saving to its id is answered as not found.
  await shop.call('rtw.saveLook', { id, title: 'Old', remove: true });
  expect([await titles(false), await titles(true)]).toEqual([['Public'], ['Private', 'Public']]);
  await expect(shop.call('rtw.saveLook', { id, title: 'Old' })).rejects.toMatchObject({ code: 'not_found' });
});
