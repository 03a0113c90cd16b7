/*
 * Plants one irregularity at a time in a made-up shop and checks that the detectors report exactly
 * that one, or nothing for look-alikes. A single history is built before the first test and shared
 * by them all, so withPlanted() adds its records inside a transaction and rolls them back once the
 * findings are read. The small helpers insert rows dated so many days before a fixed today, which
 * is why the expected texts can name exact days and amounts. Changing the honest history shifts
 * those figures too.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';

import { randomFrom } from '../../../../shared/testing/random.ts';
import type { SqlRow } from '../../../db/driver.ts';
import { type History, historyOf, times } from '../../../testing/history.ts';
import { openShop, type Shop } from '../../../testing/shop.ts';
import { tillOf } from '../../../testing/till.ts';
import { runReport } from '../../reports/runReport.ts';
import type { Finding } from '../records.ts';
import { listInsights, recordAnomalies } from '../storedInsights.ts';
import { type DetectorOptions, detectAnomalies } from './detect.ts';

const today = '2025-03-20';

let shop: Shop;
let past: History;
let cashier: number;
let tea: number;
let supplier_id: number;
let category_id: number;

const voided = (daysAgo: number) => ({ status: 'voided', voided_at: past.at(daysAgo) });
/**
 * Matches the 10.00 that a sale takes by default: discounted(600) leaves a total of 400.
 */
const discounted = (amount: number) => ({ discount_total: amount, total: 1000 - amount });
const refund = (sale_id: number, user_id: number, daysAgo: number) =>
  past.add('sale_returns', { sale_id, user_id, refund_total: 1000, created_at: past.at(daysAgo) });
const shift = (user_id: number, daysAgo: number, difference: number) =>
  past.add('cash_shifts', {
    user_id,
    status: 'closed',
    opened_at: past.at(daysAgo),
    closed_at: past.at(daysAgo, '18:00'),
    difference,
  });
/**
 * Each call makes an order of its own with a single line, so every price has its own order day.
 */
const order = (daysAgo: number, unit_cost: number, variant_id: number | null = null) =>
  past.add('purchase_order_items', {
    purchase_order_id: past.add('purchase_orders', {
      supplier_id,
      warehouse_id: shop.warehouseId,
      status: 'ordered',
      order_date: past.day(daysAgo),
    }),
    product_id: tea,
    variant_id,
    name: 'Tea',
    unit_cost,
  });
const pay = (daysAgo: number, amount: number) =>
  past.add('supplier_payments', { supplier_id, amount, created_at: past.at(daysAgo) });
const spend = (daysAgo: number, amount: number) =>
  past.add('expenses', { category_id, amount, expense_date: past.day(daysAgo) });
/**
 * Takes a positive quantity and stores it as negative, since only movements below zero count as
 * losses.
 */
const writeOff = (daysAgo: number, quantity: number) =>
  past.add('stock_movements', {
    product_id: tea,
    warehouse_id: shop.warehouseId,
    movement_type: 'damage',
    quantity: -quantity,
    created_at: past.at(daysAgo),
  });

/** Ten weeks of honest trade by three people, with the odd void, discount, refund and breakage. */
beforeAll(() => {
  shop = openShop();
  past = historyOf(shop, today);
  const { personId } = tillOf(shop);
  cashier = personId('cashier');
  tea = past.product('Tea', 50);
  supplier_id = past.add('suppliers', { name: 'Leaf Ltd' });
  category_id = past.add('expense_categories', { name: 'Candles' });
  // The fixed seed repeats the same history on each run; the patterns below rely on its rates.
  const random = randomFrom(7);
  shop.db.transaction(() => {
    times(70, (daysAgo) => {
      for (const user_id of [personId('owner'), personId('manager'), cashier]) {
        times(20, () => {
          const luck = random.whole(1, 100);
          // Of a hundred rolls, 1 and 2 void the sale, 3 to 10 discount it by 1.00, and 100
          // refunds it further down. The detectors thus have a usual rate above zero to compare
          // with.
          const odd: SqlRow = luck <= 2 ? voided(daysAgo) : luck <= 10 ? discounted(100) : {};
          const created_at = past.at(daysAgo, `${random.whole(10, 17)}:30`);
          const id = past.sale(daysAgo, { user_id, created_at, ...odd }, { product_id: tea });
          if (luck === 100) refund(id, user_id, daysAgo);
        });
        // Shifts begin yesterday, which leaves today free for planted ones. Every fourth is 0.20
        // short, so a small shortfall now and then must not raise a finding.
        shift(user_id, daysAgo + 1, daysAgo % 4 === 0 ? -20 : 10);
      }
    });
    // Thirty weeks reach back 210 days, the whole span that the expense detector reads, and also
    // cover the half year of earlier prices. Unit costs run 600, 610, 620 in turn, so their median
    // is 610.
    times(30, (week) => [
      order(week * 7 + 1, 600 + (week % 3) * 10),
      pay(week * 7 + 1, 5000),
      spend(week * 7, 2000),
      writeOff(week * 7, 3),
    ]);
  });
});
afterAll(() => shop.close());

