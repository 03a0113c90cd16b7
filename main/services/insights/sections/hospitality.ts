/*
 * Turns closed restaurant orders and kitchen tickets into covers, spend, table turns and kitchen
 * speed for a period. Orders are grouped by type once. The dine-in row of that result drives the
 * cover and turn figures, while tips and the service mix use all of its rows. Averages are rounded
 * before they are tested, so a finding agrees with the figure shown.
 */
import { msg } from '../../../../shared/i18n/descriptor.ts';
import { round1 } from '../../../../shared/insights/changes.ts';
import { roundHalfUp } from '../../../../shared/rounding.ts';
import type { ServiceContext } from '../../../context.ts';
import { countRows, daysTraded } from '../../reports/businessFigures.ts';
import { select, selectOne, sum } from '../../reports/query.ts';
import type { Period } from '../../reports/records.ts';
import { during, minutesBetween, sql } from '../../reports/sql.ts';
import { clockDays } from '../../settings/clock.ts';
import { per } from '../figures/arithmetic.ts';
import type { InsightSection } from '../records.ts';
import { finding, hint, money, section } from '../wording.ts';

export function hospitality(ctx: ServiceContext, period: Period): InsightSection {
  // Split bills still add their subtotal to value, though not to parties. A bill of 60 for 4
  // guests plus a split part of 20 with none gives 1 party, 4 guests and 80, hence 20 per cover.
  // The order by value is also the order of the service mix list.
  const byType = select<
    { type: string } & Record<'orders' | 'parties' | 'guests' | 'value' | 'tips' | 'minutes', number>
  >(
    ctx,
    sql`SELECT order_type AS type, COUNT(*) AS orders,
      -- A bill that was split off an order has no guests of its own.
      COUNT(*) FILTER (WHERE guest_count > 0) AS parties, TOTAL(guest_count) AS guests, TOTAL(subtotal) AS value,
      TOTAL(tip) AS tips, IFNULL(AVG(${minutesBetween('opened_at', 'closed_at')}), 0) AS minutes
    FROM restaurant_orders WHERE status = 'closed' AND deleted_at IS NULL AND ${during('opened_at', clockDays(ctx, period))}
    GROUP BY 1 ORDER BY value DESC`,
  );
  // GROUP BY yields no row for a type without closed orders, so a period without dine-in falls
  // back to zeros, and the parties check below then holds back turns_low.
  const dineIn = byType.find(({ type }) => type === 'dine_in') ?? {
    parties: 0,
    guests: 0,
    value: 0,
    minutes: 0,
  };
  const tables = countRows(ctx, sql`restaurant_tables WHERE deleted_at IS NULL`);
  const cooking = minutesBetween('created_at', 'ready_at');
  // Tickets not yet ready have no duration and are left out. The slow count uses the same 20
  // minutes above which the finding becomes 'act'.
  const kitchen = selectOne<{ total: number; average: number; slow: number }>(
    ctx,
    sql`SELECT COUNT(*) AS total, IFNULL(AVG(${cooking}), 0) AS average, TOTAL(${cooking} > 20) AS slow
    FROM kitchen_tickets WHERE ready_at IS NOT NULL AND ${during('created_at', clockDays(ctx, period))}`,
  );
  const minutes = round1(kitchen.average);
  const days = daysTraded(ctx, period);
  // Parties per table per traded day: 42 parties over 12 tables and 5 days is 42 / 60 = 0.7.
  // Because the rounded value is compared, 0.96 becomes 1 and doesn't count as low.
  const turns = round1(per(dineIn.parties, tables * days));
  return section('hospitality', {
    stats: {
      covers: [dineIn.guests, 'number'],
      per_cover: [roundHalfUp(per(dineIn.value, dineIn.guests)), 'money'],
      turns: [turns, 'decimal', msg('dashboard.family.hint.tables', { count: tables })],
      dining: [roundHalfUp(dineIn.minutes), 'number'],
      kitchen: [minutes, 'decimal'],
      tips: [sum(byType, 'tips'), 'money'],
    },
    lists: {
      service_mix: byType.map(({ type, orders, value }) => ({
        label: type.replaceAll('_', ' '),
        label_msg: { key: `dashboard.order_type.${type}` },
        value: money(ctx, value),
        ...hint(msg('dashboard.family.hint.orders', { count: orders })),
      })),
    },
    inferences: [
      kitchen.total >= 5 &&
        minutes > 15 &&
        finding(
          'kitchen_slow',
          minutes > 20 ? 'act' : 'watch',
          msg('dashboard.insight.kitchen_slow.title', { minutes }),
          msg('dashboard.insight.kitchen_slow.detail', { slow: kitchen.slow, total: kitchen.total }),
          '/kds',
        ),
      dineIn.parties > 0 &&
        tables > 0 &&
        days >= 3 &&
        turns < 1 &&
        finding(
          'turns_low',
          'watch',
          msg('dashboard.insight.turns_low.title', { turns }),
          msg('dashboard.insight.turns_low.detail'),
        ),
    ],
  });
}
