/*
 * Puts together the home page's figures on orders, fittings, payments, materials, machines and
 * client occasions. fashionDashboard takes today from the time it is given and reads the orders
 * once; the due, uncollected and occasion figures are picked from that one list, while others have
 * queries of their own. Queries for one day run from beginningOf up to, but not including, endOf.
 */
import { maySee } from '../../may.ts';
/** The workshop's side of a fashion house, for its home page. */

import { addDays, birthdaysOn } from '../../../shared/days.ts';
import { READY_STAGE } from '../../../shared/fashion/stages.ts';
import type { ServiceContext } from '../../context.ts';
import { now } from '../../db/time.ts';
import { ORDER_OWES, ORDER_OWING } from '../atelier/orderSql.ts';
import { listOrders } from '../atelier/orders.ts';
import { stageBoard } from '../atelier/overviews.ts';
import type { AtelierOrder } from '../atelier/records.ts';
import { fashionOf } from '../atelier/settings.ts';
import { dueServices } from '../equipment/maintenance.ts';
import { productivity } from '../hr/pay/productivity.ts';
import { listMaterials } from '../materials/materials.ts';
import { wipBoard } from '../production/board.ts';
import { revenueByStream } from '../reports/fashionFigures.ts';
import { beginningOf, dayOf, endOf } from '../settings/clock.ts';
import { enabledModules } from '../settings/modules.ts';
import { onlyOwner, ownerClause } from '../users/visibility.ts';
import type { ClientEvent, FashionDashboard } from './records.ts';

const LISTED = 8;
const EVENT_DAYS = 14;

/**
 * Only the revenue and the top artisans are of the period. A figure whose module is off is empty. Whoever sees only
 * their own figures gets the sales and deposits that they took.
 */
export function fashionDashboard(
  ctx: ServiceContext,
  from: string,
  to: string,
  at = now(),
): FashionDashboard {
  const { atelier, production } = enabledModules(ctx.db);
  const today = dayOf(ctx, at);
  // With the atelier off, no orders are read, so due, uncollected and the occasions come out empty
  // by themselves; birthdays and anniversaries still show.
  const orders = atelier ? listOrders(ctx) : [];
  return {
    due: dueOrders(ctx, orders, today),
    fittings: atelier ? fittingsOn(ctx, today) : [],
    deposits_today: atelier ? depositsOn(ctx, today) : 0,
    outstanding: atelier ? outstanding(ctx) : { total: 0, orders: 0 },
    wip: {
      stages: atelier
        ? stageBoard(ctx).map(({ code, label, garments, late }) => ({ code, label, garments, late }))
        : [],
      batches: production
        ? wipBoard(ctx).columns.map(({ status, label, pieces }) => ({ status, label, pieces }))
        : [],
    },
    revenue: revenueByStream(ctx, from, to, onlyOwner(ctx, 'dashboard') ?? undefined),
    low_materials: production
      ? listMaterials(ctx, { low: true })
          .slice(0, LISTED)
          .map(({ id, name, on_hand, unit_name, reorder_level }) => ({
            id,
            name,
            on_hand,
            unit_name,
            reorder_level,
          }))
      : [],
    top_artisans: maySee(ctx, 'workforce.view') ? topArtisans(ctx, from, to) : [],
    equipment: { down: machinesDown(ctx), services_due: dueServices(ctx, at, 3).slice(0, LISTED) },
    uncollected: uncollected(ctx, orders, at),
    events: clientEvents(ctx, orders, today),
  };
}

function dueOrders(ctx: ServiceContext, orders: AtelierOrder[], today: string): FashionDashboard['due'] {
  // An order without an expected time is due on no day.
  const dueOn = (day: string) => (order: AtelierOrder) =>
    order.expected_at && dayOf(ctx, order.expected_at) === day;
  // The counts overlap, as an order due today and at risk is in both, and they are taken before
  // the list is cut. The list has such an order once, and includes today's orders even when on
  // time.
  return {
    today: orders.filter(dueOn(today)).length,
    tomorrow: orders.filter(dueOn(addDays(today, 1))).length,
    late: orders.filter(({ risk }) => risk === 'late').length,
    at_risk: orders.filter(({ risk }) => risk === 'at_risk').length,
    list: orders.filter((order) => order.risk !== 'on_time' || dueOn(today)(order)).slice(0, LISTED),
  };
}

/** Cancelling an order leaves its fittings booked, but nobody comes to them. */
function fittingsOn(ctx: ServiceContext, day: string) {
  // SQLite keeps the order of a CROSS JOIN, so this starts from the fittings and looks up the
  // order of each.
  return ctx.db
    .prepare<FashionDashboard['fittings'][number]>(
      `SELECT f.id, f.scheduled_at, f.fitting_no, f.order_id, o.order_no, c.name AS client_name
       FROM atelier_fittings f CROSS JOIN atelier_orders o ON o.id = f.order_id JOIN customers c ON c.id = o.customer_id
       WHERE f.status = 'booked' AND f.scheduled_at >= ? AND f.scheduled_at < ?
         AND o.status <> 'cancelled' AND o.deleted_at IS NULL
       ORDER BY f.scheduled_at, f.id`,
    )
    .all(beginningOf(ctx, day), endOf(ctx, day));
}

