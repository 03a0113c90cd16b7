/*
 * Exercises how product and price files are read, checked and written, by driving a shop's own
 * channels with rows and then reading back what the shop holds. Most tests bring goods in, change
 * something in the shop or in the file, and bring the file in again, comparing both the answer's
 * totals and the stored goods. A plain call plans and writes in one go, while a preview only plans
 * and hands back a check that a later call can write. The tests share one variable for the open
 * shop, which is replaced before each test, so nothing carries over from one to the next. Money is
 * compared in hundredths, so 4.50 is 450.
 */
import { randomBytes } from 'node:crypto';
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { tellingRows } from '../../../../shared/catalogue/tellingRows.ts';
import { parseCsv } from '../../../../shared/parseCsv.ts';
import { randomFrom } from '../../../../shared/testing/random.ts';
import type { ChannelInput } from '../../../ipc/schemas/index.ts';
import { buyerOf } from '../../../testing/buyer.ts';
import { assertConsistent } from '../../../testing/consistency.ts';
import { recordSavedFiles } from '../../../testing/savedFiles.ts';
import { openShop, type Shop } from '../../../testing/shop.ts';
import { tillOf } from '../../../testing/till.ts';
import { importProductRows } from './importProducts.ts';
import { keepFile } from './keptFiles.ts';

/**
 * The helpers below read this variable when they are called, not when they are defined. That is
 * why a test may close the shop, put another one here and go on using the same helpers.
 */
let shop: Shop;
// A new shop for each test keeps generated codes predictable: several tests expect the first
// product without a code to get SKU-000001.
beforeEach(() => {
  shop = openShop();
});
// Closes whatever shop the variable holds at the end. A test that replaces the shop must close the
// first one itself, since this hook sees the last one alone.
afterEach(() => shop.close());

/**
 * Taken from the channel's input, so that rows in the tests follow the schema by themselves. Cells
 * may be missing, and headings are free, because a file can have columns that the shop doesn't
 * know.
 */
type Rows = ChannelInput<'products.importBulk'>['rows'];
/**
 * Without options this writes at once, provided that no row fails and no question is open. The
 * options are spread after the rows, and so can add a check, a column mapping or a preview without
 * another helper.
 */
const bring = (rows: Rows, options: Partial<ChannelInput<'products.importBulk'>> = {}) =>
  shop.call('products.importBulk', { rows, ...options });
/**
 * The counterpart for the tab of prices. It answers with `changed` and `not_found` where the other
 * one has `updated` and `created`, because it never makes new goods: a row that finds none is
 * passed over.
 */
const reprice = (rows: Rows, options: Partial<ChannelInput<'products.importPrices'>> = {}) =>
  shop.call('products.importPrices', { rows, ...options });
/**
 * Spread or passed as options wherever the test plays the list of a supplier, whose codes, names
 * and stock count for less than those in the shop's own list.
 */
const supplied = { of_supplier: true };
/**
 * Gives the first hit of a search, or undefined where there is none. The search finds names, codes
 * and barcodes, also by a part of the name, so a term must suit one product or the wanted one must
 * come first. Inactive goods are included by the status. It takes one parameter, which lets tests
 * pass it straight to `map`.
 */
const product = async (search: string) =>
  (await shop.call('products.list', { search, status: 'all' })).rows[0];
/**
 * The text goes into the statement as it stands, so a caller may add a condition after the table's
 * name, as some tests below do.
 */
const count = (table: string) =>
  shop.db.prepare<{ n: number }>(`SELECT COUNT(*) AS n FROM ${table}`).get()!.n;

