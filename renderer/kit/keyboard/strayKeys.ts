import { EDITABLE } from '../buttons/pressEffects.ts';
import { SCANNER_GAP_MS } from './useBarcodeScanner.ts';

/** Nobody types so many characters in one breath and then presses a button. */
const SHORTEST_CODE = 4;

/**
 * Keeps keys from a control that has the focus only by chance. An Enter that is held down would press what takes its
 * button's place, and so record the next payment that a dialog suggests. A scanned code would press a button with its
 * Enter, and choose from a drop-down with its letters.
 */
export function installStrayKeys(): void {
  let typedInto: EventTarget | null = null;
  let characters = 0;
  let lastKeyAt = Number.NEGATIVE_INFINITY;
  let chosenBefore = '';

  function onKeyDown(event: KeyboardEvent) {
    const { key, target, timeStamp } = event;
    if (!(target instanceof HTMLElement)) return;
    if (key === 'Enter' && event.repeat && !target.matches('textarea, [contenteditable="true"]')) {
      event.preventDefault();
      event.stopImmediatePropagation();
      return;
    }
    if (timeStamp - lastKeyAt > SCANNER_GAP_MS || target !== typedInto) characters = 0;
    [lastKeyAt, typedInto] = [timeStamp, target];
    const select = target instanceof HTMLSelectElement ? target : null;
    if (characters === 0) chosenBefore = select?.value ?? '';
    if (key.length === 1) characters++;
    if (key !== 'Enter') return;
    // Whoever listens to scanners still hears it.
    if (characters >= SHORTEST_CODE && (select || !target.matches(EDITABLE))) event.preventDefault();
    if (characters >= SHORTEST_CODE && select && select.value !== chosenBefore) {
      select.value = chosenBefore;
      select.dispatchEvent(new Event('change', { bubbles: true }));
    }
    characters = 0;
  }

  window.addEventListener('keydown', onKeyDown, { capture: true });
}
