import { EDITABLE } from './buttons/pressEffects.ts';
import { SCANNER_GAP_MS } from './keyboard/useBarcodeScanner.ts';

/** Nobody types so many characters and Enter in one breath. */
const SHORTEST_CODE = 4;
const NUMBER_FIELD = 'input:is([inputmode="decimal"], [inputmode="numeric"])';
/** Password managers type codes as fast as a scanner. */
const TAKES_CODES = '[type="password"], [autocomplete="one-time-code"], [data-scan-input]';

let scannersEnter: KeyboardEvent | undefined;

/** Whether a scanner sent this Enter after its code. It must not save a form that the person is still filling in. */
export const isScannersEnter = (event: KeyboardEvent) => event === scannersEnter;

/** A second Enter this soon was not meant for what the first one opened: nobody has seen it yet. */
const DOUBLE_ENTER_MS = 250;

const DOUBLE_PRESS_MS = 500;

/** The sheet that the event is in; null on the page itself. */
const layerOf = ({ target }: Event) => (target instanceof Element ? target.closest('.sheet-layer') : null);

/** Keeps keys and presses from a control that only by chance has the focus or lies under the finger. */
export function installStrayInput(): void {
  installStrayKeys();
  installStrayPresses();
}

/**
 * The second half of a double press belongs to the sheet, or the page, that got the first. It would press the button of a
 * dialog that has just opened, and so record the payment that this suggests, or what a closed dialog lay on.
 */
function installStrayPresses(): void {
  let pressed: Element | null = null;
  let last = { count: 0, at: Number.NEGATIVE_INFINITY };
  let repeated = false;

  function onPress(event: MouseEvent) {
    const { type, detail: count, timeStamp: at } = event;
    if (type === 'mousedown') {
      // After the third tap of a finger the browser starts again at 1.
      repeated = count > 1 || (last.count > 2 && at - last.at < DOUBLE_PRESS_MS);
      last = { count, at };
      if (!repeated) pressed = layerOf(event);
    }
    // The click of a key counts 0.
    if (count === 0 || !repeated || layerOf(event) === pressed) return;
    event.preventDefault();
    event.stopImmediatePropagation();
  }

  for (const type of ['mousedown', 'click'] as const)
    window.addEventListener(type, onPress, { capture: true });
}

/**
 * An Enter that is held down, or pressed twice, would do the same as the second half of a double press. A scanned code
 * would press a button with its Enter or with a space in it, choose from a drop-down with its letters, and be saved as an
 * amount.
 */
function installStrayKeys(): void {
  let focused: EventTarget | null = null;
  let characters = 0;
  let lastKeyAt = Number.NEGATIVE_INFINITY;
  let valueBefore = '';
  let entered = { at: Number.NEGATIVE_INFINITY, layer: null as Element | null };

  function onKeyDown(event: KeyboardEvent) {
    const { key, target, timeStamp } = event;
    if (!(target instanceof HTMLElement)) return;
    if (key === 'Enter' && event.repeat && !target.matches('textarea, [contenteditable="true"]')) {
      event.preventDefault();
      event.stopImmediatePropagation();
      return;
    }
    if (key === 'Enter') {
      const layer = layerOf(event);
      if (timeStamp - entered.at < DOUBLE_ENTER_MS && layer !== entered.layer) event.preventDefault();
      else entered = { at: timeStamp, layer };
    }
    const field = target instanceof HTMLInputElement || target instanceof HTMLSelectElement ? target : null;
    if (timeStamp - lastKeyAt > SCANNER_GAP_MS || target !== focused) characters = 0;
    if (characters === 0) valueBefore = field?.value ?? '';
    [lastKeyAt, focused] = [timeStamp, target];
    if (key === ' ' && characters > 0 && !target.matches(EDITABLE)) event.preventDefault();
    if (key.length === 1) characters++;
    if (key !== 'Enter' && key !== 'Tab') return;

    // Some scanners end a code with two Enters, so the count goes on.
    if (characters < SHORTEST_CODE) return;
    scannersEnter = event;
    if (target.matches(`${NUMBER_FIELD}:not(${TAKES_CODES})`)) event.stopImmediatePropagation();
    else if (target.matches(EDITABLE) && !target.matches('select')) return;
    // Whoever listens to scanners still hears a code that no field was to take.
    event.preventDefault();
    if (field && field.value !== valueBefore) putBack(field, valueBefore);
  }

  window.addEventListener('keydown', onKeyDown, { capture: true });
}

function putBack(field: HTMLInputElement | HTMLSelectElement, value: string): void {
  // React ignores the event of an input whose `value` was set.
  if (field instanceof HTMLInputElement) field.setRangeText(value, 0, field.value.length, 'end');
  else field.value = value;
  for (const type of ['input', 'change']) field.dispatchEvent(new Event(type, { bubbles: true }));
}