describe('a file of products', () => {
  // The cake costs 4.50 before there is any tax. If the file's price were read as one without tax
  // after the switch, the customer would pay 4.50 × 1.2 = 5.40. Both the announced charge and the
  // stored price must stay at 450, now with the 20% inside.
  it('leaves what customers pay, where a business begins to charge tax and its prices include it', async () => {
    await bring([{ name: 'Cake', price: '4.50' }]);
    await shop.call('settings.saveTaxRate', { name: 'VAT', rate: 20, is_default: true });
    await shop.call('settings.update', { tax_inclusive_pricing: true });
    const files = recordSavedFiles(shop);
    await shop.call('products.exportCsv');
    // The export was made while the cake had no rate of its own, so the test writes one into each
    // row, as a person would who begins to charge tax.
    const taxed = parseCsv(files[0]!.text).map((row) => ({ ...row, tax_rate: 'VAT' }));
    const { rows } = await bring(taxed, { keep_changes: true });
    expect(rows[0]?.charged).toMatchObject({ price: 450, tax_rate: 20 });
    expect(await product('cake')).toMatchObject({ selling_price: 450, tax_inclusive: 1, tax_rate: 20 });
  });

  // The first import has a stock of 4 but drops the column and names it as ignored, because the
  // module is off. The sale of one bowl then must leave no entry under '1200' in the ledger, as
  // the shop never took the goods into stock.
  it('counts goods only once Inventory is on, so that a shop without it does not pay for them twice', async () => {
    const till = tillOf(shop);
    await till.openShifts(['owner']);
    const rows = [{ name: 'Bowl', barcode: '5012345678962', cost: '3.50', price: '9.50', stock: '4' }];
    await shop.call('settings.update', { modules: { inventory: false } });
    expect(await bring(rows)).toMatchObject({ created: 1, ignored_columns: ['stock'] });
    await till.sell([till.line((await product('bowl'))!)], [till.pay('card', 950)]);
    expect(till.ledger()).not.toHaveProperty('1200');

    await shop.call('settings.update', { modules: { inventory: true } });
    // The same rows again, now with the module on. The stock becomes 4 and not 3: the bowl that
    // was sold before counting began isn't taken off.
    await bring(rows);
    expect(await product('bowl')).toMatchObject({ track_stock: 1, stock_on_hand: 4 });
    assertConsistent(shop.db);
  });

  // Two rows that use other headings than the shop's own names for its columns. Rice has a rule
  // beside its price: 8.00 plus 25% gives 10.00, so the price of 1 is passed over and counted in
  // `price_by_rule`. '1,200' is read as a quantity of twelve hundred, but '3,50' as a price of
  // 3.50.
  it('makes new ones with what they name, and leaves alone what is as it says', async () => {
    const rows = [
      {
        product: 'Rice',
        code: 'R1',
        category: 'Grain',
        brand: 'Sun',
        uom: 'kg',
        cost: '8.00',
        markup: '25%',
        price: '1',
        qty: '1,200',
        tax: '0%',
        note: 'x',
      },
      { product: 'Beans', category: 'grain', price: '3,50', track_stock: 'no' },
    ];
    expect(await bring(rows)).toMatchObject({
      created: 2,
      applied: true,
      ignored_columns: ['note'],
      remarks: { price_by_rule: 1 },
    });
    expect(await product('rice')).toMatchObject({
      category_name: 'Grain',
      brand_name: 'Sun',
      selling_price: 1000,
      stock_on_hand: 1200,
    });
    expect(await product('beans')).toMatchObject({ sku: 'SKU-000001', selling_price: 350, track_stock: 0 });
    // Beans named the category in small letters. It must be found as the one that rice had just
    // made, instead of becoming a second category that differs in its capital.
    expect(count(`categories WHERE name LIKE 'grain'`)).toBe(1);

    // An import that changes no product still leaves one entry in the audit log, which the count
    // below pins down. The quantity of 99 doesn't make the row a change either, as stock comes in
    // once and rice had its 1200 already.
    const audited = count('audit_logs');
    const again = await bring([{ ...rows[0], qty: '99' }, rows[1]!]);
    expect(again).toMatchObject({ unchanged: 2, created: 0, updated: 0 });
    expect(count('audit_logs')).toBe(audited + 1);
    expect(await product('rice')).toMatchObject({ stock_on_hand: 1200 });
  });

  // The first file has no stock at all, so the second is the first to bring any. Tea goes from
  // nothing to 10 and is updated, while a stock of 0 for rice says nothing new and leaves that row
  // unchanged.
  it('takes the stock of goods that are there already from the first file that has it, and never from a later one', async () => {
    await bring(parseCsv('Code,Name,Cost,Price\nT1,Tea,1,2.50\nR1,Rice,2,4'));
    const stock = 'Code,Stock\nT1,10\nR1,0';
    const { rows, ...totals } = await bring(parseCsv(stock));
    expect(totals).toMatchObject({ updated: 1, unchanged: 1, remarks: { stock_stays: 0 } });
    expect(rows[0]).toMatchObject({ changes: ['opening_stock'], stock: 10, location: 'Main Store' });
    // Now the file says 12 where 10 came in before. The row counts as unchanged and the difference
    // shows up in `stock_stays`, so that a person can see that a number was passed over.
    expect(await bring(parseCsv(stock.replace('10', '12')))).toMatchObject({
      unchanged: 2,
      remarks: { stock_stays: 1 },
    });
    expect(await product('tea')).toMatchObject({ stock_on_hand: 10 });
    const store = { code: 'B', name: 'Back', branch_id: shop.branchId, purpose: 'store' } as const;
    await shop.call('inventory.saveWarehouse', { ...store, is_default: false, is_active: true });
    // Opening stock is kept apart by place: tea has had its first stock in the main store but none
    // at the back. The first pass adds 5 there, 10 + 5 = 15, and the second finds it done. `2 -
    // times` therefore expects one update and then none.
    for (const times of [1, 2]) {
      const { updated } = await bring(parseCsv('Code,Stock,Location\nT1,5,Back'));
      expect([updated, (await product('tea'))?.stock_on_hand]).toEqual([2 - times, 15]);
    }
    assertConsistent(shop.db);
  });

  // The first file had 3, 5 and 9, the second has 10, 0 and 9. Without an answer about the stock
  // nothing changes, and `other_stock` tells that two rows differ. With 'now', these two are set
  // to what the file says, also down to 0, and salt stays unchanged because its 9 agrees.
  it('corrects the stock that an earlier file brought only where somebody says that this one is right', async () => {
    await bring(parseCsv('Code,Name,Cost,Price,Stock\nT1,Tea,1,2.50,3\nR1,Rice,2,4,5\nS1,Salt,1,2,9'));
    const counted = parseCsv('Code,Stock\nT1,10\nR1,0\nS1,9');
    expect(await bring(counted)).toMatchObject({ unchanged: 3, other_stock: 2, remarks: { stock_stays: 2 } });
    const { rows, ...totals } = await bring(counted, { stock_in_file: 'now' });
    expect(totals).toMatchObject({ updated: 2, unchanged: 1, remarks: { stock_stays: 0 } });
    expect(rows[0]).toMatchObject({ changes: ['opening_stock'], stock: 10, location: 'Main Store' });
    const stock = await Promise.all(['tea', 'rice', 'salt'].map(product));
    expect(stock.map((row) => row?.stock_on_hand)).toEqual([10, 0, 9]);
    // Nothing was lost or gained: the first list was wrong.
    expect(count(`journal_lines WHERE posted_as = '5100'`)).toBe(0);
    // Compares what the shop has stored in its several tables, after the stock was corrected
    // without a loss or gain being posted.
    assertConsistent(shop.db);
  });

  // One list with two columns of stock is brought in once for each place, with the mapping telling
  // which column counts. Tea has 3 in the shop, and the 100 of the store must not end up as a
  // correction of these.
  it('leaves the stock of the shop where a list has that of the store beside it', async () => {
    const store = { code: 'B', name: 'Back', branch_id: shop.branchId, purpose: 'store' } as const;
    const places = await shop.call('inventory.saveWarehouse', {
      ...store,
      is_default: false,
      is_active: true,
    });
    const back = places.find(({ name }) => name === 'Back')!.id;
    const list = 'Code,Name,Cost,Price,Shop stock,Store stock\nT1,Tea,1,2.50,3,100';
    await bring(parseCsv(list), { columns: { opening_stock: 'shop_stock' }, warehouse_id: shop.warehouseId });
    // Both ways of correcting stock are tried, since either could take the 100 for a newer count
    // of the 3. Each time the row stays as it is and is mentioned in `stock_stays`.
    for (const stock_in_file of ['now', 'opening'] as const) {
      const columns = { opening_stock: 'store_stock' };
      const answer = await bring(parseCsv(list), { columns, warehouse_id: back, stock_in_file });
      expect(answer).toMatchObject({ unchanged: 1, other_stock: 0, remarks: { stock_stays: 1 } });
    }
    expect(await product('tea')).toMatchObject({ stock_on_hand: 3 });
  });

  // Tea starts with 5 and rice with 6, and two of each are sold. A corrected start of 50 for tea
  // then means 50 − 2 = 48 now. Rice was counted as 3 after the sale, and a count says more about
  // the present than any corrected start, so it stays at 3.
  it('corrects what goods had at the start, less what was sold since, but not what somebody has counted', async () => {
    const list = (stock: readonly number[]) =>
      parseCsv(`Code,Name,Cost,Price,Stock\nT1,Tea,1,2.50,${stock[0]}\nR1,Rice,2,4,${stock[1]}`);
    await bring(list([5, 6]));
    const till = tillOf(shop);
    const goods = [(await product('tea'))!, (await product('rice'))!] as const;
    await till.openShifts(['owner']);
    const lines = goods.map((one) => till.line(one, 2));
    // Two teas at 2.50 and two portions of rice at 4.00 come to 13.00, which has to be paid
    // exactly here.
    await till.sell(lines, [till.pay('cash', 1300)]);
    await shop.call('inventory.adjust', {
      ...{ product_id: goods[1].id, quantity: 3, set_to: true, reason: 'adjustment' },
    });
    const right = list([50, 60]);
    // The same correction twice: the first pass updates tea, and the second must find nothing left
    // to do. Otherwise 48 would be corrected again with each import of the same file.
    for (const updated of [1, 0])
      expect(await bring(right, { stock_in_file: 'opening' })).toMatchObject({ updated });
    expect(goods.map(till.stock)).toEqual([48, 3]);
    // More than there is can't be missing.
    await bring(list([1, 60]), { stock_in_file: 'opening' });
    // A start of 1 with 2 sold would leave −1. The stock ends at 0 instead.
    expect(goods.map(till.stock)).toEqual([0, 3]);
    assertConsistent(shop.db);
  });

  // With `keep_changes`, a cell counts only if it differs from the same cell in the last version
  // of the list. What is the same as then says nothing new, so the value in the shop wins, whoever
  // changed it. The list has no codes, which means that the goods must also be found again after
  // one of them was renamed in the shop.
  it('leaves what was changed here since the last import, where a corrected list says the same as then', async () => {
    const list = 'Item,Cost,Price,VAT,Qty\nTea,1,2.50,0%,10\nRice,2,4,0%,8\nSalt,1,2,0%,5';
    await bring(parseCsv(list));
    const [tea, rice] = [(await product('tea'))!, (await product('rice'))!];
    const usual = { sku: tea.sku, cost_price: 100, tax_rate_id: tea.tax_rate_id };
    await shop.call('products.save', { id: tea.id, ...usual, name: 'Green tea', selling_price: 300 });
    const buyer = buyerOf(shop);
    const bought = { product_id: rice.id, quantity: 8, unit_cost: 300 };
    // Eight more at 3.00 beside the eight at 2.00 bring the average cost to 2.50 and the stock to
    // 16. Both now differ from the list without anybody having typed them.
    await buyer.receive(await buyer.order([bought]), [8]);

    // Only two cells are new in the corrected list: the cost of tea and the price of salt.
    const corrected = parseCsv(list.replace('Salt,1,2,', 'Salt,1,2.20,').replace('Tea,1,', 'Tea,1.10,'));
    const { rows, ...totals } = await bring(corrected, { keep_changes: true });
    expect(totals).toMatchObject({ created: 0, updated: 2, changed_here: 2, other_stock: 0 });
    // Tea takes its new cost but not its old name or price, rice takes nothing, and salt takes its
    // price. Tea is therefore in both totals, `updated` and `changed_here`.
    expect(rows.map(({ changes }) => changes)).toEqual([['cost_price'], undefined, ['selling_price']]);
    expect(await product('tea')).toMatchObject({ name: 'Green tea', selling_price: 300, cost_price: 110 });
    expect(await product('rice')).toMatchObject({ cost_price: 250, stock_on_hand: 16 });
    // Or somebody wants those of the list back.
    expect(await bring(corrected)).toMatchObject({ updated: 2, changed_here: 2 });
    // Without `keep_changes` the cells that were left before are written too, so tea gets back the
    // name and the price of the list.
    expect(await product('tea')).toMatchObject({ name: 'Tea', selling_price: 250 });
    assertConsistent(shop.db);
  });

  // Goods without codes are known by their names, or by barcode and name. If the one thing that
  // identifies them is corrected, the row looks like new goods with a stock of 24, and the old
  // ones would stay beside them with 24 more.
  it.each([
    ['Item,Price,Qty\nCoka Cola,1,24\nSugar,2,24\nRice,4,8\nSalt,2,5', 'Coka', 'Coca'],
    [
      'Item,EAN,Price,Qty\nCoca Cola,4006381333931,1,24\nSugar,,2,24\nRice,,4,8\nSalt,,2,5',
      '4006381333931',
      '5000112637922',
    ],
  ])(
    'asks whether a corrected name or barcode is that of the same goods, which would be there twice',
    async (list, wrong, right) => {
      await bring(parseCsv(list));
      // The price changes along with the name or barcode, so the question can't rest on the rest
      // of the row being the same.
      const corrected = parseCsv(list.replace(wrong, right).replace(',1,24', ',1.20,24'));
      // A preview brings the suspicion back in `renamed`: which product it may be, what it was
      // called in the former file and what the row says now.
      const { renamed } = await bring(corrected, { preview: true });
      expect(renamed).toMatchObject([{ former: expect.stringContaining(wrong) }]);
      // The answer goes back as a map from the new text to the id of the product. With it the row
      // updates the old product, keeps its stock of 24 and asks nothing more.
      const same = Object.fromEntries(renamed.map(({ id, now }) => [now, id]));
      expect(await bring(corrected, { renamed: same })).toMatchObject({
        created: 0,
        updated: 1,
        renamed: [],
      });
      expect(await product(right)).toMatchObject({ name: 'Coca Cola', stock_on_hand: 24 });
      // Once answered, the corrected list is the known one. Bringing it in again needs no
      // `renamed` and changes nothing.
      expect(await bring(corrected)).toMatchObject({ unchanged: 4 });
    },
  );

  // The order of rows can't be relied on here, because the new list is sorted. Oil is gone and
  // bread has come, but nothing in their cells is alike, so only the two spellings of cola are put
  // to the person.
  it('asks the same of a list that was sorted since, but not of other goods that are new', async () => {
    const rows = ['Coka Cola,1,24', 'Sugar,2,24', 'Rice,4,8', 'Salt,2,5', 'Oil,9,3'];
    const listOf = (goods: readonly string[]) => parseCsv(['Item,Price,Qty', ...goods].join('\n'));
    await bring(listOf(rows));
    // Drops the last row, adds bread, corrects the spelling and sorts. Bread comes first now,
    // where the misspelt cola stood before.
    const next = [...rows.slice(0, -1), 'Bread,1.10,6'].map((row) => row.replace('Coka', 'Coca')).sort();
    const { renamed, created } = await bring(listOf(next), { preview: true });
    expect(renamed).toMatchObject([{ former: 'Coka Cola', now: 'Coca Cola' }]);
    // Until somebody answers, the renamed cola still counts as new, together with bread.
    expect(created).toBe(2);
  });

  // The supplier names two known goods by their barcodes and one that is new. Rum stands in the
  // own list but not in this one, which mustn't make the energy drink look like rum under another
  // name: a supplier's list leaves out whatever that supplier doesn't sell.
  it('takes new goods in the list of a supplier for none of those that the own list has there', async () => {
    const list = ['Cola,5449000000996,0.45,0.80', 'Fanta,5449000011527,0.45,0.80', 'Rum,,105,149'];
    await bring(parseCsv(['Item,EAN,Cost,Retail', ...list].join('\n')));
    const known = ['COLA CAN X24,5449000000996,0.50', 'FANTA X24,5449000011527,0.50'];
    const sent = ['Description,Barcode,Unit cost', ...known, 'ENERGY CAN X24,9002490100070,1.30'];
    expect(await bring(parseCsv(sent.join('\n')), { ...supplied, preview: true })).toMatchObject({
      created: 1,
      renamed: [],
    });
  });

  // The same rows get two answers. In the shop's own list, honey between the same neighbours and
  // at the same cost may be the jam renamed, so it asks. In a supplier's list, goods are simply
  // replaced by others.
  it('takes what a supplier sells in the place of other goods for new', async () => {
    const [tea, jam, rice] = ['Tea,4006381333931,1', 'Jam,4006381333948,2', 'Rice,5000112637922,3'] as const;
    const listOf = (...rows: string[]) => parseCsv(['Item,EAN,Cost', ...rows].join('\n'));
    await bring(listOf(tea, jam, rice), supplied);
    const next = listOf(tea, 'Honey,3270190123453,2', rice);
    // The text in `now` is the name followed by the barcode, and this is the key under which an
    // answer is expected.
    expect(await bring(next, { preview: true })).toMatchObject({ renamed: [{ now: 'Honey 3270190123453' }] });
    expect(await bring(next, { ...supplied, preview: true })).toMatchObject({ created: 1, renamed: [] });
  });

  // The first list has codes and the second has none, and its names stand under a heading that
  // must be mapped by hand. The third import adds one row to the second list, and this must not be
  // matched to the dog or cat food that is missing from it.
  it('takes new goods at the end of a second list for none of those in the first', async () => {
    await bring(parseCsv('Code,Item,Price,Qty\n101,Dog food,35,6\n102,Cat food,19,4'));
    const fish = 'Fish,Price,Qty\nNeon tetra,1.25,120\nAngelfish,6.25,8';
    const columns = { name: 'fish' };
    expect(await bring(parseCsv(fish), { columns })).toMatchObject({ created: 2 });
    const next = parseCsv(`${fish}\nClownfish,8.50,6`);
    expect(await bring(next, { columns, preview: true })).toMatchObject({ created: 1, renamed: [] });
  });

  // After the exchange each of the two soaps has the barcode that the list gives to the other one.
  // Looking up by barcode alone would raise the price of the wrong soap, so the goods must be
  // found by what the list's rows were matched with last time.
  it('knows goods of a list whose barcodes were exchanged here since, which others have by now', async () => {
    const [one, other] = ['4006381333931', '5000112637922'];
    const list = `Item,EAN,Price,Qty\nSmall soap,${one},1,10\nLarge soap,${other},1.80,5\nTea,,2,5`;
    await bring(parseCsv(list));
    const [small, large] = [(await product('small'))!, (await product('large'))!];
    // Three steps for two goods, because two of them can't have the same barcode at any moment.
    // The small soap first steps aside to '1', then the large one takes the free code, and then
    // the small one takes the other.
    const exchanged = [
      [small, '1'],
      [large, one],
      [small, other],
    ] as const;
    for (const [{ id, sku, name, cost_price, selling_price, tax_rate_id }, barcode] of exchanged) {
      const goods = { id, sku, name, cost_price, selling_price, tax_rate_id, barcode };
      await shop.call('products.save', goods);
    }

    const corrected = parseCsv(list.replace('soap,4006381333931,1,', 'soap,4006381333931,1.10,'));
    const repriced = await reprice(corrected, { preview: true, keep_changes: true });
    // The first row has the barcode that the large soap holds by now, yet it must reach the small
    // one and raise it to 1.10. The other two rows plan nothing.
    expect(repriced.rows.map(({ product_id, after }) => [product_id, after])).toMatchObject([
      [small.id, { selling_price: 110 }],
      [large.id, {}],
      [expect.any(Number), {}],
    ]);
    // The exchanged barcodes count as changes made here, which is why two rows are left in part
    // while the new price goes in. The small soap keeps its new barcode afterwards.
    expect(await bring(corrected, { keep_changes: true })).toMatchObject({ updated: 1, changed_here: 2 });
    const held = { id: small.id, selling_price: 110, barcode: other, stock_on_hand: 10 };
    expect(await product('small')).toMatchObject(held);
  });

  // The export has both the price and the markup that made it: 8.00 plus 25% is 10.00. Someone
  // changes the price to 12.00 and leaves the markup as it was. Applying the rule would give 10.00
  // again and lose the edit, so the cell that differs from the export has to win.
  it('takes a price that somebody has typed over that of a markup in an export', async () => {
    await bring(parseCsv('Name,Cost,Markup\nRice,8,25%\nSalt,1,50%'));
    const files = recordSavedFiles(shop);
    await shop.call('products.priceListCsv');
    const edited = parseCsv(files[0]!.text.replace('10.00', '12.00'));
    // Both tabs plan rows in their own way and are previewed with the same edited file, so they
    // must agree on which cell counts.
    for (const kind of ['importPrices', 'importBulk'] as const) {
      const answer = await shop.call(`products.${kind}`, { rows: edited, preview: true, keep_changes: true });
      expect(answer.rows[0]).toMatchObject({
        before: { selling_price: 1000 },
        after: { selling_price: 1200 },
      });
    }
  });

  // The rules gave 9.00 for rice and 3.50 for salt, and the shop then typed 9.50 and 3.90. The
  // file still has the old rules, only written otherwise. If '12.50%' were taken for something
  // other than '12.5%', the rule would look edited and wipe out the typed prices.
  it('leaves a price that was typed here, where a spreadsheet has written the former markup otherwise', async () => {
    await bring(parseCsv('Name,Cost,Markup,Markup amount\nRice,8,12.5%,\nSalt,1,,2.50\nTea,1,50%,'));
    const files = recordSavedFiles(shop);
    await shop.call('products.priceListCsv');
    await reprice(parseCsv('Name,Price\nRice,9.50\nSalt,3.90'));
    // The order of the two replacements matters: once '12.5%' has become '12.50%', a search for
    // '2.50' could hit the middle of it and spoil the percentage.
    const saved = parseCsv(files[0]!.text.replace('2.50', '2.5').replace('12.5%', '12.50%'));
    // All three rows stay as they are, and two of them because of the typed prices. Tea was never
    // touched.
    const asked = { changed_here: 2, unchanged: 3 };
    expect(await reprice(saved, { preview: true, keep_changes: true })).toMatchObject(asked);
    expect(await bring(saved, { preview: true, keep_changes: true })).toMatchObject(asked);
  });

  // A file that came in through the tab of prices must be remembered like one from the tab of
  // products. The list's 2.70 for tea was brought in there, so when the other tab sees it again it
  // is old news and the 3.00 typed since stays. Only the price of rice is new.
  it('knows the own list again, whichever tab it went through', async () => {
    const list = 'Name,Cost,Price,Stock\nTea,1,2.50,10\nRice,2,4,8\nSalt,1,2,5';
    await bring(parseCsv(list));
    const raised = list.replace('2.50', '2.70');
    expect(await reprice(parseCsv(raised), { keep_changes: true })).toMatchObject({ changed: 1 });
    await reprice([{ sku: (await product('tea'))!.sku, selling_price: '3.00' }]);
    const again = parseCsv(raised.replace('Rice,2,4,', 'Rice,2,4.40,'));
    expect(await bring(again, { keep_changes: true })).toMatchObject({ updated: 1, changed_here: 1 });
    expect(await product('tea')).toMatchObject({ selling_price: 300 });
  });

  // The tab of prices takes 2.70 from the corrected list but not the name, the barcode or the
  // unit. If the whole file were remembered as brought in, these cells would look unchanged next
  // time and never arrive.
  it('brings in the names and barcodes that were corrected in the own list, also after its prices came in alone', async () => {
    const list = 'Name,SKU,Barcode,Unit,Price\nTae,T1,,Piece,2.50\nRice,R1,,Piece,4\nSalt,S1,,Piece,2';
    await bring(parseCsv(list));
    const corrected = parseCsv(
      list
        .replace('Tae,T1,,Piece,2.50', 'Tea,T1,4006381333931,Box,2.70')
        .replace('S1,,', 'S1,5000112637922,'),
    );
    expect(await reprice(corrected, { keep_changes: true })).toMatchObject({ changed: 1 });
    // Tea still gets its name and barcode, and salt its barcode. Nothing counts as changed here,
    // although the shop differs from the file in these cells, because nobody in the shop changed
    // them.
    expect(await bring(corrected, { keep_changes: true })).toMatchObject({ updated: 2, changed_here: 0 });
    expect(await product('T1')).toMatchObject({ name: 'Tea', barcode: '4006381333931', selling_price: 270 });
  });

  // Twelve lists from elsewhere come between two versions of the shop's own. In the second case
  // they even have the same headings, so neither the headings nor the number of files since can
  // decide which former version belongs to the corrected list.
  it.each([
    ['a list of their own', 'Item,SKU,Net cost', ''],
    ['the same template', 'Name,SKU,Cost,Price,Stock', ',,'],
  ])('knows the own list again after a year of suppliers’ prices in %s', async (_, headings, rest) => {
    const list = 'Name,SKU,Cost,Price,Stock\nTea,T1,1,2.50,10\nRice,R1,2,4,8\nSalt,S1,1,2,5';
    await bring(parseCsv(list));
    // Runs from 11 to 22, which makes costs of 1.11 up to 1.22. No two months are the same, so
    // each list is a version of its own. `rest` fills the columns that the template has but the
    // supplier leaves empty.
    for (const month of Array.from({ length: 12 }, (_, n) => n + 11)) {
      const costs = [`Tea,T1,1.${month}`, `Rice,R1,2.${month}`, `Salt,S1,1.${month}`];
      await reprice(parseCsv([headings, ...costs.map((row) => row + rest)].join('\n')));
    }
    const corrected = parseCsv(list.replace('2.50', '2.70'));
    // The price of tea is the one new cell. The costs of all three goods differ from the list only
    // because of the supplier, so the last one of 1.22 stays, and tea is counted in both totals.
    expect(await bring(corrected, { keep_changes: true })).toMatchObject({ updated: 1, changed_here: 3 });
    expect(await product('tea')).toMatchObject({ cost_price: 122, selling_price: 270 });
  });

  // Oil came in through a file with one row, and its price was then raised to 6.00 in the shop.
  // When the full list includes oil at 5.00 for the first time, that isn't news: the small file
  // said it already.
  it('leaves the price typed for new goods that came alone, after a supplier’s list', async () => {
    const own = 'Name,SKU,Cost,Price\nTea,T1,1,2.50\nRice,R1,2,4\nSalt,S1,1,2';
    const oil = 'Oil,O1,3,5';
    await bring(parseCsv(own));
    await reprice(parseCsv('Item,SKU,Net cost\nTea,T1,1.10\nRice,R1,2.10\nSalt,S1,1.20'));
    await bring(parseCsv(`Name,SKU,Cost,Price\n${oil}`));
    const { id, name, sku, cost_price } = (await product('oil'))!;
    await shop.call('products.save', { id, name, sku, cost_price, selling_price: 600 });
    const corrected = parseCsv([own.replace('2.50', '2.70'), oil].join('\n'));
    // Tea gets its new price. The four that are left in part are the three costs from the supplier
    // and the typed price of oil.
    expect(await bring(corrected, { keep_changes: true })).toMatchObject({ updated: 1, changed_here: 4 });
    expect(await product('oil')).toMatchObject({ cost_price: 300, selling_price: 600 });
  });

  // This list has its names under a heading for descriptions, has three goods with the same name,
  // and one row without a code. The edited export gives each paint a name of its own, built from
  // its cost, and the own list must not undo that later.
  it('takes the corrected names of an own list that calls them descriptions, and not those from before', async () => {
    const own = `Code,Description,Barcode,Cost,Price\nP1,Paint,6001230001014,10,20\nP2,Paint,,11,21
,Paint,6001230001038,12,22\nE1,Elbow coper,,1,2`;
    await bring(parseCsv(own));
    const files = recordSavedFiles(shop);
    await shop.call('products.exportCsv');
    const edited = parseCsv(files[0]!.text).map((row) =>
      row.name === 'Paint' ? { ...row, name: `Paint ${row.cost_price}`, selling_price: '30' } : row,
    );
    expect(await bring(edited, { keep_changes: true })).toMatchObject({ updated: 3 });
    const corrected = parseCsv(own.replace('coper', 'copper'));
    // The one letter corrected in the own list updates the elbow. The three paints still have
    // their former names in it, which are the same as before and therefore old. No description is
    // stored, since that column was used up as the name.
    expect(await bring(corrected, { keep_changes: true })).toMatchObject({ updated: 1, changed_here: 3 });
    expect(await product('E1')).toMatchObject({ name: 'Elbow copper', description: null });
    expect(await product('P2')).toMatchObject({
      name: 'Paint 11.00',
      selling_price: 3000,
      description: null,
    });
  });

  // Several files come between two versions of the own list: oil alone, a cut-down export with
  // other headings, and jam alone. The last list joins all the goods, and its former state has to
  // be put together from the files that belong to it.
  it('goes on from the own list with new goods that came alone, after an export with other headings', async () => {
    const own = 'Name,SKU,Cost,Price\nTea,T1,1,2.50\nRice,R1,2,4\nSalt,S1,1,2';
    const [oil, jam] = ['Oil,O1,3,5', 'Jam,J1,2,3'];
    await bring(parseCsv(own));
    const files = recordSavedFiles(shop);
    await shop.call('products.priceListCsv');
    // Keeps two columns and renames one, as someone might before sending it back. With so few
    // cells, the export can be told only by its codes and prices.
    const rows = parseCsv(files[0]!.text).map(({ sku, selling_price }) => ({ sku, retail: selling_price }));
    await bring(parseCsv(`Name,SKU,Cost,Price\n${oil}`));
    await reprice(
      rows.map((row) => (row.sku === 'T1' ? { ...row, retail: '3' } : row)),
      { columns: { selling_price: 'retail' }, keep_changes: true },
    );
    await bring(parseCsv(`Name,SKU,Cost,Price\n${jam}`));
    const corrected = parseCsv([own.replace('R1,2,4', 'R1,2,4.20'), oil, jam].join('\n'));
    // Rice takes 4.20. Tea stays at the 3.00 that came with the edited export, because the own
    // list has said 2.50 from the start.
    expect(await bring(corrected, { keep_changes: true })).toMatchObject({ updated: 1, changed_here: 1 });
    expect(await product('tea')).toMatchObject({ selling_price: 300 });
  });

  // Oil and jam were entered by hand, so of all the files only the export has them. The corrected
  // own list now has five goods, and the export covers all of them, while the former own list
  // covers three. Taking the export as the former version would make tea's 2.50 look like an edit
  // of its 3.00.
  it('goes on from the own list also where an export since then knows more of its goods', async () => {
    const own = 'Name,SKU,Cost,Price\nTea,T1,1,2.50\nRice,R1,2,4\nSalt,S1,1,2';
    await bring(parseCsv(own));
    for (const name of ['Oil', 'Jam'])
      await shop.call('products.save', { name, sku: name, cost_price: 200, selling_price: 300 });
    await reprice([{ sku: 'T1', price: '3' }]);
    recordSavedFiles(shop);
    await shop.call('products.exportCsv');
    const corrected = parseCsv(`${own.replace('R1,2,4', 'R1,2,4.20')}\nOil,Oil,2,3\nJam,Jam,2,3`);
    expect(await bring(corrected, { keep_changes: true })).toMatchObject({ updated: 1, changed_here: 1 });
    expect(await product('tea')).toMatchObject({ selling_price: 300 });
  });

  // Tea goes from 2.50 to 1.90 and back to 2.50. The last list must be compared with the one just
  // before it, in which tea was 1.90. Compared with the first, which has the same 2.50, the change
  // would be missed and the offer would never end.
  it('takes a price that returns to what it was, though a supplier’s list came in between', async () => {
    const own = (tea: string, rice: string) =>
      parseCsv(`Name,SKU,Cost,Price\nTea,T1,1,${tea}\nRice,R1,2,${rice}`);
    const costs = (tea: string) =>
      reprice(parseCsv(`Item,SKU,Net cost\nTea,T1,${tea}\nRice,R1,2.10`), { keep_changes: true });
    await bring(own('2.50', '4'));
    await costs('1.10');
    await bring(own('1.90', '4.20'), { keep_changes: true });
    await costs('1.20');
    await bring(own('2.50', '4.20'), { keep_changes: true });
    // The cost is the supplier's last one of 1.20, although each own list says 1. Only the price
    // followed the own list.
    expect(await product('tea')).toMatchObject({ cost_price: 120, selling_price: 250 });
  });

  // The prices of tea and rice run through 2.50/4, 2/4, 2.50/3 and 2.50/4. The fourth list is the
  // same as the first, cell by cell, and still has to bring rice back from 3 to 4. Six goods that
  // never change make all versions look much alike.
  it('ends an offer as the next version of the list says, also where another one begins', async () => {
    const list = (tea: string, rice: string) => {
      const others = Array.from({ length: 6 }, (_, n) => `Goods ${n},G${n},1,${n + 2}`);
      return parseCsv(['Name,SKU,Cost,Price', `Tea,T1,1,${tea}`, `Rice,R1,2,${rice}`, ...others].join('\n'));
    };
    const bringOffer = async (tea: string, rice: string) => {
      // Each step is purely the list's doing, so nothing may be reported as changed in the shop,
      // even though some prices equal those of an older version.
      expect(await bring(list(tea, rice), { keep_changes: true })).toMatchObject({ changed_here: 0 });
      const goods = await Promise.all(['tea', 'rice'].map(product));
      expect(goods.map((row) => row?.selling_price)).toEqual([Number(tea) * 100, Number(rice) * 100]);
    };
    await bringOffer('2.5', '4');
    await bringOffer('2', '4');
    await bringOffer('2.5', '3');
    await bringOffer('2.5', '4');
  });

  // After a sale came in through an edited export, a file arrives with the prices from before it.
  // That can mean that the sale is over, or that someone edited an old copy without knowing of the
  // sale. The cells are the same in both cases, so only a person can tell.
  it('asks whether the prices of a sale were set back in an export, or an older copy of it comes', async () => {
    await bring(parseCsv('Name,SKU,Cost,Price\nBoots,B1,20,60\nShoes,S1,10,40\nSocks,S2,1,3\nLaces,L1,1,2'));
    const files = recordSavedFiles(shop);
    await shop.call('products.exportCsv');
    const before = files[0]!.text;
    const rest = { keep_changes: true, set_back: null };
    const sale = before.replace('60.00', '45.00').replace('40.00', '30.00');
    // With `set_back` null nothing has been answered yet, and for the sale itself nothing needs to
    // be: its prices differ from those of the export, so they are plain edits.
    expect(await bring(parseCsv(sale), rest)).toMatchObject({ applied: true, updated: 2 });
    await reprice([{ sku: 'S2', price: '3.50' }]);

    const after = parseCsv(before.replace('2.00', '2.20'));
    // Built from the export before the sale with one new price, for the laces. Boots at 60 and
    // shoes at 40 fit that export exactly, which raises the question, and nothing is written.
    expect(await bring(after, rest)).toMatchObject({ applied: false, set_back: null });
    const asOlder = await bring(after, { ...rest, set_back: false, preview: true });
    // Read as an old copy, only the laces change. Boots and shoes keep their sale prices and socks
    // the price typed since, which makes three.
    expect(asOlder).toMatchObject({ updated: 1, changed_here: 3 });
    const asSetBack = await bring(after, { ...rest, set_back: true });
    // Read as the end of the sale, boots and shoes go back as well. Socks at 3.50 were no part of
    // the sale, so they stay under either answer.
    expect(asSetBack).toMatchObject({ applied: true, updated: 3, changed_here: 1 });
    const goods = await Promise.all(['B1', 'S1', 'S2', 'L1'].map(product));
    expect(goods.map((row) => row?.selling_price)).toEqual([6000, 4000, 350, 220]);
  });

  // The export is made while the supplier's costs are 1.20 and 2.20, so it has the very numbers
  // that the last list brings. That list must be compared with the supplier's own former one, with
  // 0.90 and 1.90. Against the export it would seem to say nothing new, and the costs of the offer
  // would remain.
  it('ends the offer of a supplier, though an export from before it says the same as the list by now', async () => {
    const costs = (tea: string, rice: string) => {
      const rows = [`Tea,T1,${tea}`, `Rice,R1,${rice}`, 'Salt,S1,1.10', 'Soap,S2,1.40', 'Oil,O1,3'];
      return reprice(parseCsv(['Name,SKU,Cost', ...rows].join('\n')), { keep_changes: true });
    };
    await bring(
      parseCsv('Name,SKU,Cost,Price\nTea,T1,1,2.50\nRice,R1,2,4\nSalt,S1,1,2\nSoap,S2,1,3\nOil,O1,3,5'),
    );
    await costs('1.20', '2.20');
    recordSavedFiles(shop);
    await shop.call('products.priceListCsv');
    await costs('0.90', '1.90');
    expect(await costs('1.20', '2.20')).toMatchObject({ changed: 2, changed_here: 0 });
  });

  // Both lists have the same three headings, but they share one product out of many. The second
  // supplier set its cost to 1.20. When the first list returns with 1 for it, this is what that
  // list said before, so it isn't written over the other supplier's cost.
  it('leaves the cost of another supplier, whose list has the same headings and few of the same goods', async () => {
    // The cost follows the place in the list, from 2 upwards, so G3 in the first list costs 5
    // before it is raised to 5.50. The shared product comes last with a cost of its own.
    const list = (from: number, to: number, cost: string) => {
      const goods = Array.from({ length: to - from }, (_, n) => `Goods ${n + from},G${n + from},${n + 2}`);
      return parseCsv(['Name,SKU,Cost', ...goods, `Shared,S1,${cost}`].join('\n'));
    };
    await bring(list(0, 12, '1'));
    await bring(list(20, 24, '1.20'), { keep_changes: true });
    const raised = list(0, 12, '1').map((row) => (row.sku === 'G3' ? { ...row, cost: '5.50' } : row));
    expect(await bring(raised, { keep_changes: true })).toMatchObject({ updated: 1, changed_here: 1 });
    expect(await product('Shared')).toMatchObject({ cost_price: 120 });
  });

  // Six of the eight rows are empty here. If they counted as rows that are missing from the former
  // version, two goods out of eight would be too few to know the list again, and the cost typed
  // for tea would be lost.
  it('knows a list again that has more titles and empty rows than goods', async () => {
    const list = 'Item,Cost,Price\n,,\n,,\nTea,1,2.50\n,,\n,,\nRice,2,4\n,,';
    await bring(parseCsv(list, { blankRows: true }));
    await reprice([{ name: 'Tea', cost: '1.30' }]);
    const corrected = parseCsv(list.replace('Rice,2,4', 'Rice,2,4.40'), { blankRows: true });
    expect(await bring(corrected, { keep_changes: true })).toMatchObject({ updated: 1, changed_here: 1 });
    expect(await product('tea')).toMatchObject({ cost_price: 130 });
  });

  // There is no former list of this supplier, so none of its cells can be old. Tea's cost of 1 is
  // the same as in the first file and in the export, but it comes from someone else now and has to
  // replace the 1.20.
  it('takes all costs of the first list of a supplier, also where an export had the same', async () => {
    const [tea, rice] = ['4006381333931', '5000112637922'];
    await bring(parseCsv(`Name,EAN,Cost,Price\nTea,${tea},1,2.50\nRice,${rice},2,4`));
    recordSavedFiles(shop);
    await shop.call('products.exportCsv');
    await reprice([{ name: 'Tea', cost: '1.20' }]);
    const sheet = parseCsv(`Item,EAN,Cost\nBlack leaves 20 x 2g,${tea},1\nBasmati long,${rice},2.20`);
    expect(await reprice(sheet, { keep_changes: true })).toMatchObject({ changed: 2, changed_here: 0 });
  });

  // The two exports differ only in product 610, which lies in the second part of the file, as
  // parts have 500 rows here. Judged by its first part, the edited file fits either export. If the
  // newer one were chosen, the old price of 611.50 would look like an edit and replace the 999.
  it('knows an older export again by a price far down, though its first part is like the newer one', async () => {
    const goods = Array.from({ length: 620 }, (_, n) => `Goods ${n},${n + 1}.50`);
    await bring(parseCsv(['Name,Price', ...goods].join('\n')));
    const files = recordSavedFiles(shop);
    await shop.call('products.priceListCsv');
    const last = await product('Goods 610');
    await reprice([{ sku: last!.sku, selling_price: '999' }]);
    await shop.call('products.priceListCsv');

    const edited = parseCsv(files[0]!.text).map((row) =>
      row.name === 'Goods 3' ? { ...row, selling_price: '5' } : row,
    );
    const part = { preview: true, keep_changes: true, expected_rows: edited.length };
    // The first part goes along with a sample of rows from the whole file. This lets the choice of
    // the former version be made at the start, before the second part has been sent.
    const first = await reprice(edited.slice(0, 500), { ...part, sample: tellingRows(edited) });
    const { check, rows } = await reprice(edited.slice(500), { ...part, check: first.check });
    expect(rows).toHaveLength(620);
    // Writes what both parts have planned: no rows any more, only the check and the number of rows
    // that it should have seen. The price of product 3 changes and that of product 610 stays.
    expect(await reprice([], { check, expected_rows: 620 })).toMatchObject({ changed: 1, changed_here: 1 });
    expect(await product('Goods 610')).toMatchObject({ selling_price: 99_900 });
  });

  // An export is a snapshot of the shop, and its edited copy is compared with that snapshot. Tea's
  // new 2.50 is an edit even though an older list had the same price, while rice's 4.00 is what
  // the export said and gives way to the 4.50 typed since.
  it.each(['products', 'prices'] as const)(
    'takes what somebody has edited in an export of %s, and leaves what was changed here since',
    async (kind) => {
      const list = 'Name,Cost price,Selling price,Stock\nTea,1,2.50,10\nRice,2,4,8\nSalt,1,2,0';
      await bring(parseCsv(list));
      await reprice([{ name: 'Tea', selling_price: '1.99' }]);
      const files = recordSavedFiles(shop);
      await shop.call(kind === 'products' ? 'products.exportCsv' : 'products.priceListCsv');

      const till = tillOf(shop);
      const [tea, rice, salt] = await Promise.all(['tea', 'rice', 'salt'].map(product));
      await till.openShifts(['owner']);
      await till.sell([till.line(rice!, 2)], [till.pay('cash', 800)]);
      await reprice([{ name: 'Rice', price: '4.50' }]);
      await shop.call('products.delete', { id: salt!.id });
      // The price from before the offer, which the first list had too.
      const edited = parseCsv(files[0]!.text.replace('1.99', '2.5'));
      // The tab of products also counts salt, which was deleted after the export and stays so. The
      // tab of prices has only the price of rice to leave.
      const asked = { changed_here: kind === 'products' ? 2 : 1 };
      if (kind === 'products')
        expect(await bring(edited, { keep_changes: true })).toMatchObject({
          ...{ ...asked, created: 0, updated: 1, other_stock: 0 },
        });
      else expect(await reprice(edited, { keep_changes: true })).toMatchObject({ ...asked, changed: 1 });
      expect(await product('tea')).toMatchObject({ selling_price: 250 });
      // Rice had 8 when it was exported and 6 after the sale. The 8 in the file is no correction,
      // so 6 remains and `other_stock` is 0.
      expect(await product('rice')).toMatchObject({ selling_price: 450, stock_on_hand: 6 });

      // The export has said nothing of the shop's own list.
      const corrected = parseCsv(list.replace('Tea,1,', 'Tea,1.10,'));
      const answer = await bring(corrected, { keep_changes: true });
      // The own list still has 4 for rice and still names salt. Both are as in its former version,
      // so rice keeps its price and no salt is created again. Tea is the same product as before,
      // now with a cost of 1.10.
      expect(answer).toMatchObject({ created: 0, updated: 1, changed_here: 2 });
      expect(await product('tea')).toMatchObject({ id: tea!.id, cost_price: 110 });
      assertConsistent(shop.db);
    },
  );

  // People tidy an export before they send it back. Each case alters the columns in its own way:
  // none, only names and prices, other headings, or an extra column of pack sizes that must not
  // divide the prices by 6.
  it.each<[string, (row: Record<string, string>) => Record<string, string>]>([
    ['as it is', (row) => row],
    [
      'without the columns that nobody needs',
      ({ name = '', selling_price = '' }) => ({ name, selling_price }),
    ],
    [
      'with other headings',
      ({ name = '', cost_price = '', selling_price = '' }) => ({
        ...{ item: name, cost: cost_price, retail_price: selling_price },
      }),
    ],
    [
      'with pack sizes beside the prices of single pieces',
      ({ name = '', cost_price = '', selling_price = '' }) => ({
        ...{ name, cost_price, selling_price, pack_size: '6' },
      }),
    ],
  ])('knows an export again %s, also where there is a newer one', async (_, tidied) => {
    await bring(
      parseCsv('Name,Cost,Price,Stock\nTea,1,2.50,9\nRice,2,4,8\nSalt,1,2,0\nSoap,1,3,5\nOil,3,9,5'),
    );
    const files = recordSavedFiles(shop);
    // Two exports with changes before, between and after them. Rice and oil differ between the
    // two, soap changes after the second, and oil gets another name at the end. Each edited file
    // has to be compared with the export that it came from.
    await shop.call('products.exportCsv');
    await reprice(parseCsv('Name,Price\nRice,4.50\nOil,9.90'));
    await shop.call('products.exportCsv');
    await reprice([{ name: 'Soap', price: '3.30' }]);
    const { id, sku, cost_price, selling_price, tax_rate_id } = (await product('oil'))!;
    const renamed = { id, sku, cost_price, selling_price, tax_rate_id, name: 'Olive oil' };
    await shop.call('products.save', renamed);

    const [older, newer] = files.map(({ text }) => text) as [string, string];
    // Replaces the last place in the line of that product where the old price follows a comma.
    // With a single group in the pattern, a replacement such as '$12.20' is read as the first
    // group followed by 2.20.
    const edited = (text: string, name: string, was: string, price: string) =>
      text.replace(new RegExp(`(^${name},.*,)${was}`, 'm'), `$1${price}`);
    const first = parseCsv(edited(older, 'Tea', '2.50', '2.20')).map(tidied);
    // In the older file only tea was edited. Rice, oil and soap have moved on in the shop since
    // then, and these are the three that are left.
    const totals = { created: 0, updated: 1, changed_here: 3 };
    expect(await bring(first, { keep_changes: true })).toMatchObject(totals);
    // One of them back to the price that the older file had.
    const second = edited(edited(newer, 'Rice', '4.50', '4.00'), 'Soap', '3.00', '3.10');
    // Leaves out a whole line too. Goods that are missing from a file aren't touched, so salt
    // keeps its price of 2.00 below.
    const rows = parseCsv(second.replace(/^Salt.*\n/m, '')).map(tidied);
    expect(await bring(rows, { keep_changes: true })).toMatchObject({
      ...totals,
      updated: 2,
      changed_here: 2,
    });
    // Tea kept the 2.20 of the first file, though the second still had 2.50. Soap went to 3.10,
    // because the cell was edited, although the shop had typed 3.30 meanwhile.
    const held = await shop.call('products.list', { sort: 'name' });
    expect(held.rows.map((row) => [row.name, row.selling_price])).toEqual([
      ['Olive oil', 990],
      ['Rice', 400],
      ['Salt', 200],
      ['Soap', 310],
      ['Tea', 220],
    ]);
  });

  // The same copy is edited twice, with a price typed in the shop between the two. The second
  // time, tea's 2.20 is what that copy said before, so the shop's 2.30 wins. The later export has
  // other stock and the old price of 2.50, and compared with it 2.20 would seem to be new.
  it('leaves what was changed between two edits of an export, though there is a newer one with less stock', async () => {
    await bring(parseCsv('Name,Cost,Price,Stock\nTea,1,2.50,9\nRice,2,4,8'));
    const files = recordSavedFiles(shop);
    await shop.call('products.exportCsv');
    const till = tillOf(shop);
    await till.openShifts(['owner']);
    const lines = [till.line((await product('tea'))!, 1), till.line((await product('rice'))!, 1)];
    await till.sell(lines, [till.pay('cash', 650)]);
    await shop.call('products.exportCsv');

    const once = files[0]!.text.replace('2.50', '2.20');
    await bring(parseCsv(once), { keep_changes: true });
    await reprice([{ name: 'Tea', price: '2.30' }]);
    const twice = parseCsv(once.replace('4.00', '4.40'));
    expect(await bring(twice, { keep_changes: true })).toMatchObject({ updated: 1, changed_here: 1 });
    // One of each was sold, so 8 and 7 remain. The 9 and 8 in the edited copy are those of the
    // first export and correct nothing.
    expect(await product('tea')).toMatchObject({ selling_price: 230, stock_on_hand: 8 });
    expect(await product('rice')).toMatchObject({ selling_price: 440, stock_on_hand: 7 });
  });

  // Opened as numbers, '00302' loses its zeros, a long barcode becomes 4.00590E+12, and '12E3' is
  // taken for 12000 and written as 1.20E+04. As the names change in the same edit, neither the
  // code nor the name is left whole. The goods must be found by what the export had in these
  // cells.
  it.each([
    ['the whole list', (lines: string[]) => lines],
    ['what they have changed alone', ([headings, ...lines]: string[]) => [headings, ...lines.slice(0, 2)]],
  ])(
    'knows renamed goods again where a spreadsheet has cut the codes of an export, and people bring back %s',
    async (_, kept) => {
      await bring(
        parseCsv(
          'Name,SKU,EAN,Price,Qty\nA cheese,00302,,12.90,4\nA cream,00401,4005900036667,2.45,9\nOil,12E3,,9,5\nRice,R1,,4,8\nTea,T1,,2,6',
        ),
      );
      const files = recordSavedFiles(shop);
      await shop.call('products.exportCsv');
      const edited = files[0]!.text
        .replace('A cheese,00302', 'Young Gouda,302')
        .replace('A cream,00401,4005900036667', 'Hand balm,401,4.00590E+12')
        .replace('12E3', '1.20E+04');
      // The second case keeps the headings and the first two lines, which are the renamed goods
      // because their former names begin with A. The added row is new and has a code much like the
      // cut ones.
      const rows = parseCsv([...kept(edited.split('\n')), 'Salt,403'].join('\n'));
      expect(await bring(rows)).toMatchObject({ created: 1, updated: 2, errors: 0 });
      // The codes in the shop stay whole: the shortened forms find the goods but aren't written
      // over what they came from.
      expect(await product('gouda')).toMatchObject({ sku: '00302', stock_on_hand: 4 });
      expect(await product('balm')).toMatchObject({ sku: '00401', barcode: '4005900036667' });
    },
  );

  // The export names a rate and a supplier that have been renamed since. A cell that is as it was
  // exported still means the same rate and supplier, so it causes no error and changes nothing.
  // Tea ends up with 21, the present value of that rate.
  it('takes an edited export though its tax rate and supplier have another name by now', async () => {
    const rates = await shop.call('settings.saveTaxRate', { name: 'VAT 20%', rate: 20, is_default: true });
    const { id: rate } = rates.find(({ is_default }) => is_default)!;
    const supplier = await shop.call('suppliers.save', { name: 'Sun' });
    await bring(parseCsv('Name,Cost,Price,VAT,Supplier\nTea,1,2.50,20%,Sun\nRice,2,4,20%,Sun'));
    const files = recordSavedFiles(shop);
    await shop.call('products.exportCsv');
    await shop.call('settings.saveTaxRate', { id: rate, name: 'VAT 21%', rate: 21 });
    await shop.call('suppliers.save', { id: supplier.id, name: 'Sun & Son' });

    const edited = files[0]!.text.replace('2.50', '2.70');
    expect(await bring(parseCsv(edited))).toMatchObject({ updated: 1, unchanged: 1, errors: 0 });
    const held = { selling_price: 270, tax_rate: 21, supplier_id: supplier.id };
    expect(await product('tea')).toMatchObject(held);
    // What somebody has typed must be known.
    const typed = parseCsv(edited.replace('VAT 20%', 'VAT 19%'));
    expect(await bring(typed, { preview: true })).toMatchObject({ errors: 1 });
  });

  // A change in percent is applied to the price in the shop, not to the one in the file: rice was
  // raised to 5.00 after the export, and 10% more gives 5.50. Applied twice, a file would raise
  // prices twice, so it has to be known which export has already been used.
  it('raises the prices of an export by the change that somebody has written beside them, and once for each export', async () => {
    await bring(parseCsv('Name,SKU,Cost,Price\nTea,T1,1,2.50\nRice,R1,2,4\nSalt,S1,1,2'));
    const files = recordSavedFiles(shop);
    await shop.call('products.priceListCsv');
    await reprice([{ sku: 'R1', price: '5' }]);
    const raise = (file: number) =>
      parseCsv(files[file]!.text).map((row) => ({ ...row, change: row.sku === 'S1' ? '' : '+10%' }));
    const raised = raise(0);
    // Rice is in both totals, as its price differs from the export and is raised all the same. The
    // empty cell for salt means no change.
    expect(await reprice(raised, { keep_changes: true })).toMatchObject({ changed: 2, changed_here: 1 });
    const prices = async () =>
      Promise.all(['tea', 'rice', 'salt'].map(async (name) => (await product(name))!.selling_price));
    expect(await prices()).toEqual([275, 550, 200]);
    expect(await reprice(raised, { keep_changes: true })).toMatchObject({ changed: 0 });
    expect(await prices()).toEqual([275, 550, 200]);
    await shop.call('products.priceListCsv');
    // A new export may carry a new raise: 2.75 becomes 3.025, rounded to 3.03, and 5.50 becomes
    // 6.05. The rows of the first export still do nothing when they come once more after that.
    expect(await reprice(raise(1), { keep_changes: true })).toMatchObject({ changed: 2 });
    expect(await reprice(raised, { keep_changes: true })).toMatchObject({ changed: 0 });
    expect(await prices()).toEqual([303, 605, 200]);
  });

  // The export and the own list have the same goods and prices, and differ only in their headings.
  // The edited export brings 2.70 for tea. Had this been filed as a version of the own list, that
  // list's 2.50 would later look like a correction and undo it.
  it('tells an export from the own list by its headings, where both say the same', async () => {
    const list = 'Name,SKU,Cost,Price\nTea,T1,1,2.50\nRice,R1,2,4';
    const [salt, soap] = ['Salt,S1,1,2', 'Soap,S2,1,3'];
    await bring(parseCsv(list));
    const files = recordSavedFiles(shop);
    await shop.call('products.priceListCsv');
    await bring(parseCsv(`Name,SKU,Cost,Price\n${salt}`));
    const edited = parseCsv(files[0]!.text.replace('2.50', '2.70'));
    expect(await reprice(edited, { keep_changes: true })).toMatchObject({ changed: 1 });

    // The own list has never had the new price.
    await bring(parseCsv(`Name,SKU,Cost,Price\n${soap}`));
    const corrected = parseCsv([list.replace('2,4', '2,4.40'), salt, soap].join('\n'));
    expect(await bring(corrected, { keep_changes: true })).toMatchObject({ updated: 1, changed_here: 1 });
    expect(await product('tea')).toMatchObject({ selling_price: 270 });
  });

  // Both barcodes begin alike, so a spreadsheet turns them into the same 4.00638E+12. They can't
  // tell tea from rice, nor may they count as a duplicate in the file. The names decide, and the
  // whole barcode stays in the shop.
  it('knows goods by their names where a spreadsheet has shortened the barcodes, and nobody kept the codes', async () => {
    await bring(parseCsv('Name,EAN,Price\nTea,4006381333931,2.50\nRice,4006381333948,4'));
    const edited = parseCsv('name,barcode,selling_price\nTea,4.00638E+12,2.70\nRice,4.00638E+12,4.00');
    expect(await bring(edited)).toMatchObject({ created: 0, updated: 1, errors: 0 });
    expect(await product('tea')).toMatchObject({ barcode: '4006381333931', selling_price: 270 });
  });

  // Starting with 10 and 8, two of each are sold before the export and two more after it. The
  // export thus has 8 and 6, and the shop holds 6 and 4 when the file returns with 7 for tea. Said
  // to be the stock now, tea becomes 7. Said to be that of the export, the later sale is taken
  // off: 7 − 2 = 5.
  it.each([
    ['now', 7],
    ['opening', 5],
  ] as const)('corrects only the stock that somebody has edited in an export: as %s', async (said, left) => {
    await bring(parseCsv('Name,Cost,Price,Qty\nTea,1,2.50,10\nRice,2,4,8'));
    const till = tillOf(shop);
    const goods = [(await product('tea'))!, (await product('rice'))!] as const;
    await till.openShifts(['owner']);
    // A function, because the same sale happens twice and each needs lines of its own.
    const lines = () => goods.map((one) => till.line(one, 2));
    await till.sell(lines(), [till.pay('cash', 1300)]);
    const files = recordSavedFiles(shop);
    await shop.call('products.exportCsv');
    // A spreadsheet may write all of its numbers with decimals.
    const stockIn = ({ name, stock }: Record<string, string>) => (name === 'Tea' ? '7' : `${stock}.00`);
    // Rice becomes '6.00' where the export had 6. The same quantity in another notation is no
    // edit, so rice stays at 4.
    const rows = parseCsv(files[0]!.text).map((row) => ({ ...row, stock: stockIn(row) }));
    await till.sell(lines(), [till.pay('cash', 1300)]);
    const stock_in_file = said;
    const checked = await bring(rows, { preview: true, stock_in_file });
    // The answer lists rice first and tea second, in the order of the export. One row differs in
    // its stock, and its plan already names the quantity that will be left.
    expect(checked).toMatchObject({ updated: 1, other_stock: 1, rows: [{}, { stock: left }] });
    await bring(rows, { stock_in_file });
    expect(goods.map(till.stock)).toEqual([left, 4]);
    // The edited number has been used up by the first import. Without that, 'opening' would take
    // off the later sale from a stock that already accounts for it.
    expect(await bring(rows, { stock_in_file })).toMatchObject({ updated: 0 });
    assertConsistent(shop.db);
  });

  // Three kinds of goods in one file. Tea was counted as 7 after the export, which outweighs the
  // file's 8. Rice has no such count and goes from 8 to 9. Milk arrived after the export and was
  // typed below it with 6, which corrects its 5 instead of adding to it.
  it('leaves stock alone that was counted since an edited export, and adds no newer goods twice', async () => {
    await bring(parseCsv('Name,Cost,Price,Qty\nTea,1,2.50,10\nRice,2,4,8\nSalt,2,4,8'));
    const files = recordSavedFiles(shop);
    await shop.call('products.exportCsv');
    await bring(parseCsv('Name,Cost,Price,Qty\nMilk,1,2,5'));
    const goods = [(await product('tea'))!, (await product('rice'))!, (await product('milk'))!] as const;
    const counted = { product_id: goods[0].id, quantity: 7, set_to: true, reason: 'count' } as const;
    await shop.call('inventory.adjust', { ...counted, warehouse_id: shop.warehouseId });
    // The second pattern finds an 8 followed by a comma, whose next line has the salt in it. As a
    // dot doesn't match a line break, this can only be the line right above, so the stock of rice
    // changes and that of salt doesn't.
    const edited = files[0]!.text.replace('2.50,,,,,,,,10', '2.50,,,,,,,,8').replace(/8(?=,.*\n.*Salt)/, '9');
    const milk = { name: 'Milk', cost_price: '1.00', selling_price: '2.00', stock: '6' };
    await bring([...parseCsv(edited), milk], { stock_in_file: 'opening' });
    expect(goods.map(tillOf(shop).stock)).toEqual([7, 9, 6]);
    assertConsistent(shop.db);
  });

  // The chosen place is meant for the stock of new goods. Tea was exported from one place and then
  // moved to the workshop, and both choices are tried. Each time the total must be exactly what
  // the file says, 12 and then 9, which fails if the number is added at a second place.
  it('corrects the stock in an export where the goods lie by now, wherever that of new ones goes', async () => {
    await bring(parseCsv('Name,Cost,Price,Qty\nTea,1,2.50,10\nRice,2,4,8'));
    const files = recordSavedFiles(shop);
    await shop.call('products.exportCsv');
    const till = tillOf(shop);
    const { id } = (await product('tea'))!;
    const workshop = await till.workshop({ product_id: id, quantity: 10 });
    for (const [quantity, warehouse_id] of [
      ['12', workshop],
      ['9', shop.warehouseId],
    ] as const) {
      const rows = parseCsv(files[0]!.text).map((row) =>
        row.name === 'Tea' ? { ...row, stock: quantity } : row,
      );
      await bring(rows, { warehouse_id, stock_in_file: 'opening' });
      expect(await product('tea')).toMatchObject({ stock_on_hand: Number(quantity) });
    }
    assertConsistent(shop.db);
  });

  // The goods belong to branch B, where rice still has 8 and the two teas were written off as
  // damaged. Corrections made in the head office have to reach that branch, also for tea, of which
  // nothing is left there.
  it('corrects in the head office the stock of an export in the branch that has the goods, or had them, and in no other one', async () => {
    for (const code of ['B', 'C']) await shop.call('branches.save', { code, name: `Branch ${code}` });
    await bring(parseCsv('Name,Cost,Price,Qty,Location\nTea,1,2.50,2,B-MAIN\nRice,2,4,8,B-MAIN'));
    const { value } = tillOf(shop);
    const placeOf = (code: string) => value(`SELECT id FROM warehouses WHERE code = ?`, `${code}-MAIN`);
    const sold = { product_id: (await product('tea'))!.id, warehouse_id: placeOf('B'), quantity: -2 };
    await shop.call('inventory.adjust', { ...sold, reason: 'damage' });
    const files = recordSavedFiles(shop);
    await shop.call('products.exportCsv');
    const rows = parseCsv(files[0]!.text).map((row) => ({ ...row, stock: '4' }));
    // A context that differs in its branch alone. The channel helper always acts for the shop's
    // usual branch, so this one import calls the function directly.
    const inOther = { ...shop.ctx(), branchId: value(`SELECT id FROM branches WHERE code = 'C'`) };
    const said = { rows, stock_in_file: 'opening', preview: true } as const;
    const there = await importProductRows(inOther, { ...said, warehouse_id: placeOf('C') });
    expect(there.remarks.stock_stays).toBe(1);
    const inOffice = { ...said, warehouse_id: shop.warehouseId };
    // 'Now' speaks of the place that was chosen, so tea would go to the main store, and rice,
    // which lies elsewhere, is left as it is. The spread options are reused below with 'opening'
    // and without the preview.
    expect(await bring(rows, { ...inOffice, stock_in_file: 'now' })).toMatchObject({
      rows: [{ name: 'Rice', action: 'unchanged' }, { location: 'Main Store' }],
    });
    await bring(rows, { ...inOffice, preview: false });
    for (const name of ['tea', 'rice'])
      expect(
        value(
          'SELECT quantity FROM inventory_levels WHERE product_id = ? AND warehouse_id = ?',
          (await product(name))!.id,
          placeOf('B'),
        ),
      ).toBe(4);
    assertConsistent(shop.db);
  });

  // Tea and salt are deleted at a stock of 0. Salt comes with 5 pieces in the corrected list,
  // which is a reason to have it again. Tea comes only with another price, so the deletion is
  // respected and counted in `changed_here`.
  it('leaves out goods that were deleted here, unless the file has new stock of them or somebody wants it', async () => {
    const list = 'Item,Cost,Price,Qty\nTea,1,2.50,0\nRice,2,4,8\nSalt,1,2,0';
    await bring(parseCsv(list));
    for (const name of ['tea', 'salt']) await shop.call('products.delete', { id: (await product(name))!.id });
    const corrected = parseCsv(
      list.replace('Salt,1,2,0', 'Salt,1,2.20,5').replace('Tea,1,2.50', 'Tea,1,2.60'),
    );
    const totals = { created: 1, updated: 0, changed_here: 1 };
    expect(await bring(corrected, { keep_changes: true })).toMatchObject(totals);
    // Without `keep_changes` the list has its way and tea is made again as well. The totals happen
    // to be the same as before, but they now count tea. After that, all three rows agree with the
    // shop.
    expect(await bring(corrected)).toMatchObject(totals);
    expect(await bring(corrected)).toMatchObject({ unchanged: 3, changed_here: 0 });
  });

  // Tea and the rice at 4.00 had no barcodes, so their names find them and the codes are added.
  // The second rice has another price and barcode, and must be another size. Salt already has a
  // different barcode, so the name alone doesn't make it the same.
  it('knows goods that have no code by their names, and gives them the barcodes that somebody has added', async () => {
    await bring(parseCsv('Name,Price,Stock\nTea,2,5\nRice,4,6'));
    await shop.call('products.save', {
      name: 'Salt',
      barcode: '5000112637922',
      cost_price: 1,
      selling_price: 2,
    });
    const scanned = parseCsv(
      `Item #,Name,EAN,Price,Stock\n7,Tea,4006381333931,2,5\n8,Rice,12345670,4,6\n9,Rice,0012345678905,7,6
10,Salt,4006381333948,2,1\n11,Soap,,2,1`,
    );
    const { rows, remarks } = await bring(scanned);
    // Of two sizes, one is new, and so is the salt with another barcode.
    expect(rows.map(({ action, changes }) => changes?.join() ?? action)).toEqual([
      ...['barcode', 'barcode', 'create', 'create', 'create'],
    ]);
    // Two goods were recognised by name alone, and two of the new ones share a name with goods
    // that exist. Both are told, since either guess could be wrong.
    expect(remarks).toMatchObject({ found_by_name: 2, name_exists: 2 });
    expect(await product('4006381333931')).toMatchObject({ name: 'Tea', stock_on_hand: 5 });
    expect(await product('soap')).toMatchObject({ sku: '11' });
    // Soap was made without a barcode, so here too the name leads to it although the row begins
    // with an unknown code.
    expect(await reprice(parseCsv('EAN,Name,Price\n5000000000017,Soap,3'))).toMatchObject({ changed: 1 });
  });

  // A salon's treatment without stock becomes a service, and a restaurant's dish stays standard.
  // Either way an empty stock and a stock of 0 mean that the goods aren't tracked, while the
  // shampoo with its cost and 4 pieces is.
  it.each([
    ['salon', 'service'],
    ['restaurant', 'standard'],
  ] as const)(
    'brings in what a %s offers without stock, and counts what it bought',
    async (type, product_type) => {
      shop.close();
      // The type of business is set when a shop is opened, so the one from the hook is closed
      // first. The hook after the test closes this second one.
      shop = openShop({ type });
      const rows = parseCsv('Name,Price,Cost,Stock\nFacial,120,,\nManicure,45,0,0\nShampoo,35,21,4');
      expect(await bring(rows)).toMatchObject({ created: 3, remarks: { not_in_stock: 0 } });
      for (const offered of ['facial', 'manicure'])
        expect(await product(offered)).toMatchObject({ product_type, track_stock: 0 });
      expect(await product('shampoo')).toMatchObject({ product_type: 'standard', stock_on_hand: 4 });
    },
  );

  // The French file is divided by semicolons and has an apostrophe in a heading. Ignored headings
  // are named in the form in which rows carry them: small letters, no accents, and underscores for
  // spaces, whereas Arabic ones keep their script.
  it('may have its headings in any of the languages, and names those that it ignores', async () => {
    const french = parseCsv(
      "Désignation;CODE BARRES;Prix d'achat;Prix de vente;Quantité;Suivre le stock;Rayon préféré\nRiz;601;5;8;4;Oui;A",
    );
    expect(await bring(french)).toMatchObject({ created: 1, errors: 0, ignored_columns: ['rayon_prefere'] });
    expect(await product('Riz')).toMatchObject({
      barcode: '601',
      cost_price: 500,
      selling_price: 800,
      stock_on_hand: 4,
    });
    const arabic = parseCsv('الاسم,سعر البيع,ملاحظة\nأرز,9,x');
    expect(await bring(arabic)).toMatchObject({ created: 1, errors: 0, ignored_columns: ['ملاحظة'] });
    expect(await product('أرز')).toMatchObject({ selling_price: 900 });
    expect(await reprice(parseCsv('名称,售价\nRiz,10'))).toMatchObject({ changed: 1 });
  });

  // Of four tempting columns, two are wrong. '1' under 'In stock?' answers yes and is no quantity,
  // and the sale price is a passing one, so the regular 45 is taken. The second row has neither
  // price and is counted in `no_price`.
  it('takes stock and prices from the list of an online store, and says which goods have no price', async () => {
    const list = 'SKU,Name,In stock?,Stock,Sale price,Regular price\nH1,Hood,1,5,40,45\nT1,Tee,1,8,,';
    expect(await bring(parseCsv(list))).toMatchObject({ created: 2, remarks: { no_price: 1 } });
    expect(await product('Hood')).toMatchObject({ stock_on_hand: 5, selling_price: 4500 });
  });

  // A stock of −3 can't be a start, so cola begins at 0 and the answer says that one row was
  // raised. The second import has nothing more to say about it, because the goods are there
  // already.
  it('takes the PLUs and departments of another till, and begins at zero what that one had oversold', async () => {
    const list = 'PLU,Name,Department,Cost,Price,Stock\n1,Cola,Drinks,0.40,1.10,-3\n2,Tea,Drinks,1,2,5';
    const rows = parseCsv(list);
    expect(await bring(rows)).toMatchObject({ created: 2, remarks: { negative_stock: 1 } });
    expect(await product('cola')).toMatchObject({ sku: '1', category_name: 'Drinks', stock_on_hand: 0 });
    expect(await bring(rows)).toMatchObject({ unchanged: 2, remarks: { negative_stock: 0 } });
    assertConsistent(shop.db);
  });

  // Two cartons can't be turned into pieces without knowing how many a carton holds, so the row
  // fails rather than bringing in 2. If the goods themselves are counted in cartons, '2 cartons'
  // is simply 2.
  it('asks how many pieces two cartons are, unless the goods are counted in cartons', async () => {
    const row = { name: 'Water', qty: '2 cartons' };
    expect((await bring([row])).rows[0]?.problem?.key).toBe('errors.import.unknown_pack');
    expect(await bring([{ ...row, unit: 'ctn' }])).toMatchObject({ created: 1 });
    expect((await product('water'))?.stock_on_hand).toBe(2);
  });

  // Each price may name its own unit. A piece is what the shop sells, so '/pc' and '/ piece' pass,
  // but a dozen doesn't, not even in the wholesale column. Where the name says that the goods are
  // a dozen, the price per dozen is the right one.
  it('takes the price of a dozen for that of a piece in no column', async () => {
    const row = { name: 'Pen', price: '0.20/pc', cost: '0.10' };
    const { rows } = await bring([{ ...row, wholesale: '2.00/doz' }], { preview: true });
    expect(rows[0]?.problem?.key).toBe('errors.import.unknown_pack');
    expect(await bring([{ ...row, wholesale: '0.15 / piece' }])).toMatchObject({ created: 1 });
    expect(await bring([{ name: 'Eggs (dozen)', price: '3.00 per doz' }])).toMatchObject({ created: 1 });
  });

  // Tea is sold by the piece here, so a cost of 72 for a carton of 12 isn't taken over. Water has
  // the carton in its name, and its price is that of a carton already. 'Kg' and 'kg' are the same
  // unit.
  it('takes the price of a carton for that of a piece in no price list', async () => {
    await bring(parseCsv('Name,Unit,Cost,Price\nTea,Piece,5,10\nWater (carton of 12),,5,10\nRice,kg,5,10'));
    const list = 'Name,Unit,Cost\nTea,carton of 12,72\nWater (carton of 12),carton of 12,6\nRice,Kg,6';
    const { rows } = await reprice(parseCsv(list), { preview: true });
    expect(rows.map(({ problem, status }) => problem?.key ?? status)).toEqual([
      'errors.import.unknown_pack',
      'change',
      'change',
    ]);
  });

  // The unit in a quantity has to be that of the goods. '25kg' is 25 of them, but grams are
  // refused, where 500 would otherwise be read as kilograms.
  it('asks how many kilograms 500 grams are', async () => {
    const rice = { name: 'Rice', unit: 'kg' };
    expect((await bring([{ ...rice, qty: '500 g' }])).rows[0]?.problem?.key).toBe(
      'errors.import.unknown_pack',
    );
    expect(await bring([{ ...rice, qty: '25kg' }])).toMatchObject({ created: 1 });
  });

  // Each heading appears twice, so the file can't be read as one list. The whole import is
  // rejected instead of taking tea and silently losing soap.
  it('takes no half of two lists side by side for the whole', async () => {
    const file = 'Item,Price,,Item,Price\nTea,2,,Soap,5';
    await expect(bring(parseCsv(file))).rejects.toMatchObject({ key: 'errors.import.two_columns' });
    expect(count('products')).toBe(0);
  });

  // Each case has at least one field that could be taken from more than one column, or whose only
  // column is doubtful. The answer must name exactly these fields and write nothing, for a wrong
  // guess would put costs in the place of prices.
  it.each([
    ['a cost beside a price', 'Name,Unit price,Retail price\nTea,5.00,8.00', 'selling_price', 'unit_price'],
    [
      'what the shop pays beside what it may charge',
      'Name,New price,RRP\nTea,5,8',
      'selling_price',
      'new_price',
    ],
    [
      'a price that the shop or its supplier has changed',
      'Name,Old price,New price\nTea,5,6',
      'selling_price',
    ],
    ['the price until now alone', 'Name,Current price\nTea,5', 'selling_price'],
    ['an amount that only says it has the tax in it', 'Name,Cost,Gross\nTea,4,6', 'selling_price'],
    ['a price without its tax', 'Name,Cost,Price ex. VAT\nTea,4,5', 'selling_price'],
    ['a total that has the tax in it', 'Name,Cost,Price,Total\nTea,4,5.00,6.00', 'selling_price'],
    ['the price of a hundred', 'Name,Cost,Price per 100\nTea,4,500', 'selling_price'],
    ['what a brand charges shops', 'Name,RRP,Wholesale\nTea,8,5', 'cost_price'],
    ['a cost beside two prices, neither with its tax', 'Name,Cost,Sell excl\nTea,4,5', 'selling_price'],
    ['barcodes under any name', 'Name,Code,Price,Unit EAN\nTea,4711,7.20,4006381333931', 'barcode'],
    ['a margin beside a price of any name', 'Name,Cost,Final,Margin\nTea,4,7.20,33.3', 'selling_price'],
    ['several prices of no usual name', 'Name,Cost,RRP,Our price\nTea,4,7,6', 'selling_price'],
    ['what is left in two columns', 'Name,Closing stock,Current stock\nTea,10,12', 'opening_stock'],
    ['what was counted beside what was there', 'Name,Stock,Qty\nTea,10,12', 'opening_stock'],
    ['what other tills call the stock', 'Name,Price,Current quantity Shop\nTea,8,10', 'opening_stock'],
    ['codes for the tax', 'Name,Price,VAT code\nTea,8,VAT\nJam,9,No tax', 'tax_rate'],
    ['the rates of any tax', 'Name,Price,Levy %\nTea,8,20\nJam,9,0', 'tax_rate'],
    ['whether goods are taxed in any words', 'Name,Price,Assujetti\nTea,8,Oui\nJam,9,Non', 'tax_rate'],
    ['the groups of another till', 'Name,Price,SalePriceTaxGroup\nTea,8,VAT\nJam,9,No tax', 'tax_rate'],
    ['a tax beside whether goods have any', 'Name,Price,Tax - VAT (20%),Taxable\nTea,8,Y,Yes', 'tax_rate'],
    ['one rate for all goods', 'Name,Price,Levy\nTea,8,20\nJam,9,20', 'tax_rate'],
    ['what the goods are called in any words', 'Price,Sort\n8,Tea\n9,Jam', 'name'],
    ['a part of the price', 'Name,Price,Landed\nTea,8.00,5.00', 'cost_price'],
    ['whole numbers beside goods without stock', 'Name,Price,Pieces\nTea,8,10\nJam,9,30', 'opening_stock'],
    ['amounts beside goods without a price', 'Name,Eat in\nTea,2.50', 'selling_price'],
    ['whole prices beside a markup', 'Name,Cost,Markup,Ticket\nTea,10.55,137,25', 'selling_price'],
    ['more than a price that may be the cost', 'Name,Price,Ticket\nTea,5.00,8.00', 'selling_price', 'price'],
    ['a minimum beside the stock', 'Name,Price,Stock,Minimum\nTea,8,10,3', 'minimum_price,reorder_level'],
  ])('asks which column is meant by %s', async (_, file, unclear, cost_price?: string) => {
    // Prices with tax inside and one known rate make it matter whether a column has the tax in it,
    // which several of the cases turn on.
    await shop.call('settings.update', { tax_inclusive_pricing: true });
    await shop.call('settings.saveTaxRate', { name: 'VAT', rate: 20 });
    const rows = parseCsv(file);
    const { applied, reading } = await bring(rows);
    expect([applied, reading.unclear.join()]).toEqual([false, unclear]);
    expect(count('products')).toBe(0);
    // The files are built so that their last column is a right answer to the last open field.
    // Columns are named as they appear in the rows after parsing. In two of the cases the cost has
    // to be named as well.
    const columns = { [reading.unclear.at(-1)!]: Object.keys(rows[0]!).at(-1)! };
    if (cost_price) Object.assign(columns, { cost_price });
    expect(await bring(rows, { columns })).toMatchObject({ created: rows.length, applied: true });
  });

  // There are 1100 rows and the column is empty in the first 550. The first part of 500 therefore
  // shows none of its values, yet its rows must already be read with them in mind: an empty cell
  // under VAT means untaxed once others are ticked.
  it.each([
    [
      'ticks beside taxed goods',
      'Name,VAT',
      ',',
      ',x',
      { charged: { tax_rate: 0 } },
      { charged: { tax_rate: 20 } },
    ],
    [
      'new prices',
      'Name,Price,New price',
      ',5,',
      ',5,6',
      { after: { selling_price: 500 } },
      { after: { selling_price: 600 } },
    ],
  ])(
    'heeds a column that is filled only far down a long list: %s',
    async (_, headings, first, last, top, bottom) => {
      await shop.call('settings.saveTaxRate', { name: 'VAT', rate: 20, is_default: true });
      const goods = (from: number, cells: string) =>
        Array.from({ length: 550 }, (_, at) => `Item ${from + at}${cells}`);
      const file = parseCsv([headings, ...goods(0, first), ...goods(550, last)].join('\n'));
      // The sample is drawn from the whole file and goes with the first part. The second part
      // needs only the check, since the meaning of the columns was settled with the first.
      const start = await bring(file.slice(0, 500), { sample: tellingRows(file), preview: true });
      const end = await bring(file.slice(500), { check: start.check, preview: true });
      expect([start.rows[0], end.rows.at(-1)]).toMatchObject([top, bottom]);
    },
  );

  // The list has both prices, 5.00 and 6.00, and the setting of the shop picks one. The same file
  // then changes tea when the setting changes, without any question.
  it('reads the prices with or without the tax, as the shop keeps them', async () => {
    const list = 'Name,Price,Price inc. VAT\nTea,5.00,6.00';
    expect(await bring(parseCsv(list))).toMatchObject({ applied: true });
    expect(await product('tea')).toMatchObject({ selling_price: 500 });
    await shop.call('settings.update', { tax_inclusive_pricing: true });
    expect(await reprice(parseCsv(list))).toMatchObject({ changed: 1 });
    expect(await product('tea')).toMatchObject({ selling_price: 600 });
  });

  // Tea comes in at 6.00 with the tax inside and is marked so, though the shop as a whole keeps
  // its prices without. That mark stays with the product and decides how later files are
  // converted.
  it('charges no tax on top of prices that have it in them, whatever the shop does', async () => {
    const rows = parseCsv('Name,Price inc. VAT\nTea,6.00');
    const columns = { selling_price: 'price_inc._vat' };
    await bring(rows, { columns });
    expect(await product('tea')).toMatchObject({ selling_price: 600, tax_inclusive: 1 });
    // Its sizes and packs have prices of their own, which must not mean something else now.
    await shop.call('settings.saveTaxRate', { name: 'VAT', rate: 20 });
    await bring(parseCsv('Name,Price ex. VAT,Tax\nTea,7.00,20%\nSoap,5.00,20%'));
    // The file has 7.00 without tax. Tea keeps its prices with tax, so 7.00 × 1.2 = 8.40 is
    // stored. Soap is new and follows the file, at 5.00 without.
    expect(await product('tea')).toMatchObject({ selling_price: 840, tax_inclusive: 1 });
    await reprice(parseCsv('Name,Price inc. VAT\nTea,9.00\nSoap,9.00'), { columns });
    expect(await product('tea')).toMatchObject({ selling_price: 900, tax_inclusive: 1 });
    // Now both come at 9.00 with tax inside. Tea takes it as it is, and soap gets 9.00 ÷ 1.2 =
    // 7.50.
    expect(await product('soap')).toMatchObject({ selling_price: 750, tax_inclusive: 0 });
  });

  // A bare 2.5 under 'Markup' may be a factor, which is 150% on top, or 2.5 percent. For 10.00
  // that means 25.00 or 10.25, too far apart to guess. Both readings are offered in the problem,
  // and a percent sign in the heading settles it.
  it('asks whether a markup of 2.5 means two and a half times the cost', async () => {
    const { rows } = await bring(parseCsv('Name,Cost,Markup\nTea,10,2.5\nSoap,20,2'));
    expect(rows.map(({ problem }) => problem?.params)).toEqual([
      { whole: '150%', decimal: '2.5%' },
      { whole: '100%', decimal: '2%' },
    ]);
    expect(await bring(parseCsv('Name,Cost,Markup %\nAirtime,10,2.5'))).toMatchObject({ created: 1 });
  });

  // Each case gives a heading, the cell of taxed goods and the cell of untaxed ones. Some columns
  // ask the opposite, so that a yes under 'GST free' means no tax. Others have rates, codes or
  // only a tick, where an empty cell is an answer too.
  it.each([
    ['Taxable', 'Yes', 'No'],
    ['Tax status', 'taxable', 'none'],
    ['Tax - "VAT" (20%)', 'Y', 'N'],
    ['VAT percentage', '20', '0'],
    ['Tax name', 'VAT 20%', 'Zero 0%'],
    ['tax_value', '0.2', '0'],
    ['GST free', 'N', 'Y'],
    ['No VAT', '0', '1'],
    ['是否免税', '否', '是'],
    ['VAT rate (0 = exempt)', '20', '0'],
    ['VAT', 'x', ''],
    ['VAT exempt', '', 'x'],
    ['VAT code', 'S', 'Z'],
  ])('charges no tax on goods without one in a column “%s”', async (heading, taxed, untaxed) => {
    await shop.call('settings.saveTaxRate', { name: 'VAT', rate: 20, is_default: true });
    const rows = [
      { name: 'Mug', price: '9.50', [heading]: taxed },
      { name: 'Book', price: '8', [heading]: untaxed },
    ];
    await bring(rows);
    expect(await product('mug')).toMatchObject({ tax_rate: 20 });
    expect(await product('book')).toMatchObject({ tax_rate: 0 });
  });

  // Goods have one rate here, so two columns of 5% and 7% must find the rate of 12% for the mug.
  // The book has only the first of them and gets 5%.
  it('adds up the taxes that another till has in a column each', async () => {
    await shop.call('settings.saveTaxRate', { name: 'GST and PST', rate: 12, is_default: true });
    await shop.call('settings.saveTaxRate', { name: 'GST', rate: 5 });
    await bring(parseCsv('Name,Price,Tax - GST (5%),Tax - PST (7%)\nMug,9,Y,Y\nBook,8,Y,N'));
    expect(await product('mug')).toMatchObject({ tax_rate: 12 });
    expect(await product('book')).toMatchObject({ tax_rate: 5 });
  });

  // The headings have no percentages this time, so a rate is looked for by the names of the taxes.
  // Nothing is known for the toy, which has the second tax alone. It becomes a problem that names
  // the column instead of being charged 12%.
  it('looks for the rate of goods that have one of two taxes, and never takes it for both', async () => {
    await shop.call('settings.saveTaxRate', { name: 'GST and PST', rate: 12, is_default: true });
    await shop.call('settings.saveTaxRate', { name: 'GST', rate: 5 });
    const file = 'Name,Price,GST,PST\nMug,9,Yes,Yes\nBook,8,Yes,No\nBread,3,No,No\nToy,3,No,Yes';
    const { rows } = await bring(parseCsv(file));
    expect(rows.map((row) => row.charged?.tax_rate ?? row.problem?.params)).toEqual([
      12,
      5,
      0,
      { value: 'pst' },
    ]);
  });

  // A cost of 6.00 with 20% inside is kept as 5.00, and 7.20 as 6.00. The selling price has no
  // part in this and stays at 9.00 when only the cost is brought in.
  it('keeps the costs without the tax that is in them, as a delivery does', async () => {
    await shop.call('settings.saveTaxRate', { name: 'VAT', rate: 20, is_default: true });
    const columns = { cost_price: 'cost_inc_vat' };
    await bring(parseCsv('Name,Cost inc VAT,Price\nTea,6.00,9.00'), { columns });
    expect(await product('tea')).toMatchObject({ cost_price: 500, tax_rate: 20 });
    await reprice(parseCsv('Name,Cost inc VAT\nTea,7.20'), { columns });
    expect(await product('tea')).toMatchObject({ cost_price: 600, selling_price: 900 });
  });

  // A margin beside a price is normally just information, but it could be read as a rule that sets
  // the price. In the first case 1.30 without its 20% is 1.083, and the 0.55 it cost leaves 49.2%.
  // The margin fits the price, so 1.30 is kept and no rule is stored.
  it.each([
    ['without the tax', 'Item,Cost,Price,Margin\nTea,0.55,1.30,49.2%\nSoap,2,5,52%', 130],
    ['beside goods without one', 'Item,Cost,Price,Margin\nTea,4,12,60%\nBread,1,2,50%\nMilk,1,2,50%', 1200],
    ['in money without the tax', 'Item,Cost,Price,Margin\nTea,20,50,21.67\nSoap,40,90,35', 5000],
    ['rounded', 'Item,Cost,Price,Margin %\nTea,550,1300,58\nSoap,20,45,56', 130_000],
    ['as a markup', 'Item,Cost,Price,Margin %\nTea,10,15,50\nSoap,20,50,150', 1500],
    ['as an amount', 'Item,Cost,Price,Margin amount\nTea,20,50,21.67\nSoap,40,90,35', 5000],
    ['as a factor', 'Item,Cost,Price,Markup\nTea,10,18.50,1.85\nSoap,20,50,2.5', 1850],
    ['a cent off', 'Item,Cost,Price,Margin %\nTea,5,12,58.3\nSoap,2,5,60', 1200],
  ])('keeps the prices of a file that tells their margin %s', async (_, file, selling_price) => {
    await shop.call('settings.update', { tax_inclusive_pricing: true });
    await shop.call('settings.saveTaxRate', { name: 'VAT', rate: 20 });
    // The second pass meets goods that exist by now, with known costs and prices. It has to read
    // the column in the same way and not begin to calculate.
    for (let times = 0; times < 2; times++) {
      expect(await bring(parseCsv(file))).toMatchObject({ applied: true, remarks: { price_by_rule: 0 } });
      expect(await product('tea')).toMatchObject({ selling_price, price_basis: null });
    }
  });

  // The first file has a second line with nothing but a picture, which belongs to the product
  // above and is no row of its own. In the second, the name of the place is part of the headings
  // and must be seen through.
  it.each([
    [
      'the sizes and colours of an online store',
      'Title,Variant SKU,Variant Inventory Qty,Variant Price,Variant Barcode,Cost per item,Image\nTea,T1,5,20.00,501,8.00,a\n,,,,,,b',
      { sku: 'T1', stock_on_hand: 5, selling_price: 2000, barcode: '501', cost_price: 800 },
    ],
    [
      'one of the shops of a chain',
      'Name,SKU,Cost,Price [Main Street],In stock [Main Street],Low stock [Main Street]\nTea,T1,8.00,20.00,5,2',
      { stock_on_hand: 5, selling_price: 2000, cost_price: 800, reorder_level: 2 },
    ],
  ])('reads what another program has saved of %s', async (_, file, tea) => {
    expect(await bring(parseCsv(file))).toMatchObject({ created: 1, applied: true });
    expect(await product('tea')).toMatchObject(tea);
  });

  // The shop keeps its prices with the tax inside. The chosen column says that its prices are net,
  // so tea is stored at 5.00 and marked as one to which the tax is added.
  it('charges the tax on top of a net price that somebody has chosen', async () => {
    await shop.call('settings.update', { tax_inclusive_pricing: true });
    await bring(parseCsv('Name,Cost,Net price\nTea,4,5'), { columns: { selling_price: 'net_price' } });
    expect(await product('tea')).toMatchObject({ selling_price: 500, tax_inclusive: 0 });
  });

  // Nothing in the heading tells whether 5 includes the tax. The lines above the table can, or the
  // person with `with_tax`. Either goes before the habit of the shop, which would be to take the
  // tax as included.
  it('takes the prices without the tax where a note above them or the person says so', async () => {
    await shop.call('settings.update', { tax_inclusive_pricing: true });
    const rows = parseCsv('Name,Cost,Price\nTea,4,5');
    const notes = ['Price list 2026', 'All prices exclude VAT'];
    const { reading } = await bring(rows, { notes, preview: true });
    expect(reading).toMatchObject({ unclear: [], with_tax: false });
    await bring(rows, { notes });
    expect(await product('tea')).toMatchObject({ selling_price: 500, tax_inclusive: 0 });
    await bring(parseCsv('Name,Cost,Price\nSoap,4,5'), { with_tax: false });
    expect(await product('soap')).toMatchObject({ selling_price: 500, tax_inclusive: 0 });
    // What a wholesaler recommends to charge is what customers pay, though its own prices are without the tax.
    for (const recommended of ['RRP', 'Recommended retail']) {
      const list = parseCsv(`Name,Cost,${recommended}\nRice,4,5`);
      // Picks the third heading as the parser has written it, so the test needn't spell out the
      // cleaned form of each.
      const columns = { selling_price: Object.keys(list[0]!)[2]! };
      const checked = await bring(list, { notes, columns, preview: true });
      expect(checked.reading).toMatchObject({ with_tax: true });
    }
  });

  // Some files have a column of answers beside the amounts. The cost of 6.00 has the tax in it and
  // becomes 5.00, while the price of 9.00 hasn't, so it stays and is marked as without tax.
  it('heeds the columns in which another till answers whether its prices and costs have the tax in them', async () => {
    await shop.call('settings.update', { tax_inclusive_pricing: true });
    await shop.call('settings.saveTaxRate', { name: 'VAT', rate: 20, is_default: true });
    const headings = 'Name,CostPrice,IsCostPriceIncTax,SalePrice,IsSalePriceIncTax,SalePriceTaxRate';
    expect(await bring(parseCsv(`${headings}\nTea,6.00,TRUE,9.00,FALSE,20`))).toMatchObject({
      applied: true,
    });
    expect(await product('tea')).toMatchObject({ cost_price: 500, selling_price: 900, tax_inclusive: 0 });
    const soap = await bring(parseCsv('Name,Price,Price includes VAT\nSoap,9.00,No'));
    // 9.00 plus 20% is 10.80: what the customer pays is told in `charged`, and the stored price
    // stays at 9.00.
    const charged = { price: 1080, tax_rate: 20 };
    expect(soap).toMatchObject({ applied: true, ignored_columns: [], rows: [{ charged }] });
    expect(await product('soap')).toMatchObject({ selling_price: 900, tax_inclusive: 0 });
    // The two files say the same in opposite words: 'No' to excluding is a tick under included.
    // Both must charge 9.00 for the first row, 8 × 1.2 = 9.60 for the second and 10.80 for the
    // third. In the ticked file an empty cell means not included.
    const answered = 'Name,Price,Price excludes VAT\nJam,9,No\nSalt,8,Yes\nBread,9,Yes';
    const ticked = 'Name,Price,VAT included\nRice,9,x\nMug,8,\nLamp,9,';
    for (const file of [answered, ticked]) {
      const { rows } = await bring(parseCsv(file));
      expect(rows.map((row) => row.charged?.price)).toEqual([900, 960, 1080]);
    }
  });

  // Bread has an empty cell in a column of rates, which might mean no tax or a gap. It is created
  // with the usual rate, and the remark counts it so that somebody can look.
  it('says which new goods get the usual tax, since the file has none for them', async () => {
    await shop.call('settings.saveTaxRate', { name: 'VAT', rate: 20, is_default: true });
    const list = 'Name,Price,VAT\nTea,8,20%\nBread,9,';
    expect(await bring(parseCsv(list))).toMatchObject({ created: 2, remarks: { no_tax: 1 } });
  });

  // The trade price is one more column that could hold a price and isn't used, so it is named. One
  // cell has another currency sign than its heading, and that cell is quoted as the evidence.
  it('says which prices it passes over, and which are in another currency', async () => {
    const list = 'Item #,Item,Cost (USD),Price ($),Trade price\nA1,Tea,4.00,€ 5.00,3\nB1,Soap,4,$5,3';
    const { reading } = await bring(parseCsv(list));
    expect(reading).toMatchObject({ unclear: [], other_prices: ['trade_price'], other_currency: '€ 5.00' });
    expect(await product('A1')).toMatchObject({ name: 'Tea', cost_price: 400 });
    await shop.call('settings.update', { currency: 'FCFA', currency_symbol: 'F' });
    // Both the code and the symbol of the shop's currency are its own, in headings as in cells, so
    // they must not raise the remark. After that, a foreign sign is found in a heading and a
    // foreign code in a column of its own.
    const own = await bring(parseCsv('Item,Price (FCFA)\nTea,500 F\nSoap,500 FCFA'), { preview: true });
    expect(own.reading).toMatchObject({ unclear: [], columns: { selling_price: 'price_(fcfa)' } });
    expect(own.reading.other_currency).toBeUndefined();
    const euros = await bring(parseCsv('Item,Cost (€),Price\nTea,4,700'), { preview: true });
    expect(euros.reading.other_currency).toBe('cost (€)');
    const mixed = await bring(parseCsv('Item,Cost,Currency,Price\nTea,4,EUR,700'), { preview: true });
    expect(mixed.reading.other_currency).toBe('EUR');
  });

  // These files look ambiguous by their headings, but their cells settle the matter, so that
  // nothing is asked. Of two stocks, the closing one counts if it is filled, also with a dash for
  // sold out, and the opening one if all closing cells are empty. A tax of 7.50 on 50.00 is read
  // as 15%.
  it.each([
    [
      'the stock that is left',
      'Item,Price,Opening stock,Sold,Closing stock\nTea,2,20,5,15',
      { stock_on_hand: 15 },
    ],
    [
      'that all is sold',
      'Item,Price,Opening stock,Closing stock\nTea,2,20,-\nSoap,3,4,4',
      { stock_on_hand: 0 },
    ],
    [
      'what a new month begins with',
      'Item,Price,Opening stock,Closing stock\nTea,2,20,',
      { stock_on_hand: 20 },
    ],
    ['a price that stays', 'Item,Price,New price\nTea,2,\nSoap,3,4', { selling_price: 200 }],
    ['a new price', 'Item,Price,New price\nTea,2,3', { selling_price: 300 }],
    ['when to order again', 'Item,Price,Reorder level,Min stock\nTea,2,9,5', { reorder_level: 9 }],
    ['its own price beside a recommended one', 'Item,Cost,Price,RRP\nTea,1,2,3', { selling_price: 200 }],
    ['a price whose margin comes from no cost', 'Item,Price,Margin\nTea,2,30%', { selling_price: 200 }],
    ['a margin in money', 'Item,Cost,Price,Margin\nTea,10,12,2', { selling_price: 1200 }],
    [
      'the least stock beside the most',
      'Item,Stock,Minimum,Maximum,Price\nTea,10,1,50,2',
      { reorder_level: 1, minimum_price: null },
    ],
    ['what a trade calls its goods', 'Drug name,Strength,Price\nTea,5g,2', { name: 'Tea' }],
    ['a name that is a number', 'Item,Description,Price\n1984,Tea novel,9\nDune,Novel,8', { name: '1984' }],
    ['a code in another language', 'Référence,Désignation,Prix de vente\nTH-1,Tea,2', { sku: 'TH-1' }],
    ['a code by the short name that wholesalers use', 'Art. No.,Item,Price\nTH-1,Tea,2', { sku: 'TH-1' }],
    ['the tax in another language', 'Item,Price,TVA\nTea,2,"7,5"', { tax_rate: 7.5 }],
    ['the tax in money', 'Item,Price,Tax\nTea,50.00,7.50\nSoap,100.00,15.00\nJam,5.00,0', { tax_rate: 15 }],
    ['what it sells for', 'Item,Cost,Sell\nTea,1,2', { selling_price: 200 }],
    [
      'costs and prices by their words',
      'Item,Last cost,Our price\nTea,1,2',
      { cost_price: 100, selling_price: 200 },
    ],
    ['prices named by their tax alone', 'Item,Cost,Ex VAT,Inc VAT\nTea,1,2,2.40', { selling_price: 200 }],
    ['the tax in money of goods without one', 'Item,Cost,Price,VAT amount\nTea,1,2,0.00', { tax_rate: 0 }],
    ['whether there is stock', 'Item,Price,Status\nTea,2,Out of stock', { is_active: 1 }],
    ['whether there is enough', 'Item,Price,In stock,Low stock\nTea,2,Yes,No', { stock_on_hand: 0 }],
  ])('sees %s from the whole column', async (_, list, tea) => {
    expect(await bring(parseCsv(list))).toMatchObject({ errors: 0 });
    expect(await product('tea')).toMatchObject(tea);
  });

  // A list whose only text is called a description must still give names, and find the same goods
  // by them the next time. The tab of prices, which has no code to go by in the last file, does so
  // too.
  it('takes the descriptions of a list without names for names', async () => {
    const list = 'Code,Description,Price\nT1,Green tea,2\nS1,Soap,3';
    expect(await bring(parseCsv(list))).toMatchObject({ created: 2 });
    expect(await bring(parseCsv(list))).toMatchObject({ unchanged: 2 });
    expect(await reprice(parseCsv('Description,Price,Note\nSoap,4,x'))).toMatchObject({
      changed: 1,
      ignored_columns: ['note'],
    });
  });

  // Hammer and saw are known by their barcodes, and the supplier's wording is never used to rename
  // them. The hammer's cost of 5.80 is the same as last month, so the 6.00 typed since stays. The
  // new wording in the description changes nothing.
  it('renames nothing and puts back no cost, where a supplier describes goods otherwise than last month', async () => {
    const own =
      'Code,Name,Description,Barcode,Cost\nH1,Hammer,For nails,4006381333931,5\nS1,Saw,,4006381333948,6';
    await bring(parseCsv(own));
    const list = 'Description,EAN,Cost\nCLAW HAMMER,4006381333931,5.80\nHAND SAW,4006381333948,6.90';
    await bring(parseCsv(list), supplied);
    await reprice([{ sku: 'H1', cost: '6' }]);
    const next = parseCsv(list.replace('CLAW', 'STEEL'));
    expect(await bring(next, { ...supplied, keep_changes: true })).toMatchObject({
      updated: 0,
      changed_here: 1,
    });
    const hammer = { name: 'Hammer', description: 'For nails', cost_price: 600 };
    expect(await product('H1')).toMatchObject(hammer);
  });

  // Tea would cost 20 and sell for 3. With 10 in stock, the 20 is probably that of all pieces
  // together, which would be 2.00 each. The file is still accepted, with a remark.
  it('warns of goods that would sell for less than they cost, as with the cost of all pieces', async () => {
    const stock = parseCsv('Item,Qty,Cost,Price\nTea,10,20,3\nSoap,1,2,4');
    expect((await bring(stock, { preview: true })).remarks.below_cost).toBe(1);
  });

  // Tea has stock and one price that could be either kind, so a cost of 0 is worth a remark. Soup
  // has no cost either, but no stock, and isn't counted.
  it('warns of stock without a cost, whose price may be what the shop pays', async () => {
    const { remarks, rows } = await bring(
      parseCsv('Item,Qty,Unit price,Minimum\nTea,10,3.00,1.00\nSoup,,4.50,'),
    );
    expect(remarks.no_cost).toBe(1);
    expect(rows[0]?.after).toEqual({ cost_price: 0, selling_price: 300, minimum_price: 100 });
  });

  // A cost of 0.00 and a price of 0 are valid numbers, unlike empty cells, which would leave
  // things alone. The tab of prices gives the warnings for each row, and the price that falls from
  // 2 to 0 is a big change as well.
  it('warns of a price or a cost that a list would set to nothing', async () => {
    await bring(parseCsv('Item,Cost,Price\nTea,1,2\nSoap,1,2'));
    const list = parseCsv('Item,Cost,Price\nTea,0.00,2\nSoap,1,0');
    expect((await bring(list, { preview: true })).remarks).toMatchObject({ no_cost: 1, below_cost: 1 });
    expect((await reprice(list, { preview: true })).rows.map(({ warnings }) => warnings)).toEqual([
      ['no_cost'],
      ['below_cost', 'big_change'],
    ]);
  });

  // `of_supplier` set to null says that nobody has answered yet. In an empty shop the question has
  // no consequence, so the list is written and the answer leaves the field out. Once there are
  // goods, both tabs wait, even for a single row.
  it('waits until somebody has said whose list it is, unless the shop has no goods yet or it is an export', async () => {
    const list = parseCsv('Name,Cost,Price\nTea,1,2\nSoap,1,3');
    const unsaid = { of_supplier: null };
    const first = await bring(list, unsaid);
    expect([first.applied, first.of_supplier]).toEqual([true, undefined]);
    for (const take of [bring, reprice])
      expect(await take(parseCsv('Name,Price\nTea,2.50'), unsaid)).toMatchObject({
        applied: false,
        ...unsaid,
      });
    const files = recordSavedFiles(shop);
    await shop.call('products.exportCsv');
    // A file that is known as an export of this shop can't be a supplier's, so it goes in without
    // the question.
    const edited = parseCsv(files[0]!.text.replace('3.00', '3.50'));
    expect(await bring(edited, unsaid)).toMatchObject({ applied: true });
    expect(await product('soap')).toMatchObject({ selling_price: 350 });
    const ofSupplier = parseCsv('Description,Cost,RRP\nTea,1,2.50\nSoap,1,3.50');
    expect(await bring(ofSupplier, unsaid)).toMatchObject({ applied: false, ...unsaid });
  });

  // The supplier's list has a tax and a unit for each row. Tea exists, so it gets neither. Soap is
  // new and gets the unit, but no tax, as the shop has no rate yet. Salt comes after the rate was
  // set up and gets both.
  it('takes the units and taxes of a supplier only for new goods, and these only where the shop charges any', async () => {
    await bring(parseCsv('Item,Cost,Price\nTea,1,2'));
    const list = (name: string) => parseCsv(`Item,Cost,VAT,Unit\nTea,1.10,15%,kg\n${name},1,15%,kg`);
    await bring(list('Soap'), supplied);
    await shop.call('settings.saveTaxRate', { name: 'VAT', rate: 15, is_default: true });
    await bring(list('Salt'), supplied);
    const goods = await Promise.all(['tea', 'soap', 'salt'].map(product));
    expect(goods.map((row) => row?.tax_rate)).toEqual([null, null, 15]);
    expect(goods.map((row) => row?.unit_id !== null)).toEqual([false, true, true]);
  });

  // The list has one column of prices, and 0.58 for tea is closer to its cost of 0.55 than to its
  // price of 0.95. From a supplier this may well be the cost, so both fields are reported as open.
  // Mapped to the cost, the selling price stays at 0.95.
  it('asks whether the lone price of a supplier is what the shop pays', async () => {
    await bring(parseCsv('Item,Cost,Price\nTea,0.55,0.95\nSoap,1,2'));
    const list = parseCsv('Item,Price\nTea,0.58\nSoap,1.80');
    for (const take of [bring, reprice]) {
      const { applied, reading } = await take(list, supplied);
      expect([applied, reading.unclear]).toEqual([false, ['selling_price', 'cost_price']]);
    }
    const said = { ...supplied, columns: { cost_price: 'price' } };
    expect(await reprice(list, said)).toMatchObject({ changed: 2 });
    expect(await product('tea')).toMatchObject({ cost_price: 58, selling_price: 95 });
  });

  // The supplier's file has a brand, a minimum quantity and a status of its own. None of them may
  // replace what the shop has: the brand stays 'Sun', tea is reordered at 4 and remains active,
  // and only its cost of 0.58 is taken.
  it('asks whether the shop charges what a supplier recommends, and leaves the rest that is its own', async () => {
    await bring(parseCsv('Code,Item,Brand,Cost,Price,Reorder level\nT1,Tea,Sun,0.55,0.95,4\nS1,Soap,,1,2,6'));
    const list = parseCsv(
      'Item no.,Item,Brand,Cost,RRP,Margin,Min qty,Discontinued\n801,TEA,SUN LTD,0.58,1.20,52%,12,Yes\n802,SOAP,,1.10,2.50,56%,24,',
    );
    for (const take of [bring, reprice])
      expect(await take(list, supplied)).toMatchObject({
        applied: false,
        reading: { unclear: ['selling_price'] },
      });
    // An empty text in the mapping means that no column is used for this field. It answers the
    // question about the recommended price with no.
    await bring(list, { ...supplied, columns: { selling_price: '' } });
    const tea = { brand_name: 'Sun', cost_price: 58, selling_price: 95, reorder_level: 4, is_active: 1 };
    expect(await product('tea')).toMatchObject(tea);
  });

  // For goods that the shop already sells, the recommended price is declined. For jam, which is
  // new, there is no other price, so it gets the recommended one with the tax inside, 2.40. The
  // note about prices without VAT must not be applied to a column that says it includes it.
  it.each(['RRP ex VAT,RRP inc VAT', 'Net,Retail price'])(
    'leaves the prices of a shop and gives new goods the recommended one where a supplier’s list has %s',
    async (headings) => {
      await shop.call('settings.saveTaxRate', { name: 'VAT', rate: 20, is_default: true });
      await shop.call('settings.update', { tax_inclusive_pricing: true });
      const own = 'Code,Barcode,Item,Description,Cost,Price\nT1,4006381333931,Tea,From Assam,0.55,0.95';
      await bring(parseCsv(own));
      const list = parseCsv(
        `Item no.,EAN,Description,Cost,${headings}\n801,4006381333931,TEA 20X,0.58,1.00,1.20\n802,4006381333948,JAM,1,2.00,2.40`,
      );
      const notes = ['All prices exclude VAT'];
      expect(await bring(list, { ...supplied, notes })).toMatchObject({
        reading: { unclear: ['selling_price'] },
      });
      const said = { ...supplied, columns: { selling_price: '' }, notes };
      expect(await bring(list, said)).toMatchObject({ created: 1, updated: 1, remarks: { no_price: 0 } });
      const tea = { description: 'From Assam', cost_price: 58, selling_price: 95 };
      expect(await product('tea')).toMatchObject(tea);
      expect(await product('jam')).toMatchObject({ selling_price: 240, tax_inclusive: 1 });
    },
  );

  // Tea at 0.58 is still above its cost of 0.55, but only 0.03 away from it and 0.37 from its
  // price. That looks like a list of costs under the wrong heading, and the remark is given though
  // nothing would be sold at a loss. Soap at 1.80 is near its price of 2.
  it('warns of a list whose prices are nearer to what the goods cost', async () => {
    await bring(parseCsv('Item,Cost,Price\nTea,0.55,0.95\nSoap,1,2'));
    const list = parseCsv('Item,Selling price\nTea,0.58\nSoap,1.80');
    expect((await bring(list, { preview: true })).remarks.below_cost).toBe(1);
    expect((await reprice(list, { preview: true })).rows.map(({ warnings }) => warnings)).toEqual([
      ['big_change'],
      [],
    ]);
  });

  // The same numbers with two units. Called pieces, tea at 24 times its cost is only a big change,
  // which may be meant. Called cartons, the number of pieces is unknown and the row fails. Soap is
  // close to its known prices and passes in both cases.
  it('warns of prices that change by more than half, and takes no price of a carton for that of a piece', async () => {
    await bring(parseCsv('Item,Cost,Price\nTea,1,2\nSoap,1,2'));
    const list = (unit: string) =>
      parseCsv(`Item,Unit,Cost,Price\nTea,${unit},24,48\nSoap,${unit},1.10,2.20`);
    expect(await bring(list('pcs'), { preview: true })).toMatchObject({
      errors: 0,
      remarks: { big_change: 1 },
    });
    expect(await bring(list('carton'), { preview: true })).toMatchObject({
      errors: 1,
      rows: { 0: { problem: { key: 'errors.import.unknown_pack' } } },
    });
  });

  // 'Eggs' and 'Egg (30)' have a word in common in two forms, so this is no mismatch. 'Soap 1kg'
  // and 'Tea 1kg' share just the size, which says nothing about the goods. The remark also appears
  // when lines are imported for a purchase.
  it('warns where a code finds goods that the list calls something quite different', async () => {
    await bring([
      { name: 'Egg (30)', sku: '1' },
      { name: 'Tea 1kg', sku: '2', barcode: '4006381333931' },
    ]);
    const list = parseCsv('Code,Name,Price\n1,Eggs,2\n2,Soap 1kg,3');
    const { remarks } = await bring(list, { preview: true });
    expect(remarks.other_name).toBe(1);
    expect((await reprice(list, { preview: true })).rows.map(({ warnings }) => warnings)).toEqual([
      [],
      ['other_name'],
    ]);
    expect(await shop.call('purchasing.importLines', { rows: list })).toMatchObject({ other_names: 1 });
    // A barcode is the same everywhere, unlike a code that each list makes up itself. Goods found
    // by one get no warning, whatever the list calls them.
    const scanned = [{ barcode: '4006381333931', name: 'Earl Grey', price: '3' }];
    expect((await reprice(scanned, { preview: true })).rows[0]?.warnings).toEqual([]);
  });

  // Tea has the number 7002 in the first list and 7003 in the second. The name shows that it is
  // the same product, which keeps its first number. In the own list, though, a third code for a
  // second shirt means another shirt, at another price and with its own stock.
  it('takes the numbers of a supplier for no codes of goods that are known by their names', async () => {
    const list = (price: number) => parseCsv(`Item #,Item,Price\n${7000 + price},Tea,${price}`);
    expect(await bring(list(2))).toMatchObject({ created: 1 });
    expect(await bring(list(3))).toMatchObject({ updated: 1 });
    expect(await product('7002')).toMatchObject({ selling_price: 300 });
    const own = 'Ref,Item,Price,Stock\nR1,Shirt,12,4\nR2,Jeans,45,3';
    await bring(parseCsv(own));
    expect(await bring(parseCsv(`${own}\nR3,Shirt,25,6`))).toMatchObject({ created: 1, unchanged: 2 });
    // A spreadsheet had cut the zero of a barcode in the shop's own list.
    await bring(parseCsv('SKU,Item,Barcode,Price\nN1,Nut,12345678905,1\nB1,Bolt,,2'));
    // The barcode of the nut lost its zero when it first came in, and the supplier has it with the
    // zero. Neither the numbers 901 and 902 nor the capitals keep the two rows from being found.
    const costs = parseCsv('Item #,Item,Barcode,Cost\n901,NUT,012345678905,0.60\n902,BOLT,,1.10');
    expect(await reprice(costs)).toMatchObject({ changed: 2, not_found: 0 });
  });

  // The supplier's codes 1001 and 1002 are crossed with those here, and 1003 is something else
  // entirely. The barcodes lead to the right goods, one of them without its leading zero. The
  // pencil's barcode is unknown, so it is new and must not touch the colouring book, which has the
  // same code.
  it('knows the goods of a supplier’s list by their barcodes where its codes are those of other goods here', async () => {
    const own = 'SKU,Name,Barcode,Cost,Price\n1001,Uno,0746775036744,4,9\n1002,Bricks,5702015357197,26,45';
    await bring(parseCsv(`${own}\n1003,Colouring book,9781788105682,1,4`));
    const list = parseCsv(
      [
        'Code,Item,Barcode,Cost,Status',
        '1002,UNO CARDS,746775036744,5,Live',
        '1001,BRICKS BOX,5702015357197,27,Live',
        '1003,PENCIL HB,4005401170013,0.35,Live',
      ].join('\n'),
    );
    expect(await reprice(list, { ...supplied, preview: true })).toMatchObject({ changed: 2, not_found: 1 });
    expect(await bring(list, supplied)).toMatchObject({ created: 1, updated: 2, applied: true });
    const costs = shop.db.prepare('SELECT name, cost_price AS cost FROM products ORDER BY id').all();
    // Ordered by id, so the goods that were there come first. The cost of the colouring book
    // stayed at 1.00.
    expect(costs).toMatchObject([
      { name: 'Uno', cost: 500 },
      { name: 'Bricks', cost: 2700 },
      { name: 'Colouring book', cost: 100 },
      { name: 'PENCIL HB', cost: 35 },
    ]);
  });

  // Two rows have barcodes that lead to goods with other codes than the list gives them. This
  // proves that the codes are the supplier's own, so the two other rows, whose codes happen to
  // exist here, must not be matched by them.
  it('takes no code of a supplier for the shop’s where goods that are known by their barcodes have others', async () => {
    const own =
      'Code,Name,Barcode,Cost\n1001,Balloon card,5012345000017,0.95\n1002,Notebook,5012345000031,2.40';
    await bring(parseCsv(`${own}\n1003,Candle,,4.50\n1004,Gel pen,5012345000048,0.85`));
    const rows = ['1002,CARD BALLOON,5012345000017,0.99', '1007,NOTEBOOK RED,5012345000031,2.50'];
    const others = ['1003,CANDLE HOLDER,5012345999031,5.10', '1004,PEN CASE,5012345999024,3.90'];
    const list = parseCsv(['Code,Item,Barcode,Cost', ...rows, ...others].join('\n'));
    // What somebody has brought in by these codes before doesn't make them the shop's.
    await reprice(list.slice(3), { ...supplied, columns: { sku: 'code' } });
    expect(await product('1004')).toMatchObject({ cost_price: 390 });
    expect(await reprice(list, { ...supplied, preview: true })).toMatchObject({ changed: 2, not_found: 2 });
    for (const Item of ['SHARPENER', 'CANDLE 20 CM']) {
      // A further row has a code and no barcode. Whether it means the candle with that code can't
      // be told from the barcodes, so the file asks about its codes, whether the names have
      // something in common or not.
      const withoutBarcode = [...list, { Code: '1003', Item, Cost: '4.30' }];
      expect((await reprice(withoutBarcode, supplied)).reading.unclear).toEqual(['sku']);
    }
    expect(await bring(list, supplied)).toMatchObject({ created: 2, updated: 2 });
  });

  // Nothing but codes links this list to the shop. Two of three names have nothing to do with the
  // goods found, so the codes are probably not the shop's, and both tabs ask. With only the vase
  // out of place, the majority fits and the codes are used.
  it('asks whose the codes of a supplier’s list are where most find goods with quite another name', async () => {
    await bring(parseCsv('Code,Name,Cost,Price\n1001,Postcard,0.35,1\n1002,Candle,4.50,12\n1003,Mug,3,9'));
    const list = (first: string) => parseCsv(`Code,Item,Cost\n${first}\n1003,MUG CAT,3.25\n1002,VASE,5.10`);
    for (const take of [bring, reprice]) {
      const { applied, reading } = await take(list('1001,PICTURE FRAME,4.20'), supplied);
      expect([applied, reading.unclear]).toEqual([false, ['sku']]);
    }
    expect(await reprice(list('1001,POSTCARDS,0.40'), { ...supplied, preview: true })).toMatchObject({
      changed: 3,
      reading: { unclear: [] },
    });
    // Told not to use the codes, the import looks for names. None of the three is known, so all
    // are created, and the postcard keeps its cost.
    const said = { ...supplied, columns: { sku: '' } };
    expect(await bring(list('1001,PICTURE FRAME,4.20'), said)).toMatchObject({ created: 3, updated: 0 });
    expect(await product('1001')).toMatchObject({ name: 'Postcard', cost_price: 35 });
  });

  // A wrong answer and its correction. By its code the picture frame first sets the cost of the
  // postcard. Once the codes are declined, the remembered match of that row has to go too, or the
  // next lists would go on changing the postcard.
  it('forgets the goods that a supplier’s codes have found, once somebody says that these aren’t the shop’s', async () => {
    await bring(parseCsv('Code,Name,Cost,Price\n1001,Postcard,0.35,1\n1003,Mug,3,9'));
    const list = (cost: number) => parseCsv(`Code,Item,Cost\n1001,PICTURE FRAME,${cost}\n1050,MUG,3.10`);
    await bring(list(4.2), { ...supplied, columns: { sku: 'code' } });
    expect(await product('1001')).toMatchObject({ cost_price: 420 });
    const said = { ...supplied, columns: { sku: '' } };
    expect(await reprice(list(4.3), said)).toMatchObject({ changed: 0, not_found: 1 });
    // The frame is created now, and the mug is found by its name and is unchanged. From here on,
    // new costs reach the frame, while the postcard keeps the 4.20 from before.
    expect(await bring(list(4.3), said)).toMatchObject({ created: 1, unchanged: 1 });
    expect(await bring(list(4.4), said)).toMatchObject({ created: 0, updated: 1 });
    expect(await product('1001')).toMatchObject({ cost_price: 420 });
    expect(await product('picture frame')).toMatchObject({ cost_price: 440 });
  });

  // One row calls itself tea but has the code of rice, and another has the code of tea but is
  // washing powder. Both could end in the same product, so one row fails. The order of the rows
  // must not matter, hence the reversed list.
  it('is refused where one row of a supplier’s list has the code of goods that another one names', async () => {
    await bring(parseCsv('Code,Name,Cost,Price\n1001,Tea,1,2.50\n1002,Rice,2,4'));
    const rows = ['1002,Tea,1.10', '1001,Washing powder,5'];
    const said = { ...supplied, columns: { sku: 'code' } };
    for (const list of [rows, rows.toReversed()])
      expect(await bring(parseCsv(['Code,Item,Cost', ...list].join('\n')), said)).toMatchObject({
        errors: 1,
      });
  });

  // Under 'Item' there are only running numbers, with or without a dot. If these were taken as
  // names, the goods would be called '1' and '2.', so the column beside them is used.
  it('takes the number of a line for no name', async () => {
    const lists = [
      'Item,Description,Price\n1,Tea,2',
      'Item,Product name,Price,Selling price\n2.,Soap,5,5.00',
    ];
    for (const list of lists) expect(await bring(parseCsv(list))).toMatchObject({ created: 1 });
    expect([await product('tea'), await product('soap')]).toMatchObject([{ name: 'Tea' }, { name: 'Soap' }]);
  });

  // In 12,50 the comma divides off the decimals, so the dot in 1.250 could stand for thousands,
  // though the shop's language would read it as a decimal point. Both readings are offered. In a
  // German shop the two agree on 1250.
  it('asks what 1.250 is in a list that has commas elsewhere', async () => {
    const list = 'Name;Price\nTV;1.250\nRadio;12,50';
    const unclear = { key: 'common.number.ambiguous', params: { whole: '1250', decimal: '1.25' } };
    expect(await bring(parseCsv(list))).toMatchObject({ errors: 1, rows: { 0: { problem: unclear } } });
    await shop.call('settings.update', { locale: 'de-DE' });
    expect(await bring(parseCsv(list))).toMatchObject({ created: 2 });
    expect(await product('tv')).toMatchObject({ selling_price: 125_000 });
  });

  // Three digits after a mark are the hard case. The language of the shop gives one reading, and
  // if it is the unusual one with three decimals, another cell has to support it. 0.875 beside
  // 1.250 does, as it can only be a decimal, and 9 doesn't.
  it.each([
    ['en-US', '1.250', '9', 1],
    ['en-US', '1.250', '0.875', 0],
    ['en-US', '1,250', '9', 0],
    ['de-DE', '1,250', '9', 1],
    ['de-DE', '1.250', '9', 0],
  ])('asks in %s what %s is if %s doesn’t tell', async (locale, price, other, errors) => {
    await shop.call('settings.update', { locale });
    const rows = [
      { name: 'TV', price },
      { name: 'Cable', price: other },
    ];
    expect(await bring(rows)).toMatchObject({ errors });
  });

  // The price shows that this file writes decimals the other way round than the shop does, which
  // leaves 1250 or 1.25 for the quantity. A fourth digit after the mark rules out thousands, so
  // '1.2500' is accepted and gives 1.25.
  it.each([
    ['en-US', '12,50', '1.250', '1.2500'],
    ['de-DE', '12.50', '1,250', '1,2500'],
  ])('asks in %s beside a price of %s how many %s pieces are', async (locale, price, qty, decimal) => {
    await shop.call('settings.update', { locale });
    const { rows } = await bring([{ name: 'Screw', price, qty }]);
    expect(rows[0]?.problem?.params).toEqual({ whole: '1250', decimal });
    expect(await bring([{ name: 'Screw', price, qty: decimal }])).toMatchObject({ created: 1 });
    expect(await product('screw')).toMatchObject({ stock_on_hand: 1.25 });
  });

  // An empty object has no name and no price, but it isn't a faulty row either, so it leaves no
  // error behind.
  it('passes over the headings of its sections, which come as rows without a cell', async () => {
    expect(await bring([{}, { name: 'Tea', price: '2' }])).toMatchObject({ created: 1, errors: 0 });
  });

  // A product has one category here, and 'Drinks, Hot' is a list of two, of which the first is
  // used. A column for reports holds a single one, so the comma in 'Sweet, warm' is part of its
  // name.
  it('gives goods with several categories the one of their reports, or else the first, and says so', async () => {
    const listed = 'Name,Price,Categories\nTea,2,"Drinks, Hot"\nSoap,1,Bath';
    const { remarks } = await bring(parseCsv(listed));
    expect([remarks.first_category, remarks.no_category]).toEqual([1, 0]);
    // When the file comes again, the goods have their category and no choice is made, so there is
    // nothing to remark.
    expect((await bring(parseCsv(listed))).remarks.first_category).toBe(0);
    await bring(parseCsv('Name,Price,Categories,Reporting Category\nCocoa,3,"Drinks, Hot","Sweet, warm"'));
    const categories = ['tea', 'soap', 'cocoa'].map(async (name) => (await product(name))?.category_name);
    expect(await Promise.all(categories)).toEqual(['Drinks', 'Bath', 'Sweet, warm']);
  });

  // The added column stands beside the exported price or cost and is filled for one row only. It
  // has to win where it has a value, and the empty cell for rice must leave that price as it is
  // instead of clearing it.
  it.each([
    ['Nouveau prix', 'selling_price', 270],
    ['NEWPRICE', 'selling_price', 270],
    ['Nuevo precio de compra', 'cost_price', 270],
  ])('takes a column “%s” beside the prices of an export', async (heading, column, price) => {
    await bring(parseCsv('Name,Cost,Price\nTea,1,2.50\nRice,2,4'));
    const files = recordSavedFiles(shop);
    await shop.call('products.priceListCsv');
    const edited = parseCsv(files[0]!.text).map((row) => ({
      ...row,
      [heading]: row.name === 'Tea' ? '2.70' : '',
    }));
    expect(await reprice(edited, { keep_changes: true })).toMatchObject({ changed: 1, changed_here: 0 });
    expect(await product('tea')).toMatchObject({ [column]: price });
  });

  // The supplier has other codes, names and categories for goods that are found by their barcodes.
  // Tea keeps its own. Rice had no category, so the supplier's fills that gap, and jam is new and
  // takes over everything.
  it('leaves the names and categories of the shop where a list has the codes and names of a supplier', async () => {
    await bring(
      parseCsv('Code,Name,EAN,Category,Cost\nT1,Green tea,4006381333931,Drinks,1\nR1,Rice,5000112637922,,2'),
    );
    const list = `Code,Name,EAN,Category,Cost\n7001,TEA GRN 20X,4006381333931,HOT BEV,1.10
7002,RICE LG 1KG,5000112637922,DRY,2\n7003,JAM 350G,3270190123453,DRY,3`;
    expect(await bring(parseCsv(list), supplied)).toMatchObject({ created: 1, updated: 2 });
    const tea = { name: 'Green tea', category_name: 'Drinks', cost_price: 110 };
    expect(await product('T1')).toMatchObject(tea);
    expect(await product('R1')).toMatchObject({ name: 'Rice', category_name: 'DRY' });
    expect(await product('7003')).toMatchObject({ name: 'JAM 350G' });
    // Without barcodes, the goods are known by their names.
    const plain = 'Item no.,Product,Cost\n8001,GREEN TEA,1.20\n8002,SALT,1';
    expect(await bring(parseCsv(plain), supplied)).toMatchObject({ created: 1, updated: 1 });
    expect(await product('T1')).toMatchObject({ name: 'Green tea', cost_price: 120 });
  });

  // These goods were brought in without a code, known by barcode alone. That makes their names no
  // less the shop's own. Later the shop's own list comes with a code and a price, and this one may
  // rename them.
  it.each([
    ['codes', 'Code,EAN,Name,Category,Cost\n7001,4006381333931,TEA GRN 20X,HOT BEV,1.10'],
    ['barcodes alone', 'EAN,Name,Category,Cost\n4006381333931,TEA GRN 20X,HOT BEV,1.10'],
  ])(
    'leaves the names of goods that were only scanned in where a supplier’s list has %s',
    async (_, list) => {
      await bring(parseCsv('Barcode,Name,Category,Price\n4006381333931,Green tea,Drinks,2'));
      await bring(parseCsv(list), supplied);
      const tea = { name: 'Green tea', category_name: 'Drinks', cost_price: 110 };
      expect(await product('4006381333931')).toMatchObject(tea);
      // The shop's own list says what it charges.
      await bring(parseCsv('Code,Barcode,Name,Category,Cost,Price\nT1,4006381333931,Sencha,Tea,1.10,3'));
      expect(await product('4006381333931')).toMatchObject({ name: 'Sencha', category_name: 'Tea' });
    },
  );

  // The barcode in the list belongs to the size S of the shirt, not to the shirt. Its cost must
  // not be written to the whole product, and no second shirt may be made. The row is left and
  // remarked on, and the rest of the file goes in.
  it('leaves sizes and colours in a supplier’s list as they are, and says so', async () => {
    await bring(parseCsv('Code,Name,Cost,Price\nTS,T-shirt,4.20,12.99'));
    const { id: product_id } = (await product('TS'))!;
    const small = { product_id, name: 'S', barcode: '5012345000017', is_active: true };
    await shop.call('products.saveVariant', small);
    const list = parseCsv('Item,Barcode,Cost\nT-SHIRT,5012345000017,4.50\nCAP,5012345000093,3');
    expect(await bring(list, supplied)).toMatchObject({
      ...{ created: 1, updated: 0, unchanged: 1, applied: true },
      remarks: { variant_stays: 1 },
    });
    expect(await product('TS')).toMatchObject({ barcode: null, cost_price: 420 });
  });

  // The 2400 and 90 are what the supplier has in its warehouse. Neither the known product nor the
  // new one gets any of it.
  it('takes the stock of a supplier for none of the shop', async () => {
    await bring(parseCsv('Barcode,Name,Price\n4006381333931,Green tea,2'));
    const list = 'Code,EAN,Name,Cost,Stock\n7001,4006381333931,TEA GRN 20X,1.10,2400\n7002,,SOAP,1,90';
    expect(await bring(parseCsv(list), supplied)).toMatchObject({ created: 1, updated: 1 });
    const goods = await Promise.all(['4006381333931', '7002'].map(product));
    expect(goods.map((row) => row?.stock_on_hand)).toEqual([0, 0]);
  });

  // Code and name change together for rice, so its barcode is what still finds it. The other two
  // rows are as they were exported.
  it('takes the new name of goods that got another code in an export', async () => {
    await bring(parseCsv('Code,Name,EAN\nR1,Rice,4006381333931\nB1,Beans,96385074\nS1,Salt,5000112637922'));
    const files = recordSavedFiles(shop);
    await shop.call('products.exportCsv');
    const edited = files[0]!.text.replace('Rice,R1', 'Basmati rice,RICE-1');
    expect(await bring(parseCsv(edited))).toMatchObject({ updated: 1, unchanged: 2 });
    expect(await product('4006381333931')).toMatchObject({ name: 'Basmati rice' });
  });

  // The column asks the opposite of what the shop stores, so a yes becomes inactive. An empty cell
  // counts as not archived.
  it('brings in goods as inactive that another program has archived', async () => {
    await bring(parseCsv('Name,Price,Archived\nTea,2,No\nCocoa,1,Yes\nSoap,3,'));
    const active = ['tea', 'cocoa', 'soap'].map(async (name) => (await product(name))?.is_active);
    expect(await Promise.all(active)).toEqual([1, 0, 1]);
  });

  // Another program may fill a column of its own and leave the one with the usual heading empty
  // beside it. Each pair here has one empty cell, and the filled one has to be used without an
  // error and without being reported as ignored.
  it('reads what another program has in a column of its own beside an empty one of the usual name', async () => {
    const list = 'Name,SKU,PLU,Price,RRP,Category,Department,Tax,VAT code\nTea,,T1,,2.50,,Drinks,,0%';
    const { ignored_columns, rows } = await bring(parseCsv(list));
    expect([ignored_columns, rows[0]?.problem]).toEqual([[], undefined]);
    expect(await product('tea')).toMatchObject({ sku: 'T1', selling_price: 250, category_name: 'Drinks' });
  });

  // Merged cells leave their text in the first row and nothing in those below. Coffee and cocoa
  // therefore come without a category and are counted. If no row has one, as with the soap,
  // nothing seems to have been lost.
  it('says how many goods are left without the category of merged cells', async () => {
    const list = 'Category,Item,Price\nDrinks,Tea,2\n,Coffee,3\n,Cocoa,4';
    expect((await bring(parseCsv(list))).remarks.no_category).toBe(2);
    expect((await bring([{ name: 'Soap', category: '' }])).remarks.no_category).toBe(0);
  });

  // Sixteen rows, thirteen of which fail for a reason each. Three could be created, among them one
  // with the code of the deleted tea. Since any failure stops the whole file, none of the tables
  // counted before may have a row more afterwards.
  it('is written whole or not at all, and names each row that is wrong', async () => {
    await bring([{ name: 'Tea', sku: 'T1' }, { name: 'Soap' }, { name: 'soap', barcode: '5' }]);
    await shop.call('products.delete', { id: (await product('tea'))!.id });
    const before = ['products', 'categories', 'sync_queue', 'audit_logs', 'notifications'].map(count);
    const sentBefore = shop.platform.sent.length;
    const answer = await bring([
      { name: 'Good', category: 'New', qty: '5', reorder_level: '9' },
      { name: 'A', sku: 'X1' },
      { name: 'B', sku: 'x1' },
      { name: 'Soap', price: '1' },
      { name: 'Held', sku: 'T1' },
      { sku: 'nobody' },
      { name: 'C', price: 'abc' },
      { name: 'D', markup: '1', margin: '1' },
      { name: 'E', margin: '100%' },
      { name: 'F', qty: 'few' },
      { name: 'G', location: 'Moon' },
      { name: 'H', supplier: 'Nobody' },
      { name: 'I', tax: '99,5%' },
      { name: 'J', track_stock: 'maybe' },
      { name: 'K', price: '2', min_price: '3' },
      { name: 'L'.repeat(201) },
    ]);
    expect(answer).toMatchObject({ created: 3, errors: 13, applied: false });
    // The numbers are those of a spreadsheet, whose first row has the headings, so the first of
    // the goods is row 2. 'x1' collides with 'X1' in spite of its small letter, and 'Soap' is
    // ambiguous because two goods have this name, whatever their capitals.
    expect(answer.rows.flatMap((row) => (row.problem ? [`${row.row} ${row.problem.key}`] : []))).toEqual([
      '4 errors.import.duplicate_in_file',
      '5 errors.import.ambiguous_name',
      '7 errors.catalog.name_required',
      '8 errors.import.not_a_number',
      '9 errors.import.price_rule_twice',
      '10 errors.catalog.margin_too_high',
      '11 errors.import.not_a_number',
      '12 errors.import.unknown_location',
      '13 errors.import.unknown_supplier',
      '14 errors.import.unknown_tax_rate',
      '15 errors.import.not_yes_no',
      '16 errors.catalog.minimum_price_cannot_exceed_selling_price',
      '17 errors.validation.field_invalid',
    ]);
    expect(['products', 'categories', 'sync_queue', 'audit_logs', 'notifications'].map(count)).toEqual(
      before,
    );
    const told = shop.platform.sent.slice(sentBefore).map(({ channel }) => channel);
    expect(told).toEqual(['event.dataChanged']);
  });

  // A scanner reads an ISBN without its dashes, so it is stored that way. A dash alone, also with
  // a currency sign, stands for nothing, and two cells with '#N/A' are two missing barcodes and no
  // duplicate.
  it('takes codes as scanners read them, and neither dashes nor the total below the list for anything', async () => {
    const rows: Rows = [
      { name: 'Novel', ean: '978-3-16-148410-0', cost: '$ -', price: '9', qty: '2', category: '-' },
      { name: 'Atlas', ean: '#N/A', price: '20', qty: '3' },
      { name: 'Globe', ean: '#N/A', price: '30', qty: '–' },
    ];
    // The sums fit the rows above: 9 + 20 + 30 = 59 and 2 + 3 = 5. One total has its label among
    // the names and the other in the column of costs, and both are passed over and counted.
    const totals = [
      { name: 'Total:', price: '59', qty: '5' },
      { name: '', cost: 'TOTAL', price: '59' },
    ];
    expect(await bring([...rows, ...totals])).toMatchObject({ created: 3, remarks: { total_row: 2 } });
    expect(await bring(rows)).toMatchObject({ unchanged: 3 });
    const scanned = await shop.call('products.byBarcode', { barcode: '9783161484100' });
    expect(scanned?.product).toMatchObject({
      name: 'Novel',
      cost_price: 0,
      category_name: null,
      stock_on_hand: 2,
    });
  });

  // With the Spanish setting a dot usually groups thousands, but a single group of three could be
  // a decimal from elsewhere. '12.345.678' has two dots and can only be a whole number. '2,125'
  // follows the setting.
  it('asks whether 1.234 pieces are a thousand where a comma divides off the decimals', async () => {
    await shop.call('settings.update', { locale: 'es-ES' });
    const rows: Rows = [
      { name: 'Screw', qty: '1.234 pcs' },
      { name: 'Nail', qty: '12.345.678' },
      { name: 'Rice', qty: '2,125', reorder: '1,5' },
    ];
    const unclear = { key: 'common.number.ambiguous', params: { whole: '1234', decimal: '1,234' } };
    expect(await bring(rows)).toMatchObject({ errors: 1, rows: { 0: { problem: unclear } } });
    expect(await bring([{ name: 'Screw', qty: '1234' }, ...rows.slice(1)])).toMatchObject({ created: 3 });
    // As our own exports write it.
    expect(await bring([{ name: 'Rice', stock: '2.125', reorder: '1.5' }])).toMatchObject({
      unchanged: 1,
      remarks: { stock_stays: 0 },
    });
  });

  // The blank row isn't listed but still counts, so rice is row 4 and can be found in the
  // spreadsheet. Its price can't be read, which leaves one product to create.
  it('names a row as the spreadsheet does, below blank ones too', async () => {
    const { rows, created } = await bring([
      { name: 'Tea' },
      { name: '', price: ' ' },
      { name: 'Rice', price: '2 for 5' },
    ]);
    expect([created, rows.map(({ row }) => row)]).toEqual([1, [2, 4]]);
  });

  // Rows are planned one after the other, each against the state that those before would leave.
  // The first row frees the name 'Old', so the second makes a new product of that name, and the
  // third finds it unchanged.
  it('sees what its earlier rows change', async () => {
    await bring([
      { name: 'Old', sku: 'O1', barcode: '11' },
      { name: 'Lamp', sku: 'L1' },
    ]);
    const answer = await bring([
      { name: 'New name', sku: 'O1', barcode: '12' },
      { name: 'Old', price: '1' },
      { name: 'Old', price: '1.00' },
      { name: 'Numbered' },
      { name: 'Has that number', sku: 'SKU-000002' },
    ]);
    expect(answer.rows[0]?.former_name).toBe('Old');
    // The product without a code gets SKU-000003, because a later row claims SKU-000002 by name.
    // Generated codes therefore have to know of the whole file and not just of the rows before.
    expect(answer.rows.map(({ action, changes, sku }) => [action, changes, sku])).toEqual([
      ['update', ['name', 'barcode'], 'O1'],
      ['create', undefined, 'SKU-000001'],
      ['unchanged', undefined, 'SKU-000001'],
      ['create', undefined, 'SKU-000003'],
      ['create', undefined, 'SKU-000002'],
    ]);
    expect(await product('sku-000001')).toMatchObject({ name: 'Old', selling_price: 100 });
  });

  // A margin is a share of the price: 2.00 ÷ (1 − 0.5) = 4.00. The preview shows this, the stock
  // and the place before there is any product.
  it('says what new products get before it writes them', async () => {
    const { rows } = await bring([{ name: 'Tea', cost: '2', margin: '50%', qty: '1.5 kg' }], {
      preview: true,
    });
    const prices = { cost_price: 200, selling_price: 400 };
    expect(rows).toMatchObject([{ after: prices, stock: 1.5, location: 'Main Store' }]);
  });

  // Two sizes under one name and without codes would end up as one product, and the 4 of the
  // second size would vanish. The row fails and names the first one, with its row, so that nothing
  // is written until it is clear.
  it('loses no stock of what it names twice', async () => {
    const rows = [
      { name: 'Shirt', size: 'S', qty: '3' },
      { name: 'Soap' },
      { name: 'SHIRT', size: 'M', qty: '4' },
    ];
    const answer = await bring(rows);
    expect(answer).toMatchObject({ created: 2, errors: 1, applied: false });
    expect(answer.rows[2]!.problem).toMatchObject({
      key: 'errors.import.name_twice',
      params: { name: 'Shirt', row: 2 },
    });
  });

  // The second lipstick differs by its shade, which the shop can't keep in a product, so it isn't
  // silently dropped as a repetition. The two soaps differ only in their running number and are
  // taken as the same row.
  it('loses no colour without stock at the price of the others, and takes the same row twice for one', async () => {
    const answer = await bring(
      parseCsv('S/N,Item,Shade,Price\n1,Lipstick,Ruby,5\n2,Lipstick,Plum,5\n3,Soap,,1\n4,Soap,,1'),
    );
    expect(answer.rows.map(({ action }) => action)).toEqual(['create', 'error', 'create', 'unchanged']);
  });

  it('keeps the price of each size, and takes no subtotal for goods', async () => {
    // The same file of sizes is tried in an empty shop and again when a cola exists. It must fail
    // both times: in the second case both rows would otherwise update that one product, and the
    // last price would win.
    const sizes = 'Item,Size,Price\nCola,33cl,1\nCola,1.5l,2';
    for (const text of [sizes, 'Item,Price\nCola,1', sizes]) {
      const { applied, rows } = await bring(parseCsv(text));
      expect(applied ? null : rows[1]?.problem?.params).toEqual(
        text === sizes ? { name: 'Cola', row: 2 } : null,
      );
    }
    const stock =
      'Item,Qty,Cost\nTea,5,1\nMilk,10,2\nTotal Drinks,15,25\nColgate,2,1\nSoap,3,1\nColgate Total,4,2';
    // The subtotal adds up what stands above it, 5 + 10 = 15 pieces and 5 × 1 + 10 × 2 = 25. The
    // last product has the word 'Total' in its name too, but its numbers are no sum, so it is
    // created.
    const { rows } = await bring(parseCsv(stock));
    expect(rows.filter(({ action }) => action !== 'create')).toMatchObject([{ name: 'Total Drinks' }]);
  });

  // Tea gives up '11' before soap takes it, and soap gives up '12' before the lamp takes that. In
  // the reversed order soap asks for a barcode that tea still has, and fails.
  it('hands a barcode from one product to another, in the order of its rows', async () => {
    await bring([
      { name: 'Tea', sku: 'T1', barcode: '11' },
      { name: 'Soap', sku: 'S1', barcode: '12' },
    ]);
    const rows = [
      { sku: 'T1', barcode: '13' },
      { sku: 'S1', name: 'Soap', barcode: '11' },
      { name: 'Lamp', barcode: '12' },
    ];
    const tooEarly = await bring(rows.slice(0, 2).reverse());
    expect(tooEarly.rows[0]?.problem?.key).toBe('errors.catalog.barcode_barcode_already_used_another');
    expect(await bring(rows)).toMatchObject({ updated: 2, created: 1, applied: true });
    const products = await Promise.all(['tea', 'soap', 'lamp'].map(product));
    expect(products.map((row) => row?.barcode)).toEqual(['13', '11', '12']);
  });

  // The write must say how many rows were checked. With a wrong number, or with none, it is
  // rejected, because a part of the file may not have arrived.
  it.each([2, undefined])(
    'is not written when one row was checked and the write expects %s',
    async (expected_rows) => {
      const { check } = await bring([{ name: 'Tea' }], { preview: true });
      await expect(bring([], { check, expected_rows })).rejects.toMatchObject({
        key: 'errors.import.check_incomplete',
      });
      expect(count('products')).toBe(0);
    },
  );

  // The object has a `toString` that is no function, so turning it into text would throw somewhere
  // inside. All three channels have to refuse it when the input is validated.
  it.each(['products.importBulk', 'products.importPrices', 'products.import'] as const)(
    'is refused by %s when a cell is an object',
    async (channel) => {
      const rows = [{ name: { toString: 1 } }];
      await expect(shop.call(channel, { rows })).rejects.toMatchObject({ code: 'validation' });
    },
  );

  // The mode passes over rows and doesn't make them fail. In update mode soap and the unknown code
  // are left, although the latter has no name and comes twice. In create mode the changed price
  // for tea is ignored, and tea keeps the 2.00.
  it('keeps to its mode', async () => {
    await bring([{ name: 'Tea', sku: 'T1' }]);
    const rows = [{ sku: 'T1', price: '2' }, { name: 'Soap' }];
    const others = [{ sku: 'X1' }, { sku: 'X1', price: '1' }];
    const updated = await bring([...rows, ...others], { mode: 'update' });
    expect(updated).toMatchObject({ updated: 1, unchanged: 3, applied: true });
    expect(await product('soap')).toBeUndefined();
    rows[0]!.price = '3';
    expect(await bring(rows, { mode: 'create' })).toMatchObject({ created: 1, unchanged: 1, applied: true });
    expect(await product('tea')).toMatchObject({ selling_price: 200 });
    const remarked = parseCsv('Code,Remark,Price\nT1,New pack,3');
    expect(await bring(remarked, { mode: 'update' })).toMatchObject({ updated: 1, applied: true });
  });

  // The second part goes on from the check of the first, so its row is numbered 3 and its code
  // collides with row 2, regardless of capitals. Checking alone sends no event to the windows.
  it('can be checked in parts, which one person goes on with, and is checked again when the shop changed', async () => {
    const heard = shop.platform.sent.length;
    const first = await bring([{ name: 'Tea', sku: 'T1' }], { preview: true });
    const second = await bring([{ name: 'Soap', sku: 't1' }], { preview: true, check: first.check });
    expect(second).toMatchObject({
      total: 2,
      errors: 1,
      rows: [{ row: 3, problem: { params: { row: 2 } } }],
    });
    expect(shop.platform.sent).toHaveLength(heard);
    const gone = { key: 'errors.import.check_gone' };
    // A new check by the same person replaces the former one, which then can't be written any
    // more. One person's check is also of no use to another.
    const check = (await bring([{ name: 'Tea', sku: 'T1' }], { preview: true })).check;
    await expect(bring([], { check: second.check })).rejects.toMatchObject(gone);
    const manager = shop.call('products.importBulk', { rows: [], check }, { as: 'manager' });
    await expect(manager).rejects.toMatchObject(gone);

    // Tea comes into being between the check and the write. The plan to create it is out of date,
    // so the rows are checked again and are now unchanged. After the write the check is used up,
    // and a second attempt is rejected.
    await shop.call('products.save', { name: 'Tea', sku: 'T1', cost_price: 0, selling_price: 5 });
    expect(await bring([], { check, expected_rows: 1 })).toMatchObject({
      unchanged: 1,
      created: 0,
      applied: true,
      check: null,
    });
    await expect(bring([], { check })).rejects.toMatchObject(gone);
  });

  // One row over the limit rejects the file as a whole, before it matters that none of its prices
  // can be read.
  it('is refused over 20,000 rows, and lists failing rows wherever they stand', async () => {
    const rows = Array.from({ length: 20_001 }, () => ({ price: 'x' }));
    await expect(bring(rows)).rejects.toMatchObject({ key: 'errors.import.too_many_rows' });
    const long = Array.from({ length: 2500 }, (_, i) => ({
      name: `Item ${i}`,
      price: i === 2400 ? 'x' : '1',
    }));
    const { total, rows: listed } = await bring(long, { preview: true });
    // The answer lists the first 2000 rows and, beyond these, the ones that fail. Row 2402 is the
    // failing one: it has the index 2400, and the headings and counting from one add two.
    expect([total, listed.length, listed.at(-1)?.row]).toEqual([2500, 2001, 2402]);
    await bring([{ name: 'Item 2300', price: '1' }]);
    // Only one of the 2500 goods exists. The answer shows the first of those that weren't found as
    // an example and then the one that changes, so this row isn't buried under the others.
    const wholesale = await reprice(long.map(({ name }) => ({ name, price: '2' })));
    expect(wholesale.rows.map(({ row, status }) => [row, status])).toEqual([
      [2, 'not_found'],
      [2302, 'change'],
    ]);
  });
});

