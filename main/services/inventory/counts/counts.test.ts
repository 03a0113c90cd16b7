/*
 * Drives stock counts through the shop's own calls: a sheet is started, figures are typed into its
 * lines, a background runner applies them, and the tests then read stock levels, journal entries
 * and events. A figure may carry an age, and deliveries, returns, transfers or write-offs may be
 * entered with before_count, so the same goods can turn up both in a count and on paper and must
 * reach the stock once. Times are arranged by dating rows back with SQL, by short real pauses or
 * by a mocked Date. Each test gets a fresh shop, and after it the runner is awaited and the books
 * are checked for consistency.
 */
import { mock } from 'node:test';
import { setTimeout } from 'node:timers/promises';
import { afterEach, beforeEach, expect, test } from 'vitest';

import { addDays } from '../../../../shared/days.ts';
import { insertRow } from '../../../db/rows.ts';
import { AppContext } from '../../../host/context.ts';
import { buyerOf } from '../../../testing/buyer.ts';
import { assertConsistent } from '../../../testing/consistency.ts';
import { openShop, type Shop, type ShopPerson } from '../../../testing/shop.ts';
import { addRole, personWithRole } from '../../../testing/staff.ts';
import { whileClockStands } from '../../../testing/standingClock.ts';
import { type StockKeeper, stockKeeperOf } from '../../../testing/stockKeeper.ts';
import { tillOf } from '../../../testing/till.ts';
import { today } from '../../../testing/today.ts';
import { runReport } from '../../reports/runReport.ts';
import { updateSettings } from '../../settings/settings.ts';
import { adjustStock } from '../adjustments.ts';
import { INVENTORY_AT_COST } from '../stockValue.ts';
import type { BeforeCount } from './questions.ts';
import type { CountLine, StockCount } from './records.ts';

/**
 * Both are replaced before each test. The helpers below read them at the moment they are called,
 * so they work only from within a running test.
 */
let shop: Shop;
let keeper: StockKeeper;
beforeEach(() => {
  shop = openShop();
  keeper = stockKeeperOf(shop);
});
// The order matters: a run still going on would write while the books are being compared, and the
// comparison needs the database open. Because of this check each scenario must also leave
// consistent books, even where it asserts nothing but stock levels.
afterEach(async () => {
  await shop.app.countRunner.idle();
  assertConsistent(shop.db);
  shop.close();
});

/**
 * Gives the same figure to each line passed in, so a caller narrows the entry by passing a count
 * with fewer items. Null takes a figure back and leaves the line uncounted. No age is sent, and
 * such a figure is the level wanted when the count is applied, whatever has moved in between.
 */
const enter = ({ id, items }: StockCount, counted_quantity: number | null) =>
  shop.call('inventory.saveCountItems', {
    count_id: id,
    items: items.map((line) => ({ id: line.id, counted_quantity })),
  });

/** A full count of so many products, of which 10 each are in stock. */
async function countOf(products: number, counted: number): Promise<StockCount> {
  // One transaction spares a commit for each product, which tells with a thousand of them.
  // Numbering from 1000 keeps the names at four digits, so sorting the lines by name gives the
  // order in which the products were added.
  shop.db.transaction(() => {
    for (let n = 0; n < products; n++) keeper.addProduct(`Item ${1000 + n}`, 10);
  });
  // What comes back is the count as it stands after the entry, so its lines already carry the
  // figure.
  return enter(await shop.call('inventory.startCount', { kind: 'full' }), counted);
}

/**
 * The answer dates from the moment the run was accepted, while the wait afterwards lets the runner
 * finish. A caller can therefore hold an answer with the status 'running' for a count that is
 * already completed. A refused run throws before the wait.
 */
async function run(id: number, authorized_by?: number) {
  const answer = await shop.call('inventory.runCount', { id, authorized_by });
  await shop.app.countRunner.idle();
  return answer;
}

const read = (id: number) => shop.call('inventory.getCount', { id });
/**
 * Payloads sent on one channel since the shop was opened, in the order of sending.
 */
const events = (name: string) =>
  shop.platform.sent.filter(({ channel }) => channel === name).map(({ payload }) => payload);
/**
 * Counts the movements that applied counts have written, which shows how far a run has come
 * without asking the count itself.
 */
const booked = () =>
  shop.db.prepare(`SELECT 1 FROM stock_movements WHERE movement_type = 'count'`).all().length;

// Of the goods here, L is an inactive variant, Old an inactive product, and Rice is not among the
// chosen ones. That leaves three lines: Cap, Shirt M and Shirt S.
test('a cycle count lists the chosen products that are sold, and each of their active variants', async () => {
  const shirt = keeper.addProduct('Shirt', 0, { has_variants: true });
  const [small] = ['S', 'M', 'L'].map((name) =>
    insertRow(shop.ctx(), 'product_variants', {
      product_id: shirt,
      name,
      sku: `SH-${name}`,
      is_active: name !== 'L',
    }),
  );
  // Only S receives stock, so M shows that a variant with nothing in stock still gets a line, with
  // 0 expected.
  keeper.move(shirt, 4, small);
  const product_ids = [shirt, keeper.addProduct('Cap', 2), keeper.addProduct('Old', 1, { is_active: false })];
  keeper.addProduct('Rice', 1);
  const { items } = await shop.call('inventory.startCount', { kind: 'cycle', product_ids });
  expect(items.map((line) => [line.name, line.sku, line.expected_quantity])).toEqual([
    ['Cap', 'Cap', 2],
    ['Shirt · M', 'SH-M', 0],
    ['Shirt · S', 'SH-S', 4],
  ]);
  // A full count takes no notice of the chosen products: Rice comes in as the fourth line, while
  // Old and L stay out.
  expect((await shop.call('inventory.startCount', { kind: 'full', product_ids })).items).toHaveLength(4);
});

// The 12 shirts were booked on the product itself before M existed, so they belong to no variant.
// They get a line of their own beside the 5 of M; otherwise nobody could count them.
test('stock from before a product had variants is counted too', async () => {
  const shirt = keeper.addProduct('Shirt', 12);
  await shop.call('products.saveVariant', { product_id: shirt, name: 'M', opening_stock: 5 });
  const count = await shop.call('inventory.startCount', { kind: 'full' });
  expect(count.items.map((line) => [line.name, line.expected_quantity])).toEqual([
    ['Shirt', 12],
    ['Shirt · M', 5],
  ]);
  await enter(count, 0);
  await run(count.id);
  // With both lines applied at 0, the product has no stock of its own left and its line
  // disappears. The variant keeps its line even at 0.
  expect((await shop.call('inventory.startCount', { kind: 'full' })).items).toHaveLength(1);
});

// Sorted by name the sheet reads Cap, Rice, Shirt, Tea. The second of two pages of two therefore
// holds Shirt and Tea, while the number found stays at 4, the total over all pages.
test('a screen asks for a page of a count, and finds a line by its name, code or the barcode of its pack', async () => {
  const shirt = keeper.addProduct('Shirt', 1, { barcode: '6001', sku: 'TOP-1' });
  for (const name of ['Tea', 'Cap', 'Rice']) keeper.addProduct(name, 1);
  shop.db
    .prepare('INSERT INTO product_barcodes (product_id, barcode) VALUES (?, ?)')
    .run(shirt, 'case-of-shirts');
  const { id, items, progress } = await shop.call('inventory.startCount', {
    kind: 'full',
    part: { pageSize: 1 },
  });
  // The page limits the lines sent, not the progress, which still speaks of all four lines.
  expect([items.length, progress.items]).toEqual([1, 4]);
  const part = async (wanted: object) => {
    const { items, found } = await shop.call('inventory.getCount', { id, part: wanted });
    return [found, ...items.map(({ name }) => name)];
  };
  expect(await part({ pageSize: 2, page: 2 })).toEqual([4, 'Shirt', 'Tea']);
  for (const search of ['hir', 'top-1', '6001', 'case-of-shirts'])
    expect(await part({ search })).toEqual([1, 'Shirt']);
  // Names are found by a part of them, as 'hir' shows, but a barcode must match as a whole: 600 is
  // the beginning of 6001 and finds nothing.
  expect(await part({ search: '600' })).toEqual([0]);
  // Leaves out the first line, Cap, so that it is the one line still uncounted. The count is read
  // again because the one at hand holds a single page.
  await enter({ ...(await read(id)), items: (await read(id)).items.slice(1) }, 1);
  expect(await part({ uncounted: true })).toEqual([1, 'Cap']);
  // A search outweighs the filter for uncounted lines. Shirt has its figure already, and whoever
  // scans it again must still get to its line.
  expect(await part({ uncounted: true, search: '6001' })).toEqual([1, 'Shirt']);
});

// TOP-1 is contained in TOP-10, and by name Apron would stand before Shirt. The line whose code
// equals the search has to come first, since a scan is meant for that one.
test('a scanned label leads to its own line first, also where other codes contain it', async () => {
  keeper.addProduct('Apron', 1, { sku: 'TOP-10' });
  keeper.addProduct('Shirt', 1, { sku: 'TOP-1', barcode: '036000291452' });
  const { id } = await shop.call('inventory.startCount', { kind: 'full' });
  const found = async (search: string) =>
    (await shop.call('inventory.getCount', { id, part: { search } })).items.map(({ name }) => name);
  expect(await found('TOP-1')).toEqual(['Shirt', 'Apron']);
  // Some scanners put a zero before twelve digits.
  expect(await found('0036000291452')).toEqual(['Shirt']);
  // The same holds for names: 'Chocolate' contains 'cola' and sorts first, yet the product that is
  // called just that leads the list. Upper and lower case make no difference.
  for (const name of ['Chocolate', 'Cola']) keeper.addProduct(name, 1);
  const { id: sweets } = await shop.call('inventory.startCount', { kind: 'full' });
  const { items } = await shop.call('inventory.getCount', { id: sweets, part: { search: 'cola' } });
  expect(items.map(({ name }) => name)).toEqual(['Cola', 'Chocolate']);
  // A scale prints the code of the goods in front of the price of the piece.
  keeper.addProduct('Brie', 1, { sku: '12345' });
  await shop.call('settings.update', { pos: { price_embedded_barcodes: true } });
  const { id: later } = await shop.call('inventory.startCount', { kind: 'full' });
  // The label contains the SKU 12345 after its first two digits. With the setting on, the line is
  // found by that part, although no product has the whole label as its code.
  const labelled = await shop.call('inventory.getCount', { id: later, part: { search: '2012345003508' } });
  expect(labelled.items.map(({ name }) => name)).toEqual(['Brie']);
});

// All three start at 10 and are counted as 8 without an age. One then drops to 9, one to 8, and
// the third has its figure taken back. The run books -1 for the first and 0 for the second, and
// leaves the third at 10.
test('a run leaves the level at what was counted, whatever moved since, and is final', async () => {
  const count = await countOf(3, 8);
  const [sold, matching, skipped] = count.items.map((line) => line.product_id) as [number, number, number];
  await enter({ ...count, items: count.items.slice(2) }, null);
  // A negative figure is refused, and the figures entered before must survive the refusal, as the
  // levels after the run show.
  await expect(enter(count, -1)).rejects.toMatchObject({ code: 'validation' });
  keeper.move(sold, -1);
  keeper.move(matching, -2);
  await run(count.id);

  expect([sold, matching, skipped].map((id) => keeper.level(id))).toEqual([8, 8, 10]);
  // The difference of -2 compares the count with the 10 on the sheet, while the applied difference
  // of -1 is what was still missing from the 9 in stock at the run. The second line counts as
  // applied though nothing had to be booked; the third was not applied at all, so applied_at stays
  // null.
  expect(await read(count.id)).toMatchObject({
    status: 'completed',
    items: [{ difference: -2, applied_difference: -1 }, { applied_difference: 0 }, { applied_at: null }],
    progress: { items: 3, counted: 2, applied: 2, remaining: 0, adjusted: 1 },
  });
  expect(events('event.notification')).toMatchObject([{ body: '2 lines counted, 1 product adjusted.' }]);
  // A completed count takes neither a second run nor new figures, and the two refusals have
  // different keys.
  await expect(run(count.id)).rejects.toMatchObject({ key: 'errors.inventory.count_already_completed' });
  await expect(enter(count, 1)).rejects.toMatchObject({ key: 'errors.inventory.count_no_longer_open' });
});

