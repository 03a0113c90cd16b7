/*
 * Keeps modifier groups, their options and their links to products in the database, and reads them
 * back for editing and for selling. Changes ask for a signed-in user first, then run in a
 * transaction, so a failure halfway leaves nothing behind. listGroups is the common reader: the
 * menu, the reordering and the answer of setProductGroups build on it. Links can be changed from
 * both sides, by a group's list of products or by a product's list of groups.
 */
import { componentProblem } from '../../../../shared/catalogue/goods.ts';
import { groupRuleProblemText } from '../../../../shared/catalogue/modifiers.ts';
import { msg } from '../../../../shared/i18n/descriptor.ts';
import { roundHalfUp } from '../../../../shared/rounding.ts';
import type { ServiceContext } from '../../../context.ts';
import { uuidOf } from '../../../db/links.ts';
import {
  findRow,
  insertRow,
  noteChangedLines,
  type RowData,
  replaceLines,
  updateRow,
} from '../../../db/rows.ts';
import type { Tables } from '../../../db/tables.ts';
import { now } from '../../../db/time.ts';
import { invalid, notFound, requireUser } from '../../../errors.ts';
import type { ChannelData } from '../../../ipc/schemas/index.ts';
import { audit } from '../../audit/audit.ts';
import { fromStock, toStock } from '../../inventory/units.ts';
import { moduleEnabled } from '../../settings/modules.ts';
import type { ListedGroup, ListedOption, ModifierMenu } from './records.ts';

/**
 * Modifier groups ("menu options" on screen) are the choices offered when a product is sold. A group syncs with its
 * options, and a product with its links to groups, so changing a link marks the product as changed.
 */

type Group = Tables['modifier_groups'];
type GroupInput = ChannelData<'restaurant.saveModifierGroup'>;
type OptionInput = GroupInput['options'][number];

/** All groups, or one product's groups in their order. */
export function listGroups(
  ctx: ServiceContext,
  { productId, activeOnly = false }: { productId?: number | null; activeOnly?: boolean } = {},
): ListedGroup[] {
  // Without a productId, all groups come in their general order. For a product, the position on
  // the link decides, and the general order only settles ties.
  const groups = productId
    ? ctx.db
        .prepare<Group>(
          `SELECT g.* FROM product_modifier_groups link JOIN modifier_groups g ON g.id = link.group_id
           WHERE link.product_id = ? AND g.deleted_at IS NULL ORDER BY link.sort_order, g.sort_order, g.name`,
        )
        .all(productId)
    : ctx.db
        .prepare<Group>('SELECT * FROM modifier_groups WHERE deleted_at IS NULL ORDER BY sort_order, name')
        .all();
  if (groups.length === 0) return [];
  // The ids travel as one JSON array that json_each unpacks, so the SQL stays the same for however
  // many groups there are.
  const ids = JSON.stringify(groups.map((group) => group.id));
  const options = Map.groupBy(optionsOf(ctx, ids, activeOnly), (option) => option.group_id);
  // Not narrowed to the requested product: product_ids names the other products that share a group
  // as well.
  const links = ctx.db
    .prepare<{ group_id: number; product_id: number }>(
      `SELECT group_id, product_id FROM product_modifier_groups
       WHERE group_id IN (SELECT value FROM json_each(?)) ORDER BY product_id`,
    )
    .all(ids);
  const products = Map.groupBy(links, (link) => link.group_id);
  // A group without matching options stays in the result with an empty list; menu relies on that
  // to drop it.
  return groups.map((group) => ({
    ...group,
    options: options.get(group.id) ?? [],
    product_ids: (products.get(group.id) ?? []).map((link) => link.product_id),
  }));
}

/**
 * The left joins keep options that use no ingredient. The unit shown is the one chosen for the
 * option, else the product's own, by its name if the abbreviation is empty. Quantities are stored
 * in the stock unit, so fromStock turns them back into the unit in which they were entered.
 */
function optionsOf(ctx: ServiceContext, groupIds: string, activeOnly: boolean): ListedOption[] {
  return ctx.db
    .prepare<Omit<ListedOption, 'ingredient_quantity_in_unit'>>(
      `SELECT o.*, p.name AS ingredient_name, COALESCE(NULLIF(u.abbreviation, ''), u.name) AS ingredient_unit
       FROM modifier_options o
       LEFT JOIN products p ON p.id = o.ingredient_product_id
       LEFT JOIN units u ON u.id = COALESCE(o.ingredient_unit_id, p.unit_id)
       WHERE o.group_id IN (SELECT value FROM json_each(?)) ${activeOnly ? 'AND o.is_active = 1' : ''}
       ORDER BY o.sort_order, o.id`,
    )
    .all(groupIds)
    .map((option) => ({
      ...option,
      ingredient_quantity_in_unit: fromStock(option.ingredient_quantity, option.ingredient_unit_factor),
    }));
}

