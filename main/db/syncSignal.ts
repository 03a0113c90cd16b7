import type { ServiceContext } from '../context.ts';
import type { NodeSqliteDriver } from './driver.ts';

const listeners = new WeakMap<NodeSqliteDriver, () => void>();

/** Sets the one listener that is called when something is queued in the outbox of this connection. */
export function onSyncQueued(db: NodeSqliteDriver, listener: (() => void) | null): void {
  if (listener) listeners.set(db, listener);
  else listeners.delete(db);
}

export function signalSyncQueued({ db }: ServiceContext): void {
  listeners.get(db)?.();
}
