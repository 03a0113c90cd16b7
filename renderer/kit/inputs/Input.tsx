import { Eye, EyeOff } from 'lucide-react';
import { type ChangeEvent, type ComponentProps, type FocusEvent, useState } from 'react';
import { useT } from '../../core/language.ts';
import { Icon } from '../buttons/Icon.tsx';
import { classes } from '../classes.ts';
import { useFieldLabel, useFieldState } from './Field.tsx';
import './input.css';

type InputMode = ComponentProps<'input'>['inputMode'];

const inputModes: Record<string, InputMode> = {
  number: 'decimal',
  tel: 'tel',
  email: 'email',
  url: 'url',
  search: 'search',
};

export type InputProps = Omit<ComponentProps<'input'>, 'type'> & {
  /** The browser's own date and time inputs ignore the business's locale: take `DateInput` and its kin. */
  type?: 'text' | 'search' | 'email' | 'tel' | 'url' | 'password' | 'number' | 'color' | 'file';
};

/** A text input; quantities take `NumberInput`. A numeric one keeps the text being typed, so the caller may hold a number. */
export function Input(props: InputProps) {
  const state = useFieldState();
  const inputMode = props.inputMode ?? inputModes[props.type ?? ''];
  const draft = useNumberDraft({ ...props, inputMode });
  if (props.type === 'password') return <SecretInput {...props} inputMode={inputMode} />;
  return (
    <input
      {...state}
      {...props}
      {...draft}
      inputMode={inputMode}
      className={classes('input', props.className)}
    />
  );
}

/**
 * The typed text of a numeric, controlled input. A caller that keeps a parsed number would
 * otherwise rewrite "1." to "1" under the cursor and put a 0 into a box just emptied.
 */
function useNumberDraft({ type, inputMode, autoComplete, value, onChange, onBlur }: ComponentProps<'input'>) {
  const [typed, setTyped] = useState<string | null>(null);
  const numeric = type === 'number' || inputMode === 'decimal' || inputMode === 'numeric';
  // A code has digits and is no number: "000000" is not an empty box.
  const isCode = type === 'password' || autoComplete === 'one-time-code';
  if (isCode || !numeric || value === undefined) return undefined;
  return {
    value: typed !== null && typedNumber(typed) === heldNumber(value) ? typed : value,
    onChange(event: ChangeEvent<HTMLInputElement>) {
      setTyped(event.target.value);
      onChange?.(event);
    },
    onBlur(event: FocusEvent<HTMLInputElement>) {
      setTyped(null);
      onBlur?.(event);
    },
  };
}

function typedNumber(text: string): number {
  return text.trim() === '' || text === '-' ? 0 : Number(text);
}

function heldNumber(value: ComponentProps<'input'>['value'] | null): number {
  return value === '' || value === null ? 0 : Number(value);
}

/** A password or PIN, hidden until its owner asks to see it. */
export function SecretInput({ className, ...props }: ComponentProps<'input'>) {
  const { t } = useT();
  const label = useFieldLabel();
  const state = useFieldState();
  const [shown, setShown] = useState(false);
  const action = t(shown ? 'common.password.hide' : 'common.password.show');
  return (
    // Both have the same direction, so that the button stands where the input leaves room for it.
    <span className="input-box" dir={props.dir}>
      <input
        autoCorrect="off"
        autoCapitalize="off"
        spellCheck={false}
        aria-labelledby={props['aria-label'] ? undefined : label}
        {...state}
        {...props}
        type={shown ? 'text' : 'password'}
        className={classes('input', className)}
      />
      <button
        type="button"
        className="input-end"
        data-secret-toggle=""
        title={action}
        aria-label={action}
        aria-pressed={shown}
        disabled={props.disabled}
        onMouseDown={(event) => event.preventDefault()}
        onClick={() => setShown(!shown)}
      >
        <Icon icon={shown ? EyeOff : Eye} />
      </button>
    </span>
  );
}

export function Textarea({ className, ...props }: ComponentProps<'textarea'>) {
  return <textarea {...useFieldState()} {...props} className={classes('input', className)} />;
}
