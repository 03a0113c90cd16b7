/** The vocabulary the sound recipes are written in. Times are seconds from the start of a cue. */

export type Tone = {
  hz: number;
  at: number;
  for: number;
  /** Share of the cue's loudness, 1 unless given. */
  level?: number;
  wave?: 'sine' | 'triangle' | 'square';
  /** "pluck" is a struck note that rings out. */
  shape?: 'pluck';
  /** The frequency reached at the end. */
  glide?: number;
};

export const N = {
  D3: 146.83,
  E3: 164.81,
  G3: 196,
  A3: 220,
  B3: 246.94,
  C4: 261.63,
  D4: 293.66,
  E4: 329.63,
  F4: 349.23,
  A4: 440,
  C5: 523.25,
  E5: 659.26,
  G5: 783.99,
  A5: 880,
  B5: 987.77,
  C6: 1046.5,
  D6: 1174.66,
  E6: 1318.51,
  G6: 1567.98,
  A6: 1760,
  C7: 2093,
  D7: 2349.32,
  E7: 2637.02,
} as const;

export function tone(hz: number, at: number, length: number, level = 1, wave: Tone['wave'] = 'sine'): Tone {
  return { hz, at, for: length, level, wave };
}

export function pluck(hz: number, at: number, length: number, level = 1, wave: Tone['wave'] = 'sine'): Tone {
  return { hz, at, for: length, level, wave, shape: 'pluck' };
}

/** A wooden knock. */
export function mallet(hz: number, at: number, length = 0.24, level = 1): Tone[] {
  return [pluck(hz, at, length, level), pluck(hz * 4, at, length * 0.3, level * 0.18)];
}

export function bell(hz: number, at: number, length: number, level = 1): Tone[] {
  return [pluck(hz, at, length, level), pluck(hz * 2.76, at, length * 0.6, level * 0.22)];
}

export function glass(hz: number, at: number, length: number, level = 1): Tone[] {
  return [pluck(hz, at, length, level), pluck(hz * 2, at, length * 0.5, level * 0.2)];
}

/** An 8-bit blip. */
export function chip(hz: number, at: number, length: number, level = 0.38, glide?: number): Tone {
  return { hz, at, for: length, level, wave: 'square', ...(glide === undefined ? {} : { glide }) };
}
