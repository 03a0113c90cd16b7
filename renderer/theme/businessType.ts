import { useSyncExternalStore } from 'react';

/** The business type of the settings in force, for what is drawn after it. */

let current: string | null = null;
const listeners = new Set<() => void>();

export function followBusinessType(type: string): void {
  if (type === current) return;
  current = type;
  for (const listener of listeners) listener();
}

export function useBusinessType(): string | null {
  return useSyncExternalStore(
    (listener) => {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
    () => current,
  );
}
