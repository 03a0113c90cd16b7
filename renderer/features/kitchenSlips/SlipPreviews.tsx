import { useEffect, useSyncExternalStore } from 'react';
import type { KitchenDocument } from '../../../main/services/restaurant/records.ts';
import { type AppState, useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { SlipPreview } from './SlipPreview.tsx';

/**
 * Slips for somebody to print, one after the other. They outlast the screen that sent them: by the time a printer gives
 * up, the waiter is at the next table, and the kitchen would never hear of the order.
 */
let waiting: readonly KitchenDocument[] = [];
const listeners = new Set<() => void>();

export function previewSlips(slips: readonly KitchenDocument[]): void {
  const isNew = (slip: KitchenDocument) => !waiting.some((other) => keyOf(other) === keyOf(slip));
  change([...waiting, ...slips.filter(isNew)]);
}

/** Two dishes of one ticket can be cancelled one after the other. */
const keyOf = ({ ticket_id, html }: KitchenDocument) => (ticket_id ? String(ticket_id) : html);

/** Offers the slips that this person has still to print. Money that was given back may have called off food. */
export async function previewWaitingSlips(): Promise<void> {
  if (sendsFood(useApp.getState())) await call('kds.waitingSlips').then(previewSlips, () => {});
}

const sendsFood = ({ can, moduleOn }: Pick<AppState, 'can' | 'moduleOn'>) =>
  moduleOn('restaurant') && (can('restaurant.use') || can('waiter.floor'));

export function SlipPreviews() {
  const userId = useApp((app) => (sendsFood(app) ? app.session?.id : undefined));
  // A window that was closed or loaded again has forgotten its slips, and a waiter may go on at another one.
  useEffect(() => {
    if (userId !== undefined) void previewWaitingSlips();
  }, [userId]);
  const [slip] = useSyncExternalStore(subscribe, () => waiting);
  if (!slip) return null;
  return (
    <SlipPreview
      key={keyOf(slip)}
      slip={slip}
      onClose={() => {
        change(waiting.filter((other) => other !== slip));
        call('kds.closeSlip', { ticket_id: slip.ticket_id, html: slip.html }).catch(() => {});
      }}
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
