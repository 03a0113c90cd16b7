/*
 * Joins each kind of input to its label, hint and error, so that a form needs one element for each
 * value. The props are divided between the surrounding `Field` and the control inside it, and the
 * control's changes go out through `onChange`. None of these components keeps the value itself:
 * the caller must hand the new one back as `value`. Text fields turn the browser's event into a
 * string, and the drop-down turns the browser's text back into the typed value of an option.
 */
import type { ComponentProps } from 'react';
import { useT } from '../../core/language.ts';
import { Select, Toggle, type ToggleProps } from '../choices/Choices.tsx';
import { DateInput, type DateInputProps } from '../dates/DateInput.tsx';
import {
  DateTimeInput,
  type DateTimeInputProps,
  TimeInput,
  type TimeInputProps,
} from '../dates/TimeInput.tsx';
import { Field, type FieldProps } from '../inputs/Field.tsx';
import { Input, Textarea } from '../inputs/Input.tsx';
import { MoneyInput, type MoneyInputProps } from '../numbers/MoneyInput.tsx';
import { NumberInput, type NumberInputProps } from '../numbers/NumberInput.tsx';

/** Labelled fields that take `form.field(name)`. Any other control goes into `<Field name="…">`. */

type Labelled = Pick<FieldProps, 'name' | 'label' | 'hint' | 'error' | 'required' | 'className'>;

/**
 * The name goes to both halves; the other labelled props go to the `Field` alone, so `className`
 * styles the field and not the control. `{ name: 'qty', label: 'Quantity', value: 3 }` becomes a
 * field with name and label, and a control with name and value. `as const` makes the result a
 * pair, so each half keeps its own type when taken apart.
 */
function split<Props extends Labelled>({ name, label, hint, error, required, className, ...control }: Props) {
  return [
    { name, label, hint, error, required, className },
    { name, ...control },
  ] as const;
}

type Text = { value: string; onChange: (text: string) => void };

/**
 * The input's own `onChange` takes an event. It is omitted before `Text` is added, as a handler
 * would otherwise have to fit both types.
 */
export type TextFieldProps = Labelled &
  Text &
  Omit<ComponentProps<typeof Input>, keyof Labelled | keyof Text>;

export function TextField(props: TextFieldProps) {
  const [field, { onChange, ...input }] = split(props);
  return (
    <Field {...field}>
      <Input {...input} onChange={(event) => onChange(event.target.value)} />
    </Field>
  );
}

export type TextareaFieldProps = Labelled &
  Text &
  Omit<ComponentProps<'textarea'>, keyof Labelled | keyof Text>;

export function TextareaField(props: TextareaFieldProps) {
  const [field, { onChange, ...input }] = split(props);
  return (
    <Field {...field}>
      <Textarea {...input} onChange={(event) => onChange(event.target.value)} />
    </Field>
  );
}

/**
 * Here `onChange` passes through untouched, with the type that the inner input gives it. The
 * number, date and time fields below do the same.
 */
export function MoneyField(props: Labelled & Omit<MoneyInputProps, keyof Labelled>) {
  const [field, input] = split(props);
  return (
    <Field {...field}>
      <MoneyInput {...input} />
    </Field>
  );
}

export function NumberField(props: Labelled & Omit<NumberInputProps, keyof Labelled>) {
  const [field, input] = split(props);
  return (
    <Field {...field}>
      <NumberInput {...input} />
    </Field>
  );
}

export function DateField(props: Labelled & Omit<DateInputProps, keyof Labelled>) {
  const [field, input] = split(props);
  return (
    <Field {...field}>
      <DateInput {...input} />
    </Field>
  );
}

export function TimeField(props: Labelled & Omit<TimeInputProps, keyof Labelled>) {
  const [field, input] = split(props);
  return (
    <Field {...field}>
      <TimeInput {...input} />
    </Field>
  );
}

export function DateTimeField(props: Labelled & Omit<DateTimeInputProps, keyof Labelled>) {
  const [field, input] = split(props);
  return (
    <Field {...field}>
      <DateTimeInput {...input} />
    </Field>
  );
}

export type SelectFieldProps<Value> = Labelled & {
  value: Value;
  /**
   * `NoInfer` on the options leaves `value` and `onChange` to settle the type, so an option of
   * another type is an error instead of widening it.
   */
  onChange: (value: Value) => void;
  /** An entry for "none" has the value null. `optionsOf` makes them from records. */
  options: readonly { value: NoInfer<Value>; label: string; disabled?: boolean }[];
  disabled?: boolean;
  autoFocus?: boolean;
};

/** A drop-down whose values keep their type: ids stay numbers. */
export function SelectField<Value extends string | number | null>(props: SelectFieldProps<Value>) {
  const { t } = useT();
  const [field, { value, onChange, options, ...select }] = split(props);
  // The browser knows options only by text, which also serves as their key. Values of different
  // options must therefore differ as text: 3 and '3' would be taken for the same one.
  const text = (one: Value) => String(one ?? '');
  return (
    <Field {...field}>
      <Select
        {...select}
        value={text(value)}
        onChange={(event) => {
          // Choosing the option with the text '7' finds the one whose value is 7, and `onChange`
          // gets the number.
          const chosen = options.find((option) => text(option.value) === event.target.value);
          // Tests the option and not its value, since null and 0 are values that can be chosen.
          if (chosen) onChange(chosen.value);
        }}
      >
        {/* Otherwise the browser shows the first entry, which is not what would be saved. */}
        {!options.some((option) => option.value === value) && (
          <option value={text(value)} disabled>
            {t('common.placeholder.choose')}
          </option>
        )}
        {options.map((option) => (
          <option key={text(option.value)} value={text(option.value)} disabled={option.disabled}>
            {option.label}
          </option>
        ))}
      </Select>
    </Field>
  );
}

/**
 * Null and undefined count as an empty list, so a caller needs no check of its own.
 */
type Named = readonly { id: number; name: string }[] | null | undefined;

/** Records as the options of a `SelectField`, after an entry for none where that has a label. */
export function optionsOf(records: Named): { value: number; label: string }[];
/**
 * With a label for none the value may be null, so the `onChange` of the field has to accept null
 * too.
 */
export function optionsOf(records: Named, none: string): { value: number | null; label: string }[];
export function optionsOf(records: Named, none?: string) {
  const options = (records ?? []).map(({ id, name }) => ({ value: id, label: name }));
  // Only a missing label leaves the entry out. `optionsOf([{ id: 4, name: 'Tea' }], 'No group')`
  // gives null first, then 4.
  return none === undefined ? options : [{ value: null, label: none }, ...options];
}

/**
 * Takes `value` like the other fields and hands it on as `checked`. It does without `split`, which
 * would move the label from the toggle to the `Field`.
 */
export function ToggleField(props: Omit<ToggleProps, 'checked'> & { name?: string; value: boolean }) {
  const { name, value, className, ...toggle } = props;
  return (
    <Field name={name} className={className}>
      <Toggle {...toggle} checked={value} />
    </Field>
  );
}
