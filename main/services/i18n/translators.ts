import { createTranslator, type Translator } from '../../../shared/i18n/translator.ts';
import type { SessionUser } from '../../../shared/session.ts';
import type { NodeSqliteDriver } from '../../db/driver.ts';
import { getSettings } from '../settings/settings.ts';
import { overrideMap } from './wording.ts';

/** For everything that is printed or sent: the business decides how it speaks, whoever stands at the till. */
export function documentTranslator(db: NodeSqliteDriver): Translator {
  const { document_language, language } = getSettings(db);
  return translatorFor(db, document_language || language || 'en');
}

/** For what the main process shows by itself, such as native dialogs and menus. */
export function screenTranslator(
  db: NodeSqliteDriver,
  person: Pick<SessionUser, 'language'> | null,
): Translator {
  return translatorFor(db, person?.language || getSettings(db).language || 'en');
}

/** Made anew as soon as the settings or the shop's wording change. */
function translatorFor(db: NodeSqliteDriver, lang: string): Translator {
  return db.remember(`translator ${lang}`, () => {
    const { custom_languages: custom, timezone } = getSettings(db);
    return createTranslator({
      lang,
      custom,
      timeZone: timezone || undefined,
      overrides: overrideMap(db, [lang]),
    });
  });
}
