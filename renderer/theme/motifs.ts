/** A line drawing for each kind of business, on a 120 × 120 grid. */

const dot = (x: number, y: number, radius: number) =>
  `M${x - radius} ${y}a${radius} ${radius} 0 1 0 ${2 * radius} 0a${radius} ${radius} 0 1 0 ${-2 * radius} 0`;

/**
 * Each entry is the data of a single SVG path, so separate strokes are joined by further M
 * commands in the same string. Circles come from `dot`, which starts at the left edge and draws
 * two half arcs: `dot(48, 92, 6)` gives "M42 92a6 6 0 1 0 12 0a6 6 0 1 0 -12 0". It ends back at
 * that left edge, so what follows it should begin with an absolute M. The shapes are outlines
 * only, since `motifSvg` sets no fill.
 */
const drawings = {
  trolley: `M12 24h14l14 50h48l12-36H32M36 56h58M56 38l4 36M76 38l-2 36${dot(48, 92, 6)}${dot(80, 92, 6)}`,
  bags: 'M18 46h46l4 56H14zM30 56V40a11 11 0 0 1 22 0v16M70 60h28l6 42H78M78 68V58a7 7 0 0 1 14 0v10',
  pharmacy: 'M40 18h40v20H40zM34 38h52v58a6 6 0 0 1-6 6H40a6 6 0 0 1-6-6zM60 54v32M44 70h32',
  dining: 'M30 18v24a14 14 0 0 0 28 0V18M44 18v84M86 102V18C70 26 66 46 66 64h20',
  coffee:
    'M24 48h62v26a22 22 0 0 1-22 22H46a22 22 0 0 1-22-22zM86 54h6a12 12 0 0 1 0 24h-7M42 36c-5-6 5-10 0-18M56 36c-5-6 5-10 0-18M70 36c-5-6 5-10 0-18M20 106h70',
  drinks: `M22 26h76L60 66zM60 66v36M40 102h40M36 40h48M68 54 88 12${dot(52, 50, 5)}`,
  burger:
    'M22 54a38 32 0 0 1 76 0zM16 66c8 0 8 8 15 8s7-8 15-8 7 8 14 8 7-8 14-8 7 8 15 8 7-8 15-8M22 84h76v4a14 14 0 0 1-14 14H36a14 14 0 0 1-14-14zM46 40h2M60 34h2M74 42h2',
  bread: 'M24 54c-14-4-12-30 10-30h52c22 0 24 26 10 30v44H24zM42 40l10 14M60 40l10 14M78 40l8 12',
  laundry: `M24 16h72v88H24zM24 38h72M34 27h14M82 27h2M72 27h2${dot(60, 71, 23)}M38 72c8-8 14 6 22 0s14-6 22 0`,
  tailoring:
    'M18 84h84v16H18zM84 84V56H46v10H22V42a12 12 0 0 1 12-12h68v54M34 66v18M102 42h8M52 30V18h18v12M60 92h24',
  electronics:
    'M34 34h52v52H34zM48 48h24v24H48zM46 34V18M60 34V18M74 34V18M46 102V86M60 102V86M74 102V86M34 46H18M34 60H18M34 74H18M102 46H86M102 60H86M102 74H86',
  phone: `M40 12h40a7 7 0 0 1 7 7v82a7 7 0 0 1-7 7H40a7 7 0 0 1-7-7V19a7 7 0 0 1 7-7zM54 22h12M33 90h54${dot(60, 99, 3)}`,
  auto: `M25 78H12V62l16-6 14-24h34l18 24 14 6v16H95M73 78H47M42 56l8-14h10v14zM70 56V42h4l10 14z${dot(36, 80, 11)}${dot(84, 80, 11)}`,
  crates: 'M12 62h46v40H12zM62 62h46v40H62zM37 18h46v40H37zM28 62v14h14V62M78 62v14h14V62M53 18v14h14V18',
  truck: `M22 86H12V32h58v54H42M70 50h20l18 18v18h-10M78 86H70M80 58h8l10 12H80z${dot(32, 88, 10)}${dot(88, 88, 10)}`,
  salon: `${dot(28, 92, 11)}${dot(62, 92, 11)}M34 82 60 20M56 82 30 20M88 16v88M88 22h16M88 34h16M88 46h16M88 58h16M88 70h16M88 82h16M88 94h16`,
  spa: 'M60 92C36 92 18 80 14 56c16 0 28 8 34 18M60 92c24 0 42-12 46-36-16 0-28 8-34 18M60 92c-18-14-22-42 0-66 22 24 18 52 0 66zM28 106h64',
  service: 'M18 84a42 42 0 0 1 84 0zM10 98h100M60 42V32M48 30h24M34 74a28 28 0 0 1 18-18',
  books: 'M18 20h22v82H18zM40 34h20v68H40zM66 36l19-6 21 66-19 6zM18 38h22M18 84h22M40 50h20M72 54l19-6',
  tools: 'M14 26h44v18H14zM30 44v60h12V44M84 104V62a18 18 0 0 1-2-32v16h16V30a18 18 0 0 1-2 32v42z',
  furniture:
    'M28 58V40a12 12 0 0 1 12-12h40a12 12 0 0 1 12 12v18M28 76V64a8 8 0 0 0-16 0v30h96V64a8 8 0 0 0-16 0v12zM60 28v48M24 94v10M96 94v10',
  factory: 'M12 102V54l26 18V54l26 18V54l26 18V18h16v84zM28 86h10M52 86h10M76 86h10',
  fitness: 'M38 60h44M24 34h14v52H24zM82 34h14v52H82zM12 46h12v28H12zM96 46h12v28H96z',
  store:
    'M22 50v54h76V50M14 40l12-22h68l12 22M14 40a11.5 11.5 0 0 0 23 0 11.5 11.5 0 0 0 23 0 11.5 11.5 0 0 0 23 0 11.5 11.5 0 0 0 23 0zM46 104V74h28v30',
} as const;

