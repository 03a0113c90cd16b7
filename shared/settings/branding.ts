/*
 * Gives the shape of a business's logo and colour settings, with their starting values. Light and
 * dark each carry their own four colours, while the sign-in design and its default come from
 * another module.
 */
import { DEFAULT_SIGN_IN, type StoredSignIn } from '../signIn/design.ts';

/** Colours as "#" and six hexadecimal digits; null keeps the theme's own. */
export type PaletteOverride = Readonly<{
  accent: string | null;
  bg: string | null;
  surface: string | null;
  ink: string | null;
}>;

export const PALETTE_MODES = ['brand', 'business', 'preset', 'custom'] as const;

export type BrandingSettings = Readonly<{
  logo_path: string | null;
  logo_dark_path: string | null;
  show_on_login: boolean;
  show_on_header: boolean;
  show_on_receipt: boolean;
  show_on_reports: boolean;
  palette_mode: (typeof PALETTE_MODES)[number];
  preset: string | null;
  use_custom_palette: boolean;
  light: PaletteOverride;
  dark: PaletteOverride;
  sign_in: StoredSignIn;
}>;

/**
 * The defaults use this one object for both light and dark, so changing it in place would alter
 * both.
 */
const NO_OVERRIDE: PaletteOverride = { accent: null, bg: null, surface: null, ink: null };

export const DEFAULT_BRANDING_SETTINGS: BrandingSettings = {
  logo_path: null,
  logo_dark_path: null,
  show_on_login: true,
  show_on_header: true,
  show_on_receipt: true,
  show_on_reports: true,
  palette_mode: 'brand',
  preset: null,
  use_custom_palette: false,
  light: NO_OVERRIDE,
  dark: NO_OVERRIDE,
  sign_in: DEFAULT_SIGN_IN,
};
