/*
 * Checks the cart's pricing against worked examples, random carts and a second calculation in
 * whole-number fractions. Small builders fill in the lines and payments, so a case states only
 * what matters to it; most go through `computeCartTotals` or `priceCart`, the last group through
 * the merge rules. The random carts are built once and shared by the three tests of their group,
 * which must leave them unchanged. `exactTotals` repeats the pricing steps for lines and order
 * discounts, so a change to rounding or to the sharing of discounts has to be made in both places.
 */
import { describe, expect, it } from 'vitest';
import { randomFrom } from '../testing/random.ts';
import {
  canMergeInto,
  computeCartTotals,
  linesGross,
  modifierSignature,
  type PricedLine,
  priceCart,
  type SaleTerms,
} from './cart.ts';

/**
 * Every line gets the key 'a' unless a case sets another. That does no harm: pricing goes by a
 * line's position and only copies the key into the result.
 */
const line = (fields: Partial<PricedLine>): PricedLine => ({
  key: 'a',
  unit_price: 1000,
  quantity: 1,
  tax_rate: 0,
  ...fields,
});

describe('cart totals', () => {
  // The tax is worked out on the discounted price, but the subtotal takes it out of the full one.
  // In the second case 1150 − 115 = 1035 contains 135 of tax, while the subtotal stays at 1150 −
  // 150 = 1000.
  it.each([
    {
      name: 'price that contains the tax',
      lines: [line({ unit_price: 1150, tax_rate: 15, tax_inclusive: true })],
      want: { subtotal: 1000, discount_total: 0, tax_total: 150, total: 1150 },
    },
    {
      name: 'discounted price that contains the tax',
      lines: [line({ unit_price: 1150, tax_rate: 15, tax_inclusive: true, discount_amount: 115 })],
      want: { subtotal: 1000, discount_total: 115, tax_total: 135, total: 1035 },
    },
    {
      name: 'tax on top',
      lines: [line({ tax_rate: 7.5 })],
      want: { subtotal: 1000, discount_total: 0, tax_total: 75, total: 1075 },
    },
    {
      name: 'half a unit of the smallest price',
      lines: [line({ unit_price: 1, quantity: 0.5 })],
      want: { subtotal: 1, discount_total: 0, tax_total: 0, total: 1 },
    },
    {
      name: 'comp, which still adds its price to the subtotal',
      lines: [line({ discount_percent: 100, tax_rate: 15 })],
      want: { subtotal: 1000, discount_total: 1000, tax_total: 0, total: 0 },
    },
    {
      name: 'order discount above the cart',
      lines: [line({ tax_rate: 15 })],
      order: { orderDiscountAmount: 1500 },
      want: { subtotal: 1000, discount_total: 1000, tax_total: 0, total: 0 },
    },
    {
      name: 'modifiers on each unit',
      lines: [line({ quantity: 2, modifiers: [{ name: 'Cheese', price: 50 }] })],
      want: { subtotal: 2100, discount_total: 0, tax_total: 0, total: 2100 },
    },
  ])('adds up a $name', ({ lines, order, want }) => {
    // Cases without `order` pass undefined, which falls back to no order discount. `toMatchObject`
    // leaves out the `lines` of the result, which these cases don't state.
    expect(computeCartTotals(lines, order)).toMatchObject(want);
  });

  it('gives the last line what rounding left of the order discount', () => {
    // Each 3 gets 5 × 3 / 6 = 2.5, rounded to 3. That is 6 of the 5 to give, so the last line
    // takes −1 and ends up costing 1.
    const lines = [3, 3, 0].map((unit_price) => line({ unit_price }));
    const totals = computeCartTotals(lines, { orderDiscountAmount: 5 });
    expect(totals.lines.map((entry) => entry.discount_amount)).toEqual([3, 3, -1]);
    expect(totals.discount_total).toBe(5);
  });

  it('charges no line less than nothing when that rest is more than the last line costs', () => {
    // Each share is 4 × 2 / 20 = 0.4, rounded to 0, so the last line is left with all 4. It can
    // take only 2 and passes the other 2 to the line before it.
    const lines = Array.from({ length: 10 }, () => line({ unit_price: 2 }));
    const totals = computeCartTotals(lines, { orderDiscountAmount: 4 });
    expect(totals.lines.map((entry) => entry.line_total)).toEqual([2, 2, 2, 2, 2, 2, 2, 2, 0, 0]);
  });
});

