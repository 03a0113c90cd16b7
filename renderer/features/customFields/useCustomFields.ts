import { useEffect, useState } from 'react';
import type { FormField } from '../../../main/services/customFields/records.ts';
import { checkCustomValue, isEmptyValue } from '../../../shared/customFields/answers.ts';
import type { CustomFieldValue, CustomFieldValues } from '../../../shared/customFields/definition.ts';
import type { CustomFieldModuleKey } from '../../../shared/customFields/modules.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { isPosError, storedText } from '../../core/refusals.ts';
import { useResetOnChange } from '../../kit/index.ts';

/** An answer as its input holds it: perhaps still text where a number is wanted. */
export type RawAnswer = CustomFieldValue | null | undefined;

type Form = {
  fields: readonly FormField[];
  values: ReadonlyMap<string, RawAnswer>;
  errors: ReadonlyMap<string, string>;
  loading: boolean;
  /** The person has changed an answer. */
  changed: boolean;
};

export type CustomFieldFormState = Form & {
  module: CustomFieldModuleKey;
  setValue(key: string, value: RawAnswer): void;
  /** Tests every answer that the person may change, marks what is wrong and goes to the first of it. */
  validate(options?: { focus: boolean }): boolean;
  /** What is sent with the record as its `custom_fields`. */
  payload(): CustomFieldValues;
  /** Marks the fields that a refused save complains of; false when it complains of none. */
  takeError(failure: unknown): boolean;
  /** The answers were stored, and no longer count as changed. */
  markSaved(): void;
};

const EMPTY: Form = { fields: [], values: new Map(), errors: new Map(), loading: false, changed: false };

const NO_ANSWERS: CustomFieldValues = {};

/**
 * The shop's own fields within the form of one record, for as long as the form shows. `recordKey` is the record's
 * uuid (the code of a payment method, the id of an expense category), or null for a new record, which starts with the
 * answers `given`: keep them in a state or a ref, since the form loads again when they change.
 */
export function useCustomFields(
  module: CustomFieldModuleKey,
  recordKey: string | null,
  open = true,
  given = NO_ANSWERS,
): CustomFieldFormState {
  const { t } = useT();
  const [form, setForm] = useState<Form>({ ...EMPTY, loading: open });
  // Cleared at once: answers of the last record must never be sent with this one.
  useResetOnChange(`${module} ${recordKey} ${open}`, () => {
    if (open) setForm({ ...EMPTY, loading: true });
  });

  useEffect(() => {
    if (!open) return;
    let wanted = true;
    const show = (loaded: Partial<Form>) => wanted && setForm({ ...EMPTY, ...loaded });
    loadForm(module, recordKey, given).then(show, () => show({}));
    return () => {
      wanted = false;
    };
  }, [module, recordKey, open, given]);

  const editable = form.fields.filter((field) => field.editable);

  return {
    ...form,
    module,
    setValue(key, value) {
      setForm((now) => {
        const errors = new Map(now.errors);
        errors.delete(key);
        return { ...now, errors, changed: true, values: new Map(now.values).set(key, value) };
      });
    },
    validate({ focus } = { focus: true }) {
      const errors = new Map<string, string>();
      for (const field of editable) {
        const { value, error } = checkCustomValue(field, form.values.get(field.field_key));
        const problem = unreadAnswer(module, field.field_key) || (error && storedText(error));
        if (problem) errors.set(field.field_key, problem);
        else if (field.config.required && isEmptyValue(value, field.field_type)) {
          const box = field.field_type === 'checkbox';
          errors.set(
            field.field_key,
            t(box ? 'customers.custom_fields.must_tick' : 'customers.custom_fields.required'),
          );
        }
      }
      setForm((now) => ({ ...now, errors }));
      const [first] = errors.keys();
      if (first && focus) requestAnimationFrame(() => focusAnswer(module, first));
      return errors.size === 0;
    },
    payload() {
      return Object.fromEntries(
        editable.map((field) => [
          field.field_key,
          checkCustomValue(field, form.values.get(field.field_key)).value,
        ]),
      );
    },
    markSaved: () => setForm((now) => ({ ...now, changed: false })),
    takeError(failure) {
      const details = isPosError(failure) ? failure.details : null;
      const found = (details as { custom_fields?: Record<string, string> } | null | undefined)?.custom_fields;
      if (!found) return false;
      const errors = Object.entries(found).map(([key, error]) => [key, storedText(error)] as const);
      setForm((now) => ({ ...now, errors: new Map(errors) }));
      return true;
    },
  };
}

async function loadForm(
  module: CustomFieldModuleKey,
  recordKey: string | null,
  given: CustomFieldValues,
): Promise<Pick<Form, 'fields' | 'values'>> {
  if (recordKey !== null) {
    const { fields, values } = await call('customFields.values', { module, record_key: recordKey });
    return { fields, values: new Map(Object.entries(values)) };
  }
  const fields = await call('customFields.form', { module });
  const usual = fields.filter((field) => field.editable && field.config.default_value !== undefined);
  const defaults = usual.map((field): [string, RawAnswer] => [field.field_key, field.config.default_value]);
  return { fields, values: new Map([...defaults, ...Object.entries(given)]) };
}

export const answerMark = (module: string, key: string): string => `${module}.${key}`;

/** The last one in the page is the one in the topmost dialog. */
function answerControl(module: string, key: string): HTMLElement | null | undefined {
  const answers = document.querySelectorAll(`[data-answer="${answerMark(module, key)}"]`);
  return answers[answers.length - 1]?.querySelector<HTMLElement>('input, select, textarea, button');
}

function focusAnswer(module: string, key: string): void {
  answerControl(module, key)?.focus();
}

/** A mistyped date reports no value; saved like that, it would erase the stored answer. */
function unreadAnswer(module: string, key: string): string {
  const control = answerControl(module, key);
  return control instanceof HTMLInputElement && control.validity.customError ? control.validationMessage : '';
}
