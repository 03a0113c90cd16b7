import { useEffect, useState } from 'react';

/** Timers may fire a little early, which would show the second before. */
const MARGIN_MS = 5;

/** The current time, renewed just after every whole multiple of `everyMs`. */
export function useNow(everyMs: number): Date {
  const [now, setNow] = useState(() => new Date());
  useEffect(() => {
    let timer = 0;
    const schedule = () => {
      timer = window.setTimeout(tick, everyMs - (Date.now() % everyMs) + MARGIN_MS);
    };
    const tick = () => {
      setNow(new Date());
      schedule();
    };
    schedule();
    return () => window.clearTimeout(timer);
  }, [everyMs]);
  return now;
}
