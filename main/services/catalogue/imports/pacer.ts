import { setImmediate } from 'node:timers/promises';

/** Yields to the event loop after this long, so that sales go on during a check. */
const SLICE_MS = 10;

/** Answers a function that yields to the event loop whenever much was done since the last time. */
export function pacer(): () => Promise<void> {
  let began = performance.now();
  return async () => {
    if (performance.now() - began < SLICE_MS) return;
    await setImmediate();
    began = performance.now();
  };
}
