import { english } from '../../../shared/i18n/english.ts';
import { isPlainObject } from '../../../shared/settings/merge.ts';
import type { ServiceContext } from '../../context.ts';
import type { NotPromise } from '../../db/driver.ts';
import type { ApiClient } from '../cloud/apiClient.ts';
import { ApiError } from '../cloud/apiError.ts';
import type { SyncChange } from '../cloud/wire.ts';

/** What the steps of one sync pass get from the engine. */
export type Pass = {
  readonly ctx: ServiceContext;
  readonly client: ApiClient;
  /** One transaction of the engine's own, which does not count as a local change. */
  write<T extends NotPromise>(fn: (changed: Set<string>) => T): T;
  /** Tells the host of the tables that committed transactions added to `changed`. */
  notifyApplied(): void;
  /** There is more to do than one pass takes on. */
  runAgain(): void;
};

/** A pass sends or reads at most so many batches or pages, and then lets the other direction have its turn. */
export const ROUNDS_PER_PASS = 50;

export function isOffline(error: unknown): boolean {
  return error instanceof ApiError && (error.code === 'offline' || error.code === 'timeout');
}

/** The server was not reached or is not well, so trying again later may help. */
export function isConnectionFailure(error: unknown): boolean {
  return isOffline(error) || (error instanceof ApiError && (error.status >= 500 || error.status === 429));
}

/** For a reply that is JSON, but not what a sync server answers. */
export function unreadableReply(): Error {
  return new Error(english('errors.stored.sync_unreadable'));
}

export function isChange(value: unknown): value is SyncChange {
  return (
    isPlainObject(value) &&
    typeof value.entity === 'string' &&
    typeof value.entity_uuid === 'string' &&
    value.entity_uuid !== '' &&
    Number.isSafeInteger(value.server_version) &&
    typeof value.updated_at === 'string' &&
    (value.operation === 'delete' || isPlainObject(value.payload))
  );
}

/** A server may leave out the payload of a deletion. */
export function withPayload(change: SyncChange): SyncChange {
  return isPlainObject(change.payload) ? change : { ...change, payload: {} };
}