// Here the figures carry an age, so movements after the moment of counting are added on top of
// them instead of being overwritten. Both goods start at 10 and lose 3; honey was counted before
// that loss and salt finally after it.
test('what comes or goes after its line was counted is no part of the count, whenever that is applied', async () => {
  // At 100 apiece, the two pieces of salt that the run books are worth 200 and stay below 250. If
  // the honey's piece were booked once more, the sum would be 300 and the run would be held up.
  updateSettings(shop.ctx(), { inventory: { count_approval_above: 250 } });
  const { id: count_id, items } = await countOf(2, 10);
  // The opening stock was booked a moment ago. Without an earlier date it would lie after a count
  // that claims to be a minute old, and the stock of that time would come out as 0.
  shop.db.exec(
    `UPDATE stock_movements SET created_at = strftime('%Y-%m-%dT%H:%M:%fZ', created_at, '-5 days')`,
  );
  const [honeyLine, saltLine] = items as [CountLine, CountLine];
  const type = ({ id }: CountLine, counted_quantity: number, age: number) =>
    shop.call('inventory.saveCountItems', { count_id, items: [{ id, counted_quantity, age }] });
  const [honey, salt] = items.map((line) => line.product_id) as [number, number];
  const other = await shop.call('inventory.startCount', { kind: 'cycle', product_ids: [honey] });

  for (const product_id of [honey, salt])
    await shop.call('inventory.adjust', { product_id, quantity: -3, reason: 'damage' });
  // Puts some milliseconds between the damage and the figures with an age of 0, so that the order
  // of the two is beyond doubt.
  await setTimeout(10);
  // Honey was counted a minute ago, before three broke, and salt once more since.
  await type(honeyLine, 9, 60_000);
  // This figure is replaced by the next line. The last entry decides, with its own time: salt is
  // compared with the 7 left after the damage, no longer with the 10 before it.
  await type(saltLine, 9, 60_000);
  await type(saltLine, 9, 0);
  const sheet = await shop.call('inventory.getCount', { id: count_id, part: { pageSize: 2 } });
  expect(sheet.items.map((line) => line.expected_then)).toEqual([10, 7]);
  // Another count of the same shelf corrects the honey first: what it found is not found twice.
  await shop.call('inventory.saveCountItems', {
    count_id: other.id,
    items: [{ id: other.items[0]!.id, counted_quantity: 6, age: 0 }],
  });
  await run(other.id);
  const buyer = buyerOf(shop);
  await buyer.receive(await buyer.order([{ product_id: salt, quantity: 5, unit_cost: 100 }]), [5]);
  // Two of salt are within the limit, and no more is counted differently.
  await run(count_id);
  // Honey: 9 a minute ago less the 3 that broke is 6, which the other count has booked already.
  // Salt: 9 found where 7 were expected gives 2 more, on top of the 12 in stock after the
  // delivery, which makes 14.
  expect([keeper.level(honey), keeper.level(salt)]).toEqual([6, 14]);
  // Both figures of a line are carried forward by what moved after it was counted. Honey goes from
  // 10 and 9 by -3 to 7 and 6, salt from 10 and 9 by +5 to 15 and 14. The applied difference is
  // separate: nothing for honey, because the other count was first, and 2 for salt.
  expect((await read(count_id)).items).toMatchObject([
    { expected_quantity: 7, counted_quantity: 6, difference: -1, applied_difference: 0 },
    { expected_quantity: 15, counted_quantity: 14, difference: -1, applied_difference: 2 },
  ]);
});

// The sheet expects 7, the stock at its start, and 6 are left now. With the movements since
// yesterday a screen can work back from 6 over -1 and -3 to the 10 that were there when the list
// was filled in.
test('a list on paper is compared with the stock of its time, though the count was started later', async () => {
  const product_id = keeper.addProduct('Eggs', 10);
  shop.db.exec(
    `UPDATE stock_movements SET created_at = strftime('%Y-%m-%dT%H:%M:%fZ', created_at, '-5 days')`,
  );
  await shop.call('inventory.adjust', { product_id, quantity: -3, reason: 'damage' });
  const { id } = await shop.call('inventory.startCount', { kind: 'full' });
  await shop.call('inventory.adjust', { product_id, quantity: -1, reason: 'damage' });
  // A day ago lies after the opening stock, which is dated five days back, and before both losses.
  // So exactly those two come back as moves, oldest first.
  const moves_since = new Date(Date.now() - 86_400_000).toISOString();
  const { items } = await shop.call('inventory.getCount', { id, part: { moves_since } });
  const moves = [-3, -1].map((quantity) => [expect.any(String), quantity]);
  expect(items).toMatchObject([{ moves, expected_quantity: 7, in_stock: 6 }]);
});

/** As the ledger has them, and the report of adjustments. */
async function lossesByDay() {
  // The amount is divided by 100 because the goods in the tests that use this cost 100 apiece, so
  // the result reads as pieces. Days on which gains and losses cancel out are dropped, which lets
  // a test expect an empty list.
  const losses = shop.db
    .prepare<{ entry_date: string; pieces: number }>(
      `SELECT e.entry_date, SUM(l.debit - l.credit) / 100 AS pieces FROM journal_entries e JOIN journal_lines l ON l.entry_id = e.id
       WHERE l.posted_as = '5100' GROUP BY e.entry_date HAVING pieces <> 0 ORDER BY e.entry_date`,
    )
    .all();
  for (const { entry_date, pieces } of losses) {
    const params = { from: entry_date, to: entry_date };
    const { totals } = await shop.call('reports.run', { key: 'stock_adjustments', params });
    // The report has the opposite sign: a loss of 2 pieces is a debit of 200 in the ledger and
    // -200 in the report. Each day with a loss is checked, so the two can't drift apart unnoticed.
    expect(totals).toMatchObject({ value: -100 * pieces });
  }
  return losses;
}

// The books say 10, 10, 10 and 9 at the time of the count, and 18, 8, 5 and 10 are found. The
// papers that explain this, a delivery of 8, a damage of 2, a return of 5 and a voided sale of 1,
// are entered only afterwards.
test('what had come or gone before a count leaves the losses and the value of the stock on its day as they were, however late it is entered', async () => {
  const till = tillOf(shop);
  await till.openShifts(['owner']);
  const { id, items } = await countOf(4, 10);
  const [delivered, broken, sentBack, rungUp] = items.map((line) => line.product_id) as [
    number,
    number,
    number,
    number,
  ];
  const sold = await till.sell(
    [till.line({ id: rungUp, name: 'Rung up', selling_price: 200 })],
    [till.pay('cash', 200)],
  );
  // Stock, sales and journal have to move together. If the journal kept today's date, the value of
  // the stock three days ago would lack what the movements already show.
  shop.db.exec(`UPDATE stock_movements SET created_at = DATETIME(created_at, '-30 days');
    UPDATE sales SET created_at = DATETIME(created_at, '-30 days');
    UPDATE journal_entries SET entry_date = DATE(entry_date, '-30 days')`);
  const age = 3 * 86_400_000;
  // The position in the list decides which product gets which figure. That works because the lines
  // come in the order in which countOf has made the products.
  const typed = items.map((line, at) => ({ id: line.id, counted_quantity: [18, 8, 5, 10][at]!, age }));
  await shop.call('inventory.saveCountItems', { count_id: id, items: typed });
  await run(id);
  const valueThen = () =>
    till.value(
      `SELECT SUM(debit - credit) FROM journal_lines l JOIN journal_entries e ON e.id = l.entry_id
       WHERE posted_as = '1200' AND entry_date <= ?`,
      addDays(today(), -3),
    );
  // On the day of the count the stock is worth what was found, 41 pieces at 100. The same amount
  // is expected again once all the papers are in.
  expect(valueThen()).toBe(100 * (18 + 8 + 5 + 10));
  const buyer = buyerOf(shop);
  const order = await buyer.order([{ product_id: delivered, quantity: 8, unit_cost: 100 }]);
  // The day of receipt lies one day before the count, and before_count says that the goods were on
  // the shelf then. The 8 are thus the surplus of the count and raise the level no further.
  await buyer.receive(order, [8], { received_on: addDays(today(), -4), before_count: true });
  const damage = { product_id: broken, quantity: 2, reason: 'damage' } as const;
  await shop.call('inventory.adjust', { ...damage, before_count: true });
  const { supplier_id } = order;
  const back = { supplier_id, reason: 'Crushed', items: [{ product_id: sentBack, quantity: 5 }] };
  await shop.call('purchasing.returnToSupplier', { ...back, before_count: true });
  const wrong = { id: sold.sale.id, reason: 'Rung up by mistake', authorized_by: till.personId('owner') };
  await shop.call('sales.void', { ...wrong, before_count: true });
  expect([delivered, broken, sentBack, rungUp].map((product) => keeper.level(product))).toEqual([
    18, 8, 5, 10,
  ]);
  // While the papers were missing, the count had booked surpluses and shortages for all four.
  // Afterwards only the 2 broken pieces are a loss, and they stay on the day of the count, not on
  // the day of entry.
  expect(await lossesByDay()).toEqual([{ entry_date: addDays(today(), -3), pieces: 2 }]);
  expect(valueThen()).toBe(100 * (18 + 8 + 5 + 10));
  // Their supplier's statement agrees with the balance sheet of that day, and with that of today.
  const owed = (to: string) =>
    runReport(shop.ctx(), 'contact_statement', { to, supplierId: supplier_id }).meta;
  // 8 delivered and 5 sent back at 100 each leave 300 owed, already as of the day of the count.
  expect(owed(addDays(today(), -3))).toMatchObject({ closing: 800 - 500 });
  expect(owed(today())).toMatchObject({ closing: buyer.balance(order) });
});

// The first line says when it was counted, so its 2 missing pieces are booked three days back. The
// second keeps its figure of 9 without a time, and its missing piece goes to the day of the run.
test('what a count finds missing is booked on the day when the shelf was counted, where that is known', async () => {
  const { id, items } = await countOf(2, 9);
  shop.db.exec(
    `UPDATE stock_movements SET created_at = strftime('%Y-%m-%dT%H:%M:%fZ', created_at, '-5 days')`,
  );
  const line = { id: items[0]!.id, counted_quantity: 8, age: 3 * 86_400_000 };
  await shop.call('inventory.saveCountItems', { count_id: id, items: [line] });
  await run(id);
  expect(await lossesByDay()).toEqual([
    { entry_date: addDays(today(), -3), pieces: 2 },
    { entry_date: today(), pieces: 1 },
  ]);
});

test('a figure that was mistyped from a list is put right by a count with the time of that list', async () => {
  // The moment when the list on paper was filled in. Both counts of this test refer to it, though
  // they are typed one after the other.
  const filledIn = Date.now() - 86_400_000;
  // The age is worked out so that the time of counting comes out as filledIn plus sentFor. The
  // clock has to stand meanwhile: a millisecond passing between working out the age and using it
  // would move that time.
  const type = ({ id, items }: StockCount, counted_quantity: number, sentFor: number) =>
    whileClockStands(() => {
      const lines = items.map((line) => ({
        id: line.id,
        counted_quantity,
        age: Date.now() - filledIn - sentFor,
      }));
      return shop.call('inventory.saveCountItems', { count_id: id, items: lines });
    });
  const { items, id } = await countOf(1, 10);
  shop.db.exec(
    `UPDATE stock_movements SET created_at = strftime('%Y-%m-%dT%H:%M:%fZ', created_at, '-5 days')`,
  );
  // The mistyped 1 gets a time half a second after that of the list. The correction below
  // therefore bears the earlier time of the two and must win all the same.
  await type(await read(id), 1, 500);
  await run(id);
  const again = await shop.call('inventory.startCount', {
    kind: 'cycle',
    product_ids: [items[0]!.product_id],
  });
  await type(again, 10, 0);
  await run(again.id);
  expect(keeper.level(items[0]!.product_id)).toBe(10);
  // The wrong count had booked 9 pieces as lost. The second one takes them back on the same day,
  // so that day nets out to nothing and is not listed.
  expect(await lossesByDay()).toEqual([]);
});

// The export knew of 19 pieces, one having been sold from 20. Setting the stock to 17 books -2 as
// of the export, and the look at the shelf afterwards found 16. That later look has the last word.
test('a count that looked later than an export holds, though the stock of that was corrected before it was applied', async () => {
  const till = tillOf(shop);
  const tea = await till.product({ opening_stock: 20 });
  await till.openShifts(['owner']);
  await till.sell([till.line(tea, 1)], [till.pay('cash', 1000)]);
  // One millisecond on, so that the sale lies before the export and not at the same instant.
  const exportedAt = new Date(Date.now() + 1).toISOString();
  const { id, items } = await shop.call('inventory.startCount', { kind: 'cycle', product_ids: [tea.id] });
  await setTimeout(10);
  const lookedAt = Date.now();
  await setTimeout(10);
  const goods = { product_id: tea.id, warehouse_id: shop.warehouseId, reason: 'count' } as const;
  // Entered after the look at the shelf but dated before it. The two pauses around lookedAt keep
  // these moments apart, since the whole test rests on their order.
  adjustStock(shop.ctx(), { ...goods, quantity: 17, set_to: true }, exportedAt);
  const [line] = (await shop.call('inventory.getCount', { id, part: {} })).items;
  // The sheet compares the figure with the corrected stock.
  expect(line!.moves).toContainEqual([exportedAt, -2]);
  const counted = { id: items[0]!.id, counted_quantity: 16, age: Date.now() - lookedAt };
  await shop.call('inventory.saveCountItems', { count_id: id, items: [counted] });
  await shop.call('inventory.runCount', { id });
  await shop.app.countRunner.idle();
  expect(till.stock(tea)).toBe(16);
});

// 100 was typed where about 10 lay, so the run books 90 too many for each product. Setting the
// stock today has to undo that on the day of the count, or that day would keep a gain of 180
// pieces.
test('what was mistyped in a count is no gain of its day, though somebody corrects the stock only later', async () => {
  const { id, items } = await countOf(2, 10);
  shop.db.exec(
    `UPDATE stock_movements SET created_at = strftime('%Y-%m-%dT%H:%M:%fZ', created_at, '-5 days')`,
  );
  const typed = items.map((line) => ({ id: line.id, counted_quantity: 100, age: 3 * 86_400_000 }));
  await shop.call('inventory.saveCountItems', { count_id: id, items: typed });
  await run(id);
  // With 'ask' a doubtful case would be refused, but both calls go through: figures so close to
  // the stock before the count need no question.
  for (const [index, quantity] of [10, 9].entries())
    await shop.call('inventory.adjust', {
      ...{ product_id: items[index]!.product_id, quantity, set_to: true },
      ...{ reason: 'adjustment', before_count: 'ask' },
    });
  // The first product is back at its 10 and leaves no trace. The second ends at 9, and its one
  // missing piece belongs to the day of the count.
  expect(await lossesByDay()).toEqual([{ entry_date: addDays(today(), -3), pieces: 1 }]);
});