// Throws odd but possible cells at odd columns and asks for one thing: what was let through can be
// read again afterwards. The draws come from a fixed seed. The headings include two names with a
// meaning for every JavaScript object.
it('writes whatever its check lets through, and leaves a database that can be read', async () => {
  const { draw, whole, pick } = randomFrom(7);
  const headings =
    `name sku barcode category unit cost selling_price markup margin markup_amount minimum_price tax
    opening_stock reorder_level supplier description track_stock __proto__ constructor`.split(/\s+/);
  // Among the cells are numbers at and beyond the largest exact integer, digits of another script,
  // half a surrogate pair, a null character and a formula. The codes have the form of generated
  // ones, up to a number far too large to count on from.
  const cells =
    `0 -1 1,5 1e9 ٣ NaN Infinity null __proto__ =1+1 ' % \\ \0 \ud800 İ none - yes 100% 99.9999999% 0%
    999999999999999 9007199254740991 90071992547409.91 999999999999999999999999999999 Tea SKU-000002
    SKU-999999999999999999999`.split(/\s+/);
  const anyRow = () => {
    const row: Record<string, string> = draw() < 0.8 ? { name: pick(['Tea', `Item ${whole(1, 999)}`]) } : {};
    for (let n = whole(0, 4); n > 0; n--) {
      const [heading, value] = [headings, cells].map((from) => from[whole(0, from.length - 1)]!);
      // Assigning to `__proto__` would set the prototype of the row and add no cell, so the
      // property is defined. It is configurable because the same heading may be drawn twice, and
      // defining it anew with another value would throw otherwise.
      Object.defineProperty(row, heading!, { value, enumerable: true, configurable: true });
    }
    return row;
  };
  for (let file = 0; file < 130; file++) {
    const rows = Array.from({ length: 25 }, anyRow);
    const { rows: checked } = await bring(rows, { preview: true });
    await bring(rows.filter((_, at) => !checked[at]?.problem));
  }
  const { rows, total } = await shop.call('products.list', { pageSize: 500, status: 'all' });
  expect(total).toBeGreaterThan(100);
  // Reading each product by itself makes a value that was stored but can't be read back come to
  // light. The last save then needs a new code, in spite of the huge numbers among the codes that
  // exist.
  for (const { id } of rows) await shop.call('products.get', { id });
  await shop.call('products.save', { name: 'The next one', cost_price: 0, selling_price: 0 });
});

