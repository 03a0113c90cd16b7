import type { SyncBlock, SyncStatus } from '../../../shared/sync/syncStatus.ts';
import type { ServiceContext } from '../../context.ts';
import type { NodeSqliteDriver, NotPromise } from '../../db/driver.ts';
import { errorText } from '../../errors.ts';
import type { ApiClient } from '../cloud/apiClient.ts';
import { hasStatus } from '../cloud/apiError.ts';
import { LiveStream } from './liveStream.ts';
import { isConnectionFailure, isOffline, type Pass } from './pass.ts';
import { pull } from './pull.ts';
import { push, repairOutbox } from './push.ts';
import { recoverTransportFailures } from './queue.ts';
import { type AppliedReset, applyResets } from './resets.ts';
import { cursorPosition } from './state.ts';
import { overdueEntry, storedStatus } from './status.ts';
import { Timer } from './timer.ts';

const SECOND = 1000;
const MINUTE = 60 * SECOND;

/** A sale and its payment leave together, and a run of edits still leaves soon. */
const UPLOAD_QUIET_MS = 150;
const UPLOAD_MAX_WAIT_MS = 750;
const HEAD_POLL_MS = { inUse: 10 * SECOND, idle: 120 * SECOND, whileLive: MINUTE };
const IN_USE_AFTER_CHANGE_MS = 5 * MINUTE;
const RETRY_MS = [15 * SECOND, 30 * SECOND, 60 * SECOND, 120 * SECOND];

export type SyncHost = {
  db(): NodeSqliteDriver;
  ctx(): ServiceContext;
  /** None without a sync address. */
  client(): ApiClient | undefined;
  enabled(): boolean;
  /** Whether somebody is at this device now. */
  inUse(): boolean;
  /** Runs the engine's work as nobody, whichever request set it off. */
  inBackground<T>(work: () => T): T;
  onStatus(status: SyncStatus): void;
  /** The tables that arriving changes landed in. */
  onApplied(tables: string[]): void;
  onReset(reset: AppliedReset): void;
  /** Runs in a transaction after every pull that read everything. */
  afterPull(ctx: ServiceContext): void;
  onBlockedChange(block: SyncBlock | null): void;
  log(level: 'info' | 'warn', message: string, details?: unknown): void;
};

/**
 * Keeps this database in step with the business's other devices. It decides when a pass runs; a pass applies data
 * resets, sends the outbox and reads what the others sent. At most one runs at a time.
 */
export class SyncEngine {
  #host: SyncHost;
  #started = false;
  #running = false;
  /** Settled when the running pass, or the last one, has ended. */
  #ended: Promise<void> | undefined;
  #online = false;
  #connectionDown = false;
  #lastError: string | null = null;
  #clockAheadMs: number | null = null;

  /** What the running pass has been asked to be followed by. */
  #wanted = { again: false, reconnected: false, ownWrites: false };
  #nextIsFollowUp = false;
  #writingOwn = false;
  #changedTables = new Set<string>();

