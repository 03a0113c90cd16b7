/*
 * Asks up to three queries about one user and joins what they find into a single text, or gives
 * undefined when there is nothing to say. Each query is enabled only where the viewer may see its
 * subject and the user is about to be kept out.
 */
import { useApp } from '../../core/app.ts';
import { money } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';

/** Says, beside the switch that keeps somebody from signing in, what they leave behind: a drawer to count, bookings, or debts. */
export function useLeavingHint(userId: number | undefined, leaves: boolean): string | undefined {
  const { t } = useT();
  const asks = userId !== undefined && leaves;
  // The hook stands before `&& asks` so that it runs on every render; the other way round, the
  // order of hooks would change with `asks`.
  const seesShifts = useApp((app) => app.can('cash.shift.any')) && asks;
  const seesDiary = useApp((app) => app.moduleOn('appointments') && app.can('customer.view')) && asks;
  const seesDebts = useApp((app) => app.can('workforce.manage')) && asks;
  const open = useQuery('cash.shifts', { userId, status: 'open' }, { enabled: seesShifts });
  // The 0 only fills the parameter while there is no user, and then the query is disabled.
  const booked = useQuery('appointments.coming', { staff_user_id: userId ?? 0 }, { enabled: seesDiary });
  const adjustments = useQuery('workforce.adjustments', { user_id: userId }, { enabled: seesDebts });
  // Entries are summed before they are judged: 30 and -10 leave 20 owed, while 10 and -10 leave 0
  // and give no hint.
  const owed = adjustments.data?.reduce((sum, { repayable }) => sum + repayable, 0) ?? 0;
  const hints = [
    seesShifts && open.data?.total && t('staff.users.open_shift'),
    seesDiary && booked.data && t('staff.users.coming_bookings', { count: booked.data }),
    seesDebts && owed > 0 && t('staff.users.still_owes', { amount: money(owed) }),
  ];
  return hints.filter(Boolean).join(' ') || undefined;
}
