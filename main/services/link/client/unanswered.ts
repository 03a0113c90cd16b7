import { isDeepStrictEqual } from 'node:util';

import { RETRY_WITHIN_MS } from '../../../../shared/link/retries.ts';
import { splitRequest } from '../../../ipc/once.ts';
import type { LanInvokeRequest } from '../protocol.ts';

export type Asked = Pick<LanInvokeRequest, 'channel' | 'payload' | 'token'>;

/**
 * The requests whose answers got lost, and which the main till may have done all the same. When the same person asks
 * for the same again, the request goes out under its first id, and the main till does nothing twice.
 */
export class UnansweredRequests {
  #requests: (Asked & { id: string; at: number })[] = [];

  add(asked: Asked, id: string): void {
    this.#requests.push({ ...asked, id, at: Date.now() });
  }

  /** The id of an earlier try, which is then answered or added again. */
  take({ channel, payload, token }: Asked): string | undefined {
    const since = Date.now() - RETRY_WITHIN_MS;
    this.#requests = this.#requests.filter(({ at }) => at > since);
    const content = contentOf(payload);
    const index = this.#requests.findIndex(
      (one) =>
        one.channel === channel && one.token === token && isDeepStrictEqual(contentOf(one.payload), content),
    );
    return index < 0 ? undefined : this.#requests.splice(index, 1)[0]!.id;
  }
}

/** A dialog that is opened again sends another request key, and somebody else may approve the second try. */
function contentOf(payload: unknown): unknown {
  const { rest } = splitRequest(payload);
  return rest !== null && typeof rest === 'object' ? { ...rest, authorized_by: undefined } : rest;
}
