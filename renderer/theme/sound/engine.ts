import { CUES, type Cue } from './cues.ts';
import { soundPack } from './packs.ts';
import { restWhenQuiet } from './restingOutput.ts';
import type { Tone } from './tones.ts';

export type SoundPreferences = {
  enabled: boolean;
  /** 0 to 100. */
  volume: number;
  pack: string;
  /** A cue missing here is on. */
  cues: Record<string, boolean>;
};

/** The part of an audio context that the engine plays on, so that a test can listen in. */
export type SoundOutput = Pick<
  AudioContext,
  'currentTime' | 'state' | 'resume' | 'suspend' | 'createOscillator' | 'createGain' | 'destination'
>;

export type SoundEngineOptions = {
  /** Further cues, or other tones for the known ones, whatever the pack. */
  cues?: Record<string, Cue>;
  createContext?: () => SoundOutput | undefined;
  /** A clock in milliseconds. */
  now?: () => number;
  preferences?: Partial<SoundPreferences>;
};

/** Loudness of a tone of level 1 at full volume: several overlap in a cue without distortion. */
const PEAK_GAIN = 0.3;

/** Two presses are further apart than this; two reports of one event are not. */
const MIN_GAP_MS = 40;

export function createSoundEngine(options: SoundEngineOptions = {}) {
  const own = new Map(Object.entries(options.cues ?? {}));
  const now = options.now ?? Date.now;
  const lastPlayed = new Map<string, number>();
  let output: SoundOutput | undefined;
  let restLater = () => {};
  let broken = false;
  let preferences: SoundPreferences = {
    enabled: true,
    volume: 60,
    pack: 'classic',
    cues: {},
    ...options.preferences,
  };

  function openOutput(): SoundOutput | undefined {
    if (output || broken) return output;
    try {
      output = (options.createContext ?? (() => new AudioContext()))();
      if (output) restLater = restWhenQuiet(output);
    } catch {
      // A computer without sound output still sells.
    }
    broken = !output;
    return output;
  }

  function tonesOf(cue: string): readonly Tone[] | undefined {
    const defined = own.get(cue)?.tones;
    if (defined) return defined;
    const recipes = soundPack(preferences.pack).cues;
    return Object.hasOwn(CUES, cue) ? recipes[cue as keyof typeof recipes] : undefined;
  }

  /** True when the cue was scheduled. */
  function play(cue: string): boolean {
    const tones = tonesOf(cue);
    const audible = preferences.enabled && (!Object.hasOwn(preferences.cues, cue) || preferences.cues[cue]);
    if (!tones || !audible) return false;
    const at = now();
    if (at - (lastPlayed.get(cue) ?? Number.NEGATIVE_INFINITY) < MIN_GAP_MS) return false;
    const target = openOutput();
    if (!target) return false;
    lastPlayed.set(cue, at);
    restLater();
    const gain = volumeToGain(preferences.volume);
    try {
      if (target.state === 'suspended') {
        target.resume().then(
          () => schedule(target, tones, gain),
          () => {},
        );
      } else {
        schedule(target, tones, gain);
      }
      return true;
    } catch {
      return false;
    }
  }

  function configure(patch: Partial<SoundPreferences>): void {
    preferences = { ...preferences, ...patch, cues: { ...preferences.cues, ...patch.cues } };
  }

  return {
    play,
    configure,
    preferences: (): SoundPreferences => ({ ...preferences, cues: { ...preferences.cues } }),
    available: () => !broken,

    /** Browsers start silent: call this on a person's first press. */
    unlock(): void {
      const target = openOutput();
      if (target?.state === 'suspended') target.resume().catch(() => {});
      restLater();
    },

    /** Plays a cue for the settings page, also while sounds are off. */
    preview(cue: string, volume?: number, pack?: string): boolean {
      const saved = preferences;
      preferences = {
        enabled: true,
        volume: volume ?? saved.volume,
        pack: pack ?? saved.pack,
        cues: { ...saved.cues, [cue]: true },
      };
      const played = play(cue);
      preferences = saved;
      return played;
    },
  };
}

/** Ears hear ratios: half the slider is about half as loud. */
function volumeToGain(volume: number): number {
  return (Math.min(100, Math.max(0, volume)) / 100) ** 2;
}

function schedule(output: SoundOutput, tones: readonly Tone[], gain: number): void {
  // A little ahead of the clock, so that no attack is cut off.
  const base = output.currentTime + 0.012;
  for (const tone of tones) {
    const start = base + tone.at;
    const end = start + tone.for;
    const peak = gain * PEAK_GAIN * (tone.level ?? 1);
    const attack = Math.min(0.008, tone.for / 4);

    const oscillator = output.createOscillator();
    oscillator.type = tone.wave ?? 'sine';
    oscillator.frequency.setValueAtTime(tone.hz, start);
    if (tone.glide !== undefined) oscillator.frequency.linearRampToValueAtTime(tone.glide, end);

    const envelope = output.createGain();
    envelope.gain.setValueAtTime(0, start);
    envelope.gain.linearRampToValueAtTime(peak, start + attack);
    if (tone.shape === 'pluck') {
      envelope.gain.linearRampToValueAtTime(peak * 0.3, start + attack + (tone.for - attack) * 0.25);
    }
    envelope.gain.linearRampToValueAtTime(0, end);

    oscillator.connect(envelope);
    envelope.connect(output.destination);
    oscillator.start(start);
    oscillator.stop(end + 0.02);
  }
}
