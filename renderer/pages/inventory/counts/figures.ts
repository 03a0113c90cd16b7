import { LARGEST_QUANTITY, tidyQuantity } from '../../../../shared/quantity.ts';
import { readNumber } from '../../../../shared/typedNumbers.ts';

/** A typed count: null for none, undefined for a text that can't be a count. */
export function readCounted(text: string): number | null | undefined {
  if (text === '') return null;
  const quantity = readNumber(text);
  return quantity !== null && quantity >= 0 && quantity <= LARGEST_QUANTITY ? quantity : undefined;
}

/** What somebody has counted in one place, by a code that stands for so many pieces. */
export type Figure = {
  quantity: number;
  pack: number /** When, if it was before the last one. */;
  counted?: string | null;
};

/** `size` is how many pieces the figure counts at a time. */
export type FigurePart = Figure & { size: number };

type Reading = { total: number; parts: readonly FigurePart[] };

/** Each of them may be read in two ways. */
const MOST_PLACES = 6;

/**
 * What figures that were typed over one another come to, as it fits the stock best: usually only the last one counts. Where
 * the goods lie in several places, those before it do too, and whoever scans packs may count these.
 */
export function readFigures(
  figures: readonly Figure[],
  expected: number,
  { mayBePacks = false } = {},
): Reading {
  let readings: readonly Reading[] = [{ total: 0, parts: [] }];
  let best: Reading | undefined;
  for (const figure of figures.slice(-MOST_PLACES).toReversed()) {
    const sizes = mayBePacks && figure.pack > 1 ? [1, figure.pack] : [1];
    readings = readings.flatMap(({ total, parts }) =>
      sizes.map((size) => ({
        total: tidyQuantity(total + figure.quantity * size),
        parts: [{ ...figure, size }, ...parts],
      })),
    );
    for (const reading of readings)
      if (!best || Math.abs(reading.total - expected) < Math.abs(best.total - expected)) best = reading;
  }
  return best ?? readings[0]!;
}
