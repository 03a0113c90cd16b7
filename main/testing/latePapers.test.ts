import { beforeEach, expect, test } from 'vitest';
import { LatePapers } from './latePapers.ts';
import { repeatable } from './repeatable.ts';

/** Set SEED to try another run. */
const seed = Number(process.env.SEED ?? 23);

beforeEach(() => repeatable());

test('what is entered hours or days late is in stock once, whatever was counted before or since', async () => {
  const shop = new LatePapers(seed);
  try {
    expect(await shop.trade({ from: '2026-03-02', days: 14, steps: 20 })).toEqual([]);
    expect(shop.done.get('ask')).toBeGreaterThan(2);
    expect(shop.done.get('ask when applying')).toBeGreaterThan(0);
  } finally {
    shop.shop.close();
  }
});
