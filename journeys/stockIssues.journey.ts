/*
 * Follows stock out of a store in a warehouse shop: by requests that are approved, handed over and
 * received, and by pick lists that are packed and dispatched. The set-up puts honey and two
 * numbered phones into a cellar beside the shop's own warehouse. The tests work through the window
 * and read the resulting quantities with `ask`. They run in order and share the stock, the bin and
 * the settings, so later ones rely on what earlier ones moved.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openShop, type Shop } from '../main/testing/shop.ts';
import { stockKeeperOf } from '../main/testing/stockKeeper.ts';
import { type Program, startProgram, type TestWindow } from '../main/testing/window.ts';
import { accessibilityProblems } from './accessibilityProblems.ts';

const HONEY = '6001240100011';

let shop: Shop;
let program: Program;
let till: TestWindow;
let honey: number;
let cellar: number;
let phone: number;

beforeAll(async () => {
  shop = openShop({ type: 'warehouse', modules: ['serials'] });
  const keeper = stockKeeperOf(shop);
  cellar = keeper.addWarehouse('Cellar');
  // Five jars start in the shop's own warehouse, and the adjustment below adds 20 in the cellar.
  // The first test's closing figures are reckoned from these two.
  honey = keeper.addProduct('Honey', 5, { barcode: HONEY });
  await shop.call('inventory.adjust', {
    product_id: honey,
    warehouse_id: cellar,
    quantity: 20,
    reason: 'adjustment',
  });
  phone = keeper.addProduct('Phone', 0, { track_serials: true });
  keeper.move(phone, 2, undefined, cellar);
  const serials = ['A1', 'A2'];
  // Two phones were moved to the cellar just before, one for each serial number registered here.
  await shop.call('serials.register', { product_id: phone, warehouse_id: cellar, serials });
  // Requests have to be approved before they can be issued. The department is called "Kitchen" on
  // purpose of a later test, where a warehouse has the same name.
  await shop.call('settings.update', { stock_issuing: { require_approval: true, departments: ['Kitchen'] } });

  program = await startProgram({ shop, headless: true });
  till = await program.window();
  await till.page.setViewport({ width: 1366, height: 768 });
  await till.signIn();
});
afterAll(async () => {
  await program?.close();
  shop?.close();
});

/**
 * Undefined if no row comes back for the place, which a comparison with a number then reports.
 */
const honeyAt = async (place: number) =>
  (await till.ask('inventory.stockAt', { product_ids: [honey], warehouse_ids: [place] }))[0]?.quantity;

async function addHoney(box: string) {
  await till.page.locator(`[placeholder="${box}"]`).fill('Hon');
  await till.page.locator('[role=option] ::-p-text(Honey)').click();
}

test('stock is asked for, approved, handed over, received short and partly returned', async () => {
  const { page } = till;
  await till.open('/inventory/issues/new');
  await addHoney('Search the store');
  // The cursor stands in the quantity while the codes arrive. They have to count as scans, 1 + 2 =
  // 3, and not end up as digits in the box.
  await page.locator('[aria-label="Quantity of Honey"]').click();
  await till.scan(HONEY, HONEY);
  await page.waitForFunction(`document.querySelector('[aria-label="Quantity of Honey"]').value === '3'`);
  await till.fill('Quantity of Honey', '25');
  await till.sees('More than the store holds');
  await till.fill('Quantity of Honey', '10');
  expect(await accessibilityProblems(page)).toEqual([]);
  await till.press('Send request');
  await till.press('Approve');

  // "Hand over" takes the place of "Issue", and must not take the second click.
  await page.locator('::-p-aria([name="Issue"][role="button"])').click({ count: 2, delay: 150 });
  await till.fill('Honey to hand over', '99');
  // More was never asked for. Taken for 10, the rest would leave the store unwritten.
  await page.waitForSelector('::-p-aria([name="Hand over"][role="button"]):disabled');
  await till.fill('Honey to hand over', '10');
  expect(await accessibilityProblems(page)).toEqual([]);
  // Sending and approving haven't moved anything: the cellar still has its 20 until the goods are
  // handed over.
  expect(await honeyAt(cellar)).toBe(20);
  await till.press('Hand over');

  await till.press('Receive');
  await till.fill('Honey that arrived', '8');
  await till.fill('What happened?', 'Two jars broke');
  await till.press('Confirm received');
  await till.sees('Arrived short: Two jars broke');

  await till.press('Return to store');
  await till.fill('Honey to return', '3');
  const { id, items } = await till.ask('stockIssues.get', { id: 1 });
  // Another return of one jar is booked behind the open form, which still has 3 typed in. The
  // first press below is therefore answered with a notice, and the second books the 3.
  await till.ask('stockIssues.returnToStore', { id, lines: [{ item_id: items[0]!.id, quantity: 1 }] });
  await till.sees('1 × Honey');
  await till.press('Return to store');
  await till.sees('This was changed elsewhere while you were typing');
  await till.press('Return to store');
  await till.sees('3 × Honey');
  // Cellar: 20 − 10 handed over + 1 + 3 returned = 14. Shop: 5 + 8 arrived − 1 − 3 = 9. The two
  // broken jars are in neither.
  expect([await honeyAt(cellar), await honeyAt(shop.warehouseId)]).toEqual([14, 9]);
  await till.press('Print');
  await till.sees('Issue voucher SIV-000001');
});

