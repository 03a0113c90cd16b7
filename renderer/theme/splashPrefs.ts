/** What the next start's splash screen looks like, kept where it can be read before anything is loaded. */

const STORAGE_KEY = 'zorvaline.splash';

export type SplashPrefs = { theme: 'light' | 'dark' | 'system'; motion: boolean; font?: string };

/** A font not given keeps the remembered one. */
export function rememberSplashPrefs(prefs: SplashPrefs): void {
  try {
    const stored: unknown = JSON.parse(localStorage.getItem(STORAGE_KEY) ?? '{}');
    const font = typeof stored === 'object' && stored && 'font' in stored ? stored.font : undefined;
    localStorage.setItem(STORAGE_KEY, JSON.stringify({ font, ...prefs }));
  } catch {
    // The splash then opens in its usual look.
  }
}
