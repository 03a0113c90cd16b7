/*
 * Damages a sound shop database in one way at a time and expects findInconsistencies to name what
 * is wrong. The first cases work on the tiny shop that beforeEach sets up; the later ones replace
 * it with a repair shop where deposits were taken. Both ask for an empty list before the damage,
 * so whatever is found afterwards comes from the damage.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';

import { insertRow } from '../db/rows.ts';
import { recordMovement } from '../services/inventory/movements.ts';
import { findInconsistencies } from './consistency.ts';
import { openShop, type Shop } from './shop.ts';
import { type Line, tillOf } from './till.ts';
import { repairCase } from './trades/repair.ts';

let shop: Shop;
beforeEach(async () => {
  shop = openShop();
  const product_id = insertRow(shop.ctx(), 'products', { name: 'Tea', selling_price: 200 });
  recordMovement(shop.ctx(), {
    product_id,
    warehouse_id: shop.warehouseId,
    movement_type: 'adjustment',
    quantity: 0.3,
  });
  await shop.call('cash.openShift', { opening_float: 500 });
  // Counting 400 after a float of 500 leaves a difference other than 0, without which setting it
  // to 0 would damage nothing.
  await shop.call('cash.closeShift', { actual_cash: 400 });
});
afterEach(() => shop.close());

test.each([
  ['UPDATE journal_lines SET debit = debit + 1 WHERE debit > 0', 'does not balance'],
  ['DELETE FROM journal_lines', 'has no lines'],
  ['UPDATE inventory_levels SET quantity = 0.300001', 'stock level'],
  ['DELETE FROM inventory_levels', 'stock level'],
  ['UPDATE products SET selling_price = 199.5', 'products is not whole'],
  ['UPDATE cash_movements SET amount = -500', 'cash movement'],
  ['UPDATE cash_shifts SET difference = 0', 'closed shift'],
  ['PRAGMA foreign_keys = OFF; DELETE FROM cash_shifts', 'foreign key'],
])('the check of the whole database notices %s', (damage, problem) => {
  expect(findInconsistencies(shop.db)).toEqual([]);
  shop.db.exec(damage);
  // Exactly one entry may come back, so a damage that trips a second check fails here too.
  expect(findInconsistencies(shop.db)).toEqual([expect.stringContaining(problem)]);
});

test.each([
  ['UPDATE sale_payments SET amount = amount - 1 WHERE source_uuid IS NOT NULL', 'counted another deposit'],
  [`UPDATE journal_lines SET posted_as = '1010' WHERE posted_as = '2200' AND debit > 0`, 'customer deposits'],
  ['UPDATE repair_jobs SET deposit = 0, balance_due = total WHERE sale_id IS NULL', 'Open work'],
  ['UPDATE sales SET discount_total = 500', 'discounts of a sale'],
])('a wrong deposit cannot hide: %s', async (damage, problem) => {
  // The variable is about to be overwritten and afterEach closes just the shop it holds then, so
  // the first one is closed here.
  shop.close();
  shop = openShop(repairCase.shop);
  const till = tillOf(shop);
  await till.openShifts(['owner']);
  const linesOf = async (id: number, amount?: number) => {
    const part = amount ? 'deposit' : 'balance';
    return (await shop.call('tradeWork.bill', { kind: 'repair_job', id, part, amount })).lines as Line[];
  };
  const jobs = [
    await repairCase.create(shop, await till.customer()),
    await repairCase.create(shop, await till.customer()),
  ];
  for (const id of jobs) {
    const payments = [till.pay('cash', 500)];
    await shop.call('sales.checkout', { lines: await linesOf(id, 500), payments });
  }
  // Now one job is sold with its deposit counted and the other still holds 500; the damages below
  // need both.
  await till.sell(await linesOf(jobs[0]!), [till.pay('cash', repairCase.total - 500)]);
  expect(findInconsistencies(shop.db)).toEqual([]);
  shop.db.exec(damage);
  // One wrong deposit may upset several checks at once, so the expected problem has to be among
  // them, not alone.
  expect(findInconsistencies(shop.db).join()).toContain(problem);
});
