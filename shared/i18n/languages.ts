import { kept } from './kept.ts';

export type LanguageInfo = {
  code: string;
  /** Its name in English. */
  name: string;
  /** Its name in itself. */
  native: string;
  dir: 'ltr' | 'rtl';
  script: Script;
  /** The tag under which numbers, dates and lists are formatted. */
  intl: string;
  /** Its shipped texts were made by machine translation. */
  machine: boolean;
  builtin: boolean;
};

export type Script = 'latin' | 'arabic' | 'han' | 'devanagari';

/** A language that the business added for itself. */
export type CustomLanguage = Readonly<{ code: string; name: string; native?: string; dir?: 'ltr' | 'rtl' }>;

const SOURCE_LANGUAGE = 'en';

function builtin(
  code: string,
  name: string,
  native: string,
  script: Script = 'latin',
  intl = code,
): LanguageInfo {
  const dir = script === 'arabic' ? 'rtl' : 'ltr';
  return { code, name, native, dir, script, intl, machine: code !== SOURCE_LANGUAGE, builtin: true };
}

/** The languages that ship with the program, in the order of every language list. */
export const LANGUAGES: readonly LanguageInfo[] = [
  builtin('en', 'English', 'English'),
  builtin('fr', 'French', 'Français'),
  builtin('pt', 'Portuguese', 'Português'),
  builtin('es', 'Spanish', 'Español'),
  builtin('zh', 'Chinese (Simplified)', '简体中文', 'han', 'zh-Hans'),
  builtin('hi', 'Hindi', 'हिन्दी', 'devanagari'),
  builtin('sw', 'Swahili', 'Kiswahili'),
  builtin('ha', 'Hausa', 'Hausa'),
  builtin('ar', 'Arabic', 'العربية', 'arabic'),
];

export const BUILTIN_CODES: readonly string[] = LANGUAGES.map((language) => language.code);

/** Made-up languages, in which texts that are cut off, misplaced or not in the catalogue catch the eye. */
const TEST_LANGUAGES: readonly LanguageInfo[] = [
  { ...LANGUAGES[0]!, code: 'qps', name: 'Test language', native: '⟦Téšt~~⟧' },
  {
    ...LANGUAGES[0]!,
    code: 'qpr',
    name: 'Test language, right to left',
    native: '⟦Téšt, ŕîght tõ ļéft~~⟧',
    dir: 'rtl',
  },
];
let offeredForTests: readonly LanguageInfo[] = [];

/** Offers the made-up languages after the built-in ones: to developers only. */
export function offerTestLanguages(): void {
  offeredForTests = TEST_LANGUAGES;
}

/** Primary tags written right to left, for languages that are not built in. */
const RTL_LANGUAGES: readonly string[] = ['ar', 'fa', 'he', 'ur', 'ps', 'ckb', 'yi', 'dv', 'ug', 'sd'];

/** "fr" of "fr-CA", "fr_CA" and " FR ". */
export function primaryTag(locale: string | null | undefined): string {
  return (locale ?? '').trim().toLowerCase().split(/[-_]/, 1)[0]!;
}

export function isLanguageCode(code: string): boolean {
  return /^[a-z]{2,3}(-[A-Za-z0-9]{2,8})*$/.test(code);
}

/** The canonical form of a locale tag, "en" for one that the locale services refuse. */
export function safeLocale(tag: string): string {
  try {
    return Intl.getCanonicalLocales(tag)[0] ?? 'en';
  } catch {
    return 'en';
  }
}

const nameCache = new Map<string, Intl.DisplayNames>();

/** The windows' browser has no Hausa, and would name the languages in English. */
const NAMES_IN_HAUSA: Readonly<Record<string, string>> = {
  en: 'Turanci',
  fr: 'Faransanci',
  pt: 'Harshen Fotugal',
  es: 'Sifaniyanci',
  zh: 'Sinanci',
  hi: 'Harshen Hindi',
  sw: 'Harshen Suwahili',
  ha: 'Hausa',
  ar: 'Larabci',
};

/** The name of a language written in another, or null when the locale services have none. */
export function displayName(code: string, inLanguage: string): string | null {
  const inHausa = primaryTag(inLanguage) === 'ha' && NAMES_IN_HAUSA[code];
  if (inHausa) return inHausa;
  try {
    const locale = safeLocale(inLanguage);
    const names = kept(nameCache, locale, () => new Intl.DisplayNames([locale], { type: 'language' }));
    const name = names.of(code);
    return !name || name === code ? null : name;
  } catch {
    return null;
  }
}

export function languageInfo(code: string, custom: readonly CustomLanguage[] = []): LanguageInfo {
  const known = [...LANGUAGES, ...offeredForTests].find((language) => language.code === code);
  if (known) return known;
  const own = custom.find((language) => language.code === code);
  const dir = own?.dir ?? (RTL_LANGUAGES.includes(primaryTag(code)) ? 'rtl' : 'ltr');
  return {
    code,
    name: own?.name || displayName(code, 'en') || code,
    native: own?.native || displayName(code, code) || own?.name || code,
    dir,
    script: dir === 'rtl' ? 'arabic' : 'latin',
    intl: safeLocale(code),
    machine: false,
    builtin: false,
  };
}

/** The languages that a person may pick: the built-in ones, then the shop's own. */
export function availableLanguages(custom: readonly CustomLanguage[] = []): LanguageInfo[] {
  const added = custom.filter((language) => !BUILTIN_CODES.includes(language.code));
  return [...LANGUAGES, ...offeredForTests, ...added.map((language) => languageInfo(language.code, custom))];
}

/** The built-in language that best suits a list of preferred locale tags. */
export function detectLanguage(preferred: readonly string[]): string {
  return preferred.map(primaryTag).find((tag) => BUILTIN_CODES.includes(tag)) ?? SOURCE_LANGUAGE;
}
