/*
 * Keeps two versions of an amount: the text being edited, held here, and the parsed value, held by
 * the parent. While the input has focus the text wins; after it is left, the parent's value is
 * formatted and shown.
 */
import { type ComponentProps, useState } from 'react';
import { currencySymbol, moneyInput, parseMoney } from '../core/formatting.ts';
import { Input } from './Input.tsx';
import './field.css';

/** Minor units, nothing, or the text itself while it is no amount. */
export type TypedAmount = number | string | null;

export type MoneyInputProps = Omit<ComponentProps<'input'>, 'value' | 'onChange' | 'type'> & {
  value: TypedAmount;
  onChange: (amount: TypedAmount) => void;
};

/** An amount in the business's currency. What was understood shows as soon as the input is left. */
export function MoneyInput({ value, onChange, onFocus, onBlur, ...props }: MoneyInputProps) {
  // Null means nobody is editing, and the input then falls back to `held`.
  const [typed, setTyped] = useState<string | null>(null);
  const held = typeof value === 'number' ? moneyInput(value) : (value ?? '');
  const symbol = currencySymbol();
  return (
    <span className="input-box">
      <span className="input-start">{symbol}</span>
      <Input
        {...props}
        style={{ paddingInline: `calc(20px + ${symbol.length}ch)` }}
        inputMode="decimal"
        value={typed ?? held}
        onFocus={(event) => {
          // Starts editing from the text already on show, so focusing changes nothing visible.
          setTyped(held);
          onFocus?.(event);
        }}
        onChange={(event) => {
          setTyped(event.target.value);
          // The parent hears of each change at once, not only on leaving.
          onChange(readAmount(event.target.value));
        }}
        onBlur={(event) => {
          setTyped(null);
          onBlur?.(event);
        }}
      />
    </span>
  );
}

/**
 * Commas and spaces are dropped for the check only; `parseMoney` gets the original text. "1,250.5"
 * is checked as "1250.5" and parsed, "12." and ".5" pass too, while "-" or "12a" comes back as
 * text, so it stays on show after blur. Blank input, or commas alone, gives null.
 */
export function readAmount(text: string): TypedAmount {
  const digits = text.replace(/[,\s]/g, '');
  if (digits === '') return null;
  return /^-?(\d+\.?\d*|\.\d+)$/.test(digits) ? parseMoney(text) : text;
}
