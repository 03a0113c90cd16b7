/*
 * Rings up goods through the cart functions of `sale.ts` and checks the sale, refusal or question
 * that comes back, with one table that goes on to `priceSale` for the totals. Sales are plain
 * values passed from call to call, so the tests share fixtures but no changing state. Steps run in
 * order: an item is added first, which gives its line a key such as `line-1` and selects it, and
 * later edits find the line by that key or by the selection.
 */
import { describe, expect, test } from 'vitest';
import type { ProductListRow } from '../../../../main/services/catalogue/records.ts';
import type { TradeBill } from '../../../../main/services/tradeWork/records.ts';
import type { Item } from './lines.ts';
import { NO_PRICE_RULES, priceSale } from './pricing.ts';
import * as sales from './sale.ts';

/**
 * Only product 9 asks for modifiers, so the other fixtures go straight into the cart.
 */
const RULES = { allowNegativeStock: false, serialsOn: true, hasModifiers: (id: number) => id === 9 };

const product = (fields: Partial<ProductListRow> = {}) =>
  ({
    id: 1,
    name: 'Tea',
    selling_price: 300,
    track_stock: 1,
    stock_on_hand: 3,
    ...fields,
  }) as ProductListRow;
const tea = product();
/**
 * Enough stock that the typed-quantity test can reach 19 without meeting the ceiling.
 */
const whole = product({ unit_allow_decimal: 0, stock_on_hand: 50 });
const phone = product({ track_serials: 1 });

/**
 * Only a refusal throws. An outcome that asks for serials or modifiers also has a `sale`, so it
 * passes through here without the item having been added.
 */
function taken(outcome: sales.Outcome): sales.Sale {
  if ('refused' in outcome) throw new Error(`Refused: ${outcome.refused.reason}`);
  return outcome.sale;
}
/**
 * Each item goes into the sale that the one before it left, so merging, stock and line numbers
 * build up as at the till.
 */
const add = (sale: sales.Sale, ...items: Item[]) =>
  items.reduce((now, item) => taken(sales.addProduct(now, item, RULES)), sale);
const saleOf = (...items: Item[]) => add(sales.EMPTY_SALE, ...items);
const quantities = (sale: sales.Sale) => sale.lines.map((line) => line.quantity);

