import type { MouseEvent } from 'react';

/**
 * A click handler that ignores the second click of a double click. For a button that stays in its place and then does
 * the next step, as the answer to the first click arrives sooner than the second, or that then removes the next row.
 */
export function singlePress(act: () => unknown): (event?: MouseEvent) => void {
  return (event) => {
    if (!event || event.detail <= 1) act();
  };
}
