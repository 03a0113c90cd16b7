import type { CustomFieldFile } from '../../../shared/customFields/definition.ts';
import { CUSTOM_FILE_NAME } from '../../../shared/customFields/files.ts';
import type { CustomFieldModuleKey } from '../../../shared/customFields/modules.ts';
import type { ServiceContext } from '../../context.ts';
import type { NodeSqliteDriver } from '../../db/driver.ts';
import { updateRow } from '../../db/rows.ts';
import { now } from '../../db/time.ts';
import { requireUser } from '../../errors.ts';
import { parseJson } from '../../json.ts';
import { uploads } from '../media/uploads.ts';
import { definitionsOf, moduleOf } from './kinds.ts';
import { type AnswerColumns, answerRows, NO_ANSWER, writeColumns } from './storage.ts';

/**
 * Blanks every answer of a record that is erased, and deletes its stored documents with them. The caller has
 * tested the right to do so and writes the audit entry.
 */
export function purgeRecord(ctx: ServiceContext, moduleKey: CustomFieldModuleKey, key: string): number {
  requireUser(ctx);
  const rows = [...answerRows(ctx, moduleOf(moduleKey), key).values()].filter((row) => !row.deleted_at);
  for (const row of rows) {
    updateRow(ctx, 'custom_field_values', row.id, { ...NO_ANSWER, deleted_at: now() });
    const file = storedFile(row.value_json);
    if (file) ctx.db.afterCommit(() => removeUnnamed(ctx.db, file));
  }
  return rows.length;
}

function storedFile(json: string | null): string | null {
  const answer = parseJson(json) as Partial<CustomFieldFile> | null | undefined;
  return typeof answer?.file === 'string' && CUSTOM_FILE_NAME.test(answer.file) ? answer.file : null;
}

/** Records that were merged can name one file. */
function removeUnnamed(db: NodeSqliteDriver, file: string): void {
  const named = db
    .prepare('SELECT 1 FROM custom_field_values WHERE deleted_at IS NULL AND instr(value_json, ?) > 0')
    .get(file);
  if (!named) uploads().remove(file);
}

/**
 * For a record that is merged into another: gives that one the answers it lacks, and tells which fields both
 * had answered differently. The source keeps its answers.
 */
export function copyMissingValues(
  ctx: ServiceContext,
  moduleKey: CustomFieldModuleKey,
  fromKey: string,
  toKey: string,
): { copied: string[]; differing: string[] } {
  const copied: string[] = [];
  const differing: string[] = [];
  if (!fromKey || !toKey || fromKey === toKey) return { copied, differing };
  const module = moduleOf(moduleKey);
  const [from, to] = [answerRows(ctx, module, fromKey), answerRows(ctx, module, toKey)];
  for (const field of definitionsOf(ctx.db, module)) {
    const [source, target] = [from.get(field.uuid), to.get(field.uuid)];
    if (!source || source.deleted_at) continue;
    if (target && !target.deleted_at) {
      if (!sameAnswer(source, target)) differing.push(field.field_key);
      continue;
    }
    const { value_text, value_number, value_json } = source;
    const columns = { value_text, value_number, value_json, deleted_at: null };
    writeColumns(ctx, module, field, toKey, columns, target);
    copied.push(field.field_key);
  }
  return { copied, differing };
}

function sameAnswer(one: AnswerColumns, other: AnswerColumns): boolean {
  return (
    one.value_text === other.value_text &&
    one.value_number === other.value_number &&
    one.value_json === other.value_json
  );
}
