import { addDays, daysBetween, isCalendarDay } from '../../../shared/days.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import { insertRow, updateRow } from '../../db/rows.ts';
import { invalid, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { today } from '../settings/clock.ts';
import { nextDocumentNumber } from '../settings/numbering.ts';
import { leaveClasses } from './classes.ts';
import { getMember, membershipsOf, requireMembership } from './members.ts';
import { planPrice, requirePlan } from './plans.ts';
import type { GymMembership, MemberDetail } from './records.ts';
import {
  byStart,
  currentOf,
  daysPaused,
  holdsUp,
  inGoodStanding,
  isLive,
  standingAtDoor,
} from './standing.ts';

/** Sells a membership. It gives no entry until the till has charged it. */
export function createPending(ctx: ServiceContext, input: ChannelData<'gym.createPending'>): GymMembership {
  requireUser(ctx);
  return ctx.db.transaction(() => {
    const plan = requirePlan(ctx, input.plan_id);
    if (!plan.is_active) throw invalid(msg('errors.gym.plan_retired'));
    if (!plan.product_id) throw invalid(msg('errors.gym.plan_missing'));
    const member = getMember(ctx, input.customer_id);
    if (member.pending)
      throw invalid(msg('errors.gym.pending_exists', { ref: member.pending.membership_no }));

    const starts_on = input.starts_on ?? firstUnpaidDay(ctx, member, plan.duration_days);
    const ends_on = addDays(starts_on, plan.duration_days - 1);
    if (!isCalendarDay(starts_on) || !isCalendarDay(ends_on)) {
      throw invalid(msg('errors.validation.field_invalid', { field: 'starts_on' }), { field: 'starts_on' });
    }
    const price = planPrice(ctx, plan, member.customer_id);
    const id = insertRow(ctx, 'gym_memberships', {
      membership_no: nextDocumentNumber(ctx, 'membership'),
      customer_id: member.customer_id,
      plan_id: plan.id,
      plan_name: plan.name,
      visit_limit: plan.visit_limit,
      starts_on,
      ends_on,
      status: 'pending',
      price_paid: price,
      auto_renew: input.auto_renew ?? false,
    });
    const sold = { plan: plan.name, starts_on, ends_on, price };
    audit(ctx, 'gym.membership_pending', 'gym_membership', id, null, sold);
    return requireMembership(ctx, id);
  });
}

/** The first day, after a current membership, from which so many days are free, so that no day is sold twice. */
function firstUnpaidDay(ctx: ServiceContext, { current, history }: MemberDetail, days: number): string {
  const runs = current && isLive(current) && current.ends_on >= today(ctx);
  return firstFreeDay(runs ? addDays(current.ends_on, 1) : today(ctx), days, history.filter(isLive));
}

/** The first day, not before `day`, from which so many days in a row are in none of these memberships. */
export function firstFreeDay(day: string, days: number, memberships: readonly GymMembership[]): string {
  let starts_on = day;
  for (const taken of memberships.toSorted(byStart)) {
    if (overlaps(taken, { starts_on, ends_on: addDays(starts_on, days - 1) }))
      starts_on = addDays(taken.ends_on, 1);
  }
  return starts_on;
}

type Period = Pick<GymMembership, 'starts_on' | 'ends_on'>;

export function overlaps(one: Period, other: Period): boolean {
  return one.starts_on <= other.ends_on && one.ends_on >= other.starts_on;
}

/** Sells the member's last plan again. */
export function startRenewal(ctx: ServiceContext, customerId: number): GymMembership {
  requireUser(ctx);
  const last = membershipsOf(ctx, customerId).find(isLive);
  if (!last?.plan_id) throw invalid(msg('errors.gym.nothing_to_renew'));
  return createPending(ctx, {
    customer_id: customerId,
    plan_id: last.plan_id,
    auto_renew: last.auto_renew === 1,
  });
}

/** Runs a change on one membership in a transaction, and answers the membership as it is afterwards. */
function change(ctx: ServiceContext, id: number, apply: (membership: GymMembership) => void): GymMembership {
  requireUser(ctx);
  return ctx.db.transaction(() => {
    apply(requireMembership(ctx, id));
    return requireMembership(ctx, id);
  });
}

export function freeze(ctx: ServiceContext, id: number): GymMembership {
  return change(ctx, id, ({ status, standing, customer_id }) => {
    if (status !== 'active' || standing === 'expired') throw invalid(msg('errors.gym.cannot_freeze'));
    updateRow(ctx, 'gym_memberships', id, { status: 'frozen', frozen_on: today(ctx) });
    audit(ctx, 'gym.membership_frozen', 'gym_membership', id);
    leaveClasses(ctx, customer_id);
  });
}

export function unfreeze(ctx: ServiceContext, id: number): GymMembership {
  return change(ctx, id, (membership) => {
    if (membership.status !== 'frozen' || !membership.frozen_on) throw invalid(msg('errors.gym.not_frozen'));
    const days_added = resume(ctx, membership);
    audit(ctx, 'gym.membership_unfrozen', 'gym_membership', id, null, { days_added });
  });
}

/**
 * The member gets back the days that were paused. One that was paused before its first day has lost none until then, and
 * one that waits for another paused one has lost none at all.
 */
function resume(ctx: ServiceContext, membership: GymMembership): number {
  const waits = membershipsOf(ctx, membership.customer_id).some((other) => holdsUp(other, membership));
  const begun = membership.starts_on <= (membership.frozen_on ?? today(ctx));
  const days_added = waits ? 0 : daysPaused(membership, today(ctx));
  const starts_on = begun ? membership.starts_on : addDays(membership.starts_on, days_added);
  const ends_on = addDays(membership.ends_on, days_added);
  updateRow(ctx, 'gym_memberships', membership.id, { status: 'active', frozen_on: null, starts_on, ends_on });
  postponeRenewals(ctx, membership, ends_on);
  return days_added;
}

/** Who pays to train today trains again: a paused membership would keep the door shut for the new one. */
export function endPause(ctx: ServiceContext, sold: GymMembership): void {
  if (sold.starts_on > today(ctx) || sold.ends_on < today(ctx)) return;
  const paused = membershipsOf(ctx, sold.customer_id).filter((one) => holdsUp(one, sold));
  for (const { id } of paused) unfreeze(ctx, id);
}

/** Moves the member's later memberships out of the way of the days that an extended one has gained. */
function postponeRenewals(ctx: ServiceContext, extended: GymMembership, newEnd: string): void {
  const later = membershipsOf(ctx, extended.customer_id)
    .filter(
      ({ id, status, starts_on }) =>
        id !== extended.id && status !== 'cancelled' && starts_on > extended.ends_on,
    )
    .sort(byStart);
  const gained = daysBetween(extended.ends_on, newEnd);
  let takenUntil = newEnd;
  for (const { id, starts_on, ends_on } of later) {
    const overlap = Math.min(gained, daysBetween(starts_on, takenUntil) + 1);
    if (overlap <= 0) break;
    takenUntil = addDays(ends_on, overlap);
    updateRow(ctx, 'gym_memberships', id, { starts_on: addDays(starts_on, overlap), ends_on: takenUntil });
  }
}

/**
 * Who has paid ahead, but has no visits left or no longer has the membership that runs until then, trains on the renewal:
 * it begins today and not after the old last day, and those that follow it come sooner too. One that was sold for a later
 * day waits for that, and so does what follows it.
 */
export function beginRenewal(ctx: ServiceContext, customerId: number): void {
  const day = today(ctx);
  const over: GymMembership[] = [];
  for (const one of membershipsOf(ctx, customerId).sort(byStart)) {
    const { status, sale_id, starts_on } = one;
    const dayBefore = addDays(starts_on, -1);
    if (status === 'cancelled') {
      // A pause may have moved the others since.
      const isReached = starts_on <= day || over.some(({ ends_on }) => ends_on >= dayBefore);
      if (sale_id && isReached) over.push(one);
    } else if (starts_on <= day) over.push(one);
    else if (status === 'active' && over.some(({ ends_on }) => ends_on === dayBefore)) {
      bringForward(ctx, standingSales(ctx, customerId), starts_on, day);
      return;
    }
  }
}

/** What the member has bought and not given back, in its order. */
function standingSales(ctx: ServiceContext, customerId: number): GymMembership[] {
  return membershipsOf(ctx, customerId)
    .filter(({ status }) => status !== 'cancelled')
    .sort(byStart);
}

/**
 * Moves the membership that begins on one day to another, and with it those that follow without a gap. Others whose days
 * they take move behind them, so that no day is paid for twice.
 */
function bringForward(ctx: ServiceContext, sold: readonly GymMembership[], from: string, to: string): void {
  const placed: GymMembership[] = [];
  const move = (membership: GymMembership, starts_on: string) => {
    const ends_on = addDays(membership.ends_on, daysBetween(membership.starts_on, starts_on));
    if (starts_on !== membership.starts_on)
      updateRow(ctx, 'gym_memberships', membership.id, { starts_on, ends_on });
    placed.push({ ...membership, starts_on, ends_on });
  };
  const others: GymMembership[] = [];
  let following = from;
  for (const membership of sold) {
    if (membership.starts_on === following) {
      following = addDays(membership.ends_on, 1);
      move(membership, addDays(membership.starts_on, daysBetween(from, to)));
    } else if (membership.starts_on > to || membership.status === 'pending') others.push(membership);
  }
  for (const other of others) {
    move(other, firstFreeDay(other.starts_on, daysBetween(other.starts_on, other.ends_on) + 1, placed));
  }
}

/**
 * Who has paid for the next membership too trains on that once the sale of the running one is undone. In place of one
 * that had not begun, those that were sold to follow it do.
 */
export function replaceUndone(ctx: ServiceContext, undone: GymMembership): void {
  const day = today(ctx);
  const sold = standingSales(ctx, undone.customer_id);
  if (undone.starts_on > day || sold.some((other) => holdsUp(other, undone))) {
    if (!sold.some((other) => overlaps(other, undone)))
      bringForward(ctx, sold, addDays(undone.ends_on, 1), undone.starts_on);
    return;
  }
  // The member themselves may have been deleted since.
  const current = currentOf(membershipsOf(ctx, undone.customer_id), day);
  if (undone.ends_on >= day && standingAtDoor(current, day) === 'none') beginRenewal(ctx, undone.customer_id);
}

/**
 * Takes back a share of the visits, or else of the days, which the customer was paid back. What follows comes sooner. A
 * paused membership gets its days back first, and stays paused only if any are left to come back to.
 */
export function takeBackShare(ctx: ServiceContext, id: number, share: number): void {
  const membership = requireMembership(ctx, id);
  const { status, customer_id } = membership;
  if (status === 'cancelled') return;
  if (status === 'frozen') resume(ctx, membership);
  shorten(ctx, requireMembership(ctx, id), share);
  if (status === 'frozen' && inGoodStanding(requireMembership(ctx, id).standing))
    updateRow(ctx, 'gym_memberships', id, { status, frozen_on: today(ctx) });
  leaveClasses(ctx, customer_id);
}

function shorten(ctx: ServiceContext, membership: GymMembership, share: number): void {
  const { id, customer_id, plan_id, starts_on, ends_on, visit_limit } = membership;
  const left = (whole: number) => Math.max(1, Math.round(whole * (1 - share)));
  if (visit_limit !== null) {
    updateRow(ctx, 'gym_memberships', id, { visit_limit: left(visit_limit) });
    return;
  }
  // The days that a pause has added were not paid for. A retired plan still says how many were.
  const whole = daysBetween(starts_on, ends_on) + 1;
  const plan = ctx.db
    .prepare<{ duration_days: number }>('SELECT duration_days FROM gym_plans WHERE id = ?')
    .get(plan_id);
  const paid = Math.min(whole, plan?.duration_days ?? whole);
  const nextDay = addDays(ends_on, 1 - paid + left(paid));
  updateRow(ctx, 'gym_memberships', id, { ends_on: addDays(nextDay, -1) });
  const day = today(ctx);
  // After one that had ended anyway, the next has begun.
  if (ends_on >= day) {
    const free = [nextDay, day].sort()[1]!;
    bringForward(ctx, standingSales(ctx, customer_id), addDays(ends_on, 1), free);
  }
}

/** Moves no money: that is done by voiding or refunding the sale. */
export function cancel(ctx: ServiceContext, id: number, reason: string): GymMembership {
  if (!reason.trim()) throw invalid(msg('errors.gym.reason_required'));
  return change(ctx, id, (membership) => {
    if (membership.status === 'cancelled') return;
    markCancelled(ctx, id, { reason: reason.trim() });
    // After a running one, the next begins when the member comes.
    if (membership.sale_id && membership.starts_on > today(ctx)) replaceUndone(ctx, membership);
  });
}

export function markCancelled(
  ctx: ServiceContext,
  id: number,
  why: { reason: string; sale_id?: number },
): void {
  const membership = requireMembership(ctx, id);
  // Those that waited for a paused one get their days back.
  if (membership.status === 'frozen') resume(ctx, membership);
  updateRow(ctx, 'gym_memberships', id, {
    status: 'cancelled',
    cancelled_reason: why.reason,
    auto_renew: false,
  });
  audit(ctx, 'gym.membership_cancelled', 'gym_membership', id, null, why);
  leaveClasses(ctx, membership.customer_id);
}

/** Only notes the member's wish. Nothing renews by itself. */
export function setAutoRenew(ctx: ServiceContext, id: number, on: boolean): GymMembership {
  return change(ctx, id, () => updateRow(ctx, 'gym_memberships', id, { auto_renew: on }));
}
