/*
 * Ties each kind of business to its sample catalogue. The Record type makes a DemoSeed without an
 * entry fail to compile, so both must grow together.
 */
import type { DemoSeed } from '../../../../shared/business/profiles/profile.ts';
import { bakery, restaurant } from './food.ts';
import type { SeedSet } from './seedSet.ts';
import { fashionDesign, gym, laundry, repair, salon } from './services.ts';
import { fashion, general, pharmacy, supermarket, warehouse } from './shops.ts';

export const SEEDS: Record<DemoSeed, SeedSet> = {
  supermarket,
  restaurant,
  pharmacy,
  laundry,
  repair,
  warehouse,
  salon,
  gym,
  fashion,
  bakery,
  fashion_design: fashionDesign,
  general,
};
