/** The tables the look is made of: base palettes, accents, ready-made palettes and widths. */

export type Theme = 'light' | 'dark';

/**
 * `satisfies` makes the compiler demand both themes with string values, while `as const` keeps the
 * literal type of each value. It doesn't demand the same names in both, so a colour added to one
 * theme must be added to the other by hand. Some values aren't hex colours: `softMix` is a
 * percentage and the light `softBase` a colour name.
 */
export const palette = {
  light: {
    bg: '#eceef1',
    surface: '#ffffff',
    surface2: '#f4f5f7',
    surface3: '#e8ebef',
    line: '#e3e6eb',
    lineStrong: '#dfe2e7',
    ink: '#11141a',
    ink2: '#4b5361',
    ink3: '#616a7a',
    ok: '#15803d',
    okBg: '#eaf7ee',
    warn: '#a35a06',
    warnBg: '#fdf3e2',
    bad: '#c42b2b',
    badBg: '#fdeeee',
    info: '#1d4ed8',
    infoBg: '#eef3fe',
    paper: '#fffefa',
    fieldEdge: '#7f8590',
    dangerFill: '#c42b2b',
    okFill: '#15803d',
    onDanger: '#ffffff',
    softMix: '12%',
    softBase: 'white',
  },
  dark: {
    bg: '#0d0f12',
    surface: '#171a1f',
    surface2: '#20242b',
    surface3: '#2a2f37',
    line: '#2a2f37',
    lineStrong: '#2a2f37',
    ink: '#f4f5f7',
    ink2: '#a3a9b3',
    ink3: '#9097a5',
    ok: '#4ade80',
    okBg: '#12281a',
    warn: '#fbbf24',
    warnBg: '#2b2210',
    bad: '#f87171',
    badBg: '#2e1515',
    info: '#93c5fd',
    infoBg: '#142033',
    paper: '#1f2228',
    fieldEdge: '#6a707b',
    dangerFill: '#b91c1c',
    okFill: '#15803d',
    onDanger: '#ffffff',
    softMix: '24%',
    softBase: '#171a1f',
  },
} as const satisfies Record<Theme, Record<string, string>>;

/** The product's own accent. */
export const brandAccent: Record<Theme, string> = { light: '#137634', dark: '#17823c' };

/** Window widths in pixels from which the next larger layout applies. */
export const breakpoints = { phone: 640, laptop: 1100, desktop: 1320 } as const;

/**
 * A tablet has no breakpoint of its own: it is the band from `phone` up to `laptop`.
 */
export type Surface = 'phone' | 'tablet' | 'desktop';

/**
 * A breakpoint belongs to the larger side: 639 gives phone, 640 and 1099 give tablet, 1100 gives
 * desktop. The `desktop` breakpoint plays no part here, so 1320 changes nothing.
 */
export function surfaceFor(width: number): Surface {
  if (width < breakpoints.phone) return 'phone';
  return width < breakpoints.laptop ? 'tablet' : 'desktop';
}

/**
 * Serves both as the entry for "general" and as the fallback, so a type without an accent looks
 * like a general business.
 */
const GENERAL_ACCENT = '#4f46e5';

/**
 * The keys are plain strings, so the compiler doesn't compare them with the business types. A type
 * left out, such as "gym", gets the general accent.
 */
const accents = new Map<string, string>([
  ['supermarket', '#4f46e5'],
  ['grocery', '#16a34a'],
  ['minimart', '#0ea5e9'],
  ['mall', '#7c3aed'],
  ['retail', '#4f46e5'],
  ['fashion', '#db2777'],
  ['bookshop', '#b45309'],
  ['hardware', '#57534e'],
  ['spare_parts', '#1d4ed8'],
  ['furniture', '#92400e'],
  ['bakery', '#ea580c'],
  ['wholesale', '#0f766e'],
  ['distributor', '#0f766e'],
  ['warehouse', '#475569'],
  ['service', '#2563eb'],
  ['general', GENERAL_ACCENT],
  ['pharmacy', '#059669'],
  ['restaurant', '#ea580c'],
  ['cafe', '#a16207'],
  ['bar', '#9333ea'],
  ['fastfood', '#dc2626'],
  ['laundry', '#0284c7'],
  ['drycleaner', '#0369a1'],
  ['tailoring', '#7c2d12'],
  ['fashion_design', '#9d174d'],
  ['repair', '#7c3aed'],
  ['electronics_repair', '#6d28d9'],
  ['phone_repair', '#5b21b6'],
  ['auto_workshop', '#1e3a8a'],
  ['salon', '#be185d'],
  ['spa', '#0d9488'],
]);

