import { createContext, type ReactNode, useContext, useId, useLayoutEffect, useRef } from 'react';
import { classes } from './classes.ts';
import './field.css';

type FieldContext = { labelId?: string; noteId?: string; invalid: boolean };

const Context = createContext<FieldContext>({ invalid: false });

/** The id of the label that surrounds a control, when there is one. */
export function useFieldLabel(): string | undefined {
  return useContext(Context).labelId;
}

/** What a control inside a field says about it: its note, and whether it holds an error. */
export function useFieldState(): { 'aria-describedby'?: string; 'aria-invalid'?: true } {
  const { noteId, invalid } = useContext(Context);
  return { 'aria-describedby': noteId, 'aria-invalid': invalid || undefined };
}

export type FieldProps = {
  label?: ReactNode;
  hint?: ReactNode;
  /** Takes the place of the hint. */
  error?: ReactNode;
  required?: boolean;
  className?: string;
  children: ReactNode;
};

/** A form row: the label over its control, and a hint or an error under it. */
export function Field({ label, hint, error, required = false, className, children }: FieldProps) {
  const id = useId();
  const note = error || hint;
  const context: FieldContext = {
    labelId: label ? `${id}label` : undefined,
    noteId: note ? `${id}note` : undefined,
    invalid: Boolean(error),
  };
  const body = useRef<HTMLDivElement>(null);

  // The label belongs to the first thing that takes a value. Around the control it would also
  // press the first of several buttons, and lend it its name.
  useLayoutEffect(() => {
    const text = body.current?.querySelector<HTMLLabelElement>(':scope > .field-label');
    const control = body.current?.querySelector('input, select, textarea');
    if (!text || !control) return;
    control.id ||= `${id}control`;
    text.htmlFor = control.id;
  });

  return (
    <div className={classes('field', className)}>
      <Context value={context}>
        <div className="field-body" ref={body}>
          {label && (
            // biome-ignore lint/a11y/noLabelWithoutControl: tied to its control above
            <label className="field-label" id={context.labelId}>
              {label}
              {required && <span className="field-required"> *</span>}
            </label>
          )}
          {children}
        </div>
      </Context>
      {note && (
        <p className={error ? 'field-error' : 'field-hint'} id={context.noteId}>
          {note}
        </p>
      )}
    </div>
  );
}

/** Fields side by side while there is room, one under the other when there is not. */
export function FormGrid({ columns = 2, children }: { columns?: 2 | 3 | 4; children: ReactNode }) {
  return (
    <div className="form-grid" data-columns={columns}>
      {children}
    </div>
  );
}
