import { useCallback, useEffect, useRef, useState } from 'react';
import type { DataChanged } from '../../../main/ipc/events.ts';
import type { FormField } from '../../../main/services/customFields/records.ts';
import { checkCustomValue, isEmptyValue } from '../../../shared/customFields/answers.ts';
import type { CustomFieldValue, CustomFieldValues } from '../../../shared/customFields/definition.ts';
import type { CustomFieldModuleKey } from '../../../shared/customFields/modules.ts';
import { call, onEvent } from '../../core/calls.ts';
import { money } from '../../core/formatting.ts';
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
  /** The uuids of the fields whose answers the person has changed. */
  typed: ReadonlySet<string>;
};

export type CustomFieldFormState = Omit<Form, 'typed'> & {
  /** The person has changed an answer. */
  changed: boolean;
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
  /** The changed answers. `restore` puts them into a form that is opened again. */
  typed(): unknown;
  restore(answers: unknown): void;
};

const EMPTY: Form = { fields: [], values: new Map(), errors: new Map(), loading: false, typed: new Set() };

const NO_ANSWERS: CustomFieldValues = {};

/** By the uuids of their fields. */
type Answers = ReadonlyMap<string, RawAnswer>;
const NONE: Answers = new Map();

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

  // Answers that wait for their fields to be read.
  const restored = useRef(NONE);
  // Counts the forms, so that what was read for an earlier one is dropped.
  const shown = useRef(0);
  const read = useCallback(
    async (show: (loaded: Partial<Form>) => void) => {
      const mine = shown.current;
      const loaded = await loadForm(module, recordKey, given).catch(() => null);
      if (mine === shown.current) show(loaded ?? {});
    },
    [module, recordKey, given],
  );
  useEffect(() => {
    if (!open) return;
    void read((loaded) => {
      setForm(withAnswers({ ...EMPTY, ...loaded }, restored.current));
      restored.current = NONE;
    });
    return () => {
      shown.current += 1;
    };
  }, [open, read]);

  const readAgain = useCallback(
    () => read((loaded) => setForm((now) => (now.loading ? now : withTyped(now, loaded)))),
    [read],
  );
  useEffect(() => {
    if (!open) return;
    return onEvent('event.dataChanged', (change) => {
      if (changesFields(change)) void readAgain();
    });
  }, [open, readAgain]);

  const editable = form.fields.filter((field) => field.editable);
  const changed = editable.filter(({ uuid }) => form.typed.has(uuid));

  const { typed, ...shownForm } = form;
  return {
    ...shownForm,
    changed: typed.size > 0,
    module,
    setValue(key, value) {
      setForm((now) => {
        const errors = new Map(now.errors);
        errors.delete(key);
        const typed = new Set(now.typed).add(
          now.fields.find(({ field_key }) => field_key === key)?.uuid ?? key,
        );
        return { ...now, errors, typed, values: new Map(now.values).set(key, value) };
      });
    },
    validate({ focus } = { focus: true }) {
      const errors = new Map<string, string>();
      for (const field of editable) {
        const { value, error } = checkCustomValue(field, form.values.get(field.field_key), money);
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
      // An answer that nobody touched here may have been changed elsewhere.
      const sent = recordKey === null ? editable : changed;
      return Object.fromEntries(
        sent.map((field) => [
          field.field_key,
          checkCustomValue(field, form.values.get(field.field_key)).value,
        ]),
      );
    },
    markSaved: () => setForm((now) => ({ ...now, typed: new Set() })),
    typed: () => new Map(changed.map(({ uuid, field_key }) => [uuid, form.values.get(field_key)])),
    restore(answers) {
      const typed = answers as Answers;
      if (form.loading) restored.current = typed;
      else setForm((now) => withAnswers(now, typed));
    },
    takeError(failure) {
      const details = isPosError(failure) ? failure.details : null;
      const found = (details as { custom_fields?: Record<string, string> } | null | undefined)?.custom_fields;
      if (!found) return false;
      const errors = Object.entries(found).map(([key, error]) => [key, storedText(error)] as const);
      setForm((now) => ({ ...now, errors: new Map(errors) }));
      // It may complain of a field that has been added since.
      void readAgain();
      return errors.length > 0;
    },
  };
}

function changesFields({ channel, reason, tables }: DataChanged): boolean {
  return (
    channel?.startsWith('customFields.') ||
    tables?.includes('custom_field_definitions') ||
    reason === 'lan_reconnected'
  );
}

function withAnswers(form: Form, answers: Answers): Form {
  const own = form.fields.filter(({ uuid, editable }) => editable && answers.has(uuid));
  const values = own.map(({ uuid, field_key }) => [field_key, answers.get(uuid)] as const);
  return {
    ...form,
    values: new Map([...form.values, ...values]),
    typed: new Set([...form.typed, ...own.map(({ uuid }) => uuid)]),
  };
}

/** The fields as they are now, with what was typed into those that are still there. A field may have a new key. */
function withTyped(now: Form, { fields = now.fields, values = now.values }: Partial<Form>): Form {
  const answers = new Map([...values, ...now.values]);
  for (const { uuid, field_key } of fields) {
    const before = now.fields.find((field) => field.uuid === uuid);
    if (before) answers.set(field_key, now.values.get(before.field_key));
  }
  return { ...now, fields, values: answers };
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
