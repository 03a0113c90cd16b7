import { type MessageDescriptor, msg } from '../i18n/descriptor.ts';

/** One chosen option, as cart, sale and order lines carry it. */
export type LineModifier = {
  name: string;
  /** Added to one unit, in minor units; 0 for a free choice. */
  price: number;
  group_id?: number | null;
  /** Missing for an instruction typed at the till. */
  option_id?: number | null;
  group_name?: string | null;
  ingredient_product_id?: number | null;
  ingredient_quantity?: number | null;
};

export type ModifierOption = {
  id: number;
  name: string;
  price: number;
  is_active: boolean | number;
  is_default: boolean | number;
  ingredient_product_id?: number | null;
  ingredient_quantity?: number | null;
};

export type ModifierRule = {
  min_select: number;
  /** 0 for no limit. */
  max_select: number;
  free_quantity?: number | null;
};

export type ModifierGroup = ModifierRule & { id: number; name: string; options: readonly ModifierOption[] };

const isCount = (value: number) => Number.isInteger(value) && value >= 0;

/** The first fault of a group's rule, given how many active options the group has. */
export function groupRuleProblemText(group: ModifierRule, optionCount: number): MessageDescriptor | null {
  const { min_select: min, max_select: max } = group;
  if (!isCount(min)) return msg('business.modifiers.problem.min_whole');
  if (!isCount(max)) return msg('business.modifiers.problem.max_whole');
  if (max > 0 && min > max) return msg('business.modifiers.problem.min_over_max');
  if (min > optionCount)
    return msg('business.modifiers.problem.too_few_options', { count: optionCount, min: String(min) });
  if (!isCount(group.free_quantity ?? 0)) return msg('business.modifiers.problem.free_whole');
  return null;
}

/** The first fault of a person's choice. To let too few pass, give the groups a `min_select` of 0. */
export function modifierProblemText(
  groups: readonly ModifierGroup[],
  optionIds: readonly number[],
): MessageDescriptor | null {
  const offered = new Set(groups.flatMap((group) => activeOptions(group).map((option) => option.id)));
  const chosen = new Set<number>();
  for (const id of optionIds) {
    if (chosen.has(id)) return msg('business.modifiers.problem.chosen_twice');
    if (!offered.has(id)) return msg('business.modifiers.problem.no_longer_offered');
    chosen.add(id);
  }

  for (const { name, options, min_select: min, max_select: max } of groups) {
    const count = options.filter((option) => chosen.has(option.id)).length;
    if (count < min) {
      return min === 1
        ? msg('business.modifiers.problem.choose_one', { group: name })
        : msg('business.modifiers.problem.choose_at_least', { count: min, group: name });
    }
    if (max > 0 && count > max) {
      return max === 1
        ? msg('business.modifiers.problem.only_one', { group: name })
        : msg('business.modifiers.problem.no_more_than', { count: max, group: name });
    }
  }
  return null;
}

/** The group's rule in words. */
export function groupRuleText({ min_select: min, max_select: max }: ModifierRule): MessageDescriptor {
  if (max > 0 && max === min) return msg('business.modifiers.rule.exactly', { count: min });
  if (max > 0 && min > 0) return msg('business.modifiers.rule.range', { min: String(min), max: String(max) });
  if (min > 0) return msg('business.modifiers.rule.at_least', { count: min });
  if (max === 1) return msg('business.modifiers.rule.optional_one');
  if (max > 0) return msg('business.modifiers.rule.optional_up_to', { count: max });
  return msg('business.modifiers.rule.optional');
}

/** The modifiers of a choice, priced. The choice itself is tested by `modifierProblemText`. */
export function buildLineModifiers(
  groups: readonly ModifierGroup[],
  optionIds: readonly number[],
): LineModifier[] {
  return groups.flatMap((group) => {
    const chosen = group.options.filter((option) => optionIds.includes(option.id));
    const prices = priceGroupChoices(group, chosen);
    return chosen.map((option) => ({
      name: option.name,
      price: prices.get(option.id) ?? option.price,
      group_id: group.id,
      option_id: option.id,
      group_name: group.name,
    }));
  });
}

/** What each chosen option of a group costs: the cheapest ones use up the free choices. */
function priceGroupChoices(
  group: Pick<ModifierRule, 'free_quantity'>,
  chosen: readonly Pick<ModifierOption, 'id' | 'price'>[],
): Map<number, number> {
  const free = group.free_quantity ?? 0;
  return new Map(
    [...chosen]
      .sort((a, b) => a.price - b.price || a.id - b.id)
      .map((option, i) => [option.id, i < free ? 0 : option.price]),
  );
}

/** What is ticked when the choices open for a new line. */
export function defaultOptionIds(groups: readonly ModifierGroup[]): number[] {
  return groups.flatMap((group) =>
    activeOptions(group)
      .filter((option) => option.is_default)
      .slice(0, group.max_select > 0 ? group.max_select : undefined)
      .map((option) => option.id),
  );
}

const activeOptions = (group: ModifierGroup) => group.options.filter((option) => option.is_active);

/** What the modifiers add to one unit. */
export function modifierTotal(modifiers: readonly LineModifier[] | null | undefined): number {
  // Stored lists may come from elsewhere: a price that is no number adds nothing.
  return (modifiers ?? []).reduce((sum, { price }) => sum + (Number.isFinite(price) ? price : 0), 0);
}

/** The list stored in `modifiers_json`; text that can't be read counts as none. */
export function parseModifiers(text: string | null | undefined): LineModifier[] {
  if (!text) return [];
  try {
    const stored: unknown = JSON.parse(text);
    return Array.isArray(stored) ? stored.filter(isModifier) : [];
  } catch {
    return [];
  }
}

function isModifier(value: unknown): value is LineModifier {
  return typeof value === 'object' && value !== null && 'name' in value && typeof value.name === 'string';
}

/** "Large, Extra cheese (+1.50)"; without a money formatter, the names alone. */
export function describeModifiers(
  modifiers: readonly LineModifier[],
  format?: (amount: number) => string,
): string {
  return modifiers
    .map(({ name, price }) => (format && price ? `${name} (+${format(price)})` : name))
    .join(', ');
}
