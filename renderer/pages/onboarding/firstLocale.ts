import { foldName } from '../../../shared/fold.ts';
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
  const names = [language, 'en'].map((tag) => new Intl.DisplayNames([tag], { type: 'region' }));
  const typed = foldName(country.trim());
  const isTyped = (region: string) =>
    foldName(region) === typed || names.some((inOne) => foldName(inOne.of(region) ?? region) === typed);
  const here = [
    LOCALE_TAGS.flatMap((tag) => regionOf(tag) ?? []).find(isTyped),
    currency === 'USD' ? undefined : currency.slice(0, 2),
  ];
  // Most computers are set up as American ones, and elsewhere the day stands before the month.
  const isAbroad = here.some((region) => region && region !== 'US');
  const computers = computerLocales.map(regionOf).filter((region) => !isAbroad || region !== 'US');
  const tags = [
    ...[...here, ...computers].map((region) => `${language}-${region}`),
    ...(isAbroad ? [`${language}-001`] : []),
    language,
  ];
  return tags.find((tag) => LOCALE_TAGS.includes(tag) && hasWesternDigits(tag)) ?? 'en';
}

const regionOf = (tag: string) => tag.split('-').find((part) => /^[A-Z]{2}$/.test(part));

/** Amounts are typed in 0-9 in every language; other digits are for the shop to choose. */
function hasWesternDigits(tag: string): boolean {
  return new Intl.NumberFormat(tag).resolvedOptions().numberingSystem === 'latn';
}
