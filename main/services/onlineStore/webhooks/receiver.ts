/*
 * Takes webhook deliveries over plain HTTP and answers each sender with what the handler given to
 * the constructor returns. Port and host are kept in the settings. Saving them touches no server:
 * a new config takes effect at the next sync, which opens, moves or closes the server behind
 * earlier changes. For each request, the path is matched first, then the body is gathered up to
 * LIMIT, and only a complete body reaches the handler.
 */
import { once } from 'node:events';
import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http';

import type { ServiceContext } from '../../../context.ts';
import type { AppContext } from '../../../host/context.ts';
import { audit } from '../../audit/audit.ts';
import { getSetting, setSetting } from '../../settings/options.ts';
import type { WooReceiverConfig, WooReceiverStatus } from '../records.ts';

export const RECEIVER_KEY = 'woo.receiver';
const DEFAULT_RECEIVER: WooReceiverConfig = { port: 8787, host: '127.0.0.1' };
/** The largest delivery, in bytes. */
export const LIMIT = 5 * 1024 * 1024;

export type Delivery = { uuid: string; header(name: string): string; body: Buffer };
export type WebhookAnswer = { status: number; body: string };
type Handler = (delivery: Delivery) => WebhookAnswer;

function receiverConfig({ db }: Pick<ServiceContext, 'db'>): WooReceiverConfig {
  return getSetting(db, RECEIVER_KEY, DEFAULT_RECEIVER);
}

export function setReceiverConfig(ctx: ServiceContext, config: WooReceiverConfig): void {
  ctx.db.transaction(() => {
    // The audit entry has to come before the write, as it reads the old config from the same
    // setting.
    audit(ctx, 'woo.receiver_changed', 'settings', null, receiverConfig(ctx), config);
    setSetting(ctx.db, RECEIVER_KEY, config);
  });
}

/** A plain HTTP server for the stores' webhooks. Whatever gives it a public https address is outside the program. */
export class WebhookReceiver {
  readonly #app: AppContext;
  readonly #handle: Handler;
  #open: { server: Server; address: string } | undefined;
  #lastChange = Promise.resolve();
  #portInUse = false;

  constructor(app: AppContext, handle: Handler) {
    this.#app = app;
    this.#handle = handle;
  }

  status(): WooReceiverStatus {
    const running = this.#open?.server.listening ?? false;
    return { ...receiverConfig(this.#app), running, port_in_use: this.#portInUse };
  }

  /** Changes wait for each other, so that a port is free again before it is opened anew. */
  sync(wanted: boolean): Promise<void> {
    // Read at the time of the call, so a change that waits its turn opens with the settings as
    // they were then.
    const config = wanted ? receiverConfig(this.#app) : null;
    this.#lastChange = this.#lastChange.then(() => this.#app.inBackground(() => this.#change(config)));
    return this.#lastChange;
  }

  async #change(config: WooReceiverConfig | null): Promise<void> {
    const { log } = this.#app.cloud.host;
    // The empty address stands for closed. With nothing open it differs from undefined, so
    // sync(false) still goes on and clears the port-in-use flag.
    const address = config ? `${config.host}:${config.port}` : '';
    if (this.#open?.address === address) return;
    this.#portInUse = false;
    if (this.#open) {
      // close() waits for open connections, so kept-alive ones are dropped next; without that the
      // await below could last as long as they do.
      const closed = once(this.#open.server.close(), 'close');
      this.#open.server.closeAllConnections();
      this.#open = undefined;
      await closed;
    }
    if (!config) return;
    const handle: Handler = (delivery) => {
      try {
        return this.#handle(delivery);
      } catch (error) {
        log.error('Online store: a webhook could not be taken in', error);
        return { status: 500, body: 'Error' };
      }
    };
    const timeouts = { headersTimeout: 10_000, requestTimeout: 15_000, connectionsCheckingInterval: 2000 };
    const server = createServer(timeouts, (request, response) => route(request, response, handle));
    try {
      await once(server.listen(config.port, config.host), 'listening');
      // once() takes its own error listener away when it is done, and a later error event without
      // a listener would be thrown.
      server.on('error', (error) => log.warn('Online store: the webhook receiver failed', error));
      this.#open = { server, address };
      log.info(`Online store webhooks listening on ${address}`);
    } catch (error) {
      this.#portInUse = (error as NodeJS.ErrnoException).code === 'EADDRINUSE';
      log.error(`Online store webhooks could not listen on ${address}`, error);
    }
  }
}

function route(request: IncomingMessage, response: ServerResponse, handle: Handler): unknown {
  const send = ({ status, body }: WebhookAnswer) => {
    request.resume();
    return response.writeHead(status, { 'content-type': 'text/plain; charset=utf-8' }).end(body);
  };
  const [path = ''] = (request.url ?? '').split('?');
  if (request.method === 'GET' && path === '/woocommerce/health') return send({ status: 200, body: 'ok' });
  const uuid = /^\/woocommerce\/([\da-fA-F-]{36})\/?$/.exec(path)?.[1]?.toLowerCase();
  if (request.method !== 'POST' || !uuid) return send({ status: 404, body: 'Not found' });
  // Without a content-length this compares NaN, which is false, so such a body is measured as it
  // arrives. 5242880 bytes pass, 5242881 are refused.
  if (Number(request.headers['content-length']) > LIMIT) {
    return request.resume().on('end', () => send({ status: 413, body: 'Too large' }));
  }

  const chunks: Buffer[] = [];
  let size = 0;
  request.on('data', (chunk: Buffer) => {
    size += chunk.length;
    if (size > LIMIT) request.destroy();
    else chunks.push(chunk);
  });
  // Node keeps header names in lower case, so callers must ask in lower case.
  const header = (name: string) => request.headersDistinct[name]?.[0] ?? '';
  return request.on(
    'end',
    () => size <= LIMIT && send(handle({ uuid, header, body: Buffer.concat(chunks) })),
  );
}
