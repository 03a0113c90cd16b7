/*
 * Pins down how typed, pasted and keyed figures become amounts under different locales, currency
 * symbols and decimal places. Cases that depend on the notation call `configureFormatting` first,
 * because the readers take it from there and not from arguments. Expected amounts are in minor
 * units.
 */
import { expect, it } from 'vitest';
import { configureFormatting, moneyInput, parseMoney } from '../../core/formatting.ts';
import type { PadKey } from '../keyboard/useKeypadKeys.ts';
import { applyPadKey, cleanPadText, padValue } from './padText.ts';
import { readAmount } from './readAmount.ts';

// A blank gives null, and a text that can't be accepted comes back unchanged, as the long run of
// digits in the last row does.
it.each([
  ['$', 2, '$2,500.5', 250050],
  ['$', 2, '2,500', 250000],
  ['$', 2, '−$ 12,50', -1250],
  ['€', 2, '1.234,5 €', 123450],
  ['Rs.', 2, 'Rs. 40', 4000],
  ['KD', 3, '0,500', 500],
  ['¥', 0, '12,50', 1250],
  ['$', 2, ' ', null],
  ['$', 2, '$', '$'],
  ['$', 2, '€5', '€5'],
  ['$', 2, '1,2,3', '1,2,3'],
  ['$', 2, '6001240100011', '6001240100011'],
])('in %s with %i decimals reads "%s" as %s', (currency_symbol, decimal_places, typed, amount) => {
  configureFormatting({ currency_symbol, decimal_places });
  expect(readAmount(typed)).toBe(amount);
});

// The same text can differ by a factor of 1000: with three decimals "15,500" is 15,500,000 in
// "en", where the comma groups, but 15,500 in "fr-TN". "12.345" with two decimals is 1234.5 minor
// units and rounds up to 1235.
it.each([
  ['vi-VN', '₫', 0, '15.000', 15_000],
  ['vi-VN', '₫', 0, '₫1.234,00', 1234],
  ['en', '¥', 0, '15.000', 15_000],
  ['es-CL', '$', 2, '-15.990', -1_599_000],
  ['de-DE', '€', 2, '1.250', 125_000],
  ['de-DE', '€', 2, '12.5', 1250],
  ['de-CH', 'CHF', 2, "15'000.50", 1_500_050],
  ['en', '$', 2, '12.345', 1235],
  ['en', 'KD', 3, '15.500', 15_500],
  ['en', 'KD', 3, '15,500', 15_500_000],
  ['fr-TN', 'DT', 3, '15,500', 15_500],
  ['fr-TN', 'DT', 3, '15.500', 15_500],
])(
  'in %s with %s and %i decimals reads "%s" as %s',
  (locale, currency_symbol, decimal_places, typed, amount) => {
    configureFormatting({ locale, currency_symbol, decimal_places });
    expect([readAmount(typed), parseMoney(typed)]).toEqual([amount, amount]);
    // What a field writes must read back as the same amount, or leaving an input could change it.
    expect(readAmount(moneyInput(amount))).toBe(amount);
  },
);

// In "1.250.75" the second point turns "1.250" into "1250."; after "12.5" it is ignored. A tenth
// character is dropped.
it.each([
  ['12.5.', true, '12.5'],
  ['1.250.75', true, '1250.75'],
  ['1234567890', true, '123456789'],
  ['1.5', false, '15'],
])('the pad keys %s (decimals: %s) give %s', (keys, allowDecimal, text) => {
  const typed = [...keys].reduce((before, key) => applyPadKey(before, key as PadKey, allowDecimal), '');
  expect(typed).toBe(text);
});

// Commas don't count towards the limit of nine characters, so "1,234,567.5" just fits.
it.each([
  ['1,5', false, '15'],
  ['3.1.4', true, '3.14'],
  ['1,234,567.5', true, '1,234,567.5'],
])('pasting %s into the pad (decimals: %s) gives %s', (pasted, allowDecimal, text) => {
  configureFormatting({ locale: 'en', currency_symbol: '$', decimal_places: 2 });
  expect(cleanPadText(pasted, allowDecimal)).toBe(text);
});

it.each([
  ['en', 2, ['1,250', '12,5', '12.345', '1,234.5', '1.234,50', '1,234,567.5']],
  ['de-DE', 2, ['1.250', '1,25', '12.5', '1.234,50']],
  ['fr-TN', 3, ['15,500', '15.500']],
])('in %s with %i decimals the pad reads an amount as other fields do', (locale, decimal_places, amounts) => {
  configureFormatting({ locale, decimal_places });
  for (const typed of amounts)
    expect(padValue(cleanPadText(typed, true), decimal_places).amount).toBe(readAmount(typed));
});

// In floating point 1.005 * 100 falls just below 100.5, yet it must round to 101. A lone point
// counts as nothing typed, unlike "0".
it.each([
  ['12.5', 1250, true],
  ['1.005', 101, true],
  ['.5', 50, true],
  ['0', 0, true],
  ['.', 0, false],
])('the pad text "%s" is %i minor units', (text, amount, typed) => {
  expect(padValue(text, 2)).toEqual({ amount, typed });
});
