/*
 * Connects the wording and language channels to the functions that do the work, and wraps their
 * results in the answer that each channel promises. Changing the shop's wording or languages takes
 * one shared permission, while reading the overrides takes no sign-in.
 */
import { handle } from '../../ipc/registry.ts';
import { addLanguage, removeLanguage, setUserLanguage } from './languages.ts';
import { importOverrides, listOverrides, overrideMap, resetOverride, saveOverride } from './wording.ts';

const manage = { permission: 'translations.manage' } as const;

export function registerI18nHandlers(): void {
  // The sign-in screen speaks the shop's words too.
  handle('i18n.overrides', { public: true }, (ctx, { langs }) => overrideMap(ctx.db, langs));
  handle('i18n.list', manage, (ctx, { lang }) => listOverrides(ctx.serviceContext(), lang));
  handle('i18n.save', manage, (ctx, input) => ({ row: saveOverride(ctx.serviceContext(), input) }));
  handle('i18n.reset', manage, (ctx, { lang, key }) => {
    resetOverride(ctx.serviceContext(), lang, key);
    return { ok: true } as const;
  });
  handle('i18n.import', manage, (ctx, { rows }) => importOverrides(ctx.serviceContext(), rows));
  handle('i18n.addLanguage', manage, (ctx, language) => ({
    settings: addLanguage(ctx.serviceContext(), language),
  }));
  handle('i18n.removeLanguage', manage, (ctx, { code }) => ({
    settings: removeLanguage(ctx.serviceContext(), code),
  }));
  handle('auth.setLanguage', {}, (ctx, { language }) => {
    // A language that is left out becomes null, which clears the person's own choice.
    setUserLanguage(ctx.serviceContext(), language ?? null);
    // The choice was written to the user's row, so the session must be read again or the answer
    // would still carry the former language.
    ctx.refreshSessionFromDb();
    return { session: ctx.session };
  });
}
