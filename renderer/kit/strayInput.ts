import { flushSync } from 'react-dom';
import { EDITABLE } from './buttons/pressEffects.ts';
import { scannedText } from './keyboard/scannedText.ts';
import {
  endsCode,
  pressEnter,
  SCANNER_GAP_MS,
  SHORTEST_CODE,
  typeInto,
} from './keyboard/useBarcodeScanner.ts';

const NUMBER_FIELD = 'input:is([inputmode="decimal"], [inputmode="numeric"])';
/** Words in front of a till's scanner: what is scanned meanwhile is the next item, and would be missing in the sale. */
const WORDS_FIELD = '[data-scan-input="false"]';
/** What a field for a code holds. Two of them in a row are none, and the later one is meant. */
const CODE = /^(?=.*\d)[^\s,;]{4,}$/;
/** Password managers type as fast as a scanner. Nobody keeps a PIN in one, and a scan would count as a wrong try. */
const PASSWORD_FIELD = '[type="password"]:not([inputmode="numeric"]), [autocomplete="one-time-code"]';

let scannersEnter: KeyboardEvent | undefined;

/** Whether a scanner sent this Enter after its code, or `pressEnter` for it. It must not save a form that the person is still filling in. */
export const isScannersEnter = (event: KeyboardEvent) => event === scannersEnter || !event.isTrusted;

/** A second press this soon was not meant for what the first one opened: nobody has seen it yet. */
const DOUBLE_PRESS_MS = 500;
const DOUBLE_KEY_MS = 250;
/** The longest pause within a code. What was typed by hand, or a code without an Enter, lies further back. */
const STUMBLE_MS = 100;
/** To read what a field suggests takes longer than to know a question again. */
const READING_MS = 500;
/** Whoever moves further has slid off a button so as not to press it. */
const SLIP_PX = 10;

const CONTROL = 'button, a, label, input, select, textarea, summary, [role], [tabindex]';

/** The sheet that the event is in; null on the page itself. */
const layerOf = (event: Event) => around(event, '.sheet-layer');

const around = ({ target }: Event, selector: string) =>
  target instanceof Element ? target.closest(selector) : null;

const controlAt = ({ x, y }: { x: number; y: number }) =>
  document.elementFromPoint(x, y)?.closest(CONTROL) ?? null;

/** Keeps keys and presses from a control that only by chance has the focus or lies under the finger. */
export function installStrayInput(): void {
  installStrayKeys();
  installStrayPresses();
}

/**
 * The second half of a double press belongs to the control that got the first. By then another one may lie there: the
 * button of a dialog that has just opened, which would record the payment that this suggests, what a closed dialog lay on,
 * or the next row of a list, which would be approved unseen. A press on a button counts for it also when that moves away
 * before it is over, as in a dialog that grows or shrinks once the field before is left.
 */
function installStrayPresses(): void {
  let pressed = { at: Number.NEGATIVE_INFINITY, x: 0, y: 0, control: null as Element | null };
  let stray = false;

  /** The button on which this click began, if it lies somewhere else by now. */
  function movedButton({ target, clientX, clientY }: MouseEvent): HTMLButtonElement | null {
    const { x, y, control } = pressed;
    if (!(control instanceof HTMLButtonElement) || control.contains(target as Node)) return null;
    const { left, top, width, height } = control.getBoundingClientRect();
    const isInReach = controlAt({ x: left + width / 2, y: top + height / 2 }) === control;
    const hasMoved = controlAt(pressed) !== control && Math.hypot(clientX - x, clientY - y) < SLIP_PX;
    return isInReach && hasMoved ? control : null;
  }

  function onPress(event: MouseEvent) {
    if (event.type === 'mousedown') {
      const control = around(event, CONTROL);
      // Somebody who goes on pressing has seen what is there now.
      const soon = event.detail > 1 && event.timeStamp - pressed.at < DOUBLE_PRESS_MS;
      // Two quick taps beside each other count as a double press too. There, the first control still is where it was.
      stray = soon && control !== pressed.control && controlAt(pressed) !== pressed.control;
      if (!stray) pressed = { at: event.timeStamp, x: event.clientX, y: event.clientY, control };
    }
    if (event.detail === 0) return;
    const moved = !stray && event.type === 'click' ? movedButton(event) : null;
    if (!stray && !moved) return;
    event.preventDefault();
    event.stopImmediatePropagation();
    moved?.click();
  }

  for (const type of ['mousedown', 'click'] as const)
    window.addEventListener(type, onPress, { capture: true });
}

/**
 * An Enter that is held down, or pressed twice, would do the same as the second half of a double press. A scanned code
 * would press a button with its Enter or with a space in it, choose from a drop-down with its letters, and be saved as an
 * amount or behind the code that stood there before.
 */
