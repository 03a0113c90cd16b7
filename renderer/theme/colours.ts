import * as shared from '../../shared/theme/contrast.ts';

/** Colour arithmetic of the theme: mixing, contrast and the fills and inks that stay readable. */

export const WHITE = '#ffffff';
/** A near-black: pure black looks harsh beside the palette's inks. */
export const BLACK = '#0b0d11';

/** From this relative luminance on, a fill keeps dark ink. */
const LIGHT_FILL = 0.7;

export type Rgb = { r: number; g: number; b: number };

export function parseColor(value: string | null | undefined): Rgb | null {
  if (!value) return null;
  const digits = value.trim().replace(/^#/, '');
  const six = /^[0-9a-f]{3}$/i.test(digits) ? digits.replace(/./g, '$&$&') : digits;
  if (!/^[0-9a-f]{6}$/i.test(six)) return null;
  const channel = (from: number) => Number.parseInt(six.slice(from, from + 2), 16);
  return { r: channel(0), g: channel(2), b: channel(4) };
}

function formatColor({ r, g, b }: Rgb): string {
  const two = (channel: number) =>
    Math.round(Math.min(255, Math.max(0, channel)))
      .toString(16)
      .padStart(2, '0');
  return `#${two(r)}${two(g)}${two(b)}`;
}

/** `weight` is the share of `a`. An unreadable colour gives `a` back untouched. */
export function mixColors(a: string, b: string, weight: number): string {
  const first = parseColor(a);
  const second = parseColor(b);
  if (!first || !second) return a;
  const share = Math.min(1, Math.max(0, weight));
  const mix = (x: number, y: number) => x * share + y * (1 - share);
  return formatColor({
    r: mix(first.r, second.r),
    g: mix(first.g, second.g),
    b: mix(first.b, second.b),
  });
}

/** An unreadable colour counts as black, here and in `contrast`. */
export function luminance(color: string): number {
  return shared.luminance(channelsOf(color));
}

export function contrast(a: string, b: string): number {
  return shared.contrast(channelsOf(a), channelsOf(b));
}

function channelsOf(color: string): shared.Channels {
  const rgb = parseColor(color);
  return rgb ? [rgb.r, rgb.g, rgb.b] : [0, 0, 0];
}

export function readableInk(background: string): string {
  return contrast(WHITE, background) >= contrast(BLACK, background) ? WHITE : BLACK;
}

/** The colour itself, or the nearest darker or lighter mix that reaches the ratio. */
export function ensureContrast(color: string, against: string, ratio = 4.5): string {
  if (contrast(color, against) >= ratio) return color;
  const direction = luminance(against) > 0.5 ? BLACK : WHITE;
  for (let step = 1; step <= 20; step += 1) {
    const candidate = mixColors(color, direction, 1 - step / 20);
    if (contrast(candidate, against) >= ratio) return candidate;
  }
  return direction;
}

/** A coloured area that carries text: mid-tones are darkened until white reads on them. */
export function solidFill(color: string): { background: string; ink: string } {
  if (!parseColor(color)) return { background: color, ink: readableInk(color) };
  if (luminance(color) >= LIGHT_FILL) return { background: color, ink: BLACK };
  return { background: ensureContrast(color, WHITE, 4.5), ink: WHITE };
}

export function accentHover(accent: string, amount = 0.12): string {
  const ink = readableInk(accent);
  const away = mixColors(accent, ink === WHITE ? BLACK : WHITE, 1 - amount);
  const visible = Math.abs(luminance(away) - luminance(accent)) > 0.01;
  if (visible && contrast(ink, away) >= 4.5) return away;
  const towards = mixColors(accent, ink, 1 - amount);
  return contrast(ink, towards) >= 4.5 ? towards : away;
}

/** The first tint, of the accent shares tried in order, on which every ink is readable. */
export function softTint(
  accent: string,
  surface: string,
  ink: string | readonly string[],
  candidates: readonly number[],
): string {
  const inks = typeof ink === 'string' ? [ink] : ink;
  for (const weight of candidates) {
    const tint = mixColors(accent, surface, weight);
    if (inks.every((one) => contrast(one, tint) >= 4.5)) return tint;
  }
  return mixColors(accent, surface, candidates.at(-1) ?? 0.06);
}

/** A quieter step of an ink: starts at `weight` and strengthens until it reads on every ground. */
export function readableStep(
  ink: string,
  surface: string,
  weight: number,
  ratio: number,
  grounds: readonly string[] = [surface],
): string {
  let step = mixColors(ink, surface, weight);
  const reads = () => grounds.every((ground) => contrast(step, ground) >= ratio);
  for (let share = weight + 0.05; !reads() && share <= 1; share += 0.05) {
    step = mixColors(ink, surface, share);
  }
  return step;
}
