import type { PosBridge } from '../../bridge/pos.ts';
import { fontStackFor } from '../../shared/i18n/fonts.ts';
import { languageInfo } from '../../shared/i18n/languages.ts';
import type { AppSettings } from '../../shared/settings/settings.ts';
import { DEPTH_DEFAULT } from '../../shared/theme/defaults.ts';
import { currentLanguage } from '../core/language.ts';
import { followBusiness } from './business.ts';
import { depthVariables } from './depth.ts';
import { derivePalette, type ThemeVariables } from './palette.ts';
import { configureSound } from './sound/playCue.ts';
import { rememberSplashPrefs } from './splashPrefs.ts';
import { accentFor, brandAccent, type PaletteOverride, palette, presetFor, type Theme } from './tokens.ts';
import { fontStack, numberStack } from './typeface.ts';

type ThemeChoice = 'light' | 'dark' | 'system';

/** The parts of the settings that decide how the screens look and sound. */
export type LookSettings = Pick<
  AppSettings,
  'appearance' | 'branding' | 'business_name' | 'business_type' | 'custom_languages' | 'sound'
>;

/** The palette variables now on the page, so that those of an older palette can be taken off. */
let written: string[] = [];

export function resolvedTheme(theme: ThemeChoice): Theme {
  if (theme !== 'system') return theme;
  return window.matchMedia('(prefers-color-scheme: dark)').matches ? 'dark' : 'light';
}

/** Puts the appearance and the branding onto the page. Called whenever settings are taken in. */
export function applyTheme(
  settings: LookSettings,
  profile: { type: string },
  organization?: { name: string } | null,
): void {
  const { appearance } = settings;
  const root = document.documentElement;
  const theme = resolvedTheme(appearance.theme);
  Object.assign(root.dataset, {
    density: appearance.density,
    touch: appearance.touch_mode ? 'on' : 'off',
    animations: String(appearance.animations),
    pressEffect: appearance.press_effect ?? 'off',
    shortcuts: appearance.show_shortcuts === false ? 'off' : 'on',
    style: appearance.style === 'glass' ? 'glass' : 'standard',
    theme,
  });

  const sans = applyFace(appearance.font, settings.custom_languages);
  rememberSplashPrefs({ theme: appearance.theme, motion: appearance.animations !== false, font: sans });

  for (const [name, value] of Object.entries(depthVariables(theme, appearance.depth ?? DEPTH_DEFAULT))) {
    root.style.setProperty(name, value);
  }

  const { accent, override } = coloursOf(settings.branding, theme, profile.type);
  const variables = derivePalette(theme, accent, override);
  writePalette(variables);

  const ground = variables['--bg'] ?? palette[theme].bg;
  colourWindow(ground);
  if (root.hasAttribute('data-shell')) {
    titleBar()?.chrome({ background: ground, symbols: theme === 'dark' ? '#f5f6f8' : '#14171c' });
  }
  followBusiness({
    theme,
    type: settings.business_type,
    name: organization?.name || settings.business_name || null,
    branding: settings.branding,
  });
  configureSound(settings.sound);
}

/** Draws the window in a typeface, followed by the fonts of the language's script. Returns that font stack. */
export function applyFace(font: string, customLanguages: LookSettings['custom_languages']): string {
  const { style } = document.documentElement;
  const { script } = languageInfo(currentLanguage(), customLanguages);
  const sans = fontStackFor(fontStack(font), script);
  const withFallback = `${sans}, var(--font-fallback)`;
  style.setProperty('--font-sans', withFallback);
  style.setProperty('--font-num', numberStack(font, withFallback));
  return sans;
}

/** Puts a palette on the page in place of the one before. */
export function writePalette(variables: ThemeVariables): void {
  const root = document.documentElement;
  for (const name of written) if (!Object.hasOwn(variables, name)) root.style.removeProperty(name);
  for (const [name, value] of Object.entries(variables)) root.style.setProperty(name, value);
  written = Object.keys(variables);
  root.toggleAttribute('data-ground-inks', Object.hasOwn(variables, '--ground-ink'));
}

/** Light or dark alone, while no settings are loaded. */
export function applyBareTheme(choice: ThemeChoice): void {
  const theme = resolvedTheme(choice);
  const root = document.documentElement;
  root.dataset.theme = theme;
  colourWindow(palette[theme].bg);
  followBusiness({ theme });
  rememberSplashPrefs({ theme: choice, motion: root.dataset.animations !== 'false' });
}

/** The accent and the colours laid over the theme's, by where the branding takes its palette from. */
export function coloursOf(
  branding: Omit<LookSettings['branding'], 'sign_in'>,
  theme: Theme,
  businessType: string,
): { accent: string; override?: PaletteOverride } {
  const mode = branding.palette_mode ?? (branding.use_custom_palette ? 'custom' : 'brand');
  const preset = mode === 'preset' ? presetFor(branding.preset) : undefined;
  if (preset) return { accent: preset[theme].accent, override: preset[theme] };
  if (mode === 'business') return { accent: accentFor(businessType) };
  if (mode === 'custom') return { accent: brandAccent[theme], override: branding[theme] };
  return { accent: brandAccent[theme] };
}

/** The frame that a phone or a browser draws around the page. */
function colourWindow(ground: string): void {
  document.querySelector<HTMLMetaElement>('meta[name="theme-color"]')?.setAttribute('content', ground);
}

/** The gallery runs without a main process. */
function titleBar(): PosBridge | undefined {
  return 'pos' in window ? window.pos : undefined;
}
