import { fold } from '../../../shared/fold.ts';
import { primaryTag } from '../../../shared/i18n/languages.ts';
import { LOCALE_TAGS } from '../../../shared/i18n/localeTags.ts';

/**
 * The format for numbers and dates that a new business starts with: its language, as written in its country. That is
 * the country typed, else the currency's, else the computer's. The dollar says nothing, since it is the default.
 */
export function firstLocale(
  language: string,
  { country, currency }: { country: string; currency: string },
  computerLocales: readonly string[],
): string {
  const regionOf = (tag: string) => tag.split('-').find((part) => /^[A-Z]{2}$/.test(part));
  const regions = LOCALE_TAGS.filter((tag) => primaryTag(tag) === language).flatMap(
    (tag) => regionOf(tag) ?? [],
  );
  const names = [language, 'en'].map((tag) => new Intl.DisplayNames([tag], { type: 'region' }));
  const typed = fold(country.trim());
  const candidates = [
    regions.find(
      (region) => fold(region) === typed || names.some((inOne) => fold(inOne.of(region) ?? region) === typed),
    ),
    currency === 'USD' ? undefined : currency.slice(0, 2),
    ...computerLocales.map(regionOf),
  ];
  const tags = [...candidates.map((region) => `${language}-${region}`), language];
  return tags.find((tag) => LOCALE_TAGS.includes(tag) && hasWesternDigits(tag)) ?? 'en';
}

/** Amounts are typed in 0-9 in every language; other digits are for the shop to choose. */
function hasWesternDigits(tag: string): boolean {
  return new Intl.NumberFormat(tag).resolvedOptions().numberingSystem === 'latn';
}
