/*
 * Checks what an import does with a product file that another computer of the same business wrote:
 * which cells count as corrections, and which are merely old values that must not undo later
 * changes. A typical test saves goods on one shop, exports them there, changes prices, costs or
 * stock since, and imports the edited file on the other. Shops learn of each other's work when
 * `business.settle()` runs, so where it stands among the exports, changes and imports decides what
 * each computer knows. Answers of the import are compared first, then the databases, often on all
 * shops after a last settle.
 */
import { describe, expect, test } from 'vitest';
import { parseCsv } from '../../../../shared/parseCsv.ts';
import type { ServiceContext } from '../../../context.ts';
import { buyerOf } from '../../../testing/buyer.ts';
import { assertConsistent } from '../../../testing/consistency.ts';
import type { Shop } from '../../../testing/shop.ts';
import { openSyncedShops } from '../../../testing/syncedShops.ts';
import { tillOf } from '../../../testing/till.ts';
import { exportProductsCsv, priceListCsv } from '../exports.ts';

/**
 * Amounts are whole numbers in hundredths, whereas cells of a file are decimal texts: '2.50' in a
 * row becomes 250 here. The names serve as SKUs too, so a row can be found by either.
 */
const GOODS = { Cola: 200, Milk: 100, Tea: 300, Nuts: 400, Rice: 500 };

/**
 * The ledger figures further down are multiples of this cost of 50. Without a tax rate, a price in
 * a file and the stored one are the same amount.
 */
const SAVED = { cost_price: 50, tax_rate_id: null };

/**
 * Maps names to the current selling prices. Deleted goods are left out, and `toEqual` on the
 * result also fails when an import has added a product under a new name.
 */
const pricesIn = ({ db }: Shop) =>
  Object.fromEntries(
    db
      .prepare<{ name: string; price: number }>(
        'SELECT name, selling_price AS price FROM products WHERE deleted_at IS NULL ORDER BY id',
      )
      .all()
      .map(({ name, price }) => [name, price]),
  );

/** Two computers with the same goods, and a file that the first one has exported since. */
async function exportedByOne(exported = exportProductsCsv) {
  const business = await openSyncedShops(2);
  const [writer, other] = business.shops as [Shop, Shop];
  for (const [name, selling_price] of Object.entries(GOODS))
    await writer.call('products.save', { ...SAVED, name, sku: name, selling_price });
  // Both computers must hold the goods before the export, or the other one would meet them as new
  // in the file.
  await business.settle();
  const file = parseCsv((await exported(writer.ctx())).csv);
  // Lets the other computer hear of the export itself, before a test changes anything.
  await business.settle();
  // Replaces selling prices by name and leaves the other rows as they were exported. So `edit({
  // Cola: '2.50' })` still has the old 100 for Milk, even when Milk sells for 150 by then, and
  // `edit({})` is the file untouched.
  const edit = (cells: Record<string, string>): Record<string, string | undefined>[] =>
    file.map((row) => ({ ...row, selling_price: cells[row.name!] ?? row.selling_price }));
  return { business, writer, other, edit };
}

// Pairs each import channel with the export whose file it gets, so that both keep the same rules.
// `as const` keeps the channel names as literal types, which `call` is given.
describe.each([
  ['products.importBulk', exportProductsCsv],
  ['products.importPrices', (ctx: ServiceContext) => priceListCsv(ctx, {})],
] as const)('%s', (channel, exported) => {
  test.each(['no export', 'a newer export'])(
    'brings back no older price from an export of another computer, with %s of its own',
    async (own) => {
      const { business, writer, other, edit } = await exportedByOne(exported);
      // Each computer changes a price since, and the other one hears of it.
      await writer.call('products.importPrices', { rows: [{ sku: 'Milk', selling_price: '1.50' }] });
      await other.call('products.importPrices', { rows: [{ sku: 'Tea', selling_price: '3.50' }] });
      await business.settle();
      // This export is written after both changes, so it has Milk at 150 and Tea at 350, while the
      // file to be imported still has 100 and 300.
      if (own === 'a newer export') await exported(other.ctx());

      // The two are Milk and Tea: the file says the same as when it was exported, but the prices
      // here have moved since.
      const answer = { changed_here: 2, ignored_columns: [], applied: true };
      // Answers beforehand what the import would otherwise ask: it is no supplier's list, and what
      // was changed here stays.
      const said = { of_supplier: false, keep_changes: true };
      const rows = edit({ Cola: '2.50' });
      // Cola is the one cell that differs from the export, so 200 becomes 250. Milk and Tea keep
      // 150 and 350 instead of going back to 100 and 300.
      expect(await other.call(channel, { rows, ...said })).toMatchObject(answer);
      expect(pricesIn(other)).toEqual({ ...GOODS, Cola: 250, Milk: 150, Tea: 350 });

      // Corrected once more, the same file goes on from what it said here the last time.
      const again = edit({ Cola: '2.60', Nuts: '4.50' });
      // Cola now goes from 250 to 260 and Nuts from 400 to 450. Milk and Tea still have their old
      // cells, so they are counted as changed here again and the answer is the same.
      expect(await other.call(channel, { rows: again, ...said })).toMatchObject(answer);
      await business.settle();
      for (const shop of business.shops)
        expect(pricesIn(shop)).toEqual({ ...GOODS, Cola: 260, Milk: 150, Tea: 350, Nuts: 450 });
      await business.close();
    },
  );
});

