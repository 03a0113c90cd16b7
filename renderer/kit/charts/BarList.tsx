import type { ReactNode } from 'react';
import { Link } from 'react-router';
import { clamp } from '../../../shared/rounding.ts';
import { type ChartColour, chartColour } from './colours.ts';
import './charts.css';

export type Bar = {
  label: string;
  /** Sets the bar's length. Nothing, zero and less draw no bar. */
  value: number | null;
  /** The value as it is read: money, a quantity. */
  text: string;
  /** Small words after the label. */
  detail?: ReactNode;
  /** A line under the bar. */
  note?: ReactNode;
  colour?: ChartColour;
  /** The page that the row opens. */
  to?: string;
};

export type BarListProps = {
  /** Names the list for screen readers, which read each label with its value. */
  label: string;
  bars: readonly Bar[];
  /** The value of a full bar; the largest value unless given. */
  max?: number;
  colour?: ChartColour;
};

/** Any share at all shows as a sliver. */
const LEAST_PERCENT = 2;

/** Values to compare, each with its name and a bar. */
export function BarList({ label, bars, max, colour = 1 }: BarListProps) {
  const full = max ?? Math.max(1, ...bars.map((bar) => bar.value ?? 0));
  const percent = (value: number) =>
    full > 0 && value > 0 ? clamp((value / full) * 100, LEAST_PERCENT, 100) : 0;
  return (
    <ul className="bar-list" aria-label={label}>
      {bars.map((bar, place) => (
        <li key={place}>
          <span className="bar-label" title={bar.label}>
            {bar.to ? <Link to={bar.to}>{bar.label}</Link> : bar.label}{' '}
            {bar.detail && <small>{bar.detail}</small>}
          </span>
          <bdi className="num">{bar.text}</bdi>
          <span className="bar-track">
            <span
              style={{ width: `${percent(bar.value ?? 0)}%`, background: chartColour(bar.colour ?? colour) }}
            />
          </span>
          {bar.note && <small>{bar.note}</small>}
        </li>
      ))}
    </ul>
  );
}
