/*
 * Checks how typed telephones become message numbers, from local and international forms, with a
 * zero that stays and a number too short to use.
 */
import { expect, test } from 'vitest';

import { internationalNumber } from './contact.ts';

test.each([
  ['0803 123 4567', '234', '2348031234567'],
  ['0803 123 4567', null, '08031234567'],
  ['+234 803 123 4567', '44', '2348031234567'],
  ['00234 803 123 4567', '234', '2348031234567'],
  ['07 08 09 10 11', '225', '2250708091011'],
  ['803 1234', '234', ''],
])('the message for %s in the country %s goes to %s', (phone, callingCode, number) => {
  expect(internationalNumber(phone, callingCode)).toBe(number);
});
