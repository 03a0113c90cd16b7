import { setMaxListeners } from 'node:events';
import { setImmediate, setTimeout as sleep } from 'node:timers/promises';

import type { ServiceContext } from '../../context.ts';
import type { AppContext } from '../../host/context.ts';
import { Loop } from '../../platform/loops.ts';
import { platform } from '../../platform/platform.ts';
import {
  claimDue,
  claimDueOrOffline,
  claimDuePushes,
  claimMessage,
  recoverInterrupted,
} from '../messages/attempts.ts';
import { lastPull } from '../messages/automaticSender.ts';
import type { OutboxRow } from '../messages/records.ts';
import { createTransportResolver, type TransportResolver } from '../messages/resolver.ts';
import { dayOf } from '../settings/clock.ts';
import { isSyncOn } from '../sync/host.ts';
import type { FlushResult } from './records.ts';
import { sendBatch } from './sendBatch.ts';
import { CYCLE_STEPS, type CycleStep } from './steps.ts';

const CYCLE_MS = 60_000;
const PUSH_FLUSH_AFTER_MS = 750;
/** How long quitting waits for a message that is on its way. */
const STOP_GRACE_MS = 3000;
/** Without news from the business's other computers for this long, some cycles wait for them. */
const OUT_OF_TOUCH_MS = 60 * 60_000;
/** By then the connection is down for longer than a start takes. */
const MOST_WAITS = 15;
const YEAR_MS = 365 * 24 * 60 * 60_000;

/** Which queued messages a flush takes, at most one batch of them. */
const CLAIMS = {
  due: (ctx, at) => claimDue(ctx, undefined, at),
  pushes: (ctx, at) => claimDuePushes(ctx, undefined, at),
  /** Also those that wait for a connection. Refused ones keep their wait. */
  waiting: (ctx, at) => claimDueOrOffline(ctx, undefined, at),
  /** For the Retry button only: every try of a refused message uses up one of its attempts. */
  all: (ctx, at) => claimDue(ctx, undefined, new Date(at.getTime() + YEAR_MS)),
} satisfies Record<string, (ctx: ServiceContext, at: Date) => OutboxRow[]>;

type Options = { steps?: readonly CycleStep[]; transport?: TransportResolver; clock?: () => Date };

/** `app.notificationCenter`: runs the domains' steps once a minute, and is the one place that sends the outbox. */
export class NotificationCenter {
  readonly transport: TransportResolver;
  #app: AppContext;
  #steps: readonly CycleStep[];
  #clock: () => Date;
  // The loop doesn't wait for the flush: a slow mail server must not hold up the next minute's steps.
  #loop = new Loop('Notification cycle', () => void this.tick());
  #stopping = new AbortController();
  #underWay = new Set<Promise<unknown>>();
  #ticking = false;
  #waits = 0;
  #online = true;
  #dailyStepRanOn = new Map<CycleStep, string>();
  #pushFlush: NodeJS.Timeout | undefined;

  constructor(app: AppContext, { steps = CYCLE_STEPS, transport, clock = () => new Date() }: Options = {}) {
    this.#app = app;
    this.#steps = steps;
    this.#clock = clock;
    this.transport = transport ?? createTransportResolver(app);
  }

  start(intervalMs = CYCLE_MS): void {
    if (this.#underWay.size === 0) recoverInterrupted(this.#app.serviceContext());
    if (this.#stopping.signal.aborted) this.#stopping = new AbortController();
    // Every flush listens, and any number of them may overlap.
    setMaxListeners(0, this.#stopping.signal);
    this.#loop.start({ every: intervalMs });
  }

  async stop(): Promise<void> {
    this.#loop.stop();
    clearTimeout(this.#pushFlush);
    this.#pushFlush = undefined;
    this.#stopping.abort();
    await Promise.race([Promise.allSettled(this.#underWay), sleep(STOP_GRACE_MS, null, { ref: false })]);
  }

  /** One cycle. It never rejects, and does nothing while the steps of another are still running. */
  async tick(): Promise<void> {
    if (this.#ticking) return;
    this.#ticking = true;
    await this.#asNobody(async () => {
      if (this.#awaitsOthers()) return;
      for (const step of this.#steps) {
        if (!this.#stopping.signal.aborted) await this.#runStep(step);
      }
    }).catch((error) => platform().log.error('Notification cycle failed', error));
    this.#ticking = false;
    await this.#flushAndLog('due');
  }

  flush(which: keyof typeof CLAIMS = 'due'): Promise<FlushResult> {
    return this.#send((ctx) => CLAIMS[which](ctx, this.#clock()));
  }

  /** Sends these queued messages now, and no others. */
  flushMessages(ids: readonly number[]): Promise<FlushResult> {
    return this.#send((ctx) => ids.flatMap((id) => claimMessage(ctx, id) ?? []));
  }

  /** For a request that has queued messages: they leave after its commit, and it doesn't wait for them. */
  flushSoon(): void {
    if (this.#loop.running) this.#app.db.afterCommit(() => void this.#flushAndLog('waiting'));
  }

  /** Pushes that are raised within a moment of each other leave in one flush. */
  flushPushesSoon(): void {
    this.#pushFlush ??= setTimeout(() => {
      this.#pushFlush = undefined;
      void this.#flushAndLog('pushes');
    }, PUSH_FLUSH_AFTER_MS).unref();
  }

  /** When the connection is back, what waited for it leaves at once. */
  setOnline(online: boolean): void {
    const cameBack = online && !this.#online;
    this.#online = online;
    if (cameBack) this.#app.db.afterCommit(() => void this.#flushAndLog('waiting'));
  }

  /**
   * After a night the others know more: a customer has paid there, or another computer sends the reminders by now. The
   * first synchronization tells, a moment after the start.
   */
  #awaitsOthers(): boolean {
    const heard = Date.parse(lastPull(this.#app.serviceContext()) ?? '');
    const isBehind = isSyncOn(this.#app) && this.#clock().getTime() - heard > OUT_OF_TOUCH_MS;
    this.#waits = isBehind ? this.#waits + 1 : 0;
    return isBehind && this.#waits <= MOST_WAITS;
  }

  async #runStep(step: CycleStep): Promise<void> {
    try {
      const at = this.#clock();
      if (step.daily) {
        const day = dayOf(this.#app, at);
        if (this.#dailyStepRanOn.get(step) === day) return;
        this.#dailyStepRanOn.set(step, day);
      }
      if (step.module && !this.#app.modules()[step.module]) return;
      await step.run(this.#app, at);
    } catch (error) {
      platform().log.error(step.failure, error);
    }
    // Let the till in between two steps.
    await setImmediate();
  }

  async #flushAndLog(which: keyof typeof CLAIMS): Promise<void> {
    await this.flush(which).catch((error) => platform().log.error('Notification cycle failed', error));
  }

  #send(claim: (ctx: ServiceContext) => OutboxRow[]): Promise<FlushResult> {
    return this.#asNobody(async () => {
      const ctx = this.#app.serviceContext();
      const stopping = this.#stopping.signal;
      if (stopping.aborted) return { sent: 0, deferred: 0, failed: 0 };
      const onConnection = (online: boolean) => {
        this.#online = online;
      };
      return sendBatch(ctx, claim(ctx), {
        transport: this.transport,
        clock: this.#clock,
        onConnection,
        stopping,
      });
    });
  }

  /** Runs work without the asking person's session, and keeps track of it for `stop`. */
  #asNobody<T>(work: () => Promise<T>): Promise<T> {
    const running = this.#app.inBackground(work).finally(() => this.#underWay.delete(running));
    this.#underWay.add(running);
    return running;
  }
}
