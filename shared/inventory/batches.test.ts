/*
 * Passes small made-up lists to `pickBatches` with a fixed today, so the outcome does not hang on
 * the clock.
 */
import { expect, it } from 'vitest';
import { type Batch, pickBatches } from './batches.ts';

const today = '2026-02-01';
const batch = (id: number, expiry_date: string | null, quantity = 1, created_at = '2026-01-01'): Batch => ({
  id,
  quantity,
  expiry_date,
  created_at,
});
const order = (batches: Batch[], strategy: 'fefo' | 'fifo' = 'fefo') =>
  pickBatches(batches, 99, strategy, true, today).map((pick) => pick.batch_id);

it('uses what expires first, then what came in first, and nothing expired', () => {
  // The batch that expires today still counts, and the one without a date sorts as 9999-12-31, so
  // it comes last.
  expect(order([batch(1, '2026-03-01'), batch(2, null), batch(3, today)])).toEqual([3, 1, 2]);
  expect(order([batch(1, '2026-01-31'), batch(2, today)])).toEqual([2]);
  expect(order([batch(1, null), batch(2, null, 1, '2025-12-31')], 'fifo')).toEqual([2, 1]);
});

it('sells out stock in fractions without a leftover', () => {
  const picks = pickBatches(
    [batch(1, null, 1.2), batch(2, null, 0.3), batch(3, null, 5)],
    1.5,
    'fefo',
    true,
    today,
  );
  // Floating point leaves a hair more than 0.3 of 1.5 - 1.2. Tidied, it is used up by batch 2 and
  // batch 3 stays untouched.
  expect(picks).toEqual([
    { batch_id: 1, quantity: 1.2 },
    { batch_id: 2, quantity: 0.3 },
  ]);
});

it('shows a shortage by what the picks add up to', () => {
  // 4 + 3 = 7 of 10: the missing 3 get no pick.
  expect(pickBatches([batch(1, null, 4), batch(2, null, 3)], 10, 'fefo', true, today)).toHaveLength(2);
  expect(pickBatches([batch(1, null, 4)], 0, 'fefo', true, today)).toEqual([]);
});
