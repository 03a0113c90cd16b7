/*
 * Shows the kitchen's tickets in columns by status and rings for those nobody has seen. The board
 * hook supplies tickets, stations and pickups; this page derives the unseen tickets from them and
 * feeds them to the ring. Ticket cards act through one shared set of handlers, which call the
 * backend and report failures. The page can swap the columns for the cook's own timings, and it
 * opens a print preview over either view. A printed ticket that was still new moves on to
 * preparing.
 */
import { BellOff, ChefHat, LogOut, RefreshCw, Timer, Volume2 } from 'lucide-react';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { useNavigate } from 'react-router';
import type { DisplayTicket } from '../../../../main/services/restaurant/records.ts';
import type { TicketStatus } from '../../../../shared/restaurant/statuses.ts';
import { useApp } from '../../../core/app.ts';
import { call } from '../../../core/calls.ts';
import { isKitchenWindow } from '../../../core/kitchenWindow.ts';
import { useT } from '../../../core/language.ts';
import { useNow } from '../../../core/useNow.ts';
import { PrintPreview, usePrintPreview } from '../../../features/printPreview/index.ts';
import { ringer, useRinger, useRingerUnlock } from '../../../features/ringer/index.ts';
import { Button, Icon, Notice, Select, Spinner, Tag, useAttempt } from '../../../kit/index.ts';
import { landingPath } from '../../../shell/Home.tsx';
import { COLUMNS, heldBack, isUnseen } from './board.ts';
import { MyKitchenWork } from './MyKitchenWork.tsx';
import { useStationRing } from './stationRing.ts';
import { type TicketActions, TicketCard } from './TicketCard.tsx';
import { useKitchenBoard } from './useKitchenBoard.ts';
import './kitchen.css';

export default function KitchenDisplay() {
  const { t } = useT();
  const navigate = useNavigate();
  const home = useApp(landingPath);
  const board = useKitchenBoard();
  const { station, reload } = board;
  // Before the first load there is no data, and an empty list keeps the counts and the ring
  // working. The page below still tests the data itself, to tell loading from an empty board.
  const tickets = board.tickets.data ?? [];
  const unseen = tickets.filter(isUnseen);
  const [showsMine, setShowsMine] = useState(false);
  const preview = usePrintPreview();
  const { attempt } = useAttempt();
  // Kept apart from the other attempt so that its busy state stands for "Seen" on the whole list
  // alone. Both the button's spinner and the silence of the ring depend on that.
  const seeingAll = useAttempt();

  // The kitchen's own window goes by the rights of whoever is signed in at the till, so the cooks are told about them.
  const person = useApp(({ session }) => session?.id);
  const refused = !useApp((app) => app.can('kds.use'));
  // An effect event calls the latest reload without making it a dependency, so the effect below
  // runs when the person changes and not whenever reload is a new function.
  const reloadFor = useEffectEvent(reload);
  // Remembers whose rights the board was last loaded under. It starts with the present person, so
  // the first run of the effect finds no difference and causes no extra load.
  const seenPerson = useRef(person);
  // Signing in, signing out and changing from one person to another each alter the id and so
  // reload the board, since the answer may depend on the new person's rights.
  useEffect(() => {
    if (seenPerson.current !== person) void reloadFor();
    seenPerson.current = person;
  }, [person]);

  useRingerUnlock();
  const { ringing, unlocked } = useRinger();
  // Nobody could silence it while "Seen" is refused.
  useStationRing(station, seeingAll.busy || refused ? [] : unseen);

  const failed = t('restaurant.kds.update_failed');
  // Has no failure handling of its own, so callers must wrap it in an attempt. That lets seeAll
  // stop at the first error and report it once, rather than once per ticket.
  const acknowledge = ({ id }: DisplayTicket) => call('kds.acknowledge', { ticket_id: id });
  // The via value tells the backend whether the status came from a button or followed from a
  // printout.
  const setStatus = (ticket_id: number, status: TicketStatus, via: 'button' | 'print') =>
    attempt(() => call('kds.setStatus', { ticket_id, status, via }), { failed });

  const actions: TicketActions = {
    onSeen: (ticket) => attempt(() => acknowledge(ticket), { failed }),
    onMove: (ticket, status) => setStatus(ticket.id, status, 'button'),
    // Opens the preview and hands it a loader for the ticket's HTML. The sourceId put on the slip
    // is what acceptPrinted later uses to find the ticket again.
    onPrint({ id, ticket_no, station, station_id }) {
      const slip = {
        jobType: 'kitchen',
        title: t('restaurant.kds.ticket_title', { ticket_no }),
        reference: ticket_no,
        source: 'kitchen_ticket',
        sourceId: id,
        station: station ?? undefined,
        stationId: station_id ?? undefined,
      } as const;
      const load = async () => (await call('kds.ticketHtml', { id })).html;
      void attempt(() => preview.showAsync(slip, load), { failed: t('restaurant.kds.print_failed') });
    },
  };

  // Acknowledges the tickets one after another. If the third of five fails, the first two stay
  // acknowledged, the last two are not tried and the reload is skipped.
  async function seeAll() {
    for (const ticket of unseen) await acknowledge(ticket);
    // Or the ring would start again for the list from before.
    await reload();
  }

  // Looks the ticket up in the current list, because it may have moved on while the preview was
  // open. Only a new ticket is accepted by printing, so reprinting one that is already preparing
  // or ready does not set it back.
  function acceptPrinted() {
    const printed = tickets.find(({ id }) => id === preview.request?.sourceId);
    if (printed?.status === 'new') void setStatus(printed.id, 'preparing', 'print');
  }

  // The order of the cases matters. The ring is silenced first, whichever way out is taken, and
  // the kitchen's own window closes instead of navigating.
  function exit() {
    ringer.stop();
    // React Router keeps the position in its history as idx. With 0 or no idx there is no earlier
    // page of the app to return to, so the last case goes to the start.
    if (isKitchenWindow()) window.pos.closeWindow?.();
    // For a cook the start leads back here. The account page has the menu around it, with the way to sign out.
    else if (home === '/kds') navigate('/account');
    else if (window.history.state?.idx > 0) navigate(-1);
    else navigate('/');
  }

  // The station choice appears only with two or more stations, and its value 0 stands for all of
  // them. When loading fails, the notice picks the most telling cause: nobody signed in, then a
  // missing right, then the error itself. Tickets that were loaded before stay visible below the
  // notice, and the spinner shows only while there is neither data nor an error.
  return (
    <main className="kds">
      <header className="kds-bar" data-on-surface>
        <h1>
          <Icon icon={ChefHat} size={24} />
          {t('restaurant.kds.title')}
        </h1>
        {board.stations.length > 1 && (
          <Select
            aria-label={t('restaurant.kds.station')}
            value={board.chosen?.id ?? 0}
            onChange={(event) => board.choose(Number(event.target.value))}
          >
            <option value={0}>{t('restaurant.kds.all_stations')}</option>
            {board.stations.map(({ id, name }) => (
              <option key={id} value={id}>
                {name}
              </option>
            ))}
          </Select>
        )}
        {station && (
          <Tag title={t(`restaurant.kds.queue.${station.effective_queue_mode}_hint`)}>
            {t(`restaurant.kds.queue.${station.effective_queue_mode}`)}
          </Tag>
        )}
        {unseen.length > 0 && (
          <Button
            variant="primary"
            icon={BellOff}
            loading={seeingAll.busy}
            onClick={() => seeingAll.attempt(seeAll, { failed })}
          >
            {t('restaurant.kds.seen_all', { count: unseen.length })}
          </Button>
        )}
        {ringing && !unlocked && (
          <Button icon={Volume2} onClick={() => ringer.unlock()}>
            {t('restaurant.waiter.ring.turn_on_sound')}
          </Button>
        )}
        <span className="kds-active">{t('restaurant.kds.active', { count: tickets.length })}</span>
        <Button
          icon={RefreshCw}
          iconOnly
          aria-label={t('restaurant.kds.refresh')}
          title={t('restaurant.kds.refresh')}
          onClick={reload}
        />
        <Button icon={Timer} aria-pressed={showsMine} onClick={() => setShowsMine(!showsMine)}>
          {t('restaurant.kds.mine.button')}
        </Button>
        <Button icon={LogOut} onClick={exit}>
          {t('restaurant.kds.exit')}
        </Button>
      </header>
      {board.tickets.error && (
        <Notice tone="bad">
          <strong>{t('restaurant.kds.stopped')}</strong>{' '}
          {!person
            ? t('restaurant.kds.nobody')
            : refused
              ? t('restaurant.kds.needs_right')
              : board.tickets.error}
        </Notice>
      )}
      {showsMine ? (
        <MyKitchenWork onBack={() => setShowsMine(false)} />
      ) : board.tickets.data ? (
        <Columns board={board} actions={actions} />
      ) : (
        !board.tickets.error && <Spinner label={t('restaurant.kds.loading')} />
      )}
      {preview.request && (
        <PrintPreview
          {...preview.request}
          open
          printLabel={t('restaurant.kds.reprint')}
          onPrinted={acceptPrinted}
          onClose={preview.hide}
        />
      )}
    </main>
  );
}

