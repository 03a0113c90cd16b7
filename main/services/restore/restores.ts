import { type MessageDescriptor, msg } from '../../../shared/i18n/descriptor.ts';
import type { IntegrityResult } from '../../db/driver.ts';
import { AppError } from '../../errors.ts';
import type { AppContext } from '../../host/context.ts';
import { validateBackup } from '../backups/inspection.ts';

/** `app.restores`: at most one restore at a time, from the check of the copy to the restart. */
export class Restores {
  #app: AppContext;
  #stop: AbortController | null = null;
  #refusal: MessageDescriptor | null = null;

  constructor(app: AppContext) {
    this.#app = app;
  }

  /** Whoever writes now would find nothing of it after the restart, so no request is accepted. */
  get isClosing(): boolean {
    return this.#refusal !== null;
  }

  /** What every request is told while none is accepted. */
  get refusal(): MessageDescriptor | null {
    return this.#refusal;
  }

  /** Every window covers itself as soon as the restore is confirmed, and comes back when it fails. */
  setClosing(isClosing: boolean): void {
    this.#refusal = isClosing ? msg('errors.backup.restoring') : null;
    this.#app.broadcast('event.restoring', { active: isClosing });
  }

  /** For good: the data folder belongs to another computer now. */
  refuseAsTakenOver(): void {
    this.#refusal = msg('shell.native.taken_over_title');
  }

  /** Runs the check, the copying and the question, which `stop` may end. */
  async run<T>(work: (stop: AbortSignal) => Promise<T>): Promise<T> {
    if (this.#stop && !this.#stop.signal.aborted) {
      throw new AppError('busy', msg('errors.backup.already_restoring'), undefined, 409);
    }
    const stop = new AbortController();
    this.#stop = stop;
    try {
      return await work(stop.signal);
    } finally {
      if (this.#stop === stop) this.#stop = null;
    }
  }

  check(file: string): Promise<IntegrityResult> {
    return this.run((stop) => validateBackup(file, stop));
  }

  /** Ends what `run` has begun. After the confirmation it does nothing. */
  stop(): void {
    if (!this.isClosing) this.#stop?.abort();
  }
}
