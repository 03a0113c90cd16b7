import { useEffect, useEffectEvent } from 'react';
import { EDITABLE } from '../buttons/pressEffects.ts';
import { scannedText } from './scannedText.ts';

/** Keys that follow each other faster than this come from a scanner. */
export const SCANNER_GAP_MS = 45;

/** Nobody types so many characters and Enter in one breath. */
export const SHORTEST_CODE = 4;

/** Whether a scanner may end its code with this key. */
export const endsCode = ({ key }: KeyboardEvent) => key === 'Enter' || key === 'Tab';

const SCAN_INPUT = '[data-scan-input="true"]';
/** No code is an amount: such a field gets its own text back, and the code goes to whoever listens. */
const NUMBER_FIELD = 'input:is([inputmode="decimal"], [inputmode="numeric"]):not([type="password"])';

/** Nobody but a scanner types so many keys in a row so fast. */
const FAST_KEYS = 3;

type Listener = (code: string) => unknown;

/** The latest last. Each code goes to one of them. */
const listeners: Listener[] = [];

/**
 * Hears what is scanned, unless a listener that came later takes it. With the answer false the code goes on to the one
 * before, and in the end to `SearchScanner`. Typing into a field is left alone unless it is for a number or has
 * `data-scan-input`. With "false" the code is taken out of the field again, which is for words. With "true" the field gets
 * the first keys, and the others all at once if no code comes of them: a slow computer takes longer to draw each of them
 * than the scanner takes to send the next. `onScan` then takes out what the field got.
 */
export function useBarcodeScanner(onScan: Listener, { enabled = true } = {}): void {
  const scanned = useEffectEvent(onScan);

  useEffect(() => {
    if (!enabled) return;
    const listener: Listener = (code) => scanned(code);
    listeners.push(listener);
    return () => void listeners.splice(listeners.indexOf(listener), 1);
  }, [enabled]);
}

/** Tells a barcode scanner, which types a code faster than any person and ends it with Enter or Tab, from people. */
export function installScanner(): void {
  let keys: KeyboardEvent[] = [];
  let lastKeyAt = Number.NEGATIVE_INFINITY;
  /** Whether the first key went into a field of its own. A dialog may open while the others come. */
  let isElsewhere = false;
  /** The last keys of the burst, which its field gets unless they turn out to be a code. */
  let held = '';
  let field: HTMLInputElement | null = null;
  let timer = 0;

  function forget() {
    window.clearTimeout(timer);
    held = '';
  }

  function release() {
    const text = held;
    forget();
    if (field && text) typeInto(field, text);
  }

  /** Whether the field gets this key later. */
  function holds(event: KeyboardEvent): boolean {
    const { target, repeat, defaultPrevented } = event;
    if (keys.length < FAST_KEYS || repeat || defaultPrevented || isElsewhere) return false;
    if (!(target instanceof HTMLInputElement && target.matches(SCAN_INPUT))) return false;
    if (target !== field) release();
    event.preventDefault();
    field = target;
    held += event.key;
    window.clearTimeout(timer);
    timer = window.setTimeout(release, SCANNER_GAP_MS);
    return true;
  }

  function onKeyDown(event: KeyboardEvent) {
    // The time of the key, not of its handling: a busy page must not cut a code in two.
    if (event.timeStamp - lastKeyAt > SCANNER_GAP_MS) keys = [];
    lastKeyAt = event.timeStamp;
    if (keys.length === 0) isElsewhere = isTypingElsewhere();
    const types = event.key?.length === 1 && !event.ctrlKey && !event.altKey && !event.metaKey;
    const code = endsCode(event) && !isElsewhere ? scannedText(keys).trim() : '';
    if (code.length >= SHORTEST_CODE) forget();
    // A scanner presses Shift for each capital.
    else if (event.key !== 'Shift' && !(types && holds(event))) release();
    if (types) keys.push(event);
    if (!endsCode(event)) return;
    keys = [];
    if (code.length < SHORTEST_CODE) return;
    event.preventDefault();
    listeners.findLast((hears) => hears(code) !== false);
  }

  window.addEventListener('keydown', onKeyDown, { capture: true });
  // A button that is pressed right behind the keys must find them in place, and so must a field that is left: it rewrites its text.
  for (const leaving of ['pointerdown', 'focusout'])
    window.addEventListener(leaving, release, { capture: true });
}

function isTypingElsewhere(): boolean {
  const focused = document.activeElement;
  return Boolean(
    focused?.matches(EDITABLE) && !focused.matches(`select, [data-scan-input], ${NUMBER_FIELD}`),
  );
}

/** Puts a text at the cursor, as far as the field has room, and tells React of it. */
export function typeInto(field: HTMLInputElement | HTMLTextAreaElement, text: string): void {
  const { value, selectionStart, selectionEnd, maxLength } = field;
  const start = selectionStart ?? value.length;
  const end = selectionEnd ?? value.length;
  const room = maxLength < 0 ? text.length : Math.max(0, maxLength - value.length + end - start);
  field.setRangeText(text.slice(0, room), start, end, 'end');
  field.dispatchEvent(new InputEvent('input', { bubbles: true, inputType: 'insertText', data: text }));
}

/** What a field does with a code, it does on Enter. Whether it did something. */
export function pressEnter(field: HTMLInputElement): boolean {
  const enter = new KeyboardEvent('keydown', { key: 'Enter', bubbles: true, cancelable: true });
  return !field.dispatchEvent(enter);
}
