/*
 * Draws the workshop part of the dashboard from one query over a date range, whose result is
 * shared by a row of tiles and a set of cards. FashionDashboard fetches and refreshes the figures,
 * then hands each card only its own slice, so the cards load no figures themselves. The set of
 * widget names decides which tiles and cards appear. Cards turn their records into rows or bars
 * and pass them to LinesCard or BarsCard, which draw nothing for an empty list, so a card can be
 * switched on and still be absent.
 */
import type { ReactNode } from 'react';
import type { ClientEvent, FashionDashboard as Figures } from '../../../main/services/dashboard/records.ts';
import { wordKey } from '../../../shared/i18n/wordKey.ts';
import { useApp } from '../../core/app.ts';
import { money, number, time } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { useRecordLinks } from '../../core/recordLinks.tsx';
import { Trans } from '../../core/Trans.tsx';
import { batchStatusLabel, codeWord, RiskTag, stageWord } from '../../features/atelier/index.ts';
import { type Bar, BarList, intl, Tag, TitledCard } from '../../kit/index.ts';
import { DASHBOARD_QUERY, useDashboardLive, useOneAtATime, type Widgets } from './hooks.ts';
import { Line, Lines, Tiles } from './parts.tsx';

type Props = { figures: Figures; widgets: Widgets };

/** The workshop of a fashion house. When its figures cannot be read, the last ones stay. */
export function FashionDashboard({ from, to, widgets }: { from: string; to: string; widgets: Widgets }) {
  // Gates only the tiles. The cards below depend on the widget set alone.
  const hasAtelier = useApp((app) => app.moduleOn('atelier'));
  const { data: figures, revalidate } = useQuery('fashion.dashboard', { from, to }, DASHBOARD_QUERY);
  // The live hook calls the wrapped reload. If three changes arrive while one reload runs, a
  // single further reload follows it, not three.
  useDashboardLive(useOneAtATime(revalidate));
  // Stands after the hooks, because React needs the same hooks to run on every render. Until the
  // first figures arrive nothing is drawn.
  if (!figures) return null;
  return (
    <>
      {hasAtelier && <AtelierTiles figures={figures} widgets={widgets} />}
      <div className="dashboard-pair dashboard-fashion">
        {widgets.has('fashion_due') && <DueOrders orders={figures.due.list} />}
        {widgets.has('wip_by_stage') && <WorkInProgress {...figures.wip} />}
        {widgets.has('revenue_by_stream') && <Revenue streams={figures.revenue} />}
        {widgets.has('fittings_today') && <Fittings fittings={figures.fittings} />}
        {widgets.has('top_artisans') && <TopArtisans artisans={figures.top_artisans} />}
        {widgets.has('low_materials') && <LowMaterials materials={figures.low_materials} />}
        {widgets.has('equipment_alerts') && <Equipment {...figures.equipment} />}
        {widgets.has('uncollected') && <Uncollected orders={figures.uncollected} />}
        {widgets.has('client_events') && <Events events={figures.events} />}
      </div>
    </>
  );
}

/**
 * Builds up to four tiles. A widget that is not in the set leaves false in its place in the list,
 * so the order of the others stays fixed.
 */
function AtelierTiles({ figures: { due, fittings, deposits_today, outstanding }, widgets }: Props) {
  const { t } = useT();
  // Takes the first entry as it comes, without sorting, so the "first at" text is right only while
  // the fittings arrive in order of time. With no fittings it is undefined and the tile says that
  // none are booked.
  const [first] = fittings;
  return (
    <Tiles
      tiles={[
        widgets.has('fashion_due') && {
          label: t('fashion.dash.due_today'),
          value: number(due.today),
          foot: t('fashion.dash.due_foot', { tomorrow: due.tomorrow, late: due.late, at_risk: due.at_risk }),
          to: '/atelier',
        },
        widgets.has('fittings_today') && {
          label: t('fashion.dash.fittings_today'),
          value: number(fittings.length),
          foot: first
            ? t('fashion.dash.first_at', { time: time(first.scheduled_at) })
            : t('fashion.dash.none_booked'),
          to: '/appointments',
        },
        widgets.has('deposits_today') && {
          label: t('fashion.dash.deposits_today'),
          value: money(deposits_today),
          foot: t('fashion.dash.deposits_foot'),
        },
        widgets.has('outstanding_balances') && {
          label: t('fashion.dash.outstanding'),
          value: money(outstanding.total),
          foot: t('fashion.dash.orders', { count: outstanding.orders }),
          to: '/atelier?tab=owing',
        },
      ]}
    />
  );
}