// Each of the eleven products starts at 10 and is counted once, but the count is applied last. In
// between, each goes its own way, so that one run shows which corrections replace the finding of
// the count and which come on top of it.
test('a count that is applied late brings nothing back that somebody has missed since', async () => {
  const { id: count_id, items } = await countOf(11, 10);
  const goods = items.map(({ product_id }) => product_id);
  const type = (count: StockCount, counted: readonly number[]) => {
    const typed = count.items.map(({ id }, at) => ({ id, counted_quantity: counted[at]!, age: 0 }));
    return shop.call('inventory.saveCountItems', { count_id: count.id, items: typed });
  };
  // A pause follows so that everything entered next is later than these figures, which have an age
  // of 0.
  await type(await read(count_id), [10, 10, 12, 10, 8, 8, 12, 9, 12, 12, 6]);
  await setTimeout(5);
  const later = await shop.call('inventory.startCount', { kind: 'cycle', product_ids: [goods[0]!] });
  await type(later, [9]);
  await run(later.id);
  // Without set_to the quantity is a change; with it, the new level. The default reason is an
  // adjustment, which by itself says nothing of when the goods went.
  const correct = (
    at: number,
    quantity: number,
    set_to = false,
    reason: 'adjustment' | 'damage' = 'adjustment',
    before_count = false,
  ) => shop.call('inventory.adjust', { product_id: goods[at]!, quantity, set_to, reason, before_count });
  // Somebody counts the shelf again, and sets the stock by hand.
  await correct(1, 9, true);
  await correct(2, 9, true);
  await correct(3, -1);
  // Two are missing, as the count has found: they are not missing twice.
  await correct(4, -2, false, 'adjustment', true);
  // What goes or comes for another reason does so beside what it has found.
  await correct(5, -1);
  await correct(6, -3);
  await correct(7, 3);
  // One of the ten on the screen broke.
  await correct(8, 9, true, 'damage');
  // Somebody counts the shelf again, and finds what the books say.
  await correct(9, 10, true);
  // Three were set aside before the shelf was counted, and one is missing.
  await correct(10, -3, false, 'damage', true);
  await run(count_id);
  // Goods 0 to 3 keep the later word, 9. Good 4 was counted as 8 and the -2 is the same loss, so
  // 8. Then 8-1=7, 12-3=9 and 9+3=12. The broken one takes 12 to 11, not to 9. Good 9 was looked
  // at again and stays at 10. The last was counted as 6, of which 3 are explained and 1 is simply
  // missing.
  expect(goods.map((id) => keeper.level(id))).toEqual([9, 9, 9, 9, 8, 7, 9, 12, 11, 10, 6]);
});

// The delivery is of 8 pieces each and before_count is true for all, yet it counts as found only
// as far as the count had a surplus that fits. The result must not depend on whether the count or
// the delivery is booked first.
test.each(['before', 'after'])(
  'a delivery that had arrived before a count is in stock once, though it is booked later, %s that is applied',
  async (when) => {
    const { id: count_id, items } = await countOf(5, 10);
    const goods = items.map((line) => line.product_id);
    // Yesterday: the boxes of one product were still closed, and of another a piece is missing.
    const typed = items.map(({ id }, at) => ({
      id,
      counted_quantity: [18, 10, 17, 18, 11][at]!,
      age: 86_400_000,
    }));
    shop.db.exec(
      `UPDATE stock_movements SET created_at = strftime('%Y-%m-%dT%H:%M:%fZ', created_at, '-5 days')`,
    );
    await shop.call('inventory.saveCountItems', { count_id, items: typed });
    // The five-day shift above must precede this run: it moves all movements there are, and would
    // otherwise take the count's own with it.
    if (when === 'after') await run(count_id);
    const buyer = buyerOf(shop);
    const receive = async (products: number[], daysAgo: number) => {
      const lines = products.map((product_id) => ({ product_id, quantity: 8, unit_cost: 100 }));
      const day = { received_on: addDays(today(), -daysAgo), before_count: true };
      await buyer.receive(
        await buyer.order(lines),
        lines.map(({ quantity }) => quantity),
        day,
      );
    };
    await receive(goods.slice(0, 3), 2);
    // On the day of the count, some had come before it, and others came after it.
    await receive(goods.slice(3), 1);
    if (when === 'before') await run(count_id);
    // Against 10 in the books: 18 holds the delivery. 10 has no surplus, so the boxes were closed
    // and 8 are added. 17 holds the delivery less one piece. On the day of the count, 18 holds it
    // as well, while a surplus of 1 is too small for it, and 11 becomes 19.
    expect(goods.map((id) => keeper.level(id))).toEqual([18, 18, 17, 18, 19]);
    // The stock at cost must equal the balance of the lines posted as 1200. A delivery taken into
    // the quantity but not into the value, or the other way round, would show up here.
    const { value } = shop.db
      .prepare<{ value: number }>(
        `SELECT ${INVENTORY_AT_COST} - (SELECT TOTAL(debit - credit) FROM journal_lines WHERE posted_as = '1200') AS value`,
      )
      .get()!;
    expect(value).toBe(0);
  },
);

// Before the papers, the books say 10, 13 and 10 in the main warehouse and 20 in the store. The
// counts find 18 each, and 12 in the store: a delivery of 8 for the first two and a transfer of 8
// for the third were never entered.
test.each(['before', 'after'])(
  'what a count has shown to be forgotten is in stock once, though it is entered today, %s that is applied',
  async (when) => {
    const store = keeper.addWarehouse('Store');
    const count = await countOf(3, 18);
    const countStore = await shop.call('inventory.startCount', {
      kind: 'cycle',
      product_ids: [count.items[2]!.product_id],
      warehouse_id: store,
    });
    const [delivered, found, carried] = count.items.map((line) => line.product_id) as [
      number,
      number,
      number,
    ];
    keeper.move(found, 3);
    keeper.move(carried, 20, undefined, store);
    shop.db.exec(
      `UPDATE stock_movements SET created_at = strftime('%Y-%m-%dT%H:%M:%fZ', created_at, '-5 days')`,
    );
    const runBoth = async () => {
      for (const { id } of [count, countStore]) await run(id);
    };
    // Each count gets one figure for all its lines, and both are typed before either is run. The
    // store's sheet has a single line, for the goods that were carried over.
    for (const [{ id: count_id, items }, counted_quantity] of [
      [count, 18],
      [countStore, 12],
    ] as const) {
      const typed = items.map(({ id }) => ({ id, counted_quantity, age: 0 }));
      await shop.call('inventory.saveCountItems', { count_id, items: typed });
    }
    await setTimeout(5);
    // Both counts are applied at the same point, before the papers or after them. The transfer has
    // two ends, so its goods are a shortage in one place and a surplus in the other.
    if (when === 'after') await runBoth();
    const buyer = buyerOf(shop);
    const lines = [delivered, found].map((product_id) => ({ product_id, quantity: 8, unit_cost: 100 }));
    const order = await buyer.order(lines, { warehouse_id: shop.warehouseId });
    await buyer.receive(order, [8, 8], { before_count: true });
    const items = [{ product_id: carried, quantity: 8 }];
    const places = { from_warehouse_id: store, to_warehouse_id: shop.warehouseId };
    const { id } = await shop.call('inventory.saveTransfer', { ...places, items });
    await shop.call('inventory.dispatchTransfer', { id, before_count: true });
    await shop.call('inventory.receiveTransfer', { id, before_count: true });
    if (when === 'before') await runBoth();
    // Of the second product, only five were too many: three of the others are missing.
    expect([delivered, found, carried].map((id) => keeper.level(id))).toEqual([18, 18, 18]);
    // 20 less the 8 that were carried away. If the count's shortage and the dispatch were both
    // booked, only 4 would be left.
    expect(keeper.level(carried, store)).toBe(12);
  },
);

// All three stood at 10 when the list was filled in an hour ago. The papers were typed since, so
// by their time they seem to come after the count, although some had happened before it. Only the
// person at the screen can tell, and is asked document by document.
test('what was entered between a count on paper and its typing is asked about, one document after the other', async () => {
  const product_ids = ['Brush', 'Nails', 'Paint'].map((name) => keeper.addProduct(name, 10));
  const [brush, nails, paint] = product_ids as [number, number, number];
  shop.db.exec(`UPDATE stock_movements SET created_at = DATETIME(created_at, '-3 days')`);
  const buyer = buyerOf(shop);
  const receive = async (goods: [number, number][]) => {
    const lines = goods.map(([product_id, quantity]) => ({ product_id, quantity, unit_cost: 100 }));
    await buyer.receive(
      await buyer.order(lines),
      lines.map(({ quantity }) => quantity),
    );
  };
  // Five brushes were lost.
  const counted = [13, 8, 18];
  await receive([
    [paint, 8],
    [brush, 8],
  ]);
  await shop.call('inventory.adjust', { product_id: nails, quantity: 2, reason: 'damage' });
  // Only these came after the count.
  await receive([
    [paint, 5],
    [nails, 5],
  ]);
  const { id, items } = await shop.call('inventory.startCount', { kind: 'cycle', product_ids });
  // The figures go by position: the sheet sorts by name, and Brush, Nails and Paint are in that
  // order already.
  const typed = items.map((line, at) => ({ id: line.id, counted_quantity: counted[at]!, age: 3_600_000 }));
  await shop.call('inventory.saveCountItems', { count_id: id, items: typed });

  const apply = (before_count: BeforeCount['before_count']) =>
    shop.call('inventory.runCount', { id, before_count });
  const asked = (details: object) => ({ code: 'before_count', details });
  // Documents are named by their numbers, and the same text serves as the key of the answer. A
  // fresh shop starts numbering at 1, so the first delivery and the first adjustment are known in
  // advance.
  const delivery = 'GRN-000001 (PO-000001)';
  // Applying is refused as a whole until all questions are answered. The caller repeats the
  // request with the answers gathered so far, and the next open question comes back.
  await expect(apply('ask')).rejects.toMatchObject(asked({ document: delivery }));
  await expect(apply({ [delivery]: true })).rejects.toMatchObject(
    asked({ document: 'ADJ-000001', name: 'Nails', found: -2 }),
  );
  // No question comes about the second delivery: with the first one and the damage explained,
  // paint is exactly 10+8 and nails are 10-2, so nothing is left that it could explain.
  await apply({ [delivery]: true, 'ADJ-000001': true });
  await shop.app.countRunner.idle();
  // Brushes: 13 were found and nothing came after. Nails: 8 found and 5 since. Paint: 18 found and
  // 5 since.
  expect([brush, nails, paint].map((product) => keeper.level(product))).toEqual([13, 13, 23]);
});

// One delivery brought 12 of each, and the count found 22 brushes but 10 of glue. For the glue
// both readings are possible: the boxes were not counted, so 10+12=22, or they were and 12 others
// are gone, so it stays at 10.
test.each([
  ['were still in their boxes', false, 22],
  ['had made up for losses', true, 10],
])(
  'a delivery of which a count has found only some goods is asked about again, as the others %s',
  async (_, were_there, glue) => {
    const goods = ['Brush', 'Glue'].map((name) => keeper.addProduct(name, 10));
    shop.db.exec(`UPDATE stock_movements SET created_at = DATETIME(created_at, '-3 days')`);
    const buyer = buyerOf(shop);
    const lines = goods.map((product_id) => ({ product_id, quantity: 12, unit_cost: 100 }));
    await buyer.receive(await buyer.order(lines), [12, 12]);
    const { id, items } = await shop.call('inventory.startCount', { kind: 'full' });
    const counted = [22, 10];
    const typed = items.map((line, at) => ({
      ...{ id: line.id, counted_quantity: counted[at]! },
      age: 3_600_000,
    }));
    await shop.call('inventory.saveCountItems', { count_id: id, items: typed });
    const said: Record<string, boolean> = {};
    for (const [name, answer] of [
      ['Brush', true],
      ['Glue', were_there],
    ] as const) {
      // The refusal is turned into a value because it carries the key under which the answer has
      // to be given. The answers are copied for each call, so that a request doesn't change when
      // another answer is added.
      const refusal = await shop
        .call('inventory.runCount', { id, before_count: { ...said } })
        .catch((failure) => failure);
      expect(refusal).toMatchObject({ code: 'before_count', details: { name } });
      // The key is taken from the refusal instead of being built here. A yes for the brushes must
      // not settle the glue, though both came with the same delivery.
      said[refusal.details.asked] = answer;
    }
    await shop.call('inventory.runCount', { id, before_count: said });
    await shop.app.countRunner.idle();
    expect(goods.map((product_id) => keeper.level(product_id))).toEqual([22, glue]);
  },
);

// Two deliveries of 12 came four days and one day ago, and the count was made in between. The
// books said 32 then; 31, 19 and 24 or 19 were found. Even 13 missing pieces are taken as losses,
// since the receipt is dated before the count.
test.each([
  ['1 year', 24],
  ['30 days', 19],
])(
  'a delivery with an earlier date was there at a count that is typed later, whatever was lost in %s',
  async (ago, soap) => {
    const goods = ['Oil', 'Rice', 'Soap'].map((name) => keeper.addProduct(name, 20));
    shop.db.prepare('UPDATE stock_movements SET created_at = DATETIME(created_at, ?)').run(`-${ago}`);
    const buyer = buyerOf(shop);
    const receive = async (daysAgo: number) => {
      const lines = goods.map((product_id) => ({ product_id, quantity: 12, unit_cost: 100 }));
      const received_on = addDays(today(), -daysAgo);
      await buyer.receive(await buyer.order(lines), [12, 12, 12], { received_on, before_count: 'ask' });
    };
    // No count exists at this point, so 'ask' has nothing to ask about. The dates given here are
    // what later spares the question.
    await receive(4);
    await receive(1);
    const { id, items } = await shop.call('inventory.startCount', { kind: 'full' });
    const counted = [31, 19, soap];
    const typed = items.map((line, at) => ({
      ...{ id: line.id, counted_quantity: counted[at]! },
      age: 2 * 86_400_000,
    }));
    await shop.call('inventory.saveCountItems', { count_id: id, items: typed });
    // The run goes through with 'ask' and without a refusal: the first delivery is dated before
    // the count and the second after it. A day's distance on either side leaves no doubt.
    await shop.call('inventory.runCount', { id, before_count: 'ask' });
    await shop.app.countRunner.idle();
    // Only the second delivery came after the count.
    expect(goods.map((product_id) => keeper.level(product_id))).toEqual(counted.map((there) => there + 12));
  },
);

