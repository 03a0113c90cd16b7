import { IDLE_WARNING_SECONDS } from '../../../shared/users/idle.ts';

export type IdleState =
  | { kind: 'active' }
  | { kind: 'warning'; secondsLeft: number }
  /** The time is up: the screen stays covered until the sign-out has worked. */
  | { kind: 'leaving' };

export type IdleWatchOptions = {
  minutes: number;
  /** When this person last touched the window, in milliseconds. */
  lastActivity: number;
  signOut(): Promise<void>;
  onChange(state: IdleState): void;
  onSignedOut(): void;
};

const TRY_AGAIN_MS = 5000;
/** Also far from the limit: the computer may have slept meanwhile. */
const LOOK_AGAIN_MS = 5000;

/** Counts the time in which nobody touches the window, and signs out at the limit however often it takes. */
export function watchIdleness(options: IdleWatchOptions) {
  const { onChange } = options;
  const limit = options.minutes * 60_000;
  const warnFor = IDLE_WARNING_SECONDS * 1000;
  // A limit this short leaves no room for a warning.
  const warnAt = limit > 2 * warnFor ? limit - warnFor : limit;
  let { lastActivity } = options;
  let state: IdleState = { kind: 'active' };
  let stopped = false;
  let timer: ReturnType<typeof setTimeout>;

  check();

  function show(next: IdleState) {
    if (next.kind === 'active' && state.kind === 'active') return;
    state = next;
    onChange(next);
  }

  function check() {
    if (stopped || state.kind === 'leaving') return;
    clearTimeout(timer);
    const idle = Date.now() - lastActivity;
    if (idle >= limit) return void leave();
    if (idle >= warnAt) show({ kind: 'warning', secondsLeft: Math.ceil((limit - idle) / 1000) });
    else show({ kind: 'active' });
    const untilNextChange = idle >= warnAt ? 1000 - ((idle - warnAt) % 1000) : warnAt - idle;
    timer = setTimeout(check, Math.min(LOOK_AGAIN_MS, untilNextChange));
  }

  async function leave() {
    show({ kind: 'leaving' });
    try {
      await options.signOut();
      options.onSignedOut();
    } catch {
      if (!stopped) timer = setTimeout(leave, TRY_AGAIN_MS);
    }
  }

  return {
    /** Somebody is there. Once the time is up it no longer helps. */
    touch() {
      if (state.kind === 'leaving') return;
      // After a sleep nobody may have looked yet.
      const inTime = Date.now() - lastActivity < limit;
      if (inTime) lastActivity = Date.now();
      // Otherwise the timer finds out by itself: this runs at every key of a scanned code.
      if (!inTime || state.kind === 'warning') check();
    },
    stop() {
      stopped = true;
      clearTimeout(timer);
    },
  };
}
