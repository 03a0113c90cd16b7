/*
 * Turns one depth setting into the CSS variables for embossing, floating and shadows. The depth
 * becomes a factor that scales the opacities of the tables below, while the float distances follow
 * it within a narrower range. Nothing is kept between calls, and the same names come back for
 * every depth, so a new result fully overwrites an older one.
 */
import type { ThemeVariables } from './palette.ts';
import type { Theme } from './tokens.ts';

/** The depth at which the strengths below apply unchanged. */
const REFERENCE_DEPTH = 50;

type Ink = readonly [rgb: string, opacity: number];

const DEPTH_INKS: Record<string, Record<Theme, Ink>> = {
  'emboss-hi': { light: ['255, 255, 255', 0.72], dark: ['255, 255, 255', 0.11] },
  'emboss-lo': { light: ['9, 12, 18', 0.14], dark: ['0, 0, 0', 0.5] },
  'emboss-drop': { light: ['9, 12, 18', 0.1], dark: ['0, 0, 0', 0.4] },
  'emboss-drop-lift': { light: ['9, 12, 18', 0.16], dark: ['0, 0, 0', 0.55] },
  'emboss-float': { light: ['9, 12, 18', 0.18], dark: ['0, 0, 0', 0.6] },
  'emboss-float-lift': { light: ['9, 12, 18', 0.24], dark: ['0, 0, 0', 0.7] },
  'sheen-hi': { light: ['255, 255, 255', 0.3], dark: ['255, 255, 255', 0.07] },
  'sheen-lo': { light: ['9, 12, 18', 0.05], dark: ['0, 0, 0', 0.14] },
};

const DEPTH_SHADOWS = {
  'shadow-sheet': ['0 16px 48px', 0.22],
  'shadow-popover': ['0 8px 28px', 0.16],
  'shadow-bar': ['0 -2px 16px', 0.08],
} as const;

const FLOAT_GEOMETRY = {
  'float-y': 6,
  'float-blur': 16,
  'float-y-lift': 10,
  'float-blur-lift': 24,
} as const;

/** The variables that make buttons and tiles stand out more or less. */
export function depthVariables(theme: Theme, depth: number): ThemeVariables {
  // Depth 50 gives 1, depth 100 gives 2, and anything above 200 stays at 4.
  const k = clamp(depth, 0, 200) / REFERENCE_DEPTH;
  const variables: ThemeVariables = {};
  // The cap keeps strong inks valid: 0.72 at depth 100 would be 1.44 and becomes 0.95, while at
  // depth 25 it is 0.36.
  const rgba = (rgb: string, opacity: number) => `rgba(${rgb}, ${short(Math.min(0.95, opacity * k))})`;
  for (const [name, inks] of Object.entries(DEPTH_INKS)) {
    variables[`--${name}`] = rgba(...inks[theme]);
  }
  for (const [name, pixels] of Object.entries(FLOAT_GEOMETRY)) {
    // Distances never shrink to nothing: 6 pixels become 3 at depth 0 and 9.6 at depth 80 or more.
    variables[`--${name}`] = `${short(pixels * clamp(k, 0.5, 1.6))}px`;
  }
  for (const [name, [geometry, opacity]] of Object.entries(DEPTH_SHADOWS)) {
    variables[`--${name}`] = k === 0 ? 'none' : `${geometry} ${rgba('9, 12, 18', opacity)}`;
  }
  return variables;
}

function clamp(value: number, least: number, most: number): number {
  return Math.min(most, Math.max(least, value));
}

function short(value: number): number {
  return Math.round(value * 1000) / 1000;
}
