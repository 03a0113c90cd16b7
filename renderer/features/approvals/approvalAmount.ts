import { money } from '../../core/formatting.ts';
import { currentT } from '../../core/language.ts';

/**
 * A request's amount, or a workflow's minimum, in words. Leave is measured in days and everything else in money. What stock is
 * worth at cost isn't sent to everybody.
 */
export function approvalAmount(area: string | undefined, amount: number | undefined): string {
  if (amount === undefined) return '—';
  return area === 'leave_request' ? currentT().t('hr.leave.day_count', { count: amount }) : money(amount);
}
