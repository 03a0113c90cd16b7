import { useEffect, useRef, useState } from 'react';

/** Timers may fire a little early, which would show the second before. */
const MARGIN_MS = 5;

/**
 * The current time, renewed just after every whole multiple of `everyMs`. With `shown`, only when that answers something
 * new: a clock without seconds still looks more often than it draws, since the computer may have slept.
 */
export function useNow(everyMs: number, shown: (at: Date) => unknown = Number): Date {
  const [now, setNow] = useState(() => new Date());
  const latest = useRef({ now, shown });
  latest.current = { now, shown };
  useEffect(() => {
    let timer = 0;
    const schedule = () => {
      timer = window.setTimeout(tick, everyMs - (Date.now() % everyMs) + MARGIN_MS);
    };
    const tick = () => {
      const at = new Date();
      const { now, shown } = latest.current;
      if (shown(at) !== shown(now)) setNow(at);
      schedule();
    };
    schedule();
    return () => window.clearTimeout(timer);
  }, [everyMs]);
  return now;
}
