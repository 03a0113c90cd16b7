/*
 * Reads and replaces the recipes of products that are made of others, and guards products that a
 * set or an option uses. Quantities are stored in the component's stock unit together with the
 * unit and factor of entry, so reading can turn them back. Replacing compares the quantities
 * before and after, and marks the parts that changed for sync.
 */
import { componentProblem } from '../../../shared/catalogue/goods.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import { markForSync, replaceLines, requireRow } from '../../db/rows.ts';
import { invalid } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { fromStock, toStock } from '../inventory/units.ts';
import type { RecipeComponent } from './records.ts';

/** What one unit of a bundle or composite is made of, in the order of entry. */
export function recipeLines(ctx: ServiceContext, productId: number): RecipeComponent[] {
  // A line without a factor counts as 1, and one without a unit shows the product's own. An empty
  // abbreviation gives way to the unit's name.
  return ctx.db
    .prepare<Omit<RecipeComponent, 'quantity_in_unit'>>(
      `SELECT i.component_product_id, i.quantity, p.name, p.sku, p.cost_price, i.unit_id,
         COALESCE(i.unit_factor, 1) AS unit_factor, COALESCE(NULLIF(u.abbreviation, ''), u.name) AS unit
       FROM product_bundle_items i
       JOIN products p ON p.id = i.component_product_id
       LEFT JOIN units u ON u.id = COALESCE(i.unit_id, p.unit_id)
       WHERE i.bundle_product_id = ? ORDER BY i.id`,
    )
    .all(productId)
    .map((line) => ({ ...line, quantity_in_unit: fromStock(line.quantity, line.unit_factor) }));
}

/** What comes in variants, or is made of other products itself, can't be taken for a set or an option any more. */
export function assertNotUsedUp(ctx: ServiceContext, product: { id: number; name: string }): void {
  // Sets are checked first, so a product used in both ways is reported for its set.
  assertInNoSet(ctx, product);
  assertInNoOption(ctx, product);
}

/** Nobody would say which piece or variant an option uses up. */
export function assertInNoOption(ctx: ServiceContext, { id, name }: { id: number; name: string }): void {
  // An option whose group is deleted doesn't count. One match is enough, since the error names a
  // single option.
  const option = ctx.db
    .prepare<{ name: string }>(
      `SELECT o.name FROM modifier_options o JOIN modifier_groups g ON g.id = o.group_id
       WHERE o.ingredient_product_id = ? AND g.deleted_at IS NULL LIMIT 1`,
    )
    .get(id);
  if (option) throw invalid(msg('errors.catalog.ingredient_of_option', { name, option: option.name }));
}

function assertInNoSet(ctx: ServiceContext, { id, name }: { id: number; name: string }): void {
  // A deleted set no longer holds on to its components.
  const set = ctx.db
    .prepare<{ name: string }>(
      `SELECT p.name FROM product_bundle_items i JOIN products p ON p.id = i.bundle_product_id
       WHERE i.component_product_id = ? AND p.deleted_at IS NULL LIMIT 1`,
    )
    .get(id);
  if (set) throw invalid(msg('errors.catalog.component_of_set', { name, set: set.name }));
}

export function replaceRecipe(
  ctx: ServiceContext,
  id: number,
  items: NonNullable<ChannelData<'products.save'>['bundle_items']>,
): void {
  // Has to be read before the lines are replaced, as `writeRecipe` deletes them.
  const before = quantitiesIn(ctx, id);
  replaceLines(ctx, 'product_bundle_items', id, () => writeRecipe(ctx, id, items));
  // A product that had no components until now marks none of its parts.
  if (before.size === 0) return;
  // If A 2 and B 1 become A 2 and C 3, then B and C are marked: each is undefined on one side. A
  // stays as it was.
  const after = quantitiesIn(ctx, id);
  // Orders of an online store may hold the set. The store has to hear how much is left of the parts.
  for (const part of new Set([...before.keys(), ...after.keys()]))
    if (before.get(part) !== after.get(part)) markForSync(ctx, 'products', part);
}

/**
 * One entry for each component is enough, because `writeRecipe` stores none twice.
 */
const quantitiesIn = (ctx: ServiceContext, setId: number) =>
  new Map(recipeLines(ctx, setId).map((line) => [line.component_product_id, line.quantity]));

function writeRecipe(
  ctx: ServiceContext,
  id: number,
  items: NonNullable<ChannelData<'products.save'>['bundle_items']>,
): void {
  // With the old lines gone first, an empty list leaves the product without a recipe.
  ctx.db.prepare('DELETE FROM product_bundle_items WHERE bundle_product_id = ?').run(id);
  const usesThis = ctx.db.prepare(
    'SELECT 1 FROM product_bundle_items WHERE bundle_product_id = ? AND component_product_id = ?',
  );
  const add = ctx.db.prepare(
    `INSERT INTO product_bundle_items
       (bundle_product_id, component_product_id, component_product_uuid, quantity, unit_id, unit_uuid, unit_factor)
     VALUES (?, ?, ?, ?, ?, ?, ?)`,
  );
  const listed = new Set<number>();
  for (const { component_product_id: component, quantity, unit_id } of items) {
    if (component === id) throw invalid(msg('errors.catalog.something_cannot_made_out_itself'));
    // Asks the other way round: whether the component's own recipe contains this product.
    if (usesThis.get(component, id)) throw invalid(msg('errors.catalog.two_these_made_out_each_other'));
    // Written this way it refuses NaN too, which `quantity <= 0` would let through.
    if (!(quantity > 0)) throw invalid(msg('errors.catalog.each_component_needs_quantity_greater'));
    // The first mention wins and quantities aren't added up: 2 and then 3 of the same component
    // stores 2.
    if (listed.has(component)) continue;
    listed.add(component);
    const product = requireRow(ctx, 'products', component, msg('errors.missing.product'));
    const problem = componentProblem(product);
    if (problem) throw invalid(problem);
    // The factor is stored with the line, so `recipeLines` converts back with the one used here.
    const stock = toStock(ctx, component, unit_id, quantity);
    add.run(id, component, product.uuid, stock.quantity, stock.unit_id, stock.unit_uuid, stock.factor);
  }
}
