/*
 * Checks the stock ledger of one product: its balances, totals and pages, and how each movement is
 * worded. Most of the first tests record movements directly, set them on fixed days of 2025 and
 * read them with `history`, which calls the service without its channel. The later ones go through
 * the shop's channels for batches, transfers, the export and refused queries. Each test has a new
 * shop with one product and a second warehouse.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';

import type { StockMovementType } from '../../../../shared/inventory/stockMovements.ts';
import { insertRow } from '../../../db/rows.ts';
import { recordSavedFiles } from '../../../testing/savedFiles.ts';
import { openShop, type Shop } from '../../../testing/shop.ts';
import { stockKeeperOf } from '../../../testing/stockKeeper.ts';
import { today } from '../../settings/clock.ts';
import { updateSettings } from '../../settings/settings.ts';
import { recordMovement, type StockMovementRequest } from '../movements.ts';
import { type HistoryQuery, stockHistory } from './history.ts';

let shop: Shop;
let productId: number;
let cellar: number;
beforeEach(() => {
  shop = openShop();
  // Its records are given in UTC.
  updateSettings(shop.ctx(), { timezone: 'UTC' });
  productId = stockKeeperOf(shop).addProduct('Rice');
  cellar = stockKeeperOf(shop).addWarehouse('Cellar');
});
afterEach(() => shop.close());

/**
 * Dates a movement back to the last millisecond of a day, so a period must include its last day to
 * the end. Movements of one day share that time, and their ids decide the order. `allow_negative`
 * lets a sale be recorded before the stock it comes from.
 */
function moveOn(
  day: string,
  movement_type: StockMovementType,
  quantity: number,
  rest: Partial<StockMovementRequest> = {},
) {
  const request = { product_id: productId, warehouse_id: shop.warehouseId, movement_type, quantity, ...rest };
  const id = recordMovement(shop.ctx(), { ...request, allow_negative: true });
  shop.db
    .prepare('UPDATE stock_movements SET created_at = ? WHERE id = ?')
    .run(`2025-${day}T23:59:59.999Z`, id);
}

/**
 * `now` is what the service takes for today; it bounds the days over which usage is spread.
 */
const history = (query: Partial<HistoryQuery> = {}, now = '2025-06-01') =>
  stockHistory(shop.ctx(), { productId, from: '2025-03-01', to: '2025-03-03', ...query }, now);

function fillMarch() {
  // Out of order, as movements from another till arrive.
  moveOn('03-03', 'sale', -1);
  // Before the period, so it shows only as the opening balance.
  moveOn('02-28', 'opening_stock', 10);
  moveOn('03-01', 'sale', -5);
  moveOn('03-01', 'purchase', 6, { warehouse_id: cellar });
  moveOn('03-01', 'void', 2);
  moveOn('03-03', 'damage', -2);
  moveOn('03-04', 'sale', -3);
}

// In: 6 + 2 = 8. Out: 5 + 1 + 2 = 8. A usage of 6 in 3 days is 2 a day, at which the closing 10
// lasts 5 days.
test('a period adds up from its opening to its closing balance', () => {
  fillMarch();
  expect(history()).toMatchObject({
    opening: 10,
    total_in: 8,
    total_out: 8,
    closing: 10,
    out_by_type: [
      { type: 'sale', quantity: 6, movements: 2 },
      { type: 'damage', quantity: 2, movements: 1 },
    ],
    usage: 6,
    per_day: 2,
    days_of_cover: 5,
    series: [
      { day: '2025-03-01', in: 8, out: 5, closing: 13 },
      { in: 0, closing: 13 },
      { out: 3, closing: 10 },
    ],
    group_counts: { sale: 2, return: 1, purchase: 1, writeoff: 1 },
  });
  // By 2 March only two days count, so the same usage of 6 is 3 a day. If today is before the
  // period, no days are left to divide by.
  expect(history({}, '2025-03-02')).toMatchObject({ days: 2, per_day: 3 });
  expect(history({}, '2025-02-27')).toMatchObject({ days: 0, per_day: 0, days_of_cover: null });
  expect(history({ warehouseId: cellar })).toMatchObject({ opening: 0, closing: 6, days_of_cover: null });
  expect(history({ branchId: 999 })).toMatchObject({ closing: 0, total: 0 });
});

// Oldest first, the balances are 5, 11, 13, 12 and 10. With only sales shown, the second still has
// 12: 5 after the first, plus the hidden 6 and 2, less 1.
test.each<[Partial<HistoryQuery>, number[], number]>([
  [{}, [10, 12, 13, 11, 5], 5],
  [{ sort: 'asc', pageSize: 2, page: 2 }, [13, 12], 5],
  [{ pageSize: 2, page: 2 }, [13, 11], 5],
  [{ pageSize: 2, all: true, sort: 'asc' }, [5, 11, 13, 12, 10], 5],
  [{ groups: ['sale'] }, [12, 5], 2],
  [{ groups: ['count'] }, [], 0],
])('the rows of %j keep the balances of the whole ledger', (query, balances, total) => {
  fillMarch();
  const answer = history(query);
  expect(answer.rows.map((row) => row.balance)).toEqual(balances);
  expect(answer).toMatchObject({ total, closing: 10 });
});

