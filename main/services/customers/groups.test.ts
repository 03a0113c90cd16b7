/*
 * Checks group prices and the deletion of groups through the shop's own calls, on a shop opened
 * anew for each test with one group and one product. Results are read back through groupPrice,
 * through further calls and straight from the tables, so that both the answers and the stored rows
 * are tested.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';

import { addRow } from '../../testing/addRow.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { type Till, tillOf } from '../../testing/till.ts';
import { groupPrice } from './groupPrices.ts';

let shop: Shop;
let till: Till;
let group_id: number;
let product_id: number;
beforeEach(async () => {
  shop = openShop();
  till = tillOf(shop);
  group_id = await shop.call('customerGroups.save', { name: 'Trade' });
  product_id = (await till.product()).id;
});
afterEach(() => shop.close());

const setPrices = (...prices: [number, number | null][]) =>
  shop.call('customerGroups.setPrices', {
    product_id,
    prices: prices.map(([group_id, price]) => ({ group_id, price })),
  });

it('changes the prices of a product together or not at all', async () => {
  const staff = await shop.call('customerGroups.save', { name: 'Staff' });
  // Staff comes before Trade although it was given second: both have sort_order 0, so the name
  // decides.
  expect(await setPrices([group_id, 800], [staff, 0])).toMatchObject([{ price: 0 }, { price: 800 }]);
  expect([group_id, staff, null].map((id) => groupPrice(shop.ctx(), product_id, id))).toEqual([
    800,
    null,
    null,
  ]);

  // Storing equal prices must write nothing at all. In the two calls after it the first entry,
  // 700, is valid and the second fails, so an unchanged dump proves that the 700 was rolled back.
  const before = till.dump();
  await setPrices([group_id, 800], [staff, 0]);
  await expect(setPrices([group_id, 700], [staff, -1])).rejects.toMatchObject({ code: 'validation' });
  await expect(setPrices([group_id, 700], [999, 1])).rejects.toMatchObject({ code: 'not_found' });
  expect(till.dump()).toEqual(before);
  // Trade loses its row and shows null, while the 0 of Staff stays stored as 0.
  expect(await setPrices([group_id, null])).toMatchObject([{ price: 0 }, { price: null }]);
});

it('a deleted group releases its members and cards, stops its promotions and prices, and frees its name', async () => {
  await setPrices([group_id, 800]);
  const id = await till.customer({ customer_group_id: group_id });
  addRow(shop.db, 'promotions', { customer_group_id: group_id, is_active: 1 });
  addRow(shop.db, 'gift_cards', { customer_group_id: group_id });
  // The name is trimmed and compared without regard to case, so it clashes with "Trade"; the error
  // carries the trimmed form.
  await expect(shop.call('customerGroups.save', { name: ' trade ' })).rejects.toMatchObject({
    params: { name: 'trade' },
  });

  expect(await shop.call('customerGroups.delete', { id: group_id })).toEqual({ customers: 1, promotions: 1 });
  expect(await shop.call('customers.get', { id })).toMatchObject({ customer_group_id: null });
  // The promotion keeps its group id and is only switched off, unlike the gift card below, which
  // loses the id.
  expect(shop.db.prepare('SELECT * FROM promotions').get()).toMatchObject({
    is_active: 0,
    customer_group_id: group_id,
  });
  expect(till.value('SELECT customer_group_id FROM gift_cards')).toBeNull();
  expect(groupPrice(shop.ctx(), product_id, group_id)).toBeNull();
  expect(await shop.call('customerGroups.priceList', { group_id })).toEqual([]);
  await expect(shop.call('customerGroups.delete', { id: group_id })).rejects.toMatchObject({
    code: 'not_found',
  });
  // Succeeds because the check for a taken name passes over deleted groups.
  await shop.call('customerGroups.save', { name: 'trade' });
});
