/*
 * Loads attendance per person for a period and lists it, one row a person. The period filter feeds
 * the query and the query feeds the table, so a changed date asks anew instead of sifting rows
 * already held. If either date is missing, the query is not enabled and the table is given no
 * rows.
 */
import { Users } from 'lucide-react';
import { daysAgo, today } from '../../core/dates.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { filter, List, useFilters } from '../../kit/index.ts';

/** Days, lateness and hours of each person, from the time clock. */
export function Attendance() {
  const { t, number } = useT();
  // From six days ago to today is seven calendar days, counting both ends.
  const filters = useFilters(filter.period({ from: daysAgo(6), to: today() }));
  const { from = '', to = '' } = filters.values;
  const people = useQuery('workforce.attendance', { from, to }, { enabled: from !== '' && to !== '' });
  // Keeps exactly one decimal, so 450 minutes read 7.5 and 480 read 8.0.
  const hours = (minutes: number) =>
    number(minutes / 60, { minimumFractionDigits: 1, maximumFractionDigits: 1 });

  return (
    <List
      label={t('fashion.workers.attendance')}
      query={people}
      rows={from && to ? people.data : []}
      rowKey={({ user_id }) => user_id}
      filters={filters}
      columns={[
        { title: t('fashion.groups.name'), field: 'full_name' },
        { title: t('fashion.workers.days'), field: 'days', as: 'number' },
        {
          title: t('fashion.risk.late'),
          field: 'late_minutes',
          as: 'number',
          // The column's field is the minutes, but the number of late days decides whether there
          // is anything to show.
          cell: ({ late_days: days, late_minutes: minutes }) =>
            days > 0 ? t('fashion.workers.late_days_min', { days, minutes }) : '—',
          tone: ({ late_days }) => late_days > 0 && 'warn',
        },
        {
          title: t('fashion.workers.hours'),
          field: 'worked_minutes',
          as: 'number',
          cell: ({ worked_minutes }) => hours(worked_minutes),
        },
        {
          title: t('fashion.workers.overtime'),
          field: 'overtime_minutes',
          as: 'number',
          // Goes through hours() first, so 90 minutes reach the phrase as 1.5; no overtime gives a
          // dash.
          cell: ({ overtime_minutes: minutes }) =>
            minutes > 0 ? t('fashion.workers.hours_short', { hours: hours(minutes) }) : '—',
        },
      ]}
      empty={{
        icon: Users,
        title: t('fashion.workers.nobody_in'),
        message: t('fashion.workers.nobody_in_message'),
      }}
    />
  );
}
