import { kept } from '../../shared/i18n/kept.ts';
import { displayName } from '../../shared/i18n/languages.ts';
import { LOCALE_TAGS } from '../../shared/i18n/localeTags.ts';
import { currentT } from './language.ts';

/** Option lists of currencies, locales and time zones, from `Intl`. Each is built once, on first use. */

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

const optionsByLanguage = new Map<string, RegionOption[]>();

/** A currency is found by its name in the reader's language too. */
export function currencyOptions(): RegionOption[] {
  const { locale } = currentT();
  return kept(optionsByLanguage, locale, () => {
    const names = read(() => new Intl.DisplayNames([locale], { type: 'currency' }), null);
    return [...currencies().values()].map(({ code, name, symbol, wideSymbol }) => ({
      value: code,
      label: `${code} · ${name}`,
      hint: symbol,
      keywords: `${symbol} ${wideSymbol} ${names?.of(code) ?? ''}`,
    }));
  });
}

/** Every currency symbol, with the currencies that use it. */
export const symbolOptions = once((): RegionOption[] => {
  const users = new Map<string, CurrencyInfo[]>();
  for (const currency of currencies().values()) {
    for (const symbol of new Set([currency.symbol, currency.wideSymbol])) {
      users.set(symbol, [...(users.get(symbol) ?? []), currency]);
    }
  }
  return [...users]
    .map(([symbol, using]) => ({
      value: symbol,
      label: symbol,
      hint: namesOf(using),
      keywords: using.map(({ code, name }) => `${code} ${name}`).join(' '),
    }))
    .sort((a, b) => a.value.localeCompare(b.value));
});

function namesOf(using: readonly CurrencyInfo[]): string {
  if (using.length <= 3) return using.map(({ name }) => name).join(', ');
  const first = using.slice(0, 3).map(({ code }) => code);
  return `${first.join(', ')} and ${using.length - 3} more`;
}

/** The locales for formatting numbers and dates. */
export const localeOptions = once((): RegionOption[] =>
  LOCALE_TAGS.map((tag) => {
    const label = displayName(tag, 'en') ?? tag;
    const native = displayName(tag, tag);
    const hint = native && native !== label ? `${tag} · ${native}` : tag;
    return { value: tag, label, hint, keywords: native ?? undefined };
  }).sort((a, b) => a.label.localeCompare(b.label)),
);

/** A zone's current offset from UTC; zero for an unknown zone. */
export function offsetOf(zone: string): { text: string; minutes: number } {
  const told = zoneName(zone, 'longOffset')?.replace('GMT', '') || '+00:00';
  const [, sign, hours, minutes = '0'] = /^([+−-])(\d{2}):?(\d{2})?/.exec(told) ?? [];
  if (!sign) return { text: '+00:00', minutes: 0 };
  const distance = Number(hours) * 60 + Number(minutes);
  return { text: told, minutes: sign === '+' ? distance : -distance };
}

function zoneName(zone: string, timeZoneName: 'longOffset' | 'long'): string | undefined {
  const parts = () => new Intl.DateTimeFormat('en', { timeZone: zone, timeZoneName }).formatToParts();
  return read(parts, []).find((part) => part.type === 'timeZoneName')?.value;
}

export const timeZoneOptions = once((): RegionOption[] => {
  const listed = read(() => Intl.supportedValuesOf('timeZone'), []);
  const zones = listed.some((zone) => zone.toUpperCase() === 'UTC') ? listed : [...listed, 'UTC'];
  return zones
    .map((zone) => {
      const { text, minutes } = offsetOf(zone);
      const place = zone.split('/').slice(1).join(' / ').replaceAll('_', ' ') || zone;
      const name = zoneName(zone, 'long');
      const option = {
        value: zone,
        label: `(UTC${text}) ${place}`,
        hint: name ? `${zone} · ${name}` : zone,
        keywords: zone.replaceAll(/[/_]/g, ' '),
      };
      return { minutes, option };
    })
    .sort((a, b) => a.minutes - b.minutes || a.option.label.localeCompare(b.option.label))
    .map(({ option }) => option);
});

/** The browser's languages in the person's order. */
export function preferredLanguages(): readonly string[] {
  return typeof navigator === 'undefined' ? [] : [...navigator.languages, navigator.language];
}
