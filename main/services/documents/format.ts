/** Figures and small facts as every document writes them. */

import { writesDecimalComma } from '../../../shared/i18n/amountNotation.ts';
import { formatMoney } from '../../../shared/money.ts';
import { roundTo } from '../../../shared/rounding.ts';
import { LAYBY_METHOD_CODE } from '../../../shared/settings/paymentMethods.ts';
import { parseJson } from '../../json.ts';

export type DocumentCurrency = { symbol: string; decimals: number; locale?: string; timeZone?: string };

/** Minor units as money, the symbol directly in front. */
export function fmt(amount: number, { symbol, decimals, locale }: DocumentCurrency): string {
  return formatMoney(amount, { symbol, decimals, locale: locale || 'en' });
}

/** A quantity with at most three decimals, after the same mark as in the prices beside it: 1.234 kg would be a ton. */
export function qty(quantity: number, locale: string | undefined): string {
  const text = String(roundTo(quantity, 3));
  return writesDecimalComma(locale) ? text.replace('.', ',') : text;
}

/** What a payment was made with: the whole number of a lay-by, and of anything else what `maskReference` leaves. */
export function paymentReference(payment: { method_code?: string; reference: string | null }): string {
  return payment.method_code === LAYBY_METHOD_CODE
    ? (payment.reference ?? '')
    : maskReference(payment.reference);
}

/** A payment's reference may be a card number, so a long one shows only its end. */
export function maskReference(reference: string | null | undefined): string {
  const text = reference?.trim() ?? '';
  return text.length > 6 ? `••••${text.slice(-4)}` : text;
}

/** A line's stored modifiers as "Oat milk +$0.50, No sugar". Without `price`, the names alone. */
export function modifierSummary(json: string | null | undefined, price?: (amount: number) => string): string {
  const modifiers = parseJson(json);
  if (!Array.isArray(modifiers)) return '';
  return modifiers
    .filter((modifier) => typeof modifier?.name === 'string')
    .map((modifier) =>
      price && modifier.price ? `${modifier.name} +${price(modifier.price)}` : modifier.name,
    )
    .join(', ');
}

/** The tax of the lines that carry any, added up for each rate, lowest rate first. */
export function taxByRate(
  lines: readonly { tax_rate: number; tax_amount: number }[],
): { rate: number; amount: number }[] {
  const taxed = lines.filter((line) => line.tax_amount !== 0);
  return [...Map.groupBy(taxed, (line) => line.tax_rate)]
    .map(([rate, group]) => ({ rate, amount: group.reduce((sum, line) => sum + line.tax_amount, 0) }))
    .sort((a, b) => a.rate - b.rate);
}

/** The name of the PDF file of a document with this title. */
export function fileName(title: string): string {
  const printable = [...title].filter((character) => character >= ' ').join('');
  const clean = printable.replace(/[\\/:*?"<>|\s]+/g, ' ').trim();
  return `${[...clean].slice(0, 80).join('') || 'Document'}.pdf`;
}
