/*
 * Runs two simulated weeks of a fashion house for each seed and expects an empty list of
 * differences.
 */
import { beforeEach, expect, test } from 'vitest';
import { fashionWeeks } from '../../testing/fashionWeeks.ts';
import { repeatable } from '../../testing/repeatable.ts';

beforeEach(() => repeatable());

test.each([1, 2])(
  'two weeks of a fashion house agree with plain sums beside the program (seed %i)',
  async (seed) => {
    expect(await fashionWeeks(seed, 14)).toEqual([]);
  },
);