// Cola and Tea are lowered through the file and then put back by importing it unedited. Milk was
// changed elsewhere in the meantime and must not follow them.
test.each([false, true])(
  'after a sale, the prices of an export of another computer come back, and no others (own export: %s)',
  async (hasOwn) => {
    const { business, writer, other, edit } = await exportedByOne((ctx) => priceListCsv(ctx, {}));
    // Written before the sale, this export has the same old prices as the file.
    if (hasOwn) await priceListCsv(other.ctx(), {});
    const said = { of_supplier: false, keep_changes: true };
    // The sale lowers Cola from 200 to 160 and Tea from 300 to 240 by way of the file, so the
    // computer knows that these two changes came from there.
    await other.call('products.importPrices', { rows: edit({ Cola: '1.60', Tea: '2.40' }), ...said });
    await writer.call('products.importPrices', { rows: [{ sku: 'Milk', selling_price: '1.50' }] });
    await business.settle();

    const after = { rows: edit({}), ...said, set_back: null };
    // Null means that the person has to say, and nothing is written until then. The next call
    // shows this too, as it still finds two prices to change.
    if (hasOwn) expect(await other.call('products.importPrices', after)).toMatchObject({ set_back: null });
    const answer = await other.call('products.importPrices', { ...after, set_back: true });
    // Cola goes from 160 back to 200 and Tea from 240 to 300, which makes two changes. Milk, at
    // 150 here and 100 in the file, is the one counted as changed here.
    expect(answer).toMatchObject({ changed: 2, changed_here: 1, applied: true });
    expect(pricesIn(other)).toEqual({ ...GOODS, Milk: 150 });
    await business.close();
  },
);

test('nobody is asked whose list an export of another computer is, also after one with fewer columns', async () => {
  const { business, writer, other } = await exportedByOne();
  // Keeps three columns of the computer's own export and raises Cola to 600, so that the last file
  // it has taken in is narrower than the one that follows.
  const fewer = parseCsv((await exportProductsCsv(other.ctx())).csv).map(({ name, sku, selling_price }) => ({
    ...{ name, sku, selling_price: sku === 'Cola' ? '6.00' : selling_price },
  }));
  await other.call('products.importBulk', { rows: fewer, of_supplier: false });
  await business.settle();
  // Exported after the settle, so Cola is at 600 in this file as well and all five rows agree with
  // the other computer.
  const rows = parseCsv((await exportProductsCsv(writer.ctx())).csv);
  await business.settle();
  // Some earlier exports also say when and where they were written.
  const stamped = rows.map((row) => ({ ...row, exported_at: '2027-01-02 11:41:53.000 UTC ab12' }));
  // As a preview writes nothing, both forms of the file meet the same state. The stamp column must
  // not turn up among the ignored ones either.
  for (const rows_of_file of [rows, stamped]) {
    const file = { rows: rows_of_file, of_supplier: null, preview: true };
    const answer = await other.call('products.importBulk', file);
    expect(answer).toMatchObject({ unchanged: 5, ignored_columns: [] });
    // The key has to be absent altogether: null would mean that the person is still being asked.
    expect(answer).not.toHaveProperty('of_supplier');
  }
  await business.close();
});