  #timers = {
    interval: new Timer(),
    nudge: new Timer(),
    retry: new Timer(),
    head: new Timer(),
    again: new Timer(),
  };
  #firstChangeAt: number | undefined;
  #lastChangeAt = Number.NEGATIVE_INFINITY;
  #retryStep = 0;
  /** `stuck` is a head for which a pass ran without moving the cursor. */
  #head = { supported: true, busy: false, answeredAt: Number.NEGATIVE_INFINITY, stuck: 0 };
  #outboxRecovered = false;
  #blockKey: string | null | undefined;

  #stream = new LiveStream({
    client: () => this.#client(),
    onReady: () => this.#runInBackground(),
    onHead: (head) => {
      if (head > this.#cursor()) this.#runInBackground();
    },
    onLost: () => this.#scheduleHead(this.#headDelay(), { replace: true }),
  });

  constructor(host: SyncHost) {
    this.#host = host;
  }

  start(intervalMinutes: number): void {
    this.stop();
    this.#started = true;
    this.#recoverOutbox();
    const runAndRepeat = () => {
      this.#timers.interval.set(Math.max(1, intervalMinutes) * MINUTE, runAndRepeat);
      this.#runInBackground();
    };
    runAndRepeat();
    this.#scheduleHead(this.#headDelay());
    this.#stream.connect();
  }

  /** A running pass finishes, and schedules nothing. */
  stop(): void {
    this.#started = false;
    this.#stream.stop();
    for (const timer of Object.values(this.#timers)) timer.clear();
    this.#wanted.reconnected = false;
    this.#firstChangeAt = undefined;
  }

  status(): SyncStatus {
    const db = this.#host.db();
    const stored = storedStatus(db);
    return {
      enabled: this.#host.enabled(),
      online: this.#online,
      last_error: this.#lastError,
      in_progress: this.#running,
      ...stored,
      blocked:
        stored.blocked ?? (this.#lastError && this.#client() ? overdueEntry(db, this.#lastError) : null),
      clock_ahead_ms: this.#clockAheadMs,
    };
  }

  /** Runs one pass. During a pass it answers at once, and one more pass follows. */
  runOnce(): Promise<SyncStatus> {
    return this.#host.inBackground(() => this.#runOnce());
  }

  /**
   * Sends and reads all that there is by now. False where that fails, and other devices may know more. Without sync there
   * are none.
   */
  async catchUp(): Promise<boolean> {
    if (!this.#client()) return true;
    do {
      while (this.#running) await this.#ended;
      await this.runOnce();
      if (this.#lastError) return false;
    } while (this.#wanted.again);
    return true;
  }

  /** A change was queued here. */
  nudge(): void {
    // The engine's own writes are no local change, or two tills would keep waking each other.
    if (this.#writingOwn) {
      this.#wanted.ownWrites = true;
      return;
    }
    const at = Date.now();
    this.#lastChangeAt = at;
    if (!this.#started) return;
    if (this.#running) {
      this.#wanted.again = true;
      return;
    }
    this.#firstChangeAt ??= at;
    const wait = Math.max(0, Math.min(UPLOAD_QUIET_MS, this.#firstChangeAt + UPLOAD_MAX_WAIT_MS - at));
    this.#timers.nudge.set(wait, () => {
      this.#firstChangeAt = undefined;
      this.#runInBackground();
    });
  }

  /** Somebody came back to this device. */
  wake(): void {
    this.#scheduleHead(Math.max(0, HEAD_POLL_MS.inUse - (Date.now() - this.#head.answeredAt)));
  }

  /** The network is back, or the computer woke up: no back-off is waited out. */
  reconnect(): void {
    if (!this.#started) return;
    this.#timers.retry.clear();
    this.#head.stuck = 0;
    this.#stream.connect();
    if (this.#running) this.#wanted.reconnected = true;
    else this.#runInBackground();
  }

  #client(): ApiClient | undefined {
    return this.#host.enabled() ? this.#host.client() : undefined;
  }

  #cursor(): number {
    return cursorPosition(this.#host.db());
  }

  /** At shutdown the database may be closed under a pass, so that even its status cannot be read. */
  #runInBackground(): void {
    this.runOnce().catch((error) => this.#host.log('warn', 'Synchronization stopped', error));
  }

  async #runOnce(): Promise<SyncStatus> {
    if (this.#running) {
      this.#wanted.again = true;
      return this.status();
    }
    const client = this.#client();
    if (!client) return this.status();
    const isFollowUp = this.#nextIsFollowUp;
    this.#nextIsFollowUp = false;
    this.#wanted = { again: false, reconnected: false, ownWrites: false };
    this.#timers.nudge.clear();
    this.#firstChangeAt = undefined;
    this.#running = true;
    const { promise, resolve } = Promise.withResolvers<void>();
    this.#ended = promise;
    try {
      this.#host.onStatus(this.status());
      await this.#runSteps(client);
      this.#clockAheadMs = client.clockAheadMs;
      this.#online = true;
      this.#lastError = null;
      this.#connectionDown = false;
      this.#retryStep = 0;
      this.#timers.retry.clear();
    } catch (error) {
      this.#connectionDown = isConnectionFailure(error);
      this.#online = !isOffline(error);
      this.#lastError = errorText(error);
      this.#host.log('warn', 'Synchronization did not complete', error);
    } finally {
      this.#running = false;
      resolve();
    }
    this.#notifyApplied();
    const status = this.status();
    this.#host.onStatus(status);
    this.#noteBlocked(status.blocked);
    if (this.#started) this.#scheduleNext(isFollowUp);
    return status;
  }

  async #runSteps(client: ApiClient): Promise<void> {
    const host = this.#host;
    const pass: Pass = {
      ctx: host.ctx(),
      client,
      write: (fn) => this.#write(pass.ctx, fn),
      notifyApplied: () => this.#notifyApplied(),
      runAgain: () => {
        this.#wanted.again = true;
      },
    };
    await applyResets(pass, (reset) => {
      host.log('info', 'Applied a data reset from another device', reset);
      host.onReset(reset);
    });
    await repairOutbox(pass);
    await push(pass);
    // Until everything is read, this device cannot tell which of its settings the business lacks.
    if (!(await pull(pass))) return;
    try {
      pass.write(() => host.afterPull(pass.ctx));
    } catch (error) {
      host.log('warn', 'Could not offer this device’s settings', error);
    }
  }

  #write<T extends NotPromise>({ db }: ServiceContext, fn: (changed: Set<string>) => T): T {
    const changed = new Set<string>();
    this.#writingOwn = true;
    try {
      const result = db.transaction(() => fn(changed));
      for (const table of changed) this.#changedTables.add(table);
      return result;
    } finally {
      this.#writingOwn = false;
    }
  }

  #notifyApplied(): void {
    if (this.#changedTables.size === 0) return;
    const tables = [...this.#changedTables];
    this.#changedTables.clear();
    try {
      this.#host.onApplied(tables);
    } catch (error) {
      this.#host.log('warn', 'Could not refresh screens after synchronization', error);
    }
  }

  #noteBlocked(block: SyncBlock | null): void {
    const before = this.#blockKey;
    this.#blockKey = block && `${block.direction}:${block.entity}:${block.label}`;
    if (before !== undefined && before !== this.#blockKey) this.#host.onBlockedChange(block);
  }

  #scheduleNext(wasFollowUp: boolean): void {
    const { again, reconnected, ownWrites } = this.#wanted;
    const run = () => this.#runInBackground();
    if (this.#connectionDown && !reconnected) {
      this.#timers.retry.set(RETRY_MS[Math.min(this.#retryStep++, RETRY_MS.length - 1)]!, run);
    } else if (reconnected || again) {
      this.#timers.again.set(0, run);
    } else if (ownWrites && !wasFollowUp) {
      // Only one follow-up, so that two devices that correct each other come to rest.
      this.#nextIsFollowUp = true;
      this.#timers.again.set(0, run);
    }
    this.#scheduleHead(this.#headDelay(), { replace: true });
  }

  #recoverOutbox(): void {
    if (this.#outboxRecovered) return;
    this.#outboxRecovered = true;
    try {
      const rows = recoverTransportFailures(this.#host.ctx());
      if (rows > 0)
        this.#host.log('info', 'Changes held back by a lost connection are waiting to go again', { rows });
    } catch (error) {
      this.#host.log('warn', 'Could not free changes held back by a lost connection', error);
    }
  }

  #headDelay(): number {
    const inUse = this.#host.inUse() || Date.now() - this.#lastChangeAt < IN_USE_AFTER_CHANGE_MS;
    const delay = inUse ? HEAD_POLL_MS.inUse : HEAD_POLL_MS.idle;
    return this.#stream.live ? Math.max(delay, HEAD_POLL_MS.whileLive) : delay;
  }

  /** A poll that is due sooner stays, unless `replace` is set. */
  #scheduleHead(delay: number, { replace = false } = {}): void {
    const timer = this.#timers.head;
    if (!this.#started || !this.#head.supported) return;
    if (replace || timer.dueAt > Date.now() + delay) timer.set(delay, () => void this.#pollHead());
  }

  /** The head is the highest change number of the other devices: one number, cheap enough to ask often. */
  async #pollHead(): Promise<void> {
    if (this.#head.busy) return;
    this.#head.busy = true;
    try {
      const client = this.#client();
      const head = client && (await this.#askHead(client));
      if (head !== undefined && this.#started) await this.#followHead(head);
    } catch (error) {
      this.#host.log('warn', 'Could not ask the sync server what is new', error);
    } finally {
      this.#head.busy = false;
      this.#scheduleHead(this.#headDelay());
    }
  }

  async #askHead(client: ApiClient): Promise<number | undefined> {
    try {
      const reply = await client.syncHead();
      this.#head.answeredAt = Date.now();
      return Number(reply?.head) || 0;
    } catch (error) {
      if (hasStatus(error, 404, 405)) {
        this.#head.supported = false;
        this.#host.log('info', 'The sync server cannot say what is new; synchronizing on the timer');
      } else if (isConnectionFailure(error)) {
        this.#connectionDown = true;
        if (this.#online && isOffline(error)) {
          this.#online = false;
          this.#host.onStatus(this.status());
        }
      }
      return undefined;
    }
  }

  async #followHead(head: number): Promise<void> {
    const cursor = this.#cursor();
    if (this.#running) {
      if (head > cursor) this.#wanted.again = true;
    } else if (this.#connectionDown) {
      this.#runInBackground();
    } else if (head > cursor && head > this.#head.stuck) {
      await this.runOnce();
      // A page that cannot be applied is not chased again until something newer arrives.
      if (!this.#connectionDown && this.#cursor() === cursor) this.#head.stuck = head;
    }
  }
}
