/*
 * Checks that the dashboard's figures, findings and layout follow what happens in the shop. The
 * setup makes two sales, a doubled supplier payment and a draft order, runs the search for
 * anomalies and only then opens the window. The tests build on one another: the first voids a
 * sale, and the settings test still counts on the lower figures. As the page refreshes by itself,
 * most checks are repeated until they hold.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { now } from '../main/db/time.ts';
import { updateSettings } from '../main/services/settings/settings.ts';
import { addRow } from '../main/testing/addRow.ts';
import { openShop, type Shop } from '../main/testing/shop.ts';
import { tillOf } from '../main/testing/till.ts';
import { type Program, startProgram, type TestWindow } from '../main/testing/window.ts';
import { accessibilityProblems } from './accessibilityProblems.ts';
import { testOfferedActions } from './offeredActions.ts';

let shop: Shop;
let program: Program;
let window: TestWindow;
let receipt: string;

beforeAll(async () => {
  shop = openShop({ modules: ['ai_assistant', 'ai_intelligence'] });
  const till = tillOf(shop);
  await till.openShifts();
  const tea = await till.product({ name: 'Tea', reorder_level: 8 });
  await till.sell([till.line(tea)], [till.pay('cash', 1000)], { as: 'cashier' });
  receipt = (await till.sell([till.line(tea, 2)], [till.pay('card', 2000)])).sale.receipt_no;
  const supplier_id = (await shop.call('suppliers.save', { name: 'Leaf Ltd' })).id;
  // Two payments of the same amount to one supplier at nearly the same moment are what the
  // assistant is to report as paid twice.
  for (const note of ['paid', 'paid again'])
    addRow(shop.db, 'supplier_payments', { supplier_id, note, amount: 5000, created_at: now() });
  addRow(shop.db, 'purchase_orders', { supplier_id, warehouse_id: shop.warehouseId, status: 'draft' });
  const ai = { consented_at: now(), features: { anomalies: true } };
  // Has to come before the run below, which depends on the consent and on the feature being on.
  updateSettings(shop.ctx(), { ai, timezone: 'UTC' });
  await shop.call('ai.insights.run');
  program = await startProgram({ shop });
  window = await program.window();
  await window.signIn();
  await window.open('/');
});
afterAll(async () => {
  await program?.close();
  shop?.close();
});

const eventually = (check: () => Promise<void>) => vi.waitFor(check, 30_000);
const texts = (selector: string) =>
  window.page.$$eval(selector, (found) => found.map((one) => one.textContent));
/**
 * Compares the whole row, so a tile too many or too few fails just as a wrong figure does.
 */
const keyFigures = (expected: string[]) =>
  eventually(async () => expect(await texts('.dashboard-tiles:first-child .stat-value')).toEqual(expected));

test('the owner starts on the figures, which follow a void and the chosen period', async () => {
  // Three teas at $10.00 in two sales make $30.00. The third figure grows by $4.00 for each tea, 3
  // × 4 = 12.
  await keyFigures(['$30.00', '2', '$12.00', '$0.00']);
  await window.sees('1 item is low on stock');
  await window.sees('What the assistant noticed');
  expect(await accessibilityProblems(window.page)).toEqual([]);

  await window.ask('sales.void', { id: 1, reason: 'Rung up by mistake', authorized_by: 1 });
  // Voiding sale 1 takes away one tea: $10.00 of the takings, one sale, and $4.00 of the third
  // figure.
  await keyFigures(['$20.00', '1', '$8.00', '$0.00']);
  await eventually(async () =>
    expect(await texts('.dashboard-exceptions [data-tone=bad]')).toEqual(['1 · $10.00']),
  );

  // Two periods are chosen in quick succession, and the page has to end up on the second.
  await window.press('Last 7 days');
  await window.press('Last 30 days');
  await window.sees('Read from 30 days of trade');
  await window.page.click('a[href="#/sales/2"]');
  await eventually(async () => expect((await texts('h1')).join()).toContain(receipt));
});

test('a finding that is dismissed stays away', async () => {
  await window.open('/');
  await window.sees('Leaf Ltd may have been paid $50.00 twice');
  await window.press('Dismiss');
  await window.sees('Dismissed');
  // Read without waiting, since the word Dismissed has already shown that the page is done. The
  // list below proves that the finding is gone from the records too.
  expect(await texts('.dashboard-anomalies')).toEqual([]);
  expect(await window.ask('ai.insights.list')).toEqual([]);
});

test('the list of sections counts what waits for approval', async () => {
  await window.press('All sections');
  await window.sees('Approvals, 1 waiting');
  await window.page.keyboard.press('Escape');
});

test('the settings choose the opening period and a role’s widgets', async () => {
  await window.open('/settings/dashboard');
  await window.choose('Opens on', '15');
  await window.choose('Role', 'super_admin');
  // Works as a switch: the first click gives the role a layout of its own, and the second, at the
  // end of the test, removes it.
  const compose = () => window.page.locator('::-p-text(Choose this role’s widgets)').click();
  const layouts = (expected: unknown) =>
    eventually(async () =>
      expect((await window.ask('app.bootstrap')).settings.dashboard.layouts).toEqual(expected),
    );
  await compose();
  await layouts({ super_admin: expect.arrayContaining(['exceptions']) });
  // The layout was saved at once, and left the unsaved period alone.
  await window.press('Save changes');
  await eventually(async () => expect(await texts('footer[data-changed]')).toEqual([]));
  await window.open('/');
  await window.sees('Sales · last 15 days');
  // Still the takings after the void. The role's own layout now has two tiles in this row instead
  // of four.
  await keyFigures(['$20.00', '1']);

  await window.open('/settings/dashboard');
  await window.choose('Role', 'super_admin');
  await compose();
  await layouts({});
});

testOfferedActions(
  { address: '/', window: () => window },
  { owner: ['New Sale', 'Add Product', 'New Purchase'], cashier: ['New Sale'] },
);
