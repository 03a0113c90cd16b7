import { TriangleAlert } from 'lucide-react';
import { date, todayInZone } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { Notice } from '../../kit/index.ts';

type Props = {
  from: string;
  to: string;
  /** The moment at which a draft was made; now for one that is about to be. */
  preparedAt?: string;
};

/** A paid period is closed for good, so this says what a run of it would leave unpaid. */
export function PeriodWarnings({ from, to, preparedAt }: Props) {
  const { t } = useT();
  const notOver = to >= todayInZone(preparedAt ? new Date(preparedAt) : undefined);
  const stillIn = (useQuery('staff.onClock').data ?? []).filter(({ clock_in }) => {
    const day = todayInZone(new Date(clock_in));
    return day >= from && day <= to;
  });
  if (!notOver && stillIn.length === 0) return null;
  const names = [...new Set(stillIn.map(({ full_name }) => full_name))].join(', ');
  return (
    <Notice tone="warn" icon={TriangleAlert}>
      {notOver && <p>{t('hr.payroll.period_not_over', { date: date(to) })}</p>}
      {names && <p>{t('hr.payroll.still_clocked_in', { names })}</p>}
    </Notice>
  );
}