function installStrayKeys(): void {
  let focused: EventTarget | null = null;
  let focusedAt = Number.NEGATIVE_INFINITY;
  /** What came as fast as a scanner types, and the part of it that went to the control in focus. */
  let keys: KeyboardEvent[] = [];
  let typed = '';
  let hasEnded = false;
  let lastKeyAt = Number.NEGATIVE_INFINITY;
  let valueBefore = '';
  /** The last Enter, or space on a button, until something else is typed or pressed. */
  let pressed: { key: string; layer: Element | null; at: number } | null = null;

  /** Whether this key came again before the person could see what it has opened or closed. */
  function isTooSoon(event: KeyboardEvent) {
    if (pressed?.key !== event.key || layerOf(event) === pressed.layer) return false;
    const needed = event.target instanceof HTMLInputElement ? READING_MS : DOUBLE_KEY_MS;
    return event.timeStamp - Math.max(pressed.at, focusedAt) < needed;
  }

  function takeCode(box: HTMLInputElement, event: KeyboardEvent) {
    const code = scannedText(keys);
    const isSearch = box.type === 'search';
    const wasAdded = box.value.length === valueBefore.length + typed.length;
    const isMeantAlone = wasAdded && (isSearch || CODE.test(valueBefore));
    const text = isMeantAlone ? code : box.value.replace(typed, () => code);
    if (text !== box.value) flushSync(() => replaceText(box, text));
    if (event.key === 'Tab' && (pressEnter(box) || isSearch)) event.preventDefault();
  }

  function onKeyDown(event: KeyboardEvent) {
    const { key, target, timeStamp } = event;
    // A browser that fills a form in sends events without a key.
    if (!key || !event.isTrusted || !(target instanceof HTMLElement)) return;
    // Enter, Escape and the arrows choose among the characters that an input method suggests, not among our rows.
    if (event.isComposing) return event.stopImmediatePropagation();
    if (key === 'Enter' && event.repeat && !target.matches('textarea, [contenteditable="true"]')) {
      event.preventDefault();
      event.stopImmediatePropagation();
      return;
    }
    if (key !== 'Enter' && (key !== ' ' || target.matches(EDITABLE))) pressed = null;
    else if (isTooSoon(event)) event.preventDefault();
    else pressed = { key, at: timeStamp, layer: layerOf(event) };

    const field = isField(target) ? target : null;
    const pause = timeStamp - lastKeyAt;
    // A wireless scanner stumbles now and then, and then the field holds the first part of the code.
    const goesOn = typed !== '' && pause < STUMBLE_MS && !hasEnded && target === focused;
    if (pause > SCANNER_GAP_MS || (hasEnded && key.length === 1)) keys = [];
    if (keys.length === 0 || target !== focused) typed = '';
    if (typed === '' && !goesOn) valueBefore = field?.value ?? '';
    [lastKeyAt, focused] = [timeStamp, target];
    if (key === ' ' && typed !== '' && !target.matches(EDITABLE)) event.preventDefault();
    // A key that is held down repeats as fast as a scanner types.
    if (key.length === 1 && !event.repeat) {
      typed += key;
      keys.push(event);
    }
    hasEnded = endsCode(event);
    if (!hasEnded) return;

    // Some scanners end a code with two Enters, so it is kept.
    if (keys.length < SHORTEST_CODE || target.matches(PASSWORD_FIELD)) return;
    scannersEnter = event;
    // A dialog that opened under the scan must not keep the end of the code, nor be answered by its Enter.
    const isWhole = typed.length === keys.length;
    if (!isWhole || target.matches(`${NUMBER_FIELD}:not([data-scan-input])`)) event.stopPropagation();
    else if (target.matches(EDITABLE) && !target.matches(`select, ${WORDS_FIELD}`)) {
      if (target.matches('input:not([data-scan-input])')) takeCode(target as HTMLInputElement, event);
      else if (key === 'Tab' && target instanceof HTMLTextAreaElement) {
        // A list of codes has each on a line.
        event.preventDefault();
        typeInto(target, '\n');
      }
      return;
    }
    // Whoever listens to scanners still hears a code that no field was to take.
    event.preventDefault();
    if (field && field.value !== valueBefore) replaceText(field, valueBefore);
  }

  window.addEventListener('keydown', onKeyDown, { capture: true });
  // What a field does with the code is done by now. Left is the browser's own part, which is to submit the form.
  window.addEventListener('keydown', (event) => {
    if (event.key === 'Enter' && event === scannersEnter && event.target instanceof HTMLInputElement)
      event.preventDefault();
  });
  window.addEventListener('pointerdown', () => (pressed = null), { capture: true });
  window.addEventListener('focusin', ({ timeStamp }) => (focusedAt = timeStamp), { capture: true });
}

type Field = HTMLInputElement | HTMLTextAreaElement | HTMLSelectElement;

const isField = (target: HTMLElement): target is Field => target.matches('input, textarea, select');

function replaceText(field: Field, value: string): void {
  // React ignores the event of an input whose `value` was set.
  if (field instanceof HTMLSelectElement) field.value = value;
  else field.setRangeText(value, 0, field.value.length, 'end');
  for (const type of ['input', 'change']) field.dispatchEvent(new Event(type, { bubbles: true }));
}
