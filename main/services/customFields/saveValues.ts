import { checkCustomValue, isEmptyValue } from '../../../shared/customFields/answers.ts';
import {
  type CustomFieldDefinition,
  type CustomFieldValue,
  canEditField,
  canSeeField,
} from '../../../shared/customFields/definition.ts';
import type { CustomFieldModuleKey } from '../../../shared/customFields/modules.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import { english } from '../../../shared/i18n/english.ts';
import type { ServiceContext } from '../../context.ts';
import { AppError, invalid, requireUser } from '../../errors.ts';
import { may } from '../../may.ts';
import { recordKey } from './answers.ts';
import { cannotSee, definitionsOf, isPlainObject, labelOf, moduleOf } from './kinds.ts';
import { answerRows, readValue, writeValue } from './storage.ts';

export type SaveOptions = {
  /** The record is being made now: fields that were not sent get their default. */
  creating: boolean;
};

/**
 * Stores the answers that came with a record. Services call it within the transaction that saves the record,
 * once its row is written, so that a refused answer undoes the record too. Absent answers change and test nothing.
 */
export function saveValuesForId(
  ctx: ServiceContext,
  moduleKey: CustomFieldModuleKey,
  id: number,
  values: unknown,
  options: SaveOptions,
): void {
  if (values === undefined) return;
  saveValues(ctx, moduleKey, recordKey(ctx, moduleKey, id), values, options);
}

/** Has a form read its fields again: none of its answers is wrong, but the fields are no longer the same. */
const STALE_FIELDS = { custom_fields: {} };

type Failure = { field: CustomFieldDefinition; error: string };

const REQUIRED = english('errors.answer.required');
const MUST_TICK = english('errors.answer.must_tick');

export function saveValues(
  ctx: ServiceContext,
  moduleKey: CustomFieldModuleKey,
  key: string,
  values: unknown,
  options: SaveOptions,
): void {
  if (values === undefined) return;
  const module = moduleOf(moduleKey);
  requireUser(ctx);
  if (!key) throw invalid(msg('errors.custom_fields.record_no_identity_keep_answers_under'));
  for (const { field, value, row } of checkedChanges(ctx, module, key, values, options)) {
    writeValue(ctx, module, field, key, value, row);
  }
}

/** Refuses the answers that a new record would refuse, and stores nothing. For a record that is made later. */
export function checkNewValues(ctx: ServiceContext, moduleKey: CustomFieldModuleKey, values: unknown): void {
  if (values !== undefined) checkedChanges(ctx, moduleOf(moduleKey), '', values, { creating: true });
}

function checkedChanges(
  ctx: ServiceContext,
  module: ReturnType<typeof moduleOf>,
  key: string,
  values: unknown,
  { creating }: SaveOptions,
) {
  const viewer = requireUser(ctx);
  const sent = values ?? {};
  if (!isPlainObject(sent)) {
    throw invalid(msg('errors.custom_fields.custom_fields_arrived_shape_could_not'));
  }
  if (!may(ctx, module.viewPermission)) {
    if (Object.values(sent).every((value) => isEmptyValue(value))) return [];
    throw cannotSee(module);
  }

  const fields = new Map(definitionsOf(ctx.db, module).map((field) => [field.field_key, field]));
  if (fields.size === 0 && Object.keys(sent).length === 0) return [];
  const rows = answerRows(ctx, module, key);
  const stored = (field: CustomFieldDefinition) => {
    const row = rows.get(field.uuid);
    return row && !row.deleted_at ? readValue(field, row) : null;
  };
  const changes = new Map<CustomFieldDefinition, CustomFieldValue | null>();
  const failures = new Map<CustomFieldDefinition, string>();

  for (const [fieldKey, answer] of Object.entries(sent)) {
    const field = fields.get(fieldKey);
    if (!field && !wasDeleted(ctx, module.key, fieldKey)) {
      throw invalid(
        msg('errors.custom_fields.there_no_custom_field_fieldkey_mod', {
          fieldKey,
          mod_label: labelOf(module),
        }),
        STALE_FIELDS,
      );
    }
    if (!field?.is_active) continue;
    if (!canSeeField(field, viewer)) throw cannotChange(field);
    const { value, error } = checkCustomValue(field, answer);
    if (error) {
      failures.set(field, error);
      continue;
    }
    if (JSON.stringify(value) === JSON.stringify(stored(field))) continue;
    if (!canEditField(field, viewer)) throw cannotChange(field);
    changes.set(field, value);
  }

  for (const field of fields.values()) {
    if (!field.is_active || !canEditField(field, viewer)) continue;
    let value = changes.has(field) ? changes.get(field) : stored(field);
    if (creating && !Object.hasOwn(sent, field.field_key) && isEmptyValue(value, field.field_type)) {
      const usual = checkCustomValue(field, field.config.default_value).value;
      if (!isEmptyValue(usual, field.field_type)) {
        value = usual;
        changes.set(field, usual);
      }
    }
    if (field.config.required && !failures.has(field) && isEmptyValue(value, field.field_type)) {
      failures.set(field, field.field_type === 'checkbox' ? MUST_TICK : REQUIRED);
    }
  }

  if (failures.size > 0) throw refusal([...failures].map(([field, error]) => ({ field, error })));
  return [...changes].map(([field, value]) => ({ field, value, row: rows.get(field.uuid) }));
}

/** A form that was open when its field was deleted still sends the answer. */
function wasDeleted(ctx: ServiceContext, module: string, key: string): boolean {
  return (
    ctx.db
      .prepare('SELECT 1 FROM custom_field_definitions WHERE module = ? AND field_key = ?')
      .get(module, key) !== undefined
  );
}

export function cannotChange(field: CustomFieldDefinition): AppError {
  const message = msg('errors.custom_fields.you_do_not_permission_change_def', { def_label: field.label });
  return new AppError('forbidden', message, STALE_FIELDS, 403);
}

/** Tells every failed field at once: the form marks each, and the sentence stands for callers that show only that. */
function refusal(failures: Failure[]): AppError {
  const [first] = failures as [Failure];
  const onlyMissing = failures.every(({ error }) => error === REQUIRED || error === MUST_TICK);
  const told = { field: first.field.label, answer_problem: first.error };
  const message = onlyMissing
    ? msg('errors.custom_fields.fill_in', {
        fields: failures.map(({ field }) => `“${field.label}”`).join(', '),
      })
    : failures.length > 1
      ? msg('errors.custom_fields.answer_refused_and_more', { ...told, count: failures.length - 1 })
      : msg('errors.custom_fields.answer_refused', told);
  const errors = Object.fromEntries(failures.map(({ field, error }) => [field.field_key, error]));
  return invalid(message, { custom_fields: errors });
}
