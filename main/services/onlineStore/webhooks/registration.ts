/*
 * Creates the webhooks through which the store reports to this till, and switches them on again
 * when the store has disabled them. Registering makes sure of a signing secret, deletes the
 * webhooks whose ids the connection remembers, creates one for each topic and stores the new ids.
 * Reviving depends on those ids to tell the connection's own webhooks from others on the same
 * store.
 */
import { randomBytes } from 'node:crypto';

import { msg } from '../../../../shared/i18n/descriptor.ts';
import { pulls } from '../../../../shared/onlineStore/onlineStore.ts';
import { AppError, invalid } from '../../../errors.ts';
import { nullOn, WooHttpError } from '../api/errors.ts';
import type { StoreRecord } from '../api/types.ts';
import { getConnection, setSecrets, setWebhookIds, type WooConnection, webhookPath } from '../connections.ts';
import type { WooEngine } from '../engine.ts';
import type { StoreRun } from '../run.ts';
import { webhookSecret } from './deliveries.ts';

const TOPICS = ['order', 'product'].flatMap((resource) =>
  ['created', 'updated', 'deleted'].map((action) => `${resource}.${action}`),
);
/**
 * No customer.deleted, since a delivery about a deleted customer would change nothing here. With
 * these two, the six topics above become eight.
 */
const CUSTOMER_TOPICS = ['customer.created', 'customer.updated'];

/** Replaces the connection's webhooks on the store, and returns their ids. */
export async function registerWebhooks(engine: WooEngine, id: number): Promise<number[]> {
  const connection = getConnection(engine.baseCtx(), id);
  const { webhooks, webhook_public_url } = connection.options;
  if (!webhooks || !webhook_public_url)
    throw invalid(msg('errors.woo.turn_webhooks_enter_public_https_address'));
  try {
    return await replaceWebhooks(engine, connection, webhook_public_url + webhookPath(connection));
  } catch (error) {
    throw error instanceof WooHttpError ? new AppError('store_error', error.message) : error;
  }
}

/** The store switches a webhook off for good after a few failed deliveries, as in a night with this computer off. */
export async function reviveWebhooks({ client, connection, log }: StoreRun): Promise<void> {
  const { options, webhook_ids } = connection;
  if (!options.webhooks || webhook_ids.length === 0) return;
  const { items } = await client.page<StoreRecord>('webhooks', { status: 'disabled' });
  // Disabled webhooks that are not in the stored ids belong to somebody else and stay off.
  const ours = items.filter(({ id }) => webhook_ids.includes(id));
  for (const { id } of ours) await client.put(`webhooks/${id}`, { status: 'active' });
  if (ours.length === 0) return;
  const message = `The website had switched ${ours.length} webhooks off after failed deliveries; they are on again`;
  log({ event: 'webhook.registered', message });
}

async function replaceWebhooks(
  engine: WooEngine,
  connection: WooConnection,
  delivery_url: string,
): Promise<number[]> {
  const { ctx, log } = await engine.openRun(connection);
  // A readable secret is used again. Null also covers one sealed on another computer, and then a
  // new one takes its place.
  let secret = webhookSecret(engine.host, connection);
  if (!secret) {
    secret = randomBytes(32).toString('base64url');
    setSecrets(ctx, connection.id, { webhook_secret: engine.host.protect(secret) }, ctx.deviceId);
  }
  const client = engine.client(getConnection(ctx, connection.id));
  // A 404 means that the webhook is gone already, which is the aim. Other errors stop the run
  // before a new webhook is created.
  for (const old of connection.webhook_ids)
    await client.delete(`webhooks/${old}`, { force: true }).catch(nullOn(404));

  const ids: number[] = [];
  for (const topic of pulls(connection.options.customers) ? [...TOPICS, ...CUSTOMER_TOPICS] : TOPICS) {
    const webhook = { name: `Zorvaline: ${topic}`, topic, delivery_url, secret, status: 'active' };
    ids.push((await client.post<StoreRecord>('webhooks', webhook)).id);
  }
  setWebhookIds(ctx, connection.id, ids);
  log({
    event: 'webhook.registered',
    message: `${ids.length} webhooks registered, sending to ${delivery_url}`,
  });
  return ids;
}