// The count shares its time with the opening stock, and its higher id puts it after: 10, then 8.
// The purchase then makes 8 + 6 = 14 on 2 March.
test('what was counted or had moved on an earlier day belongs to that day', () => {
  moveOn('03-01', 'opening_stock', 10);
  moveOn('03-03', 'count', -2, { counted_at: '2025-03-01T23:59:59.999Z' });
  moveOn('03-03', 'purchase', 6, { moved_at: '2025-03-02T12:00:00.000Z' });
  const { series, rows } = history();
  expect(series.map(({ closing }) => closing)).toEqual([8, 14, 14]);
  expect(rows.map(({ created_at, balance }) => [created_at.slice(0, 10), balance])).toEqual([
    ['2025-03-02', 14],
    ['2025-03-01', 8],
    ['2025-03-01', 10],
  ]);
  expect(history({ from: '2025-03-02' }).opening).toBe(8);
});

test('issues name the place at their other end', () => {
  const issue = (issue_no: string, to: object) => ({
    reference_type: 'stock_issue',
    reference_id: insertRow(shop.ctx(), 'stock_issues', {
      issue_no,
      from_warehouse_id: cellar,
      requested_by: 1,
      purpose: 'consume',
      ...to,
    }),
    warehouse_id: cellar,
  });
  const kitchen = issue('ISS-1', { department: 'Kitchen' });
  moveOn('03-01', 'issue_consume', -2, kitchen);
  moveOn('03-02', 'issue_return', 1, kitchen);
  moveOn('03-03', 'issue_consume', -1, issue('ISS-2', {}));
  expect(history({ sort: 'asc' }).rows.map((row) => [row.reference, row.wording, row.counterparty])).toEqual([
    ['ISS-1', 'Issued to Kitchen for use', 'Kitchen'],
    ['ISS-1', 'Returned from Kitchen', 'Kitchen'],
    ['ISS-2', 'Issued to a department for use', null],
  ]);
});

/**
 * The day is read before and after the dispatch, so the period includes it even if midnight falls
 * between.
 */
async function sendToCellar(quantity: number) {
  const from = today(shop);
  const { id } = await shop.call('inventory.saveTransfer', {
    from_warehouse_id: shop.warehouseId,
    to_warehouse_id: cellar,
    items: [{ product_id: productId, quantity }],
  });
  await shop.call('inventory.dispatchTransfer', { id });
  return { productId, from, to: today(shop) };
}

test('goods that leave in several batches have gone out once', async () => {
  for (const [batch_no, quantity] of Object.entries({ OLD: 2, NEW: 18 }))
    await shop.call('products.saveBatch', { product_id: productId, batch_no, quantity });
  const found = await shop.call('inventory.stockHistory', { ...(await sendToCellar(5)), sort: 'asc' });
  expect(found.out_by_type).toEqual([{ type: 'transfer_out', quantity: 5, movements: 1 }]);
  const moved = 'business.stock_history.moved_within';
  // The first two rows come from saving the batches. The -2 and 2 cancel out within the warehouse,
  // so they are listed but not in `out_by_type`.
  expect(found.rows.slice(2).map(({ quantity, wording_key }) => [quantity, wording_key])).toEqual([
    [-5, undefined],
    [-2, moved],
    [2, moved],
  ]);
});

test('a transfer shows with its number and its other warehouse, also in the exported file', async () => {
  moveOn('03-01', 'opening_stock', 10);
  const query = await sendToCellar(4);
  expect((await shop.call('inventory.stockHistory', query)).rows).toMatchObject([
    {
      reference: 'TRF-000001',
      counterparty_key: 'business.stock_history.transfer_to',
      counterparty_params: { place: 'Cellar' },
    },
  ]);
  const files = recordSavedFiles(shop);
  // The opening stock is before the period and shows only in the balance: 10 - 4 = 6.
  expect((await shop.call('inventory.exportStockHistory', query)).rows).toBe(1);
  expect(files[0]!.text).toContain('TRF-000001,-4,6,Ada Owner,To Cellar');
});

// The last case has a valid period of one day and fails for its product alone, as `query` is
// spread after `productId` and replaces it.
test.each([
  [{ from: '2025-03-02', to: '2025-03-01' }, 'The period has to start before it ends'],
  [{ from: '2019-01-01', to: '2025-03-01' }, 'Choose a period of five years or less'],
  [{ from: '2025-03-01', to: '2025-03-01', productId: 999 }, 'not found'],
])('%j is refused', async (query, message) => {
  await expect(shop.call('inventory.stockHistory', { productId, ...query })).rejects.toThrow(message);
});
