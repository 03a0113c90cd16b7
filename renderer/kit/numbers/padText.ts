import { roundHalfUp } from '../../../shared/rounding.ts';
import { latinDigits, readMajorUnits } from '../../../shared/typedNumbers.ts';
import { amountNotation, swapMarks } from '../../core/formatting.ts';
import type { PadKey } from '../keyboard/useKeypadKeys.ts';

const MAX_LENGTH = 9;

/**
 * The text of a number pad after one key. A second decimal mark shows that the first one grouped thousands, as in
 * "1,250.00"; after any other figures it is a slip.
 */
export function applyPadKey(text: string, key: PadKey | ',', allowDecimal = true): string {
  if (key === 'back') return text.slice(0, -1);
  if (key === 'clear') return '';
  if (key === '.' && !allowDecimal) return text;
  if (key === '.' && text.includes('.')) return text.replace(/^(\d{1,3})\.(\d{3})$/, '$1$2.');
  const longer = text + key;
  return longer.replaceAll(',', '').length > MAX_LENGTH ? text : longer;
}

/**
 * What the device's own keyboard typed or pasted, in the pad's notation. It keeps the commas, which the pad has no key
 * for: only the whole text shows whether they group thousands.
 */
export function cleanPadText(typed: string, allowDecimal: boolean): string {
  const marks = allowDecimal ? /[\d.,]/g : /\d/g;
  const keys = swapMarks(latinDigits(typed)).match(marks) ?? [];
  return keys.reduce((text, key) => applyPadKey(text, key as PadKey | ','), '');
}

/** The text of a pad in minor units. `typed` tells a typed 0 from an empty pad. */
export function padValue(text: string, decimals: number): { amount: number; typed: boolean } {
  const major = readMajorUnits(swapMarks(text), { ...amountNotation(), decimals });
  if (major === null) return { amount: 0, typed: false };
  return { amount: roundHalfUp(major * 10 ** decimals), typed: true };
}