// Unlike the two imports above, this channel takes rows whose columns are already mapped and saves
// each on its own. Three failing rows don't keep the first from being written. Without
// `updateExisting`, a known code is an error.
it('saves mapped rows one by one, whatever becomes of the others', async () => {
  const rows = [
    { name: 'Tea', sku: 'T1', selling_price: '1,234.50', category: 'Drinks', opening_stock: 3 },
    { name: ' ' },
    { name: 'Green tea', sku: 'T1', description: '' },
    { name: 'Black tea', sku: 'T1', selling_price: 'ask us' },
  ];
  const answer = await shop.call('products.import', { rows });
  expect(answer).toMatchObject({
    imported: 1,
    updated: 0,
    errors: [
      { row: 3, key: 'errors.catalog.name_required' },
      { row: 4, key: 'errors.catalog.product_already_exists_enable_update' },
      { row: 5, key: 'errors.catalog.product_already_exists_enable_update' },
    ],
  });
  // A price that can't be read is a problem of its row, and no price of 0.
  expect(await shop.call('products.import', { rows, updateExisting: true })).toMatchObject({
    updated: 2,
    errors: [{ row: 3 }, { row: 5, key: 'errors.import.not_a_number' }],
  });
  // The name comes from the third row, and the price, category and stock from the first. The
  // fourth row had 'ask us' as its price and left nothing behind, neither its name nor a price of
  // 0.
  expect(await product('t1')).toMatchObject({
    name: 'Green tea',
    selling_price: 123_450,
    category_name: 'Drinks',
    stock_on_hand: 3,
  });
});

