import { type CostingSheet, costingSheet } from '../../../shared/fashion/costing.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import { roundMoney } from '../../../shared/money.ts';
import type { ServiceContext } from '../../context.ts';
import { notFound } from '../../errors.ts';
import { fashionOf } from '../atelier/settings.ts';
import { houseLabour } from '../workforce/pieceRates.ts';

/** How deep sub-assemblies without a cost price are costed from their own bills. It also ends any loop. */
const DEEPEST_BILL = 5;

/** SQL for the bill that counts for a product: its newest, also where two computers made one. */
export const newestBom = (productId: string) =>
  `(SELECT id FROM style_boms WHERE product_id = ${productId} AND deleted_at IS NULL
    ORDER BY created_at DESC, uuid DESC LIMIT 1)`;

export function bomFor(ctx: ServiceContext, productId: number): number | null {
  return ctx.db.prepare<{ id: number | null }>(`SELECT ${newestBom('?')} AS id`).get(productId)!.id;
}

/** Columns of a component, from `products p` and `product_variants v`. Only one without a price needs its bill. */
const COMPONENT = `iif(v.cost_price > 0, v.cost_price, p.cost_price) AS cost_price,
  iif(v.cost_price > 0 OR p.cost_price > 0, NULL, ${newestBom('p.id')}) AS own_bom_id`;

type Component = { cost_price: number; own_bom_id: number | null };
type Item = Component & { bom_id: number; quantity: number; wastage_percent: number };
type Bill = {
  id: number;
  embellishment: number;
  packaging: number;
  overhead_per_unit: number;
  overhead_percent: number;
  target_margin_percent: number;
  selling_price: number;
  tax_inside: number;
  labour: number;
  items: Item[];
};

/** What a line of a bill adds to one piece, before rounding. */
export function lineCost(unitCost: number, item: { quantity: number; wastage_percent: number }): number {
  return unitCost * item.quantity * (1 + item.wastage_percent / 100);
}

/** The cost of one piece of the base size, by the id of each bill. */
export function costSheets(ctx: ServiceContext, bomIds: number[], depth = 0): Map<number, CostingSheet> {
  if (bomIds.length === 0) return new Map();
  const bills = readBills(ctx, bomIds);
  const unpriced = new Set(bills.flatMap(({ items }) => items.flatMap((item) => item.own_bom_id ?? [])));
  const subAssemblies = costSheets(ctx, depth < DEEPEST_BILL ? [...unpriced] : [], depth + 1);
  const unitCost = ({ cost_price, own_bom_id }: Component) =>
    own_bom_id ? (subAssemblies.get(own_bom_id)?.unit_cost ?? 0) : Math.max(0, cost_price);
  return new Map(
    bills.map((bill) => {
      const materials = bill.items.reduce((sum, item) => sum + lineCost(unitCost(item), item), 0);
      return [bill.id, costingSheet({ ...bill, materials: roundMoney(materials) })];
    }),
  );
}

export function costSheet(ctx: ServiceContext, bomId: number, depth = 0): CostingSheet {
  const sheet = costSheets(ctx, [bomId], depth).get(bomId);
  if (!sheet) throw notFound(msg('errors.missing.bill_materials'));
  return sheet;
}

/** The variant's cost price, else the product's, else what its own bill comes to, else 0. */
export function unitCostOf(ctx: ServiceContext, productId: number, variantId?: number | null): number {
  const component = ctx.db
    .prepare<Component>(
      `SELECT ${COMPONENT} FROM products p LEFT JOIN product_variants v ON v.id = ? WHERE p.id = ?`,
    )
    .get(variantId ?? null, productId);
  if (component?.own_bom_id) return costSheet(ctx, component.own_bom_id, 1).unit_cost;
  return Math.max(0, component?.cost_price ?? 0);
}

/** What a bill leaves open is filled in from the house's settings and piece rates. */
function readBills(ctx: ServiceContext, bomIds: number[]): Bill[] {
  const house = fashionOf(ctx);
  const ids = JSON.stringify(bomIds);
  const items = ctx.db
    .prepare<Item>(
      `SELECT i.bom_id, i.quantity, i.wastage_percent, ${COMPONENT}
       FROM bom_items i JOIN products p ON p.id = i.component_product_id
       LEFT JOIN product_variants v ON v.id = i.component_variant_id
       WHERE i.bom_id IN (SELECT value FROM json_each(?))`,
    )
    .all(ids);
  const itemsOf = Map.groupBy(items, ({ bom_id }) => bom_id);
  return ctx.db
    .prepare<Omit<Bill, 'items'>>(
      `SELECT b.id, b.embellishment_cost AS embellishment, b.packaging_cost AS packaging, b.overhead_per_unit,
         COALESCE(b.overhead_percent, ?) AS overhead_percent,
         COALESCE(b.target_margin_percent, ?) AS target_margin_percent, p.selling_price,
         COALESCE(t.rate, 0) AS tax_inside,
         COALESCE((SELECT SUM(rate) FROM bom_labour WHERE bom_id = b.id), ?) AS labour
       FROM style_boms b JOIN products p ON p.id = b.product_id
       LEFT JOIN tax_rates t ON t.id = p.tax_rate_id AND p.tax_inclusive
       WHERE b.id IN (SELECT value FROM json_each(?))`,
    )
    .all(house.overhead_percent, house.target_margin_percent, houseLabour(ctx), ids)
    .map((bill) => ({ ...bill, items: itemsOf.get(bill.id) ?? [] }));
}