test('stock is put away into a new bin, then picked, packed and dispatched', async () => {
  const before = await honeyAt(shop.warehouseId);
  await till.open('/warehouse?tab=bins');
  // The code is stored without the spaces around it and in capitals, as "A-1".
  await till.fill('Bin code', ' a-1 ');
  await till.press('Add bin');
  await till.sees('A-1');
  await till.press('Put-away');
  await till.sees('Not in a bin');
  await till.page.locator('tbody button').click();
  // The value is the bin's number, not its code. The last test puts a phone into the same bin 1.
  await till.choose('Into bin *', '1');
  await till.press('Move');
  await till.sees('Nothing is waiting to be put away');

  await till.press('Picking');
  await till.press('New pick list');
  await addHoney('Add a product');
  await till.fill('Quantity of Honey', '4');
  await till.press('Create pick list');
  await till.press('Pick 4');
  await till.press('Mark packed');
  await till.press('Dispatch');
  await till.sees('PICK-000001 · Dispatched');
  expect(await accessibilityProblems(till.page)).toEqual([]);
  // The pick list takes its 4 from the 9 that were there: 5 remain.
  expect(await honeyAt(shop.warehouseId)).toBe(before! - 4);
});

test('a kitchen that keeps stock gets what it asks for, and not the department of that name', async () => {
  const kitchen = { code: 'KIT', name: 'Kitchen', purpose: 'processing', is_active: true } as const;
  await till.ask('inventory.saveWarehouse', kitchen);
  await till.open('/inventory/issues/new');
  await till.press('For processing');
  await addHoney('Search the store');
  await till.press('Send request');
  await till.sees('From Cellar to Kitchen');
  const { rows } = await till.ask('stockIssues.list', {});
  // A warehouse and a department are both called "Kitchen" now. The request has to name the first
  // and leave the second empty.
  expect(rows[0]).toMatchObject({ to_warehouse_name: 'Kitchen', department: null });
});

test('whoever hands over numbered goods says which pieces go', async () => {
  const items = [{ product_id: phone, quantity: 1 }];
  const places = { from_warehouse_id: cellar, to_warehouse_id: shop.warehouseId };
  // Saved and approved without the window, since this test is about the choice of pieces at the
  // hand-over.
  const { id, issue_no } = await till.ask('stockIssues.save', { purpose: 'sales', ...places, items });
  await till.ask('stockIssues.approve', { id });
  await till.open('/inventory/issues');
  await till.press(`Open ${issue_no}`);
  await till.press('Issue');
  // The second piece is chosen, so a program that simply took the first would be found out below.
  await till.press('A2');
  await till.press('Hand over');
  await till.press('Receive');
  await till.press('Confirm received');
  await till.sees('Return to store');
  expect(await till.ask('serials.available', { product_id: phone })).toMatchObject([
    { serial: 'A1', warehouse_id: cellar },
    { serial: 'A2', warehouse_id: shop.warehouseId },
  ]);

  // The phone that has just arrived goes into a bin, and a pick list for it follows. It reuses
  // `items`, one phone, from the request above.
  await till.ask('warehouse.putaway', { product_id: phone, quantity: 1, to_bin_id: 1 });
  const list = await till.ask('warehouse.savePick', { items });
  await till.ask('warehouse.pickItem', { item_id: list.items[0]!.id, quantity: 1 });
  await till.open('/warehouse?tab=picking');
  await till.press(`Open ${list.pick_no}`);
  await till.press('Mark packed');
  // Packing doesn't settle which piece goes either: it is chosen before the dispatch, and A2 is
  // then gone from the list.
  await till.press('A2');
  await till.press('Dispatch');
  await till.sees(`${list.pick_no} · Dispatched`);
  expect(await till.ask('serials.available', { product_id: phone })).toMatchObject([{ serial: 'A1' }]);
});
