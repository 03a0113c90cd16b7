/**
 * Keeps the keyboard on the splash while the page below it starts. A field that the page focuses meanwhile gets the
 * focus back when the function that this answers is called, unless something else has it by then.
 */
export function holdFocus(splash: HTMLElement): () => void {
  let wanted: HTMLElement | undefined;
  let blurring = false;

  function onFocus(event: FocusEvent) {
    const { target } = event;
    if (!(target instanceof HTMLElement) || splash.contains(target)) return;
    event.stopImmediatePropagation();
    // A dialog takes the focus when none of its fields has it, and here none can have it yet.
    if (!wanted || !target.contains(wanted)) wanted = target;
    blurring = true;
    target.blur();
    blurring = false;
    const before = event.relatedTarget;
    if (before instanceof HTMLElement && splash.contains(before)) before.focus();
  }

  function onBlur(event: FocusEvent) {
    if (blurring) event.stopImmediatePropagation();
  }

  const watched = [
    ['focus', onFocus],
    ['focusin', onFocus],
    ['blur', onBlur],
    ['focusout', onBlur],
  ] as const;
  for (const [event, listener] of watched) window.addEventListener(event, listener, true);

  return () => {
    for (const [event, listener] of watched) window.removeEventListener(event, listener, true);
    const free = document.activeElement === null || document.activeElement === document.body;
    const usable = wanted?.isConnected && !wanted.matches(':disabled') && wanted.checkVisibility();
    if (free && usable) wanted?.focus();
  };
}
