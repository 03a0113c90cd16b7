import { expect, test } from 'vitest';
import { withPick } from './goodsLines.ts';

const line = (quantity: string, factor = 1) => ({ product_id: 1, variant_id: 2, quantity, factor });

test.each([
  ['another piece', line('1'), { scanned: true, quantity: 1 }, '2'],
  ['a pack of 12, on a line in cartons of 24', line('3', 24), { scanned: true, quantity: 12 }, '3.5'],
  ['the same goods, chosen from the list', line('5'), { quantity: 1 }, '5'],
])('a list that is scanned together has its goods once, with %s', (_, before, pick, quantity) => {
  expect(withPick([before], line('1'), pick)).toEqual([{ ...before, quantity }]);
  expect(withPick([], before, pick)).toEqual([before]);
});
