/*
 * Checks that correcting the quantity and cost of a delivery also corrects the product's cost and
 * the inventory account.
 */
import { expect, test } from 'vitest';
import { findRow } from '../../db/rows.ts';
import { buyerOf } from '../../testing/buyer.ts';
import { openShop } from '../../testing/shop.ts';
import { tillOf } from '../../testing/till.ts';
import { correctMovement } from './lateMovement.ts';
import { postUnposted } from './valueApart.ts';

test('Inventory holds what the stock is worth once a movement at another cost is put right', async () => {
  const shop = openShop({ modules: ['purchasing'] });
  const buyer = buyerOf(shop);
  const goods = await buyer.product({ cost_price: 100, opening_stock: 10 });
  await buyer.receive(await buyer.order([{ ...goods, quantity: 2, unit_cost: 500 }]), [2]);
  const ctx = shop.ctx();
  shop.db.transaction(() => {
    // Movement 2 is the delivery, as the opening stock came first. It changes from 2 at 500 to 10
    // at 100, which with the opening 10 at 100 makes 20 at 100.
    correctMovement(ctx, findRow(ctx, 'stock_movements', 2)!, { quantity: 10, unit_cost: 100 });
    postUnposted(ctx, findRow(ctx, 'products', goods.product_id)!.uuid);
  });
  expect(findRow(ctx, 'products', goods.product_id)!.cost_price).toBe(100);
  expect(tillOf(shop).ledger()[1200]).toBe(20 * 100);
  shop.close();
});