describe('money taken earlier', () => {
  // Each call makes a new object. Lines and terms still find each other, because `priceCart`
  // compares their `tradeSourceKey` and not the objects.
  const source = (id: number) => ({ kind: 'repair_job', id, part: 'balance' }) as const;
  // Untaxed unless a case says otherwise, so its line total is simply what is charged after
  // discounts.
  const job = (unit_price: number, fields: Partial<PricedLine> = {}, id = 1) =>
    line({ unit_price, source: source(id), ...fields });
  const paid = (deposit_credit: number, prior_discount = 0, id = 1) => ({
    source: source(id),
    prior_discount,
    deposit_credit,
  });
  // Goods without a source, at 10,000 + 15% = 11,500. That total shows whether a discount on the
  // work has leaked onto the goods.
  const lamp = line({ unit_price: 10_000, tax_rate: 15 });

  // The expected figures are line totals, tax included. For work of 60,000 with 59,000 paid,
  // beside goods of 5000, 10% would be 6000 and 500; the work can give only 1000, so the lines end
  // at 59,000 and 4500. For the taxed lay-by, the line's own discount of 500 shrinks to 182: 818 +
  // 82 tax = 900, which with the other line's 1100 is just the 2000 paid.
  it.each<[string, PricedLine[], SaleTerms, lineTotals: number[]]>([
    ['a deposit changes no price', [job(10_000), lamp], { work: [paid(5000)] }, [10_000, 11_500]],
    [
      'an agreed discount comes off its own work',
      [job(4000), job(1000), job(5000, {}, 2), lamp],
      { work: [paid(0, 500), paid(1000, 0, 2)] },
      [3600, 900, 5000, 11_500],
    ],
    [
      'a discount on the sale takes nothing off work that is paid',
      [job(10_000), line({ unit_price: 10_000 })],
      { work: [paid(10_000)], orderDiscountPercent: 10 },
      [10_000, 9000],
    ],
    [
      'a percentage is one of the price, not of what a deposit left to pay',
      [job(10_000), line({ unit_price: 1000 })],
      { work: [paid(6000)], orderDiscountPercent: 10 },
      [9000, 900],
    ],
    [
      'but takes off no more than is still to pay',
      [job(6000), job(4000)],
      { work: [paid(9500)], orderDiscountPercent: 10 },
      [5700, 3800],
    ],
    [
      'and what it can’t take off work that is nearly paid doesn’t come off the goods',
      [job(60_000), line({ unit_price: 5000 })],
      { work: [paid(59_000)], orderDiscountPercent: 10 },
      [59_000, 4500],
    ],
    [
      'a promotion takes no more off the work than is still to pay, and nothing off the goods',
      [job(6000, { discount_amount: 3000 }), job(4000), lamp],
      { work: [paid(9000)], orderDiscountAmount: 0 },
      [5000, 4000, 11_500],
    ],
    ['points stop where the work is paid', [job(1000)], { work: [paid(900)], pointsValue: 500 }, [900]],
    [
      'a lay-by stays worth what was paid on it',
      [line({ discount_percent: 50, tax_rate: 10 }), line({ tax_rate: 10 })],
      { laybyPaid: 2000, orderDiscountAmount: 900 },
      [900, 1100],
    ],
    [
      'where a lay-by’s service is charged as its booking, discounts still come off both',
      [line({ unit_price: 2000, discount_percent: 10 }), job(8000)],
      { work: [paid(1000)], laybyPaid: 3000, orderDiscountPercent: 10 },
      [1620, 7200],
    ],
    [
      'also beside goods that cost more than was paid',
      [line({ unit_price: 1200 }), job(5000), line({ unit_price: 2100, discount_amount: 700 })],
      { work: [paid(0)], laybyPaid: 3000, orderDiscountPercent: 10 },
      [1080, 4500, 1260],
    ],
    [
      'but no more than is still to pay',
      [job(8000)],
      { work: [paid(1000)], laybyPaid: 6500, orderDiscountPercent: 10 },
      [7500],
    ],
  ])('%s', (_, lines, terms, lineTotals) => {
    expect(priceCart(lines, terms).totals.lines.map((entry) => entry.line_total)).toEqual(lineTotals);
  });

  it('leaves no piece of work and no sale below what was paid, where its own price is not', () => {
    const random = randomFrom(44);
    for (let n = 0; n < 1000; n++) {
      // Prices up to 20 make a single unit of rounding count, and own discounts of 33.33% or 100%
      // can push a price below what was paid on it.
      const lines = Array.from({ length: random.whole(1, 8) }, () =>
        line({
          unit_price: random.whole(0, random.pick([20, 9000])),
          source: random.pick([null, source(1), source(2)]),
          discount_percent: random.pick([0, 0, 33.33, 100]),
          tax_rate: random.pick([0, 7.5, 20]),
          tax_inclusive: random.draw() < 0.5,
        }),
      );
      // Terms without `work` price the lines at their full price, with their own discounts
      // removed. An `id` of undefined picks the goods, whose source is null.
      const totalOf = (terms: SaleTerms, id?: number) =>
        priceCart(
          lines.map((entry) => (terms.work ? entry : { ...entry, discount_percent: 0 })),
          terms,
        ).totals.lines.reduce(
          (sum, entry, i) => sum + (lines[i]!.source?.id === id ? entry.line_total : 0),
          0,
        );
      // Payments are drawn up to the full price with tax, so they can exceed the discounted price,
      // which is when the limits must act. A group without lines has a price of 0 and so gets a
      // payment of 0.
      const prices = [1, 2, undefined].map((id) => totalOf({}, id));
      const [first = 0, second = 0, laybyPaid = 0] = prices.map((price) => random.whole(0, price));
      const terms = {
        work: [paid(first), paid(second, 0, 2)],
        laybyPaid,
        orderDiscountAmount: random.pick([0, random.whole(0, 20_000)]),
        pointsValue: random.pick([0, random.whole(0, 20_000)]),
      };
      expect(totalOf(terms, 1)).toBeGreaterThanOrEqual(first);
      expect(totalOf(terms, 2)).toBeGreaterThanOrEqual(second);
      // The whole sale needs its own check: the lay-by's money counts towards everything in the
      // cart, so no single group of lines has to cover it.
      expect(priceCart(lines, terms).totals.total).toBeGreaterThanOrEqual(first + second + laybyPaid);
    }
  });
});

