import { languageInfo } from '../../shared/i18n/languages.ts';
import { SHIPPED } from '../../shared/locales/shipped.ts';
import { FALLBACK_FONTS } from '../../shared/printing/fallbackFonts.ts';
import { readPreference, savePreference } from './preferences.ts';

const KEY = 'zorvaline.language';

/** The language in which the next start will speak: the business's, since nobody is signed in yet. */
export function rememberStartLanguage(tag: string): void {
  if (tag !== readPreference(KEY)) savePreference(KEY, tag);
}

/** Fetches the texts of the last start beside the program, and not only when the settings have named it. */
export function fetchStartTexts(): void {
  // Whoever needs the texts asks again, and sees to a failure.
  SHIPPED.get(readPreference(KEY) ?? 'en')?.().catch(() => {});
}

/**
 * Fetches the shipped font for the script of the last start. A first layout without it would search the computer's own
 * fonts, which takes longer than the whole sign-in screen.
 */
export async function fetchStartFont(): Promise<void> {
  const { native } = languageInfo(readPreference(KEY) ?? 'en');
  await document.fonts.load(`1em ${FALLBACK_FONTS}`, native).catch(() => {});
}
