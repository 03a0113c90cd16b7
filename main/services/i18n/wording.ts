import { createHash } from 'node:crypto';
import { msg } from '../../../shared/i18n/descriptor.ts';
import { isKnownKey } from '../../../shared/i18n/english.ts';
import { isLanguageCode, primaryTag } from '../../../shared/i18n/languages.ts';
import { messageProblem } from '../../../shared/i18n/syntax.ts';
import type { OverrideMap } from '../../../shared/i18n/translator.ts';
import type { ServiceContext } from '../../context.ts';
import type { NodeSqliteDriver } from '../../db/driver.ts';
import { insertRow, updateRow } from '../../db/rows.ts';
import { now } from '../../db/time.ts';
import { invalid, requireUser } from '../../errors.ts';
import { assertNotSpoilt, importRows } from '../../platform/importRows.ts';
import { audit } from '../audit/audit.ts';
import type { WordingRow } from './records.ts';

/** The longest wording of one message, in UTF-16 code units. */
const MAX_TEXT = 4000;

export type WordingInput = { lang: string; key: string; text?: string | null; reviewed?: boolean };

/** The same on every till, so that two that word the same message write the same record. */
export function stableUuid(lang: string, key: string): string {
  const hex = createHash('sha1')
    .update(['zorvaline.translation', lang, key].join('\0'), 'utf8')
    .digest('hex');
  const variant = ((Number.parseInt(hex.charAt(16), 16) & 3) | 8).toString(16);
  return [
    hex.slice(0, 8),
    hex.slice(8, 12),
    `5${hex.slice(13, 16)}`,
    variant + hex.slice(17, 20),
    hex.slice(20, 32),
  ].join('-');
}

/**
 * The shop's wording as translators take it, of every language or of those named. English comes along, for every
 * language falls back to it, and so does the primary language of a regional one.
 */
export function overrideMap(db: NodeSqliteDriver, langs: readonly string[] = []): OverrideMap {
  const wanted = new Set([...langs, ...langs.map(primaryTag), 'en']);
  const rows = db
    .prepare<{ lang: string; message_key: string; text: string }>(
      `SELECT lang, message_key, text FROM translation_overrides
       WHERE deleted_at IS NULL AND text <> ''
         AND (? OR lang IN (SELECT value FROM json_each(?)))`,
    )
    .all(langs.length === 0, JSON.stringify([...wanted]));
  const byLang = Map.groupBy(rows, (row) => row.lang);
  return Object.fromEntries(
    [...byLang].map(([lang, texts]) => [
      lang,
      Object.fromEntries(texts.map((row) => [row.message_key, row.text])),
    ]),
  );
}

export function listOverrides(ctx: ServiceContext, lang: string): WordingRow[] {
  return selectWording(ctx, lang);
}

/** The wording of a language, or of one of its messages. */
function selectWording(ctx: ServiceContext, lang: string, ...keys: [] | [string]): WordingRow[] {
  return ctx.db
    .prepare<Omit<WordingRow, 'reviewed'> & { reviewed: number }>(
      `SELECT o.lang, o.message_key AS key, o.text, o.reviewed, o.updated_by, o.updated_at,
              u.full_name AS updated_by_name
       FROM translation_overrides o LEFT JOIN users u ON u.id = o.updated_by
       WHERE o.lang = ? ${keys.length > 0 ? 'AND o.message_key = ?' : ''} AND o.deleted_at IS NULL
       ORDER BY o.message_key`,
    )
    .all(lang, ...keys)
    .map((row) => ({ ...row, reviewed: row.reviewed === 1 }));
}

export function checkLanguage(code: string): void {
  if (!isLanguageCode(code)) throw invalid(msg('errors.translations.bad_language', { code }));
}

type StoredWording = { id: number; text: string | null; reviewed: number; deleted_at: string | null };

/**
 * Words one message for the shop, or only marks it as reviewed. Without either its wording is cleared, and the
 * answer is null; the row stays and is taken up again by the next wording.
 */
export function saveOverride(ctx: ServiceContext, input: WordingInput): WordingRow | null {
  return ctx.db.transaction(() => {
    writeOverride(ctx, input);
    return selectWording(ctx, input.lang, input.key)[0] ?? null;
  });
}

function writeOverride(
  ctx: ServiceContext,
  { lang, key, ...input }: WordingInput,
  options: { audit?: boolean } = {},
): void {
  const user = requireUser(ctx);
  checkLanguage(lang);
  if (!isKnownKey(key)) throw invalid(msg('errors.translations.unknown_key', { key }));
  const text = input.text?.trim() ? input.text : null;
  if (text !== null && text.length > MAX_TEXT) throw invalid(msg('errors.translations.too_long'));
  const problem = text === null ? null : messageProblem(text);
  if (problem) throw invalid(problem);

  ctx.db.transaction(() => {
    const row = ctx.db
      .prepare<StoredWording>(
        'SELECT id, text, reviewed, deleted_at FROM translation_overrides WHERE lang = ? AND message_key = ?',
      )
      .get(lang, key);
    const live = row?.deleted_at ? undefined : row;
    const reviewed = input.reviewed ?? live?.reviewed === 1;
    const note = (action: string, before: unknown, after: unknown) => {
      if (options.audit !== false) audit(ctx, action, 'translation', `${lang}:${key}`, before, after);
    };

    if (text === null && !reviewed) {
      if (live) {
        updateRow(ctx, 'translation_overrides', live.id, { deleted_at: now(), updated_by: user.id });
        note('translations.reset', live.text, null);
      }
      return;
    }
    const values = { text, reviewed, updated_by: user.id, deleted_at: null };
    if (row) updateRow(ctx, 'translation_overrides', row.id, values);
    else {
      const uuid = stableUuid(lang, key);
      insertRow(ctx, 'translation_overrides', { ...values, lang, message_key: key, uuid });
    }
    note('translations.saved', live ? { text: live.text, reviewed: live.reviewed === 1 } : null, {
      text,
      reviewed,
    });
  });
}

export function resetOverride(ctx: ServiceContext, lang: string, key: string): void {
  writeOverride(ctx, { lang, key, text: null, reviewed: false });
}

/** What a translation file holds: anything may stand in its columns. */
export type ImportedWording = { lang?: unknown; key?: unknown; text?: unknown; reviewed?: unknown };

/** Takes over every row that can be; the others are counted, never in the way. */
export async function importOverrides(ctx: ServiceContext, rows: readonly ImportedWording[]) {
  requireUser(ctx);
  const readable = rows.filter((row) =>
    [row.lang, row.key, row.text].every((cell) => cell === null || typeof cell !== 'object'),
  );
  const { imported } = await importRows(ctx, readable, (row) => {
    const text = asText(row.text);
    assertNotSpoilt('text', text);
    const [lang, key] = [asText(row.lang).trim(), asText(row.key).trim()];
    writeOverride(ctx, { lang, key, text, reviewed: truthy(row.reviewed) }, { audit: false });
  });
  const result = { imported, skipped: rows.length - imported };
  audit(ctx, 'translations.imported', 'translation', null, null, result);
  return result;
}

function asText(value: unknown): string {
  return value === null || value === undefined ? '' : String(value);
}

function truthy(value: unknown): boolean {
  return (
    value === true || value === 1 || (typeof value === 'string' && /^\s*(1|true|yes|y)\s*$/i.test(value))
  );
}
