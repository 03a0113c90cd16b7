import { setImmediate, setTimeout as wait } from 'node:timers/promises';

import { msg } from '../../../shared/i18n/descriptor.ts';
import { english } from '../../../shared/i18n/english.ts';
import type { ServiceContext } from '../../context.ts';
import { findRow } from '../../db/rows.ts';
import { AppError, errorText } from '../../errors.ts';
import type { AppContext } from '../../host/context.ts';
import { parseJson } from '../../json.ts';
import { pick } from '../../pick.ts';
import { yieldToTill } from '../../platform/checkpoints.ts';
import type { PlatformAdapter } from '../../platform/platform.ts';
import { isInTouch } from '../messages/automaticSender.ts';
import { notify } from '../notifications/notifications.ts';
import { today } from '../settings/clock.ts';
import { getSettings } from '../settings/settings.ts';
import { buildSessionUser } from '../users/sessionUser.ts';
import { logEvent, logOnce, pruneEvents } from './activity.ts';
import { type WooCallInfo, WooClient } from './api/client.ts';
import { WooHttpError } from './api/errors.ts';
import { RateLimiter, type Sleep } from './api/rateLimiter.ts';
import { createHttpsTransport, type WooTransport } from './api/transport.ts';
import {
  getConnection,
  hasCredentials,
  listConnections,
  pushesStock,
  type WooConnection,
} from './connections.ts';
import { handleJob, JOB_LABELS } from './jobKinds.ts';
import { narrowedRules } from './products/decision.ts';
import { assertSameStore } from './products/sameStore.ts';
import {
  claimDue,
  completeJob,
  enqueue,
  failJob,
  hasOpenJob,
  hasStoppedWith,
  pruneJobs,
  queueAutomaticPass,
  recordJob,
  recoverStale,
  type WooJob,
} from './queue.ts';
import { RunInterrupted, type StoreRun } from './run.ts';
import { handleWebhook } from './webhooks/deliveries.ts';
import { WebhookReceiver } from './webhooks/receiver.ts';

const MINUTE = 60_000;
const HOUR = 60 * MINUTE;
const JOBS_PER_CLAIM = 10;
const EVENTS_PER_PRUNE = 2000;
const PULL_OF_LIST: { [list: string]: 'pull_product' | 'pull_order' | 'pull_customer' } = {
  products: 'pull_product',
  orders: 'pull_order',
  customers: 'pull_customer',
};
/** Milliseconds for which a job works before the till's requests get their turn. */
const SLICE = 8;

export type WooEngineOptions = {
  transport?: WooTransport;
  /** The wait of the rate limiter and between a call's attempts. */
  sleep?: Sleep;
  tickMs?: number;
  nudgeMs?: number;
  timeoutMs?: number;
};

/** Runs the job queues of this computer's store connections, one job at a time, and their webhook receiver. */
export class WooEngine {
  readonly receiver: WebhookReceiver;
  readonly #app: AppContext;
  readonly #options: WooEngineOptions;
  readonly #clients = new Map<number, { key: string; client: WooClient }>();
  readonly #closing = new AbortController();
  #transport: WooTransport | undefined;
  #timer: NodeJS.Timeout | undefined;
  #nudgeTimer: NodeJS.Timeout | undefined;
  #tick: Promise<void> | undefined;
  #lastPrune = 0;

  constructor(app: AppContext, options: WooEngineOptions = {}) {
    this.#app = app;
    this.#options = options;
    this.#transport = options.transport;
    this.receiver = new WebhookReceiver(app, (delivery) => {
      const answer = handleWebhook(this.baseCtx(), this.host, delivery);
      if (answer.body === 'queued') setTimeout(() => this.tick(), 250).unref();
      return answer;
    });
  }

  /** This computer, also while a linked till's request is being answered. */
  get host(): PlatformAdapter {
    return this.#app.cloud.host;
  }

  get running(): boolean {
    return this.#timer !== undefined;
  }