test('a cost that somebody corrects in an export of another computer counts unless a delivery has changed it since', async () => {
  const { business, writer, other, edit } = await exportedByOne();
  const idOf = (sku: string) =>
    other.db.prepare<{ id: number }>('SELECT id FROM products WHERE sku = ?').get(sku)!.id;
  // A count changes the stock of Tea but not where its cost comes from, so the corrected cost must
  // still count afterwards.
  await other.call('inventory.adjust', {
    product_id: idOf('Tea'),
    quantity: 3,
    reason: 'count',
    set_to: true,
  });
  const buyer = buyerOf(other);
  // Receiving these five pieces moves the cost of Milk from 50 to 60, while the file still has 50.
  const delivery = await buyer.order([{ product_id: idOf('Milk'), quantity: 5, unit_cost: 60 }]);
  await buyer.receive(delivery, [5]);
  const rows = edit({}).map((row) => ({ ...row, cost_price: row.name === 'Tea' ? '0.70' : row.cost_price }));
  const said = { rows, of_supplier: false, keep_changes: true };
  // Tea is the update, from 50 to 70. Milk is the one changed here, and its cost of 60 from the
  // delivery stays.
  expect(await other.call('products.importBulk', said)).toMatchObject({ updated: 1, changed_here: 1 });
  await business.settle();
  const costs = writer.db.prepare(
    `SELECT sku, cost_price FROM products WHERE sku IN ('Milk', 'Tea') ORDER BY sku`,
  );
  // Read from the computer that wrote the export, so this also shows that the corrected cost has
  // travelled there.
  expect(costs.all().map((row) => Object.values(row).join(' '))).toEqual(['Milk 60', 'Tea 70']);
  await business.close();
});

test('a rise that somebody adds to an export of another computer counts for the prices of today, and once', async () => {
  const { business, writer, other, edit } = await exportedByOne((ctx) => priceListCsv(ctx, {}));
  await writer.call('products.importPrices', { rows: [{ sku: 'Milk', selling_price: '1.50' }] });
  await business.settle();
  const rows = edit({}).map((row) => ({ ...row, change: ['Milk', 'Tea'].includes(row.name!) ? '+10%' : '' }));
  // The first pass reckons from today's prices: Milk goes from 150 to 165, not from the file's 100
  // to 110, and Tea from 300 to 330. The second pass with the same rows must change nothing, or
  // the rise would be added twice.
  for (const changed of [2, 0]) {
    const answer = await other.call('products.importPrices', { rows, keep_changes: true });
    expect(answer).toMatchObject({ changed });
    expect(pricesIn(other)).toEqual({ ...GOODS, Milk: 165, Tea: 330 });
  }
  await business.close();
});

test.each([false, true])(
  'stock that somebody corrects in an export of another computer counts once, what was sold since too (own export: %s)',
  async (hasOwn) => {
    const business = await openSyncedShops(2);
    const [writer, other] = business.shops as [Shop, Shop];
    for (const name of ['Cola', 'Tea'])
      await writer.call('products.save', {
        ...SAVED,
        name,
        sku: name,
        selling_price: 200,
        opening_stock: 10,
      });
    await business.settle();
    // Books a loss on the computer that writes the export and settles at once, so the other one
    // knows of it before the next step.
    const lose = async (name: string, quantity: number) => {
      const { product_id, warehouse_id } = writer.db
        .prepare<{ product_id: number; warehouse_id: number }>(
          'SELECT l.* FROM inventory_levels l JOIN products p ON p.id = l.product_id WHERE p.name = ?',
        )
        .get(name)!;
      const lost = { product_id, warehouse_id, quantity: -quantity, reason: 'damage' } as const;
      await writer.call('inventory.adjust', lost);
      await business.settle();
    };
    // An own export from before any loss still has 10 of each, which is older than what the file
    // will say.
    if (hasOwn) await exportProductsCsv(other.ctx());
    await lose('Cola', 3);
    // The file has 7 of Cola and 10 of Tea. The losses after it leave 5 and 9, so both rows differ
    // from the stock of today.
    const file = parseCsv((await exportProductsCsv(writer.ctx())).csv);
    await lose('Cola', 2);
    await lose('Tea', 1);

    const say = (stock: string) => ({
      rows: file.map((row) => (row.name === 'Tea' ? { ...row, stock } : row)),
      ...{ of_supplier: false, keep_changes: true },
    });
    const held = () =>
      other.db
        .prepare<{ name: string; quantity: number }>(
          'SELECT p.name, l.quantity FROM inventory_levels l JOIN products p ON p.id = l.product_id ORDER BY p.id',
        )
        .all()
        .map(({ name, quantity }) => `${name} ${quantity}`);
    // Tea alone counts as other stock, since somebody has corrected its cell. Cola differs merely
    // by the 2 lost since the export.
    expect(await other.call('products.importBulk', { ...say('12'), preview: true })).toMatchObject({
      ...{ other_stock: 1, stock_of_export: true },
    });
    // One piece of Tea was lost after the export, so 12 then is 11 now. The same file once more
    // leaves 11, and a new correction to 15 gives 14 rather than adding to the earlier one.
    for (const [stock, left] of [
      ['12', 11],
      ['12', 11],
      ['15', 14],
    ] as const) {
      await other.call('products.importBulk', { ...say(stock), stock_in_file: 'opening' });
      expect(held()).toEqual(['Cola 5', `Tea ${left}`]);
    }
    // The same file comes in where it was written, too.
    await business.settle();
    await lose('Tea', 2);
    // With 1 and then 2 lost since the export, 15 comes to 12, which is what lies there already.
    // The correction must not be booked a second time.
    await writer.call('products.importBulk', { ...say('15'), stock_in_file: 'opening' });
    await business.settle();
    expect(held()).toEqual(['Cola 5', 'Tea 12']);
    assertConsistent(other.db);
    await business.close();
  },
);

