/** What the next start's splash screen looks like, kept where it can be read before anything is loaded. */

const STORAGE_KEY = 'zorvaline.splash';

export type SplashPrefs = { theme: 'light' | 'dark' | 'system'; motion: boolean; font?: string };

export function readSplashPrefs(): SplashPrefs {
  const stored = readStored();
  const theme = stored.theme === 'light' || stored.theme === 'dark' ? stored.theme : 'system';
  const font = typeof stored.font === 'string' ? stored.font : undefined;
  return { theme, motion: stored.motion !== false, font };
}

/** A font not given keeps the remembered one. */
export function rememberSplashPrefs(prefs: SplashPrefs): void {
  try {
    localStorage.setItem(STORAGE_KEY, JSON.stringify({ font: readStored().font, ...prefs }));
  } catch {
    // The splash then opens in its usual look.
  }
}

function readStored(): Partial<Record<keyof SplashPrefs, unknown>> {
  try {
    const stored: unknown = JSON.parse(localStorage.getItem(STORAGE_KEY) ?? '{}');
    return typeof stored === 'object' && stored !== null ? stored : {};
  } catch {
    return {};
  }
}
