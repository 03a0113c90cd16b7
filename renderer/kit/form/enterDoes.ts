import type { KeyboardEvent } from 'react';

/** The `onKeyDown` of a group of inputs inside a `Form`, in which Enter does `action` instead of saving the form. */
export function enterDoes(action: () => void) {
  return (event: KeyboardEvent) => {
    if (event.key !== 'Enter' || event.defaultPrevented) return;
    if (!(event.target instanceof HTMLInputElement)) return;
    event.preventDefault();
    action();
  };
}
