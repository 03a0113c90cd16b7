/*
 * Gives every cue its tones in each selectable sound pack. The engine looks the pack up by its
 * stored name through `soundPack` whenever it needs a cue's tones, so a changed preference takes
 * effect at the next cue. Cues passed to the engine as its own go before the pack's. The classic
 * pack reuses the tone lists of `CUES`, so a change there is heard here as well.
 */
import { CUES, type CueName } from './cues.ts';
import { bell, chip, glass, mallet, N, pluck, type Tone, tone } from './tones.ts';

export type SoundPack = { cues: Record<CueName, readonly Tone[]> };

/**
 * The names double as stored preference values: renaming one makes a saved choice fall back to the
 * classic pack.
 */
export const SOUND_PACK_NAMES = [
  'classic',
  'chimes',
  'marimba',
  'bells',
  'arcade',
  'crystal',
  'minimal',
] as const;

export type SoundPackName = (typeof SOUND_PACK_NAMES)[number];

/**
 * Every pack must cover every cue, which the record types enforce. `tone`, `pluck` and `chip`
 * return one tone, while `mallet`, `bell` and `glass` return a list of two, hence `flat()` where
 * several are combined and no brackets around a single one. For example, `mallet(N.C5, 0)` is
 * 523.25 Hz for 0.24 s plus 2093 Hz for 0.072 s at level 0.18. An `undefined` level passed to
 * `chip` keeps its default of 0.38 and still allows a glide. The longest cue, the bells'
 * transaction, ends at 0.2 + 0.85 = 1.05 s, well before the output is suspended after ten quiet
 * seconds.
 */