/**
 * Gives the groups once and, for each product, only the ids of its groups in order, so a group
 * shared by many products isn't repeated.
 */
export function menu(ctx: ServiceContext): ModifierMenu {
  const groups = listGroups(ctx, { activeOnly: true })
    .filter((group) => group.options.length > 0)
    .map(({ product_ids: _, ...group }) => group);
  // The link query also returns links to groups that were just left out for having no active
  // option. Filtering by this set keeps products from pointing to a group that the menu doesn't
  // contain.
  const offered = new Set(groups.map((group) => group.id));
  const links = ctx.db
    .prepare<{ product_id: number; group_id: number }>(
      `SELECT link.product_id, link.group_id
       FROM product_modifier_groups link
       JOIN products p ON p.id = link.product_id
       JOIN modifier_groups g ON g.id = link.group_id
       WHERE p.deleted_at IS NULL
       ORDER BY link.product_id, link.sort_order, g.sort_order, g.name`,
    )
    .all()
    .filter((link) => offered.has(link.group_id));
  // Rows arrive sorted by product and position, so pushing keeps the order. A product without
  // offered groups has no entry here, not an empty list.
  const products: ModifierMenu['products'] = {};
  for (const { product_id, group_id } of links) {
    products[product_id] ??= [];
    products[product_id].push(group_id);
  }
  return { groups, products };
}

/**
 * Creates a group when the input has no id, otherwise updates it, and returns the id either way.
 * Names, options and rules are checked before the transaction begins.
 */
export function saveGroup(ctx: ServiceContext, input: GroupInput): number {
  requireUser(ctx);
  const name = input.name.trim();
  if (!name) throw invalid(msg('errors.modifiers.give_group_name'));
  // Options with a blank name are dropped without an error. If no others remain,
  // assertValidOptions refuses the group.
  const options = input.options
    .map((option) => ({ ...option, name: option.name.trim() }))
    .filter((option) => option.name);
  assertValidOptions(ctx, options);
  const rules = {
    min_select: count(input.min_select, 0),
    max_select: count(input.max_select, 1),
    free_quantity: count(input.free_quantity, 0),
  };
  assertValidRules(rules, options);

  return ctx.db.transaction(() => {
    // The group has to exist before its options and links, which need its id. A new one goes last:
    // if the highest place is 3, it gets 4.
    const id =
      input.id ?? insertRow(ctx, 'modifier_groups', { name, ...rules, sort_order: lastPlace(ctx) + 1 });
    // Stops an update of a deleted or unknown group before anything is written.
    if (input.id) requireGroup(ctx, id);
    // Without a sort_order the column is left out of the update, so the group keeps its place. If
    // one is sent, it also replaces the place that a new group has just received.
    const place = input.sort_order == null ? {} : { sort_order: input.sort_order };
    updateRow(ctx, 'modifier_groups', id, { name, ...rules, ...place });
    replaceLines(ctx, 'modifier_options', id, () => replaceOptions(ctx, id, options));
    // A missing list leaves the links as they are, whereas an empty one unlinks every product.
    if (input.product_ids) linkProducts(ctx, id, input.product_ids);
    const action = input.id ? 'modifiers.group_updated' : 'modifiers.group_created';
    audit(ctx, action, 'modifier_group', id, null, { name, options: options.length });
    return id;
  });
}

/**
 * A missing number becomes the usual one and a negative one becomes 0: null with a usual of 1
 * gives 1, and -2 gives 0.
 */
const count = (value: number | null | undefined, usual: number) => Math.max(0, roundHalfUp(value ?? usual));

/**
 * Expects trimmed names, as saveGroup prepares them, and throws at the first problem.
 */
function assertValidOptions(ctx: ServiceContext, options: readonly OptionInput[]): void {
  if (options.length === 0) throw invalid(msg('errors.modifiers.add_least_one_option_group'));
  const names = new Set<string>();
  for (const option of options) {
    const o_name = option.name;
    // Names are compared without regard to case, so "Large" and "large" can't share a group.
    const key = o_name.toLowerCase();
    if (names.has(key)) throw invalid(msg('errors.modifiers.o_name_group_twice', { o_name }));
    names.add(key);
    // Written as a negation so that NaN is refused too; a test for price < 0 would let it through.
    if (!(option.price >= 0)) throw invalid(msg('errors.modifiers.price_o_name_not_valid', { o_name }));
    if (!option.ingredient_product_id) continue;
    const ingredient = findRow(ctx, 'products', option.ingredient_product_id);
    if (!ingredient) throw invalid(msg('errors.modifiers.ingredient_o_name_not_catalogue', { o_name }));
    const problem = componentProblem(ingredient);
    if (problem) throw invalid(problem);
    // Nobody would say which piece went.
    if (ingredient.track_serials && moduleEnabled(ctx.db, 'serials'))
      throw invalid(msg('errors.modifiers.ingredient_has_serials', { name: ingredient.name }));
    // This checks the quantity as entered. ingredientColumns checks again after conversion, when a
    // tiny amount may have become zero.
    if (!((option.ingredient_quantity ?? 0) > 0)) {
      throw invalid(msg('errors.modifiers.say_how_much_ingredient_o_name', { o_name }));
    }
  }
}

