/*
 * Draws the control that fits a field's `field_type` and turns what the person does there into the
 * next answer. `CustomFieldInput` chooses the control; its inner `field` wraps most of them in the
 * kit's `Field`, while the tick box and the toggle carry the label themselves. No answer is kept
 * here: each control shows `value` and passes a new one to `onChange`, so the caller must store it
 * and pass it back. The small tables and components further down serve single branches of that
 * choice.
 */
import type { ComponentProps, ReactNode } from 'react';
import type { CustomFieldDefinition } from '../../../shared/customFields/definition.ts';
import type { CustomFieldType } from '../../../shared/customFields/types.ts';
import { useT } from '../../core/language.ts';
import {
  Checkbox,
  DateInput,
  DateTimeInput,
  Field,
  Input,
  MoneyInput,
  NumberInput,
  Select,
  Textarea,
  TimeInput,
  Toggle,
  useFieldState,
} from '../../kit/index.ts';
import { FileInput } from './FileInput.tsx';
import { answerMark, type RawAnswer } from './useCustomFields.ts';
import './customFields.css';

export type CustomFieldInputProps = {
  /** The kind of record. */
  module: string;
  /**
   * Just the parts that the drawing reads, so a caller need not hold a whole definition.
   */
  def: Pick<CustomFieldDefinition, 'field_key' | 'label' | 'field_type' | 'options' | 'config'>;
  value: RawAnswer;
  onChange: (value: RawAnswer) => void;
  error?: string;
  disabled?: boolean;
  /** Only tries the field out: no file is sent. */
  preview?: boolean;
};

/** The input of one of the shop's own fields, with its label, help and error. */
export function CustomFieldInput(props: CustomFieldInputProps) {
  const { module, def, value, onChange, error, disabled } = props;
  const { required, help_text } = def.config;
  // For the controls that take a placeholder as it is, even when it is undefined. The date and
  // time inputs build their own props below.
  const inner = { disabled, placeholder: def.config.placeholder };

  // `group` is true for radio, multiselect and file, whose control is made of more than one input
  // or button.
  function field(control: ReactNode, group = false) {
    return (
      <Field label={def.label} required={required} hint={help_text} error={error} group={group}>
        {control}
      </Field>
    );
  }

  function control(): ReactNode {
    switch (def.field_type) {
      case 'textarea':
        return field(
          <Textarea
            {...inner}
            rows={3}
            value={typed(value)}
            onChange={(event) => onChange(event.target.value)}
          />,
        );
      // Text is let through as well as numbers; an answer of another kind, such as a list, becomes
      // null and shows as no amount.
      case 'currency':
        return field(
          <MoneyInput
            {...inner}
            value={typeof value === 'number' || typeof value === 'string' ? value : null}
            onChange={onChange}
          />,
        );
      case 'integer':
      case 'decimal': {
        // Past 9,007,199,254,740,991 in either direction, neighbouring whole numbers can no longer
        // be told apart, so an answer might be stored as a different one.
        const limits = { min: -Number.MAX_SAFE_INTEGER, max: Number.MAX_SAFE_INTEGER };
        const whole = def.field_type === 'integer';
        return field(
          <NumberInput {...inner} {...limits} whole={whole} value={typed(value)} onChange={onChange} />,
        );
      }
      case 'date':
      case 'time':
      case 'datetime': {
        const Control = MOMENTS[def.field_type];
        // A missing or empty placeholder leaves the prop out altogether, rather than handing the
        // control an undefined or empty one.
        const placeholder = inner.placeholder ? { placeholder: inner.placeholder } : {};
        return field(
          <Control {...placeholder} disabled={disabled} value={typed(value)} onChange={onChange} />,
        );
      }
      case 'select':
        return field(<Dropdown {...props} />);
      case 'radio':
      case 'multiselect':
        return field(<Choices {...props} />, true);
      // `TickBox` draws the label beside the box, so this `Field` gets none; a label here would
      // show the name twice.
      case 'checkbox':
        return (
          <Field hint={help_text} error={error} required={required}>
            <TickBox {...props} />
          </Field>
        );
      // Label and hint go to the `Toggle`, which leaves only the error for the `Field`.
      case 'toggle':
        return (
          <Field error={error}>
            <Toggle
              label={def.label}
              hint={help_text}
              checked={value === true}
              onChange={onChange}
              disabled={disabled}
            />
          </Field>
        );
      case 'file':
        return field(<FileInput {...props} />, true);
      // Types without a case of their own end up here. Where `TYPED` has no entry, spreading
      // undefined adds nothing and a plain text input remains.
      default:
        return field(
          <Input
            {...inner}
            {...TYPED[def.field_type]}
            value={typed(value)}
            onChange={(event) => onChange(event.target.value)}
          />,
        );
    }
  }

  // The mark is made of the module and the field key, such as `categories.aisle`, and finds this
  // field's input within the page. `Choices` uses the same mark as a name.
  return <div data-answer={answerMark(module, def.field_key)}>{control()}</div>;
}

