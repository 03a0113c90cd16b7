/** The detectors' findings, one row for each fingerprint. They stay on this computer. */

import { englishOf } from '../../../shared/i18n/english.ts';
import { tunedMultiplier } from '../../../shared/insights/anomalies.ts';
import { findingParams } from '../../../shared/insights/findingParams.ts';
import { clamp } from '../../../shared/rounding.ts';
import type { ServiceContext } from '../../context.ts';
import { now, uuid } from '../../db/time.ts';
import { longRead } from '../../platform/longReads/longRead.ts';
import { select } from '../reports/query.ts';
import { oneOf, type Sql, sql } from '../reports/sql.ts';
import { moneyText } from '../settings/moneyText.ts';
import type { DetectorOptions } from './anomalies/detect.ts';
import type { DetectorRun, Finding, FindingCode, Insight, InsightStatus } from './records.ts';

/** Searches in a worker thread, so that the till goes on selling, and stores what it found in one transaction. */
export async function runDetectors(
  ctx: ServiceContext,
  options: Omit<DetectorOptions, 'multipliers'>,
): Promise<DetectorRun> {
  const found = await longRead(ctx, 'insights.anomalies', { ...options, multipliers: multipliers(ctx) });
  return { found: found.length, ...recordAnomalies(ctx, found) };
}

export function multipliers(ctx: ServiceContext): Partial<Record<FindingCode, number>> {
  const rows = select<{ code: string; multiplier: number }>(
    ctx,
    sql`SELECT code, multiplier FROM ai_insight_tuning`,
  );
  return Object.fromEntries(rows.map(({ code, multiplier }) => [code, multiplier]));
}

/** A finding that is found again gets the new figures and keeps its status, unless its snooze is over. */
export function recordAnomalies(
  { db }: ServiceContext,
  found: readonly Finding[],
): Omit<DetectorRun, 'found'> {
  const at = now();
  // Leaves status and `created_at` alone, so a finding that was dismissed stays dismissed however
  // often it is found.
  const update = db.prepare(
    'UPDATE ai_insights SET severity = ?, payload_json = ?, last_seen_at = ?, updated_at = ? WHERE fingerprint = ?',
  );
  // The times are compared as text, which works while both are in the same format. A snooze
  // without an end counts as over.
  const wake = db.prepare(
    `UPDATE ai_insights SET status = 'new', snooze_until = NULL
     WHERE fingerprint = ? AND status = 'snoozed' AND IFNULL(snooze_until, '') <= ?`,
  );
  const insert = db.prepare(
    `INSERT INTO ai_insights (uuid, code, severity, fingerprint, about_staff, payload_json, last_seen_at, created_at, updated_at)
     VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?)`,
  );
  return db.transaction(() => {
    let added = 0;
    for (const { code, severity, fingerprint, about_staff, ...rest } of found) {
      const payload = JSON.stringify(rest);
      // No changed row means a new fingerprint. One that comes twice in a run is inserted, then
      // updated, so two such findings give 1 added and 1 updated.
      if (update.run(severity, payload, at, at, fingerprint).changes > 0) {
        wake.run(fingerprint, at);
      } else {
        insert.run(uuid(), code, severity, fingerprint, Number(about_staff), payload, at, at, at);
        added += 1;
      }
    }
    return { added, updated: found.length - added };
  });
}

type ListOptions = { includeStaff?: boolean; open?: boolean; codes?: readonly string[]; limit?: number };

export function listInsights(
  ctx: ServiceContext,
  { includeStaff = false, open = true, codes, limit = 50 }: ListOptions = {},
): Insight[] {
  // A snooze that has run out counts as open at once, though the row says `snoozed` until
  // `recordAnomalies` wakes it.
  const isOpen = sql`(status IN ('new', 'seen', 'useful') OR (status = 'snoozed' AND snooze_until <= ${now()}))`;
  // `about_staff` is 0 or 1, so `<= 0` hides findings about staff and `<= 1` lets both through.
  // The id settles ties, which keeps the order stable. A limit of 500 becomes 200, and 0 becomes
  // 1.
  return readInsights(
    ctx,
    sql`about_staff <= ${Number(includeStaff)} AND ${open ? isOpen : sql`TRUE`} AND ${codes ? oneOf('code', codes) : sql`TRUE`}
    ORDER BY severity = 'high' DESC, severity = 'medium' DESC, last_seen_at DESC, id LIMIT ${clamp(limit, 1, 200)}`,
  );
}

