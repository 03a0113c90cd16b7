import { createContext, type ReactNode, useContext, useId } from 'react';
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
  return (
    <div className={classes('field', className)}>
      <Context value={context}>
        {label ? (
          // biome-ignore lint/a11y/noLabelWithoutControl: the control is among the children
          <label className="field-body">
            <span className="field-label" id={context.labelId}>
              {label}
              {required && <span className="field-required"> *</span>}
            </span>
            {children}
          </label>
        ) : (
          children
        )}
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
