/*
 * Shows a drawer for adding or changing one custom field, with a live preview of the input that
 * the draft describes. One form state holds the whole draft; the parts for name, choices, limits
 * and visibility read it and hand back patches. Two results come from that draft: `definitionOf`
 * feeds the default answer and the preview at each render, and `definitionInput` feeds the save.
 * Archiving and deleting pass the draft by: they act on the stored field by its uuid and close the
 * drawer when they succeed.
 */
import { Archive, ArchiveRestore, ArrowDown, ArrowUp, Plus, Trash2, X } from 'lucide-react';
import { useState } from 'react';

import type { AnsweredDefinition, RoleChoice } from '../../../main/services/customFields/records.ts';
import { type AnswerableField, checkCustomValue } from '../../../shared/customFields/answers.ts';
import { keyFromLabel } from '../../../shared/customFields/definition.ts';
import {
  CHOICE_TYPES,
  CUSTOM_FIELD_TYPES,
  type CustomFieldType,
  canChangeType,
} from '../../../shared/customFields/types.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { money } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { storedText } from '../../core/refusals.ts';
import {
  CustomFieldInput,
  type CustomFieldInputProps,
  type RawAnswer,
} from '../../features/customFields/index.ts';
import {
  Button,
  Drawer,
  Field,
  Form,
  FormGrid,
  type FormState,
  IconButton,
  Input,
  moveItem,
  Notice,
  Row,
  SaveButton,
  SelectField,
  Stack,
  TextField,
  Toggle,
  useAttempt,
  useConfirmDiscard,
  useForm,
} from '../../kit/index.ts';
import {
  type CustomFieldDraft,
  definitionInput,
  definitionOf,
  draftOf,
  withBlankChoice,
  withChoices,
} from './draft.ts';
import { Limits } from './Limits.tsx';
import { Visibility } from './Visibility.tsx';
import { typeHint, typeName } from './wording.ts';

type Props = {
  /**
   * Sent with the save as it is. The default answer and the preview get it with `:default` or
   * `:preview` added, which keeps the two inputs apart.
   */
  module: string;
  /** The name of the kind of record, for use inside a sentence. */
  records: string;
  /** Null for a new field. */
  field: AnsweredDefinition | null;
  roles: readonly RoleChoice[];
  onClose: () => void;
};

/**
 * `form` holds the values being edited. `field` is the stored record, asked here only how many
 * answers exist and of which type they are.
 */
type PartProps = { form: FormState<CustomFieldDraft>; field: AnsweredDefinition | null };

/**
 * Types for which the placeholder input is hidden. A placeholder typed before the type was changed
 * stays in the draft's config.
 */
const WITHOUT_PLACEHOLDER: readonly CustomFieldType[] = [
  'radio',
  'multiselect',
  'checkbox',
  'toggle',
  'file',
];

/**
 * `field` decides the title, the permission, the messages and the buttons. Delete is offered only
 * while `value_count` is 0, so a field with 3 answers can be archived here but not deleted.
 */
