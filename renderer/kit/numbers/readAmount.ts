import { LARGEST_AMOUNT, roundMoney } from '../../../shared/money.ts';
import { latinDigits, readMajorUnits } from '../../../shared/typedNumbers.ts';
import { amountNotation, currencySymbol, decimals } from '../../core/formatting.ts';

/** Minor units, nothing, or the text itself while it is no amount. */
export type TypedAmount = number | string | null;

/** For totals while the person types: an empty or unreadable amount counts as 0. */
export function minorUnits(typed: TypedAmount): number {
  return typeof typed === 'number' ? typed : 0;
}

/** Reads an amount as typed or pasted, with or without the business's currency symbol. */
export function readAmount(text: string): TypedAmount {
  if (text.trim() === '') return null;
  const digits = latinDigits(text)
    .replace(latinDigits(currencySymbol()), '')
    .replace(/^\s*-\s+/, '-');
  const major = readMajorUnits(digits, amountNotation());
  if (major === null) return text;
  const amount = roundMoney(major * 10 ** decimals());
  return Math.abs(amount) > LARGEST_AMOUNT ? text : amount;
}
