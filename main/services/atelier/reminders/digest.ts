/*
 * Builds the owner's evening summary as plain text and decides whether it is time for it.
 * `digestDue` works out the business's own day and hour and calls `ownerDigest` when the digest is
 * due, and a channel can also ask for any day directly. Money and work are counted between the
 * start and end of that day, whereas low materials, broken equipment and outstanding balances are
 * as they stand now.
 */
import { addDays, localMoment } from '../../../../shared/days.ts';
import { fillTemplate } from '../../../../shared/fillTemplate.ts';
import type { ServiceContext } from '../../../context.ts';
import type { SqlParam } from '../../../db/driver.ts';
import { LOW_MATERIALS } from '../../materials/materials.ts';
import { beginningOf, endOf } from '../../settings/clock.ts';
import { moduleEnabled } from '../../settings/modules.ts';
import { moneyText } from '../../settings/moneyText.ts';
import { getSettings } from '../../settings/settings.ts';
import { ORDER_OWING } from '../orderSql.ts';
import type { OwnerDigest } from './records.ts';
import { enabledTemplates, templatesOf } from './templates.ts';

/**
 * `day` is the business's date, which may differ from the UTC date of the scan.
 */
export type DueDigest = OwnerDigest & { day: string };

/** From closing time until midnight on the business's clock, on every day of the week. */
export function digestDue(ctx: ServiceContext, at: string): DueDigest | null {
  const { timezone, fashion } = getSettings(ctx.db);
  const { date: day, time } = localMoment(at, timezone);
  // The times are compared as text, and an empty closing time counts as 18:00. In Bogota (UTC-5),
  // 00:30 UTC on the 2nd is 19:30 on the 1st, so the digest is due and belongs to the 1st.
  if (time < (fashion.hours.close || '18:00') || enabledTemplates(ctx, 'daily_digest').length === 0)
    return null;
  return { ...ownerDigest(ctx, day), day };
}

export function ownerDigest(ctx: ServiceContext, day: string): OwnerDigest {
  const { db } = ctx;
  const [start, end] = [beginningOf(ctx, day), endOf(ctx, day)];
  // An aggregate without GROUP BY gives one row even when nothing matches, hence the `!`. `TOTAL`
  // then gives 0, where `SUM` would give null.
  const figure = (sql: string, ...params: SqlParam[]) => db.prepare<{ n: number }>(sql).get(...params)!.n;
  const sales = figure(
    `SELECT TOTAL(total) AS n FROM sales WHERE status <> 'voided' AND created_at >= ? AND created_at < ?`,
    start,
    end,
  );
  // Counts only moves of single garments that name a known user. Equal counts are settled by name,
  // and a day without moves gives no row.
  const topWorker = db
    .prepare<{ full_name: string; moves: number }>(
      `SELECT u.full_name, COUNT(*) AS moves FROM order_status_history h JOIN users u ON u.id = h.user_id
       WHERE h.line_id IS NOT NULL AND h.created_at >= ? AND h.created_at < ?
       GROUP BY u.id ORDER BY moves DESC, u.full_name LIMIT 1`,
    )
    .get(start, end);
  const low = figure(`SELECT COUNT(*) AS n FROM (${LOW_MATERIALS})`);
  const down = figure(
    `SELECT COUNT(*) AS n FROM asset_repairs WHERE status IN ('reported', 'in_repair') AND deleted_at IS NULL`,
  );

  // Entries that come out false or undefined are dropped when the body is joined, so a quiet day
  // has no line for them.
  const lines = [
    day,
    ...(moduleEnabled(db, 'atelier') ? orderLines(ctx, day) : []),
    `Sales today: ${moneyText(db, sales)}`,
    topWorker && `Top worker: ${topWorker.full_name} (${topWorker.moves} stages)`,
    low > 0 && `Materials running low: ${low}`,
    down > 0 && `Equipment down: ${down}`,
  ];
  // The built-in subject serves when there is no template or its subject is null. An empty subject
  // is kept as it is.
  const subject = templatesOf(ctx, 'daily_digest')[0]?.subject ?? '{house}: the day in brief';
  return {
    subject: fillTemplate(subject, { house: getSettings(db).business_name }),
    body: lines.filter(Boolean).join('\n'),
  };
}

function orderLines(ctx: ServiceContext, day: string): string[] {
  const { db } = ctx;
  const [start, end] = [beginningOf(ctx, day), endOf(ctx, day)];
  const endOfTomorrow = endOf(ctx, addDays(day, 1));
  // `?1` to `?3` are the start of the day, its end and the end of tomorrow. An unfinished order
  // that is due today counts both as today and as late. `taken` and `owed` are subqueries of their
  // own, so the outer filter on open orders and due dates doesn't narrow them.
  const { today, tomorrow, late, taken, owed } = db
    .prepare<Record<'today' | 'tomorrow' | 'late' | 'taken' | 'owed', number>>(
      `SELECT COUNT(*) FILTER (WHERE expected_at >= ?1 AND expected_at < ?2) AS today,
         COUNT(*) FILTER (WHERE expected_at >= ?2) AS tomorrow,
         COUNT(*) FILTER (WHERE stage <> 'ready' AND expected_at < ?2) AS late,
         (SELECT TOTAL(amount) FROM atelier_payments
          WHERE kind IN ('deposit', 'part') AND created_at >= ?1 AND created_at < ?2) AS taken,
         (SELECT TOTAL(${ORDER_OWING}) FROM atelier_orders o
          WHERE o.balance_due > 0 AND o.status <> 'cancelled' AND o.deleted_at IS NULL) AS owed
       FROM atelier_orders WHERE status = 'open' AND expected_at < ?3`,
    )
    .get(start, end, endOfTomorrow)!;
  return [
    `Due today: ${today} · due tomorrow: ${tomorrow} · late: ${late}`,
    `Deposits and part-payments taken: ${moneyText(db, taken)}`,
    `Balances outstanding: ${moneyText(db, owed)}`,
  ];
}
