import { useEffect, useEffectEvent } from 'react';

const steps = new Set<() => Promise<unknown>>();

/** Saves what a page holds before an unattended program signs its person out. */
export function useBeforeIdleSignOut(save: () => Promise<unknown>): void {
  const step = useEffectEvent(save);
  useEffect(() => {
    const own = () => step();
    steps.add(own);
    return () => void steps.delete(own);
  }, []);
}

export async function saveBeforeSignOut(): Promise<void> {
  await Promise.allSettled([...steps].map((step) => step()));
}
