import { useApp } from '../../core/app.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';

/** Says, beside the switch that keeps somebody from signing in, what they leave behind: a drawer to count, or bookings. */
export function useLeavingHint(userId: number | undefined, leaves: boolean): string | undefined {
  const { t } = useT();
  const asks = userId !== undefined && leaves;
  const seesShifts = useApp((app) => app.can('cash.shift.any')) && asks;
  const seesDiary = useApp((app) => app.moduleOn('appointments') && app.can('customer.view')) && asks;
  const open = useQuery('cash.shifts', { userId, status: 'open' }, { enabled: seesShifts });
  const booked = useQuery('appointments.coming', { staff_user_id: userId ?? 0 }, { enabled: seesDiary });
  const hints = [
    seesShifts && open.data?.total && t('staff.users.open_shift'),
    seesDiary && booked.data && t('staff.users.coming_bookings', { count: booked.data }),
  ];
  return hints.filter(Boolean).join(' ') || undefined;
}
