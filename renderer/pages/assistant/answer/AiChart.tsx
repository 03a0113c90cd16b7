/*
 * Draws a chart from an answer as a table, bars or lines, inside a card with its title and note.
 * All three write their values through `written`, so money, dates and gaps look the same
 * everywhere. Line charts also carry a hidden table, because their drawing alone says nothing to a
 * screen reader.
 */
import { memo } from 'react';

import type { AnswerChart, ChartColumn } from '../../../../main/services/assistant/records.ts';
import { isCalendarDay } from '../../../../shared/days.ts';
import type { Translator } from '../../../../shared/i18n/translator.ts';
import type { ReportValue } from '../../../../shared/reports/report.ts';
import { date, dateTime, money, number } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { BarList, Card, intl, LineChart, Table } from '../../../kit/index.ts';

type Props = { chart: AnswerChart };

/**
 * Matches a full UTC moment such as 2024-05-01T09:30:00.000Z, but not a bare day or a time without
 * seconds.
 */
const MOMENT = /^\d{4}-\d\d-\d\dT\d\d:\d\d:[\d.]+Z$/;

/**
 * Null and undefined become a dash, while 0 is written as a figure. A percentage is taken as it
 * stands: 12 gives "12%", not 0.12. Text comes last and is formatted only if it is a full moment.
 */
function written(type: ChartColumn['type'], value: ReportValue | undefined): string {
  if (value === null || value === undefined) return '—';
  if (type === 'money') return money(Number(value));
  if (type === 'number') return number(Number(value));
  if (type === 'percent') return `${number(Number(value))}%`;
  if (type === 'date') return date(String(value));
  return MOMENT.test(String(value)) ? dateTime(String(value)) : String(value);
}

/**
 * Shortens calendar days to day and month and leaves other labels alone. Building the date and
 * formatting it both in UTC keeps the day the same in every time zone; noon leaves room on either
 * side.
 */
function dayOrLabel(translator: Translator, label: string): string {
  if (!isCalendarDay(label)) return label;
  return intl(translator, { day: 'numeric', month: 'short', timeZone: 'UTC' }).format(
    new Date(`${label}T12:00:00Z`),
  );
}

/**
 * Memoised, so a chart whose object is unchanged is not drawn again when its message is.
 */
export const AiChart = memo(function AiChart({ chart }: Props) {
  // Any kind other than `table` and `bar` is drawn as lines.
  const Drawing = chart.kind === 'table' ? ChartTable : chart.kind === 'bar' ? Bars : Lines;
  return (
    <Card className="ai-chart">
      <strong>{chart.title}</strong>
      <Drawing chart={chart} />
      {chart.note && (
        <p className="ai-note">
          <bdi>{chart.note}</bdi>
        </p>
      )}
    </Card>
  );
});

function Lines({ chart }: Props) {
  const translator = useT();
  // These two series form the shaded range around the lines. The range needs both; with only one,
  // neither a range nor a line is drawn for it, though the hidden table still lists it.
  const [low, high] = ['low', 'high'].map((role) => chart.series.find((series) => series.role === role));
  // Spreading `false` adds nothing, so only a projection gets the dashes and the second colour.
  const lines = chart.series
    .filter(({ role }) => role !== 'low' && role !== 'high')
    .map(({ name, values, role }) => ({
      name,
      values,
      ...(role === 'projection' && { dashed: true, colour: 2 as const }),
    }));
  return (
    <>
      <LineChart
        label={chart.title}
        labels={chart.labels.map((label) => dayOrLabel(translator, label))}
        lines={lines}
        band={low && high && { label: translator.t('ai.chart.likely_range'), low, high }}
        format={(value) => written(chart.unit, value)}
        legend
      />
      <ReaderTable chart={chart} />
    </>
  );
}

/** A fall is as long as a rise of its size, in another colour. */
function Bars({ chart }: Props) {
  const translator = useT();
  // Only the first series is drawn. A value of -40 gives a bar of length 40 in the `bad` colour,
  // with its text still written from -40. A missing value gives length 0 and a dash, which tells
  // it from a real 0.
  const bars = chart.labels.map((label, place) => {
    const value = chart.series[0]?.values[place] ?? null;
    return {
      label: dayOrLabel(translator, label),
      value: Math.abs(value ?? 0),
      text: written(chart.unit, value),
      colour: (value ?? 0) < 0 ? ('bad' as const) : undefined,
    };
  });
  return <BarList label={chart.title} bars={bars} />;
}

/**
 * Columns and rows may be absent, as other kinds of chart do without them; the table is then
 * empty. Cells carry the raw value for sorting, since the written form would not sort by size.
 */
function ChartTable({ chart: { title, columns = [], rows = [] } }: Props) {
  // Marks money, numbers and percentages as figures, in the heading as well as in the cells.
  const figures = ({ type }: ChartColumn) => (type === 'text' || type === 'date' ? undefined : 'num');
  return (
    <Table aria-label={title}>
      <thead>
        <tr>
          {columns.map((column) => (
            <th key={column.key} className={figures(column)}>
              {column.label}
            </th>
          ))}
        </tr>
      </thead>
      <tbody>
        {rows.map((row, place) => (
          <tr key={place}>
            {columns.map((column) => (
              <td key={column.key} className={figures(column)} data-sort-value={row[column.key] ?? undefined}>
                {written(column.type, row[column.key])}
              </td>
            ))}
          </tr>
        ))}
      </tbody>
    </Table>
  );
}

/** The drawing's values, for screen readers. */
function ReaderTable({ chart: { title, unit, labels, series } }: Props) {
  // Lists every series, including the low and high that the drawing turns into a range, and keeps
  // the labels in full rather than shortened.
  return (
    <div className="visually-hidden">
      <table>
        <caption>{title}</caption>
        <thead>
          <tr>
            <td />
            {series.map(({ name }) => (
              <th key={name} scope="col">
                {name}
              </th>
            ))}
          </tr>
        </thead>
        <tbody>
          {labels.map((label, place) => (
            <tr key={place}>
              <th scope="row">{label}</th>
              {series.map(({ name, values }) => (
                <td key={name}>{written(unit, values[place])}</td>
              ))}
            </tr>
          ))}
        </tbody>
      </table>
    </div>
  );
}
