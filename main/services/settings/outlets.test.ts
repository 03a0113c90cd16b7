/*
 * Runs the outlet rules against a new database for each test, holding one branch, one selling
 * warehouse and one product. Tests add further outlets themselves, since the rules turn on how
 * many are open. Writes go through setProductOutlets and changeOutlets, and outletsFor reads back
 * what was stored, where an empty list means that the product is sold everywhere.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';

import type { ServiceContext } from '../../context.ts';
import { insertRow } from '../../db/rows.ts';
import { asOwner, openEmptyDatabase } from '../../testing/database.ts';
import {
  assertCarried,
  changeOutlets,
  mainOutlet,
  outletsFor,
  sessionOutlets,
  setProductOutlets,
} from './outlets.ts';

let database: ReturnType<typeof openEmptyDatabase>;
let ctx: ServiceContext;
let branch: number;
let tea: number;
let [shop, bar, kiosk] = [0, 0, 0];

/**
 * Needs `branch` to be set, so beforeEach inserts the branch first.
 */
function outlet(name: string): number {
  const row = { name, code: name, branch_id: branch, purpose: 'selling', is_active: 1 };
  return insertRow(ctx, 'warehouses', row);
}

beforeEach(() => {
  database = openEmptyDatabase();
  ctx = asOwner(database.db);
  const organization_id = insertRow(ctx, 'organizations', { name: 'Shop' });
  branch = insertRow(ctx, 'branches', { organization_id, code: 'MAIN', name: 'Main', is_default: 1 });
  shop = outlet('Shop');
  tea = insertRow(ctx, 'products', { name: 'Tea', sku: 'T' });
});
afterEach(() => database.close());

test('one outlet limits nobody; with two, each person sells what theirs carries', () => {
  expect(sessionOutlets(database.db, branch, shop)).toEqual({ outlet_id: null });
  expect(mainOutlet(ctx)).toBeNull();
  bar = outlet('Bar');
  expect(sessionOutlets(database.db, branch, bar)).toMatchObject({ outlet_id: bar, outlets: [{}, {}] });

  setProductOutlets(ctx, tea, [shop]);
  const atTheBar = asOwner(database.db, { user: { ...ctx.user!, outlet_id: bar } });
  expect(() => assertCarried(atTheBar, tea)).toThrow(
    expect.objectContaining({ code: 'not_carried', params: { product: 'Tea', outlet: 'Bar' } }),
  );
  // The two open outlets together mean everywhere, so nothing is stored.
  setProductOutlets(ctx, tea, [shop, bar]);
  expect(outletsFor(ctx, tea)).toEqual([]);
  expect(() => assertCarried(atTheBar, tea)).not.toThrow();
});

test('a product that was limited to an outlet that has closed can be given others, and keeps it', () => {
  bar = outlet('Bar');
  kiosk = outlet('Kiosk');
  // Needed as a third open outlet: with Bar closed, shop and kiosk would otherwise be all that is
  // open, and the list would be stored as empty.
  outlet('Stall');
  setProductOutlets(ctx, tea, [shop, bar]);
  database.db.prepare(`UPDATE warehouses SET is_active = 0 WHERE id = ?`).run(bar);
  expect(setProductOutlets(ctx, tea, [shop, bar, kiosk])).toEqual([shop, bar, kiosk]);
  expect(setProductOutlets(ctx, tea, [shop])).toEqual([shop]);
  // Bar was accepted above only because the product was still linked to it; saving shop alone
  // ended that.
  expect(() => setProductOutlets(ctx, tea, [shop, bar])).toThrow(
    expect.objectContaining({ key: 'errors.outlets.not_an_outlet' }),
  );
});

test('taking an outlet off keeps the product to the others, closed ones aside', () => {
  bar = outlet('Bar');
  kiosk = outlet('Kiosk');
  // Tea is sold everywhere already, so adding changes nothing; the repeated id counts once.
  expect(changeOutlets(ctx, { product_ids: [tea, tea], add: [bar] })).toEqual({ changed: 0 });
  expect(changeOutlets(ctx, { product_ids: [tea], remove: [outlet('Stall')] })).toEqual({ changed: 1 });
  expect(outletsFor(ctx, tea)).toEqual([shop, bar, kiosk]);

  database.db.prepare(`UPDATE warehouses SET is_active = 0 WHERE name IN ('Bar', 'Stall')`).run();
  changeOutlets(ctx, { product_ids: [tea], remove: [kiosk] });
  expect(outletsFor(ctx, tea)).toEqual([shop, bar]);
  expect(() => changeOutlets(ctx, { product_ids: [tea], add: [bar] })).toThrow(
    expect.objectContaining({ key: 'errors.outlets.not_an_outlet' }),
  );
  // Only the closed Bar would be left, which counts as no limit.
  changeOutlets(ctx, { product_ids: [tea], remove: [shop] });
  expect(outletsFor(ctx, tea)).toEqual([]);
});
