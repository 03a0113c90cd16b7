import type { Tables } from '../../../db/tables.ts';

/** What the channels of the menu options answer. */
export interface ModifierAnswers {
  'restaurant.modifierGroups': ListedGroup[];
  'restaurant.saveModifierGroup': ListedGroup[];
  'restaurant.deleteModifierGroup': ListedGroup[];
  'restaurant.saveModifierGroupOrder': ListedGroup[];
  'restaurant.modifierMenu': ModifierMenu;
  'restaurant.productModifierGroups': ListedGroup[];
  'restaurant.setProductModifierGroups': ListedGroup[];
}

export type ListedOption = Tables['modifier_options'] & {
  ingredient_name: string | null;
  /** What the unit is called in which the quantity was entered. */
  ingredient_unit: string | null;
  ingredient_quantity_in_unit: number;
};

type GroupWithOptions = Tables['modifier_groups'] & { options: ListedOption[] };

/** A question that products ask when they are sold, with its answers. */
export type ListedGroup = GroupWithOptions & { product_ids: number[] };

/** All that a till needs to ask: the groups with something to offer, and which ones each product asks, in order. */
export type ModifierMenu = { groups: GroupWithOptions[]; products: Record<number, number[]> };