/**
 * The keys must be those of the three cases that look a control up here.
 */
const MOMENTS = { date: DateInput, time: TimeInput, datetime: DateTimeInput };

const TYPED: { readonly [type in CustomFieldType]?: ComponentProps<typeof Input> } = {
  email: { type: 'email', autoComplete: 'off' },
  phone: { type: 'tel' },
  url: { type: 'url' },
};

/**
 * Gives text controls a string whatever the answer is: 12.5 becomes "12.5" and 0 becomes "0",
 * while null, true, a list or a file becomes an empty text.
 */
function typed(value: RawAnswer): string {
  return typeof value === 'string' || typeof value === 'number' ? String(value) : '';
}

/**
 * The first option has an empty value and is sent on as null, so going back to it takes the answer
 * away instead of storing an empty text.
 */
function Dropdown({ def, value, onChange, disabled }: CustomFieldInputProps) {
  const { t } = useT();
  return (
    <Select
      value={typed(value)}
      onChange={(event) => onChange(event.target.value || null)}
      disabled={disabled}
    >
      <option value="">{def.config.placeholder || t('common.placeholder.choose')}</option>
      {def.options.map((option) => (
        <option key={option.value} value={option.value}>
          {option.label}
        </option>
      ))}
    </Select>
  );
}

/**
 * Serves both radio and multiselect. The shared `name` is what makes radio buttons exclude each
 * other, and as it holds module and key, two fields on one form do not disturb one another.
 */
function Choices({ module, def, value, onChange, disabled }: CustomFieldInputProps) {
  const several = def.field_type === 'multiselect';
  const chosen = Array.isArray(value) ? value : [];
  return (
    <div className="answer-choices">
      {def.options.map((option) => (
        <Checkbox
          key={option.value}
          type={several ? 'checkbox' : 'radio'}
          name={answerMark(module, def.field_key)}
          label={option.label}
          checked={several ? chosen.includes(option.value) : value === option.value}
          disabled={disabled}
          onChange={(on) => {
            // A radio answer is the value itself, a multiselect answer a new list in the order of
            // ticking: with ["c"] chosen, ticking "a" gives ["c", "a"], and unticking "c" then
            // leaves ["a"].
            if (!several) onChange(option.value);
            else onChange(on ? [...chosen, option.value] : chosen.filter((one) => one !== option.value));
          }}
        />
      ))}
    </div>
  );
}

/**
 * A component of its own so that `useFieldState` is called beneath the `Field` around it, not
 * beside it. Only an answer of exactly true shows a tick; no answer yet looks the same as false.
 */
function TickBox({ def, value, onChange, disabled }: CustomFieldInputProps) {
  const label = (
    <>
      {def.label}
      {def.config.required && <span className="field-required"> *</span>}
    </>
  );
  return (
    <Checkbox
      {...useFieldState()}
      label={label}
      checked={value === true}
      onChange={onChange}
      disabled={disabled}
    />
  );
}
