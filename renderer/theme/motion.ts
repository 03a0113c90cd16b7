import { useState } from 'react';

/** Motion plays unless the shop switched it off or the system asks for less. */
export function motionAllowed(): boolean {
  return (
    document.documentElement.dataset.animations !== 'false' &&
    !window.matchMedia('(prefers-reduced-motion: reduce)').matches
  );
}

const MAX_ANIMATED = 8;
const DURATION_MS = 220;
const STEP_MS = 35;
const EASE = 'cubic-bezier(0.2, 0.7, 0.2, 1)';

/** The entrance of a page's sections, one after the other. */
export function play(sections: readonly Element[]): void {
  if (!motionAllowed()) return;
  for (const [place, section] of sections.slice(0, MAX_ANIMATED).entries()) {
    section.animate?.(
      [
        { opacity: 0, translate: '0 14px' },
        { opacity: 1, translate: '0 0' },
      ],
      { duration: DURATION_MS, delay: place * STEP_MS, easing: EASE, fill: 'backwards' },
    );
  }
}

/**
 * Empty until the value first changes, then `first` and `second` in turn: two names of one
 * animation, so that every change starts it again.
 */
export function useChangeFlash(value: unknown, first: string, second: string): string {
  const [seen, setSeen] = useState({ value, changes: 0 });
  let { changes } = seen;
  if (!Object.is(seen.value, value)) {
    changes += 1;
    setSeen({ value, changes });
  }
  if (changes === 0) return '';
  return changes % 2 === 1 ? first : second;
}