// The bulb is found missing by a count first and written off afterwards, so the books could lose
// it twice. The second half has it the other way round: the write-off comes first, and a count
// that was made earlier but typed later already lacks it.
test('what broke after one count and before the next is missing once, though it is written off only then', async () => {
  const product_id = keeper.addProduct('Bulb', 10);
  shop.db.exec(`UPDATE stock_movements SET created_at = DATETIME(created_at, '-30 days')`);
  const count = (quantity: number) =>
    shop.call('inventory.adjust', { product_id, quantity, set_to: true, reason: 'adjustment' });
  // For damage the quantity is the number of broken pieces and takes them off the stock without a
  // minus sign.
  const writeOff = (before_count: boolean | 'ask') =>
    shop.call('inventory.adjust', { product_id, quantity: 1, reason: 'damage', before_count });
  const asked = (details: object) => ({ code: 'before_count', details });

  await count(9);
  await count(8);
  // Both counts lacked one bulb. The question refers to the later one, and its time is compared
  // with the second counted movement.
  const [, last] = shop.db
    .prepare<{ created_at: string }>('SELECT created_at FROM stock_movements WHERE counted ORDER BY id')
    .all();
  await expect(writeOff('ask')).rejects.toMatchObject(asked({ at: last!.created_at, found: -1 }));
  // Saying yes ties the broken bulb to the one the last count missed, so the level stays at 8
  // instead of dropping to 7.
  await writeOff(true);
  expect(keeper.level(product_id)).toBe(8);

  // The next one is still on paper, so nobody can be asked about that before it is typed.
  await setTimeout(5);
  const countedAt = Date.now();
  await setTimeout(5);
  await writeOff(false);
  const { id, items } = await shop.call('inventory.startCount', { kind: 'full' });
  // The clock stands so that the time of counting comes out as exactly countedAt, which lies 5 ms
  // before the write-off. The order of these two moments decides whether there is anything to ask.
  await whileClockStands(() => {
    const typed = [{ id: items[0]!.id, counted_quantity: 7, age: Date.now() - countedAt }];
    return shop.call('inventory.saveCountItems', { count_id: id, items: typed });
  });
  // Setting the stock twice and the first write-off took the numbers 1 to 3, so the second
  // write-off is ADJ-000004.
  await expect(shop.call('inventory.runCount', { id, before_count: 'ask' })).rejects.toMatchObject(
    asked({ document: 'ADJ-000004', found: -1 }),
  );
  await shop.call('inventory.runCount', { id, before_count: true });
  await shop.app.countRunner.idle();
  // 7 were found with the broken bulb gone already. Without the answer it would be taken off once
  // more, giving 6.
  expect(keeper.level(product_id)).toBe(7);
});

// Bread was counted on one day and milk on the next, and both showed 8 more than the books. One
// delivery can have come between the two days, so there is a question for each day and not one for
// the whole delivery.
test('whoever enters a delivery says for each day of counting whether its goods were there', async () => {
  const [bread, milk] = ['Bread', 'Milk'].map((name) => keeper.addProduct(name, 10)) as [number, number];
  const find = (product_id: number) =>
    shop.call('inventory.adjust', { product_id, quantity: 18, set_to: true, reason: 'adjustment' });
  // Only Date is replaced, so real timers go on working. Twenty days ahead puts a clear distance
  // between the opening stock, booked under the real clock, and the first count.
  mock.timers.enable({ apis: ['Date'], now: Date.now() + 20 * 86_400_000 });
  try {
    await find(bread);
    const before = today();
    mock.timers.tick(86_400_000);
    await find(milk);
    const buyer = buyerOf(shop);
    const order = await buyer.order(
      [bread, milk].map((product_id) => ({ product_id, quantity: 8, unit_cost: 100 })),
    );
    const receive = (said: Record<string, boolean>) => buyer.receive(order, [8, 8], { before_count: said });
    // Answers about a count are filed under the word count and its day. With the first day
    // answered, the refusal moves on to milk.
    const cameSince = { [`count ${before}`]: false };
    await expect(receive(cameSince)).rejects.toMatchObject({ details: { name: 'Milk' } });
    await receive({ ...cameSince, [`count ${today()}`]: true });
    // Bread was found before the delivery came and gets 18+8. The milk found was the delivery, so
    // it stays at 18.
    expect([keeper.level(bread), keeper.level(milk)]).toEqual([26, 18]);
  } finally {
    // Must happen even when an assertion fails, or the following tests would run with a stopped
    // clock.
    mock.timers.reset();
  }
});

// 10 in the books and 3 found: the 7 that are missing had left for the store, and nobody had
// entered the transfer.
test('whoever enters goods that had left before a count says so, also where it has found too little to send', async () => {
  const product_id = keeper.addProduct('Honey', 10);
  await shop.call('inventory.adjust', { product_id, quantity: 3, set_to: true, reason: 'adjustment' });
  const places = { from_warehouse_id: shop.warehouseId, to_warehouse_id: keeper.addWarehouse('Store') };
  // Each call saves a new transfer. A refused dispatch thus leaves its transfer behind as not
  // dispatched, and nothing of it counts for the next attempt.
  const send = async (quantity: number, before_count: boolean | 'ask') => {
    const { id } = await shop.call('inventory.saveTransfer', {
      ...places,
      items: [{ product_id, quantity }],
    });
    await shop.call('inventory.dispatchTransfer', { id, before_count });
  };
  await expect(send(7, 'ask')).rejects.toMatchObject({ code: 'before_count', details: { found: -7 } });
  // About as many as somebody has found missing, but these go only now.
  await expect(send(7, false)).rejects.toMatchObject({ code: 'insufficient_stock' });
  // Seven can be sent from a stock of three because they are the ones the count has missed. The
  // level doesn't move; the shortage of the count becomes this transfer.
  await send(7, true);
  expect(keeper.level(product_id)).toBe(3);
  // The missing seven are explained by now, so two more leave without a question and 3 becomes 1.
  await send(2, 'ask');
  expect(keeper.level(product_id)).toBe(1);
});

// Here no count is involved: somebody took 8 off in the store and added 8 in the shop by hand. The
// transfer entered later may be those same goods or 8 others, and the starting stock of the store,
// 8 or 16, allows for either.
test.each([
  ['the same', true, 8],
  ['others', false, 16],
])(
  'goods that somebody had moved by hand before their transfer was entered move once where they are %s',
  async (_, same, stored) => {
    const store = keeper.addWarehouse('Store');
    const product_id = keeper.addProduct('Honey', 10);
    keeper.move(product_id, stored, undefined, store, 'opening_stock');
    shop.db.exec(`UPDATE stock_movements SET created_at = DATETIME(created_at, '-10 days')`);
    const moveByHand = (warehouse_id: number, quantity: number) =>
      shop.call('inventory.adjust', { product_id, warehouse_id, quantity, reason: 'adjustment' });
    const { id } = await shop.call('inventory.saveTransfer', {
      from_warehouse_id: store,
      to_warehouse_id: shop.warehouseId,
      items: [{ product_id, quantity: 8 }],
    });
    // Each end is handled by itself: a correction by hand, then the question, then the answer. The
    // sign of what was found follows the direction, -8 where goods leave and 8 where they arrive.
    for (const [channel, place, found] of [
      ['inventory.dispatchTransfer', store, -8],
      ['inventory.receiveTransfer', shop.warehouseId, 8],
    ] as const) {
      await moveByHand(place, found);
      const asked = shop.call(channel, { id, before_count: 'ask' });
      await expect(asked).rejects.toMatchObject({ details: { found, by_hand: true } });
      await shop.call(channel, { id, before_count: same });
    }
    // With the same goods 8-8=0 and 10+8=18. With others both count, 16-8-8=0 and 10+8+8=26.
    expect([store, shop.warehouseId].map((place) => keeper.level(product_id, place))).toEqual([
      0,
      same ? 18 : 26,
    ]);
    // Goods that change places are no loss. The corrections by hand at the two ends must leave
    // nothing in the losses either.
    expect(await lossesByDay()).toEqual([]);
  },
);

// The 8 were dispatched but not received when the branch counted them, so its first count already
// holds them. Receiving them two days later must not make 16 of them.
test('goods that were on their way when a new branch was first counted are in stock once, though received days later', async () => {
  const branch = keeper.addWarehouse('Branch');
  const product_id = keeper.addProduct('Honey', 20);
  const { id } = await shop.call('inventory.saveTransfer', {
    from_warehouse_id: shop.warehouseId,
    to_warehouse_id: branch,
    items: [{ product_id, quantity: 8 }],
  });
  await shop.call('inventory.dispatchTransfer', { id });
  // A second ahead puts the count clearly after the dispatch, which ran under the real clock.
  mock.timers.enable({ apis: ['Date'], now: Date.now() + 1000 });
  try {
    const counted = {
      product_id,
      warehouse_id: branch,
      quantity: 8,
      set_to: true,
      reason: 'adjustment',
    } as const;
    await shop.call('inventory.adjust', counted);
    mock.timers.tick(2 * 86_400_000);
    const receive = (before_count: boolean | 'ask') =>
      shop.call('inventory.receiveTransfer', { id, before_count });
    await expect(receive('ask')).rejects.toMatchObject({ code: 'before_count', details: { found: 8 } });
    await receive(true);
    expect(keeper.level(product_id, branch)).toBe(8);
  } finally {
    mock.timers.reset();
  }
});

// A correction by hand is one movement, a delivery or a return in batches is several. The 12 by
// hand have to be matched against three batches of 4 as a sum; matched one by one, part of the
// goods would be in stock twice.
test('goods that somebody had moved by hand move once, though their delivery and their return are booked in several batches', async () => {
  const product_id = keeper.addProduct('Milk', 0, { track_batches: 1 });
  const buyer = buyerOf(shop);
  const receive = async (batches: string[]) => {
    const order = await buyer.order(batches.map(() => ({ product_id, quantity: 4, unit_cost: 100 })));
    const lines = batches.map((batch_no) => ({ quantity: 4, batch_no }));
    await buyer.receive(order, lines, { before_count: true });
    return order;
  };
  const moveByHand = (quantity: number) =>
    shop.call('inventory.adjust', { product_id, quantity, reason: 'adjustment' });
  // Nothing was added by hand yet, so these six batches enter in full although before_count is
  // true: 6 times 4 gives 24.
  const { supplier_id } = await receive(['A', 'B', 'C', 'D', 'E', 'F']);
  await moveByHand(12);
  // 24+12 by hand is 36, and three more batches of 4 are those 12, so it stays at 36. The return
  // below mirrors this: 12 are taken off by hand, and the paper for them changes nothing more.
  await receive(['G', 'H', 'I']);
  expect(keeper.level(product_id)).toBe(36);
  await moveByHand(-12);
  const back = { supplier_id, reason: 'Crushed', items: [{ product_id, quantity: 12 }] };
  await shop.call('purchasing.returnToSupplier', { ...back, before_count: true });
  expect(keeper.level(product_id)).toBe(24);
});

// The same 20 were added on three days, so a paper for 20 could belong to any of them. Each paper
// must use up one addition; if all three matched the same one, two would come in again and 70
// would become 110.
test('goods that somebody added by hand on several days are in stock once, in whichever order their papers are entered', async () => {
  const product_id = keeper.addProduct('Milk', 10);
  const buyer = buyerOf(shop);
  mock.timers.enable({ apis: ['Date'], now: Date.now() + 20 * 86_400_000 });
  try {
    for (let day = 0; day < 3; day++) {
      await shop.call('inventory.adjust', { product_id, quantity: 20, reason: 'adjustment' });
      mock.timers.tick(86_400_000);
    }
    for (let paper = 0; paper < 3; paper++) {
      const order = await buyer.order([{ product_id, quantity: 20, unit_cost: 100 }]);
      const asked = buyer.receive(order, [20], { before_count: 'ask' });
      // All three days are still offered at the second and third paper, too. The answer is a plain
      // yes and names no day.
      await expect(asked).rejects.toMatchObject({ details: { found: 20, times: { length: 3 } } });
      await buyer.receive(order, [20], { before_count: true });
    }
    expect(keeper.level(product_id)).toBe(70);
  } finally {
    mock.timers.reset();
  }
});

// The same 8 pieces show up three times: counted as 18 where the books had 10, added by hand, and
// entered as a delivery. The count is the earliest by its time and the last to be applied.
test('goods that were counted, then added by hand and then booked are in stock once, though the count is applied last', async () => {
  const product_id = keeper.addProduct('Honey', 10);
  await setTimeout(5);
  const countedAt = Date.now();
  await setTimeout(5);
  await shop.call('inventory.adjust', { product_id, quantity: 8, reason: 'adjustment', before_count: 'ask' });
  const { id, items } = await shop.call('inventory.startCount', { kind: 'full' });
  await whileClockStands(() => {
    // The time given is before the addition by hand. Without matching, the run would see 8 more
    // than the 10 of that time and then add the 8 that came later, giving 26.
    const typed = [{ id: items[0]!.id, counted_quantity: 18, age: Date.now() - countedAt }];
    return shop.call('inventory.saveCountItems', { count_id: id, items: typed });
  });
  const buyer = buyerOf(shop);
  const order = await buyer.order([{ product_id, quantity: 8, unit_cost: 100 }]);
  await buyer.receive(order, [8], { before_count: true });
  await shop.call('inventory.runCount', { id, before_count: true });
  await shop.app.countRunner.idle();
  expect(keeper.level(product_id)).toBe(18);
});

