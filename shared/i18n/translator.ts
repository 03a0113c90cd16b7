import { catalogueFor } from './catalogues.ts';
import type { MessageParams } from './descriptor.ts';
import { englishCatalogue } from './english.ts';
import { type FormatContext, formatNodes, type MessagePart, partsToText } from './format.ts';
import { kept } from './kept.ts';
import type { MessageArguments, MessageKey } from './keys.ts';
import { type CustomLanguage, displayName, languageInfo, primaryTag, safeLocale } from './languages.ts';
import { listFormat } from './localeFormats.ts';
import { compile } from './syntax.ts';
import { usableLocale } from './usableLocale.ts';

/** The shop's own wording: language code to key to text. */
export type OverrideMap = Readonly<Record<string, Readonly<Record<string, string>>>>;

export type TranslatorOptions = {
  lang: string;
  /** The languages that the business added, which may be what `lang` names. */
  custom?: readonly CustomLanguage[];
  /** "native" writes numbers in the locale's own digits; they are 0-9 otherwise. */
  digits?: string;
  /** The business's locale. Numbers follow it where it is of the same language: "28.6" in Mexico, "28,6" in Spain. */
  region?: string | null;
  /** None for the computer's own zone. */
  timeZone?: string;
  overrides?: OverrideMap;
  /** For a screen: names, amounts and English that stands in keep their direction among right-to-left texts. */
  isolates?: boolean;
  onMissing?: (key: string, lang: string) => void;
};

export type Resolution = {
  text: string;
  origin: 'override' | 'catalogue' | 'english-override' | 'english' | 'missing';
};

/** Says catalogue keys in one language. It never changes: new wording or another zone means a new one. */
export type Translator = {
  readonly lang: string;
  readonly dir: 'ltr' | 'rtl';
  readonly locale: string;
  t<Key extends MessageKey>(key: Key, ...params: MessageArguments<Key>): string;
  /** For a key made at run time: the fallback, with the same parameters, speaks where no catalogue has the key. */
  tk(key: string, params?: MessageParams, fallback?: string): string;
  /** As `tk`, with the tags of the message kept for the screen to draw. */
  parts(key: string, params?: MessageParams, fallback?: string): MessagePart[];
  has(key: string): boolean;
  resolve(key: string): Resolution;
  number(value: number, options?: Intl.NumberFormatOptions): string;
  list(items: readonly string[], type?: Intl.ListFormatType): string;
  languageName(code: string): string;
};

const withLatinDigits = (locale: string) => new Intl.Locale(locale, { numberingSystem: 'latn' }).toString();

const numberCache = new Map<string, Intl.NumberFormat>();
const listCache = new Map<string, ReturnType<typeof listFormat>>();

export function createTranslator(options: TranslatorOptions): Translator {
  const { lang, overrides = {}, onMissing } = options;
  const info = languageInfo(lang, options.custom);
  const tag = primaryTag(lang);
  const isEnglish = tag === 'en';
  const locale = safeLocale(info.intl);
  const numbers = primaryTag(options.region) === primaryTag(locale) ? usableLocale(options.region) : locale;
  const numberLocale = options.digits === 'native' ? numbers : withLatinDigits(numbers);
  const standsOut = options.isolates && info.dir === 'rtl';
  const context: FormatContext = { locale, numberLocale, timeZone: options.timeZone, isolates: standsOut };

  const wordingOf = (code: string) => (Object.hasOwn(overrides, code) ? overrides[code] : undefined);
  const own = wordingOf(lang) ?? wordingOf(tag);
  const ownEnglish = wordingOf('en');

  function resolve(key: string): Resolution {
    const override = own && Object.hasOwn(own, key) && own[key];
    if (override) return { text: override, origin: 'override' };
    const shipped = isEnglish ? undefined : catalogueFor(lang)?.get(key);
    if (shipped) return { text: shipped, origin: 'catalogue' };
    const englishOverride = ownEnglish && Object.hasOwn(ownEnglish, key) && ownEnglish[key];
    if (englishOverride)
      return { text: englishOverride, origin: isEnglish ? 'override' : 'english-override' };
    const english = englishCatalogue().get(key);
    if (english !== undefined) return { text: english, origin: isEnglish ? 'catalogue' : 'english' };
    return { text: key, origin: 'missing' };
  }

  function parts(key: string, params: MessageParams = {}, fallback?: string): MessagePart[] {
    const { text, origin } = resolve(key);
    if (origin === 'missing') onMissing?.(key, lang);
    return formatNodes(compile(origin === 'missing' ? (fallback ?? text) : text), params, context);
  }

  function tk(key: string, params?: MessageParams, fallback?: string): string {
    const text = partsToText(parts(key, params, fallback));
    const translated = !standsOut || ['override', 'catalogue'].includes(resolve(key).origin);
    return translated || text === '' ? text : `\u2066${text}\u2069`;
  }

  return {
    lang,
    dir: info.dir,
    locale,
    t: (key, ...params) => tk(key, params[0]),
    tk,
    parts,
    has: (key) => resolve(key).origin !== 'missing',
    resolve,
    number(value, format = {}) {
      try {
        const make = () => new Intl.NumberFormat(numberLocale, format);
        return kept(numberCache, numberLocale + JSON.stringify(format), make).format(value);
      } catch {
        return String(value);
      }
    },
    list(items, type = 'conjunction') {
      try {
        return kept(listCache, `${locale}|${type}`, () => listFormat(locale, type))(items);
      } catch {
        return items.join(', ');
      }
    },
    languageName: (code) => displayName(code, locale) ?? code,
  };
}

/** The heading of a report's column: the report's own word for it, else the word that all reports share. */
export function reportColumnLabel(
  translator: Translator,
  report: string,
  column: string,
  english?: string,
): string {
  const own = `reports.${report}.column.${column}`;
  return translator.has(own)
    ? translator.tk(own)
    : translator.tk(`reports.column.${column}`, undefined, english);
}
