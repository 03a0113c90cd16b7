/*
 * Tries a connection with a few small requests and gathers what they tell in one result, which is
 * logged whether the test passes or not. The product count comes first and must succeed; the order
 * count and the store's facts may fail and stay null. An error that reaches the catch becomes the
 * message, while a connection that can't be found throws before that.
 */
import { english } from '../../../shared/i18n/english.ts';
import { pushes } from '../../../shared/onlineStore/onlineStore.ts';
import { errorText } from '../../errors.ts';
import { getSettings } from '../settings/settings.ts';
import { logEvent } from './activity.ts';
import type { WooClient } from './api/client.ts';
import { getConnection, type WooConnection } from './connections.ts';
import type { WooEngine } from './engine.ts';
import type { WooTestResult } from './records.ts';

/** Proves a connection from end to end and changes nothing. A failure of the store is a result, not a refusal. */
export async function testConnection(engine: WooEngine, id: number): Promise<WooTestResult> {
  const ctx = engine.baseCtx();
  const connection = getConnection(ctx, id);
  const began = performance.now();
  const result: WooTestResult = {
    ok: false,
    message: '',
    tls: null,
    woocommerce_version: null,
    currency: null,
    currency_matches: null,
    products: null,
    orders: null,
    latency_ms: null,
  };
  try {
    const client = engine.client(connection);
    // One product on one page is enough, as only the total is used.
    result.products = (await client.page('products', { status: 'any' }, 1, 1)).total;
    // Covers the first request alone; duration_ms below spans the whole test.
    result.latency_ms = Math.round(performance.now() - began);
    result.tls = client.lastTls;
    result.orders = (await client.page('orders', {}, 1, 1).catch(() => null))?.total ?? null;
    Object.assign(result, await storeFacts(client));

    const own = getSettings(ctx.db).currency;
    const { currency, tls, products } = result;
    // An unknown currency leaves this null, which still passes below. 'eur' against 'EUR' matches;
    // 'USD' against 'EUR' fails the test although the requests succeeded.
    if (currency) result.currency_matches = currency.toUpperCase() === own.toUpperCase();
    // Comes after the reads, so if it is refused the result still shows the counts found so far.
    if (writesToStore(connection)) await client.post('products/batch', {});
    result.ok = result.currency_matches !== false;
    result.message = result.ok
      ? tls
        ? english('errors.stored.store_connected_over', { tls, products: String(products ?? 0) })
        : english('errors.stored.store_connected', { products: String(products ?? 0) })
      : english('errors.stored.store_other_currency', { currency: currency ?? '', own });
  } catch (error) {
    // ok is still false here, because it is set only once the last request has succeeded.
    result.message = errorText(error);
  }
  const { ok, message } = result;
  const duration_ms = performance.now() - began;
  logEvent(ctx, id, { level: ok ? 'info' : 'warn', event: 'connection.tested', message, duration_ms });
  return result;
}

/** With read-only keys, all that the till sends would be refused. An empty batch is asked for the right, and is done. */
const writesToStore = ({ options }: WooConnection) =>
  options.stock === 'push' || pushes(options.products) || pushes(options.customers);

type SystemStatus = { environment?: { version?: string }; settings?: { currency?: string } };

/** Some hosts block the system status; the currency has an address of its own. */
async function storeFacts(
  client: WooClient,
): Promise<Pick<WooTestResult, 'woocommerce_version' | 'currency'>> {
  // Only a failed request leads to the second address; a status that names no currency gives null.
  const status = await client.get<SystemStatus>('system_status').catch(() => null);
  if (status) {
    return {
      woocommerce_version: status.environment?.version ?? null,
      currency: status.settings?.currency ?? null,
    };
  }
  const current = await client.get<{ code?: string }>('data/currencies/current').catch(() => null);
  return { woocommerce_version: null, currency: current?.code ?? null };
}
