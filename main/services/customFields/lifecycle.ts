import type { CustomFieldFile } from '../../../shared/customFields/definition.ts';
import { CUSTOM_FILE_NAME } from '../../../shared/customFields/files.ts';
import { type CustomFieldModuleKey, customFieldModule } from '../../../shared/customFields/modules.ts';
import type { ServiceContext } from '../../context.ts';
import type { NodeSqliteDriver } from '../../db/driver.ts';
import { updateRow } from '../../db/rows.ts';
import { now } from '../../db/time.ts';
import { requireUser } from '../../errors.ts';
import { parseJson } from '../../json.ts';
import { uploads } from '../media/uploads.ts';
import { recordKey } from './answers.ts';
import { definitionsOf, moduleOf } from './kinds.ts';
import { type AnswerColumns, type AnswerRow, answerRows, NO_ANSWER, writeColumns } from './storage.ts';

/**
 * Blanks every answer of a record that is erased, and deletes its stored documents with them, also those that were
 * replaced. The caller has tested the right to do so and writes the audit entry.
 */
export function purgeRecord(ctx: ServiceContext, moduleKey: CustomFieldModuleKey, key: string): number {
  requireUser(ctx);
  return eraseAnswers(ctx, moduleKey, key);
}

/** The same for a record that was erased on another computer: this one may hold documents and newer answers of it. */
export function eraseAnswers(ctx: ServiceContext, moduleKey: CustomFieldModuleKey, key: string): number {
  const rows = [...answerRows(ctx, moduleOf(moduleKey), key).values()];
  const given = rows.filter((row) => !row.deleted_at);
  for (const row of given) updateRow(ctx, 'custom_field_values', row.id, { ...NO_ANSWER, deleted_at: now() });
  removeFiles(ctx, rows);
  return given.length;
}

/**
 * Deletes the answers and documents of a record that is removed from this computer only. Elsewhere it can still be
 * restored, so no other computer hears of it.
 */
export function dropAnswers(ctx: ServiceContext, table: string, id: number): void {
  const module = customFieldModule(table);
  if (!module) return;
  const key = recordKey(ctx, module.key, id);
  removeFiles(ctx, [...answerRows(ctx, module, key).values()]);
  ctx.db.prepare('DELETE FROM custom_field_values WHERE module = ? AND record_key = ?').run(module.key, key);
}

/** For a record that is restored: another computer may have deleted it for good, with its answers. */
export function sendAnswers(ctx: ServiceContext, table: string, id: number): void {
  const module = customFieldModule(table);
  if (!module) return;
  for (const row of answerRows(ctx, module, recordKey(ctx, module.key, id)).values())
    if (!row.deleted_at) updateRow(ctx, 'custom_field_values', row.id, {});
}

function removeFiles(ctx: ServiceContext, rows: readonly AnswerRow[]): void {
  for (const { value_json, earlier_files } of rows) {
    const answer = parseJson(value_json) as Partial<CustomFieldFile> | null | undefined;
    const earlier = parseJson(earlier_files);
    for (const file of [answer?.file, ...(Array.isArray(earlier) ? earlier : [])]) {
      if (typeof file === 'string' && CUSTOM_FILE_NAME.test(file))
        ctx.db.afterCommit(() => removeUnnamed(ctx.db, file));
    }
  }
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
