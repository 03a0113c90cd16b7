import { english } from '../../../shared/i18n/english.ts';
import type { ServiceContext } from '../../context.ts';
import { updateRow } from '../../db/rows.ts';
import { now } from '../../db/time.ts';
import { signature, unsealSecret } from './signing.ts';

/** Minutes to wait after each failed attempt: about two days in all, so a receiver may be down for a weekend. */
export const BACKOFF = [1, 5, 30, 120, 360, 720, 1440] as const;

const ATTEMPT_TIMEOUT_MS = 10_000;

type DueDelivery = {
  id: number;
  webhook_id: number;
  url: string;
  /** As stored: sealed. */
  secret: string;
  event: string;
  payload: string;
  attempts: number;
};

export type AttemptResult = { ok: boolean; status?: number; error?: string };
export type WebhookSender = (
  url: string,
  body: string,
  headers: Record<string, string>,
) => Promise<{ status: number }>;

/** Posts the due deliveries one after another and returns how many were accepted. */
export async function deliverDue(
  ctx: ServiceContext,
  send: WebhookSender = postWebhook,
  onAttempted = () => {},
): Promise<number> {
  let accepted = 0;
  for (const delivery of dueDeliveries(ctx)) {
    const result = await attempt(delivery, send);
    recordAttempt(ctx, delivery.id, result);
    onAttempted();
    if (result.ok) accepted += 1;
  }
  return accepted;
}

function dueDeliveries(ctx: ServiceContext, limit = 20): DueDelivery[] {
  return ctx.db
    .prepare<DueDelivery>(
      `SELECT d.id, d.webhook_id, w.url, w.secret, d.event, d.payload, d.attempts
       FROM webhook_deliveries d INDEXED BY idx_webhook_deliveries_due JOIN webhooks w ON w.id = d.webhook_id
       WHERE d.status = 'queued' AND d.next_attempt_at <= ? AND w.is_active = 1 AND w.deleted_at IS NULL
       ORDER BY d.id LIMIT ?`,
    )
    .all(now(), limit);
}

/** Never rejects, so that one webhook with an unreadable secret doesn't hold up the others. */
async function attempt(
  { id, url, secret, event, payload }: DueDelivery,
  send: WebhookSender,
): Promise<AttemptResult> {
  try {
    const timestamp = String(Math.floor(Date.now() / 1000));
    const { status } = await send(url, payload, {
      'content-type': 'application/json',
      'user-agent': 'Zorvaline-Webhooks/1',
      'x-zvl-event': event,
      'x-zvl-delivery': String(id),
      'x-zvl-signature': signature(unsealSecret(secret), timestamp, payload),
    });
    const ok = status >= 200 && status <= 299;
    return ok
      ? { ok, status }
      : { ok, status, error: english('errors.stored.other_end_answered', { status_code: String(status) }) };
  } catch (error) {
    return { ok: false, error: failureText(error) };
  }
}

/** `fetch` says only "fetch failed"; the reason is in its cause. */
function failureText(error: unknown): string {
  if (!(error instanceof Error)) return String(error);
  return (error.cause instanceof Error && error.cause.message) || error.message;
}

export async function postWebhook(
  url: string,
  body: string,
  headers: Record<string, string>,
  timeoutMs = ATTEMPT_TIMEOUT_MS,
): Promise<{ status: number }> {
  // A followed redirect would be a GET without the body, and its 200 would count as delivered.
  const signal = AbortSignal.timeout(timeoutMs);
  const response = await fetch(url, { method: 'POST', body, headers, redirect: 'manual', signal });
  await response.body?.cancel().catch(() => {});
  return { status: response.status };
}

function recordAttempt(ctx: ServiceContext, id: number, { ok, status, error = '' }: AttemptResult): void {
  // The webhook may have been removed during the attempt, and a cancelled delivery stays cancelled.
  const delivery = ctx.db
    .prepare<{ attempts: number }>(
      `SELECT attempts FROM webhook_deliveries WHERE id = ? AND status = 'queued'`,
    )
    .get(id);
  if (!delivery) return;
  const outcome = ok
    ? { status: 'sent', sent_at: now(), last_error: null }
    : { ...afterFailure(delivery.attempts), last_error: error.slice(0, 300) };
  const counted = { attempts: delivery.attempts + 1, response_status: status ?? null };
  updateRow(ctx, 'webhook_deliveries', id, { ...outcome, ...counted }, false);
}

function afterFailure(earlierAttempts: number): { status: 'failed' } | { next_attempt_at: Date } {
  const minutes = BACKOFF[earlierAttempts];
  return minutes ? { next_attempt_at: new Date(Date.now() + minutes * 60_000) } : { status: 'failed' };
}
