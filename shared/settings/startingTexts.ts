import { english } from '../i18n/english.ts';
import type { Translator } from '../i18n/translator.ts';

/** What a new business prints and ticks off, until it writes words of its own. Stored in English. */
const KEYS = [
  'settings.starting_text.thanks',
  'settings.starting_text.no_returns',
  'settings.starting_text.scan_menu',
  'settings.starting_text.float_counted',
  'settings.starting_text.lights_on',
  'settings.starting_text.doors_unlocked',
  'settings.starting_text.drawer_locked',
  'settings.starting_text.fridges_closed',
  'settings.starting_text.alarm_set',
] as const;

/** One of these texts in the reader's language. Whatever the business has written stands as typed. */
export function sayStartingText({ t }: Pick<Translator, 't'>, text: string): string {
  const key = KEYS.find((known) => english(known) === text);
  return key ? t(key) : text;
}

/** What to store for a text that somebody left or typed in their own language. */
export function storedStartingText({ t }: Pick<Translator, 't'>, text: string): string {
  const key = KEYS.find((known) => t(known) === text);
  return key ? english(key) : text;
}
