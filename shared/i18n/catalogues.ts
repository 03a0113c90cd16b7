import { MADE_UP, SHIPPED } from '../locales/shipped.ts';
import { englishCatalogue, type MessageCatalogue } from './english.ts';
import { primaryTag } from './languages.ts';

/** What is known about the shipped texts of a language. */
export type CatalogueMeta = {
  language?: string;
  machine_translated?: boolean;
  translator?: string;
  note?: string;
  /** Keys whose shipped text a person has checked. */
  reviewed?: readonly string[];
};

export type CatalogueLoader = () => Promise<{ messages: MessageCatalogue; meta: CatalogueMeta }>;

const catalogues = new Map<string, MessageCatalogue>([['en', englishCatalogue()]]);
const metas = new Map<string, CatalogueMeta>([['en', { language: 'en', machine_translated: false }]]);
const pending = new Map<string, Promise<boolean>>();
const listeners = new Set<() => void>();

/** The catalogue of a language, else the one of its primary tag: "fr" for "fr-CA". Never starts a load. */
export function catalogueFor(lang: string): MessageCatalogue | undefined {
  return catalogues.get(lang) ?? catalogues.get(primaryTag(lang));
}

export function metaFor(lang: string): CatalogueMeta | undefined {
  return metas.get(lang) ?? metas.get(primaryTag(lang));
}

export function registerCatalogue(lang: string, messages: MessageCatalogue, meta: CatalogueMeta = {}): void {
  catalogues.set(lang, messages);
  metas.set(lang, meta);
  for (const listener of [...listeners]) listener();
}

/** Calls back after every registration, until the answered function is called. */
export function onCatalogueChange(listener: () => void): () => void {
  listeners.add(listener);
  return () => void listeners.delete(listener);
}

/** Whether the language's shipped texts are there now. Never rejects; a failed load is tried afresh next time. */
export function loadLanguage(lang: string, loaders = SHIPPED): Promise<boolean> {
  const tag = primaryTag(lang);
  if (catalogues.has(tag)) return Promise.resolve(true);
  const underWay = pending.get(tag);
  if (underWay) return underWay;
  const loader = loaders.get(tag) ?? MADE_UP.get(tag);
  if (!loader) return Promise.resolve(false);
  const load = loader()
    .then(({ messages, meta }) => {
      registerCatalogue(tag, messages, meta);
      return true;
    })
    .catch(() => false)
    .finally(() => pending.delete(tag));
  pending.set(tag, load);
  return load;
}
