/*
 * Shows the signed-in cook how many tickets were handled between two days and how long they waited
 * and took. The two dates drive a single query, whose summary fills the figures on top and whose
 * tickets fill the list. Each row ends in a badge that weighs the time taken against the target.
 */
import { Timer } from 'lucide-react';
import type { TicketTiming } from '../../../../main/services/restaurant/records.ts';
import { today } from '../../../core/dates.ts';
import { dotted, number } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { useQuery } from '../../../core/queries.ts';
import { useDatedState } from '../../../core/useDatedState.ts';
import { Badge, Button, Columns, DateField, List, type ListColumn, Stat } from '../../../kit/index.ts';

/** How long the signed-in cook's tickets waited and took. */
export function MyKitchenWork({ onBack }: { onBack: () => void }) {
  const { t } = useT();
  // Both ends start at today, so the first view covers a single day. Each date field is bounded by
  // the other, which keeps the start from being picked after the end.
  const [from, setFrom] = useDatedState(today);
  const [to, setTo] = useDatedState(today);
  // The previous answer stays on screen while a new range loads, so the figures don't drop to
  // blanks at each change of date.
  const work = useQuery('kds.mine', { from, to }, { keepPrevious: true });
  const summary = work.data?.summary;
  // Tests for a number and not for truth, so a wait of 0 minutes is shown as 0, while a missing
  // time becomes a dash.
  const minutes = (value: number | null | undefined) =>
    typeof value === 'number' ? t('restaurant.kds.mine.minutes', { minutes: number(value, 1) }) : '—';
  // Builds the three columns of minutes, which differ in title and field alone. The narrow field
  // type admits only timings that the minutes helper can format.
  const minutesColumn = (
    title: string,
    field: 'wait_minutes' | 'prep_minutes' | 'target_minutes',
  ): ListColumn<TicketTiming> => ({
    title,
    field,
    as: 'number',
    // Without this the cell would not get the unit, the single decimal place and the dash for a
    // missing time.
    cell: (ticket) => minutes(ticket[field]),
  });

  // Clearing a date field yields an empty day, which is replaced by today, so the query is given a
  // date in either case.
  return (
    <section className="kds-mine">
      <header>
        <div>
          <h2>{t('restaurant.kds.mine.title')}</h2>
          <p>{t('restaurant.kds.mine.hint')}</p>
        </div>
        <DateField
          label={t('restaurant.kds.mine.from')}
          value={from}
          max={to}
          since=""
          onChange={(day) => setFrom(day || today())}
        />
        <DateField
          label={t('restaurant.kds.mine.to')}
          value={to}
          min={from}
          since={from}
          onChange={(day) => setTo(day || today())}
        />
        <Button onClick={onBack}>{t('restaurant.kds.mine.back')}</Button>
      </header>
      <Columns least={150}>
        <Stat label={t('restaurant.kds.mine.tickets')} value={number(summary?.tickets)} />
        <Stat label={t('restaurant.kds.mine.done')} value={number(summary?.done)} />
        <Stat label={t('restaurant.kds.mine.on_time')} value={number(summary?.on_time)} tone="ok" />
        <Stat
          label={t('restaurant.kds.mine.late')}
          value={number(summary?.late)}
          tone={summary?.late ? 'bad' : undefined}
        />
        <Stat label={t('restaurant.kds.mine.avg')} value={minutes(summary?.avg_prep_minutes)} />
      </Columns>
      <List
        label={t('restaurant.kds.mine.title')}
        query={work}
        rows={work.data?.tickets}
        empty={{ icon: Timer, title: t('restaurant.kds.mine.empty') }}
        columns={[
          {
            title: t('restaurant.kds.mine.col.ticket'),
            field: 'ticket_no',
            as: 'code',
            // Names the table, or the order number when there is no table, followed by the
            // station.
            sub: (ticket) => dotted(ticket.table_name ?? ticket.order_no, ticket.station),
          },
          { title: t('restaurant.kds.mine.col.items'), field: 'items' },
          { title: t('restaurant.kds.mine.col.accepted'), field: 'accepted_at', as: 'dateTime' },
          minutesColumn(t('restaurant.kds.mine.col.waited'), 'wait_minutes'),
          minutesColumn(t('restaurant.kds.mine.col.took'), 'prep_minutes'),
          minutesColumn(t('restaurant.kds.mine.col.target'), 'target_minutes'),
          {
            title: t('restaurant.kds.mine.col.result'),
            field: 'over_minutes',
            // The column is tied to over_minutes, but the badge also needs ready_at and late, so
            // it takes the whole ticket.
            cell: (ticket) => <Result ticket={ticket} />,
          },
        ]}
      />
    </section>
  );
}

/**
 * The checks run from least to most known. An unfinished ticket has no verdict, whatever its other
 * fields say.
 */
function Result({ ticket: { ready_at, over_minutes, late } }: { ticket: TicketTiming }) {
  const { t } = useT();
  if (!ready_at) return <Badge tone="info">{t('restaurant.kds.mine.in_progress')}</Badge>;
  // Finished, but with no overrun to judge by, so the badge says done without calling it late or
  // on time.
  if (over_minutes === null) return <Badge>{t('restaurant.kds.mine.done_label')}</Badge>;
  // The late flag comes with the ticket and is not worked out here. The minutes over serve only
  // for the text.
  if (late)
    return <Badge tone="bad">{t('restaurant.kds.mine.late_by', { minutes: number(over_minutes, 1) })}</Badge>;
  return <Badge tone="ok">{t('restaurant.kds.mine.on_time_label')}</Badge>;
}
