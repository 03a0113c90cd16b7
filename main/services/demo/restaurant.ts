import type { ServiceContext } from '../../context.ts';
import { saveModifierGroup } from '../catalogue/modifiers/groups.ts';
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

export function seedMenuOptions(ctx: ServiceContext, cents: Cents): void {
  const named = ctx.db.prepare<{ id: number }>(
    'SELECT id FROM products WHERE name = ? AND deleted_at IS NULL ORDER BY id DESC',
  );
  for (const { name, max_select, prices, products } of MODIFIER_GROUPS) {
    saveModifierGroup(ctx, {
      name,
      min_select: 0,
      max_select,
      options: Object.entries(prices).map(([option, price]) => ({ name: option, price: cents(price) })),
      product_ids: products.flatMap((product) => named.get(product)?.id ?? []),
    });
  }
}
