import { type ComponentProps, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { useResetOnChange } from '../hooks.ts';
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
> & {
  /** For an input that saves when it is left: Escape takes back what was typed, and this puts the value back. */
  onUndo?: () => void;
};

/**
 * An input whose text stands for a value. The text stays as typed until the input is left, and is then rewritten
 * as it was understood. A text with a problem stays, is marked, and keeps the form around it from being submitted.
 */
export function useTypedText<Value>(
  { value, onChange, write, read }: Options<Value>,
  { onUndo, ...props }: TypedInputProps,
) {
  const input = useRef<HTMLInputElement | null>(null);
  const [draft, setDraft] = useState<{ text: string; left: boolean } | null>(null);
  const written = write(value);
  const reading = read(draft?.text ?? written);

  // A refused text that was left behind gives way to a new value from outside: a reset, another record.
  useResetOnChange(written, () => {
    if (draft?.left && write(reading.value) !== written) setDraft(null);
  });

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
      // A function key may act on what was typed, as Enter does.
      if (/^(Enter|F\d+)$/.test(event.key)) {
        finish();
        if (problem) return event.preventDefault();
      }
      if (event.key === 'Escape' && onUndo && draft) {
        // The dialog around it stays open.
        event.preventDefault();
        setDraft(null);
        onUndo();
      }
      props.onKeyDown?.(event);
    },
  };

  /** Sets a value that was chosen, not typed. */
  function choose(chosen: Value) {
    setDraft(null);
    onChange(chosen);
  }

  // Other limits may allow a text that was refused: the first day of a period, once its last day is typed too.
  useEffect(() => {
    if (draft?.left && !problem) choose(reading.value);
  });

  return { input, inputProps, choose };
}
