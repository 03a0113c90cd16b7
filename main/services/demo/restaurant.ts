/*
 * Adds a floor plan and menu options to the sample restaurant. The options are attached to
 * products found by name, so the products must be saved before this runs.
 */
import type { ServiceContext } from '../../context.ts';
import { saveGroup } from '../catalogue/modifiers/groups.ts';
import { saveSection, saveTable } from '../restaurant/floor.ts';
import type { Cents } from './seeds/seedSet.ts';

const MODIFIER_GROUPS = [
  {
    name: 'Cooking Preference',
    max_select: 1,
    prices: { Rare: 0, Medium: 0, 'Well done': 0 },
    products: ['Beef Burger'],
  },
  {
    name: 'Extras',
    max_select: 3,
    prices: { 'Extra cheese': 500, Bacon: 800, 'Extra sauce': 200 },
    products: ['Beef Burger', 'Margherita Pizza'],
  },
];

export function seedRestaurant(ctx: ServiceContext, cents: Cents): void {
  seedTables(ctx);
  seedMenuOptions(ctx, cents);
}

function seedTables(ctx: ServiceContext): void {
  // One existing table is enough to skip the whole floor, sections included, so a shop's own
  // layout is not added to.
  if (ctx.db.prepare('SELECT 1 FROM restaurant_tables').get()) return;
  const hall = saveSection(ctx, { name: 'Main Hall', sort_order: 0 });
  const terrace = saveSection(ctx, { name: 'Terrace', sort_order: 1 });
  // T3 and T6 seat six, the others four. The hall takes places 0 to 7 and the terrace goes on from
  // 8, so the terrace forms the third row.
  for (let n = 1; n <= 8; n++) {
    saveTable(ctx, { name: `T${n}`, section_id: hall, seats: n % 3 === 0 ? 6 : 4, ...placeOnPlan(n - 1) });
  }
  for (let n = 1; n <= 4; n++)
    saveTable(ctx, { name: `P${n}`, section_id: terrace, seats: 2, ...placeOnPlan(n + 7) });
}

/** Four tables a row. The floor plan counts in pixels. */
function placeOnPlan(index: number) {
  // Place 5 is the second in the second row: x is 40 + 200 = 240 and y is 40 + 120 = 160.
  return { pos_x: 40 + (index % 4) * 200, pos_y: 40 + Math.floor(index / 4) * 120 };
}

function seedMenuOptions(ctx: ServiceContext, cents: Cents): void {
  // Names may repeat, so the newest product wins. A name that is not found is dropped by the
  // flatMap below, and the group is saved without it.
  const named = ctx.db.prepare<{ id: number }>(
    'SELECT id FROM products WHERE name = ? AND deleted_at IS NULL ORDER BY id DESC',
  );
  for (const { name, max_select, prices, products } of MODIFIER_GROUPS) {
    saveGroup(ctx, {
      name,
      min_select: 0,
      max_select,
      options: Object.entries(prices).map(([option, price]) => ({ name: option, price: cents(price) })),
      product_ids: products.flatMap((product) => named.get(product)?.id ?? []),
    });
  }
}
