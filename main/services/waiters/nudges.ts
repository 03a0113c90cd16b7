/*
 * Calls waiters again for food that still waits at the pass, either by hand or from a timed pass.
 * Both ways end in `sendNudge`, which alerts the table's waiters, raises the count on the pickup
 * and writes the history, so calls by hand use up the automatic ones. Once the count reaches the
 * limit, the next due pass escalates to the managers instead. The pickup row holds the state
 * between passes, and each call or escalation runs in a transaction.
 */
import { msg } from '../../../shared/i18n/descriptor.ts';
import { english } from '../../../shared/i18n/english.ts';
import { WAITER_LIMITS } from '../../../shared/waiters/settings.ts';
import type { ServiceContext } from '../../context.ts';
import { now } from '../../db/time.ts';
import { AppError, invalid, requireUser } from '../../errors.ts';
import { may } from '../../may.ts';
import { notify } from '../notifications/notifications.ts';
import { alertTable } from './alerts.ts';
import { logFailure, logWaiter } from './log.ts';
import { ensurePickup, livePickups, nudgeWait, type Pickup, pickupStates, secondsSince } from './pickups.ts';
import { hasActiveWaiters } from './presence.ts';
import type { PickupState, SentNudge } from './records.ts';
import { waiterSettings, waitersOn } from './settings.ts';
import { tableName } from './tables.ts';
import { ticketLabel } from './tickets.ts';

/**
 * Both lists hold ticket ids, and only of work whose transaction succeeded.
 */
export type NudgePass = { nudged: number[]; escalated: number[] };

function canNudge(ctx: ServiceContext): boolean {
  return may(ctx, 'kds.use', 'waiter.manage');
}

/** A call by hand from the kitchen display. It counts towards the limit and moves the next automatic call. */
export function nudge(ctx: ServiceContext, ticketId: number): SentNudge & { pickup: PickupState } {
  const user = requireUser(ctx);
  if (!canNudge(ctx)) {
    logWaiter(ctx, 'warn', 'access.refused', {
      detail: { reason: 'errors.waiters.cannot_nudge', ticket_id: ticketId },
    });
    throw new AppError('forbidden', msg('errors.waiters.cannot_nudge'), { ticket_id: ticketId }, 403);
  }
  if (!waitersOn(ctx)) throw invalid(msg('errors.waiters.nudge_off'));
  return ctx.db.transaction(() => {
    // This may create the missing pickup row. It happens inside the transaction, so a refusal
    // below also undoes that row.
    const pickup = ensurePickup(ctx, ticketId);
    if (pickup.picked_up_at) throw invalid(msg('errors.waiters.already_picked_up'));
    // `ensurePickup` tests the status only when it has to create a row. A known pickup may belong
    // to a ticket that has since left the ready state.
    if (pickup.ticket_status !== 'ready') throw invalid(msg('errors.waiters.nudge_not_ready'));
    const seconds = nudgeWait(pickup);
    if (seconds > 0) {
      throw new AppError('too_soon', msg('errors.waiters.nudge_too_soon', { seconds }), { seconds }, 429);
    }
    // The limit is not tested here. With a limit of 3, three calls by hand mean that the next due
    // pass escalates without any automatic call.
    const sent = sendNudge(ctx, pickup, 'manual', user.id);
    // Read again after the update, so the kitchen display gets the new count and waiting time.
    return { ...sent, pickup: pickupStates(ctx, { ticket_ids: [ticketId] })[0]! };
  });
}

/** One pass of the timer: calls again for food that still waits, and tells the managers after the last call. */
export function autoNudge(ctx: ServiceContext, at = Date.now()): NudgePass {
  const pass: NudgePass = { nudged: [], escalated: [] };
  if (!waitersOn(ctx) || !hasActiveWaiters(ctx)) return pass;
  const settings = waiterSettings(ctx);
  if (!settings.nudge_auto) return pass;
  // A setting of 0 or one that is not a number becomes 60 seconds; other values are raised to the
  // allowed minimum.
  const first = Math.max(WAITER_LIMITS.nudge_first_seconds.min, Number(settings.nudge_first_seconds) || 60);
  const every = Math.max(WAITER_LIMITS.nudge_every_seconds.min, Number(settings.nudge_every_seconds) || 60);
  // Zero, negative or unreadable limits all give 0: the food is then escalated at its first due
  // moment, without a call.
  const max = Math.max(0, Math.round(Number(settings.nudge_max)) || 0);

  for (const pickup of livePickups(ctx)) {
    // Each wait runs from the last call, or from readiness if there was none. With `first` 90,
    // `every` 60 and `max` 2, calls fall due 90 and 150 seconds after the food is ready, and the
    // escalation at 210.
    const waited = secondsSince(pickup.last_nudge_at ?? pickup.ready_at, at);
    if (waited < (pickup.nudges === 0 ? first : every)) continue;
    // Each pickup has its own transaction, so one failure does not hold up the others. The failed
    // one keeps its old count and time, and is due again on the next pass.
    try {
      if (pickup.nudges < max) {
        ctx.db.transaction(() => sendNudge(ctx, pickup, 'auto', null));
        pass.nudged.push(pickup.ticket_id);
      } else {
        ctx.db.transaction(() => escalate(ctx, pickup));
        pass.escalated.push(pickup.ticket_id);
      }
    } catch (failure) {
      logFailure(ctx, 'alert.failed', pickup, { ticket: pickup.ticket_no }, failure);
    }
  }
  return pass;
}

