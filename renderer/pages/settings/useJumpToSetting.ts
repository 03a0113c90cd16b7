import { type RefObject, useEffect } from 'react';

import { fold } from '../../../shared/fold.ts';

const LOOK_AGAIN_MS = 100;
const LOOKS = 30;
const MARKED_MS = 2200;
const MARK = 'setting-found';

/** A label as it is compared: without the asterisk of a required field, in whatever case. */
function normalise(text: string | null | undefined): string {
  return fold(
    (text ?? '')
      .replace(/\s+/g, ' ')
      .replace(/\s*\*\s*$/, '')
      .trim(),
  );
}

/**
 * Scrolls to the setting with this label, marks it for a moment and puts the cursor in it. The section may still
 * be loading, so it is looked for during some seconds. `key` tells one request from the next for the same label.
 */
export function useJumpToSetting(
  container: RefObject<HTMLElement | null>,
  find: string | undefined,
  key: string,
): void {
  useEffect(() => {
    if (!find) return;
    let looks = 0;
    let timer = 0;
    const look = () => {
      looks += 1;
      const found = container.current && elementWithLabel(container.current, normalise(find));
      if (found) show(found);
      else if (looks < LOOKS) timer = window.setTimeout(look, LOOK_AGAIN_MS);
    };
    look();
    return () => window.clearTimeout(timer);
  }, [container, find, key]);
}

/** The innermost element whose words are the label, or begin with it and go on after a dash. */
function elementWithLabel(container: HTMLElement, wanted: string): HTMLElement | undefined {
  const matches = [...container.querySelectorAll<HTMLElement>('*')].filter((element) => {
    const text = normalise(element.textContent);
    return text === wanted || text.startsWith(`${wanted} —`);
  });
  return matches.find((element) => !matches.some((other) => other !== element && element.contains(other)));
}

function show(label: HTMLElement): void {
  const target =
    // A field's label stands beside its control, not around it.
    label.closest<HTMLElement>('.field, [role="switch"]') ??
    label.closest<HTMLElement>('label, fieldset, header') ??
    label.parentElement ??
    label;
  target.scrollIntoView({ block: 'center', behavior: 'smooth' });
  target.classList.remove(MARK);
  // The animation starts again only after the page was laid out without it.
  void target.offsetWidth;
  target.classList.add(MARK);
  window.setTimeout(() => target.classList.remove(MARK), MARKED_MS);
  const control = target.matches('[role="switch"]')
    ? target
    : target.querySelector<HTMLElement>('input:not([role="combobox"]), select, textarea');
  control?.focus({ preventScroll: true });
}
