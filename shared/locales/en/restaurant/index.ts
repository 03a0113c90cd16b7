/*
 * Joins the restaurant texts, from floor and kitchen to split bills and waiters, into one flat
 * object keyed by full translation key.
 */
import { restaurantFloor } from './floor.ts';
import { restaurantKitchen } from './kitchen.ts';
import { restaurantOrder } from './order.ts';
import { restaurantQr } from './qr.ts';
import { ringTones } from './ringTones.ts';
import { restaurantSplit } from './split.ts';
import { waiterScreen } from './waiterScreen.ts';
import { waiters } from './waiters.ts';

/**
 * The ring tones carry keys that start with settings.stations, so a key's prefix does not always
 * tell which group holds it.
 */
export const restaurant = {
  ...restaurantFloor,
  ...restaurantKitchen,
  ...restaurantOrder,
  ...restaurantQr,
  ...restaurantSplit,
  ...ringTones,
  ...waiterScreen,
  ...waiters,
} as const;
