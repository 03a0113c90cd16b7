import {
  type CustomFieldValues,
  canEditField,
  canSeeField,
} from '../../../shared/customFields/definition.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import { notFound, requireUser } from '../../errors.ts';
import { definitionsOf, moduleOf, requireView } from './kinds.ts';
import type { FormField } from './records.ts';
import { type AnswerRow, readValue } from './storage.ts';

/** The fields that a form of this kind shows to the person who asks. */
export function formFields(ctx: ServiceContext, moduleKey: string): FormField[] {
  const module = moduleOf(moduleKey);
  requireView(ctx, module);
  const viewer = requireUser(ctx);
  return definitionsOf(ctx.db, module)
    .filter((field) => field.is_active && canSeeField(field, viewer))
    .map((field) => ({ ...field, editable: canEditField(field, viewer) }));
}

/** The answers that the person may see, by record key; every key asked for is there. */
export function valuesForMany(
  ctx: ServiceContext,
  moduleKey: string,
  recordKeys: readonly (string | number | null | undefined)[],
): Record<string, CustomFieldValues> {
  const fields = new Map(formFields(ctx, moduleKey).map((field) => [field.uuid, field]));
  const answers = new Map(recordKeys.flatMap((key) => (key ? [[String(key), newAnswers()]] : [])));
  if (fields.size > 0 && answers.size > 0) {
    for (const row of liveAnswers(ctx, moduleKey, [...answers.keys()])) {
      const field = fields.get(row.definition_uuid);
      const value = field && readValue(field, row);
      if (field && value !== null && value !== undefined)
        answers.get(row.record_key)?.set(field.field_key, value);
    }
  }
  return Object.fromEntries([...answers].map(([key, values]) => [key, Object.fromEntries(values)]));
}

const newAnswers = () => new Map<string, NonNullable<CustomFieldValues[string]>>();

/** One statement for any number of records: a page of a list, or all of an export. */
function liveAnswers(ctx: ServiceContext, moduleKey: string, keys: string[]): AnswerRow[] {
  return ctx.db
    .prepare<AnswerRow>(
      `SELECT * FROM custom_field_values
       WHERE module = ? AND deleted_at IS NULL AND record_key IN (SELECT value FROM json_each(?))`,
    )
    .all(moduleKey, JSON.stringify(keys));
}

export function valuesFor(
  ctx: ServiceContext,
  moduleKey: string,
  key: string | number | null | undefined,
): CustomFieldValues {
  return valuesForMany(ctx, moduleKey, [key])[String(key)] ?? {};
}

/** What the answers of the record with this id are kept under. */
export function recordKey(ctx: ServiceContext, moduleKey: string, id: number): string {
  const { key: table, keyColumn } = moduleOf(moduleKey);
  const row = ctx.db
    .prepare<{ key: string | number | null }>(`SELECT ${keyColumn} AS key FROM ${table} WHERE id = ?`)
    .get(id);
  if (!row?.key) throw notFound(msg('errors.missing.item'));
  return String(row.key);
}
