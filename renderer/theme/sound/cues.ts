/*
 * Names the sounds and gives each its tones. The list of names is the source of the cue type, and
 * the record must cover that type; the engine also uses the record to tell known cues from unknown
 * ones.
 */
import { type Tone, tone } from './tones.ts';

/**
 * A name added here fails to compile until `CUES` and each sound pack have tones for it.
 */
export const CUE_NAMES = [
  'transaction',
  'success',
  'error',
  'warning',
  'press',
  'scan',
  'drawer',
  'notification',
] as const;

export type CueName = (typeof CUE_NAMES)[number];

export type Cue = { tones: readonly Tone[] };

/** The eight sounds of the program, in the tones of the classic pack. */
export const CUES: Record<CueName, Cue> = {
  transaction: {
    tones: [tone(659.26, 0, 0.09), tone(880, 0.075, 0.09), tone(1318.51, 0.15, 0.2, 0.9)],
  },
  success: {
    tones: [tone(659.26, 0, 0.07, 0.8), tone(987.77, 0.06, 0.16, 0.7)],
  },
  error: {
    tones: [tone(233.08, 0, 0.14, 1, 'triangle'), tone(174.61, 0.15, 0.24, 1, 'triangle')],
  },
  warning: {
    tones: [tone(493.88, 0, 0.1, 0.8, 'triangle'), tone(493.88, 0.14, 0.1, 0.8, 'triangle')],
  },
  press: {
    tones: [tone(1200, 0, 0.025, 0.35)],
  },
  scan: {
    tones: [tone(2093, 0, 0.06, 0.55)],
  },
  drawer: {
    tones: [tone(196, 0, 0.09, 1, 'triangle'), tone(130.81, 0.05, 0.18, 1, 'triangle')],
  },
  notification: {
    tones: [tone(880, 0, 0.1), tone(1174.66, 0.09, 0.22, 0.85)],
  },
};
