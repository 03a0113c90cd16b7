/*
 * Makes periods of calendar days from a preset's key or from two given days, and words them in the
 * current language. `presetRange` and `customRange` both pass through `worded`, which fills in the
 * label by `rangeLabel`.
 */
import type { Translator } from '../../../shared/i18n/translator.ts';
import { daysAgo } from '../../core/dates.ts';
import { currentT } from '../../core/language.ts';
import { useDatedState } from '../../core/useDatedState.ts';

/** A period to look at: calendar days, both included. */
export type DateRange = { key: string; from: string; to: string; label: string };

/**
 * `first` is the older end, so it is never smaller than `last`. On 15 June, 6 and 0 give 9 to 15
 * June: seven days, today included.
 */
export type RangePreset = { key: string; label: string; first: number; last: number };

/** Counted in days back from today. */
export const RANGE_PRESETS: readonly RangePreset[] = [
  { key: 'today', label: 'Today', first: 0, last: 0 },
  { key: 'yesterday', label: 'Yesterday', first: 1, last: 1 },
  { key: '7', label: 'Last 7 days', first: 6, last: 0 },
  { key: '15', label: 'Last 15 days', first: 14, last: 0 },
  { key: '30', label: 'Last 30 days', first: 29, last: 0 },
  { key: '60', label: 'Last 60 days', first: 59, last: 0 },
  { key: '90', label: 'Last 90 days', first: 89, last: 0 },
];

/**
 * Taken by position, so a change in the order of the presets changes the default too.
 */
const DEFAULT_PRESET = RANGE_PRESETS[2]!;

/** The preset's days as of now. */
export function presetRange(key: string): DateRange {
  // An unknown key, "custom" among them, gives the default preset, and the range then carries that
  // preset's key.
  const preset = RANGE_PRESETS.find((one) => one.key === key) ?? DEFAULT_PRESET;
  return worded({
    key: preset.key,
    from: daysAgo(preset.first),
    to: daysAgo(preset.last),
    label: preset.label,
  });
}

/**
 * Takes the days as they come; the picker's Apply button is what holds back an empty or reversed
 * pair.
 */
export function customRange(from: string, to: string): DateRange {
  return worded({ key: 'custom', from, to, label: '' });
}

function worded(range: DateRange): DateRange {
  return { ...range, label: rangeLabel(currentT(), range) };
}

export function useDateRange(initial = DEFAULT_PRESET.key) {
  return useDatedState(() => presetRange(initial));
}

export function rangeLabel(t: Translator, { key, from, to, label }: DateRange): string {
  if (key === 'today' || key === 'yesterday') return t.tk(`common.date_range.${key}`, undefined, label);
  // The key itself is the count, so a preset with a key of figures must span that many days.
  if (/^\d+$/.test(key)) return t.t('common.date_range.last_days', { count: Number(key) });
  if (key !== 'custom') return label;
  return from === to ? from : t.t('common.date_range.between', { from, to });
}