// `sold` is how many pieces the till sells in that case, which the ledger check at the end adds to
// what is left.
test.each([
  ['one computer', 'before the export', 3],
  ['both computers, working apart', 'before the export', 3],
  ['both computers, working apart', 'never', 0],
  ['both computers, working apart', 'after the export', 3],
])(
  'stock that is corrected in an export on %s is what lay there then, with what an offline till has sold %s',
  async (where, when, sold) => {
    const business = await openSyncedShops(2);
    const [office, other] = business.shops as [Shop, Shop];
    const tea = { ...SAVED, name: 'Tea', sku: 'Tea', selling_price: 200, opening_stock: 20 };
    await office.call('products.save', tea);
    await business.settle();
    const till = tillOf(other);
    await till.openShifts(['owner']);
    const goods = { name: 'Tea', selling_price: 200, id: till.value<number>('SELECT id FROM products') };
    // Three pieces at 200, paid with exactly 600 in cash.
    const sell = () => till.sell([till.line(goods, 3)], [till.pay('cash', 600)]);
    const isBoth = where !== 'one computer';
    if (when === 'before the export') await sell();
    const file = parseCsv((await exportProductsCsv(office.ctx())).csv);
    // On one computer this is skipped, so the office writes its correction before it hears of the
    // sale.
    if (isBoth) await business.settle();
    if (when === 'after the export') await sell();
    const rows = file.map((row) => ({ ...row, stock: '16' }));
    // Both shops take in the same correction without a settle in between. The last settle has to
    // bring the two together as one.
    for (const shop of isBoth ? business.shops : [office])
      await shop.call('products.importBulk', { rows, of_supplier: false, stock_in_file: 'opening' });
    await business.settle();
    // 16 is what lay there at the export. A sale before it is already contained in that, even if
    // the office hears of it later; a sale after it still comes off, which leaves 13.
    const left = when === 'after the export' ? 13 : 16;
    for (const { db } of business.shops) {
      assertConsistent(db);
      const { held, begun, lost } = db
        .prepare<{ held: number; begun: number; lost: number }>(
          `SELECT (SELECT quantity FROM inventory_levels) AS held, SUM(credit - debit) AS begun,
             TOTAL(debit - credit) FILTER (WHERE posted_as = '5100') AS lost
           FROM journal_lines WHERE posted_as IN ('3000', '5100')`,
        )
        .get()!;
      // What the shop began with is what is left plus what was sold, at a cost of 50. With 16 left
      // and 3 sold that is 19 pieces, or 950; with 13 left and 3 sold, or 16 and none, it is 800.
      expect({ held, begun }).toEqual({ held: left, begun: (left + sold) * 50 });
      // Where nothing had moved, it corrects what the shop began with.
      if (!isBoth) expect(lost).toBe(0);
    }
    await business.close();
  },
);

test('goods that were deleted since another computer exported them stay so, unless somebody wants them back', async () => {
  const { business, writer, other, edit } = await exportedByOne();
  const { id } = writer.db.prepare<{ id: number }>(`SELECT id FROM products WHERE sku = 'Rice'`).get()!;
  await writer.call('products.delete', { id });
  await business.settle();
  const rows = edit({});
  const said = { rows, of_supplier: false, preview: true };
  // Rice is counted as changed here and not created again, because the changes made here are to be
  // kept.
  expect(await other.call('products.importBulk', { ...said, keep_changes: true })).toMatchObject({
    ...{ created: 0, updated: 0, changed_here: 1 },
  });
  // Without `keep_changes` the same row would bring Rice back. The call before was a preview too,
  // so both start from the same state.
  expect(await other.call('products.importBulk', said)).toMatchObject({ created: 1, changed_here: 1 });
  await business.close();
});

