import { latinDigits } from '../../../shared/typedNumbers.ts';
import { EDITABLE } from '../buttons/pressEffects.ts';
import { SCANNER_GAP_MS } from './useBarcodeScanner.ts';

/** Nobody types so many characters in one breath and then presses a button. */
const SHORTEST_CODE = 4;
/** No price or quantity has so many digits that nobody types as fast as a scanner. */
const BARCODE = /\d{8}/;
const NUMBER_FIELD =
  'input:is([inputmode="decimal"], [inputmode="numeric"]):not([type="password"], [type="number"], [data-scan-input])';

/**
 * Keeps keys from a control that has the focus only by chance. An Enter that is held down would press what takes its
 * button's place, and so record the next payment that a dialog suggests. A scanned code would press a button with its
 * Enter, choose from a drop-down with its letters, and be saved as an amount.
 */
export function installStrayKeys(): void {
  let focused: EventTarget | null = null;
  let typed = '';
  let lastKeyAt = Number.NEGATIVE_INFINITY;
  let valueBefore = '';

  function onKeyDown(event: KeyboardEvent) {
    const { key, target, timeStamp } = event;
    if (!(target instanceof HTMLElement)) return;
    if (key === 'Enter' && event.repeat && !target.matches('textarea, [contenteditable="true"]')) {
      event.preventDefault();
      event.stopImmediatePropagation();
      return;
    }
    const field = target instanceof HTMLInputElement || target instanceof HTMLSelectElement ? target : null;
    if (timeStamp - lastKeyAt > SCANNER_GAP_MS || target !== focused) typed = '';
    if (typed === '') valueBefore = field?.value ?? '';
    [lastKeyAt, focused] = [timeStamp, target];
    if (key.length === 1) typed += latinDigits(key);
    if (key !== 'Enter' && key !== 'Tab') return;

    const code = typed;
    typed = '';
    if (field?.matches(NUMBER_FIELD)) {
      if (!BARCODE.test(code)) return;
      event.stopImmediatePropagation();
    } else if (code.length < SHORTEST_CODE || (target.matches(EDITABLE) && !target.matches('select'))) return;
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
