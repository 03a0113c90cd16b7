/** What a new installation looks like; the settings defaults and the screens both read it. */

export const DEFAULT_FONT = 'quicksand';

/** How raised buttons and tiles look, 0 (flat) to 100. */
export const DEPTH_DEFAULT = 10;

export const typographyDefaults = {
  sans: "Quicksand, 'Varela Round', 'Century Gothic', sans-serif",
  manrope: "Manrope, system-ui, -apple-system, 'Segoe UI', sans-serif",
  mono: "'JetBrains Mono', ui-monospace, 'SF Mono', Menlo, monospace",
} as const;
