/*
 * Writes wording rows to a CSV or JSON file and reads either form back into rows of the same four
 * fields. Reading goes by the content as well as the name, and fills gaps with defaults without
 * judging the values.
 */
import type { WordingRow } from '../../../../main/services/i18n/records.ts';
import { BYTE_ORDER_MARK, csvField } from '../../../../shared/csvField.ts';
import { escapeFormula } from '../../../../shared/csvFormulas.ts';
import { parseCsv } from '../../../../shared/parseCsv.ts';
import { readTextFile } from '../../../core/textFile.ts';

/** The file in which a shop's own wording of one language is exported and imported. */

const FORMAT = 'zorvaline-translations';

export type ExchangeForm = 'csv' | 'json';
export type ExchangeRow = Pick<WordingRow, 'lang' | 'key' | 'text' | 'reviewed'>;

export function writeExchangeFile(lang: string, rows: readonly ExchangeRow[], form: ExchangeForm): File {
  const name = `${FORMAT}-${lang}.${form}`;
  if (form === 'json') {
    // Copying the four fields keeps out others that the passed rows may carry.
    const plain = rows.map(({ lang, key, text, reviewed }) => ({ lang, key, text, reviewed }));
    return new File([JSON.stringify({ format: FORMAT, version: 1, rows: plain }, null, 2)], name, {
      type: 'application/json',
    });
  }
  // The formula escape comes first, so that the CSV quoting covers its result.
  const lines = rows.map(({ lang, key, text, reviewed }) =>
    [lang, key, text ?? '', reviewed ? '1' : '0'].map((cell) => csvField(escapeFormula(cell))).join(','),
  );
  // The byte order mark lets spreadsheet programs recognise UTF-8.
  return new File([BYTE_ORDER_MARK, ['lang,key,text,reviewed', ...lines].join('\n')], name, {
    type: 'text/csv',
  });
}

/** Rows that name no language get `lang`. The main process decides which rows are fit to import. */
export async function readExchangeFile(file: File, lang: string) {
  const text = await readTextFile(file);
  // Text that starts with a bracket or brace counts as JSON whatever its name.
  if (!/\.json$/i.test(file.name) && !/^\s*[[{]/.test(text)) {
    return parseCsv(text).map((row) => ({
      lang: row.lang || lang,
      key: row.key,
      text: row.text ?? null,
      reviewed: row.reviewed,
    }));
  }
  // Broken JSON throws here, and the caller has to handle it.
  const parsed: unknown = JSON.parse(text);
  const rows = Array.isArray(parsed) ? parsed : fieldsOf(parsed).rows;
  return (Array.isArray(rows) ? rows : []).map(fieldsOf).map((row) => ({
    lang: row.lang ?? lang,
    key: row.key ?? '',
    text: row.text ?? null,
    reviewed: row.reviewed,
  }));
}

/**
 * Null counts as an object too, but spreading it gives `{}`, so a null row ends up with an empty
 * key.
 */
function fieldsOf(value: unknown): Record<string, unknown> {
  return typeof value === 'object' ? { ...value } : {};
}
