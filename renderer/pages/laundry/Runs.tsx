/*
 * Lists one day's stops in two cards, pickups and deliveries, from a single query keyed by the
 * chosen date. The parent gives each card its own action, while the shared card draws the rows and
 * opens a ticket on a click. A pickup is marked at once; a delivery goes through a dialog for the
 * rider or through the ticket itself.
 */
import { Bike, Truck } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import type { RunStop } from '../../../main/services/laundry/records.ts';
import { call } from '../../core/calls.ts';
import { today } from '../../core/dates.ts';
import { dateTime, dotted, money } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { useDatedState } from '../../core/useDatedState.ts';
import {
  Badge,
  Button,
  Columns,
  DateInput,
  Icon,
  type IconType,
  Loaded,
  RecordLines,
  Row,
  Stack,
  TitledCard,
  useAttempt,
} from '../../kit/index.ts';
import { SendOutDialog } from './SendOutDialog.tsx';

type OnOpen = { onOpen: (id: number) => void };

/** The pickups to make and the deliveries to send out on one day. */
export function Runs({ onOpen }: OnOpen) {
  const { t } = useT();
  const { attempt, busy } = useAttempt();
  // The input below passes on a day only when it has one, so clearing it keeps the last date and
  // does not send an empty one to the query.
  const [date, setDate] = useDatedState(today);
  // The stop whose rider is being asked for; null keeps the dialog closed.
  const [sendingOut, setSendingOut] = useState<RunStop | null>(null);
  const sheet = useQuery('laundry.runs', { date });

  // Sends the status without asking first. The rows share one useAttempt, so `busy` disables the
  // pickup button of each row while a call runs, not just the clicked one.
  function markPickedUp({ id, ticket_no }: RunStop) {
    void attempt(() => call('laundry.setStatus', { id, status: 'picked_up' }), {
      done: t('trades.laundry.runs.picked_up', { ticket_no }),
      failed: t('trades.laundry.update_failed'),
    });
  }

  const pickupAction = (stop: RunStop) => (
    <Button variant="primary" disabled={busy} onClick={() => markPickedUp(stop)}>
      {t('trades.laundry.runs.mark_picked_up')}
    </Button>
  );
  // A 'ready' stop has still to leave, so its button asks for the rider. With another status the
  // button names the balance due and only opens the ticket; no status changes from here.
  const deliveryAction = (stop: RunStop) =>
    stop.status === 'ready' ? (
      <Button icon={Truck} onClick={() => setSendingOut(stop)}>
        {t('trades.laundry.runs.send_out')}
      </Button>
    ) : (
      <Button variant="primary" onClick={() => onOpen(stop.id)}>
        {t('trades.laundry.deliver', { amount: money(stop.balance_due) })}
      </Button>
    );

  return (
    <Stack>
      <Row className="run-day">
        <DateInput
          aria-label={t('trades.laundry.runs.date')}
          value={date}
          onChange={(day) => day && setDate(day)}
        />
        <p className="muted">{t('trades.laundry.runs.hint')}</p>
      </Row>
      <Loaded query={sheet}>
        {({ pickups, deliveries }) => (
          <Columns least={380} className="laundry-cards">
            <Stops
              icon={Bike}
              title={t('trades.laundry.runs.to_collect')}
              stops={pickups}
              action={pickupAction}
              onOpen={onOpen}
            />
            <Stops
              icon={Truck}
              title={t('trades.laundry.runs.to_deliver')}
              stops={deliveries}
              action={deliveryAction}
              onOpen={onOpen}
            />
          </Columns>
        )}
      </Loaded>
      {sendingOut && <SendOutDialog ticket={sendingOut} onClose={() => setSendingOut(null)} />}
    </Stack>
  );
}

type StopsProps = OnOpen & {
  icon: IconType;
  title: string;
  stops: RunStop[];
  /**
   * Drawn beside the row's button, not inside it, because HTML allows no button within a button.
   */
  action: (stop: RunStop) => ReactNode;
};

/**
 * The badge counts the stops given, so an empty list shows zero above its "none" text.
 */
function Stops({ icon, title, stops, action, onOpen }: StopsProps) {
  const { t, number } = useT();
  // The ticket's contact phone goes before the customer's own, and `||` also passes over an empty
  // one. A stop without a time reads as any time.
  const details = (stop: RunStop) =>
    dotted(
      stop.at ? dateTime(stop.at) : t('trades.laundry.runs.any_time'),
      stop.contact_phone || stop.customer_phone,
      t('trades.laundry.runs.pieces', { count: stop.piece_count }),
      stop.rider,
    );
  return (
    <TitledCard
      title={
        <span className="with-icon">
          <Icon icon={icon} /> {title}
        </span>
      }
      action={<Badge>{number(stops.length)}</Badge>}
    >
      <RecordLines items={stops} empty={t('trades.laundry.runs.none')}>
        {(stop) => (
          <>
            <button type="button" className="laundry-row" onClick={() => onOpen(stop.id)}>
              <span>
                <strong>{stop.customer_name}</strong> <small>{stop.ticket_no}</small>
              </span>
              <span>
                <bdi>{stop.address}</bdi>
              </span>
              <small>{details(stop)}</small>
            </button>
            {action(stop)}
          </>
        )}
      </RecordLines>
    </TitledCard>
  );
}
