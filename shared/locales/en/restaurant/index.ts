import { restaurantSplit } from './split.ts';

export const restaurant = {
  ...restaurantSplit,
} as const;
