import { type ComponentProps, type KeyboardEvent, useLayoutEffect, useRef, useState } from 'react';
import { useResetOnChange } from '../hooks.ts';
import { SCANNER_GAP_MS } from '../keyboard/useBarcodeScanner.ts';
import { useFieldProblem } from './Field.tsx';
import type { InputProps } from './Input.tsx';

/** What a typed text means. With a `problem` it can't be accepted, and `value` is what the caller gets meanwhile. */
export type Reading<Value> = {
  value: Value;
  problem?: string;
  /** More keys may still change its meaning ("3/4/20"), so the caller hears of it only when the input is left. */
  unfinished?: boolean;
};

type Options<Value> = {
  value: Value;
  onChange: (value: Value) => void;
  write: (value: Value) => string;
  read: (text: string) => Reading<Value>;
};

/** The attributes that the inputs for dates, quantities and amounts pass on. */
export type TypedInputProps = Omit<
  ComponentProps<'input'>,
  'value' | 'defaultValue' | 'onChange' | 'type' | 'min' | 'max' | 'step'
>;

/** No price or quantity has so many digits that nobody types as fast as a scanner. */
const SHORTEST_SCANNED = 8;

/**
 * An input whose text stands for a value. The text stays as typed until the input is left, and is then rewritten
 * as it was understood. A text with a problem stays, is marked, and keeps the form around it from being submitted.
 * A barcode that is scanned into it is taken back: it would be saved as an amount, since scanners end it with Enter.
 */
export function useTypedText<Value>(
  { value, onChange, write, read }: Options<Value>,
  props: TypedInputProps,
) {
  const input = useRef<HTMLInputElement | null>(null);
  const [draft, setDraft] = useState<{ text: string; left: boolean } | null>(null);
  const written = write(value);
  const reading = read(draft?.text ?? written);

  // A refused text that was left behind gives way to a new value from outside: a reset, another record.
  useResetOnChange(written, () => {
    if (draft?.left && write(reading.value) !== written) setDraft(null);
  });

  /** The digits that came as fast as a scanner's, and the text before them. */
  const burst = useRef({ before: '', digits: 0, at: Number.NEGATIVE_INFINITY });

  /** Whether this key ends a scanned code. */
  function endsScan({ key, timeStamp, currentTarget }: KeyboardEvent<HTMLInputElement>): boolean {
    const { before, digits, at } = burst.current;
    const follows = timeStamp - at <= SCANNER_GAP_MS;
    if (key === 'Enter' || key === 'Tab') return follows && digits >= SHORTEST_SCANNED;
    // Where the digits stand above the letters' signs, a scanner presses Shift for each.
    if (key.length > 1) return false;
    burst.current =
      follows && /^\p{Nd}$/u.test(key)
        ? { before, digits: digits + 1, at: timeStamp }
        : { before: currentTarget.value, digits: 1, at: timeStamp };
    return false;
  }

  function takeBack(text: string) {
    setDraft({ text, left: true });
    onChange(read(text).value);
  }

  const { problem } = reading;
  const shownProblem = !draft || draft.left ? problem : undefined;
  useLayoutEffect(() => input.current?.setCustomValidity(problem ?? ''), [problem]);
  useFieldProblem(shownProblem);

  function finish() {
    if (!draft) return;
    if (reading.unfinished && reading.value !== value) onChange(reading.value);
    setDraft(problem ? { ...draft, left: true } : null);
  }

  const inputProps: InputProps = {
    autoComplete: 'off',
    spellCheck: false,
    ...props,
    ...(shownProblem && { 'aria-invalid': true, title: shownProblem }),
    value: draft?.text ?? written,
    ref(element) {
      input.current = element;
      if (typeof props.ref === 'function') props.ref(element);
      else if (props.ref) props.ref.current = element;
    },
    onChange({ target }) {
      setDraft({ text: target.value, left: false });
      const typed = read(target.value);
      if (!typed.unfinished) onChange(typed.value);
    },
    onBlur(event) {
      finish();
      props.onBlur?.(event);
    },
    onKeyDown(event) {
      if (endsScan(event) && !event.defaultPrevented) {
        takeBack(burst.current.before);
        return event.preventDefault();
      }
      if (event.key === 'Enter') {
        finish();
        if (problem) return event.preventDefault();
      }
      props.onKeyDown?.(event);
    },
  };

  /** Sets a value that was chosen, not typed. */
  function choose(chosen: Value) {
    setDraft(null);
    onChange(chosen);
  }

  return { input, inputProps, choose };
}
