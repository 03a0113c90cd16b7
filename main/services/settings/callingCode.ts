import { LANGUAGES } from '../../../shared/i18n/languages.ts';
import type { NodeSqliteDriver } from '../../db/driver.ts';
import { getSettings } from './settings.ts';

type Place = readonly [code: string, regions: readonly string[], currencies?: readonly string[]];

const PLACES: readonly Place[] = [
  ['234', ['NG'], ['NGN']],
  ['233', ['GH'], ['GHS']],
  ['254', ['KE'], ['KES']],
  ['27', ['ZA'], ['ZAR']],
  ['256', ['UG'], ['UGX']],
  ['255', ['TZ'], ['TZS']],
  ['250', ['RW'], ['RWF']],
  ['237', ['CM']],
  ['221', ['SN']],
  ['225', ['CI']],
  ['20', ['EG'], ['EGP']],
  ['212', ['MA'], ['MAD']],
  ['44', ['GB', 'UK'], ['GBP']],
  ['1', ['US', 'CA'], ['USD', 'CAD']],
  ['91', ['IN'], ['INR']],
  ['971', ['AE'], ['AED']],
  ['966', ['SA'], ['SAR']],
  ['260', ['ZM'], ['ZMW']],
  ['263', ['ZW']],
  ['251', ['ET'], ['ETB']],
  ['229', ['BJ']],
  ['228', ['TG']],
  ['33', ['FR']],
  ['34', ['ES']],
  ['351', ['PT']],
  ['55', ['BR'], ['BRL']],
  ['86', ['CN'], ['CNY']],
];

/** What people also call these countries. */
const OTHER_NAMES = [
  ['usa', '1'],
  ['uae', '971'],
  ['ivory coast', '225'],
] as const;

/** A country's name as people type it: without regard to case, accents and apostrophes. */
function plain(name: string): string {
  return name
    .normalize('NFD')
    .replace(/\p{M}/gu, '')
    .replace(/[^\p{L}]+/gu, ' ')
    .trim()
    .toLowerCase();
}

let codes: ReadonlyMap<string, string> | undefined;

/** The calling codes by the countries' names in every language of the program, and by their short codes. */
function codesByName(): ReadonlyMap<string, string> {
  if (codes) return codes;
  const known = new Map<string, string>(OTHER_NAMES);
  const names = LANGUAGES.map(({ intl }) => new Intl.DisplayNames(intl, { type: 'region' }));
  for (const [code, regions] of PLACES) {
    for (const region of regions) {
      known.set(plain(region), code);
      for (const name of names) known.set(plain(name.of(region) ?? region), code);
    }
  }
  codes = known;
  return known;
}

/**
 * The calling code of the business's telephone numbers, without "+". The dollar is the currency that a business
 * starts with and is used in many countries, so beside a country that isn't listed it tells nothing.
 */
export function callingCode(
  country: string | null | undefined,
  currency: string | null | undefined,
): string | null {
  const place = plain(country ?? '');
  const known = codesByName().get(place);
  if (known) return known;
  const money = currency?.trim().toUpperCase();
  if (!money || (place && money === 'USD')) return null;
  return PLACES.find(([, , currencies]) => currencies?.includes(money))?.[0] ?? null;
}

export function businessCallingCode(db: NodeSqliteDriver): string | null {
  const organization = db
    .prepare<{ country: string | null }>('SELECT country FROM organizations ORDER BY id LIMIT 1')
    .get();
  return callingCode(organization?.country, getSettings(db).currency);
}