function assertValidRules(
  rules: Pick<Group, 'min_select' | 'max_select' | 'free_quantity'>,
  options: readonly OptionInput[],
): void {
  // Rules are measured against the options that can be chosen. One without is_active counts as
  // active, just as replaceOptions stores it.
  const offered = options.filter((option) => option.is_active !== false);
  const problem = groupRuleProblemText(rules, offered.length);
  if (problem) throw invalid(problem);
  const { max_select } = rules;
  // A max_select of 0 skips this check. With 2, three active options ticked by default are
  // refused.
  if (max_select > 0 && offered.filter((option) => option.is_default).length > max_select) {
    throw invalid(msg('errors.modifiers.only_max_select_ticked_start', { max_select }));
  }
}

/** Options sent with an id are updated, those without are inserted, and the rest are removed. */
function replaceOptions(ctx: ServiceContext, groupId: number, options: readonly OptionInput[]): void {
  // Starts with all stored ids and loses each one that is sent again; what remains is deleted.
  // With 4, 5 and 6 stored, sending 5 and a new option updates 5, inserts one and deletes 4 and 6.
  const left = new Set(
    ctx.db
      .prepare<{ id: number }>('SELECT id FROM modifier_options WHERE group_id = ?')
      .all(groupId)
      .map(({ id }) => id),
  );
  options.forEach((option, index) => {
    // The place in the sent list becomes the sort order, counted from 1.
    const row = {
      group_id: groupId,
      name: option.name,
      price: roundHalfUp(option.price),
      is_default: option.is_default === true,
      is_active: option.is_active !== false,
      sort_order: index + 1,
      ...ingredientColumns(ctx, option),
    };
    // The delete succeeds only for an id of this group that hasn't been used yet. An id from
    // another group, or one sent twice, therefore inserts a new row and can't overwrite an
    // existing one.
    if (option.id && left.delete(option.id)) updateRow(ctx, 'modifier_options', option.id, row, false);
    else insertRow(ctx, 'modifier_options', row, false);
  });
  const remove = ctx.db.prepare('DELETE FROM modifier_options WHERE id = ?');
  for (const id of left) remove.run(id);
}

/**
 * Every ingredient column is set even when there is no ingredient, so taking it off an option
 * clears the old values on update.
 */
function ingredientColumns(ctx: ServiceContext, option: OptionInput): RowData<'modifier_options'> {
  const product = option.ingredient_product_id ?? null;
  const used = product
    ? toStock(ctx, product, option.ingredient_unit_id, option.ingredient_quantity ?? 0)
    : { quantity: 0, unit_id: null, unit_uuid: null, factor: 1 };
  // The quantity rounds to zero in the stock unit.
  if (product && used.quantity === 0) {
    throw invalid(msg('errors.modifiers.say_how_much_ingredient_o_name', { o_name: option.name }));
  }
  return {
    ingredient_product_id: product,
    ingredient_product_uuid: product === null ? null : uuidOf(ctx.db, 'products', product),
    ingredient_quantity: used.quantity,
    ingredient_unit_id: used.unit_id,
    ingredient_unit_uuid: used.unit_uuid,
    ingredient_unit_factor: used.factor,
  };
}

/**
 * Removes the links for good but only marks the group as deleted; its options stay in their table.
 */
export function deleteGroup(ctx: ServiceContext, { id }: { id: number }): void {
  requireUser(ctx);
  ctx.db.transaction(() => {
    const { name } = requireGroup(ctx, id);
    // Must be read before the links are deleted, since afterwards nothing tells which products
    // have changed.
    const linked = linkedProducts(ctx, id);
    ctx.db.prepare('DELETE FROM product_modifier_groups WHERE group_id = ?').run(id);
    updateRow(ctx, 'modifier_groups', id, { deleted_at: now() });
    for (const productId of linked) noteChangedLines(ctx, 'product_modifier_groups', productId);
    audit(ctx, 'modifiers.group_deleted', 'modifier_group', id, { name }, null);
  });
}

