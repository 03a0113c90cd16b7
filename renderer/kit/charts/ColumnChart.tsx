import type { CSSProperties } from 'react';
import { type ChartColour, chartColour } from './colours.ts';
import './charts.css';

export type ChartColumn = {
  value: number;
  /** Shown on hover, and read by screen readers. */
  text: string;
  /** Under the column. */
  label?: string;
  colour?: ChartColour;
};

export type ColumnChartProps = {
  label: string;
  columns: readonly ChartColumn[];
  /** Of the tallest column, in pixels. */
  height: number;
  /** The lowest column's share of that height, in percent. */
  least?: number;
  colour?: ChartColour;
  /** Lower columns are paler. */
  faded?: boolean;
  /** A time axis runs left to right in every language. */
  dir?: 'ltr';
};

/** Upright bars, side by side. */
export function ColumnChart({ label, columns, height, least = 4, colour = 1, faded, dir }: ColumnChartProps) {
  const top = Math.max(1, ...columns.map(({ value }) => value));
  return (
    <ul
      className="column-chart"
      aria-label={label}
      dir={dir}
      style={{ '--columns': columns.length } as CSSProperties}
    >
      {columns.map((column, place) => (
        <li key={place} title={column.text}>
          <span className="column-space" style={{ height }} role="img" aria-label={column.text}>
            <span
              className="column-bar"
              style={{
                height: `${Math.max(least, (column.value / top) * 100)}%`,
                background: chartColour(column.colour ?? colour),
                opacity: faded ? 0.35 + (column.value / top) * 0.65 : undefined,
              }}
            />
          </span>
          {column.label && (
            <span className="column-label num" aria-hidden>
              {column.label}
            </span>
          )}
        </li>
      ))}
    </ul>
  );
}
