/*
 * Turns the statuses, purposes and quantities of stock issues into what people read, so that
 * lists, details and steps word them alike. Quantities go through inUnit, which adds the unit only
 * where it differs from the stock unit.
 */
import type { IssueLine } from '../../../../main/services/inventory/issues/records.ts';
import {
  STOCK_ISSUE_STATUS_LABELS,
  type StockIssueStatus,
} from '../../../../shared/inventory/stockMovements.ts';
import type { StatusTone } from '../../../../shared/statuses.ts';
import { number } from '../../../core/formatting.ts';
import { currentT, useT } from '../../../core/language.ts';
import { Badge } from '../../../kit/index.ts';

/**
 * The Record type demands a tone for each status, so a new status does not compile until it has
 * one.
 */
const TONE: Record<StockIssueStatus, StatusTone> = {
  requested: 'warn',
  approved: 'info',
  issued: 'info',
  received: 'ok',
  consumed: 'ok',
  rejected: 'bad',
  cancelled: 'neutral',
};

/**
 * The shared label is passed along as the fallback text for the translation.
 */
export function IssueStatus({ status }: { status: StockIssueStatus }) {
  const { tk } = useT();
  return (
    <Badge tone={TONE[status]}>
      {tk(`inventory.issues.status.${status}`, undefined, STOCK_ISSUE_STATUS_LABELS[status])}
    </Badge>
  );
}

/**
 * Reads the current language at the time of the call, so call it while rendering and do not store
 * the result.
 */
export function purposeOptions() {
  const { t } = currentT();
  return (['sales', 'processing'] as const).map((value) => ({
    value,
    label: t(`inventory.issues.purpose.${value}`),
  }));
}

export function withUnit(quantity: number, unit: string | null): string {
  return currentT().t('inventory.issues.in_unit', { quantity: number(quantity, 6), unit: unit ?? '' });
}

/** Asked for in another unit than the one that it is stocked in. */
export const isConverted = (line: IssueLine) => line.unit_factor !== 1;

/**
 * With 12 pieces to a box, 2 is shown with its unit; at a factor of 1 the bare number is enough.
 */
export function inUnit(line: IssueLine, quantity: number): string {
  return isConverted(line) ? withUnit(quantity, line.unit) : number(quantity, 6);
}