export function FieldEditor({ module, records, field, roles, onClose }: Props) {
  // Kept whole as well as taken apart, because `definitionOf` needs the translator itself and not
  // just `t`.
  const translator = useT();
  const { t } = translator;
  const { can } = useApp();
  // Serves archiving and deleting, while saving reports through the form. The footer shows
  // `form.error` first, and this error only when there is none.
  const { busy, error, attempt } = useAttempt();
  const confirmDiscard = useConfirmDiscard();
  const form = useForm({
    initial: draftOf(field),
    // The draft carries neither `uuid` nor `module`, so both are added here. For a new field
    // `uuid` is undefined, which sets the request apart from a change to a stored one.
    save: (draft) =>
      call('customFields.saveDefinition', { ...definitionInput(draft), uuid: field?.uuid, module }),
    done: t(field ? 'settings.custom_fields.toast.saved' : 'settings.custom_fields.toast.added'),
    onClose,
  });
  const draft = form.values;
  const { config, field_type } = draft;
  // Derived anew at each render, so that a label, choice or limit shows in the preview while it is
  // still being typed.
  const definition = definitionOf(translator, draft);
  // A label of nothing but spaces does not count. The permission asked for is that of editing for
  // a stored field and that of creating for a new one.
  const canSave = draft.label.trim() !== '' && can(field ? 'custom_fields.edit' : 'custom_fields.create');
  // `config` is set as one value, so the patch is laid over the present config; `{ required: true
  // }` alone would drop the placeholder, the help text and the rest. A name patched to undefined
  // overrides its old value, which is how a default answer is taken away.
  const setConfig = (patch: CustomFieldDraft['config']) => form.set({ config: { ...config, ...patch } });

  // Archives an active field and restores an archived one. The call does not carry the draft and
  // the drawer closes afterwards, so typed changes would be lost: the user is asked first if there
  // are some, and declining ends it before anything is sent.
  async function toggleArchived({ uuid, is_active }: AnsweredDefinition) {
    if (form.changed && !(await confirmDiscard())) return;
    // Chosen by the state before the call: a field that is active now is about to be archived, so
    // it gets the archived message.
    const done = t(
      is_active ? 'settings.custom_fields.toast.archived' : 'settings.custom_fields.toast.restored',
    );
    // `archived` is the state that is wanted, which is the present `is_active`: true archives,
    // false restores. Only a truthy result closes the drawer.
    if (await attempt(() => call('customFields.archiveDefinition', { uuid, archived: is_active }), { done }))
      form.close();
  }

  // Relies on its button, which is rendered only for a field without answers and a user who may
  // delete. The question names the stored label, not the one being typed.
  async function remove({ uuid, label }: AnsweredDefinition) {
    const removed = await attempt(() => call('customFields.deleteDefinition', { uuid }), {
      ask: {
        title: t('settings.custom_fields.confirm.delete_title', { label }),
        message: t('settings.custom_fields.confirm.delete_message'),
        confirmLabel: t('settings.custom_fields.confirm.delete_label'),
      },
      done: t('settings.custom_fields.toast.deleted'),
    });
    // Unlike in `toggleArchived`, typed changes are not asked about, since the field they belonged
    // to is gone.
    if (removed) form.close();
  }

  // `key={field_type}` mounts the default answer and the preview anew when the type changes, so
  // that what was entered for one type is not left standing in the input of another. For the
  // default answer only '' and null become undefined; false is kept, because an unticked box can
  // be a default too.
  return (
    <Drawer
      size="lg"
      title={
        field
          ? t('settings.custom_fields.drawer.edit_title', { label: draft.label })
          : t('settings.custom_fields.drawer.new_title', { records })
      }
      onClose={form.requestClose}
      footer={
        <>
          {(form.error || error) && <Notice tone="bad">{form.error || error}</Notice>}
          {field?.value_count === 0 && can('custom_fields.delete') && (
            <Button
              type="button"
              variant="danger"
              icon={Trash2}
              disabled={busy}
              onClick={() => remove(field)}
            >
              {t('common.actions.delete')}
            </Button>
          )}
          {field && can('custom_fields.edit') && (
            <Button
              type="button"
              icon={field.is_active ? Archive : ArchiveRestore}
              disabled={busy}
              onClick={() => toggleArchived(field)}
            >
              {t(field.is_active ? 'settings.custom_fields.archive' : 'settings.custom_fields.restore')}
            </Button>
          )}
          <span className="push" />
          <Button type="button" onClick={form.close}>
            {t('common.actions.cancel')}
          </Button>
          <SaveButton form={form} disabled={!canSave}>
            {t('settings.custom_fields.save_field')}
          </SaveButton>
        </>
      }
    >
      <Stack>
        {field && !field.is_active && (
          <Notice icon={Archive}>
            {t('settings.custom_fields.archived_note', { count: field.value_count })}
          </Notice>
        )}
        <Form form={form} canSave={canSave}>
          <NameAndType form={form} field={field} />
          {CHOICE_TYPES.includes(field_type) && <Choices form={form} field={field} />}
          <FormGrid>
            {field_type !== 'toggle' && (
              <Toggle
                label={t('settings.custom_fields.required')}
                hint={t(
                  field_type === 'checkbox'
                    ? 'settings.custom_fields.required_hint_checkbox'
                    : 'settings.custom_fields.required_hint',
                )}
                checked={config.required === true}
                onChange={(required) => setConfig({ required })}
              />
            )}
            <Toggle
              label={t('settings.custom_fields.show_in_list')}
              hint={t('settings.custom_fields.show_in_list_hint')}
              checked={config.show_in_list === true}
              onChange={(show_in_list) => setConfig({ show_in_list })}
            />
          </FormGrid>
          <FormGrid>
            {!WITHOUT_PLACEHOLDER.includes(field_type) && (
              <TextField
                label={t('settings.custom_fields.placeholder')}
                hint={t('settings.custom_fields.placeholder_hint')}
                maxLength={120}
                value={config.placeholder ?? ''}
                onChange={(placeholder) => setConfig({ placeholder })}
              />
            )}
            <TextField
              label={t('settings.custom_fields.help_text')}
              hint={t('settings.custom_fields.help_text_hint')}
              maxLength={300}
              value={config.help_text ?? ''}
              onChange={(help_text) => setConfig({ help_text })}
            />
          </FormGrid>
          <Limits
            draft={draft}
            setConfig={setConfig}
            setLimit={(name, text) => form.set({ limits: { ...draft.limits, [name]: text } })}
          />
          {field_type !== 'file' && (
            <CustomFieldInput
              key={field_type}
              module={`${module}:default`}
              def={{
                ...definition,
                // Of radio buttons none can be taken back.
                field_type: field_type === 'radio' ? 'select' : field_type,
                label: t('settings.custom_fields.default_value'),
                config: {
                  ...definition.config,
                  required: false,
                  help_text: t('settings.custom_fields.default_value_hint'),
                },
              }}
              value={config.default_value}
              error={answerError(definition, config.default_value)}
              onChange={(value) =>
                setConfig({ default_value: value === '' ? undefined : (value ?? undefined) })
              }
            />
          )}
          <Visibility draft={draft} roles={roles} records={records} onChange={form.set} />
        </Form>
        {/* Outside the form, so that a wrong trial answer does not stop the save. */}
        <Preview key={field_type} module={`${module}:preview`} def={definition} />
      </Stack>
    </Drawer>
  );
}

