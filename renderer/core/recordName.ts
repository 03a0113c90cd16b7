import { primaryTag } from '../../shared/i18n/languages.ts';
import type { Translator } from '../../shared/i18n/translator.ts';

/** What a stored record is called, by the name of its kind or table: "cash_shift" is "cash shift". */
export function recordName(translator: Pick<Translator, 'tk'>, kind: string): string {
  return translator.tk(`common.record_name.${kind}`, undefined, kind.replaceAll('_', ' '));
}

type Speaker = Pick<Translator, 'lang' | 'tk' | 'has'>;

/** A field of a record, by its column's name. In English that name is shown as it is. */
export function fieldName(translator: Speaker, field: string): string {
  const known = primaryTag(translator.lang) !== 'en' && knownFieldName(translator, field);
  return known || field.replaceAll('_', ' ');
}

/** What a field is called in a sentence; undefined where the reader's language has no name for it. */
export function knownFieldName({ lang, tk, has }: Speaker, field: string): string | undefined {
  const record = field.replace(/_id$/, '');
  if (primaryTag(lang) === 'en') return record.replaceAll('_', ' ');
  const keys = [`common.field_name.${field}`, `reports.column.${record}`, `common.record_name.${record}`];
  const key = keys.find(has);
  return key && tk(key);
}
