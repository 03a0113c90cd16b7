/*
 * Turns answers to custom fields into rows of `custom_field_values` and back. The type of a field
 * picks the one value column that holds its answer, and the other two stay null. `saveValues`
 * fetches a record's rows once with `answerRows`, reads them through `readValue` to see what
 * changed, and passes each change with its row, if there is one, to `writeValue`.
 */
import { isEmptyValue } from '../../../shared/customFields/answers.ts';
import type { CustomFieldDefinition, CustomFieldValue } from '../../../shared/customFields/definition.ts';
import type { CustomFieldModule } from '../../../shared/customFields/modules.ts';
import { customFieldTypeInfo } from '../../../shared/customFields/types.ts';
import type { ServiceContext } from '../../context.ts';
import { uuidOf } from '../../db/links.ts';
import { insertRow, updateRow } from '../../db/rows.ts';
import type { Tables } from '../../db/tables.ts';
import { now } from '../../db/time.ts';
import { parseJson } from '../../json.ts';
import { stableUuid } from './stableUuid.ts';

export type AnswerRow = Tables['custom_field_values'];
export type AnswerColumns = Pick<AnswerRow, 'value_text' | 'value_number' | 'value_json'>;

/**
 * Spread beneath each write, so that a value left in another column by an earlier type of the
 * field is cleared.
 */
export const NO_ANSWER: AnswerColumns = { value_text: null, value_number: null, value_json: null };

/**
 * A type that `customFieldTypeInfo` does not know is kept as text.
 */
const storageOf = (field: CustomFieldDefinition) => customFieldTypeInfo(field.field_type)?.storage ?? 'text';

/** The answer in a row, by the field's type as it is now. */
export function readValue(field: CustomFieldDefinition, row: AnswerColumns): CustomFieldValue | null {
  switch (storageOf(field)) {
    case 'number':
      if (row.value_number === null) return null;
      // `columnsFor` stores a tick as 1 and its absence as 0, so these two types are turned back
      // into booleans here.
      return field.field_type === 'checkbox' || field.field_type === 'toggle'
        ? row.value_number !== 0
        : row.value_number;
    case 'json':
      return (parseJson(row.value_json) ?? null) as CustomFieldValue | null;
    default:
      return row.value_text;
  }
}

function columnsFor(field: CustomFieldDefinition, value: CustomFieldValue): AnswerColumns {
  switch (storageOf(field)) {
    case 'number':
      return { ...NO_ANSWER, value_number: Number(value) };
    case 'json':
      return { ...NO_ANSWER, value_json: JSON.stringify(value) };
    default:
      return { ...NO_ANSWER, value_text: String(value) };
  }
}

/**
 * Keyed by the field's uuid. Rows marked as deleted are included: callers must test `deleted_at`,
 * and `writeValue` needs such a row to fill it again instead of inserting a second.
 */
export function answerRows(
  ctx: ServiceContext,
  module: CustomFieldModule,
  key: string,
): Map<string, AnswerRow> {
  const rows = ctx.db
    .prepare<AnswerRow>('SELECT * FROM custom_field_values WHERE module = ? AND record_key = ?')
    .all(module.key, key);
  return new Map(rows.map((row) => [row.definition_uuid, row]));
}

/** Writes one answer; an empty one leaves its row behind, marked as deleted, so that the other devices hear of it. */
export function writeValue(
  ctx: ServiceContext,
  module: CustomFieldModule,
  field: CustomFieldDefinition,
  key: string,
  value: CustomFieldValue | null,
  row: AnswerRow | undefined,
): void {
  if (value === null || isEmptyValue(value)) {
    // Emptying an answer that has no row, or whose row is already marked, writes nothing.
    if (row && !row.deleted_at)
      writeColumns(ctx, module, field, key, { ...NO_ANSWER, deleted_at: now() }, row);
  } else {
    writeColumns(ctx, module, field, key, { ...columnsFor(field, value), deleted_at: null }, row);
  }
}

export function writeColumns(
  ctx: ServiceContext,
  module: CustomFieldModule,
  field: CustomFieldDefinition,
  key: string,
  columns: AnswerColumns & { deleted_at: string | null },
  row: AnswerRow | undefined,
): void {
  const uuid = answerUuid(ctx, module, field, key);
  if (!row) {
    const answer = { definition_uuid: field.uuid, module: module.key, record_key: key, uuid };
    insertRow(ctx, 'custom_field_values', { ...answer, ...columns });
    return;
  }
  // The category may have got its uuid from another device since it was answered.
  if (module.key === 'expense_categories' && row.uuid !== uuid) {
    updateRow(ctx, 'custom_field_values', row.id, { uuid }, false);
  }
  updateRow(ctx, 'custom_field_values', row.id, columns);
}

/** Expense categories are answered under their local id, which differs between devices. */
function answerUuid(
  ctx: ServiceContext,
  module: CustomFieldModule,
  field: CustomFieldDefinition,
  key: string,
): string {
  // A category without a uuid falls back to its local id. Once it has one, the result differs, and
  // `writeColumns` corrects the stored uuid.
  const identity = module.key === 'expense_categories' ? uuidOf(ctx.db, module.key, Number(key)) : null;
  return stableUuid('value', field.uuid, identity ?? key);
}
