import { createTranslator, type Translator } from '../../../shared/i18n/translator.ts';
import type { NodeSqliteDriver } from '../../db/driver.ts';
import { getSettings } from '../settings/settings.ts';
import { loadShippedTexts } from './shippedTexts.ts';
import { overrideMap } from './wording.ts';

/** Speaks a language with the shop's own wording and clock; made anew when one of them changes. */
export function translatorFor(db: NodeSqliteDriver, lang: string): Translator {
  loadShippedTexts(lang);
  return db.remember(`translator ${lang}`, () => {
    const { custom_languages, timezone, locale } = getSettings(db);
    return createTranslator({
      lang,
      custom: custom_languages,
      timeZone: timezone || undefined,
      region: locale,
      overrides: overrideMap(db, [lang]),
    });
  });
}

/** For whatever is printed or sent, whoever stands at the till. */
export function documentTranslator(db: NodeSqliteDriver): Translator {
  const { document_language, language } = getSettings(db);
  return translatorFor(db, document_language || language || 'en');
}
