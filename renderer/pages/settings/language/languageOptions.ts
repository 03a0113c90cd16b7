import { availableLanguages, type CustomLanguage } from '../../../../shared/i18n/languages.ts';
import type { Translator } from '../../../../shared/i18n/translator.ts';

/** "Français — French": each language in its own name, and in the reader's language where that differs. */
export function languageOptions(translator: Translator, custom: readonly CustomLanguage[]) {
  return availableLanguages(custom).map(({ code, native }) => {
    const name = translator.languageName(code);
    return { value: code, label: name === native || name === code ? native : `${native} — ${name}` };
  });
}

/** With the code of a chosen language that is no longer on the list. */
export function withChosen(options: ReturnType<typeof languageOptions>, code: string | null) {
  if (!code || options.some(({ value }) => value === code)) return options;
  return [...options, { value: code, label: code }];
}
