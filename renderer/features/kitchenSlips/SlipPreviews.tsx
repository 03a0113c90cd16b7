import { useSyncExternalStore } from 'react';
import type { KitchenDocument } from '../../../main/services/restaurant/records.ts';
import { SlipPreview } from './SlipPreview.tsx';

/**
 * Slips for somebody to print, one after the other. They outlast the screen that sent them: by the time a printer gives
 * up, the waiter is at the next table, and the kitchen would never hear of the order.
 */
let waiting: readonly KitchenDocument[] = [];
const listeners = new Set<() => void>();

export function previewSlips(slips: readonly KitchenDocument[]): void {
  change([...waiting, ...slips]);
}

export function SlipPreviews() {
  const [slip] = useSyncExternalStore(subscribe, () => waiting);
  if (!slip) return null;
  return (
    <SlipPreview
      key={`${slip.ticket_no} ${slip.station}`}
      slip={slip}
      onClose={() => change(waiting.filter((other) => other !== slip))}
    />
  );
}

function change(slips: readonly KitchenDocument[]): void {
  waiting = slips;
  for (const listener of listeners) listener();
}

function subscribe(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}
