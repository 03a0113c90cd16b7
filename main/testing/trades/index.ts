import { appointmentCase } from './appointments.ts';
import { atelierCase } from './atelier.ts';
import { gymCase } from './gym.ts';
import { laundryCase } from './laundry.ts';
import { pharmacyCase } from './pharmacy.ts';
import { preorderCase } from './preorder.ts';
import { repairCase } from './repair.ts';
import { restaurantCase } from './restaurant.ts';
import type { TradeCase } from './tradeCase.ts';

/** A trade with a provider adds a file and a line. */
// biome-ignore format: one trade a line, so that additions never meet
export const TRADE_CASES: readonly TradeCase[] = [
  appointmentCase,
  atelierCase,
  gymCase,
  laundryCase,
  pharmacyCase,
  preorderCase,
  repairCase,
  restaurantCase,
];
