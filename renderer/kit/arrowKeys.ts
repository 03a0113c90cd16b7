import type { KeyboardEvent } from 'react';

/** Up, down, Home and End move the focus over the buttons of a list, round its ends. */
export function moveWithArrows(event: KeyboardEvent, list: HTMLElement | null): void {
  const buttons = [...(list?.querySelectorAll<HTMLElement>('button:enabled') ?? [])];
  const now = buttons.indexOf(document.activeElement as HTMLElement);
  const to = { ArrowDown: now + 1, ArrowUp: now < 0 ? -1 : now - 1, Home: 0, End: -1 }[event.key];
  if (to === undefined || buttons.length === 0) return;
  event.preventDefault();
  buttons.at(to % buttons.length)?.focus();
}
