/** The sending side of the outbox: claiming messages and recording what became of each attempt. */

import { english } from '../../../shared/i18n/english.ts';
import type { ServiceContext } from '../../context.ts';
import type { SqlParam } from '../../db/driver.ts';
import { now } from '../../db/time.ts';
import type { OutboxRow } from './records.ts';

const BATCH_SIZE = 25;
const MAX_ATTEMPTS = 6;
/** With the usual wait between them, they last longer than a day. */
export const MAX_TEMPORARY_REFUSALS = 11;
const MINUTE = 60_000;
const LONGEST_WAIT = 6 * 60 * MINUTE;
const WAITING_FOR_CONNECTION = english('errors.stored.waiting_for_connection');
const INTERRUPTED = english('errors.stored.interrupted');

/** Claims due messages and returns them as they were before. No other claim can get them. */
export function claimDue(ctx: ServiceContext, limit = BATCH_SIZE, at = new Date()): OutboxRow[] {
  return claim(ctx, 'next_attempt_at IS NULL OR next_attempt_at <= ?', [at.toISOString()], limit);
}

/**
 * For when the connection is back: also claims the messages that only waited for it. Refused ones keep their
 * wait, or a few reconnections would use up all their attempts.
 */
export function claimDueOrOffline(ctx: ServiceContext, limit = BATCH_SIZE, at = new Date()): OutboxRow[] {
  const condition = 'next_attempt_at IS NULL OR next_attempt_at <= ? OR last_error = ?';
  return claim(ctx, condition, [at.toISOString(), WAITING_FOR_CONNECTION], limit);
}

/** Claims due pushes only: "food is ready" must not wait behind a campaign or a slow mail server. */
export function claimDuePushes(ctx: ServiceContext, limit = BATCH_SIZE, at = new Date()): OutboxRow[] {
  const condition = `channel = 'push' AND (next_attempt_at IS NULL OR next_attempt_at <= ?)`;
  return claim(ctx, condition, [at.toISOString()], limit);
}

/** Claims one queued message whether or not it is due, such as a test message. */
export function claimMessage(ctx: ServiceContext, id: number): OutboxRow | undefined {
  return claim(ctx, 'id = ?', [id], 1)[0];
}

/**
 * New messages come first, then those that have been due longest. By age alone, a long queue for a dead mail server
 * would fill every batch and nothing else would ever leave. A batch leaves in the order in which it was written, but what
 * was queued `afterOthers` comes last: behind 24 offers, a receipt would take minutes.
 */
function claim(ctx: ServiceContext, condition: string, params: SqlParam[], limit: number): OutboxRow[] {
  return ctx.db.transaction(() => {
    const rows = ctx.db
      .prepare<OutboxRow>(
        `SELECT * FROM notification_outbox WHERE id IN (
           SELECT id FROM notification_outbox WHERE status = 'queued' AND (${condition})
           ORDER BY next_attempt_at, id LIMIT ?
         ) ORDER BY next_attempt_at IS created_at, id`,
      )
      .all(...params, limit);
    const markSending = ctx.db.prepare(
      `UPDATE notification_outbox SET status = 'sending', updated_at = ? WHERE id = ?`,
    );
    for (const { id } of rows) markSending.run(now(), id);
    return rows;
  });
}

/** Hands back a claimed message that was never tried. */
export function releaseClaim(ctx: ServiceContext, id: number): void {
  ctx.db
    .prepare(
      `UPDATE notification_outbox SET status = 'queued', updated_at = ? WHERE id = ? AND status = 'sending'`,
    )
    .run(now(), id);
}

export function markSent(ctx: ServiceContext, id: number): void {
  const moment = now();
  ctx.db
    .prepare(
      `UPDATE notification_outbox
       SET status = 'sent', sent_at = ?, updated_at = ?, last_error = NULL, next_attempt_at = NULL WHERE id = ?`,
    )
    .run(moment, moment, id);
}

/** Counts a failed attempt, and queues the message again after a wait or gives it up. */
export function markFailed(
  ctx: ServiceContext,
  id: number,
  error: string,
  { retryMinutes, maxAttempts = MAX_ATTEMPTS, at = new Date() }: FailureOptions,
): Pick<OutboxRow, 'attempts' | 'status' | 'next_attempt_at'> {
  const stored = ctx.db.prepare<{ attempts: number }>(
    'SELECT attempts FROM notification_outbox WHERE id = ?',
  );
  const attempts = (stored.get(id)?.attempts ?? 0) + 1;
  const status = attempts >= maxAttempts ? 'failed' : 'queued';
  const next_attempt_at = status === 'failed' ? null : later(at, backoffMs(attempts, retryMinutes));
  ctx.db
    .prepare(
      `UPDATE notification_outbox SET status = ?, attempts = ?, next_attempt_at = ?, last_error = ?, updated_at = ?
       WHERE id = ?`,
    )
    .run(status, attempts, next_attempt_at, error.slice(0, 500), now(), id);
  return { attempts, status, next_attempt_at };
}

type FailureOptions = { retryMinutes: number; maxAttempts?: number; at?: Date };

/** The wait after a failed attempt doubles each time, up to six hours. */
export function backoffMs(attempt: number, retryMinutes: number): number {
  return Math.min(LONGEST_WAIT, Math.max(1, retryMinutes) * MINUTE * 2 ** (Math.max(1, attempt) - 1));
}

/** Queues the message again without counting an attempt: being offline is not its fault. */
export function deferOffline(ctx: ServiceContext, id: number, retryMinutes: number, at = new Date()): void {
  ctx.db
    .prepare(
      `UPDATE notification_outbox SET status = 'queued', next_attempt_at = ?, last_error = ?, updated_at = ?
       WHERE id = ?`,
    )
    .run(later(at, Math.max(1, retryMinutes) * MINUTE), WAITING_FOR_CONNECTION, now(), id);
}

/** At start-up: what a stopped program was sending may have arrived, so a person decides whether to repeat it. */
export function recoverInterrupted(ctx: ServiceContext): number {
  return ctx.db
    .prepare(
      `UPDATE notification_outbox SET status = 'failed', last_error = ?, updated_at = ? WHERE status = 'sending'`,
    )
    .run(INTERRUPTED, now()).changes;
}

function later(at: Date, ms: number): string {
  return new Date(at.getTime() + ms).toISOString();
}
