import type { AmountNotation } from '../typedNumbers.ts';
import { kept } from './kept.ts';
import { usableLocale } from './usableLocale.ts';

const commas = new Map<string, boolean>();

/** Whether a half is written as "0,5" there. */
export function writesDecimalComma(locale: string | null | undefined): boolean {
  const tag = usableLocale(locale);
  return kept(commas, tag, () => new Intl.NumberFormat(tag).format(0.5).includes(','));
}

/** How the business with these settings writes its amounts. */
export function amountNotationOf(settings: { decimal_places: number; locale: string }): AmountNotation {
  return { decimals: settings.decimal_places, decimalComma: writesDecimalComma(settings.locale) };
}
