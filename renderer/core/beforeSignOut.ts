import { useEffect, useEffectEvent } from 'react';

type Step = () => unknown;
const keeping = new Set<Step>();
const saving = new Set<Step>();

function useStep(steps: Set<Step>, step: Step): void {
  const latest = useEffectEvent(step);
  useEffect(() => {
    const own = () => latest();
    steps.add(own);
    return () => void steps.delete(own);
  }, [steps]);
}

/** Keeps in this window what a page holds, before its person is signed out unasked: here, or at another window. */
export function useBeforeUnaskedSignOut(keep: () => void): void {
  useStep(keeping, keep);
}

/** Saves what a page holds before an unattended program signs its person out, who may still do that. */
export function useBeforeIdleSignOut(save: () => Promise<unknown>): void {
  useStep(saving, save);
}

export function keepBeforeSignOut(): void {
  for (const keep of keeping) keep();
}

export async function saveBeforeSignOut(): Promise<void> {
  keepBeforeSignOut();
  await Promise.allSettled([...saving].map((save) => save()));
}
