/*
 * Checks that a country recognised by name or short code decides the calling code, that the
 * currency stands in for an unlisted country, and that the dollar does so only when no country is
 * given.
 */
import { expect, test } from 'vitest';

import { callingCode } from './callingCode.ts';

test.each([
  [' Nigeria ', null, '234'],
  [null, 'ngn', '234'],
  ['gh', 'NGN', '233'],
  ['Côte d’Ivoire', 'XOF', '225'],
  ["Cote d'Ivoire", 'XOF', '225'],
  ['Ivory Coast', 'XOF', '225'],
  ['Sénégal', 'XOF', '221'],
  ['Benin', 'XOF', '229'],
  ['ESPAÑA', 'EUR', '34'],
  ['مصر', 'USD', '20'],
  ['Germany', 'EUR', null],
  ['Liberia', 'USD', null],
  ['Namibia', 'ZAR', '27'],
  ['', 'USD', '1'],
  [null, null, null],
])('a business in %s that counts in %s has the calling code %s', (country, currency, code) => {
  expect(callingCode(country, currency)).toBe(code);
});
