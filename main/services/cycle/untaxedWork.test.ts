/*
 * Checks that the notice about untaxed work waits for a first sale and isn't repeated.
 */
import { expect, test } from 'vitest';
import { addRow } from '../../testing/addRow.ts';
import { openShop } from '../../testing/shop.ts';
import { ensureServiceProduct } from '../tradeWork/billing.ts';
import { reportUntaxedWork } from './untaxedWork.ts';

test('a shop with a usual tax is told once that its work is sold without, since only it knows whether that is right', async () => {
  const shop = openShop();
  await shop.call('settings.saveTaxRate', { name: 'VAT', rate: 25, is_default: true });
  const id = ensureServiceProduct(shop.ctx(), 'Repair Labour', 'REPAIR-LABOUR');
  const told = () => {
    reportUntaxedWork(shop.ctx());
    return shop.db.prepare(`SELECT title FROM notifications WHERE kind = 'work_untaxed'`).all();
  };
  // The product exists and a usual rate of 25 is set, but nothing has been sold yet.
  expect(told()).toEqual([]);
  addRow(shop.db, 'sale_items', { product_id: id });
  // Two more runs each find one notice, so the second added none.
  expect([told(), told()].map((notices) => notices.length)).toEqual([1, 1]);
  shop.close();
});
