import { clamp, roundHalfUp } from '../rounding.ts';
import type { FashionSettings } from './settings.ts';
import { DELIVERED_STAGE, READY_STAGE } from './stages.ts';

export type DeliveryRisk = 'late' | 'at_risk' | 'on_time';

/** How close an open order is to its promised time. A time that can't be read counts as none. */
export function deliveryRisk(
  expectedAt: string | null | undefined,
  stage: string,
  atRiskHours: number,
  now: Date,
): DeliveryRisk {
  if (!expectedAt || stage === READY_STAGE || stage === DELIVERED_STAGE) return 'on_time';
  const hoursLeft = (Date.parse(expectedAt) - now.getTime()) / 3_600_000;
  if (hoursLeft < 0) return 'late';
  return hoursLeft <= atRiskHours ? 'at_risk' : 'on_time';
}

export const ORDER_TYPES = ['bespoke', 'bridal', 'aso_ebi', 'uniform', 'costume', 'alteration'] as const;
export type OrderType = (typeof ORDER_TYPES)[number];

export const ORDER_PRIORITIES = ['normal', 'express', 'rush'] as const;
export type OrderPriority = (typeof ORDER_PRIORITIES)[number];

export function prioritySurcharge(
  subtotal: number,
  priority: OrderPriority,
  settings: Pick<FashionSettings, 'express_surcharge_percent' | 'rush_surcharge_percent'>,
): number {
  if (priority === 'normal') return 0;
  return roundHalfUp((subtotal * settings[`${priority}_surcharge_percent`]) / 100);
}

export function suggestedDeposit(total: number, percent: number): number {
  return roundHalfUp((total * clamp(percent, 0, 100)) / 100);
}

/** What is still missing of the deposit that the order asks for. */
export function depositDue(order: { deposit_required: number; paid: number; balance_due: number }): number {
  return Math.max(0, Math.min(order.deposit_required - order.paid, order.balance_due));
}

/** What the house keeps of the money paid on a cancelled order: the amount named, else its percentage. */
export function keptOnCancellation(paid: number, percent: number, named?: number | null): number {
  return clamp(named ?? roundHalfUp((paid * percent) / 100), 0, paid);
}

export type AgeingBucket = '0-30' | '31-60' | '61-90' | '90+';

/** How long money has been owed, in days of 24 hours; both moments are ISO timestamps. */
export function ageingBucket(since: string, now: string): AgeingBucket {
  const days = Math.floor((Date.parse(now) - Date.parse(since)) / 86_400_000);
  if (days > 90) return '90+';
  if (days > 60) return '61-90';
  return days > 30 ? '31-60' : '0-30';
}
