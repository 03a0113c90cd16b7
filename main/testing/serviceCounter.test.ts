import { expect, test } from 'vitest';
import { ServiceCounter } from './serviceCounter.ts';

/** Set SEED to try another run. */
const seed = Number(process.env.SEED ?? 1);

test('laundry and repairs cost what their pieces do, however they are paid, returned and charged again', {
  timeout: 60_000,
}, async () => {
  const counter = new ServiceCounter(seed);
  try {
    expect({ problems: await counter.trade(200), last: counter.log.slice(-9) }).toMatchObject({
      problems: [],
    });
  } finally {
    counter.shop.close();
  }
});
