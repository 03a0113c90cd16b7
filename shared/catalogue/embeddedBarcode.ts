/** How a scale or price labeller writes an item's code and its price or weight into a barcode. */
export type EmbeddedLayout = {
  /** Leading digits that mark such a barcode. */
  prefixes: readonly string[];
  kind: 'price' | 'weight';
  itemDigits: number;
  /** Of a weight. */
  decimals: number;
};

export type EmbeddedReading =
  { itemCode: string; kind: 'price'; price: number } | { itemCode: string; kind: 'weight'; weight: number };

const DEFAULTS: EmbeddedLayout = { prefixes: ['2'], kind: 'price', itemDigits: 6, decimals: 2 };

/** The reading of a scale's barcode, or null for any other text. */
export function parseEmbeddedBarcode(
  barcode: string,
  layout: Partial<EmbeddedLayout> = {},
): EmbeddedReading | null {
  const { prefixes, kind, itemDigits, decimals } = { ...DEFAULTS, ...layout };
  const code = barcode.trim();
  if (!/^\d{12,13}$/.test(code)) return null;
  const prefix = prefixes.find((start) => code.startsWith(start));
  if (prefix === undefined) return null;

  // The 13th digit is a check digit that many labellers get wrong, so it is not read.
  const body = code.slice(prefix.length, 12);
  const itemCode = body.slice(0, itemDigits);
  const digits = body.slice(itemDigits);
  if (digits === '') return null;
  return kind === 'price'
    ? { itemCode, kind, price: Number(digits) }
    : { itemCode, kind, weight: Number(digits) / 10 ** decimals };
}
