import { addDays, daysBetween } from '../../../shared/days.ts';
import type { ServiceContext } from '../../context.ts';
import type { SqlRow } from '../../db/driver.ts';
import { isMadeHere } from '../../db/madeHere.ts';
import { findRow, updateRow } from '../../db/rows.ts';
import { today } from '../settings/clock.ts';
import { membershipsOf, VISITS } from './members.ts';
import { firstFreeDay, overlaps } from './memberships.ts';
import type { GymMembership } from './records.ts';
import { isLive } from './standing.ts';

/**
 * Two computers that work apart may sell a member the same days, or one gives a membership back the days of its pause
 * while the other sells them or brings a renewal forward. Of two such memberships the one that was made later moves behind
 * the other, on the computer that made it. Nobody sells a membership where one is known to wait for its payment, so
 * whatever was made here before another arrives as paid, or with other days, had not heard of that.
 */
export function followPaidMembership(ctx: ServiceContext, id: number, before: SqlRow | undefined): void {
  const arrived = findRow(ctx, 'gym_memberships', id);
  if (!arrived || (before && before.status !== 'pending' && before.ends_on === arrived.ends_on)) return;
  const inOrder = membershipsOf(ctx, arrived.customer_id)
    .filter(({ status }) => status !== 'cancelled')
    .sort((a, b) => (isMadeLater(a, b) ? 1 : -1));
  const paid = inOrder.find((membership) => membership.id === id);
  if (!paid || !isLive(paid)) return;
  const inTheWay: GymMembership[] = [];
  for (const [place, own] of inOrder.entries()) {
    const earlier = inOrder.slice(0, place).filter((other) => !isUsedUp(ctx, other));
    // Where it shared days with an earlier one already, it was sold so.
    const others =
      own !== paid ? inTheWay : earlier.filter((other) => before && !overlaps(other, periodOf(before)));
    if (own === paid && !isUsedUp(ctx, paid)) inTheWay.push(paid);
    if (!own.device_id || !isMadeHere(ctx, own.device_id)) continue;
    if (!others.some((other) => overlaps(other, own))) continue;
    const days = daysBetween(own.starts_on, own.ends_on) + 1;
    const from = [today(ctx), own.starts_on].sort()[1]!;
    own.starts_on = firstFreeDay(from, days, earlier);
    own.ends_on = addDays(own.starts_on, days - 1);
    updateRow(ctx, 'gym_memberships', own.id, { starts_on: own.starts_on, ends_on: own.ends_on });
    if (own !== paid) inTheWay.push(own);
  }
}

const periodOf = ({ starts_on, ends_on }: SqlRow) => ({
  starts_on: String(starts_on),
  ends_on: String(ends_on),
});

/** Who has no visits left trains on the next membership. The visits may have arrived just now. */
function isUsedUp({ db }: ServiceContext, { id, visit_limit }: GymMembership): boolean {
  if (visit_limit === null) return false;
  const { used } = db
    .prepare<{ used: number }>(`SELECT COUNT(*) AS used FROM ${VISITS} AND membership_id = ?`)
    .get(id)!;
  return used >= visit_limit;
}

function isMadeLater(a: GymMembership, b: GymMembership): boolean {
  return a.created_at === b.created_at ? a.uuid > b.uuid : a.created_at > b.created_at;
}
