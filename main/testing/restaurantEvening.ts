import { onTestFinished } from 'vitest';

import { randomFrom } from '../../shared/testing/random.ts';
import { restaurantOf } from './restaurant.ts';
import { openShop } from './shop.ts';

/** A restaurant that has just opened, for one test, and the luck of what happens there. */
export async function openEvening(seed: number) {
  const shop = openShop({ type: 'restaurant' });
  onTestFinished(() => shop.close());
  const house = await restaurantOf(shop);
  await house.till.openShifts(['owner']);
  const { whole, shuffle } = randomFrom(seed);
  const oneOf = <T>(values: readonly T[]) => shuffle(values)[0]!;
  return { shop, house, whole, shuffle, oneOf };
}
