const TICK_MS = 5000;
const SLEPT_MS = 30_000;

/** Calls `listener` when the computer wakes from sleep, which shows as a timer that fires long after its time. */
export function onResume(listener: () => void): void {
  let last = Date.now();
  setInterval(() => {
    const slept = Date.now() - last > SLEPT_MS;
    last = Date.now();
    if (slept) listener();
  }, TICK_MS).unref();
}
