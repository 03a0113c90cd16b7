/*
 * Plays stock issues through the app's channels, from request and approval to hand-over, receipt,
 * return or cancellation, and compares stock levels, ledger postings and refusals. The shared
 * variables are filled afresh before each test, so no test builds on another. `ask` makes a
 * request and `step` moves it on, using the line ids of the issue that `ask` returned; `levels`
 * and `listed` then read the outcome.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';

import { addDays } from '../../../../shared/days.ts';
import { insertRow, updateRow } from '../../../db/rows.ts';
import type { ChannelInput } from '../../../ipc/schemas/index.ts';
import { assertConsistent } from '../../../testing/consistency.ts';
import { openShop, type Shop, type ShopPerson } from '../../../testing/shop.ts';
import { addRole, personWithRole } from '../../../testing/staff.ts';
import { type StockKeeper, stockKeeperOf } from '../../../testing/stockKeeper.ts';
import { tillOf } from '../../../testing/till.ts';
import { today } from '../../../testing/today.ts';
import { updateSettings } from '../../settings/settings.ts';
import type { StockIssue } from './records.ts';

let shop: Shop;
let keeper: StockKeeper;
let store: number;
let rice: number;
// Rice starts at 30 in the store and 0 in the shop, worth 30 × 150 = 4500. The figures for Rice in
// the tests start from here.
beforeEach(() => {
  shop = openShop({ type: 'supermarket', modules: ['serials'] });
  keeper = stockKeeperOf(shop);
  store = keeper.addWarehouse('Cellar');
  rice = keeper.addProduct('Rice', 0, { cost_price: 150 });
  keeper.move(rice, 30, undefined, store);
});
// Runs after a failed test too. The check reads the database, so closing has to come last.
afterEach(() => {
  assertConsistent(shop.db);
  shop.close();
});

type Input = Partial<ChannelInput<'stockIssues.save'>>;
/**
 * The explicit null matters: spread over the defaults in `ask`, it removes the shop as
 * destination.
 */
const KITCHEN: Input = { purpose: 'processing', to_warehouse_id: null, department: 'Kitchen' };
const ask = (input: Input = {}, as: ShopPerson = 'owner') =>
  shop.call(
    'stockIssues.save',
    {
      purpose: 'sales',
      from_warehouse_id: store,
      to_warehouse_id: shop.warehouseId,
      items: [{ product_id: rice, quantity: 10 }],
      ...input,
    },
    { as },
  );
/**
 * Each quantity becomes a line of its own for the first item, so 5 and 4 ask for 9 together.
 * Without quantities the list of lines is empty, which stands for the full amount, as the first
 * hand-over of 10 shows.
 */
const step = (
  verb: 'issue' | 'receive' | 'returnToStore',
  { id, items }: StockIssue,
  ...quantities: number[]
) =>
  shop.call(`stockIssues.${verb}`, {
    id,
    lines: quantities.map((quantity) => ({ item_id: items[0]!.id, quantity })),
  });
/**
 * The store comes first, then the shop. Goods on their way between them appear in neither.
 */
const levels = () => [keeper.level(rice, store), keeper.level(rice)];
const listed = async (status: 'to_approve' | 'to_issue' | 'done') =>
  (await shop.call('stockIssues.list', { status })).rows.map((row) => row.id);

test('what does not arrive is written off, and only what arrived can come back', async () => {
  const issue = await ask();
  expect(await listed('to_issue')).toEqual([issue.id]);
  await expect(step('issue', issue, 11)).rejects.toThrow('than was asked for');
  await expect(step('issue', issue, 0)).rejects.toThrow('at least one item');
  await step('issue', issue);
  await expect(step('issue', issue)).rejects.toThrow('already');
  expect(levels()).toEqual([20, 0]);
  await expect(step('receive', issue, 11)).rejects.toThrow('than was handed over');
  // Two of the 10 do not arrive. The value stays at 10 × 150 = 1500, since it counts what was
  // issued.
  expect(await step('receive', issue, 8)).toMatchObject({ status: 'received', shortfall: 2, value: 1500 });
  await expect(step('receive', issue)).rejects.toThrow();
  // 8 arrived, so after the 5 there are 3 left for the second line. The call fails as a whole: the
  // next one can still return 5.
  await expect(step('returnToStore', issue, 5, 4)).rejects.toThrow('Only 3 of Rice');
  expect((await step('returnToStore', issue, 5, 1)).returns).toHaveLength(2);
  expect(levels()).toEqual([26, 2]);
  // The 2 missing pieces cost 2 × 150 = 300. Moving goods between the two warehouses leaves no
  // other net posting.
  expect(tillOf(shop).posted()).toEqual({ 1200: -300, 5100: 300 });
  expect(await listed('done')).toEqual([issue.id]);
});

