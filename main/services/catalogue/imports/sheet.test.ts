/*
 * Checks how spreadsheet cells become catalogue values, from headings to money, quantities,
 * percentages and price changes. Sample rows go through layoutOf for a map of headings to columns,
 * which normaliseRow applies; the other cases call a reader directly. Amounts are whole minor
 * units, so 12.50 is 1250 with two decimals.
 */
import { expect, it } from 'vitest';

import { PRODUCT_COLUMNS } from '../../../../shared/catalogue/importColumns.ts';
import { applyChange, roundToStep } from './importPrices.ts';
import { layoutOf } from './layout.ts';
import { normaliseRow, parseAmount, priceRuleAfter, readQuantity } from './sheet.ts';

const POINT = { decimals: 2, decimalComma: false };
const COMMA = { decimals: 2, decimalComma: true };

// The empty price cell is held first, but an empty string counts as unfilled, so the 12 replaces
// it without a clash.
it('knows the headings that shops give their columns; the first filled cell of a column counts', () => {
  const raw = { '\uFEFFItem Code': ' A1 ', price: '', 'Selling-Price': 12, 'Price (USD)': '9' };
  const { columns, ignored } = layoutOf([raw], PRODUCT_COLUMNS, POINT);
  expect([...normaliseRow(raw, columns)]).toEqual([
    ['sku', 'A1'],
    ['selling_price', '12'],
  ]);
  expect(ignored).toEqual(['price_usd']);
});

it('reads the headings of other programs where a list has no better ones', () => {
  const columnsOf = (...headings: string[]) => {
    const raw = Object.fromEntries(headings.map((heading) => [heading, 'A1']));
    return Object.fromEntries(layoutOf([raw], PRODUCT_COLUMNS, POINT).columns);
  };
  expect(columnsOf('Stock code', 'Produit', 'RRP')).toEqual({
    'Stock code': 'sku',
    Produit: 'name',
    RRP: 'selling_price',
  });
  // Stock code and RRP get no column here, because Code and Selling price already fill sku and
  // selling_price.
  expect(columnsOf('Code', 'Stock code', 'Selling price', 'RRP')).toEqual({
    Code: 'sku',
    'Selling price': 'selling_price',
  });
  expect(columnsOf('PAHT', 'Prix public', 'Prix de gros')).toEqual({
    PAHT: 'cost_price',
    'Prix public': 'selling_price',
    'Prix de gros': 'wholesale_price',
  });
});

// Brackets become a minus before the currency sign goes: "($ 1,250.00)" turns into "-$ 1,250.00",
// then "-1,250.00", then -125000. A mark between two figures, as in "1-2", gives NaN rather than a
// joined number.
it.each([
  ['1,234.50', 123_450],
  ['1.234,50', 123_450],
  ['1,5', 150],
  ['12,50 €', 1250],
  ['1,250', 125_000],
  ['$ 99', 9900],
  ['Rs. 1,00,500/-', 10_050_000],
  ['5.-- CHF', 500],
  ['-3', -300],
  ['($ 1,250.00)', -125_000],
  ['', null],
  ["1'250.50 CHF", 125_050],
  ['1-2', Number.NaN],
  ['2 for 5', Number.NaN],
  ['1.25E+05', Number.NaN],
  ['n/a', Number.NaN],
  ['25%', Number.NaN],
  ['12/set', 1200],
  ['S/. 12.50', 1250],
  ['99p', Number.NaN],
  ['50 ¢', Number.NaN],
  ['25k', Number.NaN],
  ['1O', Number.NaN],
  ['2 lakh', Number.NaN],
  ['500 kr', 50_000],
  ['1,500/=', 150_000],
  ['99999999999999999', Number.NaN],
])('reads the amount %j as %j', (text, amount) => {
  // toBe compares with Object.is, so an expected NaN matches.
  expect(parseAmount(text, POINT)).toBe(amount);
});

// "12.500" gives 12500 by two routes: twelve thousand five hundred without decimals, or 12.5 times
// 1000 with three.
it.each([
  ['1.250', COMMA, 125_000],
  ['1,250', COMMA, 125],
  ['12.60', { decimals: 0, decimalComma: false }, 13],
  ['12.500', { decimals: 0, decimalComma: false }, 12_500],
  ['1.250.000', { decimals: 0, decimalComma: true }, 1_250_000],
  ['1250.00', { decimals: 0, decimalComma: true }, 1250],
  ['12.500', { decimals: 3, decimalComma: false }, 12_500],
])('reads the amount %j as the business with %j writes it: %i', (text, notation, amount) => {
  expect(parseAmount(text, notation)).toBe(amount);
});

// "3千克" stays 3, since 千 counts as thousands only when no letter follows it.
it.each([
  ['1,5', 1.5, 1.5],
  ['0,125', 0.125, 0.125],
  ['1 234,500', 1234.5, 1234.5],
  ['1,250', 1250, 1.25],
  ['1.234', 1.234, 1.234],
  ['12 kg', 12, 12],
  ['2,5 pcs.', 2.5, 2.5],
  ['12 x 6', null, null],
  ['10 set', 10, 10],
  ['05. Mai', null, null],
  ['2k', null, null],
  ['3千克', 3, 3],
])('reads the quantity %j as %j, and with decimal commas as %j', (text, withPoint, withComma) => {
  expect([readQuantity(text, POINT), readQuantity(text, COMMA)]).toEqual([withPoint, withComma]);
});

it('reads a comma as a point in percentages, and asks whether 0.25 are 25%', () => {
  const markup = (text: string) =>
    priceRuleAfter(new Map([['markup', text]]), { cost_price: 0 }, POINT, 1)?.value;
  expect([markup('1,5 %'), markup('0.25%'), markup('١٤٪')]).toEqual([1.5, 0.25, 14]);
  // Below 1 and without a percent sign, the text is ambiguous, so priceRuleAfter throws instead of
  // choosing.
  expect(() => markup('0.25')).toThrow('Write 25% or 0.25%');
});

// An unsigned 10 is a percentage, while a signed number without % is money: 1500 + 250 = 1750.
it.each([
  ['+10%', 1650],
  ['10', 1650],
  ['- 5 %', 1425],
  ['+2.50', 1750],
  ['-0,50', 1450],
  ['abc', Number.NaN],
])('changes 15.00 by %j to %j', (change, price) => {
  expect(applyChange(1500, change, POINT)).toBe(price);
});

it('rounds a new price to the step', () => {
  expect([1652, 1653].map((price) => roundToStep(price, 5))).toEqual([1650, 1655]);
  // Half a step goes up, 16.5 to 17 hundreds, and a step of 0 leaves the price alone.
  expect([roundToStep(1650, 100), roundToStep(1652, 0)]).toEqual([1700, 1652]);
});
