import type { Translator } from '../../../../shared/i18n/translator.ts';
import { roundTo } from '../../../../shared/rounding.ts';
import { readNumber } from '../../../../shared/typedNumbers.ts';
import { whyUnreadable } from '../../../kit/index.ts';

/** The pad's text as a number; 0 while it is none. */
export const padNumber = (text: string): number => readNumber(text) ?? 0;

/** Why a typed text is no number, as "1,250" on a keyboard with a comma. */
export const problemOf = (t: Translator['t'], text: string) =>
  text && readNumber(text) === null ? whyUnreadable(t, text) : undefined;

export const isSellable = (quantity: number, allowFractions: boolean): boolean =>
  quantity > 0 && (allowFractions || Number.isInteger(quantity));

/** One more or one fewer, never less than one. */
export const stepQuantity = (quantity: number, by: 1 | -1, allowFractions: boolean): number =>
  Math.max(1, roundTo(quantity + by, allowFractions ? 3 : 0));
