/*
 * Pins down which typed texts readNumber takes for numbers and which give null.
 */
import { expect, it } from 'vitest';
import { quantityOrOne, readNumber } from './typedNumbers.ts';

it.each([
  ['0,5', 0.5],
  ['12,5', 12.5],
  [',5', 0.5],
  ['0,250', 0.25],
  ['1250,500', 1250.5],
  ['1.250', 1.25],
  [' -3. ', -3],
  ['−2,5', -2.5],
  ['+4', 4],
  ['1,234.5', 1234.5],
  ['1.234,5', 1234.5],
  ['1\u202f234,5', 1234.5],
  ['12,34,567', 1234567],
  ["1'234,5", 1234.5],
  ['٢٫٥', 2.5],
  ['٢،٥', 2.5],
  ['१२', 12],
  ['', null],
  ['-', null],
  ['1 5', null],
  ['1,2,3', null],
  ['1.2.3', null],
  ['1e3', null],
  ['0x10', null],
  ['5 kg', null],
  ['9'.repeat(400), null],
])('reads "%s" as %s', (typed, number) => expect(readNumber(typed)).toBe(number));

// Three digits after a lone comma fit both readings, so null comes back until the caller names
// one. "0,250" above is spared this, as no group of thousands starts with 0.
it('does not guess whether "1,250" is a thousand or one and a quarter', () => {
  expect([readNumber('1,250'), readNumber('1,250', 'decimal'), readNumber('1,250', 'thousands')]).toEqual([
    null,
    1.25,
    1250,
  ]);
});

// map passes the index as a second argument too, which does no harm while quantityOrOne takes only
// the text.
it('takes an empty quantity for 1, but never a typed 0', () => {
  expect(['', '0', '2,5'].map(quantityOrOne)).toEqual([1, 0, 2.5]);
});
