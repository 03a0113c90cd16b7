import {
  buildLineModifiers,
  type LineModifier,
  type ModifierGroup,
  modifierProblemText,
} from '../../../../shared/catalogue/modifiers.ts';
import { msg } from '../../../../shared/i18n/descriptor.ts';
import { englishOf } from '../../../../shared/i18n/english.ts';
import type { ServiceContext } from '../../../context.ts';
import { invalid } from '../../../errors.ts';
import { listGroups } from './groups.ts';

/** The first problem of a choice of options, in English; null when there is none. */
function modifierProblem(groups: readonly ModifierGroup[], optionIds: readonly number[]): string | null {
  const problem = modifierProblemText(groups, optionIds);
  return problem && englishOf(problem);
}

/** A modifier as a till or a table order sends it. Only the choice is trusted, not the price. */
export type SentModifier = { name: string; price?: number | null; option_id?: number | null };

const LONGEST_INSTRUCTION = 100;

/**
 * Validates a line's modifiers and prices them from the menu. Missing choices are refused only with `enforce`;
 * choices that contradict the menu always are.
 */
export function resolveModifiers(
  ctx: ServiceContext,
  product: { id: number; name: string },
  sent: readonly SentModifier[],
  { enforce }: { enforce: boolean },
): LineModifier[] {
  const groups = listGroups(ctx, { productId: product.id, activeOnly: true });
  const offered = groups.flatMap((group) => group.options);
  const product_name = product.name;
  const chosen: number[] = [];
  const instructions: LineModifier[] = [];
  for (const { name: m_name, price, option_id } of sent) {
    const name = m_name.trim();
    const option =
      offered.find(({ id }) => id === option_id) ??
      offered.find((known) => known.name.trim().toLowerCase() === name.toLowerCase());
    if (option) chosen.push(option.id);
    else if (option_id) {
      throw invalid(msg('errors.modifiers.product_name_m_name_no_longer', { product_name, m_name }));
    } else if (name && !price) instructions.push({ name: name.slice(0, LONGEST_INSTRUCTION), price: 0 });
    else throw invalid(msg('errors.modifiers.product_name_m_name_not_offered', { product_name, m_name }));
  }

  const rules = enforce ? groups : groups.map((group) => ({ ...group, min_select: 0 }));
  const problem = modifierProblem(rules, chosen);
  if (problem) {
    const text = { product_name, problem };
    throw invalid(msg('errors.modifiers.product_name_problem', text));
  }
  const options = new Map(offered.map((option) => [option.id, option]));
  return [
    ...buildLineModifiers(groups, chosen).map((modifier) => {
      const { ingredient_product_id, ingredient_quantity } = options.get(modifier.option_id!)!;
      const uses = ingredient_product_id && ingredient_quantity > 0;
      return uses ? { ...modifier, ingredient_product_id, ingredient_quantity } : modifier;
    }),
    ...instructions,
  ];
}
