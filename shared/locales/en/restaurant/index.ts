import { ringTones } from './ringTones.ts';
import { restaurantSplit } from './split.ts';
import { waiterScreen } from './waiterScreen.ts';
import { waiters } from './waiters.ts';

export const restaurant = {
  ...restaurantSplit,
  ...ringTones,
  ...waiterScreen,
  ...waiters,
} as const;
