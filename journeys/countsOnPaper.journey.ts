/*
 * Checks how a stock count treats goods that move between counting and typing, whether the figures
 * come from a paper list or straight from the shelves. The setup makes every product look days
 * old, so that a list dated yesterday has a stock to be compared with. A test then usually sells 2
 * of its first product, opens a count, types figures and says how they were taken. The program
 * works out each difference against the stock at that moment, and asks when a figure can be read
 * in more than one way.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openShop, type Shop } from '../main/testing/shop.ts';
import { type Goods, type Till, tillOf } from '../main/testing/till.ts';
import { momentOf, today } from '../main/testing/today.ts';
import { type Program, startProgram, type TestWindow } from '../main/testing/window.ts';
import { addDays } from '../shared/days.ts';

let shop: Shop;
let counter: Till;
let program: Program;
let till: TestWindow;
const goods = new Map<string, Goods>();

/** Each test has some of its own, of which there were 10 yesterday. */
const NAMES = [
  'Ale',
  'Bag',
  'Bun',
  'Cod',
  'Cup',
  'Dip',
  'Egg',
  'Elk',
  'Fig',
  'Fir',
  'Gum',
  'Ham',
  'Hop',
  'Ice',
  'Jam',
  'Kit',
  'Lid',
  'Mop',
  'Nut',
  'Oat',
  'Pea',
  'Rum',
  'Soy',
  'Tea',
  'Urn',
  'Van',
  'Wax',
  'Yam',
  'Zip',
];

beforeAll(async () => {
  shop = openShop({ type: 'retail', modules: ['inventory'] });
  counter = tillOf(shop);
  for (const name of NAMES) goods.set(name, await counter.product({ name, barcode: `40063813${name}` }));
  // Without this the goods would have arrived today, and a list from yesterday would be compared
  // with an empty shelf.
  shop.db.exec(
    `UPDATE stock_movements SET created_at = strftime('%Y-%m-%dT%H:%M:%fZ', created_at, '-9 days')`,
  );
  // Both lose 2 pieces yesterday, five minutes after and five minutes before 20:30, the time of
  // the list in the test that uses them. This runs after the shift by 9 days, so these two
  // movements keep their own time.
  for (const [name, time] of [
    ['Yam', '20:35'],
    ['Zip', '20:25'],
  ] as const) {
    const { id: product_id } = goods.get(name)!;
    await shop.call('inventory.adjust', { product_id, quantity: 2, reason: 'damage' });
    shop.db
      .prepare(`UPDATE stock_movements SET created_at = ? WHERE movement_type = 'damage' AND product_id = ?`)
      .run(momentOf(`${addDays(today(), -1)}T${time}`), product_id);
  }
  program = await startProgram({ shop, headless: true });
  till = await program.window();
  await till.page.setViewport({ width: 1366, height: 900 });
  await till.signIn();
  // Opened in the running program, since the tests go on to sell for cash there.
  await till.ask('cash.openShift', { opening_float: 0 });
});
afterAll(async () => {
  await program?.close();
  shop?.close();
});

function sell(name: string) {
  const payments = [{ payment_method_id: counter.methodId('cash'), amount: 2000 }];
  return till.ask('sales.checkout', { lines: [counter.line(goods.get(name)!, 2)], payments });
}

/** Sells 2 of the first of them, and opens a count of all. */
async function countAfterSale(...names: string[]): Promise<number> {
  // The first product has 8 left from here on, but had 10 yesterday. That gap is what tells a
  // figure from a list from one taken just now.
  await sell(names[0]!);
  const product_ids = names.map((name) => goods.get(name)!.id);
  const { id } = await till.ask('inventory.startCount', { kind: 'cycle', product_ids });
  await till.open(`/inventory/counts?open=${id}`);
  await till.sees(`0 of ${names.length} counted`);
  return id;
}

const countAtShelves = () => till.press('At the shelves, now');

async function enterListOf(time: string) {
  await till.press('From a list on paper');
  await till.fill('Counted on paper at', addDays(today(), -1));
  await till.fill('Counted on paper at Time', time);
  // Leaves the time field, so that the time is complete before any figure is typed.
  await till.page.keyboard.press('Tab');
}

