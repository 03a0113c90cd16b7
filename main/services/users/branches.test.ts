/*
 * Tests where stock goes once the place that held or sold it has closed. Both tests sell tea and a
 * phone with a serial number from the first warehouse, close that place, and then read the levels
 * of the one that took over. The first closes a whole branch, with an order and transfers still
 * under way; the second closes one warehouse while its branch stays open. Both end by checking the
 * whole database for consistency.
 */
import { expect, it } from 'vitest';

import { assertConsistent } from '../../testing/consistency.ts';
import { openShop } from '../../testing/shop.ts';
import { tillOf } from '../../testing/till.ts';
import { defaultWarehouseId, sellingPlaceId } from '../inventory/places.ts';

it('closes the branch that the business began with, and goes on in the other one', async () => {
  const shop = openShop({ modules: ['serials'] });
  const till = tillOf(shop);
  await till.openShifts(['owner']);
  const tea = await till.product({ opening_stock: 20 });
  const phone = await till.product({ track_serials: true, opening_stock: 1 });
  await shop.call('serials.register', { product_id: phone.id, serials: ['A1'] });
  const sold = await till.sell(
    [till.line(tea, 2), till.line(phone, 1, { serials: ['A1'] })],
    [till.pay('cash', 3000)],
  );
  const { id: supplier_id } = await shop.call('suppliers.save', { name: 'Tea trader' });
  // Ordered for the first warehouse and approved, but not delivered until that warehouse has
  // closed.
  const order = await shop.call('purchasing.save', {
    supplier_id,
    warehouse_id: shop.warehouseId,
    items: [{ product_id: tea.id, quantity: 5, unit_cost: 600 }],
  });
  await shop.call('purchasing.setStatus', { id: order.id, status: 'approved' });

  const [first] = await shop.call('branches.list');
  const close = (branch: { id: number; code: string; name: string }) =>
    shop.call('branches.save', { id: branch.id, code: branch.code, name: branch.name, is_active: false });
  // Refused while no other branch is open; the same call succeeds further down, once Quay exists.
  await expect(close(first!)).rejects.toMatchObject({ key: 'errors.auth.only_branch_in_use' });
  await shop.call('branches.save', { code: 'QUAY', name: 'Quay' });
  // A new branch gets its warehouse by itself, under the branch's code with -MAIN behind it.
  const quay = till.value(`SELECT id FROM warehouses WHERE code = 'QUAY-MAIN'`);
  // Dispatches without receiving, so the goods have left the first warehouse but are not yet in
  // stock at Quay.
  const send = async (quantity: number) => {
    const transfer = await shop.call('inventory.saveTransfer', {
      from_warehouse_id: shop.warehouseId,
      to_warehouse_id: quay,
      items: [{ product_id: tea.id, quantity }],
    });
    await shop.call('inventory.dispatchTransfer', { id: transfer.id });
    return transfer;
  };
  const isOpen = () => till.value('SELECT is_active FROM warehouses WHERE id = ?', shop.warehouseId);

  // Of 20 teas 2 were sold and 10 are sent, which leaves 8. The branch can close, but its
  // warehouse stays in use for the rest.
  await send(10);
  await close(first!);
  expect(isOpen()).toBe(1);
  // The last 8 leave, nothing is left in the warehouse, and it closes without another save.
  const { id } = await send(8);
  expect(isOpen()).toBe(0);
  // Also for what runs in the background, in no branch.
  expect([defaultWarehouseId(shop.ctx(null)), sellingPlaceId(shop.ctx(null))]).toEqual([quay, quay]);

  // Only the second transfer is received; the first 10 teas stay on their way and are missing from
  // the sum below.
  await shop.call('inventory.receiveTransfer', { id });
  await shop.call('purchasing.receive', {
    purchase_order_id: order.id,
    items: [{ item_id: order.items[0]!.id, quantity: 5 }],
  });
  await till.voidSale(sold.sale.id);
  const levels = shop.db.prepare('SELECT product_id, quantity FROM inventory_levels WHERE warehouse_id = ?');
  // Tea comes from the transfer (8), the late delivery (5) and the voided sale (2). The phone is
  // back through the voided sale alone, and its serial has moved along.
  expect(levels.all(quay)).toEqual([
    { product_id: tea.id, quantity: 8 + 5 + 2 },
    { product_id: phone.id, quantity: 1 },
  ]);
  expect(till.value(`SELECT warehouse_id FROM product_serials WHERE serial = 'A1'`)).toBe(quay);
  assertConsistent(shop.db);
  shop.close();
});

it('takes goods back where the shop sells now, once the place that sold them has closed', async () => {
  const shop = openShop({ modules: ['serials'] });
  const till = tillOf(shop);
  await till.openShifts(['owner']);
  const tea = await till.product();
  const box = await till.product({
    product_type: 'composite',
    opening_stock: 0,
    bundle_items: [{ component_product_id: tea.id, quantity: 2 }],
  });
  const phone = await till.product({ track_serials: true, opening_stock: 1 });
  await shop.call('serials.register', { product_id: phone.id, serials: ['A1'] });
  const sold = await till.sell(
    [till.line(tea), till.line(box), till.line(phone, 1, { serials: ['A1'] })],
    [till.pay('cash', 3000)],
  );
  const place = { branch_id: shop.branchId, purpose: 'selling' } as const;
  // The new place becomes the default before the old one is switched off.
  await shop.call('inventory.saveWarehouse', { ...place, code: 'QUAY', name: 'Quay', is_default: true });
  const former = { ...place, id: shop.warehouseId, code: 'OLD', name: 'Old shop' };
  await shop.call('inventory.saveWarehouse', { ...former, is_active: false });
  await till.refund(sold, [1, 1, 1]);
  const levels = shop.db.prepare('SELECT product_id, quantity FROM inventory_levels WHERE warehouse_id = ?');
  // One tea comes back by itself and two as parts of the box, which makes 3. The box has no level
  // of its own, since only its components are stocked.
  expect(levels.all(till.value(`SELECT id FROM warehouses WHERE code = 'QUAY'`))).toEqual([
    { product_id: tea.id, quantity: 3 },
    { product_id: phone.id, quantity: 1 },
  ]);
  assertConsistent(shop.db);
  shop.close();
});
