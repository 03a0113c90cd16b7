import { expect, test } from 'vitest';
import { type CatalogueLoader, catalogueFor, loadLanguage, onCatalogueChange } from './catalogues.ts';
import { msg } from './descriptor.ts';
import { english, englishCatalogue, englishOf } from './english.ts';
import { fontStackFor } from './fonts.ts';
import {
  availableLanguages,
  detectLanguage,
  displayName,
  languageInfo,
  offerTestLanguages,
  safeLocale,
} from './languages.ts';
import { LOCALE_TAGS } from './localeTags.ts';
import { messageProblem } from './syntax.ts';
import { disguise } from './testLanguage.ts';
import { createTranslator } from './translator.ts';

/** A language that is read once it is asked for, and fails the first `failures` times. */
function shipped(tag: string, texts: Record<string, string>, failures = 0) {
  let reads = 0;
  const loader: CatalogueLoader = async () => {
    reads += 1;
    if (reads <= failures) throw new Error('cannot be read');
    return { messages: new Map(Object.entries(texts)), meta: { language: tag } };
  };
  return { loaders: new Map([[tag, loader]]), reads: () => reads };
}

test('a text comes from the shop, then the language, then the shop’s English, then English', async () => {
  const overrides = {
    fr: { 'common.actions.save': 'Garder', 'common.actions.close': '' },
    en: { 'common.actions.edit': 'Change', 'common.actions.save': 'Keep' },
  };
  const french = createTranslator({ lang: 'fr-CA', overrides });
  const englishSpeaker = createTranslator({ lang: 'en-GB', overrides });
  expect(french.resolve('common.actions.close')).toEqual({ text: 'Close', origin: 'english' });

  const { loaders } = shipped('fr', { 'common.actions.close': 'Fermer', 'common.actions.delete': '' });
  expect(await loadLanguage('fr-CA', loaders)).toBe(true);

  expect(french.resolve('common.actions.save')).toEqual({ text: 'Garder', origin: 'override' });
  expect(french.resolve('common.actions.close')).toEqual({ text: 'Fermer', origin: 'catalogue' });
  expect(french.resolve('common.actions.edit')).toEqual({ text: 'Change', origin: 'english-override' });
  expect(french.resolve('common.actions.delete')).toEqual({ text: 'Delete', origin: 'english' });
  expect(englishSpeaker.resolve('common.actions.edit')).toEqual({ text: 'Change', origin: 'override' });
  expect(englishSpeaker.resolve('common.actions.close')).toEqual({ text: 'Close', origin: 'catalogue' });
  expect(english('common.actions.edit')).toBe('Edit');
});

test('wording of a regional language stands in place of its primary language’s', () => {
  const fr = { 'common.actions.save': 'Garder' };
  expect(createTranslator({ lang: 'fr-CA', overrides: { fr } }).t('common.actions.save')).toBe('Garder');
  expect(createTranslator({ lang: 'fr-CA', overrides: { fr, 'fr-CA': {} } }).t('common.actions.save')).toBe(
    'Save',
  );
});

test('a key found nowhere is shown as its fallback or itself, and reported', () => {
  const missing: string[] = [];
  const { tk, has } = createTranslator({
    lang: 'sw',
    onMissing: (key, lang) => missing.push(`${lang} ${key}`),
  });
  expect(tk('reports.x.title', { count: 3 }, '{count} rows')).toBe('3 rows');
  expect(tk('constructor')).toBe('constructor');
  expect(has('toString')).toBe(false);
  expect(missing).toEqual(['sw reports.x.title', 'sw constructor']);
});

test('descriptors keep the parameters that they were given', () => {
  expect(msg('common.actions.save')).toEqual({ key: 'common.actions.save' });
  expect(msg('common.actions.save', {})).toEqual({ key: 'common.actions.save', params: {} });
  expect(englishOf(msg('common.items', { count: 1 }))).toBe('1 item');
  expect(englishOf('As it {is}')).toBe('As it {is}');
});

test('numbers use the digits 0-9 in every language unless its own are asked for', () => {
  const arabic = createTranslator({ lang: 'ar-EG' });
  expect(arabic.number(1500, { useGrouping: false })).toBe('1500');
  expect(arabic.t('common.items', { count: 1500 })).toMatch(/1.?500/);
  expect(createTranslator({ lang: 'ar-EG', digits: 'native' }).number(5)).toBe('٥');
  expect(arabic.number(5, { style: 'currency' })).toBe('5');
  expect(createTranslator({ lang: 'en' }).list(['a', 'b', 'c'])).toBe('a, b, and c');
});

test('numbers are written as the business writes them where it speaks the same language', () => {
  const half = (lang: string, region?: string) => createTranslator({ lang, region }).number(12_345.5);
  expect(half('es', 'es-MX')).toBe('12,345.5');
  expect([half('es'), half('es', 'en-US'), half('es', 'nonsense!')]).toEqual(Array(3).fill('12.345,5'));
  expect(half('ar', 'ar-EG')).toMatch(/^[0-9]/);
});

