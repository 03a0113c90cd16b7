import { msg } from '../../../shared/i18n/descriptor.ts';
import { BUILTIN_CODES, type CustomLanguage } from '../../../shared/i18n/languages.ts';
import type { AppSettings } from '../../../shared/settings/settings.ts';
import type { ServiceContext } from '../../context.ts';
import { updateRow } from '../../db/rows.ts';
import { invalid, requireUser } from '../../errors.ts';
import { audit } from '../audit/audit.ts';
import { getSettings, updateSettings } from '../settings/settings.ts';
import { checkLanguage } from './wording.ts';

/** Adds a language of the shop's own, or describes it anew. A built-in one is there already and stays as it is. */
export function addLanguage(ctx: ServiceContext, language: CustomLanguage): AppSettings {
  requireUser(ctx);
  checkLanguage(language.code);
  return ctx.db.transaction(() => {
    const kept = otherLanguages(ctx, language.code);
    audit(ctx, 'translations.language_added', 'settings', language.code, null, language);
    const added = BUILTIN_CODES.includes(language.code) ? kept : [...kept, language];
    return updateSettings(ctx, { custom_languages: added });
  });
}

/** Takes a language off the list. Its wording stays stored and returns with it. */
export function removeLanguage(ctx: ServiceContext, code: string): AppSettings {
  requireUser(ctx);
  if (BUILTIN_CODES.includes(code)) {
    throw invalid(msg('errors.translations.builtin_language', { name: code }));
  }
  return ctx.db.transaction(() => {
    audit(ctx, 'translations.language_removed', 'settings', code);
    return updateSettings(ctx, { custom_languages: otherLanguages(ctx, code) });
  });
}

function otherLanguages(ctx: ServiceContext, code: string): CustomLanguage[] {
  return getSettings(ctx.db).custom_languages.filter((language) => language.code !== code);
}

/** The language that the signed-in person sees, on every till; none follows the business. */
export function setUserLanguage(ctx: ServiceContext, code: string | null): void {
  const user = requireUser(ctx);
  if (code) checkLanguage(code);
  updateRow(ctx, 'users', user.id, { language: code || null });
}
