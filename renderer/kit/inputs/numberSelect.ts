/**
 * Entering a number field selects its value, so that typing replaces it; a second click places
 * the caret. The mouse wheel never changes a number.
 */
export function installNumberSelect(): void {
  let entering: HTMLInputElement | null = null;
  /** The field that was entered last, until something is typed into it. */
  let untouched: EventTarget | null = null;

  document.addEventListener(
    'pointerdown',
    ({ target }) => {
      entering = isNumberField(target) && target !== document.activeElement ? target : null;
    },
    { capture: true },
  );
  document.addEventListener('focusin', ({ target }) => {
    if (!isNumberField(target) || target === entering || target.value === '') return;
    untouched = target;
    requestAnimationFrame(() => {
      // A key that came before this frame must not be typed over by the next one.
      if (document.activeElement === target && target === untouched) target.select();
    });
  });
  document.addEventListener(
    'input',
    () => {
      untouched = null;
    },
    { capture: true },
  );
  document.addEventListener(
    'click',
    ({ target }) => {
      const field = entering;
      entering = null;
      if (!field || target !== field || document.activeElement !== field || field.value === '') return;
      const dragged = field.type !== 'number' && field.selectionStart !== field.selectionEnd;
      if (!dragged) field.select();
    },
    { capture: true },
  );
  document.addEventListener('focusout', () => {
    entering = null;
  });
  document.addEventListener(
    'wheel',
    ({ target }) => {
      const focused = document.activeElement;
      if (focused instanceof HTMLInputElement && focused.type === 'number' && focused === target)
        focused.blur();
    },
    { passive: true },
  );
}

function isNumberField(target: EventTarget | null): target is HTMLInputElement {
  if (!(target instanceof HTMLInputElement) || target.type === 'password') return false;
  return target.type === 'number' || target.inputMode === 'decimal' || target.inputMode === 'numeric';
}