test('a language loads once for all who ask, tells who listens, and is tried afresh after a failure', async () => {
  const pt = shipped('pt', { 'common.yes': 'Sim' }, 1);
  let told = 0;
  const stop = onCatalogueChange(() => {
    told += 1;
  });
  expect(await Promise.all([loadLanguage('pt', pt.loaders), loadLanguage('pt-BR', pt.loaders)])).toEqual([
    false,
    false,
  ]);
  expect([pt.reads(), told, catalogueFor('pt')]).toEqual([1, 0, undefined]);
  expect(await loadLanguage('pt', pt.loaders)).toBe(true);
  expect(await loadLanguage('pt', pt.loaders)).toBe(true);
  stop();
  expect([pt.reads(), told, catalogueFor('pt-BR')?.get('common.yes')]).toEqual([2, 1, 'Sim']);
  expect(await Promise.all([loadLanguage('en'), loadLanguage('de'), loadLanguage('')])).toEqual([
    true,
    false,
    false,
  ]);
});

test('languages that are not built in are described from what is known of them', () => {
  expect(languageInfo('fr')).toMatchObject({ native: 'Français', builtin: true, machine: true });
  expect(languageInfo('fr-CA')).toMatchObject({
    builtin: false,
    machine: false,
    script: 'latin',
    intl: 'fr-CA',
  });
  expect(languageInfo('ur-PK')).toMatchObject({ dir: 'rtl', script: 'arabic' });
  expect(languageInfo('yo', [{ code: 'yo', name: 'Ours', dir: 'rtl' }])).toMatchObject({
    name: 'Ours',
    dir: 'rtl',
  });
  expect(
    availableLanguages([
      { code: 'fr', name: 'x' },
      { code: 'yo', name: 'y' },
    ]).slice(9),
  ).toMatchObject([{ code: 'yo' }]);
  expect(detectLanguage(['de-DE', 'fr_CA', 'en-US'])).toBe('fr');
  expect(detectLanguage(['de-DE'])).toBe('en');
  expect([safeLocale(''), safeLocale('zh-hans'), displayName('zz', 'en')]).toEqual(['en', 'zh-Hans', null]);
  expect(new Set(LOCALE_TAGS).size).toBe(927);
});

test('a font stack gains the fonts of a script before its generic families', () => {
  expect(fontStackFor("'Segoe UI', Roboto, sans-serif", 'arabic')).toBe(
    "'Segoe UI', Roboto, 'Geeza Pro', 'SF Arabic', 'Noto Sans Arabic', 'Noto Naskh Arabic', Tahoma, Arial, sans-serif",
  );
  expect(fontStackFor('Inter ,x', 'latin')).toBe('Inter ,x');
  expect(fontStackFor('Inter', 'han')).toMatch(/^Inter, 'PingFang SC', .*, sans-serif$/);
});

test('the test language disguises every message and keeps what it does', async () => {
  const faults = [...englishCatalogue().values()]
    .map((text) => messageProblem(disguise(text)))
    .filter(Boolean);
  expect(faults).toEqual([]);
  offerTestLanguages();
  expect(await loadLanguage('qpr')).toBe(true);
  const { t, dir } = createTranslator({ lang: 'qpr' });
  expect(dir).toBe('rtl');
  expect(t('common.record.by', { name: 'Ada' })).toBe('\u200F⟦bý Ada~~~⟧\u200F');
  expect(t('common.items', { count: 2 })).toContain('2 îtémš');
});

test('on a screen that reads from right to left, English that stands in keeps its own direction', () => {
  const { t } = createTranslator({ lang: 'he', isolates: true, overrides: { he: { 'common.yes': 'כן' } } });
  expect(t('common.time.minutes_ago', { count: 5 })).toBe('\u20665 min ago\u2069');
  expect(t('common.yes')).toBe('כן');
  expect(createTranslator({ lang: 'he' }).t('common.no')).toBe('No');
});

test.each([
  ['−$39.40', '\u2068−$39.40\u2069'],
  ['+20 100 123 4567', '\u2068+20 100 123 4567\u2069'],
  ['Eggs (crate of 30)', '\u2068Eggs (crate of 30)\u2069'],
  ['\u2066$5\u2069', '\u2066$5\u2069'],
  ['أمينة يوسف', 'أمينة يوسف'],
  ['1,234.5', '1,234.5'],
])('among right-to-left words on a screen, %s keeps its order', (name, shown) => {
  const overrides = { he: { 'common.record.by': 'מאת {name}' } };
  expect(createTranslator({ lang: 'he', isolates: true, overrides }).t('common.record.by', { name })).toBe(
    `מאת ${shown}`,
  );
});
