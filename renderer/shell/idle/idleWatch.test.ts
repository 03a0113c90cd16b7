/*
 * Drives watchIdleness on fake timers, which move Date.now along with them, through the warning,
 * the sign-out, its retries and a clock that jumps. The timers are advanced asynchronously, so
 * that the promise of a sign-out can settle and the next try be set in between.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import { type IdleState, watchIdleness } from './idleWatch.ts';

const MINUTE = 60_000;

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

function watch(minutes: number, signOut = vi.fn(async () => {})) {
  // Starts as active because the watch does not announce that state at its start. It is an object
  // so that a test which took the result apart still reads the latest state.
  const seen: { state: IdleState } = { state: { kind: 'active' } };
  const onSignedOut = vi.fn();
  const idle = watchIdleness({
    minutes,
    lastActivity: Date.now(),
    signOut,
    onChange: (state) => {
      seen.state = state;
    },
    onSignedOut,
  });
  return { idle, seen, signOut, onSignedOut };
}

test('the last minute counts down, and a touch starts the time afresh', async () => {
  const { idle, seen, signOut } = watch(30);
  await vi.advanceTimersByTimeAsync(29 * MINUTE);
  expect(seen.state).toEqual({ kind: 'warning', secondsLeft: 60 });
  await vi.advanceTimersByTimeAsync(MINUTE / 2);
  expect(seen.state).toEqual({ kind: 'warning', secondsLeft: 30 });
  idle.touch();
  expect(seen.state).toEqual({ kind: 'active' });
  await vi.advanceTimersByTimeAsync(29 * MINUTE);
  expect(signOut).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(MINUTE);
  expect(signOut).toHaveBeenCalledOnce();
});

test('a limit of two minutes signs out without a warning', async () => {
  const { seen, onSignedOut } = watch(2);
  // One second before the limit there is still no warning, since here both would fall on the same
  // moment.
  await vi.advanceTimersByTimeAsync(2 * MINUTE - 1000);
  expect(seen.state).toEqual({ kind: 'active' });
  await vi.advanceTimersByTimeAsync(1000);
  expect(onSignedOut).toHaveBeenCalledOnce();
});

test('a sign-out that fails keeps the screen covered, whoever touches it, and is tried until it works', async () => {
  const signOut = vi.fn(async () => {});
  signOut.mockRejectedValueOnce(new Error('the main till is out of reach'));
  signOut.mockRejectedValueOnce(new Error('the main till is out of reach'));
  const { idle, seen, onSignedOut } = watch(5, signOut);
  await vi.advanceTimersByTimeAsync(5 * MINUTE);
  idle.touch();
  expect(seen.state).toEqual({ kind: 'leaving' });
  expect(onSignedOut).not.toHaveBeenCalled();
  // Tries come five seconds apart: those at 5:00 and 5:05 fail, the one at 5:10 works, and no more
  // follow.
  await vi.advanceTimersByTimeAsync(MINUTE);
  expect(signOut).toHaveBeenCalledTimes(3);
  expect(onSignedOut).toHaveBeenCalledOnce();
});

test('a touch that wakes the computer after the time is up signs out', async () => {
  const { idle, signOut } = watch(30);
  // Moves the clock without running a timer, as a sleep does, so the touch itself has to notice.
  // It calls the sign-out before it returns.
  vi.setSystemTime(Date.now() + 31 * MINUTE);
  idle.touch();
  expect(signOut).toHaveBeenCalledOnce();
});
