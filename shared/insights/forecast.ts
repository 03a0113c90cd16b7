import { addDays, daysBetween, weekdayOf } from '../days.ts';
import { clamp, roundHalfUp, roundTo } from '../rounding.ts';

export type HistoryPoint = { date: string; value: unknown };
export type DayValue = { date: string; value: number };

export type ForecastPoint = DayValue & { low: number; high: number };

export type DailyForecast = {
  method: 'none' | 'average' | 'trend' | 'weekday_trend';
  history_days: number;
  /** One per future day, with the range that four days in five should stay in. */
  points: ForecastPoint[];
  total: number;
  total_low: number;
  total_high: number;
  trend_per_day: number;
  average_per_day: number;
  /** What each weekday usually sells against the average day, Sunday first. */
  weekday_factors: number[] | null;
};

/** The two-sided 80 % point of the normal distribution. */
const Z80 = 1.2816;

/** Every day from the first to the last one with its sum; days without a point count 0. */
function fillDays(points: readonly HistoryPoint[], end?: string | null): DayValue[] {
  const sums = new Map<string, number>();
  for (const { date, value } of points) sums.set(date, (sums.get(date) ?? 0) + numberOf(value));
  const dates = [...sums.keys()].sort();
  const first = dates[0];
  const latest = dates.at(-1);
  if (!first || !latest) return [];

  const last = end && end > latest ? end : latest;
  return Array.from({ length: daysBetween(first, last) + 1 }, (_, i) => {
    const date = addDays(first, i);
    return { date, value: sums.get(date) ?? 0 };
  });
}

function numberOf(value: unknown): number {
  const number = Number(value);
  return Number.isFinite(number) ? number : 0;
}

/**
 * Projects a daily measure some days ahead: a straight trend, shaped by the usual week when it is known. `skip` leaves
 * out the first days after the history, such as today, which is not over.
 */
export function forecastDaily(
  history: readonly HistoryPoint[],
  horizon: number,
  end?: string | null,
  skip = 0,
): DailyForecast {
  const series = fillDays(history, end);
  const n = series.length;
  const ahead = clamp(roundHalfUp(horizon), 1, 366);
  const last = series.at(-1);
  if (!last) {
    return {
      method: 'none',
      history_days: 0,
      points: [],
      total: 0,
      total_low: 0,
      total_high: 0,
      trend_per_day: 0,
      average_per_day: 0,
      weekday_factors: null,
    };
  }

  const mean = meanOf(series.map((day) => day.value));
  const factors = n >= 14 && mean > 0 ? weekdayFactors(series, mean) : null;
  const factorOf = (date: string) => factors?.[weekdayOf(date)] ?? 1;

  const hasTrend = n >= 7;
  const levels = series.map(({ date, value }) => (factorOf(date) > 0 ? value / factorOf(date) : mean));
  const { intercept, slope } = hasTrend ? fitLine(levels) : { intercept: mean, slope: 0 };
  const fitted = (x: number, date: string) => Math.max(0, (intercept + slope * x) * factorOf(date));

  const squares = series.reduce((sum, { date, value }, x) => sum + (value - fitted(x, date)) ** 2, 0);
  const spread = Math.sqrt(squares / Math.max(1, n - (hasTrend ? 2 : 1)));

  const points = Array.from({ length: ahead }, (_, place): ForecastPoint => {
    const i = skip + place;
    const date = addDays(last.date, i + 1);
    const value = hasTrend ? fitted(n + i, date) : mean * factorOf(date);
    const halfWidth = Z80 * spread * Math.sqrt(1 + (i + 1) / n);
    return {
      date,
      value: roundHalfUp(value),
      low: roundHalfUp(Math.max(0, value - halfWidth)),
      high: roundHalfUp(value + halfWidth),
    };
  });
  const total = points.reduce((sum, point) => sum + point.value, 0);
  const totalHalfWidth = Z80 * spread * Math.sqrt(ahead * (1 + ahead / (2 * n)));
  return {
    method: factors ? 'weekday_trend' : hasTrend ? 'trend' : 'average',
    history_days: n,
    points,
    total,
    total_low: roundHalfUp(Math.max(0, total - totalHalfWidth)),
    total_high: roundHalfUp(total + totalHalfWidth),
    trend_per_day: roundTo(slope, 2),
    average_per_day: roundHalfUp(mean),
    weekday_factors: factors?.map((factor) => roundTo(factor, 2)) ?? null,
  };
}

function weekdayFactors(series: readonly DayValue[], mean: number): number[] {
  return Array.from({ length: 7 }, (_, weekday) => {
    const values = series.filter((day) => weekdayOf(day.date) === weekday).map((day) => day.value);
    return values.length > 0 ? meanOf(values) / mean : 1;
  });
}

/** Least squares over the positions 0, 1, 2… */
function fitLine(values: readonly number[]): { intercept: number; slope: number } {
  const middle = (values.length - 1) / 2;
  const mean = meanOf(values);
  const across = values.reduce((sum, _, x) => sum + (x - middle) ** 2, 0);
  const along = values.reduce((sum, value, x) => sum + (x - middle) * (value - mean), 0);
  const slope = across === 0 ? 0 : along / across;
  return { intercept: mean - slope * middle, slope };
}

const meanOf = (values: readonly number[]) => values.reduce((sum, value) => sum + value, 0) / values.length;
