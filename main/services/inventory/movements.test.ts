/*
 * Records stock movements against a real database and reads back the levels, movement rows and
 * low-stock notices they leave. Each test gets a shop of its own, opened before it and closed
 * after it, and the helpers reach that shop through one shared variable. The first group sends
 * goods through `recordMovement` and checks both what it writes and what a refusal undoes. The
 * second checks which warehouse is chosen for a person, a branch or a typed text.
 */
import { afterEach, beforeEach, describe, expect, test } from 'vitest';

import { insertRow, type RowData } from '../../db/rows.ts';
import { addRow } from '../../testing/addRow.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { recordMovement, type StockMovementRequest, stockLevel } from './movements.ts';
import { defaultWarehouseId, findStockPlace, stockPlaceId } from './places.ts';

/**
 * Replaced before each test, so the helpers below read it when called and must not keep a context
 * from an earlier test.
 */
let shop: Shop;
beforeEach(() => {
  shop = openShop();
});
afterEach(() => shop.close());

function addProduct(data: RowData<'products'> = {}): number {
  return insertRow(shop.ctx(), 'products', { name: 'Rice', ...data });
}

/**
 * The sign picks the type, and `rest` comes last so that a test can override any field. Outside a
 * transaction each call commits on its own, so its notices are written by the time it returns.
 */
function move(product_id: number, quantity: number, rest: Partial<StockMovementRequest> = {}): number {
  return recordMovement(shop.ctx(), {
    product_id,
    warehouse_id: shop.warehouseId,
    movement_type: quantity > 0 ? 'purchase' : 'sale',
    quantity,
    ...rest,
  });
}

/**
 * Without a variant this reads the product's own row, which is stored under variant 0, not a sum
 * over its variants.
 */
const level = (productId: number, variantId?: number) =>
  stockLevel(shop.ctx(), productId, shop.warehouseId, variantId);
const movements = () => shop.db.prepare('SELECT * FROM stock_movements').all();
/**
 * Compares only the details that are given; others in the error are ignored.
 */
const refusal = (code: string, details?: object) =>
  expect.objectContaining(details ? { code, details: expect.objectContaining(details) } : { code });

