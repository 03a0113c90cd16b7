import { posix } from 'node:path';

/**
 * Who may import whom. A folder imports from the rows above its own, and from what stands before a ">" in its own
 * chain. Folders that share a place ("a b") or stand in different chains of one row don't import each other.
 */
export type Layers = readonly (readonly string[])[];

/**
 * The floors of `main/`, lowest first. A file imports values from its own floor and those below; types are free. A file
 * that two floors name stands on the upper one.
 */
// biome-ignore format: one floor a line
const MAIN_FLOORS: readonly (readonly string[])[] = [
  ['main/*.ts'],
  ['main/db/**'],
  ['main/platform/**'],
  ['main/ipc/**'],
  ['main/services/**'],
  ['main/ipc/dispatch.ts', 'main/ipc/handlers.ts', 'main/host/**', 'main/main.ts'],
];

/** The folders of `main/services/`. A domain's `channels.ts` stands above all rows and may import any of them. */
// biome-ignore format: one row a line
const SERVICE_LAYERS: Layers = [
  ['audit media > customFields > settings > users i18n'],
  ['backups', 'cloud > apiKeys', 'ledger', 'documents', 'webhooks', 'tradeWork'],
  ['messages > notifications > approvals', 'printing'],
  ['inventory > catalogue', 'cash', 'staff', 'waiters'],
  ['customers purchasing expenses > giftCards receivables quotes > banking'],
  ['sales'],
  ['restaurant laundry repair pharmacy gym appointments crm projects materials equipment onlineStore'],
  ['atelier > workforce > production > readyToWear', 'hr'],
  ['reports > dashboard insights endOfDay', 'dataReset > sync > link > restore > cloudBackups platformNotices', 'recycleBin'],
  ['assistant > cycle', 'demo > onboarding app', 'search'],
];

/** The folders of `renderer/`. `core` and `theme` are one layer and use each other. */
export const SCREEN_LAYERS: readonly (readonly string[])[] = [
  ['core', 'theme'],
  ['kit'],
  ['features', 'splash'],
  ['shell'],
  ['pages'],
  ['gallery'],
];

/** The floor of a file in `main/`, or -1 for one that the table doesn't name. */
export function floorOf(path: string): number {
  return MAIN_FLOORS.findLastIndex((places) => places.some((place) => posix.matchesGlob(path, place)));
}

/** The services that one may import, or undefined for a folder that the table doesn't name. */
export function servicesBelow(folder: string): string[] | undefined {
  const below: string[] = [];
  for (const row of SERVICE_LAYERS) {
    const chains = row.map((chain) => chain.split(' > ').map((place) => place.split(' ')));
    for (const chain of chains) {
      const place = chain.findIndex((folders) => folders.includes(folder));
      if (place >= 0) return [...below, ...chain.slice(0, place).flat()];
    }
    below.push(...chains.flat(2));
  }
  return undefined;
}
