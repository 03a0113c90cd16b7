/*
 * Compares waiters over the last 1, 7 or 30 days in a sortable table. The chosen range and the
 * moment the page was opened give the query its window, and the rows are shown as the service
 * returns them, apart from the nudges per pickup, which are worked out here. Averages and ratios
 * that do not exist show a dash, so they cannot be mistaken for zero. A button leads to the full
 * report for users who may open it.
 */
import { ChartColumn, HandPlatter } from 'lucide-react';
import { useState } from 'react';
import { useNavigate } from 'react-router';
import type { WaiterPerformance } from '../../../../main/services/waiters/records.ts';
import { addDays, dayWindow } from '../../../../shared/days.ts';
import { roundTo } from '../../../../shared/rounding.ts';
import { businessZone, number, todayInZone } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { mayOpen } from '../../../core/pages.ts';
import { useQuery } from '../../../core/queries.ts';
import { Button, Chips, List, type ListColumn, Row, Tag } from '../../../kit/index.ts';

const RANGES = [1, 7, 30] as const;
/**
 * Used for the permission check as well as for the navigation, so the button shows only if its own
 * target may be opened.
 */
const REPORT = '/reports?report=waiter_performance';

/**
 * Null without pickups, where the division would give NaN or Infinity. 6 nudges over 3 pickups
 * give 2, and 0 nudges over 4 give a real 0, not a dash.
 */
const nudgesPerPickup = ({ nudges, pickups }: WaiterPerformance) =>
  pickups > 0 ? roundTo(nudges / pickups, 1) : null;

export function Performance() {
  const { t } = useT();
  const navigate = useNavigate();
  const [days, setDays] = useState<(typeof RANGES)[number]>(7);
  // Taken once and kept in state. A new date on each render would change the query's arguments
  // every time.
  const [openedAt] = useState(() => new Date());
  // Today counts as one of the days: 7 goes back 6 days and 1 goes back none. The window opens at
  // the start of that day in the zone of the business and ends one minute after the page was
  // opened.
  const query = useQuery('waiters.performance', {
    from: dayWindow(addDays(todayInZone(openedAt), 1 - days), businessZone()).start,
    to: new Date(openedAt.getTime() + 60_000).toISOString(),
  });

  // Builds one column for an average time. The type of field admits only the row's avg_ fields,
  // and the unit picks the wording, so it must fit the unit in which the field is measured.
  function duration(
    column: 'serve' | 'answer' | 'pickup',
    field: keyof WaiterPerformance & `avg_${string}`,
    unit: 'minutes' | 'seconds',
  ): ListColumn<WaiterPerformance> {
    // Only null becomes a dash; an average of 0 is still shown with its unit.
    const cell = (row: WaiterPerformance) =>
      row[field] === null ? '—' : t(`restaurant.waiters.${unit}`, { n: number(row[field]) });
    return { title: t(`restaurant.waiters.col.${column}`), field, as: 'number', cell };
  }

  return (
    <>
      <Row className="waiters-spread">
        <Chips
          aria-label={t('restaurant.waiters.period')}
          options={RANGES.map((value) => ({ value, label: t(`restaurant.waiters.range.${value}`) }))}
          value={days}
          onChange={setDays}
        />
        {mayOpen(REPORT) && (
          <Button type="button" variant="subtle" icon={ChartColumn} onClick={() => navigate(REPORT)}>
            {t('restaurant.waiters.full_report')}
          </Button>
        )}
      </Row>
      <List
        label={t('restaurant.waiters.tab.performance')}
        query={query}
        rows={query.data}
        rowKey={(row) => row.user_id}
        empty={{ icon: HandPlatter, title: t('restaurant.waiters.empty_title') }}
        columns={[
          { title: t('restaurant.waiters.col.waiter'), field: 'full_name', sub: (row) => row.code },
          { title: t('restaurant.waiters.col.orders'), field: 'orders', as: 'number' },
          { title: t('restaurant.waiters.col.guests'), field: 'guests', as: 'number' },
          { title: t('restaurant.waiters.col.items'), field: 'items', as: 'number' },
          { title: t('restaurant.waiters.col.sales'), field: 'sales', as: 'money', phone: 'end' },
          { title: t('restaurant.waiters.col.tips'), field: 'tips', as: 'money' },
          duration('serve', 'avg_serve_minutes', 'minutes'),
          duration('answer', 'avg_response_seconds', 'seconds'),
          duration('pickup', 'avg_pickup_seconds', 'seconds'),
          {
            title: t('restaurant.waiters.col.nudges'),
            as: 'number',
            // The ratio is no field of the row, so the column brings its own value to sort by: the
            // number itself, and undefined where the cell shows a dash.
            sortValue: (row) => nudgesPerPickup(row) ?? undefined,
            cell: (row) => nudgesPerPickup(row) ?? '—',
            // Escalations appear under the ratio, and only if there were some, even for a waiter
            // whose ratio is a dash.
            sub: ({ escalations: count }) =>
              count > 0 && <Tag tone="bad">{t('restaurant.waiters.escalations', { count })}</Tag>,
          },
          { title: t('restaurant.waiters.col.hours'), field: 'hours_on_floor', as: 'number' },
        ]}
      />
    </>
  );
}
