import { msg } from '../../../../shared/i18n/descriptor.ts';
import { english } from '../../../../shared/i18n/english.ts';
import type { ServiceContext } from '../../../context.ts';
import { findRow } from '../../../db/rows.ts';
import { invalid } from '../../../errors.ts';
import type { Broadcast } from '../../../ipc/events.ts';
import { yieldToTill } from '../../../platform/checkpoints.ts';
import { pushFor } from '../../notifications/push.ts';
import {
  applyCountBatch,
  BATCH,
  beginCountRun,
  failCountRun,
  failureText,
  finishCountRun,
  hasMore,
  runningCounts,
} from './applying.ts';
import { countProgress } from './counts.ts';
import type { CountRunState } from './records.ts';

type Host = {
  context: () => ServiceContext;
  broadcast: Broadcast;
  log: (level: 'info' | 'error', message: string, error?: unknown) => void;
};

const kind = 'stock_count';

/** Applies stock counts in the background, one batch at a time, so that the till goes on selling. */
export class CountRunner {
  #host: Host;
  #runs = new Map<number, Promise<void>>();
  #stopping = false;

  constructor(host: Host) {
    this.#host = host;
  }

  /** Applies the first batch and returns; the rest is reported through "event.countProgress". */
  start(id: number, authorizedBy: number | null, approvedByWorkflow: boolean): CountRunState {
    if (this.isRunning(id)) throw invalid(msg('errors.inventory.count_already_being_applied'));
    beginCountRun(this.#host.context(), id, authorizedBy, approvedByWorkflow);
    const state = this.#report(id, 'running');
    this.#launch(id);
    return state;
  }

  isRunning(id: number): boolean {
    return this.#runs.has(id);
  }

  /** Carries on with the runs that the program's last exit cut short. */
  resumeInterrupted(): void {
    for (const id of runningCounts(this.#host.context())) {
      if (this.isRunning(id)) continue;
      this.#host.log('info', `Resuming stock count ${id} where it was interrupted`);
      this.#launch(id);
    }
  }

  /** Settles when the runs under way have ended. */
  async idle(): Promise<void> {
    await Promise.all(this.#runs.values());
  }

  /** For shutdown: runs end after their current batch and stay "running", so the next start resumes them. */
  stop(): Promise<void> {
    this.#stopping = true;
    return this.idle();
  }

  #launch(id: number): void {
    const run = this.#work(id)
      .catch((error) => this.#host.log('error', `Stock count ${id} could not be closed`, error))
      .finally(() => this.#runs.delete(id));
    this.#runs.set(id, run);
  }

  async #work(id: number): Promise<void> {
    const { context, broadcast } = this.#host;
    let failure: { error: unknown } | undefined;
    try {
      let batch = applyCountBatch(context(), id);
      while (hasMore(batch)) {
        this.#report(id, 'running', batch.progress);
        await yieldToTill(context());
        if (this.#stopping) return;
        batch = applyCountBatch(context(), id, BATCH, batch.progress);
      }
      finishCountRun(context(), id);
    } catch (error) {
      failure = { error };
    }
    if (failure) this.#fail(id, failure.error);
    else this.#announceCompletion(id);
    // No request follows the last batch, so nothing else would make the screens read the new levels.
    broadcast('event.dataChanged', { channel: 'inventory.runCount' });
  }

  #announceCompletion(id: number): void {
    const { count_no, applied, adjusted } = this.#report(id, 'completed');
    const title = english('notifications.notice.count_completed', { number: count_no });
    const body = english('notifications.notice.count_result', { lines: applied, products: adjusted });
    this.#host.broadcast('event.notification', { kind, title, body, level: 'success' });
    pushFor(this.#host.context(), { kind, title, body, dedupe: `count:${id}:done` });
  }

  #fail(id: number, error: unknown): void {
    const { context, broadcast, log } = this.#host;
    const message = failureText(error);
    log('error', `Stock count ${id} could not be applied`, error);
    try {
      failCountRun(context(), id, message);
    } catch {
      // It stays "running", and the next start resumes it.
    }
    const { count_no } = this.#report(id, 'failed', undefined, message);
    const title = english('notifications.notice.count_stopped', { number: count_no });
    pushFor(context(), { kind, title, body: message, priority: 'high', dedupe: `count:${id}:failed` });
    const body = english('notifications.notice.count_run_again', { problem: message });
    broadcast('event.notification', { kind, title, body, level: 'error' });
  }

  #report(
    id: number,
    status: CountRunState['status'],
    progress = countProgress(this.#host.context(), id),
    error?: string,
  ): CountRunState {
    const count_no = findRow(this.#host.context(), 'stock_counts', id)?.count_no ?? '';
    const state = { count_id: id, count_no, status, ...progress, ...(error && { error }) };
    this.#host.broadcast('event.countProgress', state);
    return state;
  }
}