// The first look found 10, then 8 pieces came, and the second look found 18. Neither count is
// applied when the goods are still unknown to the books.
test('goods that came between two counts and are added by hand are in stock, though the first count was applied after the second', async () => {
  const product_id = keeper.addProduct('Honey', 10);
  // Pauses before and after keep the two looks apart from each other and from the adjustment that
  // follows. Only the id is returned, because the run is left to the test.
  const look = async (counted_quantity: number) => {
    await setTimeout(5);
    const { id, items } = await shop.call('inventory.startCount', {
      kind: 'cycle',
      product_ids: [product_id],
    });
    const typed = { id: items[0]!.id, counted_quantity, age: 0 };
    await shop.call('inventory.saveCountItems', { count_id: id, items: [typed] });
    await setTimeout(5);
    return id;
  };
  const [first, second] = [await look(10), await look(18)];
  await run(first);
  const added = { product_id, quantity: 8, reason: 'adjustment' } as const;
  // before_count is true here, but it refers to the second look. The first one, though applied
  // more recently, found 10 and says nothing of these goods, so they must be added.
  await shop.call('inventory.adjust', { ...added, before_count: true });
  expect(keeper.level(product_id)).toBe(18);
  await run(second);
  // The second count found the 18 that are in stock by now, and applying it changes nothing.
  expect(keeper.level(product_id)).toBe(18);
});

// Questions cost the time of whoever enters papers. They are due where the amount on paper fits an
// addition by hand, and they cease once the answer has been no a few times.
test('whoever adds some goods by hand and gets others on paper is asked about each a few times, and never at a return', async () => {
  const [milk, eggs] = ['Milk', 'Eggs'].map((name) => keeper.addProduct(name, 40)) as [number, number];
  const buyer = buyerOf(shop);
  const till = tillOf(shop);
  const add = (product_id: number, quantity: number) =>
    shop.call('inventory.adjust', { product_id, quantity, reason: 'adjustment' });
  const receive = async (parts: [number, number][], before_count: BeforeCount['before_count'] = 'ask') => {
    const lines = parts.map(([product_id, quantity]) => ({ product_id, quantity, unit_cost: 100 }));
    return buyer.receive(
      await buyer.order(lines),
      parts.map(([, quantity]) => quantity),
      { before_count },
    );
  };
  await till.openShifts(['owner']);
  const sold = await till.sell(
    [till.line({ id: milk, name: 'Milk', selling_price: 200 })],
    [till.pay('cash', 200)],
  );
  mock.timers.enable({ apis: ['Date'], now: Date.now() + 20 * 86_400_000 });
  try {
    await add(milk, 1);
    // One piece was added by hand and one comes back from a customer, a perfect match in number.
    // It is still not asked about, and both pieces count.
    await till.refund(sold, [1], { before_count: 'ask' });
    await add(eggs, 20);
    // Answers about goods added by hand are filed under the bare day, unlike those about a count.
    // The day is kept because the clock moves on before it is needed.
    const fromMarket = today();
    mock.timers.tick(86_400_000);
    await add(milk, 12);
    // Far fewer than were added.
    await receive([[eggs, 6]]);
    const both: [number, number][] = [
      [eggs, 20],
      [milk, 12],
    ];
    await expect(receive(both)).rejects.toMatchObject({ details: { name: 'Eggs', asked: fromMarket } });
    const others = { [fromMarket]: false };
    await expect(receive(both, others)).rejects.toMatchObject({ details: { name: 'Milk', asked: today() } });
    await receive(both, { ...others, [today()]: true });
    // Eggs: the 20 by hand, the 6 and the other 20 are all different goods, 86 in all. Milk: one
    // sold, one added and one brought back make 41, and the 12 on paper are the 12 added by hand,
    // so 53.
    expect([keeper.level(eggs), keeper.level(milk)]).toEqual([40 + 20 + 6 + 20, 40 + 1 + 12]);
    // The no given above was the first for these eggs. Three more follow here, each after a
    // question, and then the delivery below goes in without one.
    for (let asked = 1; asked < 4; asked++) {
      await expect(receive([[eggs, 20]])).rejects.toMatchObject({ code: 'before_count' });
      await receive([[eggs, 20]], others);
    }
    await receive([[eggs, 20]]);
  } finally {
    mock.timers.reset();
  }
});

// In all four cases the stock rose by at least 24 ten days ago, and a delivery of 24 is entered
// now. Dated today, it leaves open when the goods came. Dated eleven days back, it lies before the
// count and must be what was found, so the stock stays at 29.
test.each([
  ['whose goods a count may have found ten days ago', { opened: 40, counted: 10 }, 0, 'asked'],
  ['that is dated before that count', { opened: 40, counted: 10 }, 11, 29],
  ['that a new shop may have counted ten days ago', { opened: 10, counted: 10 }, 0, 'asked'],
  ['that had come before the first count of a new shop', { opened: 10, counted: 10 }, 11, 29],
])('a delivery %s is asked about only where nothing else tells', async (_, ages, days, left) => {
  // Moves only what was booked within the last hour. The opening of the shop, already forty days
  // back, therefore stays where it is when the count is dated.
  const dateBack = (daysAgo: number) =>
    shop.db
      .prepare(
        `UPDATE stock_movements SET created_at = strftime('%Y-%m-%dT%H:%M:%fZ', created_at, ?)
         WHERE created_at > DATETIME('now', '-1 hour')`,
      )
      .run(`-${daysAgo} days`);
  const product_id = keeper.addProduct('Paint', 0);
  const setStock = (quantity: number) =>
    shop.call('inventory.adjust', { product_id, quantity, set_to: true, reason: 'adjustment' });
  // Equal ages stand for a new shop, whose first count is its very first movement. The older shop
  // starts with 5, so that its count ten days ago found 24 more.
  if (ages.opened > ages.counted) {
    await setStock(5);
    dateBack(ages.opened);
  }
  await setStock(29);
  dateBack(ages.counted);
  const buyer = buyerOf(shop);
  const order = await buyer.order([{ product_id, quantity: 24, unit_cost: 100 }]);
  const received = buyer.receive(order, [24], {
    received_on: addDays(today(), -days),
    before_count: 'ask',
  });
  // The refusal is the whole expectation in these cases, so the test ends here. The delivery is
  // left unbooked, and there is no level to compare.
  if (left === 'asked') return expect(received).rejects.toMatchObject({ code: 'before_count' });
  await received;
  expect(keeper.level(product_id)).toBe(left);
});

// The beans are new in an older shop. A count of 0 says that the boxes were left out, so a
// delivery dated the day before is added and gives 24. A count of 24 may well be the delivery
// itself, so entering it today brings the question.
test.each([
  ['whose boxes it left out', 0, 24],
  ['that found them', 24, 'asked'],
])(
  'an older shop takes a delivery of new goods to be what it counted only after a count %s',
  async (_, counted, left) => {
    const rice = keeper.addProduct('Rice', 10);
    shop.db.prepare(`UPDATE stock_movements SET created_at = DATETIME(created_at, '-60 days')`).run();
    // Added after the shift, so the product is new while the rice has been there for sixty days.
    // That difference is what makes the shop an older one.
    const product_id = keeper.addProduct('Beans');
    const { id, items } = await shop.call('inventory.startCount', { kind: 'full' });
    const figures = items.map((line) => ({
      id: line.id,
      counted_quantity: line.name === 'Rice' ? 10 : counted,
    }));
    await shop.call('inventory.saveCountItems', { count_id: id, items: figures });
    await run(id);
    const buyer = buyerOf(shop);
    const order = await buyer.order([{ product_id, quantity: 24, unit_cost: 100 }]);
    // Where nothing was counted the delivery is dated before the count, and even then it isn't
    // taken to be part of it.
    const received_on = counted ? today() : addDays(today(), -1);
    const received = buyer.receive(order, [24], { received_on, before_count: 'ask' });
    if (left === 'asked')
      await expect(received).rejects.toMatchObject({ code: 'before_count', details: { found: 24 } });
    else {
      await received;
      expect([rice, product_id].map((id) => keeper.level(id))).toEqual([10, left]);
    }
  },
);

// The first count states what a new shop owns, so whatever came before it is contained in it, sold
// or not. Deliveries of 24 leave 24, 2 and 0 as they are, because the missing ones were gone by
// then.
test('what had come before a first count is in it, however much of it was left, and whoever dates it today is asked', async () => {
  const left = { Soap: 24, Milk: 2, Eggs: 0 };
  const goods = Object.keys(left).map((name) => keeper.addProduct(name));
  const buyer = buyerOf(shop);
  // A new shop enters what comes on its first days, and counts when it has the time.
  await buyer.receive(await buyer.order([{ product_id: goods[0]!, quantity: 8, unit_cost: 100 }]), [8]);
  const full = { kind: 'full', is_opening: true } as const;
  const { id: count_id, items } = await shop.call('inventory.startCount', full);
  // The figures are looked up by name, since the sheet is sorted by name and the goods are not.
  const figures = items.map(({ id, name }) => ({ id, counted_quantity: left[name as 'Soap'], age: 0 }));
  await shop.call('inventory.saveCountItems', { count_id, items: figures });
  await run(count_id);
  const levels = () => goods.map((id) => keeper.level(id));
  const deliver = async (before_count: boolean | 'answer', received_on = today()) => {
    const order = await buyer.order(
      goods.map((product_id) => ({ product_id, quantity: 24, unit_cost: 100 })),
    );
    const receive = (said: BeforeCount['before_count']) =>
      buyer.receive(order, [24, 24, 24], { received_on, before_count: said });
    if (before_count === 'answer') return receive('ask');
    // Dated today the delivery may have come before or after the count, so the first attempt is
    // refused and hands over the key for the answer. Dated yesterday no question arises, which is
    // what the branch above relies on.
    const { details } = await receive('ask').catch((failure) => failure);
    await receive({ [details.asked]: before_count });
  };
  await deliver('answer', addDays(today(), -1));
  // Old invoices come in heaps.
  await deliver(true);
  await deliver(true);
  // Three deliveries of 24 each were entered by now. Even together they add nothing, so being
  // found once doesn't use up the first count.
  expect(levels()).toEqual([24, 2, 0]);
  await deliver(false);
  // Only goods that came after the count raise the stock, by the full 24 for each product.
  expect(levels()).toEqual([48, 26, 24]);
});

// Opening stock typed with a product or imported with a list works like a first count: older
// deliveries are contained in it. Eggs, typed with 0, have no such statement and get each delivery
// in full.
test('what a new shop typed or imported is what had come by then, and only deliveries since add to it', async () => {
  const till = tillOf(shop);
  const buyer = buyerOf(shop);
  const { id: typed } = await till.product({ name: 'Soap', cost_price: 100, opening_stock: 24 });
  const rows = [{ name: 'Milk', cost_price: '1', selling_price: '2', opening_stock: '2' }];
  await shop.call('products.importBulk', { rows });
  // The import returns no id that is used here, so the newest product is looked up. This has to
  // happen before the next product is created.
  const imported = till.value('SELECT id FROM products ORDER BY id DESC');
  const { id: unstocked } = await till.product({ name: 'Eggs', cost_price: 100, opening_stock: 0 });
  const goods = [typed, imported, unstocked];
  const levels = () => goods.map((id) => keeper.level(id));
  const deliver = async (said: BeforeCount['before_count'], received_on = today()) => {
    const order = await buyer.order(
      goods.map((product_id) => ({ product_id, quantity: 24, unit_cost: 100 })),
    );
    await buyer.receive(order, [24, 24, 24], { received_on, before_count: said });
    return order;
  };
  const old = await deliver('ask', addDays(today(), -3));
  expect(levels()).toEqual([24, 2, 24]);
  const refusal = await deliver('ask').catch((failure) => failure);
  // Soap is asked about although nothing was found beyond the books, hence found is 0. The
  // question is whether today's goods were there already when the stock was typed.
  expect(refusal).toMatchObject({ code: 'before_count', details: { name: 'Soap', found: 0 } });
  const { asked } = refusal.details;
  await deliver({ [asked]: true });
  expect(levels()).toEqual([24, 2, 48]);
  await deliver({ [asked]: false });
  // Since the old invoice left 24, 2 and 24, a yes has added only eggs, giving 48, and a no adds
  // 24 to each.
  expect(levels()).toEqual([48, 26, 72]);
  // What goes back isn't taken for goods that are gone already.
  await buyer.sendBack(old, [24], { before_count: 'ask' });
  expect(keeper.level(typed)).toBe(24);
  // No account for gains, losses or costs of sales appears. Typing the stock and entering old
  // invoices shift value between these three and leave no result behind.
  expect(Object.keys(till.ledger())).toEqual(['1200', '2000', '3000']);
});

// The typed 10 are the delivery of 10, so entering it leaves the level at 10. Taking the typed
// stock back for that must not look like goods that have left already: sending back 6 passes
// without a question and leaves 4.
test('what a delivery of the first weeks took back is not taken for goods that go back to their supplier', async () => {
  const till = tillOf(shop);
  const buyer = buyerOf(shop);
  await till.product();
  const { id: product_id } = await till.product({ cost_price: 100, opening_stock: 10 });
  // The other product makes the shop twenty days old, while the goods in question were typed eight
  // days ago.
  shop.db
    .prepare(
      `UPDATE stock_movements SET created_at = DATETIME(created_at, iif(product_id = ?, '-8 days', '-20 days'))`,
    )
    .run(product_id);
  const order = await buyer.order([{ product_id, quantity: 10, unit_cost: 100 }]);
  await buyer.receive(order, [10], { before_count: true });
  await buyer.sendBack(order, [6], { before_count: 'ask' });
  expect(keeper.level(product_id)).toBe(4);
});

