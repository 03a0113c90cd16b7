/**
 * Brings the on-screen keyboard up, with the right layout, when a field takes the focus after a
 * touch, also when the program moved the focus there.
 */

type VirtualKeyboard = { show(): void };

/** A focus this soon after a touch was caused by it. */
const TOUCH_WINDOW_MS = 1000;

const NO_TYPING = new Set([
  'button',
  'checkbox',
  'color',
  'file',
  'hidden',
  'image',
  'radio',
  'range',
  'reset',
  'submit',
]);

let installed = false;

export function installTouchKeyboard(): void {
  if (installed) return;
  installed = true;
  let touchedAt = Number.NEGATIVE_INFINITY;
  let touched: Element | null = null;
  let taken: { field: HTMLElement; policy: string | null } | null = null;

  const capture = { capture: true, passive: true };
  document.addEventListener(
    'pointerdown',
    (event) => {
      const byHand = event.pointerType === 'touch' || event.pointerType === 'pen';
      touchedAt = byHand ? performance.now() : Number.NEGATIVE_INFINITY;
      touched = byHand && event.target instanceof Element ? event.target : null;
      const field = touched?.closest('input, textarea');
      if (field && wantsKeyboard(field)) describe(field);
    },
    capture,
  );
  document.addEventListener(
    'pointerup',
    () => {
      // A long press still counts from its end.
      if (touched) touchedAt = performance.now();
    },
    capture,
  );
  document.addEventListener(
    'focusin',
    ({ target }) => {
      if (!(target instanceof HTMLElement) || !wantsKeyboard(target)) return;
      describe(target);
      if (performance.now() - touchedAt > TOUCH_WINDOW_MS) return;
      const keyboard = virtualKeyboard();
      if (!keyboard) return;
      if (!touched || !target.contains(touched)) {
        // The system shows the keyboard for the field that was touched, not for one that code chose.
        taken = { field: target, policy: target.getAttribute('virtualkeyboardpolicy') };
        target.setAttribute('virtualkeyboardpolicy', 'manual');
      }
      keyboard.show();
    },
    capture,
  );
  document.addEventListener(
    'focusout',
    ({ target }) => {
      if (!taken || taken.field !== target) return;
      if (taken.policy === null) taken.field.removeAttribute('virtualkeyboardpolicy');
      else taken.field.setAttribute('virtualkeyboardpolicy', taken.policy);
      taken = null;
    },
    capture,
  );
}

/** Whether an element takes typed text. */
function wantsKeyboard(element: Element): boolean {
  if (element instanceof HTMLTextAreaElement || element instanceof HTMLInputElement) {
    if (element.readOnly || element.disabled || element.inputMode === 'none') return false;
    return element instanceof HTMLTextAreaElement || !NO_TYPING.has(element.type);
  }
  return element instanceof HTMLElement && element.isContentEditable;
}

/** The keyboard layout of a field, where its kind asks for one. */
function inputModeFor(element: Element): string | undefined {
  if (element instanceof HTMLTextAreaElement) return 'text';
  if (!(element instanceof HTMLInputElement)) return undefined;
  if (element.type === 'number') {
    const whole = /^\d+$/.test(element.step) && element.min !== '' && Number(element.min) >= 0;
    return whole ? 'numeric' : 'decimal';
  }
  return ['tel', 'email', 'url', 'search'].includes(element.type) ? element.type : undefined;
}

function describe(field: Element): void {
  const mode = inputModeFor(field);
  if (mode && field.getAttribute('inputmode') !== mode) field.setAttribute('inputmode', mode);
}

function virtualKeyboard(): VirtualKeyboard | undefined {
  return (navigator as Navigator & { virtualKeyboard?: VirtualKeyboard }).virtualKeyboard;
}
