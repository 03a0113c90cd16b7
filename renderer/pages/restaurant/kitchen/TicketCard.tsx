/*
 * Draws one kitchen ticket: its place, clock, dishes and pickup, and the buttons that mark it as
 * seen, print it or move it on. The card works out a single clock from `now` and hands it to the
 * clock bar and to each dish line, so that all of them count from the same moment. It keeps no
 * copy of the ticket: a press goes up through the actions, and the card changes when its parent
 * passes new props. The times run on because `now` does.
 */
import { Eye, Printer } from 'lucide-react';
import type { KeyboardEvent } from 'react';
import type { DisplayTicket } from '../../../../main/services/restaurant/records.ts';
import type { PickupState as Pickup } from '../../../../main/services/waiters/records.ts';
import { parseModifiers } from '../../../../shared/catalogue/modifiers.ts';
import type { TicketStatus } from '../../../../shared/restaurant/statuses.ts';
import { hasCount, lineName } from '../../../../shared/restaurant/tableOrder.ts';
import { dotted, number } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { Button } from '../../../kit/index.ts';
import { type Column, clockText, isUnseen, type TicketClock, ticketClock } from './board.ts';
import { PickupState, useNudge } from './PickupState.tsx';

export type TicketActions = {
  onSeen: (ticket: DisplayTicket) => void;
  onMove: (ticket: DisplayTicket, status: TicketStatus) => void;
  onPrint: (ticket: DisplayTicket) => void;
};

type Props = TicketActions & {
  ticket: DisplayTicket;
  /**
   * Decides the main button: its label follows `status`, and a press moves the ticket to `next`.
   */
  column: Column;
  /**
   * In milliseconds, on the scale of `Date.parse`, since the clock subtracts the ticket's times
   * from it.
   */
  now: number;
  /** An older ticket must be accepted first. */
  locked: boolean;
  pickup: Pickup | undefined;
};

export function TicketCard({ ticket, column, now, locked, pickup, onSeen, onMove, onPrint }: Props) {
  const { t } = useT();
  const place = ticket.table_name ?? t('restaurant.order_type.takeaway');
  const clock = ticketClock(ticket, now);
  const nudge = useNudge(pickup, place, now);
  // The clock of a finished ticket stands still, so one that missed its target would stay "bad"
  // for good. In the ready column there is nothing left to hurry, and the mark is dropped there.
  // Where a ticket is unseen, that mark goes before this one.
  const late = clock.tone === 'bad' && column.status !== 'ready';

  function onKeyDown(event: KeyboardEvent) {
    // Lower-casing lets the key work with Shift or Caps Lock too. The key can bubble up from a
    // button inside the card, so `possible` is checked here and not left to the focus.
    if (event.key.toLowerCase() === 'n' && nudge.possible) void nudge.send();
  }

  return (
    <article
      className="ticket"
      aria-label={dotted(place, ticket.ticket_no)}
      data-mark={isUnseen(ticket) ? 'unseen' : late ? 'late' : undefined}
      data-locked={locked || undefined}
      data-on-surface
      tabIndex={nudge.offered ? 0 : undefined}
      onKeyDown={onKeyDown}
    >
      <header>
        <div>
          <h3>{place}</h3>
          <p>
            {dotted(
              ticket.order_no,
              ticket.station ?? t('restaurant.kitchen.default_station'),
              ticket.waiter_name,
            )}
          </p>
        </div>
        {isUnseen(ticket) && (
          <Button icon={Eye} onClick={() => onSeen(ticket)}>
            {t('restaurant.kds.seen')}
          </Button>
        )}
      </header>
      <TicketClockBar clock={clock} />
      <ul>
        {ticket.items.map((line) => (
          <TicketLine key={line.id} line={line} clock={clock} />
        ))}
      </ul>
      {pickup && <PickupState pickup={pickup} now={now} nudge={nudge} />}
      <footer>
        <Button
          size="lg"
          icon={Printer}
          iconOnly
          aria-label={t('restaurant.kds.reprint_ticket', { ticket_no: ticket.ticket_no })}
          onClick={() => onPrint(ticket)}
        />
        <Button
          size="lg"
          variant="primary"
          disabled={locked}
          title={locked ? t('restaurant.kds.queue.locked') : undefined}
          onClick={() => onMove(ticket, column.next)}
        >
          {t(column.status === 'new' ? 'restaurant.kds.accept' : `restaurant.kds.action.${column.status}`)}
        </Button>
      </footer>
    </article>
  );
}

/**
 * Ends the translation key for each phase. A finished ticket tells how long it took, so "done"
 * reads as "took".
 */
const ELAPSED = { waiting: 'waiting', making: 'making', done: 'took' } as const;

/**
 * A waiting ticket shows its age alone, because its target starts to count only when it is
 * accepted. After that, a null `left` means that no target is set, and the sign of `left` picks
 * the wording, so the time itself is passed without it.
 */
function TicketClockBar({ clock: { phase, elapsed, left, tone } }: { clock: TicketClock }) {
  const { t } = useT();
  return (
    <p className="ticket-clock num" data-clock={tone}>
      <span>{t(`restaurant.kds.clock.${ELAPSED[phase]}`, { time: clockText(elapsed) })}</span>
      {phase !== 'waiting' && (
        <strong>
          {left === null
            ? t('restaurant.kds.clock.no_target')
            : t(left < 0 ? 'restaurant.kds.clock.over' : 'restaurant.kds.clock.left', {
                time: clockText(Math.abs(left)),
              })}
        </strong>
      )}
    </p>
  );
}

/**
 * For `moved_to`, null and empty differ: null shows nothing, while an empty name still shows the
 * arrow, with the word for takeaway after it.
 */
function TicketLine({ line, clock }: { line: DisplayTicket['items'][number]; clock: TicketClock }) {
  const { t, dir } = useT();
  const options = parseModifiers(line.modifiers_json).map((option) => option.name);
  // Each dish counts from the ticket's acceptance, not from a start of its own. With 8 minutes of
  // preparation and 500 seconds elapsed, 480 - 500 leaves -20, shown as "+0:20". A dish without
  // preparation minutes, or with 0, gets no countdown.
  const left = line.prep_minutes && clock.phase !== 'waiting' ? line.prep_minutes * 60 - clock.elapsed : null;
  return (
    <li>
      <b className="num">{hasCount(line) && `${number(line.quantity)}×`}</b>
      <div>
        <strong>{lineName(line)}</strong>
        {options.length > 0 && <span>+ {options.join(', ')}</span>}
        {line.note && <em>! {line.note}</em>}
        {line.seat && <span>{t('restaurant.kds.seat', { seat: line.seat })}</span>}
        {line.moved_to != null && (
          <em>
            {dir === 'rtl' ? '←' : '→'} <bdi>{line.moved_to || t('restaurant.order_type.takeaway')}</bdi>
          </em>
        )}
      </div>
      {left !== null && <ItemCountdown left={left} />}
    </li>
  );
}

/**
 * `clockText` is made for seconds from 0 up, so the sign is taken off and written as a plus for
 * time overrun. The fixed direction keeps that plus in front in a right-to-left language.
 */
function ItemCountdown({ left }: { left: number }) {
  return (
    <small className="num" dir="ltr" data-over={left < 0 || undefined}>
      {left < 0 && '+'}
      {clockText(Math.abs(left))}
    </small>
  );
}
