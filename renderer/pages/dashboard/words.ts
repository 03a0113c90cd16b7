/*
 * Turns values and messages from the insights service into text for the screen. show formats a
 * figure by its kind, said translates a message with its parameters, and the last two functions
 * name a period and the one it is compared with.
 */
import type { FigureFormat } from '../../../main/services/insights/records.ts';
import type { MessageDescriptor } from '../../../shared/i18n/descriptor.ts';
import type { Translator } from '../../../shared/i18n/translator.ts';
import { money, number, percent } from '../../core/formatting.ts';
import { type DateRange, hourName, monthName, rangeLabel, weekdayName } from '../../kit/index.ts';

export function show(value: number, format: FigureFormat): string {
  if (format === 'money') return money(value);
  if (format === 'percent') return percent(value);
  return number(value, format === 'decimal' ? 1 : 0);
}

/** The parameters that services send as English words. */
const ENGLISH_WORDS = {
  day: weekdayName,
  worst: weekdayName,
  hour: hourName,
  quiet_hour: hourName,
  month: monthName,
};

/** A service's message in the screen's language. */
export function said(t: Translator, message: MessageDescriptor | undefined, fallback: string): string {
  if (!message) return fallback;
  // Copied because the loop overwrites parameters. Writing into the message itself would leave
  // translated words in it, and the next render would try to translate them again.
  const params = { ...message.params };
  for (const [name, translate] of Object.entries(ENGLISH_WORDS)) {
    // A parameter that is missing or not a string is left as it is.
    const value = params[name];
    if (typeof value === 'string') params[name] = translate(t, value);
  }
  return t.tk(message.key, params, fallback);
}

/** The period as part of a label: "last 7 days". */
export function periodLabel(t: Translator, range: DateRange): string {
  if (range.key === 'today' || range.key === 'yesterday') return t.t(`dashboard.period.${range.key}`);
  if (range.key === 'custom') return rangeLabel(t, range);
  // The remaining keys are day counts written as text, so "30" gives a count of 30. 'custom' has
  // to be handled before this, as it would turn into NaN.
  return t.t('dashboard.period.last_days', { count: Number(range.key) });
}

/** What the period is compared with. */
export function previousLabel({ t }: Translator, range: DateRange, days: number): string {
  if (range.key === 'today') return t('dashboard.compare.yesterday');
  if (range.key === 'yesterday') return t('dashboard.compare.day_before');
  // days matters only here; the two single-day periods have wording of their own.
  return t('dashboard.compare.previous_days', { count: days });
}
