import type { SyncChange } from '../cloud/wire.ts';
import { applyChange } from './arrival/applyChange.ts';
import type { Pass } from './pass.ts';
import { dealWithFirst } from './slices.ts';
import { defer } from './state.ts';

/** Lands one change, in a transaction that may hold others. */
export type Apply = (change: SyncChange, changed: Set<string>) => void;

/**
 * Applies the first changes in one transaction, and returns how many it has dealt with. One that can't be stored waits with
 * those that lack a record, so that it holds up no other. `failed` hears of it.
 */
export function applyFirst(
  { ctx, write }: Pass,
  changes: readonly SyncChange[],
  apply: Apply,
  failed?: (change: SyncChange, error: unknown) => void,
): number {
  const applyTogether = (some: readonly SyncChange[]) =>
    write((changed) => dealWithFirst(some, (change) => apply(change, changed)));
  try {
    return applyTogether(changes);
  } catch {
    // A failed commit doesn't say which of them it was, so they are tried one by one.
  }
  const first = changes[0]!;
  try {
    return applyTogether([first]);
  } catch (error) {
    write(() => defer(ctx.db, first));
    failed?.(first, error);
    return 1;
  }
}

export function applyAll(pass: Pass, changes: readonly SyncChange[]): void {
  const apply: Apply = (change, changed) => applyChange(pass.ctx, change, changed);
  for (let left = changes; left.length > 0; ) left = left.slice(applyFirst(pass, left, apply));
}
