/*
 * Opens one piece of work in each of several modules of a repair shop and checks how
 * business.unfinishedWork counts and values it. The question is asked for all module keys, first
 * with nothing open and then with everything in place.
 */
import { expect, it } from 'vitest';

import { MODULE_KEYS } from '../../../shared/business/modules.ts';
import { buyerOf } from '../../testing/buyer.ts';
import { openShop } from '../../testing/shop.ts';
import { tillOf } from '../../testing/till.ts';

it('names what is open in the modules that are about to go, with the money on it', async () => {
  const shop = openShop({ type: 'repair', modules: ['layby'] });
  const till = tillOf(shop);
  await till.openShifts(['owner']);
  const ask = () => shop.call('business.unfinishedWork', { modules: [...MODULE_KEYS] });
  expect(await ask()).toEqual([]);
  const { id } = await shop.call('repair.create', {
    customer_id: await till.customer(),
    device_type: 'Phone',
    complaint: 'No picture',
    deposit: 1000,
    deposit_method_id: till.methodId('cash'),
  });
  // Labour of 5100 less the deposit of 1000 leaves the 4100 owed below.
  await shop.call('repair.update', { id, labour_charge: 5100 });
  const lamp = await till.product({ selling_price: 2150 });
  await shop.call('layby.create', {
    lines: [till.line(lamp)],
    customer_id: await till.customer(),
    total: 2150,
    deposit: 1000,
    payment_method_id: till.methodId('cash'),
  });
  const phone = await till.product({ track_serials: true, opening_stock: 2 });
  await shop.call('serials.register', { product_id: phone.id, serials: ['A1', 'A2'] });
  const buyer = buyerOf(shop);
  const [goods, supplier_id] = [await buyer.product(), await buyer.supplier()];
  // Receiving both pieces at 100 makes the supplier's balance 200. The order is then complete, so
  // purchasing has nothing open and is missing from the answer.
  await buyer.receive(await buyer.order([{ ...goods, quantity: 2, unit_cost: 100 }], { supplier_id }), [2]);
  // Modules with no open records are left out. The layby owes 2150 - 1000 = 1150, and the serials
  // are counted one by one without money.
  expect(await ask()).toEqual([
    { module: 'suppliers', records: 1, paid: 0, owing: 200 },
    { module: 'repair', records: 1, paid: 1000, owing: 4100 },
    { module: 'layby', records: 1, paid: 1000, owing: 1150 },
    { module: 'serials', records: 2, paid: 0, owing: 0 },
  ]);
  shop.close();
});
