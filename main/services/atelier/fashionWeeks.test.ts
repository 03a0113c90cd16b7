import { expect, test } from 'vitest';
import { fashionWeeks } from '../../testing/fashionWeeks.ts';

test.each([1, 2])(
  'two weeks of a fashion house agree with plain sums beside the program (seed %i)',
  async (seed) => {
    expect(await fashionWeeks(seed, 14)).toEqual([]);
  },
);
