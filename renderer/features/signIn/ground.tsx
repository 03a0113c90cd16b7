/*
 * Turns a sign-in design into backgrounds that need no picture file: CSS for the ground, an SVG
 * pattern, a scene of plain elements and a veil. veilOf works out the veil's colour and opacity
 * together with the ink and theme of the words on it, and Scrim paints the colour and opacity it
 * is given.
 */
import type { CSSProperties } from 'react';

import type { SignInDesign } from '../../../shared/signIn/design.ts';
import { readableOverlay, SIGN_IN_INK } from '../../../shared/signIn/veil.ts';

/** The layers that are drawn, not loaded: the colour ground, the pattern, the scene and the veil. */

export function groundStyle({ colourFrom: from, colourTo: to }: SignInDesign): CSSProperties {
  // One start colour alone gives a flat ground. In the other cases a missing colour is filled from
  // theme variables, so that end of the gradient changes with the theme.
  if (from && !to) return { background: from };
  const end = to ?? 'color-mix(in srgb, var(--accent) 14%, var(--bg))';
  return { background: `linear-gradient(160deg, ${from ?? 'var(--bg)'}, ${end})` };
}

/**
 * Each tile is 24 by 24 and has to meet its neighbours at the edges. The waves start and end at
 * height 16, and the short strokes of the diagonal fill the corners where its main line is
 * clipped.
 */
const TILES = {
  dots: <circle cx="12" cy="12" r="1.6" fill="currentColor" />,
  grid: <path d="M0 .5H24M.5 0V24" stroke="currentColor" />,
  diagonal: <path d="M-2 2 2-2M0 24 24 0M22 26 26 22" stroke="currentColor" strokeWidth="1.4" />,
  waves: <path d="M0 16q6-6 12 0t12 0" fill="none" stroke="currentColor" strokeWidth="1.4" />,
} as const;

export function Pattern({ design }: { design: SignInDesign }) {
  // The rect finds its pattern by this id, which is looked up in the whole document. The pattern's
  // name in it keeps different patterns apart.
  const id = `auth-${design.pattern}`;
  return (
    <svg className="auth-layer auth-pattern" aria-hidden>
      <pattern id={id} width="24" height="24" patternUnits="userSpaceOnUse">
        {TILES[design.pattern]}
      </pattern>
      <rect width="100%" height="100%" fill={`url(#${id})`} />
    </svg>
  );
}

/** A till screen in soft light. */
export function BuiltInScene() {
  return (
    <div className="auth-layer auth-scene" aria-hidden>
      <div className="auth-scene-till">
        <div className="auth-scene-list">
          {[82, 58, 74, 46].map((width) => (
            <i key={width} style={{ width: `${width}%` }} />
          ))}
        </div>
        <div className="auth-scene-side">
          <i />
          <b />
        </div>
      </div>
    </div>
  );
}

/** The veil that keeps the words on any picture readable, and the colour that these words take. */
export function veilOf({ overlay }: SignInDesign) {
  const { ink, opacity } = readableOverlay(overlay.colour, overlay.opacity);
  // Light ink needs dark surroundings, so the theme is the opposite of the ink.
  const theme = ink === SIGN_IN_INK.light ? ('dark' as const) : ('light' as const);
  // The opacity is the one that readableOverlay returned, not the design's own, rounded to two
  // decimals: 0.618 becomes 0.62.
  return { ink, theme, colour: overlay.colour, opacity: Math.round(opacity * 100) / 100 };
}

export function Scrim({ colour, opacity }: { colour: string; opacity: number }) {
  return <div className="auth-layer" style={{ background: colour, opacity }} />;
}
