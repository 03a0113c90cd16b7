/** The product's own mark, shared by the screens and the splash: a tile, one stroke and a coin. */
export const BRAND = { mint: '#94ffb4', ink: '#11141a' } as const;

/** On a 64 × 64 grid. */
export const MARK = {
  grid: 64,
  corner: 14,
  glyph: 'M19 19h27L20 47h12',
  stroke: 7,
  /** Centres the glyph for the eye. */
  shift: -1.5,
  coin: { x: 46, y: 47, radius: 6 },
} as const;
