import { useSyncExternalStore } from 'react';

/** Counts the pictures on their way to storage, so that no form is saved before they arrive. */

let running = 0;
const listeners = new Set<() => void>();

/** Call when an upload starts. Returns the function that ends it. */
export function beginImageUpload(): () => void {
  change(1);
  let ended = false;
  return () => {
    if (ended) return;
    ended = true;
    change(-1);
  };
}

export function useImageUploading(): boolean {
  return useSyncExternalStore(subscribe, () => running > 0);
}

function change(by: number): void {
  running += by;
  for (const listener of listeners) listener();
}

function subscribe(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}
