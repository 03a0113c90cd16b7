/** Takings, sales and profit by day: what was, and what is likely to come. */

import { addDays, daysBetween } from '../../../../shared/days.ts';
import {
  type DailyForecast,
  type DayValue,
  type ForecastPoint,
  forecastDaily,
} from '../../../../shared/insights/forecast.ts';
import { aiPreferences } from '../../../../shared/insights/preferences.ts';
import type { Days } from '../../reports/records.ts';
import type { ChartSeries } from '../records.ts';
import { bounded, choice, period } from './input.ts';
import { runReport } from './reportTools.ts';
import { during, moneyOf, seriesChart } from './shaping.ts';
import {
  type AiTool,
  assertShown,
  DATE_RANGE,
  field,
  inputSchema,
  needs,
  type ToolContext,
  type ToolInput,
} from './tool.ts';

/**
 * Maps each measure the model can ask for to its column in the sales_daily report, with its word
 * for titles and its unit for charts.
 */
const MEASURES = {
  takings: { column: 'gross', word: 'Takings', unit: 'money' },
  sales_count: { column: 'transactions', word: 'Sales', unit: 'number' },
  profit: { column: 'profit', word: 'Profit', unit: 'money' },
} as const;
const MEASURE_KEYS = ['takings', 'sales_count', 'profit'] as const;
const MEASURE = field.choice(
  MEASURE_KEYS,
  'takings (money taken), sales_count (number of sales) or profit (only when this person may see profit).',
);

/**
 * Settles everything that depends on the measure in one place for both tools. It must run before
 * the figures are read, since it is also what refuses profit to those who may not see it.
 */
function measureOf(ctx: ToolContext, input: ToolInput) {
  // An unknown or missing measure becomes takings.
  const key = choice(input.measure, MEASURE_KEYS) ?? 'takings';
  if (key === 'profit') assertShown(ctx, 'reports.profit', 'Profit is');
  // Counts stay numbers, while money becomes text, so sums must be done before this is applied.
  const write = MEASURES[key].unit === 'money' ? moneyOf(ctx) : (count: number) => count;
  return { ...MEASURES[key], key, spoken: key.replace('_', ' '), write };
}

/**
 * Reads one column of the daily report as dated values, oldest first. The forecast and the charts
 * count on that order.
 */
export async function dailySeries(ctx: ToolContext, column: string, days: Days): Promise<DayValue[]> {
  const { rows } = await runReport(ctx, 'sales_daily', { ...days, limit: 10_000 });
  // The date is cut to its first 10 characters, and a value that is not a number becomes 0, so one
  // bad cell can't turn a total into NaN. Dates in year-month-day form sort correctly as text.
  return rows
    .map((row) => ({ date: String(row.date).slice(0, 10), value: Number(row[column]) || 0 }))
    .sort((a, b) => a.date.localeCompare(b.date));
}

/** The holidays that the business entered: what past trading can't tell about a day. */
export function unusualDays({ settings }: Pick<ToolContext, 'settings'>, { from, to }: Days): object[] {
  // Two forms of holiday match: a full date matches that one day, and a month and day alone, such
  // as 12-25, match in every year of the span.
  const { holidays } = aiPreferences(settings.ai);
  // The 1 is added because both ends count: from the 1st to the 3rd is a difference of 2 but 3
  // days. Two holidays on one day give two entries.
  return Array.from({ length: daysBetween(from, to) + 1 }, (_, place) => addDays(from, place)).flatMap(
    (day) =>
      holidays
        .filter(({ date }) => date === day || date === day.slice(5))
        .map(({ name }) => ({ date: day, what: name })),
  );
}

/** The days to learn from end yesterday: today is not over, and would pull the trend down. */
export function finishedDays({ today }: ToolContext, count: number): Days {
  // Both ends count, so a count of 90 runs from 90 days ago to yesterday and holds exactly 90
  // days.
  return { from: addDays(today, -count), to: addDays(today, -1) };
}

/**
 * Expects a history from finishedDays: yesterday is handed over as its last day, so the two must
 * keep agreeing on where the past ends.
 */
export function projectFromTomorrow({ today }: ToolContext, history: DayValue[], ahead: number) {
  return forecastDaily(history, ahead, addDays(today, -1), 1);
}

export const CAUTION =
  'An estimate from past trading; events, seasons and stock-outs it has not seen will move it.';

const sum = (values: readonly number[]) => values.reduce((total, value) => total + value, 0);

export const salesByDay: AiTool = {
  name: 'sales_by_day',
  description:
    'Day-by-day takings, number of sales or profit over a period, with the total and the best and worst days. Use for trends over time.',
  schema: inputSchema({ measure: MEASURE, ...DATE_RANGE }, 'measure'),
  branchAware: true,
  available: needs('reports.view'),
  async run(ctx, input) {
    const { key, column, word, unit, spoken, write } = measureOf(ctx, input);
    const days = period(ctx, input, 30);
    const series = await dailySeries(ctx, column, days);
    // Sorts a copy, because the series itself must stay in date order for the chart and the list
    // by day.
    const ranked = series.toSorted((a, b) => b.value - a.value);
    const written = (list: DayValue[]) => list.map(({ date, value }) => ({ date, value: write(value) }));
    const points = series.map(({ date, value }) => ({ label: date, value }));
    // The quietest days are the end of the ranking turned round, so the lowest comes first. In a
    // short period a day can be in both lists: of 4 days, the best 3 and the quietest 3 share 2.
    // Beyond 62 days the list by day is left out, while the totals and the chart still cover the
    // whole period.
    return {
      label: `Looked at ${spoken} by day ${during(days)}`,
      data: {
        measure: key,
        period: days,
        total: write(sum(series.map(({ value }) => value))),
        days_with_sales: series.filter(({ value }) => value > 0).length,
        best_days: written(ranked.slice(0, 3)),
        quietest_days: written(ranked.slice(-3).reverse()),
        by_day: series.length <= 62 ? written(series) : undefined,
      },
      charts:
        series.length > 1
          ? [seriesChart({ kind: 'line', title: `${word} by day`, unit }, 'Actual', points)]
          : [],
    };
  },
};

