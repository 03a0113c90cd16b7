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

export type OrderPriority = 'normal' | 'express' | 'rush';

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

export type AgeingBucket = '0-30' | '31-60' | '61-90' | '90+';

/** How long money has been owed, in days of 24 hours; both moments are ISO timestamps. */
export function ageingBucket(since: string, now: string): AgeingBucket {
  const days = Math.floor((Date.parse(now) - Date.parse(since)) / 86_400_000);
  if (days > 90) return '90+';
  if (days > 60) return '61-90';
  return days > 30 ? '31-60' : '0-30';
}
