import { createContext, useContext } from 'react';
import { useStore } from 'zustand';

import type { TillSettings } from '../../../shared/settings/till.ts';
import { type AppState, useApp, useSettings } from '../../core/app.ts';
import type { Till, TillState } from './actions/till.ts';

export const TillContext = createContext<Till | null>(null);

/** For calling actions. It never changes, so it draws nothing again. */
export function useTill(): Till {
  const till = useContext(TillContext);
  if (!till) throw new Error('useTill needs the till page above it');
  return till;
}

/** Draws the component again only when the selected value changes. */
export function useTillState<Value>(select: (state: TillState) => Value): Value {
  return useStore(useTill(), select);
}

export function useSearchText(): string {
  return useStore(useTill().search);
}

export function useTileCount(productId: number): number {
  return useStore(useTill().tileCounts, (counts) => counts.get(productId) ?? 0);
}

export function useTillSettings(): TillSettings {
  return useSettings().pos;
}

/** Where nobody counts stock, everything can be sold. */
export function mayOversell({ settings, moduleOn }: Pick<AppState, 'settings' | 'moduleOn'>): boolean {
  return settings?.pos.allow_negative_stock === true || !moduleOn('inventory');
}

/** Whether the buttons that act on the whole sale are off. */
export function useNothingToActOn(): boolean {
  return useTillState(({ sale, busy }) => busy || sale.lines.length === 0);
}

export function useCanSell(): boolean {
  const training = useApp((app) => app.training);
  // Unknown counts as open, or every till would flash "Open register" while it loads.
  return useTillState(({ shift }) => shift !== null) || Boolean(training);
}
