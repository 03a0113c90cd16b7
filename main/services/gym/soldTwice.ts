import { addDays, daysBetween } from '../../../shared/days.ts';
import type { ServiceContext } from '../../context.ts';
import type { SqlRow } from '../../db/driver.ts';
import { isMadeHere } from '../../db/madeHere.ts';
import { findRow, updateRow } from '../../db/rows.ts';
import { today } from '../settings/clock.ts';
import { membershipsOf } from './members.ts';
import { firstFreeDay, overlaps } from './memberships.ts';
import type { GymMembership } from './records.ts';
import { isLive } from './standing.ts';

/**
 * Two computers that work apart may sell a member the same days, or one gives a membership back the days of its pause
 * while the other sells them. Of two such memberships the one that was made later moves behind the other, on the computer
 * that made it. Nobody sells a membership where one is known to wait for its payment, so whatever was made here before
 * another arrives as paid, or with other days, had not heard of that.
 */
export function followPaidMembership(ctx: ServiceContext, id: number, before: SqlRow | undefined): void {
  const arrived = findRow(ctx, 'gym_memberships', id);
  if (!arrived || (before && before.status !== 'pending' && before.ends_on === arrived.ends_on)) return;
  const inOrder = membershipsOf(ctx, arrived.customer_id)
    .filter(({ status }) => status !== 'cancelled')
    .sort((a, b) => (isMadeLater(a, b) ? 1 : -1));
  const paid = inOrder.find((membership) => membership.id === id);
  if (!paid || !isLive(paid)) return;
  const inTheWay = [paid];
  for (const [place, own] of inOrder.entries()) {
    const { device_id, starts_on, ends_on } = own;
    if (!isMadeLater(own, paid) || !device_id || !isMadeHere(ctx, device_id)) continue;
    if (!inTheWay.some((other) => overlaps(other, own))) continue;
    const days = daysBetween(starts_on, ends_on) + 1;
    const from = [today(ctx), starts_on].sort()[1]!;
    own.starts_on = firstFreeDay(from, days, inOrder.slice(0, place));
    own.ends_on = addDays(own.starts_on, days - 1);
    updateRow(ctx, 'gym_memberships', own.id, { starts_on: own.starts_on, ends_on: own.ends_on });
    inTheWay.push(own);
  }
}

function isMadeLater(a: GymMembership, b: GymMembership): boolean {
  return a.created_at === b.created_at ? a.uuid > b.uuid : a.created_at > b.created_at;
}
