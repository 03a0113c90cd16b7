/*
 * Tests the ringer against fake timers and a fake audio context that records pitches, gains and
 * vibrations instead of making them.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { RING_VIBRATION, Ringer } from './ringer.ts';

let pitches: number[];
let gains: { value?: number }[];
let vibrations: unknown[];

/**
 * The ringer keeps its context private, so the constructor hands it out here.
 */
let audio: RecordingAudio | undefined;

class RecordingAudio extends EventTarget {
  constructor() {
    super();
    audio = this;
  }
  /**
   * Starts like a browser's context before the first tap.
   */
  state = 'suspended';
  currentTime = 0;
  resume = async () => {
    this.state = 'running';
  };
  suspend = async () => {
    this.state = 'suspended';
  };
  createBuffer = () => ({});
  createBufferSource = () => ({ connect() {}, start() {} });
  createGain() {
    const gain = { value: undefined, setValueAtTime() {}, linearRampToValueAtTime() {} };
    gains.push(gain);
    return { gain, connect() {} };
  }
  createOscillator() {
    const frequency = { value: 0 };
    // The pitch is read on start, so it has to be set before.
    return { frequency, connect() {}, start: () => pitches.push(frequency.value), stop() {} };
  }
}

beforeEach(() => {
  pitches = [];
  gains = [];
  vibrations = [];
  vi.useFakeTimers();
  vi.stubGlobal('AudioContext', RecordingAudio);
  vi.stubGlobal('navigator', { vibrate: (pattern: unknown) => vibrations.push(pattern) });
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test('only vibrates until a tap unlocks it, then warbles at no more than half gain', async () => {
  const ringer = new Ringer();
  ringer.start({ sound: true, volume: 150, vibrate: true });
  expect({ pitches, vibrations }).toEqual({ pitches: [], vibrations: [RING_VIBRATION] });

  expect(await ringer.unlock()).toBe(true);
  vi.advanceTimersToNextTimer();
  // Twelve pulses in turn low and high make six pairs.
  expect(pitches).toEqual(Array.from({ length: 6 }, () => [880, 1175]).flat());
  // The output gain is created before those of the pulses, so it comes first. Volume 150 is held
  // at 1 and then halved.
  expect(gains[0]?.value).toBe(0.5);

  ringer.stop();
  expect(vibrations.at(-1)).toBe(0);
  vi.runAllTimers();
  // Suspended for rest still counts as unlocked.
  expect([audio?.state, ringer.unlocked]).toEqual(['suspended', true]);

  pitches = [];
  ringer.start({ sound: true, volume: 90, vibrate: false });
  // Waking from rest takes a promise, which has to settle before anything sounds.
  await vi.advanceTimersByTimeAsync(0);
  expect(pitches).toHaveLength(12);
  ringer.stop();
});

test('a new start renews the cap, and a cap beyond any timer never ends', () => {
  const ringer = new Ringer();
  const quiet = { sound: false, volume: 90, vibrate: false };
  ringer.start({ ...quiet, capMs: 3000 });
  vi.advanceTimersByTime(2000);
  ringer.start({ ...quiet, capMs: 3000 });
  // That is 4999 ms after the first start, whose own cap would have ended it at 3000.
  vi.advanceTimersByTime(2999);
  expect(ringer.ringing).toBe(true);
  vi.advanceTimersByTime(1);
  expect(ringer.ringing).toBe(false);

  // No timer is set for such a cap, so it still rings an hour later.
  ringer.start({ ...quiet, capMs: Number.MAX_SAFE_INTEGER });
  vi.advanceTimersByTime(3_600_000);
  expect(ringer.ringing).toBe(true);
});
