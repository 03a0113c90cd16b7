import { roundTo } from '../../../../shared/rounding.ts';
import { readNumber } from '../../../../shared/typedNumbers.ts';

/** The pad's text as a number; 0 while it is none. */
export const padNumber = (text: string): number => readNumber(text) ?? 0;

export const isSellable = (quantity: number, allowFractions: boolean): boolean =>
  quantity > 0 && (allowFractions || Number.isInteger(quantity));

/** One more or one fewer, never less than one. */
export const stepQuantity = (quantity: number, by: 1 | -1, allowFractions: boolean): number =>
  Math.max(1, roundTo(quantity + by, allowFractions ? 3 : 0));
