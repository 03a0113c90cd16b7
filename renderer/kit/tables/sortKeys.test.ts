/*
 * Pins down how the text of a cell becomes a sort key, alone and within its column, and how keys
 * of different kinds are ordered.
 */
import { expect, it } from 'vitest';
import { compareKeys, readNumber, sortKeyOf, sortKeysOf } from './sortKeys.ts';

// "1,234" loses its comma because three digits follow it, while in "1,5" it is the decimal mark.
it.each([
  ['₦1,234.50', 1234.5],
  ['1.234.567,89', 1234567.89],
  ['1,234', 1234],
  ['1,5', 1.5],
  ['1.234', 1.234],
  ['12 345 kg', 12345],
  ['-5%', -5],
  ['−$1,200.00', -1200],
  ['$ -3', -3],
  ['د.إ 1,250.00', 1250],
  ['A-12', undefined],
  ['2024-03-05', undefined],
  ['3-5', undefined],
  ['Basmati rice 5 kg', undefined],
])('reads %s as %s', (text, value) => expect(readNumber(text)).toBe(value));

it('reads dates as moments, given values first, and a dash as blank', () => {
  expect(sortKeyOf('5 Mar 2024, 14:30')).toBe(Date.parse('5 Mar 2024 14:30'));
  expect(sortKeyOf('2024-03-05')).toBe(Date.parse('2024-03-05'));
  expect(sortKeyOf('12 EUR', '7')).toBe(7);
  expect(sortKeyOf(' — ')).toBeNull();
  expect(sortKeyOf('Rice')).toBe('Rice');
});

it('orders numbers, then words, then blanks', () => {
  const keys = [null, 'shelf 10', 3, 'Shelf 2', -1];
  expect(keys.sort(compareKeys)).toEqual([-1, 3, 'Shelf 2', 'shelf 10', null]);
});

// "Tea 5 kg" alone would read as 5; differing first words keep the column as text. The dash has no
// first word, so "KSh" still counts as shared.
it('takes short product names for words, and amounts behind one currency for numbers', () => {
  const keys = (...texts: string[]) => sortKeysOf(texts.map((text) => ({ text })));
  expect(keys('Tea 5 kg', 'Rice 2 kg')).toEqual(['Tea 5 kg', 'Rice 2 kg']);
  expect(keys('KSh 1,500', 'KSh 90', '—')).toEqual([1500, 90, null]);
});
