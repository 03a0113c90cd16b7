import { type Tone, tone } from './tones.ts';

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

export type Cue = { label: string; hint: string; tones: readonly Tone[] };

/** The eight sounds of the program, in the tones of the classic pack. */
export const CUES: Record<CueName, Cue> = {
  transaction: {
    label: 'Sale completed',
    hint: 'A rising chime when a sale goes through.',
    tones: [tone(659.26, 0, 0.09), tone(880, 0.075, 0.09), tone(1318.51, 0.15, 0.2, 0.9)],
  },
  success: {
    label: 'Success',
    hint: 'A short confirmation when something has been saved or accepted.',
    tones: [tone(659.26, 0, 0.07, 0.8), tone(987.77, 0.06, 0.16, 0.7)],
  },
  error: {
    label: 'Error',
    hint: 'A low double buzz when something has failed.',
    tones: [tone(233.08, 0, 0.14, 1, 'triangle'), tone(174.61, 0.15, 0.24, 1, 'triangle')],
  },
  warning: {
    label: 'Warning',
    hint: 'Two flat pips when something needs attention but nothing is broken.',
    tones: [tone(493.88, 0, 0.1, 0.8, 'triangle'), tone(493.88, 0.14, 0.1, 0.8, 'triangle')],
  },
  press: {
    label: 'Button press',
    hint: 'A short click under a finger, so a touchscreen feels answered.',
    tones: [tone(1200, 0, 0.025, 0.35)],
  },
  scan: {
    label: 'Barcode scan',
    hint: 'The high blip a scanner gun makes, for the ones that stay silent.',
    tones: [tone(2093, 0, 0.06, 0.55)],
  },
  drawer: {
    label: 'Cash drawer',
    hint: 'A low thunk when the drawer is told to open.',
    tones: [tone(196, 0, 0.09, 1, 'triangle'), tone(130.81, 0.05, 0.18, 1, 'triangle')],
  },
  notification: {
    label: 'Notification',
    hint: 'A two-tone ding when a message arrives.',
    tones: [tone(880, 0, 0.1), tone(1174.66, 0.09, 0.22, 0.85)],
  },
};
