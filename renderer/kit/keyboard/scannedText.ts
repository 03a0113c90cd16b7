import { latinDigits } from '../../../shared/typedNumbers.ts';

/** Nearly all barcodes hold only these, which the keyboards of many countries have in other places. */
const PLAIN = /^[a-z\d ./-]*$/i;
const SIGNS: Record<string, string> = { Minus: '-', Period: '.', Slash: '/', Space: ' ' };

/**
 * What a scanner has read. Scanners come with the keyboard of the United States, on which the computer may not be set: on a
 * French one, 6001 becomes "-àà&". Then the places of the keys tell.
 */
export function scannedText(keys: readonly KeyboardEvent[]): string {
  const typed = keys.map(({ key }) => latinDigits(key)).join('');
  if (PLAIN.test(typed)) return typed;
  const meant = keys.map(onScannersKeyboard);
  return meant.includes(undefined) ? typed : meant.join('');
}

function onScannersKeyboard(event: KeyboardEvent): string | undefined {
  const [, letter, digit] = /^(?:Key([A-Z])|Digit(\d))$/.exec(event.code) ?? [];
  if (letter) return event.shiftKey === event.getModifierState('CapsLock') ? letter.toLowerCase() : letter;
  return event.shiftKey ? undefined : (digit ?? SIGNS[event.code]);
}