/**
 * The key of a new field follows the label until someone types a key, which sets `keyTouched`. An
 * empty label gives an empty key without asking `keyFromLabel`. Choosing a type drops the default
 * answer, since it need not fit the new type, and keeps the rest of the config. A type with
 * choices starts with two blank ones if there are none; existing choices survive a detour through
 * a type that has no use for them.
 */
function NameAndType({ form, field }: PartProps) {
  const translator = useT();
  const { t } = translator;
  const { keyTouched, field_type, options, config } = form.values;
  // Null while nothing has been answered, which leaves the type and the key open. Otherwise it is
  // the stored type and not the one now selected, because the existing answers were given for the
  // stored one; every option is measured against it by `canChangeType`, and the key is locked.
  const answeredType = field && field.value_count > 0 ? field.field_type : null;
  // A typed key is put in lower case before other characters become underscores, so "Shoe Size-2"
  // turns into "shoe_size_2". In the reverse order the capitals would be lost to underscores as
  // well.
  return (
    <>
      <TextField
        {...form.field('label')}
        onChange={(label) =>
          form.set(keyTouched ? { label } : { label, field_key: label && keyFromLabel(label) })
        }
        required
        autoFocus
        maxLength={80}
        label={t('settings.custom_fields.label')}
        hint={t('settings.custom_fields.label_hint')}
      />
      <FormGrid>
        <SelectField
          {...form.field('field_type')}
          label={t('settings.custom_fields.kind')}
          hint={typeHint(translator, field_type)}
          options={CUSTOM_FIELD_TYPES.map(({ type }) => ({
            value: type,
            label: typeName(translator, type),
            disabled: answeredType !== null && !canChangeType(answeredType, type),
          }))}
          onChange={(type) =>
            form.set({
              field_type: type,
              options:
                CHOICE_TYPES.includes(type) && options.length === 0
                  ? withBlankChoice(withBlankChoice([]))
                  : options,
              config: { ...config, default_value: undefined },
            })
          }
        />
        <TextField
          {...form.field('field_key')}
          onChange={(text) =>
            form.set({ field_key: text.toLowerCase().replace(/[^a-z0-9_]/g, '_'), keyTouched: true })
          }
          className="monospace-field"
          dir="ltr"
          maxLength={48}
          disabled={answeredType !== null}
          label={t('settings.custom_fields.machine_name')}
          hint={t(
            answeredType
              ? 'settings.custom_fields.machine_name_fixed'
              : 'settings.custom_fields.machine_name_hint',
          )}
        />
      </FormGrid>
    </>
  );
}