// The 10 typed by hand are as many as a delivery of 10 brings, so that one is asked about. With 24
// the numbers are too far apart, and all of it is added without a question: 10+24=34.
test.each([
  ['the same', 10, true, 10],
  ['others', 10, false, 20],
  ['far more', 24, 'ask', 34],
] as const)(
  'new goods that an older shop typed out of their box are in stock once when their delivery has %s',
  async (_, quantity, same, left) => {
    const till = tillOf(shop);
    const buyer = buyerOf(shop);
    await till.product({ opening_stock: 1, cost_price: 0 });
    shop.db.prepare(`UPDATE stock_movements SET created_at = DATETIME(created_at, '-60 days')`).run();
    const { id: product_id } = await till.product({ cost_price: 0, opening_stock: 10 });
    const order = await buyer.order([{ product_id, quantity, unit_cost: 100 }]);
    // The question is tested on its own first. The refused attempt books nothing, so the same
    // order can be received again with the answer.
    if (same !== 'ask') {
      const asked = buyer.receive(order, [quantity], { before_count: 'ask' });
      await expect(asked).rejects.toMatchObject({ details: { found: 10, by_hand: true } });
    }
    await buyer.receive(order, [quantity], { before_count: same });
    expect(keeper.level(product_id)).toBe(left);
    // Whose delivery is entered is no longer asked about.
    if (same !== true) return;
    expect(till.ledger()).toEqual({ 1200: 1000, 2000: -1000 });
    const next = await buyer.order([{ product_id, quantity, unit_cost: 100 }]);
    // The typed 10 were used up by the first delivery. An equal one afterwards must come in
    // without a question and make 20.
    await buyer.receive(next, [quantity], { before_count: 'ask' });
    expect(keeper.level(product_id)).toBe(20);
  },
);

// The goods were typed into the main warehouse, but the delivery names the back room. If they are
// the same, they stay where they were typed and the back room remains at 0; if not, each place has
// its own 10.
test.each([
  ['a new shop', 0, true, [10, 0], { 1200: 1000, 2000: -1000 }],
  ['an older shop', 60, true, [10, 0], { 1200: 1000, 2000: -1000 }],
  ['an older shop that got others', 60, false, [10, 10], { 1200: 2000, 2000: -1000, 3000: -1000 }],
] as const)(
  'new goods that %s typed as stock of one warehouse are asked about when their delivery is entered into another',
  async (_, days, same, levels, ledger) => {
    const till = tillOf(shop);
    const buyer = buyerOf(shop);
    await till.product({ opening_stock: 1, cost_price: 0 });
    shop.db.prepare(`UPDATE stock_movements SET created_at = DATETIME(created_at, ?)`).run(`-${days} days`);
    const back = keeper.addWarehouse('Back room');
    // Puts both warehouses into the same branch, which is what makes stock in one of them a
    // candidate for a delivery to the other.
    shop.db.exec('UPDATE warehouses SET branch_id = (SELECT id FROM branches)');
    const { id: product_id } = await till.product({ cost_price: 100, opening_stock: 10 });
    const receive = async (before_count: BeforeCount['before_count']) => {
      // A line for each of two boxes.
      const items = [6, 4].map((quantity) => ({ product_id, quantity, unit_cost: 100 }));
      const order = await buyer.order(items, { warehouse_id: back });
      await buyer.receive(order, [6, 4], { before_count });
    };
    const inBoth = () => [shop.warehouseId, back].map((place) => keeper.level(product_id, place));
    const { details } = await receive('ask').catch((failure) => failure);
    // Both boxes, 6 and 4, are asked about as one amount of 10. The name carries the warehouse, as
    // the goods lie somewhere else than where the delivery is going.
    expect(details).toMatchObject({
      found: 10,
      by_hand: true,
      name: expect.stringContaining('(Main Store)'),
    });
    await receive({ [details.asked]: same });
    expect(inBoth()).toEqual(levels);
    expect(till.ledger()).toEqual(ledger);
    // Nobody is asked about the next one.
    await receive('ask');
    // The typed stock has been dealt with either way, so another 10 go to the back room and the
    // main warehouse keeps its level.
    expect(inBoth()).toEqual([levels[0], levels[1] + 10]);
  },
);

// Both goods are affected on the same day, one by a count and one by typing its opening stock.
// They need different keys, so that a no for the first isn't taken as a no for the second.
test('goods that a new shop types after a count of the same day are asked about apart from what it counted', async () => {
  const till = tillOf(shop);
  const buyer = buyerOf(shop);
  const counted = keeper.addProduct('Soap');
  const find = { product_id: counted, quantity: 5, set_to: true, reason: 'adjustment' } as const;
  await shop.call('inventory.adjust', find);
  const { id: typed } = await till.product({ opening_stock: 8 });
  const order = await buyer.order(
    [counted, typed].map((product_id) => ({ product_id, quantity: 8, unit_cost: 100 })),
  );
  const receive = (before_count: BeforeCount['before_count']) =>
    buyer.receive(order, [8, 8], { before_count });
  const { details } = await receive('ask').catch((failure) => failure);
  const cameSince = { [details.asked]: false };
  const next = await receive(cameSince).catch((failure) => failure);
  await receive({ ...cameSince, [next.details.asked]: true });
  // The soap came after the count, 5+8=13. The typed 8 are the delivered 8 and stay as they are.
  expect([counted, typed].map((id) => keeper.level(id))).toEqual([13, 8]);
});

// The invoice is for 240 and dated three days back, before the shop knew its stock. Neither the
// correction from 24 to 25 nor the 24 added as not bought makes later goods of it, so nothing is
// added and nothing is asked.
test('an old invoice adds nothing to what a new shop has corrected by a piece since, or added as there before', async () => {
  const till = tillOf(shop);
  const buyer = buyerOf(shop);
  const corrected = await till.product({ opening_stock: 24 });
  const added = await till.product({ opening_stock: 0 });
  const reason = 'adjustment';
  await shop.call('inventory.adjust', { product_id: corrected.id, quantity: 25, set_to: true, reason });
  await shop.call('inventory.adjust', { product_id: added.id, quantity: 24, is_bought: false, reason });
  const goods = [corrected.id, added.id];
  const order = await buyer.order(goods.map((product_id) => ({ product_id, quantity: 240, unit_cost: 100 })));
  await buyer.receive(order, [240, 240], { received_on: addDays(today(), -3), before_count: 'ask' });
  expect(goods.map((id) => keeper.level(id))).toEqual([25, 24]);
});

// What matters is when the stock was first typed, four days ago, and not the correction of today.
// A delivery dated yesterday came after it: 24+2+48=74.
test('what came after a new shop had typed its stock is added, though that was corrected since', async () => {
  const buyer = buyerOf(shop);
  const { id: product_id } = await tillOf(shop).product({ opening_stock: 24 });
  shop.db.exec(`UPDATE stock_movements SET created_at = DATETIME(created_at, '-4 days')`);
  await shop.call('inventory.adjust', { product_id, quantity: 2, reason: 'opening_stock' });
  const order = await buyer.order([{ product_id, quantity: 48, unit_cost: 100 }]);
  await buyer.receive(order, [48], { received_on: addDays(today(), -1), before_count: 'ask' });
  expect(keeper.level(product_id)).toBe(74);
});

// Both shops sold 20 and got an old invoice for 240 at 100. The first knew of 24 and has 4 left,
// the second counted 24 after the sales. The many pieces that were gone before are taken against
// 3000 and not charged to the sales.
test.each([
  ['typed by batch', 12, { 1200: 400, 3000: 21_600 }],
  ['counted', 0, { 1200: 2400, 3000: 19_600 }],
])(
  'what an old invoice says of goods that were gone before a new shop knew its stock is no cost of its sales (%s)',
  async (_, opening_stock, ledger) => {
    const till = tillOf(shop);
    const buyer = buyerOf(shop);
    await till.openShifts(['owner']);
    // The counted variant sells 20 pieces from a stock of 0 and couldn't do so without this.
    await shop.call('settings.update', { pos: { allow_negative_stock: true } });
    const soap = await till.product({ cost_price: 0, opening_stock });
    const batch = { product_id: soap.id, batch_no: 'B-2', quantity: opening_stock };
    if (opening_stock) await shop.call('products.saveBatch', batch);
    await till.sell([till.line(soap, 20)], [till.pay('cash', 20_000)]);
    const count = { product_id: soap.id, quantity: 24, set_to: true, reason: 'adjustment' } as const;
    if (!opening_stock) await shop.call('inventory.adjust', count);
    const order = await buyer.order([{ product_id: soap.id, quantity: 240, unit_cost: 100 }]);
    await buyer.receive(order, [{ quantity: 240, batch_no: 'B-3' }], {
      received_on: addDays(today(), -3),
      before_count: 'ask',
    });
    // The sales cost 20 times 100 in either case. Of the 24,000 on the invoice, 400 or 2,400 are
    // still in stock, and the remainder, 21,600 or 19,600, lands in 3000.
    expect(till.ledger()).toMatchObject({ ...ledger, 2000: -24_000, 5000: 2000 });
  },
);

// 12 typed, corrected to 10, then 14 at the first count. The invoices add up to 16, but the shelf
// was seen with 14 after all of them had come.
test('old invoices add nothing to what a new shop has first counted, though it had corrected what it typed before', async () => {
  const buyer = buyerOf(shop);
  const { id: product_id } = await tillOf(shop).product({ opening_stock: 12 });
  await shop.call('inventory.adjust', { product_id, quantity: 10, set_to: true, reason: 'adjustment' });
  const { id, items } = await shop.call('inventory.startCount', { kind: 'full', is_opening: true });
  const line = { id: items[0]!.id, counted_quantity: 14, age: 0 };
  await shop.call('inventory.saveCountItems', { count_id: id, items: [line] });
  await run(id);
  for (const quantity of [3, 9, 4]) {
    const order = await buyer.order([{ product_id, quantity, unit_cost: 600 }]);
    await buyer.receive(order, [quantity], { received_on: addDays(today(), -3), before_count: 'ask' });
  }
  expect(keeper.level(product_id)).toBe(14);
});

// The coats were typed at a cost of 0, so selling two of them cost nothing at first. The invoice
// brings the cost in later: 3 in stock give 300 and 2 sold give 200, which together are the 500
// owed. Nothing is left over as a gain.
test('an old invoice makes no profit of goods that a new shop typed without their cost, and has counted since', async () => {
  const till = tillOf(shop);
  const buyer = buyerOf(shop);
  await till.openShifts(['owner']);
  const coat = await till.product({ cost_price: 0, opening_stock: 5 });
  await till.sell([till.line(coat, 2)], [till.pay('cash', 2000)]);
  const { id, items } = await shop.call('inventory.startCount', { kind: 'full', is_opening: true });
  const line = { id: items[0]!.id, counted_quantity: 3, age: 0 };
  await shop.call('inventory.saveCountItems', { count_id: id, items: [line] });
  await run(id);
  const order = await buyer.order([{ product_id: coat.id, quantity: 5, unit_cost: 100 }]);
  await buyer.receive(order, [5], { received_on: addDays(today(), -3), before_count: 'ask' });
  expect(keeper.level(coat.id)).toBe(3);
  expect(till.ledger()).toEqual({ 1000: 2000, 1200: 300, 2000: -500, 4000: -2000, 5000: 200 });
});

// 10 pieces are known, 6 and 4, and 40 are invoiced at 130. The stock takes 1,300 of the 5,200,
// and the 30 pieces that were gone before go to 3000 with 3,900.
test('an old invoice for sizes whose cost nobody had typed makes no profit', async () => {
  const till = tillOf(shop);
  const buyer = buyerOf(shop);
  const { id: product_id } = await till.product({ cost_price: 0, opening_stock: 0 });
  const size = {
    product_id,
    sku: null,
    barcode: null,
    cost_price: null,
    selling_price: null,
    is_active: true,
  };
  for (const [name, opening_stock] of Object.entries({ S: 6, M: 4 }))
    await shop.call('products.saveVariant', { ...size, name, opening_stock });
  const variants = await shop.call('products.variants', { product_id });
  const order = await buyer.order(
    variants.map(({ id: variant_id }) => ({ product_id, variant_id, quantity: 20, unit_cost: 130 })),
  );
  await buyer.receive(order, [20, 20], { received_on: addDays(today(), -3), before_count: 'ask' });
  expect(till.ledger()).toEqual({ 1200: 1300, 2000: -5200, 3000: 3900 });
});

// The count found 5 more than the books, and the delivery brought 12. It can be contained in the
// 25 if 7 others were lost, so the question names the 5 that were found, not the 12.
test('a delivery that is dated before a count is asked about, though most of it made up for losses', async () => {
  const product_id = keeper.addProduct('Rice', 20);
  await shop.call('inventory.adjust', { product_id, quantity: 25, set_to: true, reason: 'adjustment' });
  const buyer = buyerOf(shop);
  const order = await buyer.order([{ product_id, quantity: 12, unit_cost: 100 }]);
  const receive = (before_count: boolean | 'ask') =>
    buyer.receive(order, [12], { received_on: addDays(today(), -1), before_count });
  await expect(receive('ask')).rejects.toMatchObject({ code: 'before_count', details: { found: 5 } });
  await receive(true);
  expect(keeper.level(product_id)).toBe(25);
});