/**
 * Finds closed findings and those about staff too, so whether a person may see it is for the
 * caller to check.
 */
export function getInsight(ctx: ServiceContext, id: number): Insight | null {
  return readInsights(ctx, sql`id = ${id}`)[0] ?? null;
}

export function setInsightStatus(
  ctx: ServiceContext,
  id: number,
  status: InsightStatus,
  snoozeDays = 7,
): Insight | null {
  const before = getInsight(ctx, id);
  if (!before) return null;
  // Each status other than `snoozed` clears the end of an earlier snooze. A snooze of 0 days
  // becomes 1 day, or 86,400,000 milliseconds.
  const until =
    status === 'snoozed' ? new Date(Date.now() + Math.max(1, snoozeDays) * 86_400_000).toISOString() : null;
  ctx.db.transaction(() => {
    ctx.db
      .prepare('UPDATE ai_insights SET status = ?, snooze_until = ?, updated_at = ? WHERE id = ?')
      .run(status, until, now(), id);
    // Compares with the status read before the update, so giving the same vote twice in a row
    // counts once. Both writes share the transaction, or a vote could be stored without its count.
    if ((status === 'useful' || status === 'not_useful') && status !== before.status)
      countVote(ctx, before, status);
  });
  return getInsight(ctx, id);
}

/** A changed vote takes the earlier one back. */
function countVote(
  { db }: ServiceContext,
  { code, status: earlier }: Insight,
  vote: 'useful' | 'not_useful',
): void {
  const votes = db
    .prepare<Record<typeof vote, number>>('SELECT useful, not_useful FROM ai_insight_tuning WHERE code = ?')
    .get(code) ?? { useful: 0, not_useful: 0 };
  // From 1 useful and 0 not useful, a change to `not_useful` gives 0 and 1. The counts are kept by
  // code, so a vote on one finding tunes all of that code.
  votes[vote] += 1;
  if (earlier === 'useful' || earlier === 'not_useful') votes[earlier] = Math.max(0, votes[earlier] - 1);
  db.prepare(
    'INSERT OR REPLACE INTO ai_insight_tuning (code, useful, not_useful, multiplier, updated_at) VALUES (?, ?, ?, ?, ?)',
  ).run(code, votes.useful, votes.not_useful, tunedMultiplier(votes.useful, votes.not_useful), now());
}

/**
 * What `recordAnomalies` leaves in `rest` and stores as JSON. The other fields of a finding have
 * columns of their own, which the SQL can filter and sort by.
 */
type Payload = Pick<Finding, 'entity' | 'period' | 'figures' | 'evidenceReport'>;
type InsightRow = Omit<Insight, keyof Payload | 'title' | 'detail' | 'about_staff'> & {
  payload_json: string;
  about_staff: number;
};

function readInsights(ctx: ServiceContext, condition: Sql): Insight[] {
  return select<InsightRow>(
    ctx,
    sql`SELECT id, code, severity, fingerprint, about_staff, payload_json, status, snooze_until, explanation, created_at, last_seen_at
    FROM ai_insights WHERE ${condition}`,
  ).map((row) => toInsight(row, (minor) => moneyText(ctx.db, minor)));
}

/**
 * Title and detail are not stored: they are worded from the figures at each reading, so old rows
 * follow a changed wording.
 */
function toInsight(
  { payload_json, about_staff, ...row }: InsightRow,
  money: (minor: number) => string,
): Insight {
  const payload: Payload = JSON.parse(payload_json);
  const params = findingParams(payload, money);
  const text = (part: string) => englishOf({ key: `ai.finding.${row.code}.${part}`, params });
  return { ...payload, ...row, about_staff: about_staff === 1, title: text('title'), detail: text('detail') };
}