/** However busy this computer is, no time passes between the figures. */
async function typeAtOnce(figures: Record<string, number>) {
  // Puts back whatever clock it found, so a minute skipped earlier by pass60Seconds stays skipped.
  // The page's Date.now stands still while the fields are filled.
  await till.page.evaluate(
    '{ const { now } = Date, at = now(); Date.now = () => at; Date.goOn = () => (Date.now = now); }',
  );
  for (const [name, figure] of Object.entries(figures)) await till.fill(`Counted: ${name}`, String(figure));
  await till.page.evaluate('Date.goOn()');
}
/**
 * The shift stays in the page, and a second call adds another minute to it.
 */
const pass60Seconds = () => till.page.evaluate('{ const { now } = Date; Date.now = () => now() + 60_000; }');

/** Says how a figure was counted, and saves. */
async function answer(reading: string) {
  await till.page.locator(`[role=dialog] label::-p-text(${reading})`).click();
  await till.press('Save');
}

/**
 * Reads the fourth cell of each row, top to bottom, and retries because the page works the
 * differences out after the typing. A dash stands for a line without a figure. The caller has to
 * await the matcher.
 */
const differences = () =>
  expect.poll(
    () =>
      till.page.$$eval('.count-lines tbody tr', (rows) => rows.map((row) => row.children[3]?.textContent)),
    { timeout: 30_000 },
  );
/**
 * Gives the quantities in the order of the names asked for, with undefined for a name that has no
 * row.
 */
const stockOf = async (...names: string[]) => {
  const { rows } = await till.ask('inventory.levels', {});
  return names.map((name) => rows.find((row) => row.name === name)?.quantity);
};

test('what was sold since a list on paper was filled in is no part of its count, also when the list is typed in two parts', async () => {
  const id = await countAfterSale('Ale', 'Bun', 'Cod');
  await till.press('From a list on paper');
  await till.fill('Counted on paper at', addDays(today(), -1));
  // A date without a time is not enough, and the page asks for the time before it takes the list.
  await till.sees('Enter a time like');
  await enterListOf('20:30');
  // A customer comes in between, and the figures are still those of the list.
  await pass60Seconds();
  await typeAtOnce({ Ale: 9, Bun: 90 });
  // Ale had 10 when the list was filled in, so 9 is one too few, whatever was sold today. Bun is
  // mistyped as 90 and put right in the second part.
  await differences().toEqual(['-1', '+80', '—']);
  await till.press('Save progress');
  await till.sees('Count saved');
  await till.open(`/inventory/counts?open=${id}`);
  await till.sees('2 of 3 counted');
  // Its time is still there.
  await till.press('From a list on paper');
  await typeAtOnce({ Bun: 9, Cod: 10 });
  await differences().toEqual(['-1', '-1', '0']);
  await till.press('Apply now');
  await till.sees('3 lines counted, 2 products adjusted.');
  // The difference is applied to the stock of now: Ale goes from 8 to 7 and not to the 9 on the
  // list.
  expect(await stockOf('Ale', 'Bun', 'Cod')).toEqual([7, 9, 10]);
});

test('somebody says how they count, and what is sold after that is no part of their figures', async () => {
  await countAfterSale('Dip', 'Egg', 'Fig');
  await typeAtOnce({ Dip: 8, Egg: 8 });
  await till.press('Save progress');
  await till.sees('Say above how you are counting.');
  await countAtShelves();
  // This sale comes after the answer, so it is taken off the counted 8 and leaves 6.
  await sell('Egg');
  await till.press('Save progress');
  await till.sees('Count saved');
  // Whoever comes back later may have a list.
  await till.page.evaluate(
    '{ const { now } = Date; Date.now = () => now() + 16 * 60_000; Date.goBack = () => (Date.now = now); }',
  );
  // After 16 minutes the earlier answer no longer covers a new figure, and the question comes
  // back.
  await till.fill('Counted: Fig', '8');
  await till.press('Apply now');
  await till.sees('Say above how you are counting.');
  await countAtShelves();
  await till.press('Apply now');
  await till.sees('3 lines counted, 2 products adjusted.');
  await till.page.evaluate('Date.goBack()');
  expect(await stockOf('Dip', 'Egg', 'Fig')).toEqual([8, 6, 8]);
});

