import { useSyncExternalStore } from 'react';
import { loadLanguage, onCatalogueChange } from '../../shared/i18n/catalogues.ts';
import { type CustomLanguage, languageInfo } from '../../shared/i18n/languages.ts';
import { createTranslator, type OverrideMap, type Translator } from '../../shared/i18n/translator.ts';
import { call } from './calls.ts';

type LanguageState = {
  /** From the settings and the signed-in user. */
  lang: string;
  /** Chosen in this window before sign-in; overrides `lang`. */
  chosen?: string;
  custom: readonly CustomLanguage[];
  timeZone?: string;
  region?: string;
  overrides: OverrideMap;
  translator: Translator;
};

/** The settings that the translator depends on. */
export type LanguageSettings = {
  language?: string | null;
  custom_languages?: readonly CustomLanguage[];
  timezone?: string | null;
  locale?: string | null;
};

type Speaker = { language?: string | null };

const NONE: readonly CustomLanguage[] = [];

let state: LanguageState = {
  lang: 'en',
  custom: NONE,
  overrides: {},
  translator: createTranslator({ lang: 'en' }),
};
const subscribers = new Set<() => void>();

/** Applies the changed fields, rebuilds the translator and notifies its subscribers. */
function rebuild(patch: Partial<Omit<LanguageState, 'translator'>>): void {
  const next = { ...state, ...patch };
  const lang = next.chosen ?? next.lang;
  const { custom, timeZone, region, overrides } = next;
  const translator = createTranslator({ lang, custom, timeZone, region, overrides, isolates: true });
  state = { ...next, translator };
  if (typeof document !== 'undefined') {
    const root = document.documentElement;
    root.lang = translator.locale;
    root.dir = translator.dir;
    root.dataset.script = languageInfo(lang, custom).script;
  }
  for (const subscriber of [...subscribers]) subscriber();
  if (lang !== 'en') void loadLanguage(lang);
}

onCatalogueChange(() => rebuild({}));

function subscribe(subscriber: () => void): () => void {
  subscribers.add(subscriber);
  return () => void subscribers.delete(subscriber);
}

/** The window's translator, for code outside components. */
export function currentT(): Translator {
  return state.translator;
}

/** The window's translator. The component renders again when the language or the shop's wording changes. */
export function useT(): Translator {
  return useSyncExternalStore(subscribe, currentT, currentT);
}

export function currentLanguage(): string {
  return state.chosen ?? state.lang;
}

/** The user's language, else the business's, else English. */
export function uiLanguageFor(settings?: LanguageSettings | null, session?: Speaker | null): string {
  return session?.language || settings?.language || 'en';
}

export function applyLanguage(settings?: LanguageSettings | null, session?: Speaker | null): void {
  const lang = uiLanguageFor(settings, session);
  const custom = settings?.custom_languages ?? NONE;
  const timeZone = settings?.timezone || undefined;
  const region = settings?.locale || undefined;
  const isSame =
    lang === state.lang && custom === state.custom && timeZone === state.timeZone && region === state.region;
  if (!isSame) rebuild({ lang, custom, timeZone, region });
}

/** Switches to the language chosen before sign-in, or without one back to that of the settings. */
export function chooseLanguage(lang?: string): void {
  rebuild({ chosen: lang || undefined });
}

/** Applies one of the shop's text overrides at once. An empty text removes it. */
export function applyOverride(lang: string, key: string, text?: string | null): void {
  const wording = { ...state.overrides[lang] };
  if (text) wording[key] = text;
  else delete wording[key];
  rebuild({ overrides: { ...state.overrides, [lang]: wording } });
}

/** Fetches the shop's text overrides. On failure the window keeps the ones that it has. */
export async function refreshOverrides(): Promise<void> {
  const overrides = await call('i18n.overrides').catch(() => null);
  if (overrides) rebuild({ overrides });
}
