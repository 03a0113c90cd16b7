import { daysBetween } from '../../../shared/days.ts';
import type { Standing } from '../../../shared/gym/gym.ts';
import type { GymMembership, MembershipRow } from './records.ts';

/** A membership with fewer days than this to go is expiring. */
export const EXPIRING_DAYS = 7;

function standingOf(membership: MembershipRow, day: string): Standing {
  const { status, starts_on, ends_on, visit_limit, visits_used } = membership;
  if (status !== 'active') return status;
  if (ends_on < day) return 'expired';
  if (visit_limit !== null && visits_used >= visit_limit) return 'used_up';
  return starts_on <= day && daysBetween(day, ends_on) < EXPIRING_DAYS ? 'expiring' : 'active';
}

export function inGoodStanding(standing: Standing): boolean {
  return standing === 'active' || standing === 'expiring';
}

/** What the member gets back when a pause ends. Before its first day a membership loses none. */
export function daysPaused({ frozen_on, starts_on }: MembershipRow, day: string): number {
  if (!frozen_on) return 0;
  return Math.max(0, daysBetween(frozen_on > starts_on ? frozen_on : starts_on, day));
}

export function hydrate(membership: MembershipRow, day: string): GymMembership {
  const days_left = Math.max(0, daysBetween(day, membership.ends_on) + 1 + daysPaused(membership, day));
  return { ...membership, standing: standingOf(membership, day), days_left };
}

/** Before the first day of their membership the door knows a member as somebody without one. */
export function standingAtDoor(current: GymMembership | null, day: string): Standing {
  if (!current || (current.starts_on > day && inGoodStanding(current.standing))) return 'none';
  return current.standing;
}

/** Paid for and not cancelled, whether or not it has run out. */
export function isLive({ status }: MembershipRow): boolean {
  return status === 'active' || status === 'frozen';
}

/** The membership that decides how a member stands, from their memberships with the latest end first. */
export function currentOf(memberships: readonly GymMembership[], day: string): GymMembership | null {
  const live = memberships.filter((one) => isLive(one) && !memberships.some((other) => holdsUp(other, one)));
  const running = live.filter(({ starts_on, ends_on }) => starts_on <= day && day <= ends_on);
  // Who used up their visits and paid again must get in, even if the old membership ends later.
  const good = running.filter(({ standing }) => inGoodStanding(standing));
  return (
    // Visits that were paid for one by one are kept while a membership runs that doesn't count them.
    good.find(({ visit_limit }) => visit_limit === null) ??
    good[0] ??
    live.find(({ status, starts_on }) => status === 'frozen' && starts_on <= day) ??
    running[0] ??
    live.filter(({ starts_on }) => starts_on > day).sort(byStart)[0] ??
    live[0] ??
    memberships.find(({ status }) => status === 'cancelled') ??
    null
  );
}

/** A renewal waits for a paused membership, which gets its days back first. */
export function holdsUp(paused: MembershipRow, { starts_on }: MembershipRow): boolean {
  return paused.status === 'frozen' && paused.ends_on < starts_on;
}

export function byStart(a: MembershipRow, b: MembershipRow): number {
  return daysBetween(b.starts_on, a.starts_on);
}

const liveAndEndsLater = (member: string) => `
  SELECT 1 FROM gym_memberships next INDEXED BY idx_gym_memberships_member
  WHERE next.customer_id = ${member} AND next.ends_on > m.ends_on
    AND next.status <> 'pending' AND next.status <> 'cancelled' AND next.deleted_at IS NULL`;

/** SQL: the member of the membership `m` has paid for one that ends later. */
export const OUTLASTED = `EXISTS (${liveAndEndsLater('m.customer_id')})`;

/** The same where the member is joined as `c`: SQLite then tests it after the conditions on `c`. */
export const OUTLASTED_LAST = `EXISTS (${liveAndEndsLater('c.id')})`;

/** SQL: the member of the membership `m` has paid for one that starts after it ends. */
export const RENEWED = `EXISTS (${liveAndEndsLater('m.customer_id')} AND next.starts_on > m.ends_on)`;

/** SQL: the membership `m` waits for a paused one, as in `holdsUp`. */
export const HELD_UP = `EXISTS (
  SELECT 1 FROM gym_memberships paused INDEXED BY idx_gym_memberships_paused
  WHERE paused.customer_id = m.customer_id AND paused.ends_on < m.starts_on
    AND paused.status = 'frozen' AND paused.deleted_at IS NULL)`;
