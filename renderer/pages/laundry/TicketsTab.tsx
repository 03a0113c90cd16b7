/*
 * Lists laundry tickets in pages, with a search, a stage filter and a toggle. The filter values go
 * into the paged query, whose rows feed both the table and the custom columns. The ready-by column
 * is worked out here, against this device's clock.
 */
import { Ticket } from 'lucide-react';
import type { ReactNode } from 'react';
import type { LaundryTicket } from '../../../main/services/laundry/records.ts';
import { ALL_STAGES, isOpenTicket } from '../../../shared/laundry/stages.ts';
import { date, relative } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useCustomColumns } from '../../features/customFields/index.ts';
import { Badge, filter, List, useFilters, usePages } from '../../kit/index.ts';
import { TicketMarks, TicketStage, useStageName } from './labels.tsx';

export function TicketsTab({
  onOpen,
  emptyAction,
}: {
  onOpen: (id: number) => void;
  emptyAction: ReactNode;
}) {
  const { t } = useT();
  const stageName = useStageName();
  // The toggle starts switched on, so the list is narrowed before the user touches a filter.
  const filters = useFilters({
    search: filter.search({ placeholder: t('trades.laundry.search') }),
    status: filter.select({
      label: t('trades.col.stage'),
      all: t('trades.all_stages'),
      options: ALL_STAGES.map((value) => ({ value, label: stageName(value) })),
    }),
    active: filter.toggle({ label: t('trades.laundry.not_collected'), initial: true }),
  });
  const tickets = usePages('laundry', 'laundry.tickets', filters.values);
  // Takes the loaded rows, so it has to follow usePages.
  const customColumns = useCustomColumns('laundry_tickets', tickets.rows);
  return (
    <List
      {...tickets}
      label={t('trades.laundry.view.tickets')}
      filters={filters}
      onOpen={({ id }) => onOpen(id)}
      empty={{
        icon: Ticket,
        title: t('trades.laundry.empty_title'),
        message: t('trades.laundry.empty_message'),
        action: emptyAction,
      }}
      columns={[
        {
          title: t('trades.laundry.col.ticket'),
          field: 'ticket_no',
          as: 'code',
          cell: (ticket) => (
            <>
              {ticket.ticket_no} <TicketMarks ticket={ticket} />
            </>
          ),
        },
        {
          title: t('trades.col.customer'),
          field: 'customer_name',
          // Kept left to right, so that the number reads the same on a right-to-left screen.
          sub: ({ customer_phone }) => customer_phone && <bdi dir="ltr">{customer_phone}</bdi>,
          phone: 'bare',
        },
        { title: t('trades.laundry.col.pieces'), field: 'piece_count', as: 'number' },
        { title: t('trades.col.received'), field: 'received_at', as: 'dateTime', phone: 'hidden' },
        {
          title: t('trades.laundry.col.ready_by'),
          field: 'expected_at',
          cell: (ticket) => <ReadyBy ticket={ticket} />,
        },
        { title: t('trades.col.balance'), field: 'balance_due', as: 'money', phone: 'end' },
        {
          title: t('trades.col.stage'),
          field: 'status',
          cell: ({ status }) => <TicketStage status={status} />,
          phone: 'bare',
        },
        ...customColumns,
        { title: t('common.record.updated'), field: 'updated_at', as: 'stamp' },
      ]}
    />
  );
}

/**
 * Words the distance to the promised time in the largest fitting unit. The clock is read while
 * rendering, so the text stands still until the row is drawn again.
 */
function ReadyBy({ ticket }: { ticket: LaundryTicket }) {
  const { t } = useT();
  const { expected_at } = ticket;
  // Negative once the time has passed. A missing or unreadable date parses to NaN, which must be
  // caught first: each comparison below would be false for it.
  const minutes = (Date.parse(expected_at ?? '') - Date.now()) / 60_000;
  if (Number.isNaN(minutes)) return '—';
  // A late ticket shows the relative time, and the badge is added only while it is open.
  if (minutes < 0) {
    return (
      <>
        {relative(expected_at)}{' '}
        {isOpenTicket(ticket) && <Badge tone="bad">{t('trades.laundry.overdue')}</Badge>}
      </>
    );
  }
  // Rounding comes before the comparison. 1420 minutes are 23.67 hours, which round to 24, so the
  // hours are skipped and the text says 1 day, not 24 hours.
  const [hours, days] = [Math.round(minutes / 60), Math.round(minutes / 1440)];
  // Rounded up, so 20 seconds left still read as 1 minute.
  if (minutes < 60) return t('trades.laundry.in_minutes', { count: Math.ceil(minutes) });
  if (hours < 24) return t('trades.laundry.in_hours', { count: hours });
  // From 30 rounded days the date itself is shown: 29.4 days read as 29 days, 29.5 as the date.
  return days < 30 ? t('trades.laundry.in_days', { count: days }) : date(expected_at);
}
