import type { ReactNode } from 'react';
import { Field, useFieldState } from './Field.tsx';
import './slider.css';

export type SliderProps = {
  label: string;
  hint?: ReactNode;
  value: number;
  onChange: (value: number) => void;
  min: number;
  max: number;
  step?: number;
  /** Follows the value directly: "%", " dpi". */
  unit?: string;
  /** For a label that says the value itself. */
  hideValue?: boolean;
  disabled?: boolean;
  /** A name that stays the same while the label changes with the value. */
  'aria-label'?: string;
};

/** A labelled range with its value beside it. */
export function Slider({ label, hint, ...range }: SliderProps) {
  return (
    <Field label={label} hint={hint}>
      <Range {...range} />
    </Field>
  );
}

function Range({ unit = '', hideValue, onChange, ...input }: Omit<SliderProps, 'label' | 'hint'>) {
  const text = `${input.value}${unit}`;
  return (
    <div className="slider">
      <input
        {...useFieldState()}
        {...input}
        type="range"
        aria-valuetext={text}
        onChange={(event) => onChange(event.target.valueAsNumber)}
      />
      {!hideValue && (
        <bdi className="num" dir="ltr" aria-hidden>
          {text}
        </bdi>
      )}
    </div>
  );
}
