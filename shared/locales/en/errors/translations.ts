/**
 * Refusals for edits to the wording itself. The 4,000 limit is plain text here, so a changed limit
 * needs this changed too.
 */
export const errorsTranslations = {
  'errors.translations.bad_language':
    '“{code}” is not a language code. Use two or three letters, such as yo.',
  'errors.translations.unknown_key': 'There is no message called “{key}”.',
  'errors.translations.too_long': 'That wording is too long. Use at most 4,000 characters.',
  'errors.translations.builtin_language': '{name} comes with Zorvaline and cannot be removed.',
} as const;