/**
 * Words for how the forecast was made, used in both the data and the note under the chart. Each
 * method that forecastDaily can report needs its words here.
 */
function methodInWords({ method, history_days: days }: DailyForecast): string {
  return {
    weekday_trend: `the trend over the last ${days} days, with each weekday’s usual pattern`,
    trend: `the trend over the last ${days} days`,
    average: `the average of only ${days} days, too few for a trend`,
    none: 'no history at all',
  }[method];
}

/**
 * First and last day of a run of points; both are undefined when there are none.
 */
const span = (points: ForecastPoint[]) => ({ from: points[0]?.date, to: points.at(-1)?.date });

export const projectFigures: AiTool = {
  name: 'project_figures',
  description:
    'Projects takings, number of sales or profit for the coming days from the business’s own daily history: a straight-line trend with each weekday’s usual pattern, and a range that roughly eight days in ten fall inside. Use for "what will next month look like", "will we hit X", forecasts. Always say the projection is an estimate and give its range.',
  schema: inputSchema(
    {
      measure: MEASURE,
      days_ahead: field.whole(1, 120, 'How many days to project, from tomorrow. 30 if not given.'),
      history_days: field.whole(14, 365, 'How many past days to learn from. 90 if not given.'),
    },
    'measure',
  ),
  branchAware: true,
  available: needs('reports.view'),
  // Goes from the measure to the finished days, the series and the forecast, and then writes the
  // result twice: as totals and weeks for the model, and as a chart for the reader. Amounts stay
  // numbers until the last step, because written money can't be added up.
  async run(ctx, input) {
    const { key, column, word, unit, spoken, write } = measureOf(ctx, input);
    const ahead = bounded(input.days_ahead, 1, 120, 30);
    const days = finishedDays(ctx, bounded(input.history_days, 14, 365, 90));
    const series = await dailySeries(ctx, column, days);
    // With no rows at all, a single day of 0 at the start of the window stands in, so the forecast
    // has something to work from. The history total still comes from the real series and is 0.
    const forecast = projectFromTomorrow(
      ctx,
      series.length > 0 ? series : [{ date: days.from, value: 0 }],
      ahead,
    );
    const { points } = forecast;
    // Weeks are runs of 7 days from the first projected day, not calendar weeks. For 30 days there
    // are 5 of them, the last with 2 days, so its total is not comparable with the others.
    const weeks = Array.from({ length: Math.ceil(points.length / 7) }, (_, week) =>
      points.slice(week * 7, week * 7 + 7),
    );
    // Adds up one part of the daily points. A week's low and high are therefore plain sums of the
    // daily ones, while the range of the whole projection comes from the forecast's own totals.
    const total = (week: ForecastPoint[], part: 'value' | 'low' | 'high') =>
      write(sum(week.map((point) => point[part])));

    // The chart shows at most the last 60 rows so that the projection stays readable; the forecast
    // and the totals use the whole series.
    const recent = series.slice(-60);
    // Fills the past with nulls so that each value lines up with its label: 60 past rows and 30
    // projected days give 90 values for 90 labels. The actual series is filled the other way
    // round.
    const projected = (
      name: string,
      role: ChartSeries['role'],
      part: 'value' | 'low' | 'high',
    ): ChartSeries => ({
      name,
      role,
      values: [...recent.map(() => null), ...points.map((point) => point[part])],
    });
    // The unusual days cover the past that was learnt from as well as the days ahead, since a
    // holiday can explain an odd figure in the history just as it can upset the projection.
    return {
      label: `Projected ${spoken} for the next ${ahead} days`,
      data: {
        measure: key,
        based_on: methodInWords(forecast),
        history: {
          ...days,
          days: forecast.history_days,
          total: write(sum(series.map(({ value }) => value))),
          average_per_day: write(forecast.average_per_day),
        },
        trend_per_day: write(forecast.trend_per_day),
        projection: {
          ...span(points),
          total: write(forecast.total),
          likely_range: { low: write(forecast.total_low), high: write(forecast.total_high) },
          by_week: weeks.map((week) => ({
            ...span(week),
            projected: total(week, 'value'),
            low: total(week, 'low'),
            high: total(week, 'high'),
          })),
        },
        unusual_days: unusualDays(ctx, { from: days.from, to: addDays(ctx.today, ahead) }),
        caution: CAUTION,
      },
      charts: [
        {
          kind: 'line',
          title: `${word}: the last ${recent.length} days and the next ${ahead}`,
          unit,
          labels: [...recent, ...points].map(({ date }) => date),
          series: [
            {
              name: 'Actual',
              role: 'actual',
              values: [...recent.map(({ value }) => value), ...points.map(() => null)],
            },
            projected('Projected', 'projection', 'value'),
            projected('Low', 'low', 'low'),
            projected('High', 'high', 'high'),
          ],
          note: `Projection from ${methodInWords(forecast)}. The shaded band is the likely range.`,
        },
      ],
    };
  },
};