export const SOUND_PACKS: Record<SoundPackName, SoundPack> = {
  classic: {
    cues: {
      transaction: CUES.transaction.tones,
      success: CUES.success.tones,
      error: CUES.error.tones,
      warning: CUES.warning.tones,
      press: CUES.press.tones,
      scan: CUES.scan.tones,
      drawer: CUES.drawer.tones,
      notification: CUES.notification.tones,
    },
  },
  chimes: {
    cues: {
      transaction: [pluck(N.C5, 0, 0.36), pluck(N.E5, 0.09, 0.36), pluck(N.G5, 0.18, 0.55, 0.85)],
      success: [pluck(N.G5, 0, 0.3, 0.8), pluck(N.C6, 0.08, 0.45, 0.7)],
      error: [pluck(N.E4, 0, 0.32), pluck(N.B3, 0.15, 0.5)],
      warning: [pluck(N.A4, 0, 0.24, 0.8), pluck(N.A4, 0.2, 0.24, 0.8)],
      press: [pluck(N.A5, 0, 0.05, 0.3)],
      scan: [pluck(N.G6, 0, 0.12, 0.5)],
      drawer: [pluck(N.G3, 0, 0.26, 1, 'triangle'), pluck(N.D3, 0.06, 0.32, 1, 'triangle')],
      notification: [pluck(N.E5, 0, 0.36), pluck(N.A5, 0.1, 0.5, 0.8)],
    },
  },
  marimba: {
    cues: {
      transaction: [mallet(N.C5, 0), mallet(N.E5, 0.08), mallet(N.G5, 0.16), mallet(N.C6, 0.24, 0.32)].flat(),
      success: [mallet(N.G5, 0, 0.2, 0.85), mallet(N.C6, 0.07, 0.3, 0.75)].flat(),
      error: [mallet(N.D4, 0, 0.3), mallet(N.A3, 0.13, 0.34)].flat(),
      warning: [mallet(N.F4, 0, 0.18, 0.85), mallet(N.F4, 0.14, 0.18, 0.85)].flat(),
      press: mallet(N.C6, 0, 0.06, 0.35),
      scan: mallet(N.E6, 0, 0.08, 0.5),
      drawer: [mallet(N.G3, 0, 0.3), mallet(N.E3, 0.06, 0.34)].flat(),
      notification: [mallet(N.A5, 0, 0.22, 0.9), mallet(N.E6, 0.09, 0.3, 0.8)].flat(),
    },
  },
  bells: {
    cues: {
      transaction: [bell(N.E5, 0, 0.6), bell(N.B5, 0.1, 0.6), bell(N.E6, 0.2, 0.85, 0.8)].flat(),
      success: [bell(N.A5, 0, 0.5, 0.8), bell(N.E6, 0.08, 0.6, 0.7)].flat(),
      error: [bell(N.D4, 0, 0.5), bell(N.A3, 0.16, 0.6)].flat(),
      warning: [bell(N.C5, 0, 0.3, 0.8), bell(N.C5, 0.18, 0.3, 0.8)].flat(),
      press: bell(N.C6, 0, 0.06, 0.3),
      scan: bell(N.C7, 0, 0.1, 0.45),
      drawer: [bell(N.G3, 0, 0.4), bell(N.D3, 0.06, 0.45)].flat(),
      notification: [bell(N.G5, 0, 0.5, 0.9), bell(N.D6, 0.1, 0.7, 0.8)].flat(),
    },
  },
  arcade: {
    cues: {
      transaction: [
        chip(N.C5, 0, 0.06),
        chip(N.E5, 0.06, 0.06),
        chip(N.G5, 0.12, 0.06),
        chip(N.C6, 0.18, 0.16),
      ],
      success: [chip(660, 0, 0.12, undefined, 1320)],
      error: [chip(N.A3, 0, 0.1, 0.42), chip(N.E3, 0.12, 0.22, 0.42, 110)],
      warning: [chip(N.A4, 0, 0.08, 0.34), chip(N.A4, 0.12, 0.08, 0.34)],
      press: [chip(1000, 0, 0.02, 0.18)],
      scan: [chip(1800, 0, 0.05, 0.28, 2400)],
      drawer: [chip(N.A3, 0, 0.18, 0.4, 110)],
      notification: [chip(N.B5, 0, 0.07, 0.34), chip(N.E6, 0.08, 0.14, 0.34)],
    },
  },
  crystal: {
    cues: {
      transaction: [glass(N.C6, 0, 0.3), glass(N.G6, 0.07, 0.3), glass(N.C7, 0.14, 0.5, 0.7)].flat(),
      success: [glass(N.E6, 0, 0.25, 0.7), glass(N.A6, 0.06, 0.4, 0.6)].flat(),
      error: [glass(N.A4, 0, 0.3), glass(N.E4, 0.14, 0.45)].flat(),
      warning: [glass(N.E5, 0, 0.2, 0.8), glass(N.E5, 0.16, 0.2, 0.8)].flat(),
      press: glass(N.C7, 0, 0.03, 0.25),
      scan: glass(N.E7, 0, 0.07, 0.45),
      drawer: [pluck(N.C4, 0, 0.3, 1, 'triangle'), pluck(N.G3, 0.06, 0.35, 1, 'triangle')],
      notification: [glass(N.G6, 0, 0.3, 0.8), glass(N.D7, 0.08, 0.45, 0.7)].flat(),
    },
  },
  minimal: {
    cues: {
      transaction: [tone(N.A5, 0, 0.04, 0.5), tone(N.E6, 0.06, 0.08, 0.45)],
      success: [tone(N.C6, 0, 0.06, 0.45)],
      error: [tone(N.A3, 0, 0.08, 0.6, 'triangle'), tone(N.G3, 0.1, 0.1, 0.6, 'triangle')],
      warning: [tone(N.C5, 0, 0.05, 0.5), tone(N.C5, 0.1, 0.05, 0.5)],
      press: [tone(1500, 0, 0.015, 0.25)],
      scan: [tone(2000, 0, 0.03, 0.35)],
      drawer: [tone(180, 0, 0.07, 0.6, 'triangle')],
      notification: [tone(N.C6, 0, 0.05, 0.45), tone(N.E6, 0.07, 0.07, 0.4)],
    },
  },
};

/** A pack by its stored name; one that this version does not know plays as the classic. */
export function soundPack(name: string): SoundPack {
  // The check for an own property matters because the name is any string: `constructor` would
  // otherwise find an inherited member, which has no `cues`, and the engine would fail to find
  // tones.
  return Object.hasOwn(SOUND_PACKS, name) ? SOUND_PACKS[name as SoundPackName] : SOUND_PACKS.classic;
}
