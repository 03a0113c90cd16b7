/*
 * Turns a payroll run's dates and status into what a list shows: the period as a range, and a
 * badge whose ok tone is kept for posted runs.
 */
import type { RunStatus } from '../../../../main/services/hr/pay/records.ts';
import { date } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { Badge } from '../../../kit/index.ts';

export function periodOf(run: { period_from: string; period_to: string }): string {
  return `${date(run.period_from)} – ${date(run.period_to)}`;
}

export function RunStatusTag({ status }: { status: RunStatus }) {
  const { t } = useT();
  return <Badge tone={status === 'posted' ? 'ok' : 'warn'}>{t(`hr.payroll.status.${status}`)}</Badge>;
}
