/*
 * Works out how opaque a coloured veil must be for text over it to stay legible, and whether light
 * or dark text needs less of it. Each ink is tried against rising opacities, and the lower result
 * wins unless the caller asked for more.
 */
import { type Channels, contrast } from '../theme/contrast.ts';
import { hex } from './cleaning.ts';
import { SIGN_IN_EXTRAS } from './design.ts';

export const SIGN_IN_INK = { light: '#ffffff', dark: '#0b1020' } as const;

const READABLE_CONTRAST = 4.5;
const WHITE: Channels = [255, 255, 255];
const BLACK: Channels = [0, 0, 0];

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
function weakestReadableOpacity(veil: Channels, ink: Channels): number {
  // Whole percents are tried upwards, so the first hit is the weakest opacity that works.
  for (let percent = 0; percent <= 100; percent += 1) {
    const opacity = percent / 100;
    const isReadable = [WHITE, BLACK].every(
      (under) => contrast(ink, blend(veil, under, opacity)) >= READABLE_CONTRAST,
    );
    if (isReadable) return opacity;
  }
  // No opacity works for this ink, so the other ink wins the comparison; if both fail, the caller
  // caps the opacity at 1.
  return Number.POSITIVE_INFINITY;
}

function blend(over: Channels, under: Channels, opacity: number): Channels {
  const channel = (index: 0 | 1 | 2) => opacity * over[index] + (1 - opacity) * under[index];
  return [channel(0), channel(1), channel(2)];
}

/**
 * Expects "#rrggbb": the pairs start at 1, 3 and 5, after the "#".
 */
function rgb(colour: string): Channels {
  const channel = (start: number) => Number.parseInt(colour.slice(start, start + 2), 16);
  return [channel(1), channel(3), channel(5)];
}
