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

const DIRECTIONS: Partial<Record<string, { x: number; y: number }>> = {
  ArrowUp: { x: 0, y: -1 },
  ArrowDown: { x: 0, y: 1 },
  ArrowLeft: { x: -1, y: 0 },
  ArrowRight: { x: 1, y: 0 },
};

/**
 * The `onKeyDown` of a grid, or of rows with several buttons: an arrow moves the focus to the nearest button or text
 * input on that side. Left and right stay with the caret while it is in an input.
 */
export function moveToNeighbour(event: KeyboardEvent<HTMLElement>): void {
  const { target, currentTarget } = event;
  const direction = DIRECTIONS[event.key];
  if (!direction || event.defaultPrevented || !(target instanceof HTMLElement)) return;
  if (direction.x !== 0 && target.matches('input')) return;

  const from = target.getBoundingClientRect();
  let nearest: { element: HTMLElement; distance: number } | undefined;
  for (const element of currentTarget.querySelectorAll<HTMLElement>('button:enabled, input:enabled')) {
    const to = element.getBoundingClientRect();
    // Negative where the two overlap on that axis.
    const gapX = Math.max(to.left - from.right, from.left - to.right);
    const gapY = Math.max(to.top - from.bottom, from.top - to.bottom);
    const [along, across] = direction.x === 0 ? [gapY, gapX] : [gapX, gapY];
    const ahead = (to.x - from.x) * direction.x + (to.y - from.y) * direction.y > 0;
    if (!ahead || along < -1 || (direction.x !== 0 && across >= 0)) continue;
    const distance = Math.round(along + Math.max(across, 0) / 10);
    if (!nearest || distance < nearest.distance) nearest = { element, distance };
  }
  if (!nearest) return;
  event.preventDefault();
  nearest.element.focus();
}