/** Nothing without lines. */
function LinesCard({ title, children }: { title: string; children: readonly ReactNode[] }) {
  // The children must be one array, as a single map expression gives. With a second JSX child
  // beside it, the length would count the two children and an empty list would still draw a titled
  // card.
  if (children.length === 0) return null;
  return (
    <TitledCard title={title}>
      <Lines>{children}</Lines>
    </TitledCard>
  );
}

function BarsCard({ title, bars }: { title: string; bars: readonly Bar[] }) {
  // Callers that want zero bars hidden must filter them out first, since only the length of the
  // list is checked here.
  if (bars.length === 0) return null;
  return (
    <TitledCard title={title}>
      <BarList label={title} bars={bars} />
    </TitledCard>
  );
}

/**
 * Lists the orders in the sequence given. An order whose risk is on_time gets the "today" tag; any
 * other risk goes to RiskTag.
 */
function DueOrders({ orders }: { orders: Figures['due']['list'] }) {
  const words = useT();
  // Resolves links for the whole list in one hook call, since a hook cannot be called inside the
  // map below. The result is a function from an order's id to its link, and it must be asked only
  // about ids passed here.
  const orderLink = useRecordLinks(
    'atelier',
    orders.map((order) => order.id),
  );
  return (
    <LinesCard title={words.t('fashion.dash.needs_attention')}>
      {orders.map(({ id, order_no, customer_name, stage, stage_label, risk }) => (
        <Line
          key={id}
          to={orderLink(id)}
          lead={<code>{order_no}</code>}
          name={`${customer_name} · ${stageWord(words, stage, stage_label)}`}
        >
          {risk === 'on_time' ? <Tag>{words.t('fashion.dash.today')}</Tag> : <RiskTag risk={risk} />}
        </Line>
      ))}
    </LinesCard>
  );
}

/**
 * Puts garments by stage and pieces by batch status into one chart, stages first. The two kinds
 * share a scale, so 8 garments and 8 pieces give bars of equal value.
 */
function WorkInProgress({ stages, batches }: Figures['wip']) {
  const words = useT();
  // One late garment colours the whole stage: 8 garments with 2 late give a bar of 8 in the "bad"
  // colour, while 8 with none late use colour 1. The late count itself is not shown.
  const bars: Bar[] = [
    ...stages.map(
      ({ code, label, garments, late }): Bar => ({
        label: stageWord(words, code, label),
        value: garments,
        text: number(garments),
        colour: late > 0 ? 'bad' : 1,
        to: '/atelier',
      }),
    ),
    ...batches.map(({ status, label, pieces }) => ({
      label: words.t('fashion.dash.batches', { status: batchStatusLabel(words, status, label) }),
      value: pieces,
      text: number(pieces),
      to: '/production',
    })),
  ];
  // Drops bars whose value is 0, so a stage with no garments takes no row, and if every bar is 0
  // the card disappears.
  return <BarsCard title={words.t('fashion.dash.wip')} bars={bars.filter(({ value }) => value)} />;
}

function Revenue({ streams }: { streams: Figures['revenue'] }) {
  const words = useT();
  // The stream's normalised key selects the translated word, and the raw stream is handed over
  // too. Unlike the work in progress, streams with an amount of 0 are kept.
  const bars = streams.map(({ stream, amount }) => ({
    label: codeWord(words, 'dashboard.fashion.stream', wordKey(stream), stream),
    value: amount,
    text: money(amount),
  }));
  return <BarsCard title={words.t('fashion.dash.revenue')} bars={bars} />;
}

function Fittings({ fittings }: Pick<Figures, 'fittings'>) {
  const { t } = useT();
  // Links go by order_id, because a fitting opens its order. The row key is the fitting's own id,
  // so two fittings of one order on the same day stay separate rows.
  const orderLink = useRecordLinks(
    'atelier',
    fittings.map((fitting) => fitting.order_id),
  );
  return (
    <LinesCard title={t('fashion.dash.fittings_today')}>
      {fittings.map(({ id, order_id, order_no, scheduled_at, client_name, fitting_no }) => (
        <Line
          key={id}
          to={orderLink(order_id)}
          name={
            <Trans
              k="fashion.dash.fitting_line"
              params={{ time: time(scheduled_at), client: client_name, n: fitting_no }}
              components={{ b: <strong /> }}
            />
          }
        >
          <code>{order_no}</code>
        </Line>
      ))}
    </LinesCard>
  );
}