function depositsOn(ctx: ServiceContext, day: string): number {
  const own = ownerClause(ctx, 'dashboard', 'user_id');
  // TOTAL gives 0 rather than null when there are no payments, so there is a number to read. The
  // owner's condition stands last in the text, and its parameters must come last too.
  return ctx.db
    .prepare<{ amount: number }>(
      `SELECT TOTAL(amount) AS amount FROM atelier_payments
       WHERE kind IN ('deposit', 'part') AND created_at >= ? AND created_at < ? AND ${own.sql}`,
    )
    .get(beginningOf(ctx, day), endOf(ctx, day), ...own.params)!.amount;
}

function topArtisans(ctx: ServiceContext, from: string, to: string): FashionDashboard['top_artisans'] {
  return productivity(ctx, { from, to })
    .slice(0, 5)
    .map(({ user_id, full_name, pieces, earnings }) => ({ user_id, full_name, pieces, earnings }));
}

function outstanding({ db }: ServiceContext) {
  // An aggregate without GROUP BY returns one row even when nothing is owed, which is why the
  // result can't be undefined.
  return db
    .prepare<FashionDashboard['outstanding']>(
      `SELECT TOTAL(${ORDER_OWING}) AS total, COUNT(*) AS orders FROM atelier_orders o
       WHERE ${ORDER_OWES} AND o.status <> 'cancelled' AND o.deleted_at IS NULL`,
    )
    .get()!;
}

/** A machine that was lost during its repair is no longer waited for. */
function machinesDown({ db }: ServiceContext) {
  return db
    .prepare<FashionDashboard['equipment']['down'][number]>(
      `SELECT r.id, r.repair_no, r.fault, r.reported_at, a.name AS asset_name
       FROM asset_repairs r JOIN fixed_assets a ON a.id = r.asset_id
       WHERE r.status IN ('reported', 'in_repair') AND r.deleted_at IS NULL AND a.status = 'active'
       ORDER BY r.reported_at, r.id`,
    )
    .all();
}

function uncollected(
  ctx: ServiceContext,
  orders: AtelierOrder[],
  at: string,
): FashionDashboard['uncollected'] {
  const ready = orders.filter(({ stage }) => stage === READY_STAGE);
  // With 14 days and a time of 8 January, 09:00, the cutoff is 25 December, 09:00. It is compared
  // as ISO text, and an equal time passes.
  const cutoff = new Date(Date.parse(at) - fashionOf(ctx).uncollected_after_days * 86_400_000).toISOString();
  // HAVING tests the latest arrival at the ready stage, so an order that went back and became
  // ready again waits from the last time. The same test in WHERE would let its earlier arrival
  // count.
  const waiting = ctx.db
    .prepare<{ order_id: number; ready_at: string }>(
      `SELECT order_id, MAX(created_at) AS ready_at FROM order_status_history
       WHERE order_id IN (SELECT value FROM json_each(?)) AND to_stage = ? GROUP BY order_id HAVING ready_at <= ?`,
    )
    .all(JSON.stringify(ready.map(({ id }) => id)), READY_STAGE, cutoff);
  const readyAt = new Map(waiting.map(({ order_id, ready_at }) => [order_id, ready_at]));
  // An order that isn't in the map hasn't waited long enough, or has no record of becoming ready,
  // and is dropped. The others keep their order from the list.
  return ready
    .flatMap((order) => {
      const ready_at = readyAt.get(order.id);
      return ready_at ? { ...order, ready_at } : [];
    })
    .slice(0, LISTED);
}

/** Birthdays, anniversaries and the occasions of open orders in the next two weeks, soonest first. */
function clientEvents({ db }: ServiceContext, orders: AtelierOrder[], today: string): ClientEvent[] {
  const dates = Array.from({ length: EVENT_DAYS }, (_, ahead) => addDays(today, ahead));
  // Month and day, such as 01-03, in the order of the days ahead. This is both the filter for
  // yearly dates and the rank for sorting.
  const days = dates.flatMap(birthdaysOn);
  // A column name can't be bound as a parameter, so it goes into the text, and its type limits it
  // to two names. The plus signs keep SQLite from using an index on those two conditions.
  const yearly = (kind: string, column: 'birthday' | 'anniversary') =>
    db
      .prepare<ClientEvent>(
        `SELECT ? AS kind, name, substr(${column}, 6, 5) AS day FROM customers
         WHERE ${column} IS NOT NULL AND substr(${column}, 6, 5) IN (SELECT value FROM json_each(?))
           AND +deleted_at IS NULL AND +is_walk_in = 0 ORDER BY id`,
      )
      .all(kind, JSON.stringify(days));
  // The whole date must match here, year included, while birthdays and anniversaries are matched
  // by month and day.
  const occasions = orders.flatMap(({ event_date, occasion, customer_name }) =>
    event_date && dates.includes(event_date.slice(0, 10))
      ? { kind: occasion || 'Event', name: customer_name, day: event_date.slice(5, 10) }
      : [],
  );
  // Sorted by place in days, because as text 01-03 would come before 12-27. Entries of the same
  // day keep the order birthday, anniversary, occasion.
  return [...yearly('Birthday', 'birthday'), ...yearly('Anniversary', 'anniversary'), ...occasions]
    .sort((a, b) => days.indexOf(a.day) - days.indexOf(b.day))
    .slice(0, 10);
}
