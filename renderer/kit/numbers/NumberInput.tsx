/*
 * Turns typed text into a plainly written number and checks it against a range. The value stays a
 * string in the caller's hands, while `swapMarks` converts it in both directions between that form
 * and the one on screen. A text that fails still reaches `onChange`, together with a problem that
 * says why.
 */
import type { Translator } from '../../../shared/i18n/translator.ts';
import { LARGEST_QUANTITY } from '../../../shared/quantity.ts';
import { readNumber } from '../../../shared/typedNumbers.ts';
import { number, swapMarks } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { classes } from '../classes.ts';
import { Input } from '../inputs/Input.tsx';
import { type Reading, type TypedInputProps, useTypedText } from '../inputs/useTypedText.ts';

export type NumberInputProps = TypedInputProps & {
  value: string | number | null;
  /** Gets the number written plainly ("0,5" arrives as "0.5"), "" for none, and the text itself while it is no number. */
  onChange: (text: string) => void;
  min?: number;
  max?: number;
  /** Refuses fractions. */
  whole?: boolean;
};

/** For a text that `readNumber` makes no number of. */
export function whyUnreadable(t: Translator['t'], text: string): string {
  // A text that reads only with its mark taken as grouping is ambiguous: for 1250 the message
  // offers both 1250 and 1.25.
  const thousands = readNumber(text, 'thousands');
  if (thousands === null) return t('common.number.unreadable');
  return t('common.number.ambiguous', {
    whole: String(thousands),
    decimal: swapMarks(String(thousands / 1000)),
  });
}

/** The one input for quantities, percentages and counts. `readNumber` makes a number of what it reports. */
export function NumberInput(props: NumberInputProps) {
  const { value, onChange, min = -LARGEST_QUANTITY, max = LARGEST_QUANTITY, whole, ...rest } = props;
  const { t } = useT();

  function read(text: string): Reading<string> {
    if (text.trim() === '') return { value: '' };
    const own = swapMarks(text);
    const typed = readNumber(own);
    // Reports the text with its marks swapped, since `write` swaps them again for display.
    if (typed === null) return { value: own, problem: whyUnreadable(t, own) };
    // Formatting in "en" without grouping keeps a point as the mark and avoids exponents: 1e-7
    // becomes "0.0000001".
    const plain = typed.toLocaleString('en', { useGrouping: false, maximumFractionDigits: 9 });
    return { value: plain, problem: whyRefused(typed) };
  }

  // Gives one problem at a time, range first: 2.5 with `whole` and a `min` of 3 is too small.
  function whyRefused(typed: number): string | undefined {
    if (typed < min) return t('common.number.too_small', { min: number(min, 6) });
    if (typed > max) return t('common.number.too_large', { max: number(max, 6) });
    return whole && !Number.isInteger(typed) ? t('common.number.whole') : undefined;
  }

  // Null, NaN and infinities show as an empty input.
  const held = typeof value === 'string' ? value : Number.isFinite(value) ? String(value) : '';
  const { inputProps } = useTypedText({ value: held, onChange, write: swapMarks, read }, rest);
  return (
    <Input
      inputMode={whole ? 'numeric' : 'decimal'}
      {...inputProps}
      className={classes('num', rest.className)}
    />
  );
}
