/*
 * Checks how many numbers must be named when part of a line comes back.
 */
import { expect, test } from 'vitest';
import { numbersToName } from './returns.ts';

// With 2 of 3 pieces returning and 2 numbered, only one can lack a number: least is 2 + 2 - 3 = 1,
// most is min(2, 2) = 2.
test.each([
  ['all of a line', 3, { pieces: 3, numbered: 3 }, [0, 0]],
  ['one of several numbered pieces', 1, { pieces: 3, numbered: 3 }, [1, 1]],
  ['one of two sets with two numbered phones each', 1, { pieces: 2, numbered: 4 }, [2, 2]],
  ['one of three parts, of which two have a number', 1, { pieces: 3, numbered: 2 }, [0, 1]],
  ['two of three parts, of which two have a number', 2, { pieces: 3, numbered: 2 }, [1, 2]],
  ['goods without numbers', 1, { pieces: 3, numbered: 0 }, [0, 0]],
] as const)('the numbers to name with %s', (_, returning, line, [least, most]) => {
  expect(numbersToName(returning, line)).toEqual({ least, most });
});