describe('any cart', () => {
  const random = randomFrom(20_260_101);
  // Quantities have at most three decimals and rates at most two, so `exactTotals` can hold them
  // in thousandths without loss. A finer value here would make the two calculations differ through
  // no fault of the pricing. Fixed discounts can exceed the line, which tests their upper bound.
  const anyLine = (i: number): PricedLine => ({
    key: String(i),
    // Round prices of weighed goods are what lands on exact halves.
    unit_price:
      random.draw() < 0.5 ? random.whole(1, 90) * 100 : random.whole(0, random.pick([20, 2_000_000])),
    quantity: random.pick([1, 1, 2, random.whole(1, 40), random.whole(1, 9_999) / 1000]),
    modifiers: random.draw() < 0.2 ? [{ name: 'Extra', price: random.whole(0, 500) }] : [],
    discount_amount: random.draw() < 0.2 ? random.whole(0, 3_000) : 0,
    discount_percent: random.draw() < 0.2 ? random.pick([5, 12.5, 33.33, 100]) : 0,
    tax_rate: random.pick([0, 5, 7.5, 8.25, 15, 19, 20, random.whole(0, 3_000) / 100]),
    tax_inclusive: random.draw() < 0.5,
  });
  const carts = Array.from({ length: 5_000 }, () => ({
    lines: Array.from({ length: random.whole(1, 12) }, (_, i) => anyLine(i)),
    order: {
      orderDiscountAmount: random.draw() < 0.4 ? random.whole(0, 20_000) : 0,
      orderDiscountPercent: random.draw() < 0.3 ? random.pick([2.5, 10, 17.5, 100]) : 0,
    },
  }));

  it('has the totals of a slow exact calculation, whole to the last minor unit', () => {
    for (const { lines, order } of carts) {
      expect(computeCartTotals(lines, order)).toEqual(exactTotals(lines, order));
    }
  });

  it('has parts that add up to the whole', () => {
    for (const { lines, order } of carts) {
      const totals = computeCartTotals(lines, order);
      const sum = (field: 'line_subtotal' | 'discount_amount' | 'tax_amount' | 'line_total') =>
        totals.lines.reduce((total, entry) => total + entry[field], 0);
      // Only tax that is added to the price belongs in the check below; tax inside a price is
      // already part of the gross.
      const taxOnTop = totals.lines.reduce(
        (total, entry, i) => total + (lines[i]?.tax_inclusive ? 0 : entry.tax_amount),
        0,
      );
      expect(sum('discount_amount')).toBe(totals.discount_total);
      expect(sum('tax_amount')).toBe(totals.tax_total);
      expect(sum('line_total')).toBe(totals.total);
      // Starts from the gross and not from `subtotal`, which lacks the tax contained in the full
      // price. With 1150 less 115, the gross gives 1035, the amount to pay; 1000 − 115 + 135 would
      // give 1020.
      expect(linesGross(lines) - totals.discount_total + taxOnTop).toBe(totals.total);
    }
  });

  it('costs the same in any order of its lines; with an order discount only the tax may move', () => {
    // The lines are blanked because shuffling moves them, and only the sums are compared.
    const sums = (lines: readonly PricedLine[], order = {}) => ({
      ...computeCartTotals(lines, order),
      lines: [],
    });
    for (const { lines, order } of carts) {
      const mixed = random.shuffle(lines);
      expect(sums(mixed)).toEqual(sums(lines));

      // The last line takes the rounding rest of an order discount, so another order moves a unit
      // between lines with different tax rates. With every rate at 0, the sums must agree exactly.
      const untaxed = (of: readonly PricedLine[]) => of.map((entry) => ({ ...entry, tax_rate: 0 }));
      expect(sums(untaxed(mixed), order)).toEqual(sums(untaxed(lines), order));
    }
  });
});