/**
 * A missing, null or empty type is looked up as "general", and the match is exact: "bakery" gives
 * #ea580c, while "Bakery" has no entry and falls back to #4f46e5.
 */
export function accentFor(businessType?: string | null): string {
  return accents.get(businessType || 'general') ?? GENERAL_ACCENT;
}

/** Colours that a business lays over a base palette; each may be missing. */
export type PaletteOverride = {
  accent?: string | null;
  bg?: string | null;
  surface?: string | null;
  ink?: string | null;
};

/**
 * `Required` removes only the question marks, so by type `bg`, `surface` and `ink` may still be
 * null; the added `accent: string` rules that out for the accent.
 */
export type PalettePreset = Record<Theme, Required<PaletteOverride> & { accent: string }> & {
  /**
   * Must be unique, since `presetFor` stops at the first match.
   */
  key: string;
  name: string;
};

/**
 * The tuples fix the number of colours but not their order: two swapped colours still compile, so
 * keep to accent, bg, surface, ink.
 */
function preset(
  key: string,
  name: string,
  [accent, bg, surface, ink]: [string, string, string, string],
  [darkAccent, darkBg, darkSurface, darkInk]: [string, string, string, string],
): PalettePreset {
  return {
    key,
    name,
    light: { accent, bg, surface, ink },
    dark: { accent: darkAccent, bg: darkBg, surface: darkSurface, ink: darkInk },
  };
}

/** Each: accent, page ground, surface and ink, in light and then in dark. */
export const PALETTE_PRESETS: readonly PalettePreset[] = [
  preset(
    'ocean',
    'Ocean',
    ['#0369a1', '#e8f1f8', '#ffffff', '#0b1b2b'],
    ['#38bdf8', '#07131f', '#0e1e2e', '#e6f1fa'],
  ),
  preset(
    'forest',
    'Forest',
    ['#15803d', '#ebf2ec', '#ffffff', '#10200f'],
    ['#4ade80', '#0a140d', '#122018', '#e5f2e8'],
  ),
  preset(
    'sunset',
    'Sunset',
    ['#ea580c', '#fbf0e8', '#fffdfb', '#2a140a'],
    ['#fb923c', '#170d08', '#23150e', '#fbeee6'],
  ),
  preset(
    'berry',
    'Berry',
    ['#be185d', '#f8edf2', '#ffffff', '#2a0c19'],
    ['#f472b6', '#170a11', '#23121c', '#fbe8f1'],
  ),
  preset(
    'royal',
    'Royal purple',
    ['#6d28d9', '#f0edfb', '#ffffff', '#1a1033'],
    ['#a78bfa', '#0f0b1c', '#1a142c', '#eeeafc'],
  ),
  preset(
    'graphite',
    'Graphite',
    ['#334155', '#eceff3', '#ffffff', '#0f172a'],
    ['#cbd5e1', '#0b0e13', '#151a22', '#e2e8f0'],
  ),
  preset(
    'lagoon',
    'Lagoon',
    ['#0f766e', '#e9f4f3', '#ffffff', '#0a1f1d'],
    ['#2dd4bf', '#071413', '#0f1f1e', '#e2f5f3'],
  ),
  preset(
    'crimson',
    'Crimson',
    ['#b91c1c', '#f7eded', '#ffffff', '#260b0b'],
    ['#f87171', '#150909', '#221111', '#fbe9e9'],
  ),
  preset(
    'gold',
    'Gold',
    ['#b45309', '#faf3e6', '#fffdf8', '#231708'],
    ['#fbbf24', '#141007', '#211a0d', '#fbf3e0'],
  ),
  preset(
    'midnight',
    'Midnight blue',
    ['#4338ca', '#edeffb', '#ffffff', '#111433'],
    ['#818cf8', '#0a0c1a', '#13162a', '#e6e8fb'],
  ),
];

/**
 * Gives undefined for a missing, null or unknown key, so callers must cope with having no preset.
 * The result is the list's own entry, not a copy.
 */
export function presetFor(key?: string | null): PalettePreset | undefined {
  return PALETTE_PRESETS.find((one) => one.key === key);
}
