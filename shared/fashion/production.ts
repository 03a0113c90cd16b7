import { roundTo } from '../rounding.ts';

/** What a fashion house stocks to make things of. */
export const MATERIAL_KINDS = [
  'fabric',
  'lining',
  'interlining',
  'trim',
  'embellishment',
  'packaging',
  'composite',
] as const;
export type MaterialKind = (typeof MATERIAL_KINDS)[number];

/** The product categories of a fashion house, in their order; materials stand in the later ones. */
export const FASHION_CATEGORIES = [
  'Bespoke',
  'Ready-to-wear',
  'Bridal',
  'Alterations',
  'Accessories',
  'Fabrics',
  'Linings & interfacing',
  'Trims & notions',
  'Beads & stones',
  'Packaging',
  'Composite materials',
] as const;

/** The way of a production batch; it only moves forward. "cancelled" ends a batch from outside the chain. */
export const BATCH_STATUSES = ['planned', 'cutting', 'sewing', 'finishing', 'qc', 'completed'] as const;
export type BatchStatus = (typeof BATCH_STATUSES)[number] | 'cancelled';

/** Null for a batch that is completed or cancelled. */
export function nextStatus(status: BatchStatus): BatchStatus | null {
  return status === 'cancelled' ? null : (BATCH_STATUSES[BATCH_STATUSES.indexOf(status) + 1] ?? null);
}

export function isOpenBatch(status: string): boolean {
  return status !== 'completed' && status !== 'cancelled';
}

/** Of a batch or of one of its sizes, what is still being made. */
export function piecesLeft(made: { planned: number; produced: number; rejected: number }): number {
  return Math.max(0, made.planned - made.produced - made.rejected);
}

export const BATCH_LABELS: Readonly<Record<BatchStatus, string>> = {
  planned: 'Planned',
  cutting: 'Cutting',
  sewing: 'Sewing',
  finishing: 'Finishing',
  qc: 'Quality check',
  completed: 'Completed',
  cancelled: 'Cancelled',
};

export const QC_CHECKLIST = [
  'Measurements to spec',
  'Seams and stitching',
  'Embellishment secure',
  'Buttons, zips and fastenings',
  'Pressed and finished',
  'Labels and hang tag',
  'No stains, pulls or marks',
] as const;

/** How the pieces of a batch spread over sizes. */
export const SIZE_RUNS = {
  'S–XXL': { S: 1, M: 2, L: 2, XL: 1, XXL: 1 },
  'XS–XL': { XS: 1, S: 2, M: 2, L: 2, XL: 1 },
  Kids: { '2-3': 1, '4-5': 1, '6-7': 1, '8-9': 1, '10-11': 1 },
} as const satisfies Record<string, Record<string, number>>;

type BySize = Readonly<Record<string, number>>;

/** Material for a batch, to three decimals: larger sizes may take more of it than the piece it is planned for. */
export function materialNeed(
  perPiece: number,
  pieces: BySize,
  sizeFactors: BySize | null | undefined,
  wastagePercent: number,
): number {
  const factors = new Map(
    Object.entries(sizeFactors ?? {}).map(([size, factor]) => [size.toLowerCase(), factor]),
  );
  const factorOf = (size: string) =>
    namesOf(size)
      .map((name) => factors.get(name))
      .find((factor) => factor !== undefined) ?? 1;
  const weighted = Object.entries(pieces).reduce((sum, [size, count]) => sum + count * factorOf(size), 0);
  return roundTo(perPiece * weighted * (1 + Math.max(0, wastagePercent) / 100), 3);
}

/** What a bill may call a size: "Blue / 42" also goes by "42", and "Lemon / 26 cm" by "26 cm". */
function namesOf(size: string): string[] {
  const name = size.toLowerCase();
  return [name, ...name.split(/\s*[/·,]\s*/), ...name.split(/[\s/·,]+/)];
}

/** Use that is further above the plan than this many per cent is shown as a problem. */
export const TOLERATED_VARIANCE = 5;

/** By how many per cent use differs from plan, to one decimal. */
export function variancePercent(planned: number | null | undefined, used: number): number {
  if (!planned) return used ? 100 : 0;
  return roundTo(((used - planned) / planned) * 100, 1);
}

/** The size in a variant's name: "Blue / M" is an M. A name without a known size is a size of its own. */
export function sizeInName(name: string): string {
  const known = Object.values(SIZE_RUNS).flatMap((run) => Object.keys(run));
  const words = name.split(/[\s/·,]+/);
  return known.find((size) => words.some((word) => word.toUpperCase() === size.toUpperCase())) ?? name;
}
