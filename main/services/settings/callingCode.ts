type Place = readonly [code: string, countries: readonly string[], currencies?: readonly string[]];

const PLACES: readonly Place[] = [
  ['234', ['ng', 'nigeria'], ['NGN']],
  ['233', ['gh', 'ghana'], ['GHS']],
  ['254', ['ke', 'kenya'], ['KES']],
  ['27', ['za', 'south africa'], ['ZAR']],
  ['256', ['ug', 'uganda'], ['UGX']],
  ['255', ['tz', 'tanzania'], ['TZS']],
  ['250', ['rw', 'rwanda'], ['RWF']],
  ['237', ['cm', 'cameroon']],
  ['221', ['sn', 'senegal']],
  ['225', ['ci', 'côte d’ivoire', "côte d'ivoire"]],
  ['20', ['eg', 'egypt'], ['EGP']],
  ['212', ['ma', 'morocco'], ['MAD']],
  ['44', ['gb', 'uk', 'united kingdom'], ['GBP']],
  ['1', ['us', 'usa', 'united states', 'ca', 'canada'], ['USD', 'CAD']],
  ['91', ['in', 'india'], ['INR']],
  ['971', ['ae', 'united arab emirates'], ['AED']],
  ['966', ['sa', 'saudi arabia'], ['SAR']],
  ['260', ['zm', 'zambia'], ['ZMW']],
  ['263', ['zw', 'zimbabwe']],
  ['251', ['et', 'ethiopia'], ['ETB']],
  ['229', ['bj', 'benin']],
  ['228', ['tg', 'togo']],
  ['33', ['fr', 'france']],
  ['34', ['es', 'spain']],
  ['351', ['pt', 'portugal']],
  ['55', ['br', 'brazil'], ['BRL']],
  ['86', ['cn', 'china'], ['CNY']],
];

/**
 * The calling code of the business's telephone numbers, without "+". The dollar is the currency that a business
 * starts with and is used in many countries, so beside a country that isn't listed it tells nothing.
 */
export function callingCode(
  country: string | null | undefined,
  currency: string | null | undefined,
): string | null {
  const place = country?.trim().toLowerCase();
  const known = PLACES.find(([, countries]) => place && countries.includes(place));
  if (known) return known[0];
  const money = currency?.trim().toUpperCase();
  if (!money || (place && money === 'USD')) return null;
  return PLACES.find(([, , currencies]) => currencies?.includes(money))?.[0] ?? null;
}
