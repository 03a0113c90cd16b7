import { expect, it } from 'vitest';

import { applyChange, roundToStep } from './importPrices.ts';
import { normaliseRow, parseAmount, priceRuleAfter, quantityIn } from './sheet.ts';

it('knows the headings that shops give their columns; the first filled cell of a column counts', () => {
  const row = normaliseRow({ '\uFEFFItem Code': ' A1 ', price: '', 'Selling-Price': 12, 'Price (USD)': '9' });
  expect([...row]).toEqual([
    ['sku', 'A1'],
    ['selling_price', '12'],
    ['price_usd', '9'],
  ]);
});

it.each([
  ['1,234.50', 123_450],
  ['1.234,50', 123_450],
  ['1,5', 150],
  ['12,50 €', 1250],
  ['1,250', 125_000],
  ['$ 99', 9900],
  ['Rs. 500', 50_000],
  ['-3', -300],
  ['', null],
  ['1-2', Number.NaN],
  ['n/a', Number.NaN],
  ['99999999999999999', Number.NaN],
])('reads the amount %j as %j', (text, amount) => {
  expect(parseAmount(text, 2)).toBe(amount);
});

it('reads a comma as thousands in quantities and as a point in percentages', () => {
  expect(parseAmount('12.60', 0)).toBe(13);
  expect(quantityIn(new Map([['opening_stock', '1,5']]), 'opening_stock')).toBe(15);
  expect(priceRuleAfter(new Map([['markup', '1,5 %']]), null, 2)?.value).toBe(1.5);
});

it.each([
  ['+10%', 1650],
  ['10', 1650],
  ['- 5 %', 1425],
  ['+2.50', 1750],
  ['-0,50', 1450],
  ['abc', Number.NaN],
])('changes 15.00 by %j to %j', (change, price) => {
  expect(applyChange(1500, change, 2)).toBe(price);
});

it('rounds a new price to the step', () => {
  expect([1652, 1653].map((price) => roundToStep(price, 5))).toEqual([1650, 1655]);
  expect([roundToStep(1650, 100), roundToStep(1652, 0)]).toEqual([1700, 1652]);
});
