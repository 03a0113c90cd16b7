import type { ServiceContext } from '../context.ts';

type SyncQueuedHook = (ctx: ServiceContext) => void;

let hook: SyncQueuedHook | null = null;

/** Sets who is told that something waits for the other devices; the application has one such listener. */
export function onSyncQueued(fn: SyncQueuedHook | null): void {
  hook = fn;
}

export function signalSyncQueued(ctx: ServiceContext): void {
  hook?.(ctx);
}
