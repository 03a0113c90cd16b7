/** What the locale services know of currencies and languages, as the screens offer it. Each list is built once. */

export type RegionOption = { value: string; label: string; hint?: string; keywords?: string };

export type CurrencyInfo = {
  code: string;
  /** In English, like the names of every list here. */
  name: string;
  /** "$". */
  symbol: string;
  /** "US$", where the short one is not enough. */
  wideSymbol: string;
  decimals: number;
};

function once<Value>(build: () => Value): () => Value {
  let built: { value: Value } | undefined;
  return () => {
    built ??= { value: build() };
    return built.value;
  };
}

function read<Value>(ask: () => Value, otherwise: Value): Value {
  try {
    return ask();
  } catch {
    return otherwise;
  }
}

const currencies = once(() => {
  const names = read(() => new Intl.DisplayNames(['en'], { type: 'currency' }), null);
  const codes = read(() => Intl.supportedValuesOf('currency'), []);
  return new Map(codes.sort().map((code) => [code, describe(code, names?.of(code) ?? code)]));
});

function describe(code: string, name: string): CurrencyInfo {
  const format = (currencyDisplay: 'narrowSymbol' | 'symbol') =>
    new Intl.NumberFormat('en', { style: 'currency', currency: code, currencyDisplay });
  const symbol = (display: 'narrowSymbol' | 'symbol') =>
    read(() => format(display).formatToParts(0), []).find((part) => part.type === 'currency')?.value ?? code;
  return {
    code,
    name,
    symbol: symbol('narrowSymbol'),
    wideSymbol: symbol('symbol'),
    decimals: read(() => format('symbol').resolvedOptions().maximumFractionDigits, 2) ?? 2,
  };
}

export function currencyInfo(code: string | null | undefined): CurrencyInfo | undefined {
  return currencies().get((code ?? '').toUpperCase());
}

export const currencyOptions = once((): RegionOption[] =>
  [...currencies().values()].map(({ code, name, symbol, wideSymbol }) => ({
    value: code,
    label: `${code} · ${name}`,
    hint: symbol,
    keywords: `${symbol} ${wideSymbol}`,
  })),
);

/** The browser's languages in the person's order. */
export function preferredLanguages(): readonly string[] {
  return typeof navigator === 'undefined' ? [] : [...navigator.languages, navigator.language];
}