describe('adding an item to a line', () => {
  const cheese = { name: 'Cheese', price: 50, option_id: 4 };
  const spicy = { name: ' Spicy', price: 0 };

  it('knows the same choices in another order', () => {
    // An option with an id is known by that id alone, one without by its trimmed lower-case name
    // and price. Both lists become `#4|spicy@0` once sorted.
    expect(modifierSignature([cheese, spicy])).toBe(modifierSignature([{ name: 'spicy', price: 0 }, cheese]));
  });

  it.each([
    ['the same product', {}, {}, true],
    ['an empty variant on both sides', { variant_id: null }, { variant_id: undefined }, true],
    ['another variant', { variant_id: 2 }, {}, false],
    ['a note on the line', { note: 'no salt' }, {}, false],
    ['a blank note on the item', {}, { note: '  ' }, true],
    ['a discounted line', { discount_amount: 5 }, {}, false],
    ['another price', {}, { unit_price: 580 }, false],
    ['a line that was given away', { is_comp: true, discount_percent: 100 }, {}, false],
    ['a line that counts for a colleague', { staff_user_id: 2 }, {}, false],
    ['other choices', { modifiers: [cheese] }, {}, false],
    [
      'a line that bills trade work',
      { source: { kind: 'repair_job', id: 1, part: 'full' } as const },
      {},
      false,
    ],
  ])('with %s', (_, onLine, onItem, merges) => {
    // Neither side has a tax rate, so the comparison of `tax_inclusive` plays no part in these
    // cases.
    const tea = { product_id: 1, unit_price: 310 };
    expect(canMergeInto({ ...tea, ...onLine }, { ...tea, ...onItem })).toBe(merges);
  });
});

