import { useEffect, useSyncExternalStore } from 'react';
import { ringer } from './ringer.ts';

/** The ringer's state, kept current. */
export function useRinger(): { ringing: boolean; unlocked: boolean } {
  const ringing = useSyncExternalStore(ringer.subscribe, () => ringer.ringing);
  const unlocked = useSyncExternalStore(ringer.subscribe, () => ringer.unlocked);
  return { ringing, unlocked };
}

/**
 * Lets any click or key in the window unlock the ringer. The shell does this for the pages inside it. On the press before
 * the click, the button that offers sound would leave, and what is pressed would move away under the finger.
 */
export function useRingerUnlock(): void {
  useEffect(() => {
    const unlock = () => {
      if (!ringer.unlocked) void ringer.unlock();
    };
    const listening = new AbortController();
    for (const event of ['click', 'keydown']) {
      window.addEventListener(event, unlock, { capture: true, signal: listening.signal });
    }
    return () => listening.abort();
  }, []);
}
