import { roundMoney } from '../money.ts';

const LOYALTY_TIERS = ['standard', 'silver', 'gold', 'platinum'] as const;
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

/** How many of the redeemed points a discount uses up, when it is worth less than all of them. */
export function pointsUsed(redeemed: number, discount: number, redemptionValueMinor: number): number {
  return discount > 0 ? Math.min(redeemed, Math.ceil(discount / redemptionValueMinor)) : 0;
}

/** The tiers above "standard", with the points from which each is reached. */
export const TIER_STEPS = [
  { tier: 'silver', from: 1_000 },
  { tier: 'gold', from: 5_000 },
  { tier: 'platinum', from: 10_000 },
] as const;

/** The tier that a customer's lifetime points reach. */
export function tierFor(points: number): LoyaltyTier {
  return TIER_STEPS.findLast(({ from }) => points >= from)?.tier ?? 'standard';
}

/** The next tier, the points still missing and the progress since the last one; null at the top. */
export function nextTier(points: number): { tier: LoyaltyTier; missing: number; percent: number } | null {
  const next = TIER_STEPS.find(({ from }) => from > points);
  if (!next) return null;
  const reached = TIER_STEPS.findLast(({ from }) => points >= from)?.from ?? 0;
  return {
    tier: next.tier,
    missing: next.from - points,
    percent: ((points - reached) * 100) / (next.from - reached),
  };
}