/**
 * Numbers the artisans by their position in the list, so the ranking is whatever order the figures
 * came in. Null earnings leave only the piece count; earnings of 0 are still a known amount and
 * are shown as money.
 */
function TopArtisans({ artisans }: { artisans: Figures['top_artisans'] }) {
  const { t } = useT();
  return (
    <LinesCard title={t('fashion.dash.top_artisans')}>
      {artisans.map(({ user_id, full_name, pieces, earnings }, place) => (
        <Line key={user_id} name={`${place + 1}. ${full_name}`}>
          {earnings === null
            ? number(pieces)
            : t('fashion.dash.pieces_earned', { count: pieces, earnings: money(earnings) })}
        </Line>
      ))}
    </LinesCard>
  );
}

/**
 * Every row leads to the same materials page, not to the single material. The quantities sit in a
 * bdi element so that their text direction does not mix with the text around them, and a material
 * without a unit puts an empty string in the sentence.
 */
function LowMaterials({ materials }: { materials: Figures['low_materials'] }) {
  const { t } = useT();
  return (
    <LinesCard title={t('fashion.dash.low_materials')}>
      {materials.map(({ id, name, on_hand, unit_name, reorder_level }) => (
        <Line key={id} to="/production/materials" name={name}>
          <bdi className="muted">
            {t('fashion.dash.reorder_at', {
              on_hand: number(on_hand),
              unit: unit_name ?? '',
              level: number(reorder_level),
            })}
          </bdi>
        </Line>
      ))}
    </LinesCard>
  );
}

/**
 * Shows broken equipment before services that are due. Both lists are spread into one array so
 * that LinesCard can see when both are empty. The key prefixes keep a repair and a service with
 * the same id apart: id 5 in both gives repair-5 and service-5.
 */
function Equipment({ down, services_due }: Figures['equipment']) {
  const { t } = useT();
  return (
    <LinesCard title={t('fashion.dash.equipment')}>
      {[
        ...down.map(({ id, asset_name, fault }) => (
          <Line key={`repair-${id}`} name={`${asset_name} · ${fault}`}>
            <Tag tone="bad">{t('fashion.dash.down')}</Tag>
          </Line>
        )),
        ...services_due.map(({ id, asset_name, task }) => (
          <Line key={`service-${id}`} name={`${asset_name} · ${task}`}>
            <Tag tone="warn">{t('fashion.dash.service')}</Tag>
          </Line>
        )),
      ]}
    </LinesCard>
  );
}

/**
 * A balance above 0 is shown as the amount owed; 0 or less reads as paid.
 */
function Uncollected({ orders }: { orders: Figures['uncollected'] }) {
  const { t } = useT();
  const orderLink = useRecordLinks(
    'atelier',
    orders.map((order) => order.id),
  );
  return (
    <LinesCard title={t('fashion.dash.uncollected')}>
      {orders.map(({ id, customer_name, order_no, balance_due }) => (
        <Line key={id} to={orderLink(id)} name={customer_name} note={order_no}>
          {balance_due > 0 ? t('fashion.dash.owed', { amount: money(balance_due) }) : t('fashion.dash.paid')}
        </Line>
      ))}
    </LinesCard>
  );
}

/**
 * Compared with the output of wordKey, so an entry added here must be in that normalised form, and
 * needs its word under dashboard.fashion.event.
 */
const KNOWN_EVENTS = ['birthday', 'anniversary', 'event'];

function Events({ events }: { events: ClientEvent[] }) {
  const words = useT();
  // Kinds outside the list are shown exactly as stored, so free text is never looked up as a
  // translation key.
  const kindWord = (kind: string) =>
    KNOWN_EVENTS.includes(wordKey(kind))
      ? codeWord(words, 'dashboard.fashion.event', wordKey(kind), kind)
      : kind;
  const dayAndMonth = intl(words, { day: 'numeric', month: 'short' });
  // The day is expected as month and day, such as 02-29, which becomes 2000-02-29 at noon UTC.
  // Rows are keyed by position, as the fields used here hold no id and one client may appear
  // twice.
  return (
    <LinesCard title={words.t('fashion.dash.events')}>
      {events.map(({ kind, name, day }, place) => (
        <Line key={place} name={`${name} · ${kindWord(kind)}`}>
          {/* A leap year, for 29 February. */}
          {dayAndMonth.format(new Date(`2000-${day}T12:00:00Z`))}
        </Line>
      ))}
    </LinesCard>
  );
}