/** The totals once more, in whole-number fractions that never round by accident. */
function exactTotals(
  lines: readonly PricedLine[],
  order: { orderDiscountAmount: number; orderDiscountPercent: number },
) {
  const SCALE = 1000n;
  // Rounding removes the binary error of the multiplication: 8.25 becomes exactly 8250.
  const scaled = (value: number) => BigInt(Math.round(value * 1000));
  // BigInt division cuts off towards zero, so half the divisor is added first: 5 / 2 becomes (10 +
  // 2) / 4 = 3. The sign is put back afterwards, and `bottom` must be positive.
  const round = (top: bigint, bottom: bigint) => {
    const size = ((top < 0n ? -top : top) * 2n + bottom) / (bottom * 2n);
    return top < 0n ? -size : size;
  };
  const percent = (amount: bigint, rate: number) => round(amount * scaled(rate), 100n * SCALE);
  // The tax's part of a price that includes it, rate / (100 + rate): 1150 at 15% gives 1150 × 15 /
  // 115 = 150.
  const contained = (amount: bigint, rate: number) =>
    round(amount * scaled(rate), 100n * SCALE + scaled(rate));
  const within = (whole: bigint, discount: bigint) =>
    discount < 0n ? 0n : discount > whole ? whole : discount;
  const add = (values: bigint[]) => values.reduce((total, value) => total + value, 0n);

  const gross = lines.map((entry) => {
    const unit = entry.unit_price + (entry.modifiers ?? []).reduce((total, { price }) => total + price, 0);
    // `BigInt` throws on a fraction, so prices and modifiers must be whole minor units; only the
    // quantity may have decimals.
    return round(BigInt(unit) * scaled(entry.quantity), SCALE);
  });
  const own = lines.map((entry, i) =>
    within(gross[i]!, BigInt(entry.discount_amount ?? 0) + percent(gross[i]!, entry.discount_percent ?? 0)),
  );
  const left = gross.map((amount, i) => amount - own[i]!);
  const whole = add(left);
  const discount = within(
    whole,
    BigInt(order.orderDiscountAmount) + percent(whole, order.orderDiscountPercent),
  );
  // A cart that costs nothing after its own discounts gets no shares, since dividing a BigInt by 0
  // throws.
  const shares = left.slice(0, -1).map((amount) => (whole === 0n ? 0n : round(discount * amount, whole)));
  shares.push(whole === 0n ? 0n : discount - add(shares));
  // Moves what the last line can't take to the line before, and on from there. It needs no check
  // for the first line: the discount is never more than `whole`, so once the later lines are full
  // the first has room for the rest.
  for (let i = shares.length - 1; shares[i]! > left[i]!; i--) {
    shares.splice(i - 1, 2, shares[i - 1]! + shares[i]! - left[i]!, left[i]!);
  }

  const entries = lines.map((entry, i) => {
    const off = own[i]! + shares[i]!;
    const charged = gross[i]! - off;
    const rate = entry.tax_rate ?? 0;
    const tax = entry.tax_inclusive ? contained(charged, rate) : percent(charged, rate);
    return {
      subtotal: gross[i]! - (entry.tax_inclusive ? contained(gross[i]!, rate) : 0n),
      off,
      tax,
      total: entry.tax_inclusive ? charged : charged + tax,
    };
  });
  // Back to plain numbers in the shape of `CartTotals`, lines included, so that `toEqual` compares
  // each line as well as the sums.
  return {
    subtotal: Number(add(entries.map((entry) => entry.subtotal))),
    discount_total: Number(add(entries.map((entry) => entry.off))),
    tax_total: Number(add(entries.map((entry) => entry.tax))),
    total: Number(add(entries.map((entry) => entry.total))),
    lines: entries.map((entry, i) => ({
      key: lines[i]!.key,
      line_subtotal: Number(gross[i]!),
      discount_amount: Number(entry.off),
      tax_amount: Number(entry.tax),
      line_total: Number(entry.total),
    })),
  };
}
