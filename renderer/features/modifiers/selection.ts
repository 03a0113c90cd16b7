import {
  defaultOptionIds,
  type LineModifier,
  type ModifierGroup,
} from '../../../shared/catalogue/modifiers.ts';

/** Exactly one option must be chosen. */
export const isSingleChoice = (group: ModifierGroup) => group.min_select === 1 && group.max_select === 1;

export const countChosen = (group: ModifierGroup, chosen: readonly number[]) =>
  group.options.filter((option) => chosen.includes(option.id)).length;

/** A group of one is never full: another option takes the place of the chosen one. */
export const isFull = (group: ModifierGroup, chosen: readonly number[]) =>
  group.max_select > 1 && countChosen(group, chosen) >= group.max_select;

/** The chosen options of all groups after a press on one option. */
export function toggleOption(group: ModifierGroup, chosen: readonly number[], id: number): readonly number[] {
  if (chosen.includes(id)) return isSingleChoice(group) ? chosen : chosen.filter((other) => other !== id);
  if (group.max_select === 1) {
    return [...chosen.filter((other) => !group.options.some((option) => option.id === other)), id];
  }
  return isFull(group, chosen) ? chosen : [...chosen, id];
}

/**
 * What the sheet opens with: a line's stored modifiers, or the defaults for a new line. An option that is no longer
 * offered is dropped, since checkout would refuse it; free-text instructions are kept.
 */
export function initialSelection(
  groups: readonly ModifierGroup[],
  stored?: readonly LineModifier[] | null,
): { chosen: readonly number[]; instructions: LineModifier[] } {
  if (!stored) return { chosen: defaultOptionIds(groups), instructions: [] };
  const offered = groups.flatMap((group) => group.options);
  const plain = (name: string) => name.trim().toLowerCase();
  const chosen = new Set<number>();
  const instructions: LineModifier[] = [];
  for (const modifier of stored) {
    const option =
      offered.find(({ id }) => id === modifier.option_id) ??
      offered.find(({ name }) => plain(name) === plain(modifier.name));
    if (option) chosen.add(option.id);
    else if (!modifier.option_id) instructions.push(modifier);
  }
  return { chosen: [...chosen], instructions };
}
