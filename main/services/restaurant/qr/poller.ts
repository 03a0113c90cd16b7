import type { ServiceContext } from '../../../context.ts';
import type { AppContext } from '../../../host/context.ts';
import type { BackgroundJob } from '../../../platform/backgroundJobs.ts';
import { type Clock, Loop } from '../../../platform/loops.ts';
import { platform } from '../../../platform/platform.ts';
import { requestScope } from '../../../platform/requestScope.ts';
import type { ApiClient } from '../../cloud/apiClient.ts';
import { takePushes } from '../../waiters/pushes.ts';
import type { QrPass } from '../records.ts';
import { publication } from './codes.ts';
import { OrdersOfOtherBranches } from './otherBranches.ts';
import { receiveQrOrders } from './receiving.ts';

const NOTHING: QrPass = { added: 0, published: false };

/** Publishes the menu and collects guests' orders. The till makes every call: nothing reaches it from outside. */
export class QrOrderPoller {
  #app: AppContext;
  #loop: Loop;
  #running = false;
  /** The last publication that the cloud service took, as JSON. */
  #lastPublished = '';
  #ofOthers = new OrdersOfOtherBranches();

  constructor(app: AppContext, clock?: Clock) {
    this.#app = app;
    this.#loop = new Loop('QR ordering', () => this.runOnce(), clock);
  }

  enabled(): boolean {
    const { enabled, base_url } = this.#app.settings().qr_ordering;
    const modules = this.#app.modules();
    return enabled && Boolean(base_url) && (modules.restaurant || modules.qr_catalogue);
  }

  start(): void {
    this.stop();
    if (!this.enabled()) return;
    this.#loop.start({ every: Math.max(10, this.#app.settings().qr_ordering.poll_seconds || 30) * 1000 });
  }

  stop(): void {
    this.#loop.stop();
  }

  /** Never throws. Orders are acknowledged only once they are stored, so after a failure they come again. */
  async runOnce(): Promise<QrPass> {
    if (this.#running || !this.enabled()) return NOTHING;
    const client = this.#app.cloud.apiClient();
    if (!client) return { ...NOTHING, error: 'No server address' };
    this.#running = true;
    try {
      const published = await this.publish(client, this.#tillContext());
      const { orders: waiting } = await client.pendingQrOrders();
      const orders = this.#ofOthers.withoutThem(this.#tillContext(), waiting);
      if (orders.length === 0) return { added: 0, published };
      const { added } = receiveQrOrders(this.#tillContext(), orders);
      // Before the acknowledgement: if that fails, the next pass knows these orders and would tell nobody.
      if (added > 0) this.#app.broadcast('event.qrOrders', { added });
      for (const push of takePushes()) this.#app.broadcast('event.waiter', push);
      await client.acknowledgeQrOrders(orders.flatMap((order) => order?.remote_id ?? []));
      return { added, published };
    } catch (failure) {
      const error = (failure instanceof Error && failure.message) || 'Could not reach the server';
      platform().log.info('QR ordering: nothing collected', error);
      return { ...NOTHING, error };
    } finally {
      this.#running = false;
    }
  }

  /** Sends the tables and the menu unless they are unchanged, and answers whether it did. */
  async publish(client: ApiClient, ctx: ServiceContext): Promise<boolean> {
    const menu = publication(ctx, { counter: this.#app.modules().qr_catalogue });
    const fingerprint = JSON.stringify(menu);
    if (fingerprint === this.#lastPublished) return false;
    await client.publishQrMenu(menu);
    this.#lastPublished = fingerprint;
    return true;
  }

  invalidate(): void {
    this.#lastPublished = '';
  }

  /** Orders are accepted in the name of whoever is signed in on this till at that moment. */
  #tillContext(): ServiceContext {
    return requestScope.run(this.#app.own, () => this.#app.serviceContext());
  }
}

const pollers = new WeakMap<AppContext, QrOrderPoller>();

export function qrPollerOf(app: AppContext): QrOrderPoller {
  const poller = pollers.get(app) ?? new QrOrderPoller(app);
  pollers.set(app, poller);
  return poller;
}

export const qrOrderJob: BackgroundJob = {
  name: 'QR ordering',
  start(app) {
    qrPollerOf(app).invalidate();
    qrPollerOf(app).start();
  },
  stop: (app) => qrPollerOf(app).stop(),
};
