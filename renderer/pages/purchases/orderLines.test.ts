/*
 * Pins down how the lines of a purchase order form are made, merged and priced. The cases build
 * lines with withProduct or withImported, change their unit or prices, and read them back, often
 * through lineInput. A line holds its quantity and tax as text, so '2' is expected on the line
 * itself but 2 after lineInput.
 */
import { expect, it } from 'vitest';

import {
  atPricesOf,
  chosenRule,
  costInDoubt,
  inOtherUnit,
  lineInput,
  roundedCost,
  withImported,
  withProduct,
} from './orderLines.ts';

const noRule = { price_basis: null, price_rule_kind: null, price_rule_value: null };
/**
 * Quantity 1 leaves inStock false on the new line, and without purchase_tax its tax starts at 0.
 * Later cases rely on both.
 */
const cola = {
  product: { id: 5, ...noRule },
  variant: null,
  name: 'Cola',
  price: 150,
  cost: 100,
  quantity: 1,
};

it('sends a price rule only where it was changed on the order', () => {
  const product = { id: 5, price_basis: 'markup', price_rule_kind: 'percent', price_rule_value: 25 };
  const [line] = withProduct([], { ...cola, product });
  expect(line!.price_rule).toMatchObject({ value: 25 });
  // Both rules of a fresh line come from the same columns, so nothing is sent. Null must stay
  // apart from that: it is a choice to keep the price.
  expect(chosenRule(line!)).toBeUndefined();
  expect(chosenRule({ ...line!, price_rule: null })).toBeNull();
  const raised = { ...line!.price_rule!, value: 50 };
  expect(chosenRule({ ...line!, price_rule: raised })).toEqual(raised);
});

it('orders as many pieces as a scanned pack holds', () => {
  const crate = { ...cola, quantity: 24 };
  const [line] = withProduct([], crate);
  expect(line).toMatchObject({ quantity: '24', inStock: true });
  // The line holds 1 crate of 24, and the scanned 24 pieces add 24 / 24 = 1 more.
  const inCrates = { ...withProduct([], cola)[0]!, ...inOtherUnit(line!, 9, 24) };
  expect(withProduct([inCrates], crate)).toMatchObject([{ quantity: '2', unit_id: 9 }]);
});

it('follows the supplier with what nobody has typed', () => {
  const [line] = withProduct([], cola);
  const crate = { ...line!, ...inOtherUnit(line!, 9, 24) };
  const typed = { ...crate, unit_cost: 2300, isCostProposed: false, isTaxProposed: false };
  // The last cost is for one stock unit, so a crate is proposed at 2000 / 24 * 24 = 2000. With a
  // null cost it stays at 100 * 24 = 2400.
  const last = { product_id: 5, variant_id: null, order_id: 1, unit_cost: 2000 / 24, tax_rate: 5 };
  expect(atPricesOf([last], [crate])).toMatchObject([{ unit_cost: 2000, tax_rate: '5' }]);
  expect(atPricesOf([last], [typed])).toEqual([typed]);
  expect(atPricesOf([{ ...last, unit_cost: null }], [crate])).toMatchObject([{ unit_cost: 2400 }]);
});

// The sack at 120 is held against 100 * 25 = 2500, more than five times as much, so it is doubted.
// Butter costs 640 / 1000 = 0.64 a gram and is kept at 1, which is off by more than a quarter.
it.each([
  ['the price of a sack for a kilogram', 100, 1, 3000, 100, null],
  ['the price of a kilogram for a sack', 100, 25, 120, 2500, null],
  ['a dearer harvest', 100, 25, 4000, null, null],
  ['the first delivery', 0, 25, 3000, null, null],
  ['a free sack', 100, 25, 0, null, null],
  ['butter that is counted in grams', 0, 1000, 640, null, 1],
  ['flour that is counted in grams', 0, 1000, 140, null, 0],
  ['screws at 3.4 cents', 3, 100, 340, null, null],
] as const)('doubts the cost of an order line: %s', (_, cost, factor, unit_cost, soFar, kept) => {
  const line = { ...withProduct([], { ...cola, cost })[0]!, factor, unit_cost };
  expect([costInDoubt(line), roundedCost(line)]).toEqual([soFar, kept]);
});

