import { useEffect, useRef, useState } from 'react';
import { useResetOnChange } from '../hooks.ts';

const SEARCH_DELAY_MS = 220;

/** Typing never waits for the address. The box follows the address only when something else changed it. */
export function useSearchText(applied: string, apply: (text: string) => void) {
  const [typed, setTyped] = useState(applied);
  const [sent, setSent] = useState(applied);
  useResetOnChange(applied, () => {
    if (applied === sent) return;
    setTyped(applied);
    setSent(applied);
  });
  const latest = useRef(apply);
  latest.current = apply;
  useEffect(() => {
    if (typed === sent) return;
    const timer = setTimeout(() => {
      setSent(typed);
      latest.current(typed);
    }, SEARCH_DELAY_MS);
    return () => clearTimeout(timer);
  }, [typed, sent]);
  return [typed, setTyped] as const;
}
