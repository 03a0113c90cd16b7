import type { KeyboardEvent } from 'react';
import { isScannersEnter } from '../strayInput.ts';

/** The `onKeyDown` of a group of inputs inside a `Form`, in which Enter does `action` instead of saving the form. */
export function enterDoes(action: () => void) {
  return (event: KeyboardEvent) => {
    if (event.key !== 'Enter' || event.defaultPrevented) return;
    if (!(event.target instanceof HTMLInputElement) || isScannersEnter(event.nativeEvent)) return;
    event.preventDefault();
    action();
  };
}