/** Groups that the list leaves out, such as one just created on another till, come last. */
export function reorderGroups(ctx: ServiceContext, { ids }: { ids: readonly number[] }): void {
  requireUser(ctx);
  ctx.db.transaction(() => {
    const groups = new Map(listGroups(ctx).map((group) => [group.id, group]));
    // A Set keeps the first occurrence, so repeated ids count once and the unlisted groups follow
    // in their present order. With groups 1, 2, 3 and 4, sending 3 and 1 gives 3, 1, 2, 4.
    const order = [...new Set([...ids, ...groups.keys()])];
    order.forEach((id, index) => {
      // An unknown id throws here and undoes the whole reordering. Groups already in the right
      // place aren't written.
      if (requireGroup(ctx, id).sort_order !== index + 1) {
        updateRow(ctx, 'modifier_groups', id, { sort_order: index + 1 });
      }
    });
  });
}

/**
 * Replaces all of a product's links with the given list, whose order becomes the groups' order. An
 * empty list leaves the product without groups.
 */
export function setProductGroups(
  ctx: ServiceContext,
  { product_id, group_ids }: ChannelData<'restaurant.setProductModifierGroups'>,
): ListedGroup[] {
  requireUser(ctx);
  return ctx.db.transaction(() => {
    if (!productExists(ctx, product_id)) throw notFound(msg('errors.missing.product'));
    const groups = [...new Set(group_ids)];
    replaceLines(ctx, 'product_modifier_groups', product_id, () => {
      ctx.db.prepare('DELETE FROM product_modifier_groups WHERE product_id = ?').run(product_id);
      groups.forEach((id, index) => {
        // The old links are already gone at this point; if a group is missing, the error rolls the
        // transaction back and restores them.
        link(ctx, product_id, requireGroup(ctx, id), index + 1);
      });
    });
    audit(ctx, 'modifiers.product_groups', 'product', product_id, null, { groups });
    return listGroups(ctx, { productId: product_id });
  });
}

/** Products that are already linked keep the group's position. */
function linkProducts(ctx: ServiceContext, groupId: number, productIds: readonly number[]): void {
  const group = requireGroup(ctx, groupId);
  const already = linkedProducts(ctx, groupId);
  const unlink = ctx.db.prepare('DELETE FROM product_modifier_groups WHERE group_id = ? AND product_id = ?');
  for (const id of already) {
    if (productIds.includes(id)) continue;
    unlink.run(groupId, id);
    noteChangedLines(ctx, 'product_modifier_groups', id);
  }
  for (const id of new Set(productIds)) {
    if (already.includes(id)) continue;
    // Only new links are checked, so a product deleted after it was linked doesn't block saving
    // the group.
    if (!productExists(ctx, id)) throw notFound(msg('errors.missing.product'));
    // The group goes after those the product already has: places 1 and 2 give 3. MAX returns a row
    // even without links, with null in it, and the place is then 1.
    const { last } = ctx.db
      .prepare<{ last: number | null }>(
        'SELECT MAX(sort_order) AS last FROM product_modifier_groups WHERE product_id = ?',
      )
      .get(id)!;
    link(ctx, id, group, (last ?? 0) + 1);
    noteChangedLines(ctx, 'product_modifier_groups', id);
  }
}

function link(ctx: ServiceContext, productId: number, group: Group, place: number): void {
  const row = { product_id: productId, group_id: group.id, group_uuid: group.uuid, sort_order: place };
  insertRow(ctx, 'product_modifier_groups', row, false);
}

function linkedProducts(ctx: ServiceContext, groupId: number): number[] {
  return ctx.db
    .prepare<{ id: number }>('SELECT product_id AS id FROM product_modifier_groups WHERE group_id = ?')
    .all(groupId)
    .map(({ id }) => id);
}

/**
 * Treats a deleted group like one that never existed, and throws for both.
 */
function requireGroup(ctx: ServiceContext, id: number): Group {
  const group = ctx.db
    .prepare<Group>('SELECT * FROM modifier_groups WHERE id = ? AND deleted_at IS NULL')
    .get(id);
  if (!group) throw notFound(msg('errors.missing.modifier_group'));
  return group;
}

function productExists(ctx: ServiceContext, id: number): boolean {
  return ctx.db.prepare('SELECT 1 FROM products WHERE id = ? AND deleted_at IS NULL').get(id) !== undefined;
}

/**
 * Deleted groups count as well, so a new place may leave a gap. An empty table gives 0.
 */
function lastPlace(ctx: ServiceContext): number {
  const { last } = ctx.db
    .prepare<{ last: number | null }>('SELECT MAX(sort_order) AS last FROM modifier_groups')
    .get()!;
  return last ?? 0;
}
