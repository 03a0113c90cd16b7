import { isLoopbackHost } from '../../../shared/cloud/serviceUrl.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import { insertRow, requireRow, updateRow } from '../../db/rows.ts';
import { now } from '../../db/time.ts';
import { invalid, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { emit, WEBHOOK_EVENTS } from './events.ts';
import type { Webhook, WebhookDelivery } from './records.ts';
import { newSecret, sealSecret } from './signing.ts';

export function listWebhooks(ctx: ServiceContext): Webhook[] {
  return ctx.db
    .prepare<Omit<Webhook, 'events'> & { events: string }>(
      `SELECT w.id, w.url, w.events, w.is_active, w.created_at,
         COUNT(*) FILTER (WHERE d.status = 'queued') AS queued,
         COUNT(*) FILTER (WHERE d.status = 'failed') AS failed,
         MAX(d.sent_at) AS last_sent_at
       FROM webhooks w LEFT JOIN webhook_deliveries d ON d.webhook_id = w.id
       WHERE w.deleted_at IS NULL GROUP BY w.id ORDER BY w.id`,
    )
    .all()
    .map((hook) => ({ ...hook, events: JSON.parse(hook.events) }));
}

export function addWebhook(
  ctx: ServiceContext,
  input: ChannelData<'webhooks.add'>,
): { id: number; secret: string } {
  requireUser(ctx);
  const url = checkUrl(input.url);
  const events = [...new Set(input.events)].filter((event) =>
    WEBHOOK_EVENTS.some(({ code }) => code === event),
  );
  if (events.length === 0) throw invalid(msg('errors.webhooks.choose_least_one_thing_announce'));
  const secret = newSecret();
  const moment = now();
  const row = {
    url,
    events: JSON.stringify(events),
    secret: sealSecret(secret),
    created_at: moment,
    updated_at: moment,
  };
  return ctx.db.transaction(() => {
    const id = insertRow(ctx, 'webhooks', row, false);
    // The path of a chat's or an automation's address is its key.
    audit(ctx, 'webhook.added', 'webhook', id, null, { url: new URL(url).origin, events });
    return { id, secret };
  });
}

/** The address as it is stored. Plain HTTP may only go to this computer. */
export function checkUrl(text: string): string {
  const url = URL.parse(text.trim());
  // An address with a login can't be posted to, and its password would end up in the audit log.
  if (!url || url.username || url.password) throw invalid(msg('errors.webhooks.not_web_address'));
  if (url.protocol !== 'https:' && !(url.protocol === 'http:' && isLoopbackHost(url.hostname))) {
    throw invalid(msg('errors.webhooks.address_must_start_https'));
  }
  return url.href;
}

/** A paused webhook's deliveries wait until it is resumed. */
export function setWebhookActive(
  ctx: ServiceContext,
  { id, active }: ChannelData<'webhooks.setActive'>,
): void {
  requireUser(ctx);
  requireRow(ctx, 'webhooks', id, msg('errors.missing.webhook'));
  ctx.db.transaction(() => {
    updateRow(ctx, 'webhooks', id, { is_active: active, updated_at: now() }, false);
    audit(ctx, active ? 'webhook.resumed' : 'webhook.paused', 'webhook', id);
  });
}

export function removeWebhook(ctx: ServiceContext, { id }: { id: number }): void {
  requireUser(ctx);
  requireRow(ctx, 'webhooks', id, msg('errors.missing.webhook'));
  const moment = now();
  ctx.db.transaction(() => {
    updateRow(ctx, 'webhooks', id, { is_active: false, deleted_at: moment, updated_at: moment }, false);
    ctx.db
      .prepare(
        `UPDATE webhook_deliveries SET status = 'cancelled' WHERE webhook_id = ? AND status = 'queued'`,
      )
      .run(id);
    audit(ctx, 'webhook.removed', 'webhook', id);
  });
}

/** Queues a test event for one webhook. */
export function ping(ctx: ServiceContext, { id }: { id: number }): void {
  requireRow(ctx, 'webhooks', id, msg('errors.missing.webhook'));
  const queued = emit(ctx, 'ping', () => ({ message: 'This is a test from Zorvaline.' }), id);
  if (queued === 0) throw invalid(msg('errors.webhooks.paused'));
}

export function recentDeliveries(ctx: ServiceContext, { id }: { id: number }): WebhookDelivery[] {
  return ctx.db
    .prepare<WebhookDelivery>(
      `SELECT id, event, created_at, status, response_status, attempts, last_error
       FROM webhook_deliveries WHERE webhook_id = ? ORDER BY id DESC LIMIT 50`,
    )
    .all(id);
}
