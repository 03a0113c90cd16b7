import { kept } from '../i18n/kept.ts';
import { headingName } from '../i18n/labelFinder.ts';
import { usableLocale } from '../i18n/usableLocale.ts';

/** What people write for their currency where nobody else does. */
const SPOKEN: Record<string, readonly string[]> = {
  USD: ['US$'],
  GHS: ['GH¢'],
  NGN: ['N'],
  INR: ['Rs'],
  PKR: ['Rs'],
  CNY: ['元'],
  XOF: ['F', 'CFA', 'FCFA'],
  XAF: ['F', 'CFA', 'FCFA'],
};

const CODES: ReadonlySet<string> = new Set(Intl.supportedValuesOf('currency'));

export type OwnCurrency = ReturnType<typeof ownCurrencyOf>;

/** Tells the currency of the business from others in the headings and amounts of its files. */
export function ownCurrencyOf(settings: { currency: string; currency_symbol: string; locale: string }) {
  const { currency, currency_symbol } = settings;
  // A business may call its currency "CFA".
  const isCode = CODES.has(currency);
  const shown = (isCode ? ['en', usableLocale(settings.locale)] : []).flatMap((locale) =>
    (['symbol', 'narrowSymbol', 'name'] as const).map((currencyDisplay) =>
      new Intl.NumberFormat(locale, { style: 'currency', currency, currencyDisplay })
        .formatToParts(1)
        .flatMap(({ type, value }) => (type === 'currency' ? value : []))
        .join(''),
    ),
  );
  const written = [currency, currency_symbol, ...shown, ...(SPOKEN[currency] ?? [])];
  const signs = written.join(' ').normalize('NFKC');
  const words = written.map(headingName).filter(Boolean);

  const plain = new Map<string, string>();
  /** "Price (USD)" as "price" where that is the currency. */
  const withoutIt = (heading: string): string =>
    kept(plain, heading, () => {
      const name = headingName(heading);
      // The N in "S/N" is no naira.
      const isIt = (word: string) => name.endsWith(`_${word}`) && (word.length > 1 || /[()]/.test(heading));
      const word = words.find(isIt);
      return word ? name.slice(0, -word.length - 1) : heading;
    });

  /** Whether an amount has the sign or the code of another currency. */
  function isOther(amount: string): boolean {
    const found = amount.normalize('NFKC').match(/US ?\$|\p{Sc}|(?<!\p{L})[A-Z]{3}(?!\p{L})/gu) ?? [];
    return found
      .map((sign) => sign.replace(' ', ''))
      .some((sign) => !signs.includes(sign) && (!/^[A-Z]+$/.test(sign) || CODES.has(sign)));
  }

  return {
    withoutIt,
    /** The first of these headings and amounts with another currency, as people read it. */
    findOther(headings: readonly string[], amounts: readonly string[]): string | undefined {
      const heading = headings.find((written) => isOther(written.toUpperCase()));
      return heading?.replaceAll('_', ' ') ?? amounts.find(isOther);
    },

    withoutItIn<Cell>(row: Readonly<Record<string, Cell>>): Record<string, Cell> {
      const plain = (heading: string) => (withoutIt(heading) in row ? heading : withoutIt(heading));
      return Object.fromEntries(Object.entries(row).map(([heading, cell]) => [plain(heading), cell]));
    },
  };
}
