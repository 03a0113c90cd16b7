import { restWhenQuiet } from '../../theme/sound/restingOutput.ts';

/** Each tone is a warble between a low and a high pitch, in hertz. */
export const RING_TONES = {
  bell: [880, 1175],
  chime: [1319, 1760],
  buzzer: [330, 440],
  alarm: [660, 1320],
} as const;

export type RingTone = keyof typeof RING_TONES;

export function isRingTone(text: string | null | undefined): text is RingTone {
  return typeof text === 'string' && Object.hasOwn(RING_TONES, text);
}

/** Milliseconds on and off, in turn. */
export const RING_VIBRATION = [400, 120, 400];
const RING_EVERY_MS = 2500;
const RING_CAP_MS = 60_000;
/** A longer delay would make a timer fire at once. */
const LONGEST_TIMER_MS = 2 ** 31 - 1;

const PULSES = 12;
const PULSE_SECONDS = 0.075;

export type RingOptions = {
  sound: boolean;
  /** 0 to 100. */
  volume: number;
  vibrate: boolean;
  /** When the ringing stops by itself. More than a timer can hold means never. */
  capMs?: number;
  tone?: RingTone;
};

export function vibrate(pattern: number | number[]): void {
  try {
    navigator.vibrate?.(pattern);
  } catch {}
}

/** An alarm that repeats until it is stopped or its time runs out. It is silent until a tap has unlocked it. */
export class Ringer {
  ringing = false;
  #audio: AudioContext | undefined;
  /** Suspended by us while nothing rings: it may sound again without another tap. */
  #resting = false;
  #restLater = () => {};
  #timer: ReturnType<typeof setInterval> | undefined;
  #capTimer: ReturnType<typeof setTimeout> | undefined;
  #options: RingOptions = { sound: true, volume: 90, vibrate: true };
  #listeners = new Set<() => void>();

  get supported(): boolean {
    return typeof AudioContext !== 'undefined';
  }

  get unlocked(): boolean {
    return this.#resting || this.#audio?.state === 'running';
  }

  /** Call it inside a tap or a key press: only then does the browser allow sound. */
  async unlock(): Promise<boolean> {
    const audio = this.#context();
    if (!audio) return false;
    try {
      const silence = audio.createBufferSource();
      silence.buffer = audio.createBuffer(1, 1, 22_050);
      silence.connect(audio.destination);
      silence.start(0);
      await audio.resume();
    } catch {
      return false;
    }
    this.#restLater();
    this.#notify();
    return this.unlocked;
  }

  /** Hears of every change of `ringing` and `unlocked`. */
  subscribe = (listener: () => void): (() => void) => {
    this.#listeners.add(listener);
    return () => void this.#listeners.delete(listener);
  };

  /** While ringing, this starts again with the new options and a new cap. */
  start(options: RingOptions): void {
    this.#options = options;
    this.#clearTimers();
    this.ringing = true;
    this.#ring();
    this.#timer = setInterval(() => this.#ring(), RING_EVERY_MS);
    const cap = options.capMs ?? RING_CAP_MS;
    if (cap <= LONGEST_TIMER_MS) this.#capTimer = setTimeout(() => this.stop(), cap);
    this.#notify();
  }

  stop(): void {
    if (!this.ringing) return;
    this.#clearTimers();
    this.ringing = false;
    if (this.#options.vibrate) vibrate(0);
    this.#notify();
  }

  #clearTimers(): void {
    clearInterval(this.#timer);
    clearTimeout(this.#capTimer);
  }

  #notify(): void {
    for (const listener of [...this.#listeners]) listener();
  }

  #context(): AudioContext | undefined {
    if (!this.#audio && this.supported) {
      try {
        this.#audio = new AudioContext();
        this.#restLater = restWhenQuiet(this.#audio, () => {
          this.#resting = this.#audio?.state === 'running';
        });
        this.#audio.addEventListener('statechange', () => this.#notify());
      } catch {}
    }
    return this.#audio;
  }

  #ring(): void {
    const { sound, volume, tone = 'bell' } = this.#options;
    if (this.#options.vibrate) vibrate(RING_VIBRATION);
    if (!sound || volume <= 0) return;
    const audio = this.#context();
    if (!audio || !this.unlocked) return;
    const play = () => {
      this.#resting = false;
      if (audio.state !== 'running') return this.#notify();
      if (!this.ringing) return;
      this.#restLater();
      try {
        playWarble(audio, RING_TONES[tone], Math.min(1, volume / 100) * 0.5);
      } catch {}
    };
    if (this.#resting) audio.resume().then(play, play);
    else play();
  }
}

function playWarble(audio: AudioContext, [low, high]: readonly [number, number], gain: number): void {
  const output = audio.createGain();
  output.gain.value = gain;
  output.connect(audio.destination);
  const first = audio.currentTime + 0.01;
  for (let pulse = 0; pulse < PULSES; pulse++) {
    const start = first + pulse * PULSE_SECONDS;
    const end = start + PULSE_SECONDS;
    const envelope = audio.createGain();
    envelope.gain.setValueAtTime(0, start);
    envelope.gain.linearRampToValueAtTime(1, start + 0.005);
    envelope.gain.setValueAtTime(1, end - 0.01);
    envelope.gain.linearRampToValueAtTime(0, end);
    envelope.connect(output);
    const wave = audio.createOscillator();
    wave.type = 'square';
    wave.frequency.value = pulse % 2 === 0 ? low : high;
    wave.connect(envelope);
    wave.start(start);
    wave.stop(end);
  }
}

/** The window's one ringer, so that two screens never ring over each other. */
export const ringer = new Ringer();
