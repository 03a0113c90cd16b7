import { msg } from '../../../../shared/i18n/descriptor.ts';
import type { NodeSqliteDriver } from '../../../db/driver.ts';
import { AppError } from '../../../errors.ts';
import { announcesChange } from '../../../ipc/announcements.ts';
import { hasKey, storeKey } from '../../../ipc/once.ts';
import { LanError, type LanInvokeRequest, refusal } from '../protocol.ts';
import type { Outcome } from './tillRequests.ts';

/** A till repeats a request soon after it has lost the answer. */
const KEPT_FOR_EACH_TILL = 50;

/**
 * What the latest writes of each linked till came to. A till that has lost an answer sends the request again, and gets
 * the first answer instead of a second sale, order or payment. The request's id is stored with its first write, so
 * after a restart, which loses the answers, nothing is written twice either.
 */
export class DoneRequests {
  /** By the till's reference, then by the request's id. */
  #outcomes = new Map<number, Map<string, Promise<Outcome>>>();
  #app: { readonly db: NodeSqliteDriver };

  constructor(app: { readonly db: NodeSqliteDriver }) {
    this.#app = app;
  }

  async once(
    ref: number,
    { id, unanswered = [], channel, payload }: LanInvokeRequest,
    run: (storeId?: () => void) => Promise<Outcome>,
  ): Promise<Outcome> {
    // A repeated read must see what has changed since. A till of an older version sends no id.
    if (!id || !announcesChange(channel, payload)) return run();
    const ofTill = this.#outcomes.get(ref) ?? new Map<string, Promise<Outcome>>();
    this.#outcomes.set(ref, ofTill);
    const first = ofTill.get(id);
    if (first) return { ...(await first), repeated: true };

    const keyOf = (request: string) => `linked till:${ref}:${request}`;
    const running = this.#runNew(keyOf(id), unanswered.map(keyOf), channel, run);
    ofTill.set(id, running);
    let isDone = false;
    try {
      const outcome = await running;
      // A refusal may have sent the document for approval.
      isDone = outcome.result.ok || outcome.result.wrote === true;
      return outcome;
    } finally {
      if (!isDone) ofTill.delete(id);
      else if (ofTill.size > KEPT_FOR_EACH_TILL) ofTill.delete(ofTill.keys().next().value!);
    }
  }

  /** `before` are those of earlier requests, which the person may be entering anew without having seen them. */
  async #runNew(
    key: string,
    before: readonly string[],
    channel: string,
    run: (storeId: () => void) => Promise<Outcome>,
  ): Promise<Outcome> {
    const { db } = this.#app;
    const alreadySaved = () => new LanError('lan_refused', msg('errors.lan.already_saved'));
    let isNew = false;
    const outcome = await run(() => {
      isNew = storeKey(db, key, channel);
      if (!isNew) throw alreadySaved();
      // Stored too, so that none of them is run once it arrives after all.
      if (!before.every((earlier) => storeKey(db, earlier, channel)))
        throw new AppError('overtaken', msg('errors.lan.last_was_saved'));
    });
    // What was done before a restart may be refused before it writes: the shift is closed, the checked file is gone.
    if (outcome.result.ok || isNew || !hasKey(db, key)) return outcome;
    return { ...outcome, result: refusal(alreadySaved()) };
  }
}
