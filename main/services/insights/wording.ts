/*
 * Turns message descriptors into the English of an insights section. `finding`, `hint` and
 * `labelOr` return the descriptor beside the English, so that it can still be translated, while
 * `section` looks its titles and labels up by key and gathers what the others have built. `money`
 * stands apart: it shortens an amount by the shop's settings.
 */
import type { MessageDescriptor } from '../../../shared/i18n/descriptor.ts';
import { englishOf } from '../../../shared/i18n/english.ts';
import { usableLocale } from '../../../shared/i18n/usableLocale.ts';
import { beforeFigure } from '../../../shared/money.ts';
import { roundHalfUp } from '../../../shared/rounding.ts';
import type { ServiceContext } from '../../context.ts';
import { getSettings } from '../settings/settings.ts';
import type { FigureFormat, Hint, Inference, InferenceLevel, InsightSection, SectionRow } from './records.ts';

export function finding(
  key: string,
  level: InferenceLevel,
  title: MessageDescriptor,
  detail: MessageDescriptor,
  path?: string,
): Inference {
  return {
    key,
    level,
    title: englishOf(title),
    title_msg: title,
    detail: englishOf(detail),
    detail_msg: detail,
    ...(path && { path }),
  };
}

export function hint(message: MessageDescriptor): Hint {
  return { hint: englishOf(message), hint_msg: message };
}

/** A row's label: the record's name, or the words for a row without one. */
export function labelOr(
  name: string | null,
  otherwise: MessageDescriptor,
): Pick<SectionRow, 'label' | 'label_msg'> {
  // Only null counts as no name: an empty name is kept as it is. A real name gets no `label_msg`,
  // as there is nothing to translate.
  return name === null ? { label: englishOf(otherwise), label_msg: otherwise } : { label: name };
}

/** A compact amount for a sentence: $1.2m, $46k, $9,870. */
export function money({ db }: ServiceContext, minor: number): string {
  const { currency_symbol, decimal_places: decimals, locale } = getSettings(db);
  const symbol = beforeFigure(currency_symbol);
  const major = minor / 10 ** decimals;
  const size = Math.abs(major);
  // The rounded size decides on the sign, so that -0.4 shows as 0 and not as -0.
  const sign = roundHalfUp(size) > 0 && major < 0 ? '-' : '';
  // With two decimals, 123,456,789 minor units are 1,234,567.89 and give 1.2m; 4,600,000 are
  // 46,000 and give 46k.
  if (size >= 1_000_000) return `${symbol}${sign}${(size / 1_000_000).toFixed(1)}m`;
  if (size >= 10_000) return `${symbol}${sign}${roundHalfUp(size / 1000)}k`;
  return `${symbol}${sign}${roundHalfUp(size).toLocaleString(usableLocale(locale))}`;
}

type SectionContent = {
  /** By key, in the order in which they are shown. */
  stats: Record<string, [value: number, format: FigureFormat, hint?: MessageDescriptor]>;
  lists?: Record<string, SectionRow[]>;
  /**
   * False stands for a conclusion that does not apply, so a caller can write a condition before
   * `finding(...)`; `section` drops it.
   */
  inferences: (Inference | false)[];
};

/** Gives a section's figures the English of the texts that the screens translate. */
export function section(
  family: InsightSection['family'],
  { stats, lists = {}, inferences }: SectionContent,
): InsightSection {
  const text = (key: string) => englishOf({ key: `dashboard.family.${family}.${key}` });
  return {
    family,
    title: text('title'),
    stats: Object.entries(stats).map(([key, [value, format, note]]) => ({
      key,
      label: text(`stat.${key}`),
      value,
      format,
      ...(note && hint(note)),
    })),
    lists: Object.entries(lists).map(([key, rows]) => ({ key, title: text(`list.${key}`), rows })),
    inferences: inferences.filter((raised) => raised !== false),
  };
}
