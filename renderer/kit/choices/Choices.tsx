/*
 * Draws a drop-down, an on/off switch and a tick or radio input in one common look, and ties each
 * to its accessible name and description. The switch and the tick hold no state: they show the
 * value passed in or report the wanted one as a boolean. Both make a base id and hand it to
 * `ChoiceText`, whose `label` and `hint` suffixes must match the ones in their ARIA attributes.
 */
import { ChevronDown } from 'lucide-react';
import { type ComponentProps, type ReactNode, useId } from 'react';
import { playCue } from '../../theme/sound/playCue.ts';
import { Icon } from '../buttons/Icon.tsx';
import { classes } from '../classes.ts';
import { useFieldState } from '../inputs/Field.tsx';
import '../inputs/input.css';
import './choices.css';

export function Select({ className, ...props }: ComponentProps<'select'>) {
  // The caller's attributes come after the field's and win over them; `className` goes to the
  // wrapper instead.
  return (
    <span className={classes('select', className)}>
      <select {...useFieldState()} {...props} className="input" />
      <Icon icon={ChevronDown} />
    </span>
  );
}

export type ToggleProps = {
  checked: boolean;
  /**
   * Gets the opposite of `checked`; the switch moves only once the caller passes the new value
   * back.
   */
  onChange: (next: boolean) => void;
  label: ReactNode;
  hint?: ReactNode;
  disabled?: boolean;
  className?: string;
};

/** An on/off switch that takes effect at once; the whole row switches it. */
export function Toggle({ checked, onChange, label, hint, disabled, className }: ToggleProps) {
  // The field's description serves only a toggle without its own hint.
  const note = useFieldState()['aria-describedby'];
  const id = useId();
  return (
    <button
      type="button"
      role="switch"
      aria-checked={checked}
      aria-labelledby={`${id}label`}
      aria-describedby={hint ? `${id}hint` : note}
      disabled={disabled}
      className={classes('toggle', className)}
      onPointerDown={() => !disabled && playCue('press')}
      onClick={() => onChange(!checked)}
    >
      <span className="toggle-track" />
      <ChoiceText id={id} label={label} hint={hint} />
    </button>
  );
}

export type CheckboxProps = Omit<ComponentProps<'input'>, 'type' | 'onChange'> & {
  label: ReactNode;
  hint?: ReactNode;
  /**
   * A radio reports only `true`, when chosen; the one it replaces reports nothing.
   */
  onChange: (next: boolean) => void;
  /** "radio" for one choice out of several that share a `name`. */
  type?: 'checkbox' | 'radio';
};

/** A tick that is saved with the form around it. */
export function Checkbox({ label, hint, onChange, className, type = 'checkbox', ...props }: CheckboxProps) {
  const id = useId();
  return (
    <label className={classes('check', className)}>
      <input
        aria-labelledby={`${id}label`}
        aria-describedby={hint ? `${id}hint` : undefined}
        {...props}
        type={type}
        onChange={(event) => onChange(event.target.checked)}
      />
      <ChoiceText id={id} label={label} hint={hint} />
    </label>
  );
}

/** The hint describes the control; its name stays short. */
function ChoiceText({ id, label, hint }: { id: string; label: ReactNode; hint?: ReactNode }) {
  // The hint element exists under the same condition as the `aria-describedby` that points to it.
  return (
    <span className="choice-text">
      <span className="choice-label" id={`${id}label`}>
        {label}
      </span>
      {hint && (
        <span className="choice-hint" id={`${id}hint`}>
          {hint}
        </span>
      )}
    </span>
  );
}
