import { percentOf } from '../../../../shared/money.ts';

export type DiscountTarget = 'line' | 'order';
/** "comp" gives a line away. */
export type DiscountMode = 'percent' | 'amount' | 'comp';

export const REASON_PRESETS = [
  'staff_discount',
  'manager_approved',
  'damaged',
  'made_wrong',
  'goodwill',
] as const;

/** What a discount takes off `base`, never more than that. `value` is a percentage or minor units. */
export function discountAmount(mode: DiscountMode, value: number, base: number): number {
  if (mode === 'comp') return base;
  return Math.min(mode === 'percent' ? percentOf(base, value) : value, base);
}