// An export has to be a fixed point: brought in again, it changes nothing. The goods are chosen to
// make this hard, with quotes, a comma and a line break in names, several kinds of price rules, an
// inactive product, a variant and a bundle. The French setting also writes decimals with a comma.
it.each(['en-US', 'fr-FR'])('reads its own exports back without changing anything in %s', async (locale) => {
  await shop.call('settings.update', { locale });
  await bring([
    {
      name: 'Tea, "green"',
      sku: 'T1',
      cost: '6',
      markup: '25%',
      unit: 'box',
      tax: '0%',
      qty: '2,5',
      vat: '',
    },
    { name: 'Rice\nlong', barcode: '5', price: '3.5', min_price: '2', active: 'no', brand: 'Sun' },
    { name: 'Salt', cost: '1', margin_amount: '0,25' },
  ]);
  // Read by SQL, since the id is needed for the variant. The stock of 4 belongs to the variant
  // alone, and the export gives it as the stock of the salt.
  const salt = shop.db.prepare<{ id: number }>(`SELECT id FROM products WHERE name = 'Salt'`).get()!;
  await shop.call('products.saveVariant', { product_id: salt.id, name: 'Coarse', opening_stock: 4 });
  const tea = shop.db.prepare<{ id: number }>(`SELECT id FROM products WHERE sku = 'T1'`).get()!;
  // Two boxes of tea at 6.00 make a cost of 12.00, and a markup of 100% a price of 24.00. When tea
  // rises to 7.00, the rule would give 28.00, but the set still sells for 24.00. The export must
  // carry this mismatch without the import resolving it.
  await shop.call('products.save', {
    ...{ name: 'Tea set', product_type: 'bundle', cost_price: 1200, selling_price: 2400 },
    price_rule: { basis: 'markup', kind: 'percent', value: 100 },
    bundle_items: [{ component_product_id: tea.id, quantity: 2 }],
  });
  // The set costs more now too, but keeps its price until somebody changes it.
  await bring([{ sku: 'T1', cost: '7' }]);
  let file = '';
  shop.platform.saveFile = async ({ contents, suggestedName }) => {
    file = String(contents);
    return { path: suggestedName };
  };
  expect(await shop.call('products.exportCsv')).toMatchObject({
    path: expect.stringMatching(/^products-\d{4}-\d\d-\d\d\.csv$/),
    rows: 4,
  });
  // In the order of the names: rice, salt, the set and tea. The comma is replaced so that the same
  // expectation serves both languages.
  expect(parseCsv(file).map(({ stock }) => stock?.replace(',', '.'))).toEqual(['0', '4', '0', '2.5']);
  expect(await bring(parseCsv(file))).toMatchObject({ unchanged: 4, ignored_columns: [] });
  expect(await shop.call('products.priceListCsv')).toMatchObject({ rows: 3 });
  // The price list has three rows and none is a change, so there is nothing to apply and the
  // answer says that it wasn't.
  expect(await reprice(parseCsv(file))).toMatchObject({ unchanged: 3, applied: false });
});