/** What the detectors find with something planted, which is then taken back. */
function withPlanted<T>(
  plant: () => unknown,
  read: (found: Finding[]) => T,
  options?: Partial<DetectorOptions>,
): T {
  let answer: T;
  const undo = new Error('undo');
  // The thrown error makes the transaction roll back. An error from planting or a failed
  // expectation inside read() has another message, so it does not pass for the undo and the test
  // still fails.
  expect(() =>
    shop.db.transaction((): void => {
      plant();
      answer = read(detectAnomalies(shop.ctx(null), { today, full: true, ...options }));
      throw undo;
    }),
  ).toThrow(undo);
  return answer!;
}

const codes = (found: Finding[]) => found.map(({ code }) => code);

// Records later than the day under test stay in the database, so this also shows that detectors
// don't take later trade for an irregularity of that day.
test('steady honest days raise nothing, on any day of the last two weeks', () => {
  times(14, (daysAgo) =>
    expect(detectAnomalies(shop.ctx(null), { today: past.day(daysAgo), full: true })).toEqual([]),
  );
});

/**
 * Together with yesterday's 0.20 these two make three short shifts among the last five: 5.00 +
 * 5.00 + 0.20 = 10.20.
 */
const shortDrawer = () => times(2, () => shift(cashier, 0, -500));

// The table is built before beforeAll() has run, when shop, past and the ids are still unset. Each
// plant is therefore a function, called only inside its test. The amounts follow from the history:
// 7 days of 20 sales and 20 planted voids give 160 sales; 20 written off on top of the usual 3
// give 23, at 6.00 each 138.00.
test.each<[Finding['code'], () => unknown, RegExp]>([
  [
    'void_rate',
    () => times(20, () => past.sale(1, { user_id: cashier, ...voided(1) })),
    /^Chi Cashier: voids at 1\d.* of 160 sales voided/,
  ],
  [
    'discount_rate',
    () => times(20, () => past.sale(1, { user_id: cashier, ...discounted(600) }, { product_id: tea })),
    /^Chi Cashier: discounts at 8/,
  ],
  [
    'refund_rate',
    () => times(15, () => refund(past.sale(1, { user_id: cashier }), cashier, 1)),
    /^Chi Cashier: refunds at 1?\d/,
  ],
  ['drawer_shortfall', shortDrawer, /short on 3 of the last 5 shifts Short by \$10\.20 in all/],
  ['negative_stock', () => past.sale(1, {}, { product_id: oversold() }), /^Rice shows -4 in stock/],
  [
    'sale_below_cost',
    () => times(2, () => past.sale(1, {}, { product_id: tea, line_total: 650, tax_amount: 200 })),
    /^Tea was sold below cost 2 times 2 sold for \$3\.00 less/,
  ],
  [
    'outside_hours',
    () => past.sale(0, { created_at: past.at(0, '03:10') }),
    /^1 sale at unusual hours on 2025-03-20 \$10\.00 taken at 03:00/,
  ],
  [
    'margin_drop',
    () =>
      shop.db
        .prepare(
          'UPDATE sale_items SET cost_price = 700 WHERE sale_id IN (SELECT id FROM sales WHERE sale_date >= ?)',
        )
        .run(past.day(13)),
    /fell to 30% It was 40%/,
  ],
  [
    'stock_without_sale',
    () => writeOff(2, 20),
    /^23 Tea left stock .* Worth \$138\.00.* usual week is \$18\.00/,
  ],
  [
    'supplier_price_jump',
    () => order(0, 915),
    /^Leaf Ltd charged 50% more for Tea \$9\.15 each .* usual \$6\.10/,
  ],
  ['duplicate_supplier_payment', () => pay(4, 5000), /^Leaf Ltd may have been paid \$50\.00 twice/],
  [
    'expense_spike',
    () => spend(3, 30_000),
    /^Spending on Candles is up: \$400\.00 in 30 days A usual 30 days is \$80\.00/,
  ],
])('a planted %s raises its own finding and no other, with records to show for it', (code, plant, text) => {
  // Everything is checked inside read(), because the planted records, the stored insight and the
  // rows of its evidence report are gone once withPlanted() returns.
  withPlanted(plant, (found) => {
    expect(codes(found)).toEqual([code]);
    recordAnomalies(shop.ctx(null), found);
    const { title, detail, evidenceReport } = listInsights(shop.ctx(), { includeStaff: true })[0]!;
    expect(`${title} ${detail}`).toMatch(text);
    expect(runReport(shop.ctx(), evidenceReport.key, evidenceReport.filters).rows).not.toEqual([]);
  });
});

