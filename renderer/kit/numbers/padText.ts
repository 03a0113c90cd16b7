import { roundHalfUp } from '../../../shared/rounding.ts';
import { latinDigits } from '../../../shared/typedNumbers.ts';
import type { PadKey } from '../keyboard/useKeypadKeys.ts';

const MAX_LENGTH = 9;

/**
 * The text of a number pad after one key. A second decimal mark shows that the first one grouped thousands, as in
 * "1,250.00"; after any other figures it is a slip.
 */
export function applyPadKey(text: string, key: PadKey, allowDecimal = true): string {
  if (key === 'back') return text.slice(0, -1);
  if (key === 'clear') return '';
  if (key === '.' && !allowDecimal) return text;
  if (key === '.' && text.includes('.')) return text.replace(/^(\d{1,3})\.(\d{3})$/, '$1$2.');
  return (text + key).slice(0, MAX_LENGTH);
}

/** What the device's own keyboard typed or pasted, cut down to what the pad's keys could have made. */
export function cleanPadText(typed: string, allowDecimal: boolean): string {
  const keys = latinDigits(typed).replaceAll(',', '.').match(/[\d.]/g) ?? [];
  return keys.reduce((text, key) => applyPadKey(text, key as PadKey, allowDecimal), '');
}

/** The text of a pad in minor units. `typed` tells a typed 0 from an empty pad. */
export function padValue(text: string, decimals: number): { amount: number; typed: boolean } {
  const major = Number.parseFloat(text);
  if (!Number.isFinite(major)) return { amount: 0, typed: false };
  return { amount: roundHalfUp(major * 10 ** decimals), typed: true };
}
