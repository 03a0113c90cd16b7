/*
 * Working hours, pay adjustments and payroll runs are put through their life cycle here. Hours are
 * clocked, corrected and deleted; adjustments are added, repaid or removed; runs are drafted, paid
 * or discarded. The actions share no variables and find each other's work through database
 * conditions, such as a run still in draft. Paying is the one action that recovers from a refusal.
 */
import { addDays } from '../../../../shared/days.ts';
import { ADJUSTMENT_KINDS } from '../../../../shared/hr/payroll/terms.ts';
import { today } from '../../today.ts';
import type { DomainActions } from '../computer.ts';

/**
 * When a payroll is thrown away, AND binds tighter than OR in the condition: a draft qualifies by
 * itself, but a posted run needs another posted run with the same period_from.
 */
export const payrollActions: DomainActions = {
  modules: ['hr_payroll'],
  actions: {
    // The day is read first because the direction depends on it: an open entry is clocked out,
    // otherwise a new one is clocked in.
    async 'clock in or out'({ shop }) {
      const { open } = await shop.call('staff.myDay', { day: today() });
      return shop.call('staff.clockSelf', { action: open ? 'out' : 'in' });
    },
    'correct hours': ({ shop, any }) =>
      shop.call('staff.correct', {
        id: any('time_clock').id,
        clock_in: '2025-01-06T09:00:00',
        clock_out: '2025-01-06T18:00:00',
        note: 'Forgot',
      }),
    'delete hours': ({ shop, any }) => shop.call('staff.removeHours', { id: any('time_clock').id }),
    'give a pay component': ({ shop, any, int }) =>
      shop.call('payroll.setEmployeeComponent', {
        user_id: any('worker_profiles').user_id,
        component_id: any('pay_components').id,
        value: int(1, 50) * 100,
      }),
    'adjust pay': ({ shop, any, int }) =>
      shop.call('workforce.addAdjustment', {
        user_id: any('worker_profiles').user_id,
        kind: ADJUSTMENT_KINDS[int(0, 3)]!,
        amount: int(2, 9) * 100,
        installment: 100,
        paid_from: 'bank',
      }),
    'pay back an advance, loan or deduction': ({ shop, any }) =>
      shop.call('workforce.recordRepayment', {
        id: any('payroll_adjustments', `kind IN ('advance', 'loan', 'deduction') AND recovered < amount`).id,
        amount: 100,
        paid_into: 'bank',
      }),
    'take back a bonus or deduction': ({ shop, any }) =>
      shop.call('workforce.removeAdjustment', {
        id: any('payroll_adjustments', `kind IN ('bonus', 'deduction') AND payroll_run_id IS NULL`).id,
      }),
    'draft a payroll'({ shop, int }) {
      // Starts lie whole weeks apart and a period covers seven days, so on one day two draws give
      // either the same period or two that do not overlap. A draw of 2 runs from 14 to 20 days
      // after today.
      const from = addDays(today(), 7 * int(0, 50));
      return shop.call('payroll.create', { from, to: addDays(from, 6) });
    },
    // Also one that was paid on two computers.
    'throw a payroll away': ({ shop, any }) =>
      shop.call('payroll.discard', {
        id: any(
          'payroll_runs',
          `status = 'draft' OR status = 'posted' AND EXISTS (
             SELECT 1 FROM payroll_runs o WHERE o.status = 'posted' AND o.id <> payroll_runs.id
               AND o.period_from = payroll_runs.period_from)`,
        ).id,
      }),
    // Often one that another computer drafted. What it pays may have changed since, and then it is prepared again.
    async 'pay a payroll'({ shop, any }) {
      // The period is kept along with the id, because the run may have to be drafted again after
      // it is discarded.
      const { id, period_from: from, period_to: to } = any('payroll_runs', `status = 'draft'`);
      const pay = (run_id: number) => shop.call('payroll.post', { id: run_id });
      return pay(id).catch(async (error) => {
        // Other errors are passed on, so a real failure is not hidden by the second attempt.
        if (error.code !== 'validation') throw error;
        await shop.call('payroll.discard', { id });
        const { run } = await shop.call('payroll.create', { from, to });
        // The new draft has its own id. This second attempt has no catch, so another refusal fails
        // the action.
        return pay(run.id);
      });
    },
  },
};
