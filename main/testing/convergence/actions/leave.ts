/*
 * Leave, performance and hiring are exercised here through shop calls with partly random input.
 * Leave types and requests come into being in some actions and are looked up by others, which
 * decide, cancel or adjust them. Hiring is the one chain of several steps, where the id from one
 * call feeds the next.
 */
import { addDays } from '../../../../shared/days.ts';
import type { DomainActions } from '../computer.ts';

/**
 * A decision draws 0, 1 or 2 and approves on anything above 0, so about two in three requests are
 * approved.
 */
export const leaveActions: DomainActions = {
  modules: ['hr_payroll'],
  actions: {
    // Few names and few days, so that computers choose the same ones.
    'add a leave type': ({ shop, int }) =>
      shop.call('leave.saveType', { name: `Study ${int(1, 5)}`, days_per_year: 10 }),
    'add a holiday': ({ shop, int, unique }) =>
      shop.call('leave.saveHoliday', { holiday_date: `2040-05-0${int(1, 5)}`, name: unique('Holiday') }),
    'ask for leave': ({ shop, any, int }) => {
      // Offsets of 0 to 700 days give starts from 2040-01-01 to 2041-12-01, so requests fall in
      // two calendar years.
      const start_date = addDays('2040-01-01', int(0, 700));
      // Both ends are dates, so adding 2 makes a span of three days: 2040-01-01 runs to
      // 2040-01-03.
      const dates = { start_date, end_date: addDays(start_date, 2) };
      return shop.call(
        'leave.request',
        { leave_type_id: any('leave_types').id, ...dates },
        { as: 'cashier' },
      );
    },
    'decide leave': ({ shop, any, int }) =>
      shop.call('leave.decide', {
        id: any('leave_requests', `status = 'pending'`).id,
        approve: int(0, 2) > 0,
      }),
    'cancel leave': ({ shop, any }) => shop.call('leave.cancel', { id: any('leave_requests').id }),
    'adjust a leave balance': ({ shop, any, int }) =>
      shop.call('leave.adjust', {
        user_id: any('users').id,
        leave_type_id: any('leave_types').id,
        days: int(1, 5),
        reason: 'Worked a weekend',
      }),
    'carry leave over': ({ shop }) => shop.call('leave.carryOver', { from_year: 2039 }),
    'set a goal': ({ shop, any, unique }) =>
      shop.call('performance.saveGoal', { user_id: any('users').id, title: unique('Goal') }),
    'start a review': ({ shop, any }) =>
      shop.call('performance.startReview', {
        user_id: any('users').id,
        reviewer_id: any('users').id,
        period_from: '2020-01-01',
        period_to: '2020-12-31',
      }),
    'give feedback': ({ shop, any, unique }) =>
      shop.call('performance.addFeedback', {
        user_id: any('users').id,
        kind: 'praise',
        body: unique('Note'),
      }),
    'post a job and hire for it': async ({ shop, any, unique }) => {
      // The opening must be saved first, since the applicant is filed under its id.
      const opening = await shop.call('recruitment.saveOpening', {
        title: unique('Job'),
        hiring_manager_id: any('users').id,
      });
      const { id } = await shop.call('recruitment.saveApplicant', {
        opening_id: opening.id,
        full_name: unique('Employee'),
      });
      // The id here is the applicant's, not the opening's.
      await shop.call('recruitment.hire', { id, start_date: '2021-01-01' });
    },
  },
};
