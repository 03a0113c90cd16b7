/*
 * Turns a pay component's stored whole number into what a person types, and back again. The stored
 * number means money or a percentage depending on the calculation, so every conversion takes the
 * calculation along. The field keeps both typed halves side by side and edits the one that counts.
 */
import type { KeyboardEventHandler } from 'react';
import type { ComponentCalc } from '../../../../shared/hr/payroll/terms.ts';
import { roundHalfUp } from '../../../../shared/rounding.ts';
import { readNumber } from '../../../../shared/typedNumbers.ts';
import { useT } from '../../../core/language.ts';
import { MoneyField, NumberField, type TypedAmount } from '../../../kit/index.ts';

/** A pay component's value as it is typed. Its calculation says which of the two counts. */
export type TypedValue = { amount: TypedAmount; percent: string };

export const NO_VALUE: TypedValue = { amount: null, percent: '' };

export function typedValue(calc: ComponentCalc, stored: number): TypedValue {
  // A stored 0 shows as an empty field, and storedValue turns the empty field back into 0.
  if (stored === 0) return NO_VALUE;
  // A percentage stored as 750 is shown as "7.5".
  return calc === 'fixed' ? { ...NO_VALUE, amount: stored } : { ...NO_VALUE, percent: String(stored / 100) };
}

/** Minor units, or hundredths of a percent. Empty is 0; null while the text is no number. */
export function storedValue(calc: ComponentCalc, { amount, percent }: TypedValue): number | null {
  // An amount still held as a string is text that did not become a number, hence null.
  if (calc === 'fixed') return typeof amount === 'string' ? null : (amount ?? 0);
  const typed = readNumber(percent || '0');
  // Rounding removes floating-point remainders: 1.15 * 100 gives 114.99999999999999, which is
  // stored as 115.
  return typed === null ? null : roundHalfUp(typed * 100);
}

type Props = {
  calc: ComponentCalc;
  label?: string;
  value: TypedValue;
  onChange: (value: TypedValue) => void;
  onKeyDown?: KeyboardEventHandler;
};

/**
 * Each change spreads the old value first, so switching the calculation back and forth keeps what
 * was typed on the other side.
 */
export function ComponentValueField({ calc, label, value, onChange, onKeyDown }: Props) {
  const { t } = useT();
  return calc === 'fixed' ? (
    <MoneyField
      label={label ?? t('hr.field.amount')}
      value={value.amount}
      onKeyDown={onKeyDown}
      onChange={(amount) => onChange({ ...value, amount })}
    />
  ) : (
    <NumberField
      label={label ?? t('hr.payroll.percent_of_basic')}
      placeholder="%"
      min={0}
      max={100}
      value={value.percent}
      onKeyDown={onKeyDown}
      onChange={(percent) => onChange({ ...value, percent })}
    />
  );
}
