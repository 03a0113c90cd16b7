import type { PayrollRun } from '../../../main/services/hr/pay/records.ts';
import { date, money } from '../../core/formatting.ts';
import { currentT } from '../../core/language.ts';
import type { ConfirmOptions } from '../../kit/index.ts';

/** What is asked before a run is paid. It names where from, since nobody can change that afterwards. */
export function payQuestion({ total, period_from, period_to }: PayrollRun, paidFrom: string): ConfirmOptions {
  const { t } = currentT();
  const closes = t('hr.payroll.pay_closes_period', { from: date(period_from), to: date(period_to) });
  return {
    title: t('hr.payroll.pay_question', { amount: money(total) }),
    message: `${paidFrom}\n${closes}`,
    confirmLabel: t('hr.payroll.pay'),
    tone: 'primary',
  };
}
