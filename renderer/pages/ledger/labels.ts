import type { JournalEntry } from '../../../main/services/ledger/records.ts';
import type { Translator } from '../../../shared/i18n/translator.ts';
import { money } from '../../core/formatting.ts';

export function accountLabel({ code, name }: { code: string; name: string }): string {
  return `${code} · ${name}`;
}

export function accountType({ tk }: Translator, type: string): string {
  return tk(`finance.accounts.type.${type}`, undefined, type);
}

/** Where an entry came from: "sale #42". */
export function entrySource(
  { t, tk }: Translator,
  { reference_type, reference_id }: Pick<JournalEntry, 'reference_type' | 'reference_id'>,
): string {
  if (!reference_type) return t('finance.ledger.manual');
  const type = tk(
    `finance.ledger.reference.${reference_type}`,
    undefined,
    reference_type.replaceAll('_', ' '),
  );
  return reference_id ? t('finance.ledger.reference_with_id', { type, id: String(reference_id) }) : type;
}

/** A debit or a credit: the side that a line does not use stays empty. */
export function sideAmount(amount: number): string {
  return amount === 0 ? '' : money(amount);
}