describe('adding', () => {
  test.each([
    ['a percent discount', 'percent'],
    ['an amount discount', 'amount'],
    ['a give-away', 'comp'],
  ] as const)('the same product after %s stands apart', (_, mode) => {
    // Adding tea has selected its line, which is where a line discount goes. For a give-away the
    // 10 is ignored and 100 percent is set.
    const discounted = sales.applyDiscount(saleOf({ product: tea }), 'line', mode, 10, 'Goodwill');
    expect(quantities(add(discounted, { product: tea }))).toEqual([1, 1]);
  });

  test('weights add up without a rounding tail', () => {
    // In floating point 0.1 + 0.2 is 0.30000000000000004; the merged quantity is tidied before it
    // is stored.
    expect(quantities(saleOf({ product: tea, quantity: 0.1 }, { product: tea, quantity: 0.2 }))).toEqual([
      0.3,
    ]);
  });

  test('what is weighed counts as one item', () => {
    const tomatoes = product({ id: 2, unit_allow_decimal: 1, stock_on_hand: 18 });
    const sale = saleOf({ product: tea, quantity: 2 }, { product: tomatoes, quantity: 3 });
    // Two teas count as 2. The tomatoes count as 1 although 3 is a whole number, because their
    // unit allows decimals.
    expect(sales.itemCount(sale)).toBe(2 + 1);
    expect(sales.itemCount(saleOf({ product: tomatoes, quantity: 0.735 }))).toBe(1);
  });

  test('stock is a ceiling, except with negative stock and for a combo', () => {
    const full = saleOf({ product: tea, quantity: 3 });
    // The fourth tea would merge into the line of 3, and the merged quantity is what is held
    // against the ceiling.
    expect(sales.addProduct(full, { product: tea }, RULES)).toEqual({
      refused: { reason: 'stock', name: 'Tea', ceiling: 3 },
    });
    expect(sales.addProduct(full, { product: tea }, { ...RULES, allowNegativeStock: true })).toHaveProperty(
      'sale',
    );
    expect(quantities(saleOf({ product: product({ stock_on_hand: 0, product_type: 'bundle' }) }))).toEqual([
      1,
    ]);
  });

  test('what stands on several lines leaves the same shelf', () => {
    // The note keeps the next tea from merging, so the shelf of 3 is used up by lines of 2 and 1.
    const noted = sales.setLineNote(saleOf({ product: tea, quantity: 2 }), 'line-1', 'Gift');
    const full = add(noted, { product: tea });
    const refused = { refused: { reason: 'stock', name: 'Tea', ceiling: 3 } };
    expect(sales.addProduct(full, { product: tea }, RULES)).toEqual(refused);
    expect(sales.setLineQuantity(full, 'line-1', 3, RULES)).toEqual(refused);
  });

  test('a typed quantity multiplies the next item once, and waits when it does not fit the unit', () => {
    const typed = (typedQuantity: string) => ({ ...sales.EMPTY_SALE, typedQuantity });
    // 3 × 6 = 18, then the typed quantity is cleared and the second item adds 1, which makes 19.
    expect(quantities(add(typed('3'), { product: whole, quantity: 6 }, { product: whole }))).toEqual([19]);
    expect(sales.addProduct(typed('1.5'), { product: whole }, RULES)).toMatchObject({
      refused: { reason: 'whole_units' },
    });
    // The multiplication is done before the question is asked. The item carries the 2 and the sale
    // no longer does, so the answer can't multiply it again.
    expect(sales.addProduct(typed('2'), { product: product({ id: 9 }) }, RULES)).toMatchObject({
      ask: 'modifiers',
      item: { quantity: 2 },
      sale: { typedQuantity: '', lines: [] },
    });
    // Numbered goods take as many as were chosen, and leave nothing behind for the next item.
    const chosen = add(typed('2'), { product: phone, serials: ['A', 'B'] });
    expect(quantities(add(chosen, { product: { ...whole, id: 7 } }))).toEqual([2, 1]);
  });

  test('a variant without a price sells at its product’s, also when a line moves to it', () => {
    const large = { id: 1, name: 'Large', selling_price: 450 };
    const small = { id: 2, name: 'Small', selling_price: 0, stock_on_hand: 1 };
    // Small has a price of 0, so the line falls back from 450 to the product's own 300.
    const moved = taken(
      sales.setLineVariant(saleOf({ product: tea, variant: large }), 'line-1', small, RULES),
    );
    expect(moved.lines).toMatchObject([
      { name: 'Tea · Small', unit_price: 300, variant_id: 2, available: 1 },
    ]);
  });

  test('serial numbers are asked for, gathered on one line, and never taken twice', () => {
    expect(sales.addProduct(sales.EMPTY_SALE, { product: phone }, RULES)).toMatchObject({ ask: 'serials' });
    const sale = saleOf({ product: phone, serials: ['A', 'B'] }, { product: phone, serials: ['C'] });
    expect(sales.addProduct(sale, { product: phone, serials: ['B'] }, RULES)).toMatchObject({
      refused: { reason: 'serial_in_cart' },
    });
    // Lowering the quantity drops numbers from the end of the list, here C.
    const two = taken(sales.setLineQuantity(sale, 'line-1', 2, RULES));
    expect(two.lines).toMatchObject([{ quantity: 2, serials: ['A', 'B'] }]);
    // Three is within stock, so the refusal is about the missing number and not about the shelf.
    expect(sales.setLineQuantity(two, 'line-1', 3, RULES)).toMatchObject({
      refused: { reason: 'serial_needed' },
    });
  });
});

// A wanted 0 doesn't remove the line: it rises to the least that the unit allows, 0.001 or 1.
test.each([
  [tea, 0, 0.001],
  [whole, 0, 1],
  [tea, 2.5, 2.5],
  [whole, 2.5, 'whole_units'],
  [tea, 4, 'stock'],
])('setting a quantity (%#)', (sold, wanted, expected) => {
  const outcome = sales.setLineQuantity(saleOf({ product: sold }), 'line-1', wanted, RULES);
  expect('refused' in outcome ? outcome.refused.reason : quantities(outcome.sale)[0]).toBe(expected);
});

test('with the last line go the lay-by money, the quote, the discount, the coupon and the key', () => {
  const customer = { id: 5, name: 'Ada' };
  const sale: sales.Sale = {
    ...sales.applyDiscount(saleOf({ product: tea }), 'order', 'percent', 10, null),
    customer,
    couponCode: 'SAVE',
    idempotencyKey: 'first',
    quote: { id: 1, no: 'Q-1', total: 1000 },
    held: { id: 1, reference: 'H-1', layby: true, paid: 100, customer, kept: [] },
  };
  // Compared with the whole empty sale, so anything else that outlives the last line fails here.
  // `serial` goes up by one because a new sale has begun.
  expect(sales.removeLine(sale, 'line-1')).toEqual({ ...sales.EMPTY_SALE, serial: 1, customer });
});

