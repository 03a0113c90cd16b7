import { isDeepStrictEqual } from 'node:util';

import { RETRY_WITHIN_MS } from '../../../../shared/link/retries.ts';
import { announcesChange } from '../../../ipc/announcements.ts';
import { splitRequest } from '../../../ipc/once.ts';
import { registrationOf } from '../../../ipc/registry.ts';
import type { LanInvokeRequest } from '../protocol.ts';
import type { UnansweredRequest } from '../records.ts';

export type Asked = Pick<LanInvokeRequest, 'channel' | 'payload' | 'token'>;

/**
 * The writes whose answers got lost, and which the main till may have done all the same. When the same person asks
 * for the same again soon, the request goes out under its first id, and the main till does nothing twice. Any other one
 * to the same channel names them, so that somebody who entered it anew hears of the first.
 */
export class UnansweredRequests {
  /** `lostAt` is null while the answer may still come. */
  #requests: (UnansweredRequest & Partial<Asked> & { lostAt: number | null })[];

  #store: (lost: UnansweredRequest[]) => void;

  /** `store` keeps what is lost for the next start: this till may lose its power, or be restarted for want of an answer. */
  constructor(beforeRestart: readonly UnansweredRequest[], store: (lost: UnansweredRequest[]) => void) {
    this.#requests = beforeRestart.map((request) => ({ ...request, lostAt: 0 }));
    this.#store = store;
  }

  sent(asked: Asked, id: string): void {
    // Screens go on reading while the main till is away, and would push the writes out.
    if (!announcesChange(asked.channel, asked.payload) || this.#requests.some((one) => one.id === id)) return;
    this.#requests = [
      ...this.#requests.slice(-99),
      { ...asked, id, cart: cartOf(asked.payload), lostAt: null },
    ];
  }

  /** Somebody who keeps trying means the same, however long the main till is away. */
  lost(id: string): void {
    const request = this.#requests.find((one) => one.id === id);
    if (!request) return;
    request.lostAt = Date.now();
    this.#storeLost();
  }

  /** This till closes, and hears no more answers. */
  loseAll(): void {
    for (const { id, lostAt } of this.#requests) if (lostAt === null) this.lost(id);
    this.#requests = [];
  }

  /** The id of an earlier try, if this is another one. */
  idFor({ channel, payload, token }: Asked): string | undefined {
    const since = Date.now() - RETRY_WITHIN_MS;
    const content = contentOf(payload);
    return this.#requests.find(
      (one) =>
        one.channel === channel &&
        one.token === token &&
        (one.lostAt ?? 0) > since &&
        isDeepStrictEqual(contentOf(one.payload), content),
    )?.id;
  }

  /**
   * Whether somebody may have meant a second one that is just like it, as the next customer's gift card. A cart is known
   * by its key.
   */
  mayBeAnother({ channel, payload }: Asked): boolean {
    return Boolean(registrationOf(channel)?.meta.once) && !cartOf(payload);
  }

  /** The ids of the other ones to this channel, if it must not do twice what is entered anew. */
  besides(id: string, { channel }: Asked): string[] {
    if (!registrationOf(channel)?.meta.once) return [];
    const others = this.#requests.filter((one) => one.channel === channel && one.id !== id);
    return others.filter(({ lostAt }) => lostAt !== null).map((one) => one.id);
  }

  /**
   * The main till has done this one. Whoever sets back what was lost on the same record before means another change. And
   * whoever tries a cart again hears what became of it.
   */
  done({ channel, payload }: Asked): void {
    const record = recordOf(payload);
    const cart = channel === 'sales.tryCheckout' && cartOf(payload);
    const earlier = this.#requests.filter((one) =>
      cart ? one.cart === cart : record && one.channel === channel && recordOf(one.payload) === record,
    );
    this.forget(earlier.filter(({ lostAt }) => lostAt !== null).map(({ id }) => id));
  }

  /** The main till has answered a request that named them. */
  forget(ids: readonly string[]): void {
    const wasLost = this.#requests.some(({ id, lostAt }) => lostAt !== null && ids.includes(id));
    this.#requests = this.#requests.filter(({ id }) => !ids.includes(id));
    if (wasLost) this.#storeLost();
  }

  #storeLost(): void {
    const lost = this.#requests.filter(({ lostAt }) => lostAt !== null);
    this.#store(lost.map(({ id, channel, cart }) => ({ id, channel, cart })));
  }
}

/**
 * A dialog that is opened again sends another request key, and somebody else may approve the second try. A cart keeps
 * its key whatever else changes in it.
 */
function contentOf(payload: unknown): unknown {
  const { rest } = splitRequest(payload);
  if (rest === null || typeof rest !== 'object') return rest;
  return cartOf(rest) ?? { ...rest, authorized_by: undefined };
}

function cartOf(payload: unknown): string | undefined {
  return (payload as { idempotency_key?: string } | null)?.idempotency_key || undefined;
}

/** The id of the record that a request changes; undefined for a new one. */
function recordOf(payload: unknown): unknown {
  const { id, item_id } = (payload ?? {}) as { id?: unknown; item_id?: unknown };
  return id ?? item_id;
}