/**
 * Rows are keyed by `option.key` and not by their index, so a row keeps its identity, and with it
 * the focus, when choices are moved or removed around it.
 */
function Choices({ form, field }: PartProps) {
  const translator = useT();
  const { t } = translator;
  const { options } = form.values;
  // Goes through `withChoices` instead of setting `options` alone. The default answer names a
  // choice by its value, and retyping the label of an unsaved choice changes that value, so both
  // have to be set together.
  const change = (changed: CustomFieldDraft['options']) =>
    form.set(withChoices(translator, form.values, changed));
  // Positions count from 0. Up is disabled in the first row and down in the last, so with 3
  // choices both positions stay within 0 to 2.
  const move = (from: number, to: number) => change(moveItem(options, from, to));
  return (
    <Field
      group
      label={t('settings.custom_fields.choices')}
      hint={Boolean(field?.value_count) && t('settings.custom_fields.choices_answered_note')}
    >
      {options.map((option, index) => {
        // Counts from 1 for the wording, while `index` addresses the array. With a single choice
        // `no` equals both 1 and the length, so both arrows are disabled.
        const no = index + 1;
        return (
          <div key={option.key} className="custom-field-choice">
            <Input
              aria-label={t('settings.custom_fields.choice_n', { no })}
              maxLength={80}
              value={option.label}
              onChange={({ target }) => change(options.with(index, { ...option, label: target.value }))}
            />
            <IconButton
              icon={ArrowUp}
              label={t('settings.custom_fields.move_choice_up', { no })}
              disabled={no === 1}
              onClick={() => move(index, index - 1)}
            />
            <IconButton
              icon={ArrowDown}
              label={t('settings.custom_fields.move_choice_down', { no })}
              disabled={no === options.length}
              onClick={() => move(index, index + 1)}
            />
            <IconButton
              icon={X}
              label={t('settings.custom_fields.remove_choice', { no })}
              onClick={() => change(options.toSpliced(index, 1))}
            />
          </div>
        );
      })}
      <Row>
        <Button type="button" size="sm" icon={Plus} onClick={() => change(withBlankChoice(options))}>
          {t('settings.custom_fields.add_choice')}
        </Button>
      </Row>
    </Field>
  );
}

/**
 * Undefined when the check finds nothing wrong, which lets `Preview` fall back to its own message
 * with `??`.
 */
function answerError(field: AnswerableField, answer: unknown): string | undefined {
  const { error } = checkCustomValue(field, answer, money);
  return error && storedText(error);
}

/**
 * The trial answer lives in state of its own and never enters the draft. It outlasts changes to
 * the definition as long as the type stays, and is checked against each new one: with 15 entered,
 * lowering the largest value to 10 brings up the error at once.
 */
function Preview({ module, def }: Pick<CustomFieldInputProps, 'module' | 'def'>) {
  const { t } = useT();
  // Undefined until it has been tried.
  const [answer, setAnswer] = useState<RawAnswer>();
  // Null is an answer that was emptied again, undefined one that was not tried yet. Only null
  // counts as missing, so a required field does not open with an error.
  const missing =
    def.config.required && answer === null ? t('settings.custom_fields.preview_required') : undefined;
  return (
    <section className="custom-field-preview" aria-label={t('settings.custom_fields.preview')}>
      <h3>{t('settings.custom_fields.preview_title')}</h3>
      <CustomFieldInput
        preview
        module={module}
        def={def}
        value={answer}
        error={answerError(def, answer) ?? missing}
        onChange={setAnswer}
      />
    </section>
  );
}
