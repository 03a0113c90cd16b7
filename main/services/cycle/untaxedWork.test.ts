import { expect, test } from 'vitest';
import { addRow } from '../../testing/addRow.ts';
import { openShop } from '../../testing/shop.ts';
import { ensureServiceProduct } from '../tradeWork/billing.ts';
import { reportUntaxedWork } from './untaxedWork.ts';

test('a shop whose work was untaxed in earlier versions is told once, since only it knows', async () => {
  const shop = openShop();
  await shop.call('settings.saveTaxRate', { name: 'VAT', rate: 25, is_default: true });
  const id = ensureServiceProduct(shop.ctx(), 'Repair Labour', 'REPAIR-LABOUR');
  addRow(shop.db, 'sale_items', { product_id: id });
  const told = () => {
    reportUntaxedWork(shop.ctx());
    return shop.db.prepare(`SELECT title FROM notifications WHERE kind = 'work_untaxed'`).all();
  };
  expect(told()).toEqual([]);
  shop.db.prepare('UPDATE products SET tax_rate_id = NULL WHERE id = ?').run(id);
  expect([told(), told()].map((notices) => notices.length)).toEqual([1, 1]);
  shop.close();
});
