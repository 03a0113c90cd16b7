import type { ServiceContext } from '../context.ts';

type SyncQueuedHook = (ctx: ServiceContext) => void;

let hook: SyncQueuedHook | null = null;

/** Sets the one listener that is called when something is queued in the outbox. */
export function onSyncQueued(fn: SyncQueuedHook | null): void {
  hook = fn;
}

export function signalSyncQueued(ctx: ServiceContext): void {
  hook?.(ctx);
}
