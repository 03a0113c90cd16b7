/*
 * Runs the random service counter on one computer and on two, and expects no problems. The last
 * nine acts stand beside the problems in the compared object, and the counter is closed whatever
 * happens.
 */
import { beforeEach, expect, test } from 'vitest';
import { repeatable } from './repeatable.ts';
import { ServiceCounter } from './serviceCounter.ts';

/** Set SEED to try another run. */
const seed = Number(process.env.SEED ?? 1);

beforeEach(() => repeatable());

test.each([
  { computers: 1, steps: 200 },
  { computers: 2, steps: 80 },
])(
  'laundry and repairs cost what their pieces do, however they are paid, returned and charged again ($computers)',
  async ({ computers, steps }) => {
    const counter = await ServiceCounter.open(seed, computers);
    try {
      expect({ problems: await counter.trade(steps), last: counter.log.slice(-9) }).toMatchObject({
        problems: [],
      });
    } finally {
      await counter.close();
    }
  },
);
