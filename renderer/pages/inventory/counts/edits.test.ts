import { expect, test } from 'vitest';
import type { CountLine } from '../../../../main/services/inventory/counts/records.ts';
import { type Edit, mayBeEarlier, whenListed } from './edits.ts';

const edit = (text: string, line: Partial<CountLine>) => ({ text, line }) as Edit;

const LISTED = '2026-03-01T14:00:00.000Z';
const SOLD = '2026-03-01T14:10:00.000Z';

/** There were 50 when somebody began the list, and 48 ten minutes later. */
test.each([
  ['50', LISTED],
  ['48', SOLD],
  // One is missing.
  ['47', SOLD],
  ['47.96', SOLD],
  ['49.97', LISTED],
  // So many are missing that the figure may be from before as well.
  ['30', LISTED],
  ['0', LISTED],
])('a figure of %s on a list was counted at %s', (text, expected) => {
  const line = { expected_on_list: 50, in_stock: 20, levels_while_listed: JSON.stringify([[48, SOLD]]) };
  expect(whenListed(edit(text, line), LISTED)).toBe(expected);
});

/** There are 15.7 kg, and were 20 and 18.01 before the sales of this week. */
test.each([
  ['what a scale shows a little more of', '15.73', false],
  ['what a scale shows a little less of', '15.66', false],
  ['what was there before a sale', '18.01', true],
  ['about what was there before a sale', '17.95', true],
  ['more than there ever was on record', '40', true],
])('%s may be from an earlier list: %s', (_, text, expected) => {
  const now = edit(text, { in_stock: 15.7, levels_since_list: '[]' });
  const lately = edit(text, { in_stock: 15.7, levels_since_list: '[20,18.01]' });
  expect(mayBeEarlier(lately, now)).toBe(expected);
});
