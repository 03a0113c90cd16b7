/** The label sheets and rolls that shops buy. Lengths are in millimetres. */

export type LabelStock = {
  /**
   * Also kept in a template's `stock` and built into the key of `stockUseKey`, so renaming one
   * cuts both ties.
   */
  id: string;
  kind: 'sheet' | 'roll';
  /** Printed on the pack of a sheet. */
  code?: string;
  width: number;
  height: number;
  columns: number;
  /** 0 on a roll. */
  rows: number;
  marginTop: number;
  /**
   * Counted on both sides: a4_24 takes 2 × 7.25 + 3 × 63.5 + 2 × 2.5 = 210 mm, the full width of
   * A4.
   */
  marginSide: number;
  gapX: number;
  gapY: number;
  /** What it suits, in English. */
  use: string;
  recommended?: boolean;
  /**
   * The labels reach the rim of the paper, as 4 × 52.5 = 210 mm does without margins or gaps.
   */
  edgeToEdge?: boolean;
};

/**
 * Mind the order: sizes and counts go across first, then down, but margins go top first, then
 * side. The compiler cannot tell them apart.
 */
type Pair = readonly [number, number];

function sheet(
  id: string,
  [width, height]: Pair,
  [columns, rows]: Pair,
  [marginTop, marginSide]: Pair,
  use: string,
): LabelStock {
  // The gaps are those of most sheets here. An entry that differs overrides them after the spread,
  // as a4_84 does with gapX 3.
  return { id, kind: 'sheet', width, height, columns, rows, marginTop, marginSide, gapX: 2.5, gapY: 0, use };
}

function roll(id: string, width: number, height: number, use: string, recommended = false): LabelStock {
  // One label across, with 2 mm between rows. `labelGeometry` gives a roll one row per page
  // whatever `rows` says.
  const layout = { columns: 1, rows: 0, marginTop: 0, marginSide: 0, gapX: 0, gapY: 2 };
  // Spreading false adds nothing, so a roll that is not recommended lacks the key instead of
  // holding false.
  return { id, kind: 'roll', width, height, ...layout, use, ...(recommended && { recommended }) };
}

// biome-ignore format: one stock a line
export const LABEL_STOCKS: readonly LabelStock[] = [
  { ...sheet('a4_65', [38.1, 21.2], [5, 13], [10.7, 4.7], 'Small barcode stickers'), code: 'L7651', recommended: true },
  { ...sheet('a4_21', [63.5, 38.1], [3, 7], [15.15, 7.2], 'Product and shelf labels'), code: 'L7160' },
  // The pack says 64 mm, but three of those with their gaps and margins are wider than A4.
  { ...sheet('a4_24', [63.5, 33.9], [3, 8], [12.9, 7.25], 'Retail items'), code: 'L7159' },
  { ...sheet('a4_40', [52.5, 29.7], [4, 10], [0, 0], 'Small products'), gapX: 0, edgeToEdge: true },
  { ...sheet('a4_84', [46, 11.1], [4, 21], [31.95, 8.5], 'Tiny price and barcode tags'), code: 'L7656', gapX: 3 },
  { ...sheet('a4_14', [99.1, 38.1], [2, 7], [15.15, 4.65], 'Larger barcodes with text'), code: 'L7163' },
  { ...sheet('a4_8', [99.1, 67.7], [2, 4], [13.1, 4.65], 'Shipping and carton labels'), code: 'L7165' },
  roll('roll_38x25', 38, 25, 'Standard retail barcode labels', true),
  roll('roll_40x30', 40, 30, 'Name, price and barcode', true),
  roll('roll_25x15', 25, 15, 'Jewellery and very small items'),
  roll('roll_30x20', 30, 20, 'Small product barcodes'),
  roll('roll_50x25', 50, 25, 'Product labels with more text'),
  roll('roll_50x30', 50, 30, 'Supermarket items'),
  roll('roll_60x40', 60, 40, 'Larger product labels'),
  roll('roll_100x50', 100, 50, 'Carton and inventory labels'),
  roll('roll_100x150', 100, 150, 'Shipping labels (4 × 6 in)'),
  { ...roll('roll_32x25_3up', 32, 25, 'Three across, for small items'), columns: 3, marginSide: 1.5, gapX: 2 },
  { ...roll('roll_45x90_tag', 45, 90, 'Garment hang tags'), gapY: 3 },
];

export const stockUseKey = (id: string) => `products.labels.stock.use.${id}`;
