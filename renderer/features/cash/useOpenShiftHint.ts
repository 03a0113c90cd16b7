import { useApp } from '../../core/app.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';

/** Says, beside the switch that keeps somebody from signing in, that they leave a drawer to be counted. */
export function useOpenShiftHint(userId: number | undefined, leaves: boolean): string | undefined {
  const { t } = useT();
  const seesShifts = useApp((app) => app.can('cash.shift.any'));
  const enabled = userId !== undefined && leaves && seesShifts;
  const open = useQuery('cash.shifts', { userId, status: 'open' }, { enabled });
  return enabled && open.data?.total ? t('staff.users.open_shift') : undefined;
}