// The books said 20 of each, and nobody had counted for a year. Rice shows a surplus of 5 or 10
// and oil a shortage of 2, though 12 of each had come. A yes means that losses hid the remainder,
// so the counted figures stand for both.
test.each([
  ['today', 0, 25],
  ['the day before', 1, 30],
])(
  'a delivery that the yearly count has found is in stock once when it is entered with the date of %s, whatever the year had lost',
  async (_, days, rice) => {
    const goods = ['Rice', 'Oil'].map((name) => keeper.addProduct(name, 20));
    shop.db.exec(`UPDATE stock_movements SET created_at = DATETIME(created_at, '-1 year')`);
    const counted = [rice, 18];
    for (const [at, product_id] of goods.entries()) {
      const found = { quantity: counted[at]!, set_to: true, reason: 'adjustment' } as const;
      await shop.call('inventory.adjust', { product_id, ...found });
    }
    const buyer = buyerOf(shop);
    const lines = goods.map((product_id) => ({ product_id, quantity: 12, unit_cost: 100 }));
    const order = await buyer.order(lines);
    const receive = (before_count: boolean | 'ask') =>
      buyer.receive(order, [12, 12], { received_on: addDays(today(), -days), before_count });
    // The question comes up for rice, where a surplus hints at the delivery. The single yes then
    // covers the oil as well.
    await expect(receive('ask')).rejects.toMatchObject({ details: { name: 'Rice', found: rice - 20 } });
    await receive(true);
    expect(goods.map((product_id) => keeper.level(product_id))).toEqual(counted);
  },
);

// The rice shows exactly the 12 that were delivered. The oil is one short, so its box was either
// closed or hidden by losses, and it gets a question of its own.
test('of a delivery that came at a yearly count, goods in their boxes are added though others were on the shelf', async () => {
  const goods = ['Rice', 'Oil'].map((name) => keeper.addProduct(name, 20));
  shop.db.exec(`UPDATE stock_movements SET created_at = DATETIME(created_at, '-1 year')`);
  for (const [at, product_id] of goods.entries()) {
    const found = { quantity: [32, 19][at]!, set_to: true, reason: 'adjustment' } as const;
    await shop.call('inventory.adjust', { product_id, ...found });
  }
  const buyer = buyerOf(shop);
  const order = await buyer.order(goods.map((product_id) => ({ product_id, quantity: 12, unit_cost: 100 })));
  const said: Record<string, boolean> = {};
  for (const [name, wereThere] of Object.entries({ Rice: true, Oil: false })) {
    const refusal = await buyer
      .receive(order, [12, 12], { before_count: { ...said } })
      .catch((failure) => failure);
    expect(refusal).toMatchObject({ code: 'before_count', details: { name } });
    said[refusal.details.asked] = wereThere;
  }
  await buyer.receive(order, [12, 12], { before_count: said });
  // Rice stays at 32. The oil wasn't on the shelf, so its 12 come on top of the 19 that were
  // counted.
  expect(goods.map((product_id) => keeper.level(product_id))).toEqual([32, 31]);
});

// 19 were found where the books had 20 and a delivery of 12 had come the day before. Over a whole
// year 13 pieces may well go missing, so the delivery counts as found and no question is asked.
test('a delivery that is dated before the yearly count is in stock once, though the losses of the year hide all of it', async () => {
  const product_id = keeper.addProduct('Rice', 20);
  shop.db.exec(`UPDATE stock_movements SET created_at = DATETIME(created_at, '-1 year')`);
  await shop.call('inventory.adjust', { product_id, quantity: 19, set_to: true, reason: 'adjustment' });
  const buyer = buyerOf(shop);
  const order = await buyer.order([{ product_id, quantity: 12, unit_cost: 100 }]);
  await buyer.receive(order, [12], { received_on: addDays(today(), -1), before_count: 'ask' });
  expect(keeper.level(product_id)).toBe(19);
});

// The same figures as for a yearly count, but the shelf was looked at a month ago. Losing 13
// pieces since then is unlikely, so the delivery was still in its boxes and is added: 19+12=31.
test('a delivery that a monthly count has not found is added, also where the last count found what was expected', async () => {
  const product_id = keeper.addProduct('Rice', 20);
  const lastMonth = await shop.call('inventory.startCount', { kind: 'cycle', product_ids: [product_id] });
  await enter(lastMonth, 20);
  await run(lastMonth.id);
  shop.db.exec(`UPDATE stock_movements SET created_at = DATETIME(created_at, '-1 year')`);
  // The stock movements lie a year back, while the lines of the count are dated thirty days ago.
  // That the shelf was seen a month ago can thus be learned from these lines alone, as the count
  // found no difference.
  shop.db.exec(`UPDATE stock_count_items SET counted_at = strftime('%Y-%m-%dT%H:%M:%fZ', applied_at, '-30 days'),
    applied_at = strftime('%Y-%m-%dT%H:%M:%fZ', applied_at, '-30 days')`);
  await shop.call('inventory.adjust', { product_id, quantity: 19, set_to: true, reason: 'adjustment' });
  const buyer = buyerOf(shop);
  const order = await buyer.order([{ product_id, quantity: 12, unit_cost: 100 }]);
  await buyer.receive(order, [12], { received_on: addDays(today(), -1), before_count: 'ask' });
  expect(keeper.level(product_id)).toBe(31);
});

// 700 was typed instead of about 70. Whoever sets the stock afterwards may mean the shelf as it is
// now or as it was at the count, and 5 pieces have left in between.
test('who sets the stock after a mistyped count says whether their figure is from that, or of now', async () => {
  const product_id = keeper.addProduct('Bulb', 75);
  const set = (quantity: number, before_count?: 'ask' | Record<string, boolean>) =>
    shop.call('inventory.adjust', { product_id, quantity, set_to: true, reason: 'adjustment', before_count });
  await set(700);
  await setTimeout(5);
  keeper.move(product_id, -5);
  // Without the count there would be 70 now.
  await set(70, 'ask');
  // The books would say 75-5=70 had nobody mistyped, which is exactly the new figure. It must be
  // of now, so no question is asked and the 5 are not taken off again.
  expect(keeper.level(product_id)).toBe(70);

  await set(700);
  await setTimeout(5);
  keeper.move(product_id, -5);
  const refusal = await set(69, 'ask').catch((failure) => failure);
  // Now 69 fits neither reading exactly, so the question is put. What was found is 700-70=630, the
  // surplus that the mistyped count had booked.
  expect(refusal).toMatchObject({ code: 'before_count', details: { counted: 69, found: 630 } });
  await set(69, { [refusal.details.asked]: true });
  // The yes makes 69 the stock at the time of the count. The 5 pieces that left afterwards still
  // come off, which gives 64.
  expect(keeper.level(product_id)).toBe(64);
});

// The count finds 10 where 4 of BAD and 10 of GOOD were booked, so 4 are missing, but it doesn't
// know of which batch. Setting BAD to 0 later names them.
test('a batch that was called back before a count is gone once, though it is set to 0 later', async () => {
  const product_id = keeper.addProduct('Milk', 0, { track_batches: 1, track_expiry: 1 });
  for (const [batch_no, days, quantity] of [
    ['BAD', 300, 4],
    ['GOOD', 200, 10],
  ] as const)
    await shop.call('products.saveBatch', {
      product_id,
      batch_no,
      quantity,
      expiry_date: addDays(today(), days),
    });
  await shop.call('inventory.adjust', { product_id, quantity: 10, set_to: true, reason: 'adjustment' });
  const batches = async () => (await shop.call('products.batches', { sort: 'batch_no' })).rows;
  const bad = (await batches()).find(({ batch_no }) => batch_no === 'BAD')!;
  const empty = (before_count: boolean | 'ask') =>
    shop.call('products.saveBatch', { id: bad.id, product_id, batch_no: 'BAD', quantity: 0, before_count });
  await expect(empty('ask')).rejects.toMatchObject({ code: 'before_count', details: { found: -4 } });
  await empty(true);
  expect((await batches()).map(({ batch_no, quantity }) => [batch_no, quantity])).toEqual([['GOOD', 10]]);
  // GOOD is back at its full 10 and BAD is gone. Booked twice, the loss of 4 would have left 6.
  expect(keeper.level(product_id)).toBe(10);
});

// Each row gives the opening stock, the figures set one after the other, the level expected at the
// end, the age of the delivery in days and its parts. The question is which step between the
// figures was the delivery: from 9 to 17 it was, from 1 back to 10 it was not, and 180 put right
// to 18 still holds it.
test.each([
  ['was on the shelf when somebody set the stock', 0, [8], 8, 1],
  ['somebody found in its box only the second time', 10, [9, 17], 17, 1],
  ['nobody had found when a mistyped count was put right', 10, [1, 10], 18, 1],
  ['somebody found after counts that lacked a few', 10, [9, 6, 12], 12, 0, [6]],
  ['somebody found before counts that lacked a few', 10, [18, 16, 14, 12], 12, 0],
  ['was found today, once a mistyped count was put right', 10, [180, 18], 18, 0],
  ['was found today and is booked in two parts', 10, [18], 18, 0, [5, 3]],
  ['was found today, and taken back to be booked', 10, [18, 10], 18, 0],
  ['was found, and taken back to be booked', 10, [18, 10], 18, 1],
])(
  'a delivery that %s is in stock once, though it is booked later',
  async (_, stock, counted, left, days, parts = [8]) => {
    const product_id = keeper.addProduct('Honey', stock);
    // The figures are set without a pause, so their order follows from the sequence of entry. A
    // step back to the old level, as from 18 to 10, takes the goods out again so that they can be
    // booked.
    for (const quantity of counted)
      await shop.call('inventory.adjust', { product_id, quantity, set_to: true, reason: 'adjustment' });
    const buyer = buyerOf(shop);
    const order = await buyer.order(parts.map((quantity) => ({ product_id, quantity, unit_cost: 100 })));
    // The two parts of 5 and 3 are lines for the same product in one delivery. Together they make
    // up the 8 that were found, and neither adds anything.
    await buyer.receive(order, parts, { received_on: addDays(today(), -days), before_count: true });
    expect(keeper.level(product_id)).toBe(left);
  },
);

// The loss of 3 bears a time in the future, as after a computer with a wrong clock. By its time it
// would come after the count and be taken off the 9 once more; in the sequence of entry it came
// before.
test.each(['5 hours', '1 year'])(
  'what was gone before a count stays gone once, though the clock was %s ahead then',
  async (ahead) => {
    const rice = keeper.addProduct('Rice', 12);
    const lose = (quantity: number) =>
      shop.call('inventory.adjust', { product_id: rice, quantity, reason: 'damage' });
    await lose(-3);
    shop.db
      .prepare(
        `UPDATE stock_movements SET created_at = strftime('%Y-%m-%dT%H:%M:%fZ', created_at, ?) WHERE movement_type = 'damage'`,
      )
      .run(`+${ahead}`);
    const { id, items } = await shop.call('inventory.startCount', { kind: 'cycle', product_ids: [rice] });
    const counted = { id: items[0]!.id, counted_quantity: 9, age: 0 };
    await shop.call('inventory.saveCountItems', { count_id: id, items: [counted] });
    await setTimeout(5);
    await lose(-1);
    await run(id);
    // 9 were counted and one was lost afterwards. Only that one comes off, so 8 remain.
    expect(keeper.level(rice)).toBe(8);
  },
);

// The loss is 3 pieces, 10 less 7. They are valued when the count is applied, at the 590 that
// holds by then, which makes 1,770. A change of the cost to 900 afterwards must not touch it.
test('what a count lost keeps its value when the cost changes later', async () => {
  const { id } = await countOf(1, 7);
  const lost = async () => (await shop.call('reports.run', { key: 'stock_adjustments' })).rows[0]?.value;
  // Relies on the first product of a fresh shop having the id 1.
  const product = { id: 1, name: 'Item', selling_price: 1000 };
  await shop.call('products.save', { ...product, cost_price: 590 });
  await run(id);
  expect(await lost()).toBe(-1770);
  await shop.call('products.save', { ...product, cost_price: 900 });
  expect(await lost()).toBe(-1770);
});

// With 250 lines the run takes three batches, which leaves time to try something while it is going
// on.
test('a long count reports each batch, and takes no second run and no entries meanwhile', async () => {
  const count = await countOf(250, 9);
  // Called directly and not through run, which would wait until the runner has finished.
  await shop.call('inventory.runCount', { id: count.id });
  // Both attempts are started together, so that they arrive while the count is still being
  // applied. Each is refused with its own key.
  await Promise.all([
    expect(run(count.id)).rejects.toMatchObject({ key: 'errors.inventory.count_already_being_applied' }),
    expect(enter(count, 1)).rejects.toMatchObject({ key: 'errors.inventory.count_being_applied_right_now' }),
  ]);
  await shop.app.countRunner.idle();
  // A message goes out at the start and after each full batch of 100. The last batch of 50 is
  // covered by the message that the count is completed.
  expect(events('event.countProgress')).toMatchObject([
    ...[0, 100, 200].map((applied) => ({ status: 'running', applied })),
    { status: 'completed', applied: 250 },
  ]);
  expect(booked()).toBe(250);
});

