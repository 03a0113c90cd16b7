/*
 * Shows attendance for a chosen period, one row per person, with three figures above the list. The
 * late days and overtime are added up from the same rows the list shows, while the number on the
 * clock comes from a second query that knows no period. That second query also marks the people in
 * the list who are clocked in now. AttendanceActions is separate and leads to the staff page for
 * corrections.
 */
import { Clock, Pencil } from 'lucide-react';
import { useNavigate } from 'react-router';
import { firstOfMonth } from '../../../shared/hr/dates.ts';
import { roundTo } from '../../../shared/rounding.ts';
import { useApp } from '../../core/app.ts';
import { today } from '../../core/dates.ts';
import { dateTime, number } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { Actions, Columns, filter, List, Stat, useFilters } from '../../kit/index.ts';

/**
 * Minutes as hours with one decimal, kept even when it is zero: 120 gives "2.0".
 */
const hours = (minutes: number) => roundTo(minutes / 60, 1).toFixed(1);

export function AttendanceTab() {
  const { t } = useT();
  const thisMonth = { from: firstOfMonth(today()), to: today() };
  const filters = useFilters(filter.period(thisMonth));
  // A bound missing from the filter falls back to this month's, so the query is sent with both
  // days.
  const { from = thisMonth.from, to = thisMonth.to } = filters.values;
  const attendance = useQuery('workforce.attendance', { from, to }, { keepPrevious: true });
  // Describes this moment, whatever period is chosen. Entries are counted by distinct user_id, so
  // a person with two open entries counts once.
  const onClock = useQuery('staff.onClock').data ?? [];
  // Rows with 2, 0 and 3 late days give 5. Before any data has come it is 0.
  const sum = (figure: 'late_days' | 'overtime_minutes') =>
    attendance.data?.reduce((total, row) => total + row[figure], 0) ?? 0;

  return (
    <>
      <Columns least={150}>
        <Stat
          label={t('hr.attendance.on_clock_now')}
          value={number(new Set(onClock.map(({ user_id }) => user_id)).size)}
        />
        <Stat
          label={t('hr.attendance.late_days')}
          value={number(sum('late_days'))}
          tone={sum('late_days') > 0 ? 'warn' : undefined}
        />
        <Stat label={t('hr.attendance.overtime_hours')} value={hours(sum('overtime_minutes'))} />
      </Columns>
      <List
        label={t('hr.tab.attendance')}
        query={attendance}
        rows={attendance.data}
        rowKey={(row) => row.user_id}
        filters={filters}
        empty={{
          icon: Clock,
          title: t('hr.attendance.empty_title'),
          message: t('hr.attendance.empty_message'),
        }}
        columns={[
          {
            title: t('hr.field.name'),
            field: 'full_name',
            // The clock-in time under the name, for someone who is clocked in now; others get no
            // second line, even if they worked in the period.
            sub(row) {
              const open = onClock.find(({ user_id }) => user_id === row.user_id);
              return open && t('hr.attendance.in_since', { time: dateTime(open.clock_in) });
            },
          },
          { title: t('hr.attendance.days'), field: 'days', as: 'number' },
          {
            title: t('hr.attendance.late'),
            field: 'late_days',
            as: 'number',
            tone: (row) => row.late_days > 0 && 'warn',
            // Zero late days show a dash, and the minutes are mentioned just when there is a late
            // day to explain them.
            cell: (row) =>
              row.late_days
                ? t('hr.attendance.late_days_minutes', { days: row.late_days, minutes: row.late_minutes })
                : '—',
          },
          {
            title: t('hr.attendance.hours'),
            field: 'worked_minutes',
            as: 'number',
            cell: (row) => hours(row.worked_minutes),
          },
          {
            title: t('hr.attendance.overtime'),
            field: 'overtime_minutes',
            as: 'number',
            // The field stays in minutes and the cell turns it into hours; no overtime shows a
            // dash in place of "0.0".
            cell: (row) => (row.overtime_minutes ? hours(row.overtime_minutes) : '—'),
          },
        ]}
      />
    </>
  );
}

/**
 * Corrections are made on the staff page, so this offers a way there to those who may manage
 * users, and an empty set of actions to others.
 */
export function AttendanceActions() {
  const { t } = useT();
  const navigate = useNavigate();
  const mayCorrect = useApp((app) => app.can('users.manage'));
  return (
    <Actions
      items={[
        mayCorrect && {
          label: t('hr.attendance.corrections'),
          icon: Pencil,
          onClick: () => navigate('/staff'),
        },
      ]}
    />
  );
}