const row = {
  row: 1,
  product_id: 5,
  variant_id: null,
  sku: '',
  name: 'Cola',
  batch_no: null,
  expiry_date: null,
  price_rule: null,
  unit_id: null,
  unit: null,
  factor: 1,
  has_cost: true,
  has_tax: true,
  problem: null,
};

it('keeps one line for a product, and counts imported pieces in the unit of that line', () => {
  const [picked] = withProduct(withProduct([], cola), cola);
  const inCrates = { ...picked!, ...inOtherUnit(picked!, 9, 24) };
  expect(lineInput(inCrates)).toMatchObject({ quantity: 2, unit_cost: 2400, unit_id: 9 });

  // The picked line is not inStock, so the import adds 48 / 24 = 2 crates and leaves its cost and
  // tax alone.
  const lines = withImported([inCrates], { ...row, quantity: 48, unit_cost: 1, tax_rate: 20 });
  expect(lines.map(lineInput)).toMatchObject([{ quantity: 4, unit_cost: 2400, tax_rate: 0 }]);
  expect(inOtherUnit(inCrates, 1, 1).unit_cost).toBe(100);

  const crates = { ...row, quantity: 2, unit_cost: 2500, unit_id: 9, unit: 'Crate', factor: 24, tax_rate: 0 };
  const pieces = { ...row, quantity: 24, unit_cost: 100, tax_rate: 0 };
  expect([crates].reduce(withImported, []).map(lineInput)).toMatchObject([
    { quantity: 2, unit_cost: 2500, unit_id: 9 },
  ]);
  // The first row sets the unit, so 2 crates add 48 pieces. The cost is (2400 + 5000) / 72 =
  // 102.78, rounded to 103.
  expect([pieces, crates].reduce(withImported, []).map(lineInput)).toMatchObject([
    { quantity: 72, unit_cost: 103, unit_id: null },
  ]);
});

it('takes the last price and tax where an imported sheet has none', () => {
  const last = { product_id: 5, variant_id: null, order_id: 1, unit_cost: 90, tax_rate: 20 };
  const order = (told: { has_cost: boolean; has_tax: boolean }) =>
    atPricesOf([last], withImported([], { ...row, quantity: 10, unit_cost: 100, tax_rate: 0, ...told }));
  expect(order({ has_cost: false, has_tax: false })).toMatchObject([{ unit_cost: 90, tax_rate: '20' }]);
  expect(order({ has_cost: true, has_tax: false })).toMatchObject([{ unit_cost: 100, tax_rate: '20' }]);
  expect(order({ has_cost: true, has_tax: true })).toMatchObject([{ unit_cost: 100, tax_rate: '0' }]);
});

// Tax is weighted by cost, so a free row's 0 does not pull 7.5 down. Where both rows are free
// there is nothing to weigh by, and the first row's tax stays.
it.each([
  ['free goods after', [10, 120, 7.5], [2, 0, 0], { quantity: 12, unit_cost: 100, tax_rate: 7.5 }],
  ['free goods before', [2, 0, 0], [10, 120, 7.5], { quantity: 12, unit_cost: 100, tax_rate: 7.5 }],
  ['a dearer batch', [10, 100, 5], [10, 300, 5], { quantity: 20, unit_cost: 200, tax_rate: 5 }],
  ['free goods alone', [1, 0, 5], [1, 0, 5], { quantity: 2, unit_cost: 0, tax_rate: 5 }],
] as const)('costs what two rows of a sheet say together: %s', (_, ...rows) => {
  const sheet = rows.slice(0, 2) as (readonly [number, number, number])[];
  const lines = sheet
    .map(([quantity, unit_cost, tax_rate]) => ({ ...row, quantity, unit_cost, tax_rate }))
    .reduce(withImported, []);
  expect(lines.map(lineInput)).toMatchObject([rows[2]]);
});
