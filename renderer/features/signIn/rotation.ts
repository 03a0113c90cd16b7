import { useEffect, useState, useSyncExternalStore } from 'react';

const reducedMotion = '(prefers-reduced-motion: reduce)';

function followMotion(changed: () => void): () => void {
  const query = window.matchMedia(reducedMotion);
  query.addEventListener('change', changed);
  return () => query.removeEventListener('change', changed);
}

/** Whether the person asked their system for less motion. */
export function useStill(): boolean {
  return useSyncExternalStore(followMotion, () => window.matchMedia(reducedMotion).matches);
}

export type Rotation = {
  /** The step shown, from 0. */
  index: number;
  go: (step: number) => void;
  paused: boolean;
  setPaused: (paused: boolean) => void;
  /** While somebody points at the controls or is in them. */
  setHeld: (held: boolean) => void;
  still: boolean;
};

/** Steps that follow each other by themselves; 0 seconds leaves them to the person. */
export function useRotation(count: number, seconds: number): Rotation {
  const [step, setStep] = useState(0);
  const [held, setHeld] = useState(false);
  const [paused, setPaused] = useState(false);
  const still = useStill();
  const moves = count >= 2 && seconds > 0 && !still && !held && !paused;

  useEffect(() => {
    if (!moves) return;
    const timer = window.setInterval(() => setStep((now) => (now + 1) % count), seconds * 1000);
    return () => window.clearInterval(timer);
  }, [moves, count, seconds]);

  const within = (next: number) => (count > 0 ? ((next % count) + count) % count : 0);
  return { index: within(step), go: (next) => setStep(within(next)), paused, setPaused, setHeld, still };
}