test('what a department gives back after the price went up comes in at the cost of the hand-over', async () => {
  const issue = await ask(KITCHEN);
  await step('issue', issue);
  const before = tillOf(shop).ledger()[1200]!;
  await shop.call('products.save', { id: rice, name: 'Rice', cost_price: 350, selling_price: 500 });
  await step('returnToStore', issue, 10);
  // 20 at 3.50 and 10 at 1.50.
  expect((await shop.call('products.get', { id: rice })).cost_price).toBe(283);
  // The stock is worth 20 × 350 + 10 × 150 = 8500, or 283.33 a piece, rounded to 283. The ledger
  // follows the rounded cost: 8490 against 3000 after the hand-over, a rise of 5490.
  expect(tillOf(shop).ledger()[1200]! - before).toBe(30 * 283 - 20 * 150);
});

test('what a department had used before a count on paper is gone from the stock value of that day, whichever was entered first', async () => {
  const value = (daysAgo: number) =>
    tillOf(shop).value(
      `SELECT SUM(debit - credit) FROM journal_lines l JOIN journal_entries e ON e.id = l.entry_id
       WHERE posted_as = '1200' AND entry_date <= ?`,
      addDays(today(), -daysAgo),
    );
  // Puts the opening stock 30 days back, so that it lies before both counts.
  shop.db.exec(`UPDATE stock_movements SET created_at = DATETIME(created_at, '-30 days');
    UPDATE journal_entries SET entry_date = DATE(entry_date, '-30 days')`);
  const use = async () => {
    const { id } = await ask(KITCHEN);
    await shop.call('stockIssues.issue', { id, before_count: true });
  };
  const count = async (counted_quantity: number, daysAgo: number) => {
    const { id, items } = await shop.call('inventory.startCount', { kind: 'full', warehouse_id: store });
    const typed = [{ id: items[0]!.id, counted_quantity, age: daysAgo * 86_400_000 }];
    await shop.call('inventory.saveCountItems', { count_id: id, items: typed });
    await shop.call('inventory.runCount', { id, before_count: true });
    await shop.app.countRunner.idle();
  };
  // The first use is entered before its count and the second after it. The level goes from 30 to
  // 20 to 10 and stays there, because the second use explains what the count had already found
  // missing.
  await use();
  await count(20, 5);
  await count(10, 3);
  await use();
  expect(levels()).toEqual([10, 0]);
  // Six days back nothing was used yet; the day of the first count shows 20 and that of the second
  // 10, although both uses were entered today. In value that is 4500, 3000, 1500 and 1500.
  expect([6, 5, 3, 0].map(value)).toEqual([30, 20, 10, 10].map((left) => left * 150));
});

test('a department uses stock up at the cost of the hand-over, and a return posts it back', async () => {
  const issue = await ask({ ...KITCHEN, collector: { name: 'Ada' } });
  await shop.call('products.save', { id: rice, name: 'Rice', cost_price: 200, selling_price: 300 });
  await step('issue', issue, 6);
  expect(await step('returnToStore', issue, 1.5)).toMatchObject({ status: 'consumed', collector: 'Ada' });
  expect(levels()).toEqual([25.5, 0]);
  // The new price lifts 30 pieces by 50 each, 1500 against account 5100. Used up are 6 − 1.5 = 4.5
  // pieces at 200, the cost at the hand-over and not at the request, so 900 goes from 1200 to
  // 5400.
  expect(tillOf(shop).posted()).toEqual({ 1200: 1500 - 900, 5100: -1500, 5400: 900 });
  const { html } = await shop.call('stockIssues.voucher', { id: issue.id });
  // The voucher shows 6 × 200 = 1200 as 12.00; the 1.5 returned do not lower it. The `s` flag lets
  // the dots cross line breaks.
  expect(html).toMatch(/Issued for use.*Kitchen.*12\.00/s);
});