test('the computer that wrote an export still takes exactly what somebody has changed in it', async () => {
  const { business, writer, edit } = await exportedByOne();
  await writer.call('products.importPrices', {
    rows: [
      { sku: 'Milk', selling_price: '1.50' },
      { sku: 'Cola', selling_price: '2.20' },
    ],
  });
  const rows = edit({ Cola: '2.50' });
  // Cola was exported at 200, so 2.50 is a correction and wins over the 220 set since. Milk still
  // has its exported 100, so the later 150 stays.
  expect(await writer.call('products.importBulk', { rows, keep_changes: true })).toMatchObject({
    ...{ updated: 1, changed_here: 1, applied: true },
  });
  expect(pricesIn(writer)).toEqual({ ...GOODS, Cola: 250, Milk: 150 });
  await business.close();
});

test('the own list brings back no older prices on another computer, nor on one that joins later', async () => {
  const business = await openSyncedShops(2);
  const [office, till] = business.shops as [Shop, Shop];
  // A list with headings of its own rather than an export. Only the price of Tea varies between
  // the imports.
  const list = (tea: string) =>
    Object.entries({ Cola: '2.00', Milk: '1.00', Tea: tea }).map(([name, price]) => ({
      ...{ name, code: name, cost: '0.50', price },
    }));
  await office.call('products.importBulk', { rows: list('3.00') });
  await office.call('products.importPrices', { rows: [{ sku: 'Milk', selling_price: '1.50' }] });
  await business.settle();
  const said = { of_supplier: false, keep_changes: true };
  // The till has never read this list itself, yet it must know what the office took from it: Milk
  // still says 100 as it did then, so 150 stays, and Tea goes from 300 to 320.
  expect(await till.call('products.importBulk', { rows: list('3.20'), ...said })).toMatchObject({
    ...{ updated: 1, changed_here: 1 },
  });
  expect(pricesIn(till)).toEqual({ Cola: 200, Milk: 150, Tea: 320 });

  // A computer that joins afterwards has to get this knowledge along with the goods, or the old
  // price of Milk would look like a correction.
  const joined = await business.join();
  await business.settle();
  expect(await joined.call('products.importBulk', { rows: list('3.40'), ...said })).toMatchObject({
    ...{ updated: 1, changed_here: 1 },
  });
  await business.settle();
  for (const shop of business.shops) expect(pricesIn(shop)).toEqual({ Cola: 200, Milk: 150, Tea: 340 });
  await business.close();
});

test('an edited export that came in on another computer brings back nothing where it was written', async () => {
  const { business, writer, other, edit } = await exportedByOne();
  const said = { rows: edit({ Cola: '2.50' }), of_supplier: false, keep_changes: true };
  await other.call('products.importBulk', said);
  // Changed after the edited file came in, so 270 is newer than the 250 in it.
  await other.call('products.importPrices', { rows: [{ sku: 'Cola', selling_price: '2.70' }] });
  await business.settle();
  // Cola's 250 differs from the 200 exported here, but it was already taken in on the other
  // computer. It therefore counts as an old value, and 270 stays.
  expect(await writer.call('products.importBulk', said)).toMatchObject({ updated: 0, changed_here: 1 });
  expect(pricesIn(writer)).toEqual({ ...GOODS, Cola: 270 });
  await business.close();
});

test.each(['still offline', 'back'])(
  'a till that was offline while another computer wrote an export keeps its own changes when it is %s',
  async (line) => {
    const { business, writer, other: till } = await exportedByOne();
    // No settle follows, so the export written next still has Milk at 100.
    await till.call('products.importPrices', { rows: [{ sku: 'Milk', selling_price: '1.50' }] });
    const rows = parseCsv((await exportProductsCsv(writer.ctx())).csv);
    // When the till is still offline, it meets a file from an export that it has not heard of.
    // Both cases must give the same result.
    if (line === 'back') await business.settle();
    const edited = rows.map((row) => (row.name === 'Tea' ? { ...row, selling_price: '3.20' } : row));
    const said = { rows: edited, of_supplier: false, keep_changes: true };
    // Tea goes from 300 to 320 as the one update, and Milk keeps the till's 150 against the 100 in
    // the file.
    expect(await till.call('products.importBulk', said)).toMatchObject({ updated: 1, changed_here: 1 });
    await business.settle();
    for (const shop of business.shops) expect(pricesIn(shop)).toEqual({ ...GOODS, Milk: 150, Tea: 320 });
    await business.close();
  },
);
