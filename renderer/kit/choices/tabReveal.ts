/*
 * One click listener on the document serves the marked tab bars: it finds the bar, waits until the
 * new tab is drawn, scrolls the bar's scrolling ancestor and plays the entrance of what follows
 * the bar.
 */
import { play } from '../../theme/motion.ts';

/**
 * When another tab is chosen, brings its bar into view and lets the new contents enter. Tab bars
 * ask for it with `data-tab-reveal`; inside `data-no-tab-reveal` (the till) everything stays put.
 */
export function installTabReveal(): void {
  document.addEventListener(
    'click',
    (event) => {
      const target = event.target instanceof Element ? event.target : null;
      const button = target?.closest('button');
      const bar = button?.closest<HTMLElement>('[data-tab-reveal]');
      if (!button || !bar || bar.closest('[data-no-tab-reveal]')) return;
      // Read while capturing, before the button's own handler can mark it as chosen.
      if (button.ariaPressed === 'true' || button.ariaSelected === 'true') return;
      requestAnimationFrame(() => requestAnimationFrame(() => revealTab(bar)));
    },
    { capture: true },
  );
}

function revealTab(bar: HTMLElement): void {
  const area = scrollingArea(bar);
  const top = area === document.documentElement ? 0 : area.getBoundingClientRect().top;
  const above = bar.getBoundingClientRect().top - top;
  // Scrolls up alone: a bar 30 px above the edge gives -38, which leaves it 8 px below.
  if (above < 0) area.scrollBy({ top: above - 8 });
  play(contentsAfter(bar));
}

function scrollingArea(element: Element): Element {
  for (let area = element.parentElement; area; area = area.parentElement) {
    if (area.scrollHeight > area.clientHeight && /auto|scroll/.test(getComputedStyle(area).overflowY))
      return area;
  }
  return document.documentElement;
}

/**
 * Where the bar has no later siblings, tries those of its parent, then its grandparent.
 */
function contentsAfter(bar: Element): Element[] {
  let from: Element | null = bar;
  for (let tries = 0; from && tries < 3; tries += 1) {
    const following: Element[] = [];
    for (let next = from.nextElementSibling; next; next = next.nextElementSibling) following.push(next);
    if (following.length > 0) return following;
    from = from.parentElement;
  }
  return [];
}