function sendNudge(
  ctx: ServiceContext,
  pickup: Pickup,
  mode: 'manual' | 'auto',
  byUserId: number | null,
): SentNudge {
  const { ticket_id, table_id, order_id, station } = pickup;
  // With no earlier calls this is 1, and the title announces call 2.
  const nudge_no = pickup.nudges + 1;
  const to = alertTable(ctx, table_id, {
    kind: 'order_ready',
    priority: 'high',
    // The alert that the food is ready was the first call.
    title: english('notifications.notice.called_again', {
      call: nudge_no + 1,
      table: tableName(ctx, table_id),
    }),
    body: ticketLabel(pickup),
    order_id,
    dedupe_key: `nudge:${ticket_id}:${nudge_no}`,
    ticket_id,
    nudge_no,
    station,
  });
  // The count rises even if `to` is empty, so food that nobody was alerted to still moves on
  // towards escalation.
  ctx.db
    .prepare('UPDATE waiter_pickups SET nudges = ?, last_nudge_at = ?, last_nudge_by = ? WHERE ticket_id = ?')
    .run(nudge_no, now(), byUserId, ticket_id);
  const sent = { nudge_no, delivered_to: to.length };
  recordNudge(ctx, pickup, mode, byUserId, sent);
  logWaiter(ctx, to.length > 0 ? 'info' : 'warn', mode === 'auto' ? 'nudge.auto' : 'nudge.sent', {
    table_id,
    order_id,
    detail: { ticket: pickup.ticket_no, station, nudge: nudge_no, to },
  });
  return sent;
}

function escalate(ctx: ServiceContext, pickup: Pickup): void {
  const { ticket_id, table_id, order_id, station, nudges } = pickup;
  // This mark takes the pickup out of `livePickups`, so the managers are told once per wait. Only
  // `startPickup` clears it, when the wait starts over.
  ctx.db.prepare('UPDATE waiter_pickups SET escalated_at = ? WHERE ticket_id = ?').run(now(), ticket_id);
  // An escalation is not a further call: it repeats the number of the last one and counts no
  // recipients.
  recordNudge(ctx, pickup, 'escalation', null, { nudge_no: nudges, delivered_to: 0 });
  // 210 seconds is shown as 4 minutes, and 20 seconds as 1 rather than 0.
  const minutes = Math.max(1, Math.round(secondsSince(pickup.ready_at, Date.now()) / 60));
  const detail = { ticket: pickup.ticket_no, station, nudges, minutes };
  logWaiter(ctx, 'warn', 'nudge.escalated', { table_id, order_id, detail });
  notify(ctx, {
    kind: 'waiter.not_picked_up',
    title: english('notifications.notice.not_picked_up', { table: tableName(ctx, table_id) }),
    body: [
      ticketLabel(pickup),
      english('notifications.notice.unanswered', { minutes: String(minutes), calls: nudges }),
    ].join(' · '),
    level: 'warning',
    entity: 'restaurant_order',
    entity_id: order_id,
    dedupe_key: `waiter:escalated:${ticket_id}`,
  });
}

/**
 * Keeps one history row per call or escalation, while `waiter_pickups` holds only the latest
 * state.
 */
function recordNudge(
  ctx: ServiceContext,
  { ticket_id, order_id, table_id }: Pickup,
  mode: 'manual' | 'auto' | 'escalation',
  byUserId: number | null,
  { nudge_no, delivered_to }: SentNudge,
): void {
  ctx.db
    .prepare(
      `INSERT INTO waiter_nudges (ticket_id, order_id, table_id, nudge_no, mode, by_user_id, delivered_to, created_at)
       VALUES (?, ?, ?, ?, ?, ?, ?, ?)`,
    )
    .run(ticket_id, order_id, table_id, nudge_no, mode, byUserId, delivered_to, now());
}
