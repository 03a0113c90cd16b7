/*
 * Turns time clock entries and audit log entries into rows that can be read as they are. SQL picks
 * the newest entries up to the limit, and TypeScript then works out hours and days or puts the
 * logged action into words. Both reports return the newest entry first.
 */
import { asUtc, minuteCounter } from '../../../../shared/hr/timeClock.ts';
import { formatMoney } from '../../../../shared/money.ts';
import { roundTo } from '../../../../shared/rounding.ts';
import { dayOf, today } from '../../settings/clock.ts';
import { getSettings } from '../../settings/settings.ts';
import { hidesPay } from '../../users/auditedPay.ts';
import { describeAction, summariseChange } from '../auditWording.ts';
import { type ReportQueries, select, visibleTo } from '../query.ts';
import { during, optional, sql, userName } from '../sql.ts';

export const staffQueries: ReportQueries = {
  /** Somebody who is still on the clock has no hours yet. Time that two entries share is in the earlier one, as in payroll. */
  attendance(ctx, q) {
    // The counter remembers what it has already counted for each user, so every run needs a new
    // one and must feed it the oldest entry first. That is why the rows are reversed before the
    // hours are worked out and again afterwards. With entries from 9 to 12 and from 11 to 14, the
    // first gets 3 hours and the second 2.
    const minutesAdded = minuteCounter();
    return select<{ user_id: number; clock_in: string; clock_out: string | null }>(
      ctx,
      sql`SELECT c.user_id, ${userName('c.user_id')} AS full_name,
        c.clock_in, c.clock_out, c.note
      FROM time_clock c WHERE ${during('c.clock_in', q)} AND c.deleted_at IS NULL
        ${optional(['c.branch_id = ?', q.branchId], ['c.user_id = ?', q.userId])}
      ORDER BY c.clock_in DESC LIMIT ${q.limit}`,
    )
      .toReversed()
      .map((entry) => ({
        ...entry,
        clock_in: asUtc(entry.clock_in),
        clock_out: entry.clock_out && asUtc(entry.clock_out),
        hours: entry.clock_out ? roundTo(minutesAdded(entry.user_id, entry) / 60, 2) : null,
        first_day: dayOf(ctx, asUtc(entry.clock_in)),
        last_day: entry.clock_out ? dayOf(ctx, asUtc(entry.clock_out)) : today(ctx),
      }))
      .toReversed();
  },

  attendance_activity(ctx, q) {
    const { currency, decimal_places: decimals } = getSettings(ctx.db);
    const money = (amount: number) => formatMoney(amount, { currency, decimals });
    // The name stored in the log is used when the user's own cannot be found. The raw action and
    // JSON are taken out of the row, so where pay is hidden the empty details leave no amounts
    // behind.
    return select<{ action: string; after_json: string | null }>(
      ctx,
      sql`SELECT a.created_at,
        COALESCE(${userName('a.user_id')}, a.user_name) AS full_name, a.action, a.after_json
      FROM audit_logs a WHERE ${during('a.created_at', q)} AND +a.user_id IS NOT NULL
        AND ${visibleTo(ctx, 'audit', 'a.user_id')} ${optional(['a.branch_id = ?', q.branchId], ['a.user_id = ?', q.userId])}
      ORDER BY a.created_at DESC LIMIT ${q.limit}`,
    ).map(({ action, after_json, ...row }) => ({
      ...row,
      activity: describeAction(action),
      details: hidesPay(ctx, action) ? '' : summariseChange(after_json, money),
    }));
  },
};
