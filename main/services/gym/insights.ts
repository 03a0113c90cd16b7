/*
 * Gathers the gym's summary figures: members in good standing, renewals due, people who stay away,
 * memberships that ran out, and visits. `insights` only reads, joining the answers of separate
 * queries into one record. Memberships are compared by calendar day and check-ins by moment. The
 * member figures come from a single statement, while visits are sorted into hours in JavaScript,
 * because the time zone has to be applied there.
 */
import { addDays, localTime } from '../../../shared/days.ts';
import type { ServiceContext } from '../../context.ts';
import { beginningOf, endOf, today } from '../settings/clock.ts';
import { getSettings } from '../settings/settings.ts';
import { daysAgo, VISITS } from './members.ts';
import type { GymInsights } from './records.ts';
import { HELD_UP, RENEWED } from './standing.ts';

const RENEWAL_DAYS = 14;
const DRIFTING_DAYS = 14;
/**
 * Caps the names, not the counts. The list is cut in order of name, not by how long somebody has
 * stayed away.
 */
const DRIFTING_LISTED = 50;

export function insights(ctx: ServiceContext): GymInsights {
  const members = membersInGoodStanding(ctx);
  const by_hour = visitsByHour(ctx);
  // The last day of a membership still counts as valid, so today is left out: on 31 March this
  // covers ends from 1 to 30 March.
  const { expired_last_30d } = ctx.db
    .prepare<{ expired_last_30d: number }>(
      `SELECT COUNT(DISTINCT customer_id) AS expired_last_30d FROM gym_memberships
       WHERE ends_on >= ? AND ends_on < ? AND status IN ('active', 'frozen') AND deleted_at IS NULL`,
    )
    .get(addDays(today(ctx), -30), today(ctx))!;
  return {
    ...members,
    expired_last_30d,
    visits_today: visitsToday(ctx),
    visits_30d: by_hour.reduce((sum, visits) => sum + visits, 0),
    by_hour,
  };
}

export function visitsToday(ctx: ServiceContext): number {
  return ctx.db
    .prepare<{ visits: number }>(
      `SELECT COUNT(*) AS visits FROM ${VISITS} AND checked_in_at >= ? AND checked_in_at < ?`,
    )
    .get(beginningOf(ctx, today(ctx)), endOf(ctx, today(ctx)))!.visits;
}

/** Counts every member inside SQLite. The window picks the same membership as `currentOf`. */
export function membersInGoodStanding(
  ctx: ServiceContext,
): Pick<GymInsights, 'active_members' | 'renewals_due' | 'drifting'> {
  const day = today(ctx);
  // `MAX(starts_on, ?1)` makes all that have begun rank equally and before later ones: on 10 May,
  // starts of 1 and 20 May sort as 10 and 20 May. `good` is tested again after the ranking, so a
  // customer whose first choice is frozen or used up isn't counted. `members` is materialized
  // because both the counts and the list read it.
  const { drifting, ...counts } = ctx.db
    .prepare<{ active_members: number; renewals_due: number; drifting: string }>(
      `WITH live AS (
         SELECT id, customer_id, starts_on, ends_on, visit_limit,
           status = 'active' AND (visit_limit IS NULL OR visits_used < visit_limit) AS good
         FROM gym_memberships m
         WHERE ends_on >= ?1 AND status IN ('active', 'frozen') AND deleted_at IS NULL AND NOT ${HELD_UP}
       ), ranked AS (
         SELECT *, ROW_NUMBER() OVER (
           PARTITION BY customer_id ORDER BY MAX(starts_on, ?1), good AND starts_on <= ?1 DESC, visit_limit IS NULL DESC, ends_on DESC, id DESC
         ) AS place FROM live
       ), members AS MATERIALIZED (
         SELECT m.customer_id, c.name, m.ends_on <= ?2 AND NOT ${RENEWED} AS due,
           (SELECT MAX(checked_in_at) FROM ${VISITS} AND customer_id = c.id) AS last_visit_at
         FROM ranked m CROSS JOIN customers c ON c.id = m.customer_id
         WHERE m.place = 1 AND m.good AND c.deleted_at IS NULL
       )
       SELECT COUNT(*) AS active_members, COUNT(*) FILTER (WHERE due) AS renewals_due,
         (SELECT json_group_array(json_object('customer_id', customer_id, 'name', name, 'last_visit_at', last_visit_at))
          FROM (SELECT * FROM members WHERE last_visit_at IS NULL OR last_visit_at < ?3
                ORDER BY name COLLATE NOCASE LIMIT ${DRIFTING_LISTED})) AS drifting
       FROM members`,
    )
    .get(day, addDays(day, RENEWAL_DAYS), daysAgo(DRIFTING_DAYS))!;
  // The list travels as JSON text in the one row of counts. With nobody to list it is `[]`, so
  // parsing still works.
  return { ...counts, drifting: JSON.parse(drifting) };
}

/** On the shop's clock. Every time zone is a whole number of quarter hours from UTC. */
function visitsByHour(ctx: ServiceContext): number[] {
  const { timezone } = getSettings(ctx.db);
  const quarterHours = ctx.db
    .prepare<{ seconds: number; visits: number }>(
      `SELECT unixepoch(checked_in_at) / 900 * 900 AS seconds, COUNT(*) AS visits
       FROM ${VISITS} AND checked_in_at >= ? GROUP BY 1`,
    )
    .all(daysAgo(30));
  const byHour = new Array<number>(24).fill(0);
  for (const { seconds, visits } of quarterHours) {
    // The first two characters are the hour, so "09:45" adds to slot 9.
    byHour[Number(localTime(seconds * 1000, timezone).slice(0, 2))]! += visits;
  }
  return byHour;
}
