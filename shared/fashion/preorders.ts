import { type BusinessTypeSettings, businessTypesInUse } from '../business/businessTypes.ts';
import { addDays } from '../days.ts';

export const PREORDER_STATUSES = ['waiting', 'ready', 'collected', 'cancelled'] as const;
export type PreorderStatus = (typeof PREORDER_STATUSES)[number];

export function isOpenPreorder(status: PreorderStatus): boolean {
  return status === 'waiting' || status === 'ready';
}

/** What is left of the deposit that was asked for, and never more than is owed. */
export function preorderDepositDue(preorder: {
  total: number;
  paid: number;
  deposit_requested: number;
}): number {
  return Math.max(0, Math.min(preorder.deposit_requested, preorder.total) - preorder.paid);
}

/** A baker has bread every day. What is ordered for Sunday is made for Sunday, and today's bread is for today's clients. */
export const makesForTheDay = (business: BusinessTypeSettings): boolean =>
  businessTypesInUse(business).includes('bakery');

/** The last day whose pre-orders get the goods of a day. A cake may be made the evening before. */
export const lastDayServed = (business: BusinessTypeSettings, day: string): string =>
  makesForTheDay(business) ? addDays(day, 1) : '9999';