test('whoever goes on with a list after counting at the shelves is asked where the figures are from it', async () => {
  await countAfterSale('Elk', 'Fir', 'Hop');
  await enterListOf('20:30');
  await typeAtOnce({ Fir: 9 });
  await countAtShelves();
  await typeAtOnce({ Hop: 9 });
  await typeAtOnce({ Elk: 10 });
  await till.press('Apply now');
  // Taken at the shelf, 10 would be 2 more than the 8 in stock, while it fits the list of 20:30
  // exactly. Saving accepts the reading that is already chosen.
  await till.sees('Elk (10)');
  await till.press('Save');
  await till.sees('3 lines counted, 2 products adjusted.');
  expect(await stockOf('Elk', 'Fir', 'Hop')).toEqual([8, 9, 9]);
});

test('goods that are missing on a list are there as somebody has counted them at the shelf', async () => {
  const id = await countAfterSale('Gum', 'Ham', 'Ice');
  await enterListOf('20:30');
  await typeAtOnce({ Ham: 9, Ice: 10 });
  // Scanned goods are in somebody's hands, and what is sold after that is no part of their figure.
  await till.scan('40063813Gum');
  // Typing has to wait until the scan has moved the focus to this product's field.
  await till.page.waitForSelector('[aria-label="Counted: Gum"]:focus');
  await till.page.keyboard.type('7');
  await sell('Gum');
  await till.press('Clear search');
  await differences().toEqual(['-1', '-1', '0']);
  await till.press('Save progress');
  await till.sees('Count saved');
  await pass60Seconds();
  await till.fill('Counted: Gum', '6');
  await till.press('Save progress');
  await till.sees('Gum (6)');
  // Gum was counted as 7 and then 2 were sold, which makes 6 in stock after the count. Read as a
  // new count, the 6 stands as it is. Read as a correction of the 7, it would lose the 2 sold
  // since.
  await answer('Just now: right');
  await expect
    .poll(async () => (await till.ask('inventory.getCount', { id })).items[0]?.counted_quantity)
    .toBe(6);
  // The next figures are from the list again.
  await till.sees('Counted on paper at');
  await till.ask('inventory.runCount', { id });
  await expect.poll(() => stockOf('Gum', 'Ham', 'Ice'), { timeout: 30_000 }).toEqual([6, 9, 10]);
});

test('figures keep the time of their list when somebody goes on with another one', async () => {
  const id = await countAfterSale('Jam', 'Kit', 'Lid');
  await enterListOf('18:00');
  await typeAtOnce({ Jam: 9 });
  await enterListOf('20:00');
  await typeAtOnce({ Kit: 9 });
  await till.press('Save progress');
  await till.sees('Count saved');
  const { items } = await till.ask('inventory.getCount', { id });
  // The hours are read in local time, as they were typed. Lid has no figure and therefore no time.
  const hours = items.map(({ counted_at }) => counted_at && new Date(counted_at).getHours());
  expect(hours).toEqual([18, 20, null]);
});

test('whoever types the next list under the time of the one before is asked for its time', async () => {
  await countAfterSale('Oat', 'Pea', 'Rum');
  await sell('Pea');
  await enterListOf('20:00');
  await typeAtOnce({ Oat: 8, Pea: 8, Rum: 10 });
  await till.press('Save progress');
  // At 20:00 there were 10 of Oat and of Pea, so 8 would mean 2 missing of each. Yet 8 is just
  // what is there now after the sales, which makes the time of the list doubtful.
  await till.sees('Oat (8)');
  await till.press('Just now');
  await till.press('Save');
  await till.sees('Count saved');
  await till.press('Apply now');
  // Read as counted just now, the figures agree with the stock, and nothing is adjusted.
  await till.sees('3 lines counted, 0 products adjusted.');
  expect(await stockOf('Oat', 'Pea', 'Rum')).toEqual([8, 8, 10]);
});

test('figures of which only their person knows how they were counted wait for them when they are signed out while away', async () => {
  const id = await countAfterSale('Soy', 'Tea');
  await typeAtOnce({ Soy: 10, Tea: 9 });
  await till.page.evaluate('{ const { now } = Date; Date.now = () => now() + 31 * 60_000; }');
  await till.sees('Signed out');
  await till.signIn();
  await till.page.evaluate(`void (location.hash = '#/inventory/counts?open=${id}')`);
  await till.sees('2 of 2 counted');
  const { items } = await till.ask('inventory.getCount', { id });
  // The page shows both figures again, but the count itself holds none until somebody says how
  // they were taken.
  expect(items.map((line) => line.counted_quantity)).toEqual([null, null]);
  await enterListOf('20:30');
  await till.press('Apply now');
  await till.sees('2 lines counted, 1 product adjusted.');
  // As figures of the list, 10 of Soy is right and leaves the 8 after the sale, while 9 of Tea is
  // one too few.
  expect(await stockOf('Soy', 'Tea')).toEqual([8, 9]);
});

