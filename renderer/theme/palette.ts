import {
  accentHover,
  BLACK,
  contrast,
  ensureContrast,
  mixColors,
  parseColor,
  readableInk,
  readableStep,
  softTint,
  solidFill,
  WHITE,
} from './colours.ts';
import { type PaletteOverride, palette, type Theme } from './tokens.ts';

/** Theme variables by name. A variable left out keeps the value of the base palette. */
export type ThemeVariables = Record<`--${string}`, string>;

/** The theme variables that follow from a business's accent and its own colours. */
export function derivePalette(theme: Theme, accent: string, override: PaletteOverride = {}): ThemeVariables {
  const base = palette[theme];
  const dark = theme === 'dark';
  const own = (value?: string | null) => (parseColor(value) ? (value ?? undefined) : undefined);
  const ownSurface = own(override.surface);
  const ownInk = own(override.ink);
  const ownBg = own(override.bg);

  const chosen = own(override.accent) ?? accent;
  const surface = ownSurface ?? base.surface;
  const bg = ownBg ?? base.bg;
  const towards = dark ? WHITE : BLACK;
  const raised = (darkShare: number, lightShare: number) =>
    mixColors(surface, towards, dark ? darkShare : lightShare);
  const inset = ownSurface ? raised(0.95, 0.96) : base.surface2;
  const highlight = ownSurface ? raised(0.9, 0.91) : base.surface3;

  const wantedInk = ownInk ?? base.ink;
  const ink = contrast(wantedInk, surface) >= 4.5 ? wantedInk : readableInk(surface);
  // A surface of the shop's own can need other inks than the palette's, also when none were chosen.
  const reinked = ownInk !== undefined || !reads([base.ink, base.ink2, base.ink3], [surface, inset]);
  const ink2 = reinked ? readableStep(ink, surface, 0.72, 4.5, [surface, inset]) : base.ink2;
  const ink3 = reinked ? readableStep(ink, surface, 0.6, 4.5, [surface, inset]) : base.ink3;
  const inks = [ink, ink2, ink3];

  const soft = softTint(chosen, surface, inks, dark ? [0.24, 0.18, 0.12, 0.08, 0.05] : [0.12, 0.09, 0.06]);
  const softStrong = softTint(
    chosen,
    surface,
    inks,
    dark ? [0.34, 0.26, 0.18, 0.12, 0.08] : [0.2, 0.15, 0.1],
  );
  const ground = groundInks(bg, inks, chosen);
  const edge = reach(chosen, [bg, surface, inset, highlight], 3);
  const fill = solidFill(chosen);

  const variables: ThemeVariables = {
    '--accent': fill.background,
    '--accent-hover': accentHover(fill.background),
    '--on-accent': fill.ink,
    '--accent-strong': reach(chosen, ground['--ground-ink'] ? [surface, soft] : [surface, bg, soft], 4.5),
    '--soft': soft,
    '--accent-soft': soft,
    '--soft-strong': softStrong,
    '--focus-ring': edge,
    '--accent-edge': contrast(fill.background, surface) >= 3 ? fill.background : edge,
  };
  if (ownBg) variables['--bg'] = ownBg;
  if (ownSurface) {
    variables['--surface'] = ownSurface;
    variables['--surface-2'] = inset;
    variables['--surface-3'] = highlight;
    variables['--line'] = raised(0.88, 0.89);
    variables['--line-strong'] = raised(0.84, 0.86);
    variables['--hairline'] = raised(0.9, 0.9);
    variables['--paper'] = ownSurface;
  }
  if (ownSurface || ownBg) {
    const fieldEdge = reach(base.fieldEdge, [bg, surface, inset], 3);
    variables['--field-edge'] = fieldEdge;
    variables['--control-edge'] = fieldEdge;
  }
  if (reinked) {
    variables['--ink'] = ink;
    variables['--ink-2'] = ink2;
    variables['--ink-3'] = ink3;
    variables['--selected'] = ink;
    variables['--on-selected'] = surface;
  }
  return { ...variables, ...statusColours(theme, surface, inset, ink), ...ground };
}

const STATUSES = ['ok', 'warn', 'bad', 'info'] as const;

/** The status colours again, where a surface of the shop's own makes the palette's hard to read. */
function statusColours(theme: Theme, surface: string, inset: string, ink: string): ThemeVariables {
  const base = palette[theme];
  const variables: ThemeVariables = {};
  for (const status of STATUSES) {
    if (reads([base[status]], [surface, inset]) && reads([ink], [base[`${status}Bg`]])) continue;
    const text = reach(base[status], [surface, inset], 4.5);
    const tint = softTint(text, surface, [ink, text], [0.14, 0.1, 0.06, 0.03]);
    variables[`--${status}`] = reach(text, [tint], 4.5);
    variables[`--${status}-bg`] = tint;
  }
  return variables;
}

/** Inks for what stands on the page ground itself, when that is dark under light cards or the reverse. */
function groundInks(bg: string, inks: readonly string[], accent: string): ThemeVariables {
  if (reads(inks, [bg])) return {};
  const ink = readableInk(bg);
  return {
    '--ground-ink': ink,
    '--ground-ink-2': readableStep(ink, bg, 0.8, 4.5),
    '--ground-ink-3': readableStep(ink, bg, 0.7, 4.5),
    '--ground-accent': ensureContrast(accent, bg, 4.5),
  };
}

function reads(inks: readonly string[], grounds: readonly string[]): boolean {
  return inks.every((ink) => grounds.every((ground) => contrast(ink, ground) >= 4.5));
}

/** A colour moved until it reaches the ratio against one ground after the other. */
function reach(color: string, grounds: readonly string[], ratio: number): string {
  return grounds.reduce((result, ground) => ensureContrast(result, ground, ratio), color);
}
