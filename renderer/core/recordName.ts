import type { Translator } from '../../shared/i18n/translator.ts';

/** What a stored record is called, by the name of its kind or table: "cash_shift" is "cash shift". */
export function recordName(translator: Pick<Translator, 'tk'>, kind: string): string {
  return translator.tk(`common.record_name.${kind}`, undefined, kind.replaceAll('_', ' '));
}