test('what a count has found to be back already is in the store once when its return is entered', async () => {
  const issue = await ask(KITCHEN);
  await step('issue', issue);
  // `set_to` makes 24 the new level and not a change: 20 were left, so the count found 4 more.
  const found = { product_id: rice, warehouse_id: store, quantity: 24, set_to: true };
  await shop.call('inventory.adjust', { ...found, reason: 'adjustment' });
  const back = [{ item_id: issue.items[0]!.id, quantity: 4 }];
  // Entered as before the count, the 4 are already among the 24; adding them again would give 28.
  await shop.call('stockIssues.returnToStore', { id: issue.id, lines: back, before_count: true });
  expect(levels()).toEqual([24, 0]);
});

test('items merge in the first unit, and the whole line as shown in that unit is the whole line', async () => {
  const unit_id = insertRow(shop.ctx(), 'units', { name: 'Trio', abbreviation: 'trio' });
  // One trio is 3 pieces, so the two lines asked for come to 6 × 3 + 2 = 20, or 6.666667 trio.
  insertRow(shop.ctx(), 'product_units', { product_id: rice, unit_id, factor: 3 }, false);
  const issue = await ask({
    items: [
      { product_id: rice, unit_id, quantity: 6 },
      { product_id: rice, quantity: 2 },
    ],
  });
  expect(issue.items).toMatchObject([{ quantity_requested: 20, requested_in_unit: 6.666667, unit: 'trio' }]);
  // 6.666667 × 3 is 20.000001, slightly above the 20 asked for, and still has to pass as the whole
  // line.
  await step('issue', issue, 6.666667);
  expect((await step('receive', issue, 6.666667)).shortfall).toBe(0);
  await step('returnToStore', issue, 2);
  expect(levels()).toEqual([16, 14]);
  // With the piece as stock unit, 0.33 trio, or 0.99 pieces, comes back as 1 whole piece.
  shop.db.exec(`UPDATE products SET unit_id = (SELECT id FROM units WHERE abbreviation = 'pc')`);
  await step('returnToStore', issue, 0.33);
  expect(levels()).toEqual([17, 13]);
});

test('a batch travels with its number, at the average cost of all, and only from the store', async () => {
  const addBatch = async (warehouse_id: number, batch_no: string) => {
    const batch = { product_id: rice, warehouse_id, batch_no, quantity: 10, cost_price: 90 };
    return (await shop.call('products.saveBatch', batch)).rows[0]!.id;
  };
  const [here, elsewhere] = [await addBatch(store, 'L1'), await addBatch(shop.warehouseId, 'L2')];
  const issue = await ask();
  const handOver = (batch_id: number) =>
    shop.call('stockIssues.issue', {
      id: issue.id,
      lines: [{ item_id: issue.items[0]!.id, quantity: 4, batch_id }],
    });
  await expect(handOver(elsewhere)).rejects.toThrow('not in the store');
  // Valued at 4 × 150 = 600, not at the 90 given for the batch.
  expect((await handOver(here)).value).toBe(600);
  await step('receive', issue);
  await step('returnToStore', issue, 1);
  expect((await shop.call('products.batches', { search: 'L1' })).rows).toMatchObject([
    { warehouse_id: shop.warehouseId, quantity: 3 },
    { warehouse_id: store, quantity: 7 },
  ]);
});

// The inputs are functions because the table is built before `beforeEach` has set `shop`, `store`
// and `rice`. The first entry serves both as title and as the expected part of the error text.
test.each<[string, () => Input]>([
  ['not a store', () => ({ from_warehouse_id: shop.warehouseId })],
  ['other than the store', () => ({ to_warehouse_id: store })],
  ['a place for processing', () => ({ purpose: 'processing' })],
  ['department', () => ({ ...KITCHEN, department: ' ' })],
  ['above zero', () => ({ items: [{ product_id: rice, quantity: 0 }] })],
  ['not found', () => ({ items: [{ product_id: rice, variant_id: 99, quantity: 1 }] })],
])('a request is refused: %s', async (refusal, input) => {
  await expect(ask(input())).rejects.toThrow(refusal);
  expect((await shop.call('stockIssues.list', {})).total).toBe(0);
});

