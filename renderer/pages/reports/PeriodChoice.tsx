/*
 * Lets the reader choose a report's period by a named preset or by two dates. Each preset is a
 * function that works out its range when called. Choosing a preset hands that function to
 * onChange, while editing a date hands over a fixed period marked custom.
 */
import {
  daysAgo,
  endOfMonthsAgo,
  endOfWeek,
  startOfMonth,
  startOfMonthsAgo,
  startOfQuarter,
  startOfWeek,
  startOfYear,
  today,
} from '../../core/dates.ts';
import { useT } from '../../core/language.ts';
import type { Dated } from '../../core/useDatedState.ts';
import { Chips, DateInput } from '../../kit/index.ts';

/**
 * Functions, not stored dates, so a range is worked out from the day of the call and not from the
 * day the module was loaded.
 */
const PRESETS = {
  today: () => [today(), today()],
  yesterday: () => [daysAgo(1), daysAgo(1)],
  this_week: () => [startOfWeek(), today()],
  last_week: () => [startOfWeek(1), endOfWeek(1)],
  // Today counts as one of the days, so 6 days ago up to today makes 7. last_30 goes back 29 for
  // the same reason.
  last_7: () => [daysAgo(6), today()],
  last_30: () => [daysAgo(29), today()],
  this_month: () => [startOfMonth(), today()],
  last_month: () => [startOfMonthsAgo(1), endOfMonthsAgo(1)],
  this_quarter: () => [startOfQuarter(), today()],
  this_year: () => [startOfYear(), today()],
  year_to_date: () => [startOfYear(), today()],
} satisfies Record<string, () => [from: string, to: string]>;

type Preset = keyof typeof PRESETS;
export type ReportPeriod = { preset: Preset | 'custom'; from: string; to: string };

/**
 * The chips follow the order of the keys in PRESETS, with custom at the end.
 */
const CHIPS = [...(Object.keys(PRESETS) as Preset[]), 'custom'] as const;

export function presetPeriod(preset: Preset): ReportPeriod {
  const [from, to] = PRESETS[preset]();
  return { preset, from, to };
}

export function PeriodChoice({
  period,
  onChange,
}: {
  period: ReportPeriod;
  onChange: (period: Dated<ReportPeriod>) => void;
}) {
  const { t } = useT();
  // Keeps the dates now showing, so choosing custom changes no figures by itself and editing one
  // date leaves the other as it was.
  const custom: ReportPeriod = { ...period, preset: 'custom' };
  return (
    <div className="report-period" data-no-print>
      <Chips
        aria-label={t('reports.filter.period')}
        options={CHIPS.map((value) => ({ value, label: t(`reports.preset.${value}`) }))}
        value={period.preset}
        onChange={(preset) => onChange(preset === 'custom' ? custom : () => presetPeriod(preset))}
      />
      <div className="report-dates">
        <DateInput
          aria-label={t('common.date_range.from')}
          value={period.from}
          since=""
          onChange={(from) => onChange({ ...custom, from })}
        />
        <DateInput
          aria-label={t('common.date_range.to')}
          value={period.to}
          since={period.from}
          onChange={(to) => onChange({ ...custom, to })}
        />
      </div>
    </div>
  );
}
