import { clamp, roundHalfUp } from '../../../shared/rounding.ts';

/** A gap is null. */
export type Values = readonly (number | null)[];

/** The size of a drawing in its own units, the insets of its plot, and the room above the largest value as a factor. */
export type ChartFrame = {
  width: number;
  height: number;
  top: number;
  right: number;
  bottom: number;
  left: number;
  headroom: number;
};

export const DEFAULT_FRAME: ChartFrame = {
  width: 720,
  height: 220,
  top: 12,
  right: 12,
  bottom: 26,
  left: 64,
  headroom: 1.08,
};

/** Where `count` points lie in a frame that has room for all `values` and for zero. */
export function createPlot(frame: ChartFrame, count: number, values: Values) {
  const known = values.filter((value) => value !== null);
  const low = known.reduce((least, value) => Math.min(least, value), 0);
  const largest = known.reduce((most, value) => Math.max(most, value), 1);
  const high = largest * frame.headroom;
  const width = frame.width - frame.left - frame.right;
  const height = frame.height - frame.top - frame.bottom;
  const x = (index: number) => frame.left + (index / Math.max(1, count - 1)) * width;
  const y = (value: number) => frame.top + ((high - value) / (high - low)) * height;
  const point = (index: number, value: number) => `${x(index).toFixed(1)},${y(value).toFixed(1)}`;
  const points = (line: Values) =>
    line.flatMap((value, index) => (value === null ? [] : point(index, value)));

  return {
    x,
    y,
    low,
    grid: [...new Set([low, (low + largest) / 2, largest].map(roundHalfUp))],
    indexAt: (at: number) => clamp(roundHalfUp(((at - frame.left) / width) * (count - 1)), 0, count - 1),

    /** A gap lifts the pen. A value between two gaps is a dot. */
    line(line: Values): string {
      const steps = line.map((value, index) => {
        if (value === null) return '';
        if ((line[index - 1] ?? null) !== null) return `L${point(index, value)}`;
        return `M${point(index, value)}${(line[index + 1] ?? null) === null ? 'h0' : ''}`;
      });
      return steps.join('');
    },

    /** The shape between two lines, over the points that both have. */
    between(upper: Values, lower: Values): string {
      const shared = (line: Values, other: Values) =>
        points(line.map((value, index) => ((other[index] ?? null) === null ? null : value)));
      const outline = [...shared(upper, lower), ...shared(lower, upper).reverse()];
      return outline.length > 2 ? `M${outline.join('L')}Z` : '';
    },
  };
}

/** The points that get a label: every few, and the last one, which pushes out a neighbour that it would touch. */
export function labelledPoints(count: number, most: number): number[] {
  const step = Math.max(1, Math.ceil(count / most));
  const last = count - 1;
  const all = Array.from({ length: count }, (_, index) => index);
  return all.filter(
    (index) => index === last || (index % step === 0 && (index === 0 || last - index >= step)),
  );
}
