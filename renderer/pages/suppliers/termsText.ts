/*
 * Words a supplier's payment terms: 0 days reads as on delivery, 30 as a count of days.
 */
import { currentT } from '../../core/language.ts';

export function termsText({ credit_days }: { credit_days: number }): string {
  const { t } = currentT();
  return credit_days === 0
    ? t('purchasing.suppliers.on_delivery')
    : t('purchasing.days', { count: credit_days });
}
