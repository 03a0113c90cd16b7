import { useEffect, useEffectEvent, useId, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import type { MessageKey } from '../../../shared/i18n/keys.ts';
import { useBeforeUnaskedSignOut } from '../../core/beforeSignOut.ts';
import { DOUBLE_PRESS } from '../../core/calls.ts';
import { dropDraft, keepDraft, takeDraft } from '../../core/drafts.ts';
import { useT } from '../../core/language.ts';
import { errorCode, errorMessage, failureNotice } from '../../core/refusals.ts';
import { useResetOnChange } from '../hooks.ts';
import { type ToastMessage, useToast } from '../panels/Toast.tsx';
import type { FieldRegistry } from './fieldRegistry.ts';
import { refusedField } from './refusedField.ts';
import { useConfirmDiscard, useUnsavedChanges } from './unsaved.ts';

type Name<Values> = keyof Values & string;
type Done = string | Omit<ToastMessage, 'level'>;

/** Fields that keep their own state, as `useCustomFields` does. */
export type FormPart = {
  loading: boolean;
  changed: boolean;
  validate(options: { focus: boolean }): boolean;
  takeError(failure: unknown): boolean;
  markSaved(): void;
  /** What was typed, in a form that `restore` takes once the fields show again. */
  typed(): unknown;
  restore(typed: unknown): void;
};

export type FormOptions<Values, Answer> = {
  /**
   * An object is followed: when it changes (a query answers, the settings are saved elsewhere), so does every field that
   * the person has not changed. A function is called once.
   */
  initial: Values | (() => Values);
  /** Messages by field. Empty `required` fields and text that a control can't read are refused without it. */
  check?: (values: Values) => { [Key in Name<Values>]?: string | false | null };
  /** Sends the request. Answering `false` leaves the form as it is, as after a question that the person declined. */
  save: (values: Values) => Promise<Answer | false>;
  /** The field at which a refusal shows, by its message key or its code. Others show beside the buttons. */
  refusals?: { [Key in MessageKey | (string & {})]?: Name<Values> };
  /** The toast after a save. */
  done?: Done | ((answer: Answer) => Done);
  /** Makes a refusal a toast of this title, in place of the notice beside the buttons. Its field is still marked. */
  failed?: string;
  onSaved?: (answer: Answer) => void;
  /**
   * `onSaved` goes to another page. The form stays on screen while that loads, and is busy, since a second press would
   * save it as one more record.
   */
  leaves?: boolean;
  /** Closes the dialog: called after a save, on Cancel, and on Escape once the person has agreed to lose changes. */
  onClose?: () => void;
  /** `useCustomFields(…)`: checked, marked and guarded with the rest. Send its `payload()` in `save`. */
  customFields?: FormPart;
  /**
   * Names the form and its record ("customer 12"), so that what was typed comes back after an unasked sign-out. Leave it
   * out where somebody enters passwords, keys or cards.
   */
  draft?: string;
  /** Fields that fill themselves in, and so don't count as the person's changes. */
  untracked?: readonly Name<Values>[];
  /**
   * After a save the fields show what is stored, which can differ from what was sent: an empty one may stand for a
   * default, and a password is not shown again.
   */
  showsStored?: boolean;
  /**
   * What has been paid, returned or used so far of the record that a dialog books more on. When this changes while the
   * dialog is open, somebody else may have booked the same, and the first save says so. Send it as `booked_so_far` too,
   * for what was booked in the last seconds.
   */
  bookedSoFar?: unknown;
};

export type FieldBinding<Value> = { name: string; value: Value; onChange: (value: Value) => void };

/** What `Form`, `FormDialog` and `SaveButton` need, whatever the values are. */
export type FormControls = {
  id: string;
  registry: FieldRegistry;
  busy: boolean;
  /** Custom fields are still loading. */
  waiting: boolean;
  changed: boolean;
  /** A refusal that belongs to no field. */
  error: string;
  /** Checks and saves; true when it was saved. */
  submit(): Promise<boolean>;
  /** Throws the changes away. */
  reset(): void;
  /** Closes at once. */
  close(): void;
  /** Closes, asking first when there are changes. */
  requestClose(): Promise<void>;
};

export type FormState<Values> = FormControls & {
  values: Values;
  set(patch: Partial<Values>): void;
  /** Spread it onto a field: `<TextField {...form.field('name')} label=… required />`. */
  field<Key extends Name<Values>>(name: Key): FieldBinding<Values[Key]>;
};

const NO_ERRORS: ReadonlyMap<string, string> = new Map();

/**
 * The state of a form, for `FormDialog`, `FormDrawer`, `SettingsCard` or a plain `Form`. A refusal shows at its field,
 * which gets the focus; a save runs once at a time; changes are guarded against Escape, navigation and reload.
 */
export function useForm<Values extends object, Answer = unknown>(
  options: FormOptions<Values, Answer>,
): FormState<Values> {
  const { initial, customFields, untracked = [] } = options;
  const { t } = useT();
  const { push } = useToast();
  const confirmDiscard = useConfirmDiscard();
  const id = useId();
  const [fields] = useState<FieldRegistry['fields']>(() => new Map());
  const [errors, setErrors] = useState(NO_ERRORS);
  const [error, setError] = useState('');
  const [busy, setBusy] = useState(false);
  // Refs, because a second press or a navigation can come before the next render.
  const saving = useRef(false);
  const closing = useRef(false);
  const [{ base, values, overtaken }, setState] = useState(() => startFrom(initial));
  useResetOnChange(typeof initial === 'function' || JSON.stringify(initial), () => {
    if (typeof initial === 'function') return;
    setState((now) => {
      // While it saves, its own changes come back.
      const overtaken = saving.current ? [] : changedByOthers(now, initial);
      const values = { ...initial, ...changesIn(now.values, now.base) };
      return held(initial, values, [...now.overtaken, ...overtaken]);
    });
  });

  const bookedSoFar = JSON.stringify(options.bookedSoFar);
  /** Null once the main process has said that this changed: the new figures need no second warning. */
  const [knownBooked, setKnownBooked] = useState<string | null | undefined>(bookedSoFar);
  const warnedAt = useRef(Number.NEGATIVE_INFINITY);
  // It is being read, for the first time or for another record.
  if (knownBooked !== bookedSoFar && (knownBooked === undefined || bookedSoFar === undefined)) {
    setKnownBooked(bookedSoFar);
  }

  const changed =
    Object.keys(changesIn(values, base)).some((key) => !untracked.some((name) => name === key)) ||
    customFields?.changed === true;
  useUnsavedChanges(() => changed && !saving.current && !closing.current);
  useEffect(() => {
    if (changed) closing.current = false;
  }, [changed]);

  const restoreDraft = useEffectEvent((initial: Values) => {
    const draft = options.draft && !changed && takeDraft(options.draft, initial);
    if (!draft) return;
    set(draft.typed);
    customFields?.restore(draft.answers);
    push({ title: t('common.form.draft_back') });
  });
  // Again when the record has been read, since only then it shows whether it is still the same.
  useEffect(() => restoreDraft(base), [base]);
  useBeforeUnaskedSignOut(() => {
    if (!options.draft || !changed || saving.current) return;
    keepDraft(options.draft, { base, typed: changesIn(values, base), answers: customFields?.typed() });
  });

  function set(patch: Partial<Values>) {
    closing.current = false;
    setState((now) => held(now.base, { ...now.values, ...patch }, now.overtaken));
    setErrors((now) => (now.size > 0 ? new Map([...now].filter(([name]) => !(name in patch))) : now));
  }

  function close() {
    closing.current = true;
    if (options.draft) dropDraft(options.draft);
    options.onClose?.();
  }

  /** Marks what is wrong and moves the focus there. True when nothing is. */
  function validate(): boolean {
    const found = new Map<string, string>();
    for (const [name, value] of Object.entries(values)) {
      if (fields.get(name)?.required && isBlank(value)) found.set(name, t('common.form.required'));
    }
    for (const [name, message] of Object.entries(options.check?.(values) ?? {})) {
      if (typeof message === 'string' && message) found.set(name, message);
    }
    // Said once: the next save puts what was typed here in the place of theirs.
    const before = found.size;
    for (const name of overtaken) if (!untracked.includes(name)) found.set(name, t('common.form.overtaken'));
    if (overtaken.length > 0) setState((now) => ({ ...now, overtaken: [] }));
    if (bookedSoFar !== knownBooked) {
      if (overtaken.length === 0 && knownBooked !== null) found.set('', t('common.form.overtaken'));
      setKnownBooked(bookedSoFar);
    }
    const warns = found.size > before;
    if (warns) warnedAt.current = performance.now();
    let partValid = true;
    flushSync(() => {
      setErrors(found);
      setError([...found].find(([name]) => !fields.has(name))?.[1] ?? '');
      partValid = customFields?.validate({ focus: false }) ?? true;
    });
    const marked = focusFirstError(id);
    // In a table no field around the control says why it can't read its text.
    const isAlone = marked instanceof HTMLInputElement && !marked.closest('.field[data-invalid]');
    if (isAlone && marked.validity.customError && !warns) setError(marked.validationMessage);
    return !marked && found.size === 0 && partValid;
  }

  function showRefusal(failure: unknown, focused: Element | null) {
    if (errorCode(failure) === 'overtaken') {
      warnedAt.current = performance.now();
      setKnownBooked(null);
    }
    const field = refusedField(failure, (name) => fields.has(name), options.refusals);
    flushSync(() => {
      setBusy(false);
      const marked = customFields?.takeError(failure) === true;
      if (field) setErrors(new Map([[field.name, field.message]]));
      if (options.failed) push(failureNotice(options.failed, failure));
      // Whoever has taken the money by then must not miss that nobody knows whether it was saved.
      const stays = !options.failed || errorCode(failure) === 'lan_unanswered';
      if (stays && !field) setError(marked ? t('common.form.needs_attention') : errorMessage(failure));
    });
    // The busy button lost the focus when it was disabled.
    if (!focusFirstError(id) && focused instanceof HTMLElement) focused.focus();
  }

  async function submit(): Promise<boolean> {
    // The second click of a double click must not pass over a warning that nobody has read.
    if (saving.current || performance.now() - warnedAt.current < DOUBLE_PRESS) return false;
    if (customFields?.loading || !validate()) return false;
    const focused = document.activeElement;
    saving.current = true;
    setBusy(true);
    let answer: Answer | false;
    try {
      answer = await options.save(values);
    } catch (failure) {
      showRefusal(failure, focused);
      return false;
    } finally {
      saving.current = false;
      setBusy(false);
    }
    if (answer === false) return false;

    // What was stored meanwhile is the new start; without news, what was sent is. Later typing stays a change.
    setState((now) => {
      const stored = now.base === base && !options.showsStored ? values : now.base;
      return { base: stored, values: { ...stored, ...changesIn(now.values, values) }, overtaken: [] };
    });
    customFields?.markSaved();
    if (options.draft) dropDraft(options.draft);
    closing.current = true;
    if (options.leaves) {
      saving.current = true;
      setBusy(true);
    }
    const done = typeof options.done === 'function' ? options.done(answer) : options.done;
    if (done) push({ ...(typeof done === 'string' ? { title: done } : done), level: 'success' });
    options.onSaved?.(answer);
    options.onClose?.();
    return true;
  }

  return {
    id,
    registry: { errors, fields },
    values,
    busy,
    waiting: customFields?.loading === true,
    changed,
    error,
    set,
    field: (name) => ({
      name,
      value: values[name],
      onChange: (value) => set({ [name]: value } as unknown as Partial<Values>),
    }),
    submit,
    reset() {
      setState(startFrom(initial));
      setErrors(NO_ERRORS);
      setError('');
    },
    close,
    async requestClose() {
      if (!saving.current && (!changed || (await confirmDiscard()))) close();
    },
  };
}

type Held<Values> = {
  /** What is stored. */
  base: Values;
  values: Values;
  /** What somebody else has stored since in fields that the person has changed too. */
  overtaken: readonly Name<Values>[];
};

function startFrom<Values>(initial: Values | (() => Values)): Held<Values> {
  const base = typeof initial === 'function' ? (initial as () => Values)() : initial;
  return { base, values: base, overtaken: [] };
}

/** What the person has put back to the stored value is no longer overtaken. */
function held<Values extends object>(
  base: Values,
  values: Values,
  overtaken: readonly Name<Values>[],
): Held<Values> {
  if (overtaken.length === 0) return { base, values, overtaken };
  const typed = changesIn(values, base);
  return { base, values, overtaken: overtaken.filter((name) => name in typed) };
}

/** A field that was blank may only now get what a new record starts with. */
function changedByOthers<Values extends object>(
  { base, values }: Held<Values>,
  stored: Values,
): Name<Values>[] {
  const typed = changesIn(values, base);
  const differs = changesIn(values, stored);
  const names = Object.keys(changesIn(stored, base)) as Name<Values>[];
  return names.filter((name) => name in typed && name in differs && !isBlank(base[name]));
}

function changesIn<Values extends object>(values: Values, base: Values): Partial<Values> {
  const changes: Partial<Values> = {};
  for (const key in values) {
    if (values[key] !== base[key] && JSON.stringify(values[key]) !== JSON.stringify(base[key])) {
      changes[key] = values[key];
    }
  }
  return changes;
}

function isBlank(value: unknown): boolean {
  if (typeof value === 'string') return value.trim() === '';
  return value === null || value === undefined || (Array.isArray(value) && value.length === 0);
}

const FOCUSABLE = ':is(input, select, textarea, button):enabled';

/** Controls also mark themselves when they can't read their text, so the page is asked rather than the state. */
function focusFirstError(formId: string): Element | null {
  const candidates = document
    .getElementById(formId)
    ?.querySelectorAll(':invalid, [aria-invalid], [data-invalid]');
  const marked = [...(candidates ?? [])].find(
    (element) =>
      element.matches('[aria-invalid="true"]:enabled, [data-invalid]') ||
      (element instanceof HTMLInputElement && element.validity.customError),
  );
  if (!marked) return null;
  const control = marked.matches(FOCUSABLE) ? marked : marked.querySelector(FOCUSABLE);
  if (control instanceof HTMLElement) control.focus({ preventScroll: true });
  marked.scrollIntoView({ block: 'center' });
  return marked;
}
