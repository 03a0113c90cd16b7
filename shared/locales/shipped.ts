import type { CatalogueLoader } from '../i18n/catalogues.ts';
import type { Texts } from './texts.ts';

/** The windows' bundle unpacks the texts, and makes a map of them. */
type LoadedTexts = Texts | Map<string, string>;

export function shippedCatalogue(language: string, texts: LoadedTexts): Awaited<ReturnType<CatalogueLoader>> {
  const messages = texts instanceof Map ? texts : new Map(Object.entries(texts));
  return { messages, meta: { language, machine_translated: true } };
}

function machineTranslated(
  language: string,
  load: () => Promise<{ texts: LoadedTexts | Promise<LoadedTexts> }>,
): [string, CatalogueLoader] {
  return [language, async () => shippedCatalogue(language, await (await load()).texts)];
}

/**
 * The languages other than English whose texts ship with the program, each read only when somebody needs it.
 * A language of the language list that is not here yet speaks English and the shop's own wording.
 */
export const SHIPPED: ReadonlyMap<string, CatalogueLoader> = new Map([
  machineTranslated('fr', () => import('./fr/index.ts')),
  machineTranslated('pt', () => import('./pt/index.ts')),
  machineTranslated('es', () => import('./es/index.ts')),
  machineTranslated('zh', () => import('./zh/index.ts')),
  machineTranslated('hi', () => import('./hi/index.ts')),
  machineTranslated('sw', () => import('./sw/index.ts')),
  machineTranslated('ha', () => import('./ha/index.ts')),
  machineTranslated('ar', () => import('./ar/index.ts')),
]);

function madeUp(language: string, dir: 'ltr' | 'rtl'): [string, CatalogueLoader] {
  const loader: CatalogueLoader = async () => {
    const { testCatalogue } = await import('../i18n/testLanguage.ts');
    return { messages: testCatalogue(dir), meta: { language } };
  };
  return [language, loader];
}

/** Those that only developers are offered. */
export const MADE_UP: ReadonlyMap<string, CatalogueLoader> = new Map([
  madeUp('qps', 'ltr'),
  madeUp('qpr', 'rtl'),
]);
