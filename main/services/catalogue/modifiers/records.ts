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
  /** The name of the unit that the quantity was entered in. */
  ingredient_unit: string | null;
  ingredient_quantity_in_unit: number;
};

type GroupWithOptions = Tables['modifier_groups'] & { options: ListedOption[] };

/** A modifier group with its options and its products. */
export type ListedGroup = GroupWithOptions & { product_ids: number[] };

/** What a till needs: the groups that have options, and each product's group ids in order. */
export type ModifierMenu = { groups: GroupWithOptions[]; products: Record<number, number[]> };
