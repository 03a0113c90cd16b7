/*
 * Checks in the running program that a worker, a dialog in the shop's language and the words of
 * another language are found when they are first needed. The setup prepares a French shop with one
 * audit entry and the staff module switched on, and then starts the program on it.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { audit } from '../main/services/audit/audit.ts';
import { translatorFor } from '../main/services/i18n/translatorFor.ts';
import { openShop, type Shop } from '../main/testing/shop.ts';
import { type Program, startProgram, type TestWindow } from '../main/testing/window.ts';

// The bundled main process loads some of its files only when it first needs them.

let shop: Shop;
let program: Program;
let till: TestWindow;
beforeAll(async () => {
  shop = openShop();
  await shop.call('settings.update', { language: 'fr', modules: { hr_payroll: true } });
  audit(shop.ctx(), 'drawer.opened');
  program = await startProgram({ shop, headless: true });
  till = await program.window();
  await till.signIn('owner');
});
afterAll(async () => {
  await program?.close();
  shop?.close();
});

test('a long read finds its worker', async () => {
  expect((await till.ask('audit.list', { search: 'drawer.opened' })).total).toBe(1);
});

test("a dialog of the main process finds the shop's language", async () => {
  const path = (await till.ask('backup.create')).path;
  // Not awaited yet, because the answer comes after somebody has dealt with the dialog, and
  // waiting here would never end.
  const answer = till.ask('backup.restore', { path });
  const dialog = await program.window(translatorFor(shop.db, 'fr').t('shell.native.restore_title'));
  await dialog.sees('Annuler');
  await dialog.press('Annuler');
  expect(await answer).toEqual({ restored: false });
});

test('a spreadsheet may be in another language than the shop', async () => {
  const rows = [{ الاسم: 'أرز', 'سعر البيع': '9' }];
  // No ignored columns means that both Arabic headings were recognised in a French shop.
  expect(await till.ask('products.importBulk', { rows })).toMatchObject({ created: 1, ignored_columns: [] });
  // The line matches because the import just above has created the product of that name.
  const order = [{ الصنف: 'أرز', الكمية: '3', 'تكلفة الوحدة': '2' }];
  expect(await till.ask('purchasing.importLines', { rows: order })).toMatchObject({ matched: 1 });
  const people = { headers: ['الاسم', 'رقم الموظف'], rows: [['سلمى', 'M2']] };
  expect(await till.ask('hr.import', people)).toMatchObject({ added: 1, problems: [] });
});