describe('recording a movement', () => {
  // In plain floating point 0.7 - 0.4 is 0.29999999999999993, and taking 0.3 from that falls just
  // below zero, which would be refused. The level is tidied before that check.
  test('the last 0.3 of 0.7 can be sold', () => {
    const rice = addProduct();
    move(rice, 0.7);
    move(rice, -0.4);
    move(rice, -0.3);
    expect(level(rice)).toBe(0);
  });

  test('refuses to sell more than there is, and sells it where the till allows that', () => {
    const rice = addProduct();
    move(rice, 2);
    expect(() => move(rice, -3)).toThrow(refusal('insufficient_stock', { available: 2, requested: 3 }));
    expect(level(rice)).toBe(2);
    move(rice, -3, { allow_negative: true });
    // The empty object stands for the purchase. As the array's length must match too, this also
    // shows that the refused sale left no row.
    expect(movements()).toMatchObject([{}, { before_quantity: 2, after_quantity: -1, variant_id: null }]);
    // -1 + 0.5 is -0.5: even incoming stock needs `allow_negative` while the result stays below
    // zero.
    expect(() => move(rice, 0.5), 'still below zero').toThrow(refusal('insufficient_stock'));
  });

  // 1e-9 is not zero as passed, but is tidied to 0, which is accepted only for a counted shelf.
  test.each([0, 1e-9, Number.NaN, Number.POSITIVE_INFINITY])('refuses a quantity of %d', (quantity) => {
    const rice = addProduct();
    expect(() => move(rice, quantity)).toThrow(refusal('validation'));
    expect(movements()).toEqual([]);
  });

  test('an empty bin or batch undoes the whole movement', () => {
    const rice = addProduct();
    const bin = addRow(shop.db, 'warehouse_bins', { warehouse_id: shop.warehouseId });
    const inBatch = { product_id: rice, warehouse_id: shop.warehouseId, quantity: 0.7 };
    const batch = addRow(shop.db, 'product_batches', inBatch);
    move(rice, 10);
    move(rice, 2, { bin_id: bin });
    // The warehouse holds 12, so its own check passes and its level is already written as 9 when
    // the bin, holding 2, refuses. Only the rollback brings back 12.
    expect(() => move(rice, -3, { bin_id: bin })).toThrow(refusal('insufficient_stock', { available: 2 }));
    expect(() => move(rice, -1, { batch_id: batch })).toThrow(refusal('insufficient_stock'));
    expect(level(rice)).toBe(12);
    move(rice, -0.4, { batch_id: batch });
    move(rice, -0.3, { batch_id: batch });
    expect(level(rice)).toBe(11.3);
  });

  test('refuses a batch that is missing or of another product', () => {
    const [rice, beans] = [addProduct(), addProduct({ name: 'Beans' })];
    const batch = addRow(shop.db, 'product_batches', { product_id: beans, warehouse_id: shop.warehouseId });
    // The first batch exists but belongs to the beans; 999 is no batch at all.
    for (const batch_id of [batch, 999]) {
      expect(() => move(rice, 1, { batch_id })).toThrow(refusal('not_found'));
    }
    expect(level(rice)).toBe(0);
  });

  test('keeps the stock of a variant apart from that of its product', () => {
    const shirt = addProduct();
    const large = addRow(shop.db, 'product_variants', { product_id: shirt });
    move(shirt, 4, { variant_id: large });
    expect([level(shirt), level(shirt, large)]).toEqual([0, 4]);
  });

  test('tells once a day that a product is low, and never of one without a reorder level', () => {
    const rice = addProduct({ reorder_level: 5 });
    const beans = addProduct({ name: 'Beans' });
    move(rice, 6);
    move(beans, 1);
    expect(notices()).toEqual([]);
    move(rice, -1);
    // The level falls to 4, but the notice is keyed by product and day, so the one that says 5
    // stands alone.
    move(rice, -1);
    expect(notices()).toEqual([{ title: 'Low stock: Rice', body: 'Only 5 left (reorder level 5)' }]);
  });

  test('tells of no low product where nobody counts stock', async () => {
    await shop.call('settings.update', { modules: { inventory: false } });
    // One piece is below the level of 5, so only the switched-off module keeps this quiet.
    move(addProduct({ reorder_level: 5 }), 1);
    expect(notices()).toEqual([]);
  });

  test('tells of many low products at once in one notice', () => {
    const deliver = (name: string) => {
      const many = Array.from({ length: 12 }, (_, index) =>
        addProduct({ name: `${name} ${index}`, reorder_level: 5 }),
      );
      // One transaction gathers all 12 products and checks them just before the commit. Being more
      // than 10, they share one notice that names the first five. The second run has the same
      // first product and day, hence the same key, and adds nothing.
      const moveAll = () => shop.db.transaction(() => many.forEach((id) => void move(id, 1)));
      moveAll();
      moveAll();
    };
    deliver('Tin');
    deliver('Jar');
    expect(notices()).toEqual([
      { title: '12 products are low on stock', body: 'Among them Tin 0, Tin 1, Tin 2, Tin 3, Tin 4' },
      { title: '12 products are low on stock', body: 'Among them Jar 0, Jar 1, Jar 2, Jar 3, Jar 4' },
    ]);
  });

  test('tells of a branch that has sold its last piece, while others have plenty', () => {
    const mall = addRow(shop.db, 'branches', { name: 'Mall' });
    const store = addRow(shop.db, 'warehouses', { branch_id: mall, name: 'Mall Store' });
    const rice = addProduct({ name: 'Rice', reorder_level: 5 });
    move(rice, 50);
    const there = (quantity: number, movement_type: StockMovementRequest['movement_type']) =>
      recordMovement(shop.ctx(), { product_id: rice, warehouse_id: store, movement_type, quantity });
    there(2, 'transfer_in');
    // This empties the branch too, but a transfer isn't demand, so it raises no notice. The sale
    // that later takes the last piece does.
    there(-2, 'transfer_out');
    there(2, 'transfer_in');
    there(-1, 'sale');
    expect(notices()).toEqual([]);
    there(-1, 'sale');
    expect(notices()).toEqual([
      { title: 'Out of stock at Mall: Rice', body: '50 left in the whole business' },
    ]);
  });

  // Set by the time the tests above call it, as they run only after the whole `describe` body.
  const notices = () =>
    shop.db.prepare(`SELECT title, body FROM notifications WHERE kind = 'low_stock'`).all();
});

describe('the place where stock lands', () => {
  const addPlace = (data: RowData<'warehouses'>) =>
    insertRow(shop.ctx(), 'warehouses', { code: 'X', name: 'X', ...data });

  test('is the person’s outlet, else the default of the branch, else that of the business', () => {
    const ctx = shop.ctx();
    const outlet = addPlace({ purpose: 'selling' });
    const otherBranch = addRow(shop.db, 'branches', { name: 'North' });
    const north = addPlace({ branch_id: otherBranch, purpose: 'selling' });
    // Changes only the person's outlet; the branch stays that of the shop's context.
    const at = (outlet_id: number) => ({ ...ctx, user: { ...ctx.user!, outlet_id } });
    expect(defaultWarehouseId(ctx)).toBe(shop.warehouseId);
    expect(defaultWarehouseId(at(outlet))).toBe(outlet);
    expect(defaultWarehouseId(at(north)), 'an outlet of another branch').toBe(shop.warehouseId);
    expect(defaultWarehouseId({ ...ctx, branchId: otherBranch })).toBe(north);
    expect(defaultWarehouseId({ ...ctx, branchId: null })).toBe(shop.warehouseId);
    shop.db.exec('UPDATE warehouses SET is_active = 0');
    expect(() => defaultWarehouseId(ctx)).toThrow(refusal('no_warehouse'));
  });

  test('is found by name or code, and only while in use', () => {
    const cellar = addPlace({ name: 'Élan', code: 'CEL' });
    // Case, accented capitals and outer spaces don't matter, and a blank text finds nothing.
    expect(['élan ', 'cel', 'attic', ' '].map((text) => findStockPlace(shop.ctx(), text))).toEqual([
      cellar,
      cellar,
      null,
      null,
    ]);
    shop.db.exec('UPDATE warehouses SET is_active = 0');
    expect(findStockPlace(shop.ctx(), 'cel')).toBeNull();
    // An id that is not in use throws, where a text that matches nothing gives null.
    expect(() => stockPlaceId(shop.ctx(), cellar)).toThrow(refusal('not_found'));
  });
});
