/*
 * Turns a rule's minimum and maximum into one translated phrase by taking the first case that
 * fits, where a maximum of 0 means no upper limit.
 */
import type { ModifierRule } from '../../../shared/catalogue/modifiers.ts';
import type { Translator } from '../../../shared/i18n/translator.ts';

/** How many answers a question of the menu takes, in words. */
export function groupRuleLabel(
  { t }: Translator,
  { min_select: min, max_select: max }: ModifierRule,
): string {
  // Has to come before the range, or 2 and 2 would read as a range from 2 to 2.
  if (max > 0 && max === min) return t('products.modifiers.rule.exactly', { count: min });
  if (min > 0 && max > 0) return t('products.modifiers.rule.range', { min, max });
  if (min > 0) return t('products.modifiers.rule.at_least', { count: min });
  if (max === 1) return t('products.modifiers.rule.optional_one');
  if (max > 0) return t('products.modifiers.rule.optional_up_to', { count: max });
  return t('products.modifiers.rule.optional');
}
