import { useSyncExternalStore } from 'react';
import type { BrandingSettings } from '../../shared/settings/branding.ts';
import type { Theme } from './tokens.ts';

/** What the theme knows of the business, for what is drawn after it: its trade, its name, its logos. */
export type Business = {
  theme: Theme;
  type: string | null;
  name: string | null;
  branding: BrandingSettings | null;
};

let current: Business = { theme: 'light', type: null, name: null, branding: null };
const listeners = new Set<() => void>();

export function followBusiness(change: Partial<Business>): void {
  current = { ...current, ...change };
  for (const listener of listeners) listener();
}

export function useBusiness(): Business {
  return useSyncExternalStore(subscribe, () => current);
}

function subscribe(listener: () => void): () => void {
  listeners.add(listener);
  return () => void listeners.delete(listener);
}
