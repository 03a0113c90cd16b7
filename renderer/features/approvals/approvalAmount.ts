import { money } from '../../core/formatting.ts';
import { currentT } from '../../core/language.ts';

/** A request's amount, or a workflow's minimum, in words. Leave is measured in days and everything else in money. */
export function approvalAmount(area: string | undefined, amount: number): string {
  return area === 'leave_request' ? currentT().t('hr.leave.day_count', { count: amount }) : money(amount);
}