/**
 * The movement of yesterday gives the evidence report a row to show; the product's stock figure
 * alone would raise the finding but leave that report empty.
 */
function oversold(): number {
  const product_id = past.product('Rice', -4);
  past.add('stock_movements', {
    product_id,
    warehouse_id: shop.warehouseId,
    movement_type: 'sale',
    quantity: -4,
    created_at: past.at(1),
  });
  return product_id;
}

// Each case resembles a real irregularity but has an honest reason, or is silenced by the options
// in the last column, which replace withPlanted()'s defaults. For the weighed goods, 0.334 × 600
// is 200.4 against 200 taken: a fraction of a cent must not count as a loss.
test.each<[string, () => unknown, Partial<DetectorOptions>]>([
  [
    'everybody discounts in a sale week',
    () => shop.db.prepare('UPDATE sales SET discount_total = 200 WHERE sale_date >= ?').run(past.day(6)),
    {},
  ],
  [
    'goods are weighed out at cost',
    () => times(9, () => past.sale(1, {}, { product_id: tea, quantity: 0.334, line_total: 200 })),
    {},
  ],
  [
    'customers of the website order at night, use coupons, cancel and send goods back',
    () =>
      times(20, () => {
        const online = { user_id: cashier, source: 'woocommerce', created_at: past.at(1, '03:10') };
        past.sale(1, { ...online, ...voided(1) });
        refund(past.sale(1, { ...online, ...discounted(600) }, { product_id: tea }), cashier, 1);
      }),
    {},
  ],
  ['a dearer variant is ordered for the first time', () => order(0, 1500, 7), {}],
  [
    'a payment to a supplier was voided and entered again',
    () => {
      // The payment gets a known uuid so that the negative one can name it as voided. What remains
      // is the regular payment alone, without a twin.
      shop.db.prepare(`UPDATE supplier_payments SET uuid = 'wrong' WHERE id = ?`).run(pay(4, 5000));
      past.add('supplier_payments', { supplier_id, amount: -5000, voids_uuid: 'wrong' });
    },
    {},
  ],
  ['a category of expenses is new', () => past.add('expenses', { amount: 900_000, expense_date: today }), {}],
  ['the sensitivity is low', shortDrawer, { sensitivity: 'low' }],
  ['such findings were voted not useful', shortDrawer, { multipliers: { drawer_shortfall: 1.5 } }],
  ['the pass is a light one', () => pay(4, 5000), { full: false }],
])('nothing is raised when %s', (_, plant, options) => {
  expect(withPlanted(plant, codes, options)).toEqual([]);
});
