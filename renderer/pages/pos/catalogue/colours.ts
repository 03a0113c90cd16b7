/*
 * Works out colours from the hue of a category or button and the inks of the theme in force.
 * useThemeInks reads the inks from the page and renews them when the root element's theme or style
 * attribute changes. The functions for tints and top buttons take the inks as an argument and
 * don't touch the page, so they work with defaultInks as well.
 */
import { useMemo, useSyncExternalStore } from 'react';

import { CATEGORY_SWATCHES, validColour } from '../../../kit/swatches.ts';
import { ensureContrast, mixColors, parseColor, softTint, solidFill, WHITE } from '../../../theme/colours.ts';
import { palette, type Theme } from '../../../theme/tokens.ts';

/** The colours of tiles, category keys and top buttons. All of them keep their text readable. */

const INK_VARIABLES = {
  surface: '--surface',
  ink: '--ink',
  ink2: '--ink-2',
  ink3: '--ink-3',
  bad: '--bad',
  warn: '--warn',
} as const;

export type ThemeInks = { theme: Theme } & Record<keyof typeof INK_VARIABLES, string>;

export function defaultInks(theme: Theme): ThemeInks {
  const { surface, ink, ink2, ink3, bad, warn } = palette[theme];
  return { theme, surface, ink, ink2, ink3, bad, warn };
}

function readThemeInks(): ThemeInks {
  const root = document.documentElement;
  const style = getComputedStyle(root);
  // A variable that is missing or can't be parsed drops out here. The theme's default then stands
  // for that ink alone, because the values read are spread last.
  const shown = Object.entries(INK_VARIABLES)
    .map(([name, variable]) => [name, style.getPropertyValue(variable).trim()])
    .filter(([, colour]) => parseColor(colour));
  return { ...defaultInks(root.dataset.theme === 'dark' ? 'dark' : 'light'), ...Object.fromEntries(shown) };
}

function watchTheme(changed: () => void): () => void {
  const observer = new MutationObserver(changed);
  observer.observe(document.documentElement, { attributeFilter: ['data-theme', 'style'] });
  return () => observer.disconnect();
}

/**
 * Defined once outside the hook, because a new subscribe function on each render would make React
 * subscribe again.
 */
const watchNothing = () => () => {};

/** Switched off, it reads and watches nothing. */
export function useThemeInks(enabled = true): ThemeInks {
  const root = document.documentElement;
  // The attributes are cheap to compare; the computed style is read only when they change.
  const look = useSyncExternalStore(enabled ? watchTheme : watchNothing, () =>
    enabled ? `${root.dataset.theme} ${root.getAttribute('style')}` : null,
  );
  // When enabled, the snapshot is a string that is never empty, so a falsy one means switched off
  // and gives the light defaults.
  return useMemo(() => (look ? readThemeInks() : defaultInks('light')), [look]);
}

const TINT_STEPS = [0.34, 0.3, 0.26, 0.22, 0.18, 0.14, 0.1, 0.06, 0];

export type TileTint = { background: string; edge: string };

/**
 * Gives null, and so an untinted tile, when the category has no valid colour or the surface can't
 * be parsed.
 */
export function categoryTileTint(colour: string | null | undefined, inks: ThemeInks): TileTint | null {
  const edge = validColour(colour);
  if (!edge || !parseColor(inks.surface)) return null;
  const texts = [inks.ink, inks.ink2, inks.ink3, inks.bad, inks.warn].filter(parseColor);
  return { background: softTint(edge, inks.surface, texts, TINT_STEPS), edge };
}

export function categoryKeyFill(colour: string | null | undefined) {
  const valid = validColour(colour);
  return valid ? solidFill(valid) : null;
}

export function categoryKeyStyle({ background, ink }: ReturnType<typeof solidFill>, chosen: boolean) {
  // CSS paints the first shadow on top, so the outer 3 pixels show the ink and the next 2 the
  // fill. Shadows take no room, so a key doesn't shift when it is chosen.
  const boxShadow = chosen ? `inset 0 0 0 3px ${ink}, inset 0 0 0 5px ${background}` : undefined;
  return { background, color: ink, borderColor: 'transparent', boxShadow };
}

/** A category without a colour of its own gets one by its id, so that it is the same every day. */
export function categoryColour(id: number | null, colour?: string | null): string {
  // The last swatch is kept for a missing id, as the remainder never reaches it. If there were 12
  // swatches, id 3 would give 15 % 11 = 4, and so would id 14: colours can repeat.
  return (
    validColour(colour) ?? CATEGORY_SWATCHES.at(id ? (id * 5) % (CATEGORY_SWATCHES.length - 1) : -1)!.colour
  );
}

const TOP_BUTTON_HUES = {
  held: '#7c3aed',
  recent: '#2563eb',
  register: '#0d9488',
  practice: '#ea580c',
  help: '#db2777',
  notifications: '#0891b2',
  fullscreen: '#4f46e5',
  more: '#64748b',
} as const;

export type TopButton = keyof typeof TOP_BUTTON_HUES;

export function topButtonTone(button: TopButton, inks: ThemeInks): { background: string; ink: string } {
  const hue = TOP_BUTTON_HUES[button];
  const dark = inks.theme === 'dark';
  const surface = parseColor(inks.surface) ? inks.surface : palette[inks.theme].surface;
  const background = mixColors(hue, surface, dark ? 0.3 : 0.13);
  // The background has to be settled first, since the ink is adjusted against it.
  return { background, ink: ensureContrast(dark ? mixColors(hue, WHITE, 0.45) : hue, background, 4.5) };
}
