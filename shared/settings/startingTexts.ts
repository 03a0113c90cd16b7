import { REMINDERS } from '../fashion/reminders.ts';
import { englishCatalogue } from '../i18n/english.ts';
import type { Translator } from '../i18n/translator.ts';

/** What a new business prints, ticks off and writes to its clients, until it has words of its own. Stored in English. */
const KEYS: readonly string[] = [
  'settings.starting_text.thanks',
  'settings.starting_text.no_returns',
  'settings.starting_text.scan_menu',
  'settings.starting_text.float_counted',
  'settings.starting_text.lights_on',
  'settings.starting_text.doors_unlocked',
  'settings.starting_text.drawer_locked',
  'settings.starting_text.fridges_closed',
  'settings.starting_text.alarm_set',
  'settings.starting_text.sign_contract',
  'settings.starting_text.id_details',
  'settings.starting_text.bank_details',
  'settings.starting_text.pin_and_role',
  'settings.starting_text.handbook',
  'settings.starting_text.keys_back',
  'settings.starting_text.advances',
  'settings.starting_text.final_pay',
  'settings.starting_text.till_access',
  'settings.starting_text.service_letter',
  ...REMINDERS.filter(({ audience }) => audience === 'client').flatMap(({ key }) => [
    `settings.fashion_reminders.subject.${key}`,
    `settings.fashion_reminders.body.${key}`,
  ]),
];

const english = (key: string) => englishCatalogue().get(key)!;

/** One of these texts in the reader's language, with its {placeholders}. Whatever the business has written stands as typed. */
export function sayStartingText({ resolve }: Pick<Translator, 'resolve'>, text: string): string {
  const key = KEYS.find((known) => english(known) === text);
  return key ? resolve(key).text : text;
}

/** What to store for a text that somebody left or typed in their own language. */
export function storedStartingText({ resolve }: Pick<Translator, 'resolve'>, text: string): string {
  const key = KEYS.find((known) => resolve(known).text === text);
  return key ? english(key) : text;
}
