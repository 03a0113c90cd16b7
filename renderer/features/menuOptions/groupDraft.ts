/*
 * Converts a group of menu options from its stored form to the one being edited and on to the
 * input for saving. `newDraft` and `draftOf` make a draft, `draftProblem` names what is wrong with
 * it, and `inputOf` builds the input. The numbers of the rule stay text during editing. Both the
 * check and the input go through `ruleOf` and `namedRows`, so the rule and rows that were checked
 * are the ones that are sent.
 */
import type { ChannelInput } from '../../../main/ipc/schemas/index.ts';
import type { ListedGroup, ListedOption } from '../../../main/services/catalogue/modifiers/records.ts';
import { groupRuleProblemText } from '../../../shared/catalogue/modifiers.ts';
import { type MessageDescriptor, msg } from '../../../shared/i18n/descriptor.ts';
import { readNumber } from '../../../shared/typedNumbers.ts';
import type { TypedAmount } from '../../kit/index.ts';

export type Named = { id: number; name: string };

/** An option as it is being edited. */
export type OptionRow = {
  /** Tells the rows apart while they come, go and move. */
  key: string;
  /**
   * Null for an option that isn't stored yet.
   */
  id: number | null;
  name: string;
  /**
   * Null is an empty field and is saved as 0.
   */
  price: TypedAmount;
  is_default: boolean;
  is_active: boolean;
  ingredient: Named | null;
  /** As typed, in the unit beside it. */
  ingredient_quantity: string;
  ingredient_unit_id: number | null;
};

/** A group as it is being edited. The three numbers of its rule are as typed. */
export type GroupDraft = {
  /**
   * Missing for a group that isn't stored yet.
   */
  id?: number;
  name: string;
  min_select: string;
  max_select: string;
  free_quantity: string;
  options: readonly OptionRow[];
  products: readonly Named[];
};

/**
 * These three fields belong together; spread this over a row to clear them all at once.
 */
export const NO_INGREDIENT = { ingredient: null, ingredient_quantity: '', ingredient_unit_id: null };

export function blankOption(): OptionRow {
  return {
    key: crypto.randomUUID(),
    id: null,
    name: '',
    price: null,
    is_default: false,
    is_active: true,
    ...NO_INGREDIENT,
  };
}

export function newDraft(): GroupDraft {
  return {
    name: '',
    min_select: '0',
    max_select: '1',
    free_quantity: '0',
    options: [blankOption()],
    products: [],
  };
}

/**
 * A group without options still gets one blank row, so there is something to type in.
 */
export function draftOf(group: ListedGroup, products: readonly Named[]): GroupDraft {
  return {
    id: group.id,
    name: group.name,
    min_select: String(group.min_select),
    max_select: String(group.max_select),
    free_quantity: String(group.free_quantity ?? 0),
    options: group.options.length > 0 ? group.options.map(rowOf) : [blankOption()],
    products,
  };
}

function rowOf(option: ListedOption): OptionRow {
  const ingredientId = option.ingredient_product_id;
  // The key comes from the id, so a rebuilt draft keeps the keys of its stored rows. A price of 0
  // becomes null, an empty field, and `inputOf` turns it back into 0. The quantity shown is the
  // one in the option's unit; `ingredient_quantity` only tells whether there is one.
  return {
    key: String(option.id),
    id: option.id,
    name: option.name,
    price: option.price || null,
    is_default: option.is_default === 1,
    is_active: option.is_active === 1,
    ingredient: ingredientId
      ? { id: ingredientId, name: option.ingredient_name ?? `#${ingredientId}` }
      : null,
    ingredient_quantity: option.ingredient_quantity ? String(option.ingredient_quantity_in_unit) : '',
    ingredient_unit_id: option.ingredient_unit_id,
  };
}

/** A whole number, 0 or more, whatever was typed. */
export const wholeCount = (text: string) => Math.max(0, Math.round(readNumber(text) ?? 0));

/**
 * Typed text becomes usable numbers here: "2.6" gives 3, while "-1" and "x" give 0.
 */
export function ruleOf(draft: GroupDraft) {
  return {
    min_select: wholeCount(draft.min_select),
    max_select: wholeCount(draft.max_select),
    free_quantity: wholeCount(draft.free_quantity),
  };
}

/** Rows without a name are neither checked nor saved. */
const namedRows = (draft: GroupDraft) => draft.options.filter((row) => row.name.trim());

/** The first thing that keeps the group from being saved. */
export function draftProblem(draft: GroupDraft): MessageDescriptor | null {
  if (!draft.name.trim()) return msg('products.modifiers.problem.name_required');
  const rows = namedRows(draft);
  if (rows.length === 0) return msg('products.modifiers.problem.option_required');
  const rule = ruleOf(draft);
  // Hidden options don't count towards the rule or the defaults. With a minimum of 1 and a single
  // named option that is inactive, 0 are offered and the rule fails.
  const offered = rows.filter((row) => row.is_active);
  const ruleProblem = groupRuleProblemText(rule, offered.length);
  if (ruleProblem) return ruleProblem;
  // A maximum of 0 means no upper limit, so there is nothing to exceed.
  if (rule.max_select > 0 && offered.filter((row) => row.is_default).length > rule.max_select) {
    return msg('products.modifiers.problem.too_many_defaults', { count: rule.max_select });
  }
  // Looks at hidden rows as well, since they are saved too. An empty, unreadable, zero or negative
  // quantity counts as missing.
  const unmeasured = rows.find((row) => row.ingredient && (readNumber(row.ingredient_quantity) ?? 0) <= 0);
  if (!unmeasured?.ingredient) return null;
  return msg('products.modifiers.problem.ingredient_quantity', {
    ingredient: unmeasured.ingredient.name,
    option: unmeasured.name,
  });
}

export function inputOf(draft: GroupDraft): ChannelInput<'restaurant.saveModifierGroup'> {
  // `used` gathers the remaining fields, and only the quantity and unit are taken from it, so the
  // row's key isn't sent. Without an ingredient all three ingredient fields are null, whatever was
  // typed.
  return {
    id: draft.id,
    name: draft.name.trim(),
    ...ruleOf(draft),
    product_ids: draft.products.map(({ id }) => id),
    options: namedRows(draft).map(({ id, name, price, is_default, is_active, ingredient, ...used }) => ({
      ...{ id, is_default, is_active },
      name: name.trim(),
      price: Number(price),
      ingredient_product_id: ingredient?.id ?? null,
      ingredient_quantity: ingredient && readNumber(used.ingredient_quantity),
      ingredient_unit_id: ingredient && used.ingredient_unit_id,
    })),
  };
}
