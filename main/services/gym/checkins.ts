/*
 * Records visits at the door, takes mistaken ones back and lists them. checkIn reads the member's
 * standing, may bring a renewal forward, then settles on an outcome and stores it together with
 * the standing of that moment. The outcome 'ok' ties a visit to the visits_used counter of its
 * membership, and removeCheckIn relies on the same test to undo it. Each change runs in one
 * transaction, so the visit, the counter and the audit entry stand or fall together.
 */
import type { DoorOutcome, Standing } from '../../../shared/gym/gym.ts';
import type { ServiceContext } from '../../context.ts';
import { filters } from '../../db/filters.ts';
import { findRow, insertRow, updateRow } from '../../db/rows.ts';
import { now } from '../../db/time.ts';
import { requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { beginningOf, endOf, today } from '../settings/clock.ts';
import { memberOf } from './members.ts';
import { beginRenewal } from './memberships.ts';
import type { DoorResult, GymCheckin } from './records.ts';
import { inGoodStanding, standingAtDoor } from './standing.ts';

/** A strict door refuses who is not in good standing; a lenient one lets them in with a warning. */
type DoorRules = { strict: boolean; mayOverride: boolean };

/**
 * CROSS JOIN stops SQLite from reordering the tables, so the check-ins stay the outer loop. The
 * LEFT JOIN keeps a visit in the list when no user is found for it; user_name is then null.
 */
const CHECKINS = `
  SELECT v.*, c.name AS customer_name, u.full_name AS user_name
  FROM gym_checkins v CROSS JOIN customers c ON c.id = v.customer_id LEFT JOIN users u ON u.id = v.user_id`;

/** Records every attempt at the door. A refused one is an answer like any other, not an error. */
export function checkIn(
  ctx: ServiceContext,
  visit: ChannelData<'gym.checkIn'>,
  rules: DoorRules,
): DoorResult {
  const user = requireUser(ctx);
  const { customer_id } = visit;
  // A reason of nothing but spaces becomes null, so it cannot open a strict door.
  const reason = visit.override_reason?.trim() || null;
  return ctx.db.transaction(() => {
    const before = standingAtDoor(memberOf(ctx, customer_id).current, today(ctx));
    // Somebody without visits left, or without a membership that runs today, may have paid ahead.
    // The renewal therefore gets its chance to begin before the door decides, and the member is
    // read again because the dates may have moved. A paused membership does not lead here, so its
    // renewal keeps waiting.
    if (before === 'used_up' || before === 'none') beginRenewal(ctx, customer_id);
    const member = memberOf(ctx, customer_id);
    const { current } = member;
    const standing = standingAtDoor(current, today(ctx));
    const outcome = outcomeAtDoor(standing, reason, rules);
    const id = insertRow(ctx, 'gym_checkins', {
      customer_id,
      membership_id: current?.id,
      checked_in_at: now(),
      user_id: user.id,
      outcome,
      standing,
      reason: outcome === 'override' ? reason : null,
    });
    // Warned, overridden and refused visits cost nothing. With a limit of 1 and 0 used, the first
    // visit makes it 1, and the next attempt finds the membership used up.
    if (outcome === 'ok' && current?.visit_limit) {
      updateRow(ctx, 'gym_memberships', current.id, { visits_used: current.visits_used + 1 });
    }
    if (outcome === 'override')
      audit(ctx, 'gym.door_override', 'customer', customer_id, { standing }, { reason });
    // The member is read once more after the counter has moved, so somebody can be admitted and
    // stand as used up in the same answer.
    return {
      checkin: ctx.db.prepare<GymCheckin>(`${CHECKINS} WHERE v.id = ?`).get(id)!,
      member: memberOf(ctx, customer_id),
      admitted: outcome !== 'refused',
    };
  });
}

/**
 * Good standing is tested first, so a reason typed for a member in good standing has no effect. At
 * a lenient door a reason changes nothing either. A strict door needs both, a reason and somebody
 * who may override.
 */
function outcomeAtDoor(
  standing: Standing,
  reason: string | null,
  { strict, mayOverride }: DoorRules,
): DoorOutcome {
  if (inGoodStanding(standing)) return 'ok';
  if (!strict) return 'warned';
  return reason && mayOverride ? 'override' : 'refused';
}

/** A visit that was recorded by mistake counts no more. */
export function removeCheckIn(ctx: ServiceContext, { id }: { id: number }): void {
  requireUser(ctx);
  ctx.db.transaction(() => {
    const visit = findRow(ctx, 'gym_checkins', id);
    // Removing the same visit a second time ends here, which keeps visits_used from going down
    // twice.
    if (!visit) return;
    updateRow(ctx, 'gym_checkins', id, { deleted_at: now() });
    // A visit may have been stored without a membership, hence the 0 and the optional chaining
    // below.
    const membership = findRow(ctx, 'gym_memberships', visit.membership_id ?? 0);
    if (visit.outcome === 'ok' && membership?.visit_limit) {
      updateRow(ctx, 'gym_memberships', membership.id, { visits_used: membership.visits_used - 1 });
    }
    const { checked_in_at, outcome } = visit;
    audit(ctx, 'gym.visit_removed', 'customer', visit.customer_id, { checked_in_at, outcome });
  });
}

/** Newest first. */
export function listCheckins(
  ctx: ServiceContext,
  { customer_id, date, limit }: ChannelData<'gym.checkins'> = {},
): GymCheckin[] {
  const { conditions, params, where } = filters('v.deleted_at IS NULL');
  if (customer_id) where('v.customer_id = ?', customer_id);
  // The upper bound is exclusive, so a visit at the very start of the next day is left out.
  if (date) where('v.checked_in_at >= ? AND v.checked_in_at < ?', beginningOf(ctx, date), endOf(ctx, date));
  return ctx.db
    .prepare<GymCheckin>(
      `${CHECKINS} WHERE ${conditions.join(' AND ')} ORDER BY v.checked_in_at DESC, v.id DESC LIMIT ?`,
    )
    .all(...params, limit ?? 200);
}