// Batches are committed one by one. When the second of them fails, its lines are all rolled back
// while the first 100 stay applied, so a later run has only the remainder to do.
test('a failed batch keeps the earlier ones and opens the count again', async () => {
  const count = await countOf(150, 9);
  shop.db.exec(`CREATE TRIGGER broken BEFORE INSERT ON stock_movements WHEN NEW.product_id = ${count.items[120]!.product_id}
    BEGIN SELECT RAISE(ABORT, '${'x'.repeat(600)}'); END`);
  await run(count.id);
  expect(await read(count.id)).toMatchObject({
    status: 'open',
    run_error: 'x'.repeat(500),
    progress: { applied: 100 },
  });
  expect(events('event.countProgress').at(-1)).toMatchObject({ status: 'failed' });

  shop.db.exec('DROP TRIGGER broken');
  // The new figure is sent for all 150 lines, but those already applied keep theirs.
  await enter(count, 5);
  await run(count.id);
  // The first line comes from the batch that succeeded and stays at 9. The last one was still open
  // and takes the 5.
  expect([0, 149].map((line) => keeper.level(count.items[line]!.product_id))).toEqual([9, 5]);
  expect(await read(count.id)).toMatchObject({ status: 'completed', run_error: null });
});

// More than a thousand lines take enough batches for the stop to arrive in the middle of the run.
test('a run that a shutdown cuts short goes on at the next start, and is queued for sync only when it is over', async () => {
  const { id, uuid } = await countOf(1050, 9);
  const queued = () =>
    shop.db
      .prepare<{ status: string }>(
        `SELECT payload_json ->> 'status' AS status FROM sync_queue WHERE entity_uuid = ?`,
      )
      .get(uuid)!.status;
  await shop.call('inventory.runCount', { id });
  await shop.app.countRunner.stop();
  // Makes sure that something was really left to do; otherwise the second half would prove
  // nothing.
  expect(booked()).toBeLessThan(1050);
  // While the run is incomplete, the queue must still show the count as open, so that no other
  // place sees a half-applied count as completed.
  expect(queued()).toBe('open');

  // A new context on the same database stands for the restarted program. It knows nothing of the
  // run but what the database holds, and takes it up from there.
  const restarted = new AppContext();
  restarted.db = shop.db;
  restarted.countRunner.resumeInterrupted();
  await restarted.countRunner.idle();
  // Exactly one movement for each line: the batches applied before the stop are not booked again.
  expect(booked()).toBe(1050);
  expect(queued()).toBe('completed');
});

// Six pieces at 100 are missing, which makes 600 against a limit of 500. The shortage counts by
// its size, not by its sign.
test('above the limit a run needs a supervisor who proved who they are', async () => {
  updateSettings(shop.ctx(), { inventory: { count_approval_above: 500 } });
  const { id } = await countOf(1, 4);
  const [manager, cashier] = [shop.ctx('manager').user!.id, shop.ctx('cashier').user!.id];
  const needed = {
    code: 'authorization_required',
    details: { permission: 'inventory.adjust', value: 600, threshold: 500 },
  };
  await expect(run(id)).rejects.toMatchObject(needed);
  // Completing in one request has the same limit, so it is no way around the approval.
  await expect(shop.call('inventory.completeCount', { id })).rejects.toMatchObject(needed);
  // Naming a manager isn't enough as long as that person hasn't confirmed it. The same call
  // succeeds further down, once the authorization has been given.
  await expect(run(id, manager)).rejects.toMatchObject(needed);
  await expect(run(id, 999)).rejects.toMatchObject({ key: 'errors.inventory.approver_not_active_user' });
  await expect(run(id, cashier)).rejects.toMatchObject({ code: 'forbidden' });

  await shop.call('auth.authorize', { permission: 'inventory.adjust', pin: '2222' });
  await run(id, manager);
  // A single entry is expected, so the refused attempts have left none of this kind behind. It
  // also names who authorized the run.
  expect(keeper.audited('count.run.started')).toEqual([{ counted: 1, authorized_by: manager }]);
});

/**
 * Runs the count and expects it to be held for approval. The function it returns gives the
 * approval as the manager, so that a test can change things between sending and deciding.
 */
async function sendForApproval(id: number) {
  const answer = await run(id);
  // Tells the type checker that an approval is there, and stops with a clear message where the run
  // has started at once.
  if (answer.status !== 'awaiting_approval') throw new Error(`The count is ${answer.status}`);
  return () => shop.call('approvals.decide', { id: answer.approval.id, approve: true }, { as: 'manager' });
}

// An approval holds for the figures that were sent. Changing 9 to 2 makes the first request void,
// while typing the same 2 again changes nothing and leaves the second one valid.
test('a count that changes while its approval waits is sent again, and the last yes runs it', async () => {
  keeper.requireApproval('stock_count');
  updateSettings(shop.ctx(), { inventory: { count_approval_above: 1 } });
  const count = await countOf(1, 9);
  // Completing promises a finished count in its answer, which it can't give while somebody else
  // still has to decide.
  await expect(shop.call('inventory.completeCount', { id: count.id })).rejects.toMatchObject({
    code: 'in_approvals',
  });
  const approveFirst = await sendForApproval(count.id);
  await enter(count, 2);
  await expect(approveFirst()).rejects.toMatchObject({ key: 'errors.approvals.no_longer_waiting' });

  const approve = await sendForApproval(count.id);
  await enter(count, 2);
  await approve();
  expect(keeper.level(count.items[0]!.product_id)).toBe(2);
});

// The manager starts the sheet and the officer enters the 2. What bars somebody from approving is
// having entered figures, so the officer is refused and the manager is not.
test('whoever counted doesn’t approve it, and whoever only made the sheet may', async () => {
  keeper.requireApproval('stock_count');
  const as = (await personWithRole(shop, 'inventory_officer')) as ShopPerson;
  const product = keeper.addProduct('Thermometer', 12);
  const count = await shop.call('inventory.startCount', { kind: 'full' }, { as: 'manager' });
  const items = [{ id: count.items[0]!.id, counted_quantity: 2 }];
  await shop.call('inventory.saveCountItems', { count_id: count.id, items }, { as });
  await shop.call('inventory.runCount', { id: count.id }, { as });
  const [request] = await shop.call('approvals.list', { scope: 'recent' });
  const approve = (person: ShopPerson) =>
    shop.call('approvals.decide', { id: request!.id, approve: true }, { as: person });
  await expect(approve(as)).rejects.toMatchObject({ code: 'forbidden' });
  await approve('manager');
  await shop.app.countRunner.idle();
  expect(keeper.level(product)).toBe(2);
});

// The helper may count and has no further permission. A figure entered by the manager must not
// turn the sheet into somebody else's: the helper can still type a line and still finds the count
// in the list.
test('whoever made the sheet and sees only their own goes on with it after somebody else has counted', async () => {
  await addRole(shop, 'helper', ['inventory.count']);
  const as = 'helper' as ShopPerson;
  keeper.addProduct('Plasters', 5);
  keeper.addProduct('Thermometer', 12);
  const { id: count_id, items } = await shop.call('inventory.startCount', { kind: 'full' }, { as });
  const count = (line: number, as: ShopPerson) => {
    const counted = { id: items[line]!.id, counted_quantity: 4 };
    return shop.call('inventory.saveCountItems', { count_id, items: [counted] }, { as });
  };
  await count(0, 'manager');
  await count(1, as);
  expect((await shop.call('inventory.counts', {}, { as })).total).toBe(1);
});

// The approved run fails because the trigger blocks each movement, and the count is open again.
// With the approved figure of 8 it starts anew without asking; with 7 it is a different count and
// needs a new approval.
test.each([
  [8, 'running'],
  [7, 'awaiting_approval'],
])(
  'an approval of 8 outlasts a failed run: counted %d afterwards, the count is %s',
  async (counted, status) => {
    keeper.requireApproval('stock_count');
    const count = await countOf(1, 8);
    shop.db.exec(
      `CREATE TRIGGER broken BEFORE INSERT ON stock_movements BEGIN SELECT RAISE(ABORT, 'No'); END`,
    );
    await (await sendForApproval(count.id))();
    shop.db.exec('DROP TRIGGER broken');
    await enter(count, counted);
    // The status comes from the answer to the request, given before the runner is done. That is
    // why it says running and not completed.
    expect((await run(count.id)).status).toBe(status);
  },
);

test('a count can be completed in one request, once something is counted', async () => {
  // All figures are taken back at once, which leaves a sheet of 120 lines without a single count.
  const count = await enter(await countOf(120, 11), null);
  const complete = () => shop.call('inventory.completeCount', { id: count.id });
  await expect(complete()).rejects.toMatchObject({
    key: 'errors.inventory.nothing_been_counted_yet_enter_least',
  });
  await enter(count, 11);
  // 120 lines are more than one batch, yet the answer comes with all of them applied, and nothing
  // has to be awaited here.
  expect(await complete()).toMatchObject({ adjusted: 120, count: { status: 'completed' } });
});

// Each entry says which figure its writer has seen on the screen. Where another one is stored by
// now, the line is left alone and reported back, while the other lines of the same request are
// saved.
test('a count that somebody else has entered meanwhile is replaced only by who has seen it', async () => {
  const { id: count_id, items } = await countOf(2, 7);
  const [first, second] = items as [CountLine, CountLine];
  // What was seen varies for the first line alone. The second claims 7 each time, which is out of
  // date from the second call on, but does no harm there because the stored 9 equals the new
  // figure.
  const save = async (counted_quantity: number, seen: number | null) => {
    const typed = [first, second].map(({ id }) => ({ id, counted_quantity }));
    const saved = [
      { ...typed[0]!, seen },
      { ...typed[1]!, seen: 7 },
    ];
    const answer = await shop.call('inventory.saveCountItems', { count_id, items: saved });
    return [answer.overtaken, answer.items.map((line) => line.counted_quantity)];
  };
  const theirs = [{ id: first.id, name: first.name, counted_quantity: 7 }];
  // The writer saw no figure, though 7 was stored, so the first line keeps 7 and the answer says
  // so. The second line knew of the 7 and becomes 9.
  expect(await save(9, null)).toEqual([theirs, [7, 9]]);
  // Having seen the 7, the same writer may now replace it.
  expect(await save(9, 7)).toEqual([[], [9, 9]]);
  // Both found as many.
  expect(await save(9, null)).toEqual([[], [9, 9]]);
});

// 10 less one sold is 9, and the first count found 8, so one was really lost. Two days later 9 are
// found: the extra lamp is the one the customer brought back, not the lost one turning up again.
test('a piece that a customer brought back before a count is there once, though an earlier count had lost another', async () => {
  const till = tillOf(shop);
  await till.openShifts(['owner']);
  const lamp = await till.product({ opening_stock: 10 });
  const setStock = (quantity: number) =>
    shop.call('inventory.adjust', { product_id: lamp.id, quantity, set_to: true, reason: 'adjustment' });
  const sold = await till.sell([till.line(lamp)], [till.pay('cash', 1000)]);
  await setStock(8);
  shop.db.exec(
    `UPDATE stock_movements SET created_at = strftime('%Y-%m-%dT%H:%M:%fZ', created_at, '-2 days')`,
  );
  await setStock(9);
  await expect(till.refund(sold, [1], { before_count: 'ask' })).rejects.toMatchObject({
    code: 'before_count',
  });
  await till.refund(sold, [1], { before_count: true });
  // The return explains the surplus of the second count, so the level stays at 9 instead of rising
  // to 10.
  expect(till.stock(lamp)).toBe(9);
});

// The sale took the stock from 10 to 9, but the lamp never left and the count finds 10. Undoing
// the sale gives the same lamp back a second time, whichever of the two is entered first.
test.each([
  ['counted', 'voided'],
  ['voided', 'voided'],
  ['counted', 'returned'],
  ['returned', 'returned'],
])(
  'what was rung up by mistake is there once, though its sale is undone after the count (%s first, %s)',
  async (entered, undone) => {
    const till = tillOf(shop);
    await till.openShifts(['owner']);
    const lamp = await till.product({ opening_stock: 10 });
    // Sells one lamp, notes the time of the count, then enters the count and the undoing in the
    // order of the test case. Only the second of the two can be doubtful, so the first has to pass
    // with 'ask'. The level at the end is returned, and the next call goes on from there.
    const sellAndCount = async (wasThere: boolean | 'not asked', counted_quantity = 10) => {
      const sold = await till.sell([till.line(lamp)], [till.pay('cash', 1000)]);
      await setTimeout(2);
      const countedAt = Date.now();
      await setTimeout(5);
      const undoing = async (before_count: boolean | 'ask') => {
        const request = { id: sold.sale.id, reason: 'Rung up twice', authorized_by: till.personId('owner') };
        if (undone === 'returned') await till.refund(sold, [1], { before_count });
        else await shop.call('sales.void', { ...request, before_count });
      };
      const counting = async (before_count: boolean | 'ask') => {
        const { id, items } = await shop.call('inventory.startCount', { kind: 'full' });
        // The count is typed with the time noted before the sale was undone, even where the
        // undoing is entered first. The standing clock keeps that time exact.
        await whileClockStands(() => {
          const line = { id: items[0]!.id, counted_quantity, age: Date.now() - countedAt };
          return shop.call('inventory.saveCountItems', { count_id: id, items: [line] });
        });
        await shop.call('inventory.runCount', { id, before_count });
        await shop.app.countRunner.idle();
      };
      const [first, second] = entered === 'counted' ? [counting, undoing] : [undoing, counting];
      await first('ask');
      if (wasThere === 'not asked') {
        await second('ask');
        return till.stock(lamp);
      }
      await expect(second('ask')).rejects.toMatchObject({ code: 'before_count', details: { found: 1 } });
      await second(wasThere);
      return till.stock(lamp);
    };
    expect(await sellAndCount(true)).toBe(10);
    // A no means that the surplus lamp was a different one. Starting from 10, the sale leaves 9,
    // the count adds one and the undone sale another, which makes 11.
    expect(await sellAndCount(false)).toBe(11);
    // The count has found a delivery that nobody has entered yet, and says nothing of one lamp that a customer brings back.
    if (undone === 'returned') expect(await sellAndCount('not asked', 34)).toBe(35);
  },
);