// The code says hammer and the name says rice, and the shop has both. Either could be meant, so
// the row fails in both tabs.
it('gives no goods the prices of others whose supplier has the same code', async () => {
  await bring([
    { name: 'Hammer', sku: '1001', cost: '5' },
    { name: 'Rice', cost: '1' },
  ]);
  const rows = [{ code: '1001', item: 'RICE', cost: '0.90' }];
  const other = { problem: { key: 'errors.import.code_of_other' } };
  expect(await bring(rows)).toMatchObject({ errors: 1, rows: [other] });
  expect(await reprice(rows)).toMatchObject({ errors: 1, rows: [other] });
  // No goods here are called green tea, so the name contradicts nothing. The code decides, and the
  // plan shows what the list calls the hammer, for a person to judge.
  const unknown = await reprice([{ ...rows[0], item: 'Green tea' }], { preview: true });
  expect(unknown.rows).toMatchObject([{ name: 'Hammer', listed_as: 'Green tea' }]);
});

// The code leads to one product and the barcode to the other, although the barcode has lost its
// leading zero. Unless somebody says not to use the codes, the row fails. Then the barcode counts
// and the cost goes to the first of the two.
it('gives no goods the prices of others whose barcode stands beside their code', async () => {
  await bring(parseCsv('Code,Name,Barcode,Cost\n1001,Coke,036000291452,1\n1002,Coke Zero,4006381333931,1'));
  // A spreadsheet has cut the zero of the barcode.
  const list = parseCsv('Code,Description,Barcode,Cost\n1002,COKE 330ML,36000291452,1.10');
  for (const take of [bring, reprice])
    expect((await take(list)).rows[0]?.problem?.key).toBe('errors.import.code_of_other');
  expect(await reprice(list, { columns: { sku: '' } })).toMatchObject({ changed: 1 });
  expect([await product('1001'), await product('1002')]).toMatchObject([
    { cost_price: 110 },
    { cost_price: 100 },
  ]);
});