/**
 * Sits in its own component so that the clock's tick redraws the columns each second and not the
 * whole page with its bar and preview.
 */
function Columns({ board, actions }: { board: ReturnType<typeof useKitchenBoard>; actions: TicketActions }) {
  const { t, number } = useT();
  const now = useNow(1000).getTime();
  const tickets = board.tickets.data ?? [];
  // Worked out over all tickets at once, before they are split by column, as a set of ticket ids
  // that each card is checked against.
  const locked = heldBack(tickets, board.station);
  return (
    // Without a ticket nothing in it takes the focus, so the frame does, for scrolling by keyboard.
    <div className="kds-columns" tabIndex={tickets.length > 0 ? undefined : 0}>
      {COLUMNS.map((column) => {
        const title = t(`restaurant.kds.column.${column.status}`);
        // Filtering keeps the order in which the board delivered the tickets. A pickup is looked
        // up for the ready column alone, so cards elsewhere get none.
        const here = tickets.filter((ticket) => ticket.status === column.status);
        return (
          <section key={column.status} className="kds-column" data-status={column.status} aria-label={title}>
            <h2>
              {title} <span className="num">{number(here.length)}</span>
            </h2>
            <div className="kds-tickets">
              {here.map((ticket) => (
                <TicketCard
                  key={ticket.id}
                  {...actions}
                  ticket={ticket}
                  column={column}
                  now={now}
                  locked={locked.has(ticket.id)}
                  pickup={
                    column.status === 'ready'
                      ? board.pickups.find((pickup) => pickup.ticket_id === ticket.id)
                      : undefined
                  }
                />
              ))}
              {here.length === 0 && (
                <p className="kds-empty">
                  <strong>{t('restaurant.kds.empty_title')}</strong>
                  {column.status === 'new' && t('restaurant.kds.empty_new')}
                </p>
              )}
            </div>
          </section>
        );
      })}
    </div>
  );
}
