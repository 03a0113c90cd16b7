import { createHmac, hash, timingSafeEqual } from 'node:crypto';

import type { ServiceContext } from '../../../context.ts';
import { now } from '../../../db/time.ts';
import { parseJson } from '../../../json.ts';
import type { PlatformAdapter } from '../../../platform/platform.ts';
import { logEvent, type NewEvent } from '../activity.ts';
import type { StoreProduct } from '../api/types.ts';
import { decodeEntities } from '../api/values.ts';
import { connectionByUuid, type WooConnection } from '../connections.ts';
import { linkByRemote, noteDeletedThere } from '../links.ts';
import { enqueue, recordJob } from '../queue.ts';
import type { Delivery, WebhookAnswer } from './receiver.ts';

const answer = (status: number, body: string): WebhookAnswer => ({ status, body });

/** Null when there is none, or when it was sealed on another computer. */
export function webhookSecret(
  host: PlatformAdapter,
  { webhook_secret_cipher }: WooConnection,
): string | null {
  try {
    return webhook_secret_cipher && host.unprotect(webhook_secret_cipher);
  } catch {
    return null;
  }
}

/** The signature covers the raw bytes. The store decodes HTML entities in the secret before it signs. */
function verifySignature(secret: string, body: Buffer, header: string): boolean {
  const given = Buffer.from(header, 'base64');
  return [secret, decodeEntities(secret)].some((key) => {
    const expected = createHmac('sha256', key).update(body).digest();
    return given.length === expected.length && timingSafeEqual(given, expected);
  });
}

/** Checks a delivery and queues its job. The store is answered before any of the work is done. */
export function handleWebhook(
  ctx: ServiceContext,
  host: PlatformAdapter,
  { uuid, header, body }: Delivery,
): WebhookAnswer {
  const connection = connectionByUuid(ctx, uuid);
  if (!connection?.is_active || !connection.options.webhooks) return answer(404, 'Unknown');
  const text = body.toString();
  // The unsigned ping that the store sends while a webhook is being created.
  if (/^webhook_id=\d+$/.test(text.trim())) return answer(200, 'ok');
  const secret = webhookSecret(host, connection);
  if (!secret) return answer(401, 'No secret');
  if (!verifySignature(secret, body, header('x-wc-webhook-signature'))) {
    const message = 'A webhook arrived with a signature that does not match; it was ignored';
    logEvent(ctx, connection.id, { level: 'warn', event: 'webhook.rejected', message });
    return answer(401, 'Bad signature');
  }
  const record = parseJson(text) as StoreProduct | null | undefined;
  if (record === undefined) return answer(400, 'Not JSON');

  const topic = header('x-wc-webhook-topic');
  const deliveryId = header('x-wc-webhook-delivery-id');
  const id = Number.isSafeInteger(Number(record?.id)) ? Number(record?.id) || null : null;
  // One transaction: a receipt without its job would turn the store's next try away as a duplicate.
  return ctx.db.transaction(() => {
    if (deliveryId) {
      // All that one webhook sends within a second has the same delivery id.
      const { changes } = ctx.db
        .prepare(
          `INSERT OR IGNORE INTO woo_webhook_receipts (connection_id, delivery_id, topic, resource_id, received_at)
           VALUES (?, ?, ?, ?, ?)`,
        )
        .run(connection.id, `${deliveryId}:${hash('sha256', body, 'base64url')}`, topic, id, now());
      if (changes === 0) return answer(200, 'duplicate');
    }
    if (!record || !id) return answer(200, 'ignored');
    const [resource, action] = topic.split('.');
    if (action === 'deleted') noteDeletion(ctx, connection, resource, id);
    else queuePull(ctx, connection, resource, { ...record, id });
    logEvent(ctx, connection.id, {
      event: 'webhook.received',
      remote_id: id,
      message: `Webhook ${topic} received`,
    });
    return answer(200, 'queued');
  });
}

function queuePull(
  ctx: ServiceContext,
  connection: WooConnection,
  resource: string | undefined,
  record: StoreProduct,
) {
  if (resource === 'product' && record.type === 'variation' && Number.isSafeInteger(record.parent_id)) {
    // The empty payload replaces a waiting job's older copy of the parent, which is then fetched.
    enqueue(ctx, connection.id, { ...recordJob('pull_product', record.parent_id!), payload: {} });
  } else if (resource === 'product') {
    enqueue(ctx, connection.id, { ...recordJob('pull_product', record.id), payload: record });
  } else if (resource === 'order' || resource === 'customer') {
    enqueue(ctx, connection.id, recordJob(`pull_${resource}`, record.id));
  }
}

/** Nothing is deleted at the till. */
function noteDeletion(
  ctx: ServiceContext,
  connection: WooConnection,
  entity: string | undefined,
  remote_id: number,
) {
  const warn = (event: NewEvent) =>
    logEvent(ctx, connection.id, { ...event, level: 'warn', entity, remote_id });
  if (entity === 'order') {
    // It may only be in the trash.
    enqueue(ctx, connection.id, recordJob('pull_order', remote_id));
    const message = `Order ${remote_id} was deleted on the website. If its sale still stands here and should not, void it.`;
    warn({ event: 'order.deleted_remote', message });
  } else if (entity === 'product') {
    const link = linkByRemote({ ctx, connection }, 'product', remote_id);
    if (link) noteDeletedThere({ ctx, connection }, link);
    const message =
      'A product was deleted on the website. It stays on the till; delete it here too if it is gone for good.';
    warn({ event: 'product.deleted_remote', local_id: link?.local_id, message });
  }
}