// Spreadsheets keep a limited number of digits, and a barcode ending in many zeros is what is
// left. Beside a good code it is passed over and the stored barcode stays. For new goods it would
// be the only barcode, so the row fails.
it('takes no barcode whose last digits a spreadsheet has lost', async () => {
  await bring([{ name: 'Rice', sku: 'R1', barcode: '4006381333931' }]);
  const spoilt = { barcode: '4006380000000', price: '3' };
  expect(await bring([{ ...spoilt, sku: 'R1' }])).toMatchObject({ updated: 1 });
  expect(await product('rice')).toMatchObject({ barcode: '4006381333931', selling_price: 300 });
  const { rows } = await bring([{ ...spoilt, name: 'Tea' }]);
  expect(rows[0]?.problem?.key).toBe('errors.import.lost_digits');
  // As other programs write a code that is a text.
  expect(await bring([{ name: 'Jam', barcode: "'0012345678905" }])).toMatchObject({ created: 1 });
  expect(await product('jam')).toMatchObject({ barcode: '0012345678905' });
});

// '123' finds '00123' because the name or the barcode agrees as well. The third row has the same
// cut code and another name, so it is a new product and not a second row for tea.
it('knows the codes that a spreadsheet has cut when it opened and saved an export', async () => {
  await bring([
    { name: 'Tea', sku: '00123', barcode: '0012345678905', qty: '5' },
    { name: 'Rice', sku: 'R1', barcode: '4006381333931', qty: '5' },
  ]);
  const rows = [
    { name: 'Tea', sku: '123', barcode: '12345678905', stock: '5', price: '2' },
    { name: 'Rice', sku: 'R1', barcode: '4.00638E+12', stock: '5', price: '3' },
    { name: 'Not tea', sku: '123', stock: '1' },
  ];
  expect(await bring(rows)).toMatchObject({ updated: 2, created: 1, applied: true });
  expect(await reprice([{ barcode: '12345678905', price: '4' }])).toMatchObject({ changed: 1 });
  expect(await product('00123')).toMatchObject({
    barcode: '0012345678905',
    selling_price: 400,
    stock_on_hand: 5,
  });
  expect(await product('R1')).toMatchObject({ barcode: '4006381333931', selling_price: 300 });
});

// A code that went through a number may come back with '.0', with separators for thousands or with
// decimals. All of these must find the goods and leave the stored code alone. Salt shows the
// reverse, with '7.0' stored and '7' in the file.
it('knows the codes that another program has written as numbers', async () => {
  await bring([
    { name: 'Tea', sku: '1001', barcode: '4006381333931', qty: '5' },
    { name: 'Rice', sku: 'R1', barcode: '5000112637922', qty: '5' },
    { name: 'Salt', sku: '7.0', qty: '5' },
  ]);
  const rows = [
    { name: 'Green tea', sku: '1001.0', barcode: '4,006,381,333,931', qty: '5' },
    { name: 'Rice', sku: 'R1', barcode: '5000112637922.0', qty: '5' },
    { name: 'Salt', sku: '7', qty: '5' },
    { name: 'Oil', sku: 'O1', barcode: '12345670,00' },
  ];
  expect(await bring(rows)).toMatchObject({ created: 1, updated: 1, unchanged: 2 });
  expect(await product('Green tea')).toMatchObject({ sku: '1001', barcode: '4006381333931' });
  expect((await product('Oil'))?.barcode).toBe('12345670');
});

// Codes are compared without regard to capitals, in both tabs, and the stored spelling stays.
// Otherwise a file in capitals would bring in its 5 pieces a second time as new goods.
it('knows a code that the file writes in capitals', async () => {
  await bring([
    { name: 'Tea', sku: 'tea-1', qty: '5' },
    { name: 'Rice', sku: 'Rice-a', qty: '5' },
  ]);
  expect(await bring([{ name: 'Green tea', sku: 'TEA-1', qty: '5' }])).toMatchObject({
    updated: 1,
    created: 0,
  });
  expect(await reprice([{ sku: 'RICE-A', price: '4' }])).toMatchObject({ changed: 1 });
  expect(await product('tea-1')).toMatchObject({ name: 'Green tea', stock_on_hand: 5 });
  expect(await product('Rice-a')).toMatchObject({ selling_price: 400 });
});

// Pairs of rows from two files, with a stock of 5 in each, so that a product that isn't recognised
// would appear twice. They differ in capitals, in zeros, in kinds of spaces and in placeholders
// such as a dash.
it('knows goods whose codes and names the next file writes in another way', async () => {
  const before = [
    { name: 'Tea', barcode: 'ab-1' },
    { name: 'Pipe', barcode: '12345678905' },
    { name: 'Plum', barcode: '5' },
    { name: 'Café au lait' },
    { name: 'Big\u00a0 bag' },
    { name: 'Lamp', sku: 'L1', barcode: '0' },
  ];
  const after = [
    { name: 'Tea', barcode: 'AB-1' },
    // The first file had come through a spreadsheet, which cut the zeros.
    { name: 'Pipe', barcode: '0012345678905' },
    { name: 'Pear', barcode: '005' },
    { name: 'CAFÉ AU LAIT' },
    { name: 'Big bag', sku: '-' },
    { name: 'Bulb', sku: 'N/A', barcode: '0' },
  ];
  await bring(before.map((row) => ({ ...row, qty: '5' })));
  // A supplier's list has the whole barcode and another name, or none.
  for (const name of ['Half-inch tube', ''])
    expect(await reprice([{ barcode: '0012345678905', name, cost: `${1 + name.length}` }])).toMatchObject({
      changed: 1,
    });
  const { rows } = await bring(after.map((row) => ({ ...row, qty: '5' })));
  // The pipe gets its whole barcode. The pear's '005' resembles the plum's '5', but the names
  // differ, so it is new. The coffee only changes its capitals. A barcode of '0' identifies
  // nothing, so the bulb isn't the lamp.
  expect(rows.map(({ action, changes }) => changes?.[0] ?? action)).toEqual([
    'unchanged',
    'barcode',
    'create',
    'name',
    'unchanged',
    'create',
  ]);
  expect(await product('Pipe')).toMatchObject({ barcode: '0012345678905', stock_on_hand: 5 });
  // Cut by a spreadsheet, the pear's code is that of the plum.
  await bring([{ name: 'Pear', barcode: '5', price: '9' }]);
  // '5' is exactly the barcode of the plum and also what remains of the pear's. The name settles
  // it, and the plum keeps its price of 0.
  expect([(await product('Pear'))?.selling_price, (await product('Plum'))?.selling_price]).toEqual([900, 0]);
});

// Each size has its own code, so all of them can be created, but a cashier would see three times
// 'Top'. The remark counts these three, not the belt.
it('tells of sizes that the till would show as goods of the same name', async () => {
  const sizes = parseCsv('Product,Size,SKU,Price\nTop,S,T1,28\nTop,M,T2,28\nTop,L,T3,28\nBelt,,B1,9');
  expect(await bring(sizes, { preview: true })).toMatchObject({ created: 4, remarks: { same_name: 3 } });
});

// Two codes run together once the marks between them are dropped. The loop goes through the usual
// dividers, down to a line break and a space, and tries new goods, known goods and the channel
// that saves single rows.
it('refuses two barcodes in one cell, which would become one that no scanner finds', async () => {
  await bring([{ name: 'Tea', sku: 'T1', barcode: '4006381333931' }]);
  const barcode = '4006381333931, 5000000000017';
  for (const mark of [', ', '/', ' / ', ';', '\n', ' ']) {
    const row = { name: 'Cola', barcode: barcode.replace(', ', mark) };
    const problem = { key: 'errors.import.several_barcodes' };
    expect((await bring([row])).rows).toMatchObject([{ action: 'error', problem }]);
    expect((await bring([{ ...row, sku: 'T1' }])).rows).toMatchObject([{ action: 'error', problem }]);
    expect(await shop.call('products.import', { rows: [row] })).toMatchObject({ errors: [problem] });
  }
  // Saved so before, it doesn't keep the rest of the product from being changed.
  shop.db.prepare('UPDATE products SET barcode = ?').run(barcode);
  // The double barcode was put straight into the database, where it is the value of the only
  // product. As the file has the same one, it is no change, and the new price may go in.
  expect(await bring([{ sku: 'T1', barcode, price: '9' }])).toMatchObject({ updated: 1, errors: 0 });
  // Dashes, spaces and a slash also occur within a single code, so the marks alone are no proof of
  // two codes. These three must pass.
  const single = ['978-3-16-148410-0', '4 006381 333948', 'LOT 12/34'].map((code) => ({
    name: code,
    barcode: code,
  }));
  expect(await bring(single)).toMatchObject({ created: 3, errors: 0 });
});

// Rice had no stock and was really deleted, so its row creates it again, now with 7. Tea could
// only be deactivated, so its row finds it and leaves it as it is, inactive and with its former
// stock.
it('brings deleted goods again, and says what it leaves as it is', async () => {
  const file = [
    { name: 'Tea', sku: 'T1', qty: '5' },
    { name: 'Rice', sku: 'R1' },
  ];
  await bring(file);
  for (const name of ['tea', 'rice']) await shop.call('products.delete', { id: (await product(name))!.id });
  const mended = [
    { ...file[0], qty: '6' },
    { ...file[1], qty: '7' },
    { name: 'Tea', sku: 'T2', qty: '5' },
  ];
  expect(await bring(mended)).toMatchObject({
    created: 2,
    unchanged: 1,
    applied: true,
    // Tea was in stock, so that it could only be deactivated.
    remarks: { stays_inactive: 1, stock_stays: 1, name_exists: 1 },
  });
  expect(await product('R1')).toMatchObject({ is_active: 1, stock_on_hand: 7 });
  const noRemarks = { stays_inactive: 0, stock_stays: 0, name_exists: 0 };
  // Once rice is back and the file agrees with it, none of the remarks may appear any more.
  expect(await bring([{ sku: 'R1', stock: '7' }])).toMatchObject({ unchanged: 1, remarks: noRemarks });
});

// Two goods become inactive, but only the saw still has pieces that couldn't be sold any more. The
// axe has none left and isn't worth a remark.
it('warns where discontinued goods could not be sold any more, though some are left', async () => {
  await bring(parseCsv('SKU,Name,Qty\nD1,Saw,4\nD2,Axe,0\nD3,Rake,2'));
  const list = parseCsv('SKU,Status\nD1,Discontinued\nD2,Discontinued\nD3,Active');
  const remarks = { becomes_inactive: 1, stays_inactive: 0 };
  expect(await bring(list)).toMatchObject({ updated: 2, remarks });
});

// A variant has a code and a barcode that belong to it as firmly as a product's do. New goods
// can't take them, and the problem names the shirt so that the holder can be found.
it('leaves the codes of sizes and colours to them', async () => {
  const { id: product_id } = await shop.call('products.save', {
    name: 'Shirt',
    barcode: '11',
    cost_price: 0,
    selling_price: 1500,
  });
  const large = { product_id, name: 'Large', sku: 'SH-L', barcode: '12' };
  await shop.call('products.saveVariant', large);
  const { rows } = await bring([
    { name: 'Cap', barcode: '12' },
    { name: 'Shirt, large', sku: 'sh-l' },
  ]);
  const taken = 'errors.catalog.barcode_barcode_already_used_another';
  expect(rows.map(({ problem }) => problem?.key)).toEqual([
    taken,
    'errors.catalog.sku_sku_already_used_another_product',
  ]);
  expect(rows[0]?.problem?.params).toMatchObject({ name: 'Shirt' });
  await bring([{ name: 'Cap', barcode: '13' }]);
  // The check works in the other direction too: a new variant can't take the barcode of another
  // variant or product. That of its own product is allowed, which the last call shows.
  for (const barcode of ['12', '13']) {
    const small = shop.call('products.saveVariant', { product_id, name: 'Small', barcode });
    await expect(small).rejects.toMatchObject({ key: taken });
  }
  await shop.call('products.saveVariant', { product_id, name: 'Small', barcode: '11' });
});

// The barcode 22 stands for a pack of 12, so 12 and 18 would be the amounts for a dozen. Dividing
// them would be a guess, so the row fails in both tabs. 33 is a further barcode for one piece,
// whose price can be taken.
it('finds a product by a further barcode, without taking the price of a pack for that of one piece', async () => {
  const { id } = await shop.call('products.save', {
    name: 'Cola',
    barcode: '11',
    cost_price: 100,
    selling_price: 150,
    opening_stock: 24,
    extra_barcodes: [{ barcode: '22', pack_quantity: 12 }, { barcode: '33' }],
  });
  const pack = { barcode: '22', cost: '12', price: '18' };
  for (const { applied, rows } of [await bring([pack]), await reprice([pack])]) {
    expect([applied, rows[0]?.problem?.key]).toEqual([false, 'errors.import.price_of_pack']);
  }
  const rows = [
    { barcode: '22', reorder: '6' },
    { barcode: '33', price: '1.60' },
  ];
  expect(await bring(rows)).toMatchObject({ updated: 2, applied: true });
  const sku = (await product('cola'))!.sku!;
  // The row has the pack's barcode in the place of the main one. The main barcode must stay '11',
  // and '22' must still mean 12 pieces afterwards.
  await shop.call('products.import', { rows: [{ name: 'Cola', sku, barcode: '22' }], updateExisting: true });
  expect(await product('cola')).toMatchObject({ id, barcode: '11', selling_price: 160, reorder_level: 6 });
  expect(await shop.call('products.byBarcode', { barcode: '22' })).toMatchObject({ pack_quantity: 12 });
});

// Changing the unit of cola from piece to box would turn its 24 pieces into 24 boxes, so the row
// fails. Tea has no stock and may change its unit.
it('names the row that would count boxes where pieces are in stock', async () => {
  await bring([{ name: 'Cola', unit: 'Piece', qty: '24' }, { name: 'Tea' }]);
  const { id: product_id } = (await product('cola'))!;
  const { id: unit_id } = shop.db.prepare<{ id: number }>(`SELECT id FROM units WHERE name = 'Box'`).get()!;
  await shop.call('productUnits.save', { product_id, units: [{ unit_id, factor: 12 }] });
  const { rows } = await bring(
    [
      { name: 'Tea', unit: 'Box' },
      { name: 'Cola', unit: 'Box' },
    ],
    { preview: true },
  );
  expect(rows.map(({ problem }) => problem?.key)).toEqual([undefined, 'errors.catalog.stock_in_other_unit']);
  // A box is known to hold 12 here, so a cost of 60.00 becomes 5.00 for a piece. Nothing is known
  // about cartons until the file gives a pack size. Then 72.00 ÷ 12 is 6.00, while the price of
  // 8.00 fits one piece and isn't divided.
  const boxes = { name: 'Cola', unit: 'box', cost: '60.00' };
  expect(await reprice([boxes])).toMatchObject({ rows: [{ after: { cost_price: 500 } }] });
  const cartons = { name: 'Cola', unit: 'Carton', cost: '72.00', price: '96.00' };
  expect(await bring([cartons])).toMatchObject({
    rows: [{ problem: { key: 'errors.import.unknown_pack' } }],
  });
  const sized = { ...cartons, 'pack size': '12', price: '8.00' };
  expect(await bring([sized])).toMatchObject({
    rows: [{ changes: ['cost_price', 'selling_price'], after: { cost_price: 600, selling_price: 800 } }],
  });
});

