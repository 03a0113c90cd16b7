import { type RefObject, useEffect, useRef } from 'react';
import { flushSync } from 'react-dom';
import { latinDigits } from '../../../shared/typedNumbers.ts';
import { playCue } from '../../theme/sound/playCue.ts';
import { EDITABLE } from '../buttons/pressEffects.ts';
import { SCANNER_GAP_MS } from './useBarcodeScanner.ts';

/** What an on-screen keypad and the keyboard deliver alike. Each key of a pad carries its own as `data-pad-key`. */
export type PadKey = '0' | '1' | '2' | '3' | '4' | '5' | '6' | '7' | '8' | '9' | '.' | 'back' | 'clear';

export type KeypadKeysOptions = {
  enabled?: boolean;
  /** How long a digit waits, in milliseconds: a scanner types its whole code and Enter in less. */
  hold?: number;
  onEnter?: () => void;
};

const FLASH_MS = 140;
const SETTLE_MS = 50;
/** So many keys as fast as a scanner's, closed by Enter, are a scanned code. */
const BURST = 3;

/** The keypads that listen; only the last one hears the keyboard, as a dialog's over a page's. */
const listening: object[] = [];

/** Lets the keyboard work an on-screen keypad, as if its keys were pressed. */
export function useKeypadKeys(
  container: RefObject<HTMLElement | null>,
  onKey: (key: PadKey) => void,
  { enabled = true, hold = 70, onEnter }: KeypadKeysOptions = {},
): void {
  const actions = useRef({ onKey, onEnter });
  useEffect(() => {
    actions.current = { onKey, onEnter };
  });

  useEffect(() => {
    if (!enabled) return;
    const self = {};
    listening.push(self);
    let held: PadKey[] = [];
    /** How many of them came as fast as a scanner sends them. */
    let burst = 0;
    let timer: number | undefined;
    let lastDigitAt = 0;

    // Drawn at once: an Enter right behind it must find the key in place.
    function press(key: PadKey) {
      flash(container.current, key);
      flushSync(() => actions.current.onKey(key));
    }

    function deliver() {
      window.clearTimeout(timer);
      const keys = held;
      held = [];
      for (const key of keys) press(key);
      if (keys.length > 0) playCue('press');
    }

    function onKeyDown(event: KeyboardEvent) {
      // A practised hand types a PIN and Enter almost as fast.
      if (event.timeStamp - lastDigitAt > SCANNER_GAP_MS) burst = 0;
      // Also when the page's scanner has taken this Enter: the digits before it were a code.
      if (/^(Enter|Tab)$/.test(event.key) && (burst >= BURST || event.defaultPrevented)) {
        window.clearTimeout(timer);
        held = [];
        return;
      }
      if (listening.at(-1) !== self || event.defaultPrevented || isElsewhere(event, container.current))
        return;
      if (event.key === 'Enter') return enter(event);
      const key = padKeyOf(event.key);
      if (!key) {
        // The letters of a scanned code keep its digits waiting for the Enter.
        if (held.length > 0 && event.key.length === 1) keepHolding(event);
        return;
      }
      take(event);
      if (key === 'back' || key === 'clear') {
        deliver();
        press(key);
        playCue('press');
        return;
      }
      // On a busy computer the timer comes late, and a person's digits would pile up like a scanner's.
      if (event.timeStamp - lastDigitAt >= hold) deliver();
      held.push(key);
      burst++;
      keepHolding(event);
    }

    function keepHolding(event: KeyboardEvent) {
      lastDigitAt = event.timeStamp;
      window.clearTimeout(timer);
      timer = window.setTimeout(deliver, hold);
    }

    function enter(event: KeyboardEvent) {
      const run = () => actions.current.onEnter?.();
      if (!actions.current.onEnter) return;
      take(event);
      if (held.length === 0) return run();
      deliver();
      window.setTimeout(run, SETTLE_MS);
    }

    document.addEventListener('keydown', onKeyDown);
    // A button that is pressed right behind the digits must find them in place.
    document.addEventListener('pointerdown', deliver, true);
    return () => {
      document.removeEventListener('keydown', onKeyDown);
      document.removeEventListener('pointerdown', deliver, true);
      window.clearTimeout(timer);
      listening.splice(listening.indexOf(self), 1);
    };
  }, [container, enabled, hold]);
}

function padKeyOf(pressed: string): PadKey | undefined {
  const key = latinDigits(pressed);
  if (/^\d$/.test(key)) return key as PadKey;
  if (key === '.' || key === ',' || key === 'Decimal') return '.';
  if (key === 'Backspace') return 'back';
  return key === 'Delete' ? 'clear' : undefined;
}

/** Typed into a field, a shortcut, or Enter for a button or a link beside the pad. */
function isElsewhere(event: KeyboardEvent, pad: HTMLElement | null): boolean {
  if (event.ctrlKey || event.metaKey || event.altKey) return true;
  const target = event.target instanceof HTMLElement ? event.target : null;
  if (!target) return false;
  if (target.matches(EDITABLE)) return true;
  return event.key === 'Enter' && target.matches('button, a[href]') && !pad?.contains(target);
}

function take(event: KeyboardEvent): void {
  event.preventDefault();
  event.stopImmediatePropagation();
}

function flash(pad: HTMLElement | null, key: PadKey): void {
  const face = pad?.querySelector<HTMLElement>(`[data-pad-key="${key}"]`);
  if (!face) return;
  face.removeAttribute('data-flash');
  // Reading the layout makes the removal count, so that a second press flashes again.
  void face.offsetWidth;
  face.setAttribute('data-flash', '');
  window.setTimeout(() => face.removeAttribute('data-flash'), FLASH_MS);
}
