/*
 * Checks what is sent to read, save, reset and import translated wordings, to add or remove
 * languages, and to set a user's language.
 */
import { z } from 'zod';
import { customLanguage, languageCode } from './parts.ts';

// Stored as typed, spaces included. The service validates it.
const wording = { lang: languageCode, key: z.string().max(200) };

/**
 * The cells of an import may be anything, but each row has to be an object: { lang: 5 } passes,
 * while a bare string in its place fails the whole import.
 */
export const i18nSchemas = {
  'i18n.overrides': () => z.object({ langs: z.array(languageCode).max(100).optional() }),
  'i18n.list': () => z.object({ lang: languageCode }),
  'i18n.save': () => z.object({ ...wording, text: z.string().nullish(), reviewed: z.boolean().optional() }),
  'i18n.reset': () => z.object(wording),
  // Invalid rows are counted, not refused.
  'i18n.import': () =>
    z.object({
      rows: z.array(
        z.object({
          lang: z.unknown().optional(),
          key: z.unknown().optional(),
          text: z.unknown().optional(),
          reviewed: z.unknown().optional(),
        }),
      ),
    }),
  'i18n.addLanguage': () => customLanguage,
  'i18n.removeLanguage': () => z.object({ code: languageCode }),
  'auth.setLanguage': () => z.object({ language: languageCode.or(z.literal('')).nullish() }),
};
