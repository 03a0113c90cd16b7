const SYMBOLS: ReadonlyMap<string, string> = new Map([
  ['USD', '$'],
  ['EUR', '€'],
  ['GBP', '£'],
  ['NGN', '₦'],
  ['GHS', 'GH₵'],
  ['KES', 'KSh'],
  ['ZAR', 'R'],
  ['INR', '₹'],
  ['JPY', '¥'],
  ['CNY', '¥'],
  ['MAD', 'DH'],
  ['MXN', 'MX$'],
  ['PKR', '₨'],
  ['AED', 'د.إ'],
  ['SAR', '﷼'],
  ['CAD', 'CA$'],
  ['AUD', 'A$'],
  ['XOF', 'CFA'],
  ['XAF', 'FCFA'],
  ['TZS', 'TSh'],
  ['UGX', 'USh'],
  ['RWF', 'RF'],
  ['EGP', 'E£'],
  ['BRL', 'R$'],
  ['PHP', '₱'],
  ['BDT', '৳'],
]);

/** What stands before an amount; the code and a blank for a currency without a symbol here. */
export function symbolFor(currency: string): string {
  return SYMBOLS.get(currency) ?? `${currency} `;
}

/** How many digits the currency's minor unit takes; 2 for one that the locale services don't know. */
export function decimalsOf(currency: string): number {
  try {
    const format = new Intl.NumberFormat('en', { style: 'currency', currency });
    return format.resolvedOptions().maximumFractionDigits ?? 2;
  } catch {
    return 2;
  }
}

/**
 * Points give 1 % of a sale back in every currency: one for each hundred minor units, and worth one. A point for each
 * shilling would give back all of it where the shilling has no cents.
 */
export function startingPoints(currency: string) {
  return { points_per_currency_unit: 10 ** (decimalsOf(currency) - 2), redemption_value: 1 };
}
