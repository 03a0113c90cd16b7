import { expect, test } from 'vitest';
import { trade } from './tradingYear.ts';

test('three weeks of trading in every domain add up', { timeout: 120_000 }, async () => {
  const { shop, neverDone } = await trade({
    seed: 3,
    from: '2026-01-19',
    until: '2026-02-09',
    actionsADay: 50,
  });
  shop.close();
  expect(neverDone).toEqual([]);
});
