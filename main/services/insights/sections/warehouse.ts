/*
 * Reports picking speed, open warehouse work and how fast stock turns over. Pick lists created in
 * the period give the volume and the time to dispatch, while the backlog and the unfinished
 * transfers are counted whatever their age. Stock turns combine the period's cost of sales with
 * the stock held now.
 */
import { msg } from '../../../../shared/i18n/descriptor.ts';
import { round1 } from '../../../../shared/insights/changes.ts';
import type { ServiceContext } from '../../../context.ts';
import { countRows, daysTraded, salesOn, stockPosition } from '../../reports/businessFigures.ts';
import { selectOne } from '../../reports/query.ts';
import type { Period } from '../../reports/records.ts';
import { during, minutesBetween, sql } from '../../reports/sql.ts';
import { clockDays } from '../../settings/clock.ts';
import { per } from '../figures/arithmetic.ts';
import type { InsightSection } from '../records.ts';
import { finding, money, section } from '../wording.ts';

export function warehouse(ctx: ServiceContext, period: Period): InsightSection {
  // Lists not yet dispatched have no duration and AVG skips them, so hours covers dispatched
  // lists. IFNULL gives 0 when none were.
  const picks = selectOne<{ count: number; dispatched: number; minutes: number }>(
    ctx,
    sql`SELECT COUNT(*) AS count, TOTAL(status = 'dispatched') AS dispatched,
      IFNULL(AVG(${minutesBetween('created_at', 'dispatched_at')}), 0) AS minutes
    FROM pick_lists WHERE ${during('created_at', clockDays(ctx, period))}`,
  );
  // Needs its own query because a list created before the period may still be open. The backlog
  // finding starts at 11.
  const waiting = countRows(ctx, sql`pick_lists WHERE status IN ('open', 'picking', 'picked', 'packed')`);
  const sold = selectOne<{ cost: number }>(
    ctx,
    sql`SELECT TOTAL(cost_total) AS cost FROM sales s WHERE ${salesOn(period)}`,
  );
  const held = stockPosition(ctx).cost;
  // Scales the period to a year: a cost of 3000 over 30 traded days is 100 a day, or 36500 a year,
  // and with 18250 held that is 2 turns. The result is rounded before the test, so 3.96 becomes 4
  // and isn't slow.
  const turns = round1(per((sold.cost / daysTraded(ctx, period)) * 365, held));
  // Turns of 0, as when nothing with a cost was sold, raise no slow_turns finding.
  return section('warehouse', {
    stats: {
      picks: [picks.count, 'number'],
      dispatched: [picks.dispatched, 'number'],
      hours: [round1(picks.minutes / 60), 'decimal'],
      open: [waiting, 'number'],
      turns: [turns, 'decimal'],
      transfers: [
        countRows(ctx, sql`stock_transfers WHERE deleted_at IS NULL AND status IN ('draft', 'dispatched')`),
        'number',
      ],
    },
    inferences: [
      waiting > 10 &&
        finding(
          'picks_backlog',
          'watch',
          msg('dashboard.insight.picks_backlog.title', { count: waiting }),
          msg('dashboard.insight.picks_backlog.detail'),
          '/warehouse',
        ),
      turns > 0 &&
        turns < 4 &&
        finding(
          'slow_turns',
          'watch',
          msg('dashboard.insight.slow_turns.title', { turns }),
          msg('dashboard.insight.slow_turns.detail', { amount: money(ctx, held) }),
          '/reports',
        ),
    ],
  });
}
