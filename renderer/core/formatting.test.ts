/*
 * Checks how amounts, numbers and dates are written for the business, and how typed amounts are
 * read back into minor units. The settings, the window's language and the clock are shared state,
 * so the tests configure the formatter through one helper before they assert, and those that
 * switch the language or fake the clock put it back at their end.
 */
import { describe, expect, it, vi } from 'vitest';

import {
  configureFormatting,
  date,
  dateTime,
  money,
  moneyInput,
  number,
  parseMoney,
  relative,
} from './formatting.ts';
import { applyLanguage } from './language.ts';

/**
 * The overrides are spread last and all four fields are passed every time, so nothing set by an
 * earlier test carries over.
 */
const shop = (settings: Parameters<typeof configureFormatting>[0]) =>
  configureFormatting({
    currency_symbol: '$',
    decimal_places: 2,
    locale: 'en',
    timezone: 'UTC',
    ...settings,
  });

describe('an amount', () => {
  it.each([
    [123456, {}, '$1,234.56'],
    [-5000, {}, '−$50.00'],
    [5000, { sign: true }, '+$50.00'],
    [0, { sign: true }, '$0.00'],
    [5000, { symbol: false }, '50.00'],
    [null, {}, '$0.00'],
  ])('%s with %o reads %s', (amount, options, text) => {
    shop({});
    expect(money(amount, options)).toBe(text);
  });

  it('has as many decimals as the currency, and keeps its order among right-to-left words', () => {
    shop({ decimal_places: 0, currency_symbol: '¥' });
    expect([money(1500), moneyInput(1500)]).toEqual(['¥1,500', '1500']);
    applyLanguage({ language: 'ar' });
    expect(money(-1500)).toBe('\u2066−¥1,500\u2069');
    applyLanguage({ language: 'en' });
  });

  // A lone comma before two digits is a decimal mark even under "en". 1.005 * 100 is
  // 100.49999999999999 in floating point, yet has to round up to 101.
  it.each([
    ['12.5', 1250],
    ['1,234.50', 123450],
    ['₦ 2,500', 250000],
    ['12,50', 1250],
    ['1.234,5', 123450],
    ['1,234,567.89', 123456789],
    ['1.005', 101],
    ['-3', -300],
    ['1-2', 0],
    ['abc', 0],
    ['', 0],
  ])('typed as "%s" means %i minor units', (typed, amount) => {
    shop({});
    expect(parseMoney(typed)).toBe(amount);
  });

  it('given as a number is in major units too', () => {
    shop({});
    expect([12.5, 3, Number.NaN].map(parseMoney)).toEqual([1250, 300, 0]);
  });

  it('typed with a comma in a currency without decimals only groups', () => {
    shop({ decimal_places: 0 });
    expect(parseMoney('12,50')).toBe(1250);
  });
});

describe('a day', () => {
  it('is itself as a bare date, and follows the business’s clock as a moment', () => {
    shop({ timezone: 'America/New_York', locale: 'en-GB' });
    // Half past midnight UTC on 5 March is 19:30 on 4 March in New York.
    expect([date('2024-03-05'), date('2024-03-05T00:30:00Z')]).toEqual(['05 Mar 2024', '04 Mar 2024']);
    shop({ timezone: 'No/Where' });
    expect(dateTime(null)).toBe('—');
  });

  it.each([
    [0, 'just now'],
    [59, '59 min ago'],
    [60, '1 h ago'],
    [23 * 60 + 59, '23 h ago'],
    [24 * 60, '1 d ago'],
    [30 * 24 * 60, '02 Jan 2024'],
  ])('%i minutes ago reads "%s"', (minutes, text) => {
    // With the clock fixed, thirty days back lands on 2 January, where the words give way to a
    // date.
    vi.useFakeTimers({ now: new Date('2024-02-01T12:00:00Z') });
    shop({ locale: 'en-GB' });
    expect(relative(Date.now() - minutes * 60_000)).toBe(text);
    vi.useRealTimers();
  });
});

it.each([
  ['de_DE', '1.234,5', '$1.234,50'],
  ['not a locale', '1,234.5', '$1,234.50'],
])('formats under the locale "%s"', (locale, figure, amount) => {
  shop({ locale, currency_symbol: '$' });
  expect([number(1234.5), money(123_450)]).toEqual([figure, amount]);
  expect(date('2026-03-14')).toContain('2026');
});

// NaN fails every comparison in relative, so "soon" falls through to date, which gives the dash.
it('shows a dash for a date that is none', () => {
  shop({});
  expect([date('2026-13-45'), dateTime('soon'), relative('soon')]).toEqual(['—', '—', '—']);
});
