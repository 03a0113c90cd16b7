/*
 * Checks the rows of `changesOf`, joined as text, for absent, reordered, array and unparsable
 * states, and for a field named like an inherited property.
 */
import { expect, test } from 'vitest';
import { changesOf } from './changes.ts';

test.each([
  [null, '', []],
  ['{"a":1,"b":null}', '{"c":{"d":2},"a":1}', ['a 1 1', 'b none —', 'c — {"d":2}']],
  ['["x"]', '["x","y"]', ['value ["x"] ["x","y"]']],
  ['not json', '7', ['value not json 7']],
  ['{}', '{"constructor":0}', ['constructor — 0']],
])('before %s and after %s', (before, after, rows) => {
  expect(changesOf(before, after, 'none').map((row) => Object.values(row).join(' '))).toEqual(rows);
});
