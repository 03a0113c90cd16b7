/*
 * Pins down how a typed phone number and a calling code become bare digits, where a country prefix
 * already written wins over the code.
 */
import { expect, test } from 'vitest';

import { internationalNumber } from './whatsApp.ts';

test.each([
  ['0803 123 4567', '234', '2348031234567'],
  ['0803 123 4567', null, '08031234567'],
  ['+234 803 123 4567', '44', '2348031234567'],
  ['00234 803 123 4567', '234', '2348031234567'],
  ['803 1234', '234', ''],
])('the receipt for %s in the country %s goes to %s', (phone, callingCode, number) => {
  expect(internationalNumber(phone, callingCode)).toBe(number);
});
