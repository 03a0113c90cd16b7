/*
 * Suggests the dates of the next payroll from today and the runs already posted; runs of another
 * status don't count, and a null list counts as nothing paid.
 */
import type { RunSummary } from '../../../main/services/hr/pay/records.ts';
import { nextPayPeriod } from '../../../shared/hr/payroll/period.ts';
import { today } from '../../core/dates.ts';

/** The period that the next payroll most likely pays. */
export function nextPeriod(runs: readonly RunSummary[] | null): { from: string; to: string } {
  const paid = runs?.filter(({ status }) => status === 'posted') ?? [];
  return nextPayPeriod(
    today(),
    paid.map(({ period_from: from, period_to: to }) => ({ from, to })),
  );
}
