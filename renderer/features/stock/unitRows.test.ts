/*
 * Pins how typed unit factors are read and shown, and how a tick moves between rows when one of
 * them changes.
 */
import { expect, test } from 'vitest';
import { blankRow, changeRow, factorText, readFactor } from './unitRows.ts';

// One third is kept as 0.333333, and text that is no positive number gives 0, the factor of a unit
// not yet known.
test.each([
  ['12', false, 12],
  ['4', true, 0.25],
  ['3', true, 0.333333],
  ['0', false, 0],
  ['-1', false, 0],
  ['a box', true, 0],
])('“%s” (turned round: %s) holds %s stock units', (text, reversed, factor) => {
  expect(readFactor(text, reversed)).toBe(factor);
});

test('a factor reads both ways', () => {
  expect([factorText(0.25, false), factorText(0.25, true), factorText(0, true)]).toEqual(['0.25', '4', '']);
});

test('only one unit is the usual one to buy in', () => {
  const rows = [{ ...blankRow(), is_purchase_default: true, is_issue_default: true }, blankRow()];
  // The patch names only the purchase tick, so the first row keeps its issue tick.
  const changed = changeRow(rows, rows[1]!.key, { is_purchase_default: true });
  expect(changed.map((row) => [row.is_purchase_default, row.is_issue_default])).toEqual([
    [false, true],
    [true, false],
  ]);
  // Taking the tick away gives it to nobody else, and takes none.
  expect(changeRow(changed, rows[1]!.key, { is_purchase_default: false })[0]?.is_issue_default).toBe(true);
});
