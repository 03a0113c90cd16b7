/*
 * Checks the sound engine without real audio. A recording output stands in for the audio context,
 * so the tests can read which pitches and loudness changes were scheduled, while an injected clock
 * or a throwing factory sets up the remaining cases.
 */
import { expect, it } from 'vitest';
import { createSoundEngine, type SoundOutput } from './engine.ts';

type Change = [kind: string, value: number, at: number];

/** An output that writes down what it is asked to play. */
function listen() {
  const pitches: number[] = [];
  // One list for each gain node, in order of creation, so the first belongs to the first tone of
  // the cue.
  const envelopes: Change[][] = [];
  const recorder = (changes: Change[]) => ({
    setValueAtTime: (value: number, at: number) => changes.push(['set', value, at]),
    linearRampToValueAtTime: (value: number, at: number) => changes.push(['ramp', value, at]),
  });
  const output = {
    currentTime: 0,
    state: 'running',
    resume: async () => {},
    suspend: async () => {},
    destination: {},
    createOscillator: () => ({
      frequency: { ...recorder([]), setValueAtTime: (hz: number) => pitches.push(hz) },
      connect() {},
      start() {},
      stop() {},
    }),
    createGain: () => {
      const changes: Change[] = [];
      envelopes.push(changes);
      return { gain: recorder(changes), connect() {} };
    },
  } as unknown as SoundOutput;
  return { pitches, envelopes, createContext: () => output };
}

it('plays the chosen pack, and neither a cue switched off nor one event twice', () => {
  let now = 0;
  const { pitches, createContext } = listen();
  const engine = createSoundEngine({ createContext, now: () => now, preferences: { cues: { scan: false } } });
  // The second press comes 0 ms after the first, inside the 40 ms gap. `constructor` must fail
  // too, although plain objects inherit a member of that name.
  expect([
    engine.play('scan'),
    engine.play('press'),
    engine.play('press'),
    engine.play('constructor'),
  ]).toEqual([false, true, false, false]);
  now = 1000;
  pitches.length = 0;
  engine.configure({ pack: 'bells' });
  engine.play('transaction');
  // Three bells of two partials each make six pitches; the classic pack would give three.
  expect(pitches).toHaveLength(6);
});

it('lets a plucked note ring out', () => {
  const { envelopes, createContext } = listen();
  createSoundEngine({ createContext, preferences: { pack: 'chimes' } }).play('transaction');
  // The first note lasts 0.36 s: attack 0.008, then a quarter of the remaining 0.352 s puts the
  // fall at 0.096. Subtracting 0.012 removes the engine's scheduling lead.
  const [start, attack, fall, end] = envelopes[0]!.map(([, value, at]) => ({ value, at: at - 0.012 }));
  expect(start!.value).toBe(0);
  expect(attack!.at).toBeCloseTo(0.008);
  expect(fall!.at).toBeCloseTo(0.096);
  expect(fall!.value / attack!.value).toBeCloseTo(0.3);
  expect(end).toEqual({ value: 0, at: expect.closeTo(0.36) });
});

it('previews a sound that is switched off, and leaves it off', () => {
  const { createContext } = listen();
  const engine = createSoundEngine({ createContext, preferences: { enabled: false } });
  expect(engine.preview('success', 80, 'marimba')).toBe(true);
  expect(engine.preferences()).toMatchObject({ enabled: false, pack: 'classic', cues: {} });
});

it('sells on without a sound output', () => {
  const engine = createSoundEngine({
    createContext: () => {
      throw new Error('no audio');
    },
  });
  // The output is opened on the first play, so the engine counts as available until that attempt
  // fails.
  expect([engine.available(), engine.play('press'), engine.available()]).toEqual([true, false, false]);
});