/**
 * Taken from the table's own keys, so a new drawing becomes a valid key without a second list to
 * maintain.
 */
export type MotifKey = keyof typeof drawings;

/**
 * Written by motif for reading and turned round for lookup by type: the row for "trolley" yields
 * three entries, "supermarket", "grocery" and "minimart", all leading to it. The types in a row
 * are split at single spaces, so a name cannot contain one. If a type stood in two rows, the later
 * row would win. `as const` keeps the motif names literal, which lets the type checker reject a
 * row whose drawing does not exist.
 */
const byType = new Map<string, MotifKey>(
  (
    [
      ['trolley', 'supermarket grocery minimart'],
      ['bags', 'mall retail fashion'],
      ['pharmacy', 'pharmacy'],
      ['dining', 'restaurant'],
      ['coffee', 'cafe'],
      ['drinks', 'bar'],
      ['burger', 'fastfood'],
      ['bread', 'bakery'],
      ['laundry', 'laundry drycleaner'],
      ['tailoring', 'tailoring fashion_design'],
      ['electronics', 'repair electronics_repair'],
      ['phone', 'phone_repair'],
      ['auto', 'auto_workshop spare_parts'],
      ['crates', 'warehouse wholesale'],
      ['truck', 'distributor'],
      ['salon', 'salon'],
      ['spa', 'spa'],
      ['service', 'service'],
      ['books', 'bookshop'],
      ['tools', 'hardware'],
      ['furniture', 'furniture'],
      ['factory', 'manufacturer'],
      ['fitness', 'gym'],
    ] as const
  ).flatMap(([motif, types]) => types.split(' ').map((type) => [type, motif] as const)),
);

/**
 * Null, undefined and types without a row all end at "store", the one drawing that no row names,
 * so a caller always gets something to draw. The match is exact, including case: "cafe" finds
 * "coffee", "Cafe" finds "store".
 */
export function motifFor(businessType?: string | null): MotifKey {
  return byType.get(businessType ?? '') ?? 'store';
}

/**
 * Returns markup as a string, which `Motif.tsx` inserts as raw HTML. Nothing is escaped here, so
 * the key must stay one of the table's own and the width a number. The stroke width counts in
 * units of the 120-unit grid and scales with the drawing: 3 shown at 60 pixels is a line of 1.5
 * pixels. The colour is the text colour of the element around it.
 */
export function motifSvg(key: MotifKey, strokeWidth = 2): string {
  return (
    '<svg viewBox="0 0 120 120" fill="none" stroke="currentColor" aria-hidden="true" focusable="false" ' +
    `stroke-width="${strokeWidth}" stroke-linecap="round" stroke-linejoin="round"><path d="${drawings[key]}"/></svg>`
  );
}