test('who puts a mistyped figure right after a sale has not counted again', async () => {
  await countAfterSale('Mop', 'Nut');
  await countAtShelves();
  await till.fill('Counted: Nut', '100');
  await till.press('Save progress');
  await till.sees('Count saved');
  await sell('Nut');
  await till.fill('Counted: Nut', '10');
  // The corrected 10 is compared with the 10 there were when the 100 was typed, and not with the 8
  // left after the sale.
  await differences().toEqual(['—', '0']);
  await till.press('Apply now');
  await till.sees('Just now: 2 too many');
  // The reading as a typing error is already chosen, so the stock stays at 8.
  await till.press('Save');
  await till.sees('1 line counted, 0 products adjusted.');
  expect(await stockOf('Nut')).toEqual([8]);
});

test('whoever replaces a saved figure after a sale says whether it was mistyped', async () => {
  await countAfterSale('Urn', 'Van');
  await countAtShelves();
  await till.fill('Counted: Van', '70');
  await till.press('Save progress');
  await till.sees('Count saved');
  await sell('Van');
  await till.fill('Counted: Van', '7');
  await till.press('Apply now');
  await till.sees('Van (7)');
  await answer('Typing error');
  await till.sees('1 line counted, 1 product adjusted.');
  // The 7 replaces the 70 from before the sale, so the 2 sold since are taken off it. As a new
  // count it would have left 7.
  expect(await stockOf('Van')).toEqual([5]);
});

test('goods that went while a list was filled in are not missing, and those that stood there are not gone because some went before', async () => {
  await countAfterSale('Wax', 'Yam', 'Zip');
  await enterListOf('20:30');
  // Weights, which a scale never shows twice. Their keys come as fast as those of a scanner, and all belong to the field that is left.
  await typeAtOnce({ Zip: 10.004, Yam: 7.96 });
  // Yam had 10 at 20:30, but the 2 that went five minutes later may have been gone when it was
  // weighed, so 7.96 is held against 8. The 2 of Zip had left before the list, so 10.004 is a true
  // surplus over 8.
  await differences().toEqual(['—', '-0.04', '+2.004']);
  await till.press('Apply now');
  await till.sees('2.04 missing');
  await till.press('Save');
  await till.sees('2 lines counted, 2 products adjusted.');
  expect(await stockOf('Yam', 'Zip')).toEqual([7.96, 10.004]);
});

test('goods that lie in two places are in stock as a whole, also where the list of each is entered as a count of its own', async () => {
  const product_ids = ['Bag', 'Cup'].map((name) => goods.get(name)!.id);
  const start = () => till.ask('inventory.startCount', { kind: 'cycle', product_ids });
  const { id: count_id, items } = await start();
  const shelf = [6, 10];
  // The figures go by position, 6 for Bag and 10 for Cup, so the lines have to come in the order
  // in which the products were named.
  await till.ask('inventory.saveCountItems', {
    count_id,
    items: items.map(({ id }, index) => ({ id, counted_quantity: shelf[index]! })),
  });
  await till.ask('inventory.runCount', { id: count_id });
  // The first count has to be through before the second starts, or the second would not find the 6
  // it may add to.
  await expect.poll(() => stockOf('Bag', 'Cup'), { timeout: 30_000 }).toEqual([6, 10]);
  const { id } = await start();
  await till.open(`/inventory/counts?open=${id}`);
  await countAtShelves();
  await till.fill('Counted: Bag', '4');
  await till.press('Apply now');
  // The 4 alone would mean 2 missing from the 6 just counted. Together they make the 10 there were
  // before, and that reading is already chosen.
  await till.sees('In several places, 6 + 4: right');
  await till.press('Save');
  await till.sees('1 line counted, 1 product adjusted.');
  expect(await stockOf('Bag', 'Cup')).toEqual([10, 10]);
});
