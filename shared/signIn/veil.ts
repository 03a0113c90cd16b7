import { hex } from './cleaning.ts';
import { SIGN_IN_EXTRAS } from './design.ts';

type Rgb = readonly [number, number, number];

export const SIGN_IN_INK = { light: '#ffffff', dark: '#0b1020' } as const;

const READABLE_CONTRAST = 4.5;
const WHITE: Rgb = [255, 255, 255];
const BLACK: Rgb = [0, 0, 0];

/** The relative luminance of an sRGB colour, as the web accessibility guidelines define it. */
export function luminance(colour: Rgb): number {
  const [r, g, b] = colour.map((value) => {
    const share = value / 255;
    return share <= 0.03928 ? share / 12.92 : ((share + 0.055) / 1.055) ** 2.4;
  }) as [number, number, number];
  return 0.2126 * r + 0.7152 * g + 0.0722 * b;
}

export function contrast(a: Rgb, b: Rgb): number {
  const [darker, lighter] = [luminance(a), luminance(b)].sort((x, y) => x - y) as [number, number];
  return (lighter + 0.05) / (darker + 0.05);
}

/** The veil and the text colour that stay readable on any picture: never weaker than asked for. */
export function readableOverlay(
  colour: string | null | undefined,
  opacity: number,
): { opacity: number; ink: string } {
  const veil = rgb(hex(colour) ?? SIGN_IN_EXTRAS.overlay_colour);
  const light = weakestReadableOpacity(veil, rgb(SIGN_IN_INK.light));
  const dark = weakestReadableOpacity(veil, rgb(SIGN_IN_INK.dark));
  return {
    opacity: Math.min(1, Math.max(opacity, Math.min(light, dark))),
    ink: light <= dark ? SIGN_IN_INK.light : SIGN_IN_INK.dark,
  };
}

/** Tried over a white and a black picture, the worst that can lie beneath. */
function weakestReadableOpacity(veil: Rgb, ink: Rgb): number {
  for (let percent = 0; percent <= 100; percent += 1) {
    const opacity = percent / 100;
    const isReadable = [WHITE, BLACK].every(
      (under) => contrast(ink, blend(veil, under, opacity)) >= READABLE_CONTRAST,
    );
    if (isReadable) return opacity;
  }
  return Number.POSITIVE_INFINITY;
}

function blend(over: Rgb, under: Rgb, opacity: number): Rgb {
  const channel = (index: 0 | 1 | 2) => opacity * over[index] + (1 - opacity) * under[index];
  return [channel(0), channel(1), channel(2)];
}

function rgb(colour: string): Rgb {
  const channel = (start: number) => Number.parseInt(colour.slice(start, start + 2), 16);
  return [channel(1), channel(3), channel(5)];
}