test('a store offers what it holds first, and variants in place of their product', async () => {
  const product_id = keeper.addProduct('Apron');
  for (const name of ['L', 'S']) {
    insertRow(shop.ctx(), 'product_variants', { product_id, name, is_active: name === 'L' });
  }
  // Rice comes before Apron despite its name, because goods in stock rank first. S is inactive and
  // so not offered.
  expect(await shop.call('stockIssues.items', { warehouse_id: store })).toMatchObject([
    { name: 'Rice', available: 30 },
    { name: 'Apron · L', available: 0 },
  ]);
  await expect(ask({ items: [{ product_id, quantity: 1 }] })).rejects.toThrow('Choose which Apron');

  const stew = { name: 'Stew', cost_price: 0, selling_price: 500, product_type: 'composite' } as const;
  await shop.call('products.save', { ...stew, bundle_items: [{ component_product_id: rice, quantity: 1 }] });
  const offered = () => shop.call('stockIssues.items', { warehouse_id: store });
  expect((await offered()).map((item) => item.is_ingredient)).toEqual([1, 0]);
  const bom_id = insertRow(shop.ctx(), 'style_boms', { product_id: rice, name: 'Rice' });
  insertRow(shop.ctx(), 'bom_items', { bom_id, component_product_id: product_id, quantity: 1 }, false);
  // Fabric counts as an ingredient without being part of anything; Apron gets there through its
  // line in `bom_items`.
  updateRow(shop.ctx(), 'products', keeper.addProduct('Linen'), { material_kind: 'fabric' });
  expect((await offered()).map((item) => item.is_ingredient)).toEqual([1, 1, 1]);

  keeper.addProduct('Bag', 0, { sku: 'TOP-10' });
  keeper.addProduct('Cap', 0, { sku: 'TOP-1' });
  // Both codes contain TOP-1, but only Cap's is exactly that. It gets a piece count and comes
  // first, though Bag precedes it by name.
  const scanned = await shop.call('stockIssues.items', { warehouse_id: store, q: 'TOP-1' });
  expect(scanned.map(({ name, code_pieces }) => [name, code_pieces])).toEqual([
    ['Cap', 1],
    ['Bag', null],
  ]);
});

test('where approval is required, somebody else gives it; a cashier sees nothing', async () => {
  updateSettings(shop.ctx(), { stock_issuing: { require_approval: true } });
  const as = 'manager';
  const issue = await ask(KITCHEN, as);
  const { id } = issue;
  await expect(step('issue', issue)).rejects.toThrow('approved');
  // The request is the manager's own, which somebody else has to approve.
  await expect(shop.call('stockIssues.approve', { id }, { as })).rejects.toMatchObject({ code: 'forbidden' });
  await expect(shop.call('stockIssues.get', { id }, { as: 'cashier' })).rejects.toThrow('not allowed to see');
  expect(await shop.call('stockIssues.counts')).toEqual({
    to_approve: 1,
    to_issue: 0,
    in_transit: 0,
    waiting: 1,
  });
  await shop.call('stockIssues.approve', { id });
  await expect(ask({ id })).rejects.toThrow();
  expect((await step('issue', issue)).status).toBe('consumed');
});

test('a workflow starts again after a change, and what waits in it goes on once it is off', async () => {
  keeper.requireApproval('stock_issue', 1000);
  const as = 'manager';
  // 6 × 150 = 900 stays below the limit of 1000 and can be issued at once; the next request, 10 ×
  // 150 = 1500, has to wait.
  const small = await ask({ items: [{ product_id: rice, quantity: 6 }] }, as);
  const first = await ask({}, as);
  const { id } = first;
  // After the change to 12 pieces the pending approval is for 12 × 150 = 1800 and no longer for
  // 1500.
  const changed = await ask({ id, items: [{ product_id: rice, quantity: 12 }] }, as);
  expect(changed.approval).toMatchObject({ status: 'pending', amount: 1800 });
  expect([await listed('to_issue'), await listed('to_approve')]).toEqual([[small.id], [id]]);

  const off = { enabled: false, min_amount: 0, distinct_approvers: true, levels: [] };
  await shop.call('settings.update', { approval_workflows: { stock_issue: off } });
  // `first` holds the line ids from before the change, which the saved request no longer has;
  // `changed` holds the current ones.
  await expect(step('issue', first, 1)).rejects.toMatchObject({ code: 'not_found' });
  await step('issue', changed);
  expect(levels()).toEqual([18, 0]);
});

