/*
 * Times the arithmetic of the cart alone, without a shop or a database. The same cart of 200 lines
 * goes through `applyPromotions` and `computeCartTotals` 300 times. Only the median has a limit,
 * and a figure from the slow end is shown beside it.
 */
import { applyPromotions, type Promotion } from '../../shared/catalogue/promotions.ts';
import { type CartLine, computeCartTotals } from '../../shared/sales/cart.ts';
import type { BenchRow } from './bench.ts';

const LINES = 200;
const PROMOTIONS = 100;

/** Promotions and totals run at every key press of the till. */
export async function benchCart(): Promise<BenchRow[]> {
  const cart = Array.from(
    { length: LINES },
    (_, i): CartLine => ({
      key: String(i),
      product_id: i + 1,
      category_id: i % 12,
      name: `Product ${i}`,
      unit_price: 250 + i * 7,
      quantity: i % 5 === 0 ? 0.755 : 1 + (i % 4),
      modifiers: i % 10 === 0 ? [{ name: 'Extra', price: 50 }] : [],
      tax_rate: 7.5,
      tax_inclusive: i % 2 === 0,
    }),
  );
  const kinds = ['percentage', 'fixed', 'quantity', 'buy_x_get_y'] as const;
  // Every third promotion is tied to category 0, 3, 6 or 9, and the others name no category.
  const promotions = Array.from(
    { length: PROMOTIONS },
    (_, i): Promotion => ({
      id: i + 1,
      kind: kinds[i % kinds.length] ?? 'percentage',
      value: 5 + (i % 20),
      min_quantity: 2,
      free_quantity: 1,
      category_id: i % 3 === 0 ? i % 12 : null,
      is_active: true,
      starts_at: '2026-01-01T00:00:00.000Z',
      ends_at: '2026-12-31T23:59:59.999Z',
      days_of_week: '1,2,3,4,5,6,7',
      time_from: '00:00',
      time_to: '24:00',
    }),
  );

  const times = Array.from({ length: 300 }, () => {
    const start = performance.now();
    computeCartTotals(applyPromotions(cart, promotions), { orderDiscountPercent: 5 });
    return performance.now() - start;
  }).sort((a, b) => a - b);
  // The times are in ascending order, so index 150 is the middle of 300, and index 297 has just
  // two slower runs above it.
  const name = `cart of ${LINES} lines with ${PROMOTIONS} promotions`;
  return [
    { name: `${name}, median`, value: times[150] ?? Number.NaN, unit: 'ms', limit: 2 },
    { name: `${name}, slowest of 100`, value: times[297] ?? Number.NaN, unit: 'ms' },
  ];
}
