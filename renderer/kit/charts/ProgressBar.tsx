/*
 * Draws a share of a maximum as a filled track, and tells screen readers the same share as a whole
 * percentage.
 */
import { clamp } from '../../../shared/rounding.ts';
import './charts.css';
import { type ChartColour, chartColour } from './colours.ts';

export type ProgressBarProps = {
  value: number;
  max?: number;
  /** What is progressing, for screen readers. */
  label: string;
  colour?: ChartColour;
};

/** How much of something is done. */
export function ProgressBar({ value, max = 100, label, colour = 'accent' }: ProgressBarProps) {
  // A `max` of zero or less gives an empty bar, not a division by zero; 50 of 40 stops at 100.
  const percent = max > 0 ? clamp((value / max) * 100, 0, 100) : 0;
  return (
    <div className="bar-track" role="progressbar" aria-label={label} aria-valuenow={Math.round(percent)}>
      <span style={{ width: `${percent}%`, background: chartColour(colour) }} />
    </div>
  );
}