test('switched off, nothing new starts, but what is under way can be finished', async () => {
  const [sent, unwanted, refused] = [await ask(), await ask(), await ask()];
  // Has to happen before the switch, since a hand-over is refused afterwards.
  await step('issue', sent);
  updateSettings(shop.ctx(), { stock_issuing: { enabled: false } });
  await expect(ask()).rejects.toMatchObject({ code: 'feature_off' });
  await expect(step('issue', unwanted)).rejects.toMatchObject({ code: 'feature_off' });
  await expect(shop.call('stockIssues.cancel', { id: sent.id, reason: 'Late' })).rejects.toThrow();
  expect([
    await step('receive', sent),
    await shop.call('stockIssues.cancel', { id: unwanted.id, reason: 'Twice' }),
    await shop.call('stockIssues.reject', { id: refused.id, reason: 'No' }),
  ]).toMatchObject([{ status: 'received' }, { status: 'cancelled' }, { status: 'rejected' }]);
});

test('kitchen staff see that their request waits, and not what the goods cost', async () => {
  keeper.requireApproval('stock_issue');
  const cook = (await personWithRole(shop, 'kitchen_staff')) as ShopPerson;
  const { id, approval } = await ask(KITCHEN, cook);
  expect(approval).toMatchObject({ status: 'pending', amount: undefined });
  // The amount is there for a caller who may see it, so its absence above comes from the cook's
  // role.
  expect((await shop.call('stockIssues.get', { id })).approval!.amount).toBeGreaterThan(0);
});

test('kitchen staff see which stores they can ask, whoever only counts what to count, and a trainer neither', async () => {
  const [cook, trainer] = (await Promise.all(
    ['kitchen_staff', 'trainer'].map((role) => personWithRole(shop, role)),
  )) as [ShopPerson, ShopPerson];
  // A role with this one permission shows that counting alone is enough to see the stores.
  await addRole(shop, 'counter', ['inventory.count']);
  for (const as of [cook, 'counter' as ShopPerson])
    expect(await shop.call('inventory.warehouses', undefined, { as })).not.toEqual([]);
  const refused = shop.call('inventory.warehouses', undefined, { as: trainer });
  await expect(refused).rejects.toMatchObject({ code: 'forbidden' });
});

test('serial numbers go with their pieces to the shop and back, and are struck off where a department uses them up', async () => {
  const phone = keeper.addProduct('Phone', 0, { track_serials: true });
  keeper.move(phone, 3, undefined, store);
  const serials = ['A1', 'A2', 'A3'];
  await shop.call('serials.register', { product_id: phone, warehouse_id: store, serials });
  const shelf = async () =>
    (await shop.call('serials.available', { product_id: phone })).map(
      ({ serial, warehouse_id }) => `${serial} ${warehouse_id === store ? 'store' : 'shop'}`,
    );
  // The quantity is taken from the number of serials, so the two agree.
  const go = (verb: 'issue' | 'returnToStore', { id, items }: StockIssue, ...serials: string[]) =>
    shop.call(`stockIssues.${verb}`, {
      id,
      lines: [{ item_id: items[0]!.id, quantity: serials.length, serials }],
    });
  const items = [{ product_id: phone, quantity: 2 }];
  const issue = await ask({ items });
  await go('issue', issue, 'A2', 'A3');
  expect(await shelf()).toEqual(['A1 store']);
  await step('receive', issue, 2);
  expect(await shelf()).toEqual(['A1 store', 'A2 shop', 'A3 shop']);
  // A1 stayed in the store, so it cannot come back from the shop.
  await expect(go('returnToStore', issue, 'A1')).rejects.toMatchObject({ key: 'errors.serials.not_here' });
  await go('returnToStore', issue, 'A3');
  expect(await shelf()).toEqual(['A1 store', 'A2 shop', 'A3 store']);
  // Use by a department has no receipt: A1 leaves the list at the hand-over and does not reappear.
  await go('issue', await ask({ ...KITCHEN, items }), 'A1');
  expect(await shelf()).toEqual(['A2 shop', 'A3 store']);
});
