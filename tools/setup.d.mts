// What the tools written in TypeScript use of setup.mjs.
export const root: string;
export const thriftyMemory: Record<string, string>;
export function stop(message: string): never;
export function installBrowser(): void;
export function buildWhatChanged(): void;
export function buildChangedHalves(): { built: ('main' | 'renderer')[]; ok: boolean };
export function isOnPath(name: string): boolean;
export function installSystemPackages(names: string[], why: string): void;
