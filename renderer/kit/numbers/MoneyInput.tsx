/*
 * Connects a text input to an amount in minor units. Typed text goes through `readAmount` on its
 * way to `onChange`, and a held amount goes through `writeAmount` on its way to the screen. Text
 * that is no amount travels as a string.
 */
import type { CSSProperties } from 'react';
import { currencySymbol, decimals, moneyInput } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { classes } from '../classes.ts';
import { Input } from '../inputs/Input.tsx';
import { type Reading, type TypedInputProps, useTypedText } from '../inputs/useTypedText.ts';
import { readAmount, type TypedAmount } from './readAmount.ts';

export type MoneyInputProps = TypedInputProps & {
  value: TypedAmount;
  onChange: (amount: TypedAmount) => void;
};

/** An amount in the business's currency. What was understood shows as soon as the input is left. */
export function MoneyInput({ value, onChange, ...props }: MoneyInputProps) {
  const { t } = useT();
  const symbol = currencySymbol();

  function read(text: string): Reading<TypedAmount> {
    const amount = readAmount(text);
    if (typeof amount !== 'string') return { value: amount };
    // The example is 1250 major units in the current currency: 125000 minor units with two
    // decimals, 1250 with none.
    const example = moneyInput(1250 * 10 ** decimals());
    // The unreadable text is still reported as the value, so a caller must expect a string here.
    return { value: amount, problem: t('common.number.amount_unreadable', { example }) };
  }

  const { inputProps } = useTypedText({ value, onChange, write: writeAmount, read }, props);
  // The room grows with the symbol: "Rs." reserves 20px + 3ch.
  const style = {
    '--start-room': `calc(20px + ${symbol.length}ch)`,
    '--characters': `${inputProps.value}`.length,
  };
  return (
    <span className="input-box">
      <span className="input-start">{symbol}</span>
      <Input
        {...inputProps}
        className={classes('num', props.className)}
        style={style as CSSProperties}
        inputMode="decimal"
      />
    </span>
  );
}

function writeAmount(amount: TypedAmount): string {
  return typeof amount === 'number' ? moneyInput(amount) : (amount ?? '');
}
