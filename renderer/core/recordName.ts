import { primaryTag } from '../../shared/i18n/languages.ts';
import type { Translator } from '../../shared/i18n/translator.ts';

/** What a stored record is called, by the name of its kind or table: "cash_shift" is "cash shift". */
export function recordName(translator: Pick<Translator, 'tk'>, kind: string): string {
  return translator.tk(`common.record_name.${kind}`, undefined, kind.replaceAll('_', ' '));
}

/** A field of a record, by its column's name. In English that name is shown as it is. */
export function fieldName({ lang, tk }: Pick<Translator, 'lang' | 'tk'>, field: string): string {
  const name = field.replaceAll('_', ' ');
  return primaryTag(lang) === 'en' ? name : tk(`reports.column.${field}`, undefined, name);
}