  start(): void {
    this.stop();
    // Jobs of a tick that is still under way were not interrupted.
    if (!this.#tick) this.#attempt('could not recover interrupted jobs', () => recoverStale(this.baseCtx()));
    this.#timer = this.#app.inBackground(() =>
      setInterval(() => this.tick(), this.#options.tickMs ?? 5000).unref(),
    );
    void this.tick();
  }

  /** A job under way runs to its end. */
  stop(): void {
    clearInterval(this.#timer);
    clearTimeout(this.#nudgeTimer);
    this.#timer = undefined;
  }

  /** At shutdown. A job under way is cut short and stays "running", to be queued again at the next start. */
  async close(): Promise<void> {
    this.stop();
    this.#closing.abort(new RunInterrupted('The program is closing'));
    await Promise.all([this.#tick, this.syncReceiver()]);
  }

  /** Opens, moves or closes the receiver to match the connections and its settings. */
  syncReceiver(): Promise<void> {
    return this.receiver.sync(this.running && this.#runnable().some(({ options }) => options.webhooks));
  }

  /** Asks for an incremental pass shortly after the last of a burst of writes. */
  nudge(): void {
    if (!this.running) return;
    clearTimeout(this.#nudgeTimer);
    const queuePasses = () => {
      for (const connection of this.#runnable()) {
        const { products, stock } = connection.options;
        if (products !== 'off' || stock === 'push')
          queueAutomaticPass(this.baseCtx(), connection, 'incremental');
      }
    };
    const fire = () => {
      this.#attempt('could not queue a pass', queuePasses);
      void this.tick();
    };
    this.#nudgeTimer = this.#app.inBackground(() => setTimeout(fire, this.#options.nudgeMs ?? 3000).unref());
  }

  /** Looks for work, unless a tick is under way. Resolves when that tick ends, and never fails. */
  async tick(): Promise<void> {
    if (this.running) {
      this.#tick ??= this.#app
        .inBackground(() => this.#work())
        .catch((error) => {
          if (!this.#closing.signal.aborted) this.host.log.error(`Online store: ${errorText(error)}`);
        })
        .finally(() => {
          this.#tick = undefined;
        });
    }
    await this.#tick;
  }

  /** For the engine's own records: nobody acts. */
  baseCtx(): ServiceContext {
    const origin = { device: null, ip: null };
    return { db: this.#app.db, user: null, branchId: null, deviceId: this.host.deviceId(), origin };
  }

  /** Everything that a job needs. Refuses a connection without a person to act for it, without keys, or whose links are another store's. */
  async openRun(connection: WooConnection): Promise<StoreRun> {
    const ctx = this.#ctxFor(connection);
    let sliceBegan = performance.now();
    const run: StoreRun = {
      connection,
      ctx,
      refusedCategories: new Set(),
      heldAnew: new Set(parseJson(connection.cursors.held_anew) as number[] | undefined),
      client: this.client(connection),
      failedInARow: 0,
      decimals: getSettings(ctx.db).decimal_places,
      rules: narrowedRules(connection.options),
      log: (event) => logEvent(ctx, connection.id, event),
      exchange: () => this.#exchange(ctx),
      yieldToTill: async () => {
        if (performance.now() - sliceBegan < SLICE) return;
        await yieldToTill(ctx);
        sliceBegan = performance.now();
        this.#closing.signal.throwIfAborted();
        if (findRow(ctx, 'woo_connections', connection.id)?.store_url !== connection.store_url) {
          throw new RunInterrupted('The connection was changed while it was at work');
        }
      },
      runWaitingJobs: async () => {
        const jobs = this.running ? claimDue(this.baseCtx(), connection.id, JOBS_PER_CLAIM, 'full') : [];
        for (const job of jobs) await this.#runJob(this.baseCtx(), job);
        return jobs.length > 0;
      },
      salesChanged: () => {
        this.#app.broadcast('event.dataChanged', { channel: 'woo.order' });
        if (connection.options.stock === 'push') this.nudge();
      },
    };
    await assertSameStore(run);
    return run;
  }

  /** Nobody waits for computers that have not been reached for a day. */
  async #exchange(ctx: ServiceContext): Promise<boolean> {
    const { signal } = this.#closing;
    const { promise: closed, reject } = Promise.withResolvers<never>();
    const cutShort = () => reject(signal.reason);
    signal.addEventListener('abort', cutShort);
    try {
      const isDone = await Promise.race([this.#app.sync.catchUp(), closed]);
      return isDone || !isInTouch(ctx);
    } finally {
      signal.removeEventListener('abort', cutShort);
    }
  }

  /** One client, and so one rate limit, for each connection until it is saved again. */
  client(connection: WooConnection): WooClient {
    const { id, store_url, updated_at, options } = connection;
    const credentials = {
      key: this.#unseal(connection.key_cipher),
      secret: this.#unseal(connection.secret_cipher),
    };
    const key = [
      store_url,
      updated_at,
      options.rate_limit_per_minute,
      options.allow_tls12,
      options.auth_in_query,
    ].join('|');
    const cached = this.#clients.get(id);
    if (cached?.key === key) return cached.client;

    const { signal } = this.#closing;
    const { sleep = (ms: number) => wait(ms, undefined, { signal }), timeoutMs = 30_000 } = this.#options;
    this.#transport ??= createHttpsTransport();
    const client = new WooClient({
      ...credentials,
      storeUrl: store_url,
      transport: this.#transport,
      limiter: new RateLimiter(options.rate_limit_per_minute, () => performance.now(), sleep),
      allowTls12: options.allow_tls12,
      authInQuery: options.auth_in_query,
      onCall: (call) => this.#logCall(id, call),
      onUnreadable: (list, { id: recordId, before = 0 }) => {
        const message = english('errors.stored.store_record_unreadable', { list, before: String(before) });
        this.#attempt('could not note a broken record', () => {
          const ctx = this.baseCtx();
          logOnce(ctx, id, { level: 'warn', event: 'record.unreadable', message });
          const kind = PULL_OF_LIST[list];
          if (!kind || !recordId) return;
          // It asks for the record alone, and tells the shop if that fails too.
          const job = recordJob(kind, recordId);
          if (!hasOpenJob(ctx, id, job) && !hasStoppedWith(ctx, id, job)) enqueue(ctx, id, job);
        });
      },
      sleep,
      timeoutMs,
      signal,
    });
    this.#clients.set(id, { key, client });
    return client;
  }

  #unseal(cipher: Uint8Array | null): string {
    try {
      if (cipher) return this.host.unprotect(cipher);
    } catch {
      // Sealed on another computer.
    }
    throw new AppError('no_credentials', msg('errors.woo.add_woocommerce_api_keys_connection_first'));
  }

  #logCall(connectionId: number, { method, path, status, ms, error }: WooCallInfo): void {
    const event = error
      ? ({ level: 'warn', event: 'api.error', message: `${method} ${path}: ${error}` } as const)
      : { event: 'api.call', message: `${method} ${path} ${status}` };
    this.#attempt('could not log a request', () =>
      logEvent(this.baseCtx(), connectionId, { ...event, duration_ms: ms }),
    );
  }

  #ctxFor({ acting_user_id, branch_id }: WooConnection): ServiceContext {
    const base = this.baseCtx();
    if (!acting_user_id)
      throw new AppError('acting_user', msg('errors.woo.connection_nobody_act_save_again_while'));
    const person = findRow(base, 'users', acting_user_id);
    if (!person) throw new AppError('acting_user', msg('errors.woo.person_who_set_up_connection_no'));
    if (!person.is_active)
      throw new AppError('acting_user', msg('errors.woo.person_who_set_up_connection_been'));
    const user = buildSessionUser(base.db, acting_user_id, branch_id);
    // A branch that has closed sells nothing more.
    const isOpen = branch_id && findRow(base, 'branches', branch_id)?.is_active;
    return { ...base, user, branchId: isOpen ? branch_id : user.branch_id };
  }

  #runnable(): WooConnection[] {
    const ctx = this.baseCtx();
    return listConnections(ctx).filter(
      (connection) =>
        connection.is_active &&
        hasCredentials(connection) &&
        (connection.device_id || ctx.deviceId) === ctx.deviceId,
    );
  }

  async #work(): Promise<void> {
    // The request that asked for the tick is answered first.
    await setImmediate();
    const ctx = this.baseCtx();
    if (Date.now() - this.#lastPrune > 6 * HOUR) {
      this.#lastPrune = Date.now();
      pruneJobs(ctx);
      while (pruneEvents(ctx, EVENTS_PER_PRUNE) === EVENTS_PER_PRUNE) await setImmediate();
    }
    for (const connection of this.#runnable()) {
      this.#schedule(ctx, connection);
      await this.#drain(ctx, connection.id);
    }
  }

  #schedule(ctx: ServiceContext, connection: WooConnection): void {
    const { last_full_at, last_incremental_at, cursors } = connection;
    const { full_sync_hours, schedule_minutes } = connection.options;
    const isDue = (last: string | null, period: number) =>
      period > 0 && (!last || Date.now() - Date.parse(last) >= period);
    const neverRan = !last_full_at && !last_incremental_at;
    // Nothing about the products themselves has changed then, so that no other pass would look at them.
    const startsOrStopsCounting =
      cursors.sent_stock !== undefined && cursors.sent_stock !== String(pushesStock(ctx, connection));
    if (neverRan || startsOrStopsCounting || isDue(last_full_at, full_sync_hours * HOUR))
      queueAutomaticPass(ctx, connection, 'full');
    if (isDue(last_incremental_at, schedule_minutes * MINUTE))
      queueAutomaticPass(ctx, connection, 'incremental');
  }

  /** Each connection gets about a minute of a tick, so that a busy store does not starve the others. */
  async #drain(ctx: ServiceContext, connection_id: number): Promise<void> {
    const began = performance.now();
    const mayGoOn = () =>
      this.running &&
      performance.now() - began < MINUTE &&
      this.#runnable().some(({ id }) => id === connection_id);
    let ranJobs = false;
    while (mayGoOn()) {
      const jobs = claimDue(ctx, connection_id, JOBS_PER_CLAIM);
      if (jobs.length === 0) break;
      for (const job of jobs) await this.#runJob(ctx, job);
      ranJobs = true;
    }
    if (ranJobs) this.#app.broadcast('event.wooStatus', { connection_id });
  }

  async #runJob(ctx: ServiceContext, job: WooJob): Promise<void> {
    await setImmediate();
    const began = performance.now();
    const label = JOB_LABELS[job.kind] ?? job.kind;
    const record = () => ({
      ...pick(job, ['entity', 'local_id', 'remote_id']),
      duration_ms: performance.now() - began,
    });
    try {
      this.#closing.signal.throwIfAborted();
      await handleJob(await this.openRun(getConnection(ctx, job.connection_id)), job);
      ctx.db.transaction(() => {
        completeJob(ctx, job.id);
        logEvent(ctx, job.connection_id, { ...record(), event: 'job.done', message: `${label} finished` });
      });
    } catch (error) {
      this.#closing.signal.throwIfAborted();
      const reason = errorText(error);
      // A refusal of the till's services would only come again; a busy database or the unexpected may pass.
      const retryable = error instanceof WooHttpError ? error.retryable : !(error instanceof AppError);
      if (failJob(ctx, job.id, reason, retryable) === 'dead') {
        const message = `${label} stopped: ${reason}`;
        logEvent(ctx, job.connection_id, { ...record(), level: 'error', event: 'job.dead', message });
        this.host.log.warn(`Online store job ${job.id} (${job.kind}) stopped: ${reason}`);
        tellOfStopped(ctx, job, reason);
      } else {
        const message = `${label} failed and will be tried again: ${reason}`;
        logEvent(ctx, job.connection_id, { ...record(), level: 'warn', event: 'job.retry', message });
      }
    }
  }

  #attempt(failure: string, action: () => unknown): void {
    try {
      action();
    } catch (error) {
      this.host.log.warn(`Online store: ${failure}: ${errorText(error)}`);
    }
  }
}

/** Of each order, and once a day of anything else: the queue lists it all. */
function tellOfStopped(
  ctx: ServiceContext,
  { connection_id, kind, remote_id }: WooJob,
  reason: string,
): void {
  const isOrder = kind === 'pull_order';
  notify(ctx, {
    kind: 'online.order',
    level: 'warning',
    title: english(`notifications.notice.online_${isOrder ? 'order' : 'store'}_stopped`),
    body: reason,
    dedupe_key: `online.stopped:${connection_id}:${isOrder ? `order ${remote_id}` : today(ctx)}`,
    route: '/settings/online-store',
  });
}
