/*
 * Checks the requests that set up a WooCommerce connection, start its syncs, and deal with its
 * jobs, conflicts and webhooks. The connection and its sync options are saved by one channel and
 * the credentials by another. Most other channels take the connection's id, while jobs and
 * conflicts are acted on by ids of their own.
 */
import { z } from 'zod';

import { WOO_ORDER_STATUSES, WOO_PRODUCT_FIELDS } from '../../../shared/onlineStore/onlineStore.ts';
import { empty, id, optionalId } from './parts.ts';

function wooOptions() {
  // Shared by products, customers and the single field rules. Stock can only be pushed and orders
  // only pulled, so those two have shorter lists.
  const direction = z.enum(['off', 'push', 'pull', 'both']);
  // The name on the website is one word, with or without the prefix: "meta:_brand" passes, while
  // "meta:" alone and "regular price" are refused.
  const fieldRule = z.object({
    field: z.enum(WOO_PRODUCT_FIELDS.map(({ field }) => field)),
    remote: z
      .string()
      .trim()
      .min(1, 'Say where each field goes on the website')
      .max(80)
      .regex(/^(meta:)?[\w-]+$/, 'Use a WooCommerce property name, or meta: and a custom field key'),
    direction,
  });
  // An unknown option is refused rather than dropped, and any option may be left out. The two
  // `readonly()` lists come out of parsing frozen, so code that wants to change one must copy it
  // first.
  return z
    .strictObject({
      products: direction,
      stock: z.enum(['off', 'push']),
      orders: z.enum(['off', 'pull']),
      order_statuses: z.array(z.enum(WOO_ORDER_STATUSES)).max(7).readonly(),
      import_orders_from: z.iso.date('Use a date like 2026-01-31').nullable(),
      cash_on_delivery: z.enum(['bank', 'till']),
      customers: direction,
      conflict_policy: z.enum(['core', 'woocommerce', 'newest', 'manual']),
      field_rules: z.array(fieldRule).max(8).readonly(),
      create_remote: z.boolean(),
      create_local: z.boolean(),
      publish_status: z.enum(['publish', 'draft', 'private']),
      schedule_minutes: z.int().min(0).max(1440),
      full_sync_hours: z.int().min(0).max(720),
      rate_limit_per_minute: z.int().min(10).max(600),
      webhooks: z.boolean(),
      webhook_public_url: z.string().trim().max(300).nullable(),
      allow_tls12: z.boolean(),
      auth_in_query: z.boolean(),
    })
    .partial();
}

/**
 * Trimming comes first, so a space or line break pasted along with a key does no harm. A key may
 * be left out, but null is refused, unlike for the webhook secret.
 */
const credential = (pattern: RegExp, message: string) => z.string().trim().regex(pattern, message).optional();

/**
 * The receiver's host is either the loopback address or all network interfaces. Its port starts at
 * 1024 because many systems reserve lower ones for privileged programs.
 */
export const onlineStoreSchemas = {
  'woo.connections': () => empty,
  'woo.saveConnection': () =>
    z.object({
      id: optionalId,
      name: z.string().trim().min(1, 'Give the connection a name').max(80),
      store_url: z.string().trim().min(8, 'Enter the website address').max(300),
      is_active: z.boolean().optional(),
      options: wooOptions().optional(),
    }),
  'woo.setCredentials': () =>
    z.object({
      id,
      consumer_key: credential(/^ck_[A-Za-z0-9]{20,64}$/, 'Paste the whole consumer key. It starts with ck_'),
      consumer_secret: credential(
        /^cs_[A-Za-z0-9]{20,64}$/,
        'Paste the whole consumer secret. It starts with cs_',
      ),
      webhook_secret: z.string().trim().min(16).max(200).nullish(),
    }),
  'woo.removeConnection': () => z.object({ id }),
  'woo.test': () => z.object({ id }),
  'woo.beforeFirstSync': () => z.object({ id }),
  'woo.syncNow': () => z.object({ id, mode: z.enum(['incremental', 'full']) }),
  'woo.events': () =>
    z.object({
      id,
      level: z.enum(['info', 'warn', 'error']).optional(),
      limit: z.int().min(1).max(500).optional(),
      before: id.optional(),
    }),
  'woo.jobs': () =>
    z.object({ id, status: z.enum(['queued', 'running', 'done', 'dead', 'discarded']).optional() }),
  'woo.retryJob': () => z.object({ job_id: id }),
  'woo.discardJob': () => z.object({ job_id: id }),
  'woo.retryDead': () => z.object({ id }),
  'woo.conflicts': () => z.object({ id, status: z.enum(['open', 'resolved']).optional() }),
  'woo.resolveConflict': () => z.object({ conflict_id: id, keep: z.enum(['core', 'woocommerce']) }),
  'woo.registerWebhooks': () => z.object({ id }),
  'woo.setReceiver': () =>
    z.object({
      port: z.int().min(1024, 'Use a port from 1024 up').max(65535),
      host: z.enum(['127.0.0.1', '0.0.0.0']),
    }),
};
