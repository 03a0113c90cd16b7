import { useSyncExternalStore } from 'react';
import { loadLanguage, onCatalogueChange } from '../../shared/i18n/catalogues.ts';
import { type CustomLanguage, languageInfo } from '../../shared/i18n/languages.ts';
import { createTranslator, type OverrideMap, type Translator } from '../../shared/i18n/translator.ts';
import { call } from './calls.ts';

type LanguageState = {
  /** What the settings and the signed-in person give. */
  lang: string;
  /** Picked on this window before anybody signed in; goes before `lang`. */
  chosen?: string;
  custom: readonly CustomLanguage[];
  timeZone?: string;
  overrides: OverrideMap;
  translator: Translator;
};

/** The settings that decide how a window speaks. */
export type LanguageSettings = {
  language?: string | null;
  custom_languages?: readonly CustomLanguage[];
  timezone?: string | null;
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

/** Takes the changed fields and builds the translator anew: every text on the screen follows. */
function rebuild(patch: Partial<Omit<LanguageState, 'translator'>>): void {
  const next = { ...state, ...patch };
  const lang = next.chosen ?? next.lang;
  const { custom, timeZone, overrides } = next;
  const translator = createTranslator({ lang, custom, timeZone, overrides, isolates: true });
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

/** The window's translator. A component that reads it is drawn again when the language or the wording changes. */
export function useT(): Translator {
  return useSyncExternalStore(subscribe, currentT, currentT);
}

export function currentLanguage(): string {
  return state.chosen ?? state.lang;
}

/** The person's own language, else the business's, else English. */
export function uiLanguageFor(settings?: LanguageSettings | null, session?: Speaker | null): string {
  return session?.language || settings?.language || 'en';
}

export function applyLanguage(settings?: LanguageSettings | null, session?: Speaker | null): void {
  const lang = uiLanguageFor(settings, session);
  const custom = settings?.custom_languages ?? NONE;
  const timeZone = settings?.timezone || undefined;
  if (lang === state.lang && custom === state.custom && timeZone === state.timeZone) return;
  rebuild({ lang, custom, timeZone });
}

/** Speaks the language picked before sign-in, or with none goes back to the one that the settings give. */
export function chooseLanguage(lang?: string): void {
  rebuild({ chosen: lang || undefined });
}

/** Lays one wording of the shop over the messages at once, or takes it away with an empty text. */
export function applyOverride(lang: string, key: string, text?: string | null): void {
  const wording = { ...state.overrides[lang] };
  if (text) wording[key] = text;
  else delete wording[key];
  rebuild({ overrides: { ...state.overrides, [lang]: wording } });
}

/** Fetches the shop's wording. Where that fails, the window keeps the words it has. */
export async function refreshOverrides(): Promise<void> {
  const overrides = await call('i18n.overrides').catch(() => null);
  if (overrides) rebuild({ overrides });
}