// Tax is rounded line by line. On top of 270 it is 40.5, rounded to 41, so two lines give 540 + 82
// = 622, where 15 percent of 540 at once would give 621.
test.each([
  ['in the price', [1, 1], { subtotal: 600, taxIncluded: true }, 540],
  ['on top', [0, 0], { subtotal: 600, taxIncluded: false }, 622],
  // 270 with 35 of tax in it, and 270 with 41 on top: 76 of tax.
  ['in some prices', [1, 0], { subtotal: 565, taxIncluded: false }, 581],
] as const)(
  'the subtotal less the discount adds up to the total, with tax %s',
  (_, inclusive, subtotal, total) => {
    // Different ids keep the two products on lines of their own, each with its own tax setting.
    const sold = saleOf(
      ...inclusive.map((tax_inclusive, i) => ({
        product: product({ id: i + 1, tax_rate: 15, tax_inclusive }),
      })),
    );
    const priced = priceSale(sales.applyDiscount(sold, 'order', 'percent', 10, ''), NO_PRICE_RULES);
    expect(priced).toMatchObject({ subtotal, totals: { total, discount_total: 60 } });
  },
);

describe('trade work', () => {
  // Two lines, so that removing one can show that the other leaves with it.
  const bill = (part: 'deposit' | 'balance') =>
    ({
      source: { kind: 'repair_job', id: 1, part },
      lines: ['a', 'b'].map((key) => ({ key, product_id: 7, name: 'Labour', quantity: 1, unit_price: 500 })),
    }) as TradeBill;
  const owner = { id: 5, name: 'Ada' };

  test('a deposit stands alone, and no work is loaded twice', () => {
    const deposit = sales.loadWork(sales.EMPTY_SALE, bill('deposit'), null);
    expect(sales.addProduct(deposit, { product: tea }, RULES)).toEqual({
      refused: { reason: 'goods_with_deposit' },
    });
    // The balance of the same job is not taken for work already in the cart: deposit and balance
    // count as different sources.
    expect(sales.workRefusal(deposit, bill('balance').source)).toEqual({ reason: 'goods_with_deposit' });
    expect(sales.workRefusal(deposit, bill('deposit').source)).toEqual({ reason: 'work_in_cart' });
    expect(sales.workRefusal(saleOf({ product: tea }), bill('deposit').source)).toEqual({
      reason: 'deposit_with_goods',
    });
  });

  test('its lines cannot be changed, and leave together with their bill', () => {
    const sale = sales.loadWork(saleOf({ product: tea }), bill('balance'), owner);
    const { key } = sale.lines[1]!;
    // `toBe` asks for the very same object: an edit that finds no editable line returns the sale
    // untouched.
    expect(taken(sales.setLineQuantity(sale, key, 5, RULES))).toBe(sale);
    // Selecting makes a new sale, so only the lines can be compared by identity.
    expect(sales.applyDiscount(sales.selectLine(sale, key), 'line', 'comp', 100, 'Why').lines).toBe(
      sale.lines,
    );
    expect(sales.removeLine(sale, key)).toMatchObject({ lines: [{ name: 'Tea' }], work: [] });
  });

  test('its customer replaces the walk-in customer, but nobody who was chosen', () => {
    // The customer is set before the work is loaded. A walk-in customer is stored as null, which
    // leaves room for the owner.
    const loadedFor = (customer: sales.SaleCustomer) =>
      sales.loadWork(sales.setCustomer(sales.EMPTY_SALE, customer), bill('balance'), owner);
    expect(loadedFor({ id: 1, name: 'Walk-in', is_walk_in: 1 }).customer).toBe(owner);
    expect(loadedFor({ id: 6, name: 'Musa' }).customer?.name).toBe('Musa');
  });

  test('its order type ends with its sale, also if it was billed again', () => {
    const takeaway = { ...bill('balance'), order_type: 'Takeaway' };
    const load = (sale: sales.Sale) => sales.loadWork(sale, takeaway, null);
    // The second load finds "Eat in" already remembered and must not overwrite it with "Takeaway",
    // or clearing the sale would bring back the wrong type.
    const sale = load(load({ ...sales.EMPTY_SALE, orderType: 'Eat in' }));
    expect([sale.orderType, sales.clearSale(sale).orderType]).toEqual(['Takeaway', 'Eat in']);
  });
});
