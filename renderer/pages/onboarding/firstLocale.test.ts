/*
 * Pins down which locale a new business starts with for a given language, country, currency and
 * computer.
 */
import { expect, test } from 'vitest';
import { firstLocale } from './firstLocale.ts';

// A typed country beats the currency, as Ireland does with EUR. USD points nowhere, so there the
// computer decides.
test.each([
  ['en', '', 'GBP', 'en-US', 'en-GB'],
  ['en', ' ireland ', 'EUR', 'en-US', 'en-IE'],
  ['en', '', 'USD', 'en-GB', 'en-GB'],
  ['en', 'USA', 'USD', 'en-US', 'en-US'],
  ['en', "Cote d'Ivoire", 'USD', 'en-US', 'en-001'],
  ['en', '', 'EGP', 'en-US', 'en-001'],
  ['fr', 'Senegal', 'XOF', 'en-US', 'fr-SN'],
  ['fr', '', 'EUR', 'en-US', 'fr'],
  ['ar', '', 'MAD', 'en-US', 'ar-MA'],
])('%s in "%s" with %s on an %s computer starts with %s', (language, country, currency, computer, locale) => {
  expect(firstLocale(language, { country, currency }, [computer])).toBe(locale);
});