// The cost of 72.00 could be that of 12 cans or of one. Against a price of 8.00 only 72.00 ÷ 12 =
// 6.00 makes sense, so this is assumed, unless the person says otherwise as in the first call.
it('asks whether the costs of a list with pack sizes are those of packs, and expects what fits the prices', async () => {
  const rows = [{ name: 'Cola', 'Pack size': '12 x 330 ml', cost: '72.00', price: '8.00' }];
  expect(await bring(rows, { cost_of_pack: false, preview: true })).toMatchObject({
    cost_of_pack: false,
    rows: [{ after: { cost_price: 7200 } }],
  });
  expect(await bring(rows)).toMatchObject({ cost_of_pack: true, rows: [{ after: { cost_price: 600 } }] });
  // Without a price in the list, the cost known in the shop serves for comparison: 75.00 ÷ 12 =
  // 6.25 is close to 6.00. Flour is counted in kilograms, so a sack of 25 kg at 35.00 gives 1.40,
  // and 5 × 5 kg at 40.00 gives 1.60.
  const dearer = [{ name: 'Cola', 'Units per case': '12', cost: '75.00' }];
  expect(await reprice(dearer)).toMatchObject({ cost_of_pack: true, rows: [{ after: { cost_price: 625 } }] });
  await bring([{ name: 'Flour', unit: 'Kilogram', cost: '1.20' }]);
  const sack = [{ name: 'Flour', 'Pack size': '25 kg', cost: '35.00' }];
  expect(await reprice(sack)).toMatchObject({ cost_of_pack: true, rows: [{ after: { cost_price: 140 } }] });
  const named = [{ name: 'Flour', unit: '5 x 5kg', cost: '40.00' }];
  expect(await reprice(named)).toMatchObject({
    cost_of_pack: true,
    rows: [{ after: { cost_price: 160 }, warnings: [] }],
  });
  // '330 ml' is the size of one can and no number of pieces, so 6.40 is taken whole. In the next
  // list 6.50 is near the known cost already, and the twelve per case must not divide it.
  const small = [{ name: 'Cola', 'Pack size': '330 ml', cost: '6.40' }];
  expect(await reprice(small)).toMatchObject({ rows: [{ after: { cost_price: 640 } }] });
  const apiece = [{ name: 'Cola', 'Units per case': '12', cost: '6.50' }];
  expect(await reprice(apiece)).toMatchObject({
    cost_of_pack: false,
    rows: [{ after: { cost_price: 650 } }],
  });
});

// The supplier's codes are crossed with those here. Whether 15 is for a case must be judged by the
// product that the barcode finds: 15 ÷ 24 = 0.625 is close to cola's 0.60, and rounds to 0.63. Tea
// comes to 13.20 ÷ 6 = 2.20.
it('takes what a supplier’s case costs for none of a piece where its codes are those of other goods here', async () => {
  await bring(
    parseCsv('SKU,Name,Barcode,Cost,Price\n1001,Cola,5449000000996,0.60,1\n1002,Tea,4006381333931,2,4'),
  );
  const list = parseCsv(
    'Code,Item,Barcode,Pack size,Cost\n1002,COLA,5449000000996,24,15\n1001,TEA,4006381333931,6,13.2',
  );
  expect(await reprice(list, supplied)).toMatchObject({
    cost_of_pack: true,
    rows: [{ after: { cost_price: 63 } }, { after: { cost_price: 220 } }],
  });
});

// A new product has no former cost and the file no price, so 8.00 may be for one screw or for 200.
// Null says that the question is open. Answered with yes, 8.00 ÷ 200 makes 0.04, which then
// settles the same question for the next import.
it('waits until somebody has said what the costs of new goods are for, where no price tells', async () => {
  const rows = parseCsv('Item,Pack size,Cost\nScrew,200,8.00');
  expect(await bring(rows)).toMatchObject({ cost_of_pack: null, applied: false });
  expect(await bring(rows, { cost_of_pack: true })).toMatchObject({
    applied: true,
    rows: [{ after: { cost_price: 4 } }],
  });
  // From now on, the known cost tells.
  expect(await bring(rows)).toMatchObject({ cost_of_pack: true, unchanged: 1 });
});

// Each list has a second number or a heading that explains its 75.00 for a case of 12, which is
// 6.25 a piece. In the third one the tax tells the two recommended prices apart. The last has no
// price at all, and the goods are created with 0.
it.each([
  ['recommends a price', 'Item,Pack,Case price ex VAT,RRP,POR %\nTea,12,75.00,8.50,26.5', 850],
  ['has the cost of a piece too', 'Item,Pack,Case cost,Unit cost,RRP\nTea,12,75.00,6.25,8.50', 850],
  ['recommends prices with and without the tax', 'Item,Cost,RRP ex VAT,RRP inc VAT\nTea,6.25,7.08,8.50', 850],
  ['has no other price', 'Item,Case size,Case cost\nTea,12,75.00', 0],
])('asks nothing of new goods where a wholesaler’s list %s', async (_, list, selling_price) => {
  await shop.call('settings.update', { tax_inclusive_pricing: true });
  expect(await bring(parseCsv(list))).toMatchObject({ applied: true, reading: { unclear: [] } });
  expect(await product('tea')).toMatchObject({ cost_price: 625, selling_price });
});

// A price of 3.79 is 3.158 without 20% tax, and a cost of 2.20 leaves 30.3% of it. When the cost
// rises to 2.40, the margin in the file falls to 24.0%. The changed cell is a result and no new
// rule, so the price stays. In the third layout 13.20 ÷ 6 gives the same costs.
it.each(['Cost,RRP,Margin', 'Cost,Price,Margin', 'Case size,Case cost,Retail price,Margin'])(
  'leaves the price where only the cost and the margin that it leaves have changed: %s',
  async (headings) => {
    await shop.call('settings.saveTaxRate', { name: 'VAT', rate: 20, is_default: true });
    await shop.call('settings.update', { tax_inclusive_pricing: true });
    const costs = headings.startsWith('Case') ? ['6,13.20', '6,14.40', '6,15.60'] : ['2.20', '2.40', '2.60'];
    const list = (cells: string) => parseCsv(`Code,Item,${headings}\n7001,Tea,${cells}`);
    await bring(list(`${costs[0]},3.79,30.3%`));
    expect(await product('tea')).toMatchObject({ cost_price: 220, selling_price: 379 });
    await bring(list(`${costs[1]},3.79,24.0%`), { keep_changes: true });
    const tea = { cost_price: 240, selling_price: 379, price_basis: null };
    expect(await product('tea')).toMatchObject(tea);
    await reprice(list(`${costs[2]},3.79,17.7%`), { keep_changes: true });
    expect(await product('tea')).toMatchObject({ ...tea, cost_price: 260 });
  },
);

// Here the 'unit price' is what the wholesaler asks for one piece, 75.00 ÷ 12 = 6.25, and so it is
// a cost. The only candidate for the shop's price is the recommended one, about which the file
// asks. Declined, the 8.00 stays.
it('takes no price of a piece that a wholesaler charges for that of the shop', async () => {
  await bring([{ name: 'Tea', cost: '6.00', price: '8.00' }]);
  const list = parseCsv('Item,Pack,Case price,Unit price,RRP\nTea,12,75.00,6.25,8.50');
  expect(await bring(list, supplied)).toMatchObject({
    applied: false,
    reading: { unclear: ['selling_price'] },
  });
  expect(await bring(list, { ...supplied, columns: { selling_price: '' } })).toMatchObject({ applied: true });
  expect(await product('tea')).toMatchObject({ cost_price: 625, selling_price: 800 });
});

// The cost and the price are judged separately, since a list can have one for the case and the
// other for the piece: 75 ÷ 12 = 6.25 and 102 ÷ 12 = 8.50. For the wine, 60 beside a price of 40
// must be for six bottles, but beside 75 it fits as it is.
it.each([
  ['a case and a can', 'Tea,12,75,8.50', '6.25 and 8.5'],
  ['a case', 'Tea,12,75,102', '6.25 and 8.5'],
  ['a can', 'Tea,12,6.25,8.50', '6.25 and 8.5'],
  ['a case of wine at four times its cost', 'Wine,6,60,40', '10 and 40'],
  ['a new case that is sold whole', 'Wine,6,60,75', '60 and 75'],
])('reads a list with pack sizes and the prices of %s', async (_, line, expected) => {
  await bring([{ name: 'Tea', cost: '6.00', price: '8.00' }]);
  const { rows } = await bring(parseCsv(`Item,Pack size,Cost,Price\n${line}`));
  const { cost_price, selling_price } = rows[0]!.after!;
  expect(`${cost_price! / 100} and ${selling_price! / 100}`).toBe(expected);
});

// Three under 'Qty' beside a pack size of 12 may be 3 pieces or 36. Nothing in the file tells, so
// the import waits, even if it says '3 ctn'. The expected stock is the quantity times the pack
// size, for the last case 3 × 25 kg.
it.each([
  ['Unit,Pack size,Qty,Cost,Price\nTea,Carton,12,3,36.00,5.00', 36],
  ['Unit,Pack size,Qty,Cost,Price\nTea,Piece,12,3 ctn,36.00,5.00', 36],
  ['Pack size,Qty,Reorder level\nTea,100,3,1', 300],
  ['Unit,Pack size,Qty,Cost\nTea,kg,25 kg,3,35.00', 75],
])(
  'waits until somebody has said whether a quantity beside pack sizes counts packs: %s',
  async (list, stock) => {
    const rows = parseCsv(`Item,${list}`);
    expect(await bring(rows)).toMatchObject({ quantity_of_pack: null, applied: false });
    // Takes the unit out of the quantity, because '3 ctn' would contradict the answer that pieces
    // are counted.
    const inPieces = rows.map((row) => ({ ...row, qty: '3' }));
    expect((await bring(inPieces, { quantity_of_pack: false, preview: true })).rows).toMatchObject([
      { stock: 3 },
    ]);
    const said = { quantity_of_pack: true, cost_of_pack: true };
    expect(await bring(rows, said)).toMatchObject({ applied: true, rows: [{ stock }] });
    const again = await bring(rows, said);
    // The same answer must turn the same file into 36 again. Comparing the plain 3 with the stock
    // would report a difference where there is none.
    expect(again).toMatchObject({ unchanged: 1, remarks: { stock_stays: 0 } });
  },
);

// The same two names stand under different headings, once even under 'Description' or 'Model'.
// What decides is the content: codes, repeated words and half-empty columns can't be the names of
// the goods.
it.each([
  'Style,Description,Price\nST-1001,Blue shirt,50\nST-1002,Red shirt,20',
  'Article,Désignation,Price\nA12,Blue shirt,50\nA13,Red shirt,20',
  'Item,Description,Price\nX1,Blue shirt,50\nX2,Red shirt,20',
  'Description,Style,Price\nBlue shirt,Slim,50\nRed shirt,Slim,20',
  'Article,Description,Price\nBlue shirt,Cotton,50\nRed shirt,Cotton,20',
  'Style,Description,Price\nBlue shirt,,50\nRed shirt,Cotton,20',
  'Model,Part description,Price\nCorolla,Blue shirt,50\nCorolla,Red shirt,20',
  'Products,Model,Price\nShirts,Blue shirt,50\nShirts,Red shirt,20',
  'Stock item,Model,Price\nYes,Blue shirt,50\nYes,Red shirt,20',
])('calls goods by their names and not by what stands beside them: %s', async (list) => {
  const { rows } = await bring(parseCsv(list));
  expect(rows.map(({ name }) => name)).toEqual(['Blue shirt', 'Red shirt']);
});

// Here both columns have plausible and distinct texts, so any choice could be wrong. Nothing is
// created until one of them is named.
it.each([
  ['Products,Description,Price\nShampoo,For dry hair,5\nCream,For the night,2', 'products'],
  ['Model,Part,Price\nCorolla,Brake pad,50\nHiace,Oil filter,20', 'part'],
])('asks which column has the names where two may: %s', async (list, name) => {
  const asked = await bring(parseCsv(list));
  expect(asked).toMatchObject({ applied: false, reading: { unclear: ['name'] } });
  expect(await bring(parseCsv(list), { columns: { name } })).toMatchObject({ applied: true, created: 2 });
});

// With no cost in the list, the price has to be judged by itself. 102.00 ÷ 12 = 8.50 is near the
// 8.00 that a can sells for. The number of pieces comes from the file in the first list and from
// the product's own units in the second.
it('takes the price of a case or a box for none of a piece where a list has no costs', async () => {
  await buyerOf(shop).product({ name: 'Cola', caseOf: 12, selling_price: 800 });
  const after = { rows: [{ after: { selling_price: 850 } }] };
  const cases = [{ name: 'Cola', 'Pack size': '12', price: '102.00' }];
  expect(await reprice(cases, { preview: true })).toMatchObject({ price_of_pack: true, ...after });
  expect(await reprice([{ name: 'Cola', unit: 'Box', price: '102.00' }])).toMatchObject(after);
});

// 5.01E+12 no longer has the digits of the barcode. As it doesn't resemble the stored one, it
// might be meant as a new code, and writing it would destroy the whole one. The row fails though
// its code finds the product, also with a decimal comma.
it('refuses codes that a spreadsheet has shortened, which would replace the whole ones', async () => {
  await bring([{ name: 'Tea', sku: 'T1', barcode: '4006381333931' }]);
  const { rows, applied } = await bring([
    { sku: 'T1', barcode: '5.01E+12', price: '2' },
    { name: 'Rice', sku: '5,01E+12' },
  ]);
  const key = 'errors.import.shortened_number';
  expect(rows).toMatchObject([{ problem: { key } }, { problem: { key } }]);
  expect([applied, (await product('tea'))?.barcode]).toEqual([false, '4006381333931']);
});

// Pairs of what a spreadsheet leaves behind and what only looks like it. Question marks within a
// word are lost letters, but those in a sentence or an address aren't. '12-Oct' was a code once,
// while 'MAR-12' still is one, and a month's name without a number is just a word.
it.each([
  [{ sku: 'T1', name: '???' }, 'lost_letters'],
  [{ sku: 'T1', category: 'Ma?erin ?osai' }, 'lost_letters'],
  [{ sku: 'T1', description: 'Ready? See https://tea.test/list?id=1' }, undefined],
  [{ sku: 'T1', price: 'Dez 50' }, 'not_a_number'],
  [{ sku: 'T1', price: '05. Okt' }, 'not_a_number'],
  [{ sku: 'T1', price: 'gru.50' }, 'not_a_number'],
  [{ sku: 'T1', price: 'NIS 50' }, undefined],
  [{ sku: 'T1', price: '#DIV/0!' }, 'not_a_number'],
  [{ sku: 'T1', cost: 'Err:502' }, 'not_a_number'],
  [{ sku: 'T1', name: '#N/A' }, 'formula_error'],
  [{ sku: '12-Oct', name: 'चाय', stock: '5' }, 'code_as_date'],
  [{ sku: '10-déc.', name: 'चाय', stock: '5' }, 'code_as_date'],
  [{ sku: 'T1', name: '11-Jul' }, 'code_as_date'],
  [{ sku: 'T1', category: '6-Mar' }, 'code_as_date'],
  [{ sku: 'T1', name: '7月11日' }, 'code_as_date'],
  [{ sku: 'T1', name: 'Mai 50' }, 'code_as_date'],
  [{ sku: 'T1', name: 'Mars 50' }, undefined],
  [{ sku: 'T1', name: '12 Set' }, undefined],
  [{ sku: 'T1', category: 'Mai' }, undefined],
  [{ sku: 'MAR-12', name: 'Marble', stock: '5' }, undefined],
])('refuses what a spreadsheet has made of letters, prices and codes: %j', async (row, problem) => {
  await bring([{ name: 'चाय', sku: 'T1', price: '12.50' }]);
  const { rows } = await bring([row]);
  // With no expected problem, `problem &&` passes undefined on, which is also what a row without a
  // problem gives.
  expect(rows[0]?.problem?.key).toBe(problem && `errors.import.${problem}`);
});

// Six versions of a supplier's list, each with some 5.3 million characters, push the kept files
// over their limit. Random bytes are used because they can't be compressed. The oldest versions of
// that list have to go, and the small own list must survive although it is older than all of them.
it('keeps the last version of each list, and no more of them than there is room for', () => {
  const keep = (heading: string, name: string) =>
    keepFile(shop.ctx(), [heading], [{ id: 1, cells: { name } }], null);
  keep('own', 'Tea');
  for (let month = 0; month < 6; month++) keep('supplier', randomBytes(4_000_000).toString('base64'));
  const kept = shop.db
    .prepare('SELECT headings, COUNT(*) AS versions FROM product_files GROUP BY headings ORDER BY headings')
    .all();
  expect(kept).toEqual([
    { headings: 'own', versions: 1 },
    { headings: 'supplier', versions: 4 },
  ]);
});

describe('a file of prices', () => {
  // Runs after the outer hook has opened the shop. Tea has a typed price and a minimum of 5.00,
  // and rice has a rule: 8.00 plus 25% is 10.00. The tests below rely on this difference.
  beforeEach(async () => {
    await bring([
      { name: 'Tea', sku: 'T1', barcode: '5', cost: '6', price: '10', min_price: '5' },
      { name: 'Rice', sku: 'R1', cost: '8', markup: '25%', qty: '10' },
    ]);
  });
  // Hooks of an inner block run before those of the outer one after a test, so the shop is still
  // open when it is checked here.
  afterEach(() => assertConsistent(shop.db));

  // With steps of 0.50, tea's 10.00 × 1.56 = 15.60 becomes 15.50. Rice has a new cost and keeps
  // its rule, so 11.90 × 1.25 = 14.875 becomes 15.00. Only tea's price is moved by its row alone
  // and gets the warning.
  it('plans each row and writes all of them or none', async () => {
    const rows = [
      { sku: 'T1', change: '+56%' },
      { sku: 'R1', cost: '11.90' },
      { sku: 'none', price: '1' },
    ];
    const plan = await reprice(rows, { preview: true, round_to: 50 });
    expect(plan).toMatchObject({ changed: 2, not_found: 1, warnings: 1, applied: false });
    expect(plan.rows.map(({ before, after, warnings }) => [before, after, warnings])).toEqual([
      [{ selling_price: 1000 }, { selling_price: 1550 }, ['big_change']],
      [{ cost_price: 800, selling_price: 1000 }, { cost_price: 1190, selling_price: 1500 }, []],
      [{}, {}, []],
    ]);
    // A fourth row reaches tea by its barcode, though the first has reached it by its code. That
    // is an error and stops the whole file, whereas the row that finds nothing doesn't stop it.
    expect((await reprice([...rows, { barcode: '5', price: '9' }])).applied).toBe(false);
    expect((await product('tea'))?.selling_price).toBe(1000);
    expect((await reprice(rows, { round_to: 50 })).applied).toBe(true);
    expect((await product('tea'))?.selling_price).toBe(1550);
  });

  // A price with a rule follows its cost, so a raise in percent doesn't move it. A typed price
  // ends the rule, unless the row brings a rule along. A margin of 20% on a cost of 12 gives 12 ÷
  // 0.8 = 15.00. 'None' takes the rule away and leaves the price.
  it.each([
    [{ sku: 'R1', change: '+10%' }, 'unchanged', 1000, 'markup'],
    [{ sku: 'R1', price: '11' }, 'change', 1100, null],
    [{ sku: 'R1', price: '11', margin: '20%' }, 'change', 1100, 'margin'],
    [{ sku: 'R1', cost: '12', margin: '20%' }, 'change', 1500, 'margin'],
    [{ sku: 'R1', markup: 'none' }, 'change', 1000, null],
  ])('keeps price and rule together: %j', async (row, status, selling_price, price_basis) => {
    expect((await reprice([row])).rows[0]?.status).toBe(status);
    expect(await product('rice')).toMatchObject({ selling_price, price_basis });
  });

  // The recommended price is 2.50 in each list, so it never says anything new, and the 2.30 typed
  // here stays. The loop makes sure that this still holds for a third list, when there are two
  // former ones. The cost changes each time and is the only thing in the plan.
  it('leaves a price that was changed here, where the next list of a supplier has the same as the last', async () => {
    const list = 'Name,Cost,RRP\nGinger,1,2.50\nSoap,2,4';
    await bring(parseCsv(list));
    for (const cost of ['1.20', '1.30']) {
      await reprice([{ name: 'Ginger', selling_price: '2.30' }]);
      const next = parseCsv(list.replace('Ginger,1,', `Ginger,${cost},`));
      const { rows, ...totals } = await reprice(next, { keep_changes: true });
      expect(totals).toMatchObject({ changed: 1, unchanged: 1, changed_here: 1 });
      expect(rows[0]!.after).toEqual({ cost_price: Number(cost) * 100 });
    }
    expect(await product('ginger')).toMatchObject({ cost_price: 130, selling_price: 230 });
  });

  // The tab of products would have to ask or remark when a file brings stock for known goods. This
  // one has no use for the column and goes ahead.
  it('asks nothing about quantities, which it doesn’t take', async () => {
    expect(await reprice(parseCsv('Code,Price,Qty\nT1,12,5\nR1,13,4'))).toMatchObject({
      changed: 2,
      applied: true,
    });
  });

  // In a supplier's notice the 10% describe how the cost has risen, from 6.00 to 6.60. Read as a
  // change of the shop's price, tea would rise as well, which earns a warning. Rice has a rule, so
  // its price follows the cost anyway.
  it('warns where the change of a cost would be that of the price too, as in a supplier’s notice', async () => {
    const notice = parseCsv('Code,New cost,Change %\nT1,6.60,10%\nR1,8.80,10%');
    const { rows } = await reprice(notice);
    expect(rows.map(({ warnings }) => warnings)).toEqual([['price_moves_too'], []]);
  });

  // Declining the price column also declines the change beside it, so tea stays at 10.00. Only
  // when the change is mapped by name is it applied to the price: 10.00 + 10% = 11.00.
  it('leaves the prices to a shop that doesn’t charge those of a supplier’s notice, whatever change this has', async () => {
    const notice = parseCsv('Code,New cost,Change %,RRP\nT1,6.60,10%,15');
    expect((await reprice(notice, supplied)).reading.unclear).toEqual(['selling_price']);
    await reprice(notice, { ...supplied, columns: { selling_price: '' } });
    expect(await product('tea')).toMatchObject({ cost_price: 660, selling_price: 1000 });
    await reprice(notice, { ...supplied, columns: { selling_price: '', change: 'change_%' } });
    expect(await product('tea')).toMatchObject({ cost_price: 660, selling_price: 1100 });
  });

  // Cost and price both double, from 8 to 16 and from 10 to 20. The margin looks as before, so
  // only the size of the change gives it away.
  it('warns of the cost of two pieces in the place of one', async () => {
    expect((await reprice([{ sku: 'R1', cost: '16', selling_price: '20' }])).rows).toMatchObject([
      { warnings: ['big_change'] },
    ]);
  });

  // A variant without a price of its own follows the product, so nothing is said. Once one has
  // 11.00, the new price of the product doesn't reach it, and the plan mentions this. The same
  // goes for a price that a group of customers has.
  it('tells of variants and customers that go on having a price of their own', async () => {
    const { id: product_id } = (await product('tea'))!;
    await shop.call('products.saveVariant', { product_id, name: 'Small' });
    const rows = parseCsv('Code,Price\nT1,12');
    expect((await reprice(rows, { preview: true })).rows).toMatchObject([{ warnings: [] }]);
    await shop.call('products.saveVariant', { product_id, name: 'Large', selling_price: 1100 });
    expect((await reprice(rows, { preview: true })).rows).toMatchObject([{ warnings: ['prices_stay'] }]);
    expect(await bring(rows)).toMatchObject({ updated: 1, remarks: { prices_stay: 1 } });

    const group_id = await shop.call('customerGroups.save', { name: 'Trade' });
    const rice = (await product('rice'))!;
    const prices = [{ group_id, price: 900 }];
    await shop.call('customerGroups.setPrices', { product_id: rice.id, prices });
    const dearer = [{ sku: 'R1', price: '13' }];
    expect((await reprice(dearer, { preview: true })).rows).toMatchObject([{ warnings: ['prices_stay'] }]);
  });

  // Tea can't go below its minimum of 5.00, and the second row means tea again by its barcode. The
  // third names no goods at all. Rice at 7 is below its cost of 8, which is a warning and no
  // error.
  it('refuses what would sell under the minimum, twice in a file, or nothing at all', async () => {
    const { rows } = await reprice([
      { sku: 'T1', selling_price: '4' },
      { barcode: '5', selling_price: '9' },
      { selling_price: '1' },
      { sku: 'R1', selling_price: '7' },
    ]);
    expect(rows.map((row) => row.problem?.key ?? row.warnings)).toEqual([
      'errors.catalog.minimum_price_cannot_exceed_selling_price',
      'errors.import.product_twice',
      'errors.import.no_identifier',
      ['below_cost'],
    ]);
    // The price is the one that tea has, so nothing is applied. Unlike an import of products, a
    // list of prices without a change leaves no entry in the audit log.
    const audited = count('audit_logs');
    expect((await reprice([{ sku: 'T1', price: '10' }])).applied).toBe(false);
    expect(count('audit_logs')).toBe(audited);
  });
});
