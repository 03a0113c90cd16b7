import { createContext, type ReactNode, useContext, useId, useLayoutEffect, useRef, useState } from 'react';
import { classes } from '../classes.ts';
import { useFormError } from '../form/fieldRegistry.ts';
import './field.css';

type FieldContext = {
  noteId?: string;
  invalid?: boolean;
  required?: boolean;
  setProblem?: (problem?: string) => void;
};

const NONE: FieldContext = {};
const Context = createContext(NONE);
/** The id of the field's label. Apart from the rest, so that an error does not render again what only needs this. */
const FieldLabel = createContext<string | undefined>(undefined);

/** The id of the label that surrounds a control, when there is one. */
export function useFieldLabel(): string | undefined {
  return useContext(FieldLabel);
}

/** What a control inside a field says about it: its note, and whether it holds an error or must be filled. */
export function useFieldState() {
  const { noteId, invalid, required } = useContext(Context);
  return {
    'aria-describedby': noteId,
    'aria-invalid': invalid || undefined,
    'aria-required': required || undefined,
  };
}

/** Lets a control that can't accept what was typed say so under its field. */
export function useFieldProblem(problem: string | undefined): void {
  const { setProblem } = useContext(Context);
  useLayoutEffect(() => {
    if (!problem) return;
    setProblem?.(problem);
    return () => setProblem?.(undefined);
  }, [problem, setProblem]);
}

export type FieldProps = {
  /** Its key in the `useForm` around it, which then checks `required` and shows its refusals here. */
  name?: string;
  label?: ReactNode;
  hint?: ReactNode;
  /** Takes the place of the hint. */
  error?: ReactNode;
  required?: boolean;
  /** Around several controls that answer together; each then has a label of its own. */
  group?: boolean;
  className?: string;
  children: ReactNode;
};

/** A form row: the label over its control, and a hint or an error under it. */
export function Field(props: FieldProps) {
  const { name, label, hint, required, group, className, children } = props;
  const refusal = useFormError(name, required);
  const [problem, setProblem] = useState<string>();
  const error = problem ?? (props.error || refusal);
  const id = useId();
  const body = useRef<HTMLDivElement>(null);
  const note = error || hint;
  const labelId = label ? `${id}label` : undefined;
  const context: FieldContext = {
    noteId: note ? `${id}note` : undefined,
    invalid: Boolean(error),
    required,
    setProblem,
  };

  // The label belongs to the first thing that takes a value. Wrapped around the controls it would
  // also press the first of several buttons, and lend it its name.
  useLayoutEffect(() => {
    const text = body.current?.querySelector<HTMLLabelElement>(':scope > .field-label');
    const control = body.current?.querySelector('input, select, textarea');
    if (!text || !control || group) return;
    control.id ||= `${id}control`;
    text.htmlFor = control.id;
  });

  const grouping = group && {
    role: 'group',
    'aria-labelledby': labelId,
    'aria-describedby': context.noteId,
  };
  return (
    <div className={classes('field', className)} data-invalid={error ? '' : undefined}>
      <Context value={group ? NONE : context}>
        <div className="field-body" ref={body} {...grouping}>
          {label && (
            // biome-ignore lint/a11y/noLabelWithoutControl: tied to its control above
            <label className="field-label" id={labelId}>
              {label}
              {required && <span className="field-required"> *</span>}
            </label>
          )}
          <FieldLabel value={group ? undefined : labelId}>{children}</FieldLabel>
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
