/*
 * Checks the currency, symbol, locale and time zone lists against real `Intl` data, so the
 * expected names and offsets depend on the runtime's own tables.
 */
import { expect, test } from 'vitest';
import {
  currencyInfo,
  currencyOptions,
  localeOptions,
  offsetOf,
  symbolOptions,
  timeZoneOptions,
} from './region.ts';

test('a currency is found by its code in any case, with its symbols and decimals', () => {
  expect(currencyInfo('usd')).toMatchObject({ name: 'US Dollar', symbol: '$', decimals: 2 });
  expect(currencyInfo('JPY')?.decimals).toBe(0);
  expect([currencyInfo(''), currencyInfo('ZZZ')]).toEqual([undefined, undefined]);
  expect(currencyOptions()).toContainEqual(
    expect.objectContaining({ label: 'NGN · Nigerian Naira', hint: '₦' }),
  );
});

test('a symbol names the currencies that are written with it', () => {
  // More than three currencies share this sign, so the hint is three codes and a count instead of
  // full names.
  expect(symbolOptions().find(({ value }) => value === '$')?.hint).toMatch(
    /^\w{3}, \w{3}, \w{3} and \d+ more$/,
  );
  expect(symbolOptions().find(({ value }) => value === '₦')?.hint).toBe('Nigerian Naira');
});

// Caracas gives 4 * 60 + 0 = 240, negated for its minus sign; the unknown zone makes `Intl` throw,
// which ends as zero.
test.each([
  ['Asia/Kolkata', '+05:30', 330],
  ['America/Caracas', '-04:00', -240],
  ['UTC', '+00:00', 0],
  ['Nowhere/Land', '+00:00', 0],
])('%s is %s from UTC', (zone, text, minutes) => {
  expect(offsetOf(zone)).toEqual({ text, minutes });
});

test('time zones stand from west to east, UTC once among them', () => {
  const labels = timeZoneOptions().map(({ label }) => label);
  expect(labels.filter((label) => label.endsWith(' UTC'))).toEqual(['(UTC+00:00) UTC']);
  expect(labels.indexOf('(UTC-04:00) Caracas')).toBeLessThan(labels.indexOf('(UTC+01:00) Lagos'));
  // `toBe` compares identity, so the list must be built once and shared.
  expect(timeZoneOptions()).toBe(timeZoneOptions());
});

test('a way of writing is found by its own name too', () => {
  expect(localeOptions().find(({ value }) => value === 'fr-CI')).toMatchObject({
    hint: 'fr-CI · français (Côte d’Ivoire)',
  });
});
