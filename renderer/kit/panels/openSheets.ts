import { useLayoutEffect, useRef, useState } from 'react';

/** The sheets that are open, in the order in which they opened: the last one is on top. */
const openSheets: { panel?: HTMLElement }[] = [];

/** While `open`, Escape closes this sheet when it is the topmost one. */
export function useDismissOnEscape(open: boolean, onClose: () => void): void {
  const latest = useRef(onClose);
  useLayoutEffect(() => {
    latest.current = onClose;
  });
  // Before the sheet is painted: an Escape in that instant is meant for it too.
  useLayoutEffect(() => {
    if (!open) return;
    const entry = {};
    openSheets.push(entry);
    const onKeyDown = (event: KeyboardEvent) => {
      if (event.key !== 'Escape' || event.defaultPrevented || openSheets.at(-1) !== entry) return;
      // The sheet below must not take the same key once this one has left the list.
      event.stopImmediatePropagation();
      latest.current();
    };
    window.addEventListener('keydown', onKeyDown);
    return () => {
      window.removeEventListener('keydown', onKeyDown);
      openSheets.splice(openSheets.indexOf(entry), 1);
    };
  }, [open]);
}

const layers: HTMLElement[] = [];
/** Closed and still fading: a press goes through them to what the person sees under them. */
const fading = new WeakSet<Element>();
/** Drawn, but not yet in `layers`. Such a panel may take the place of one that closes in the same moment. */
const arriving = new Set<object>();
/** Where the focus was before the panels that are being replaced. */
let inherited: (Element | null)[] = [];

/**
 * Keeps pointer, keyboard and screen reader inside the topmost panel while it is open, and gives
 * the focus back to where it was. What must stay reachable carries `data-above-sheets`.
 */
export function useModalLayer(open: boolean) {
  const layer = useRef<HTMLDivElement>(null);
  const [arrival] = useState(() => {
    // Read while drawing: by the time an effect runs, a field with autoFocus has taken the focus.
    const now = { opener: document.activeElement };
    arriving.add(now);
    return now;
  });
  useLayoutEffect(() => {
    arriving.delete(arrival);
    const element = layer.current;
    if (!open || !element) return;
    const openers = [arrival.opener, ...inherited, document.activeElement].filter(
      (one) => !element.contains(one),
    );
    inherited = [];
    layers.push(element);
    fading.delete(element);
    separate();
    if (!element.contains(document.activeElement)) {
      const start = firstField(element) ?? element.querySelector<HTMLElement>('[role="dialog"]');
      start?.focus({ preventScroll: true });
    }
    return () => {
      layers.splice(layers.indexOf(element), 1);
      fading.add(element);
      if (arriving.size === 0) return giveBack(openers);
      // The page stays out of reach. Opening and closing it in between would style all of it twice.
      inherited.push(...openers);
      queueMicrotask(giveBackInherited);
    };
  }, [open, arrival]);
  return layer;
}

/** Where typing starts in a form of which no field asked for the focus, unless that would drop a list over the form. */
function firstField(layer: HTMLElement): HTMLElement | null {
  const fields = '.sheet-body > form :is(input, select, textarea):enabled';
  const first = layer.querySelector<HTMLElement>(fields);
  return first?.matches('[role="combobox"], [type="file"]') ? null : first;
}

function giveBack(openers: readonly (Element | null)[]): void {
  separate();
  const back = openers.find((one) => one?.isConnected);
  if (back instanceof HTMLElement) back.focus({ preventScroll: true });
  // The button may be gone, or off, now that its work is done.
  const top = layers.at(-1);
  if (top && !top.contains(document.activeElement))
    top.querySelector<HTMLElement>('[role="dialog"]')?.focus({ preventScroll: true });
}

/** For when the panel that was being drawn never came. */
function giveBackInherited(): void {
  arriving.clear();
  if (inherited.length > 0) giveBack(inherited);
  inherited = [];
}

const afterwards: (() => void)[] = [];

/** For news that nobody asked for: it must not get between a finger and the open panel. */
export function onceSheetsClose(action: () => void): void {
  if (layers.length === 0) action();
  else afterwards.push(action);
}

function separate(): void {
  const top = layers.at(-1);
  for (const child of document.body.children) {
    if (child instanceof HTMLElement && !('aboveSheets' in child.dataset)) {
      child.inert = fading.has(child) || (top !== undefined && child !== top);
    }
  }
  document.documentElement.toggleAttribute('data-sheet-open', top !== undefined);
  if (!top) for (const action of afterwards.splice(0)) action();
}
