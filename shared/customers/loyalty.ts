import { roundMoney } from '../money.ts';

export const LOYALTY_TIERS = ['standard', 'silver', 'gold', 'platinum'] as const;
export type LoyaltyTier = (typeof LOYALTY_TIERS)[number];

/** The points that a sale's total in minor units earns. */
export function pointsEarned(total: number, pointsPerCurrencyUnit: number, decimals = 2): number {
  if (pointsPerCurrencyUnit <= 0) return 0;
  return Math.floor((total / 10 ** decimals) * pointsPerCurrencyUnit);
}

/** What redeemed points are worth, in minor units. */
export function pointsValue(points: number, redemptionValueMinor: number): number {
  return roundMoney(Math.max(Math.floor(points), 0) * Math.max(redemptionValueMinor, 0));
}

/** The tier that a customer's lifetime points reach. */
export function tierFor(points: number): LoyaltyTier {
  if (points >= 10_000) return 'platinum';
  if (points >= 5_000) return 'gold';
  return points >= 1_000 ? 'silver' : 'standard';
}
