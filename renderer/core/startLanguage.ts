import { SHIPPED } from '../../shared/locales/shipped.ts';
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
