/*
 * Checks how a product's units are saved, listed and used to convert quantities, and how lines
 * already written in a unit follow when its size changes. Each test starts with a new shop and one
 * product stocked in `piece`, and gives it other units through `save`, which goes through the same
 * channel as the program. What a call has stored is then read back through other channels, the
 * conversion functions or the database.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';

import { insertRow } from '../../db/rows.ts';
import { buyerOf } from '../../testing/buyer.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { stockKeeperOf } from '../../testing/stockKeeper.ts';
import { fromStock, toStock } from './units.ts';

let shop: Shop;
let piece: number;
let box: number;
let crate: number;
let cola: number;
// None of the units allows decimals, which the test of a factor of 0.5 relies on. In the lists
// `piece` appears as Tin and `box` as Tray.
beforeEach(() => {
  shop = openShop();
  const unit = (name: string) => insertRow(shop.ctx(), 'units', { name, allow_decimal: false });
  [piece, box, crate] = [unit('Tin'), unit('Tray'), unit('Crate')];
  cola = insertRow(shop.ctx(), 'products', { name: 'Cola', unit_id: piece });
});
afterEach(() => shop.close());

/**
 * What is sent replaces all other units of the product, so a unit that is left out is gone.
 */
const save = (units: { unit_id: number; factor: number; is_purchase_default?: boolean }[], more = {}) =>
  shop.call('productUnits.save', { product_id: cola, units, ...more });

// Both rows ask to be the default. The first one sent gets it, though the list is sorted by
// factor.
test('a product lists its stock unit, then the others by size, with one default for purchasing', async () => {
  const units = await save([
    { unit_id: crate, factor: 24, is_purchase_default: true },
    { unit_id: box, factor: 12, is_purchase_default: true },
  ]);
  expect(units.map((unit) => [unit.name, unit.factor, unit.is_purchase_default])).toEqual([
    ['Tin', 1, false],
    ['Tray', 12, false],
    ['Crate', 24, true],
  ]);
  // Neither the text nor the unknown id gets an entry, and neither makes the call fail.
  expect(await shop.call('productUnits.for', { product_ids: [cola, 'x', 999] })).toEqual({ [cola]: units });
  await shop.call('products.save', {
    id: cola,
    name: 'Cola',
    unit_id: crate,
    cost_price: 0,
    selling_price: 0,
  });
  // The crate is now the stock unit and isn't listed a second time with its old factor. The tin
  // had no row of its own among the other units, so it disappears.
  const { [cola]: now } = await shop.call('productUnits.for', { product_ids: [cola] });
  expect(now?.map((unit) => unit.name)).toEqual(['Crate', 'Tray']);
});

test('quantities turn into stock units and back', async () => {
  await save([{ unit_id: box, factor: 12 }]);
  expect(toStock(shop.ctx(), cola, box, 3)).toMatchObject({ quantity: 36, unit_id: box, factor: 12 });
  expect(toStock(shop.ctx(), cola, piece, 3)).toMatchObject({ quantity: 3, unit_id: null, factor: 1 });
  expect(() => toStock(shop.ctx(), cola, crate, 1)).toThrow(/not counted in that unit/);
  // Without a usable factor the quantity is returned as it is.
  expect([fromStock(36, 12), fromStock(36, 0)]).toEqual([3, 36]);
});

test('a part of the stock unit is asked for, and then holds for the unit', async () => {
  // The unit that needs decimals is the one in stock, not the one being added: half a tin has to
  // be countable.
  const half = [{ unit_id: box, factor: 0.5 }];
  await expect(save(half)).rejects.toMatchObject({
    code: 'unit_needs_decimals',
    details: { unit_id: piece },
  });
  await save(half, { allow_decimals: true });
  expect(shop.db.prepare('SELECT allow_decimal FROM units WHERE id = ?').get(piece)).toEqual({
    allow_decimal: 1,
  });
});

test('refuses what cannot be counted, and changes nothing', async () => {
  await save([{ unit_id: box, factor: 12 }]);
  // In turn: the stock unit itself, one unit twice, no size, a size next to nothing, and a unit
  // that doesn't exist.
  const refused = [
    [{ unit_id: piece, factor: 2 }],
    [
      { unit_id: crate, factor: 2 },
      { unit_id: crate, factor: 3 },
    ],
    [{ unit_id: crate, factor: 0 }],
    [{ unit_id: crate, factor: 1e-9 }],
    [{ unit_id: 999, factor: 2 }],
  ];
  for (const units of refused) await expect(save(units)).rejects.toThrow();
  expect(toStock(shop.ctx(), cola, box, 1).quantity).toBe(12);
});

test('recipes, and what was ordered or asked for and has yet to move, follow a unit whose size was typed wrongly', async () => {
  const buyer = buyerOf(shop);
  await save([{ unit_id: box, factor: 120 }]);
  const punch = { name: 'Punch', product_type: 'composite', cost_price: 0, selling_price: 100 } as const;
  const bundle_items = [{ component_product_id: cola, quantity: 2, unit_id: box }];
  const { id } = await shop.call('products.save', { ...punch, bundle_items });
  const line = { product_id: cola, quantity: 5, unit_cost: 600, unit_id: box };
  const orders = [await buyer.order([line]), await buyer.order([line])];
  // One delivery is enough to keep this order at the size it was written with.
  await buyer.receive(orders[0]!, [1]);
  await shop.call('settings.update', { stock_issuing: { enabled: true } });
  const cellar = stockKeeperOf(shop).addWarehouse('Cellar');
  const places = { from_warehouse_id: cellar, to_warehouse_id: shop.warehouseId };
  const items = [{ product_id: cola, quantity: 3, unit_id: box }];
  const transfer = await shop.call('inventory.saveTransfer', { ...places, items });
  const issue = await shop.call('stockIssues.save', { ...places, purpose: 'sales', items });

  // The tray shrinks from 120 to 12. Two in the recipe go from 240 to 24, and three in the
  // transfer and the issue from 360 to 36.
  await save([{ unit_id: box, factor: 12 }]);
  expect((await shop.call('products.get', { id })).recipe).toMatchObject([
    { quantity: 24, quantity_in_unit: 2 },
  ]);
  const waiting = { quantity: 36, quantity_in_unit: 3 };
  expect((await shop.call('inventory.getTransfer', transfer)).items).toMatchObject([waiting]);
  expect((await shop.call('stockIssues.get', { id: issue.id })).items).toMatchObject([
    { quantity_requested: 36, unit_factor: 12 },
  ]);
  const [begun, open] = await Promise.all(orders.map(({ id }) => shop.call('purchasing.get', { id })));
  // Of the other one, some has come in as it was written.
  expect(begun!.items).toMatchObject([{ quantity: 600, unit_factor: 120 }]);
  // The line still costs 3000 for 5 trays, so each of the 60 pieces now costs 50 instead of 5.
  expect(open!.items).toMatchObject([
    { quantity: 60, quantity_in_unit: 5, unit_cost: 50, unit_cost_in_unit: 600 },
  ]);
  await buyer.receive(open!, [5]);
  expect(buyer.balance(open!)).toBe(3000);
});
