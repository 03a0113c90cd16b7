import type { ServiceContext } from '../../context.ts';
import type { SqlParam } from '../../db/driver.ts';
import { JOIN_CATEGORY, SET_COST } from '../inventory/goods.ts';
import type { ProductListRow } from './records.ts';

export const VARIANT_COUNT = `(SELECT COUNT(*) FROM product_variants v
  WHERE v.product_id = p.id AND v.is_active = 1 AND v.deleted_at IS NULL)`;
export const COMPONENT_COUNT =
  '(SELECT COUNT(*) FROM product_bundle_items i WHERE i.bundle_product_id = p.id)';

/** The numbered products in a set `p`, as `numberedGoods` reads them. */
export const NUMBERED_PARTS = `(SELECT NULLIF(json_group_array(
    json_object('product_id', part.id, 'name', part.name, 'quantity', i.quantity) ORDER BY i.id), '[]')
  FROM product_bundle_items i JOIN products part ON part.id = i.component_product_id
  WHERE i.bundle_product_id = p.id AND p.product_type IN ('bundle', 'composite')
    AND part.track_stock = 1 AND part.track_serials = 1)`;

/** The lowest price of a variant that has its own. */
export const VARIANTS_FROM = `(SELECT MIN(v.selling_price) FROM product_variants v
  WHERE v.product_id = p.id AND v.selling_price > 0 AND v.is_active = 1 AND v.deleted_at IS NULL)`;

/**
 * The SELECT for every product read. Callers add their own conditions on `p`. What is named after `p.*` replaces the
 * product's own: a deleted category or brand reads as none, and a dish costs what its ingredients cost today.
 */
const PRODUCT_SELECT = `
  SELECT p.*, COALESCE(${SET_COST}, p.cost_price) AS cost_price, c.id AS category_id, b.id AS brand_id, c.name AS category_name, t.rate AS tax_rate,
    u.abbreviation AS unit_abbreviation, u.color AS unit_color, u.allow_decimal AS unit_allow_decimal,
    b.name AS brand_name, b.color AS brand_color,
    (SELECT COALESCE(ROUND(SUM(l.quantity), 6), 0) FROM inventory_levels l
      WHERE l.product_id = p.id AND l.variant_id = 0) AS stock_on_hand,
    (SELECT COALESCE(ROUND(SUM(l.quantity), 6), 0) FROM inventory_levels l
      WHERE l.product_id = p.id AND l.variant_id > 0) AS variants_on_hand,
    ${VARIANTS_FROM} AS variants_from,
    ${VARIANT_COUNT} AS variant_count, ${COMPONENT_COUNT} AS component_count,
    ${NUMBERED_PARTS} AS numbered_parts,
    p.id IN (SELECT product_id FROM gym_plans WHERE product_id IS NOT NULL) AS is_gym_plan
  FROM products p
  ${JOIN_CATEGORY}
  LEFT JOIN tax_rates t ON t.id = p.tax_rate_id
  LEFT JOIN units u ON u.id = p.unit_id
  LEFT JOIN brands b ON b.id = p.brand_id AND b.deleted_at IS NULL`;

/** A variant `v` with its stock in all warehouses. */
export const VARIANT_COLUMNS = `v.*, (SELECT COALESCE(ROUND(SUM(l.quantity), 6), 0) FROM inventory_levels l
  WHERE l.product_id = v.product_id AND l.variant_id = v.id) AS stock_on_hand`;

/** The products with these ids, in any order. */
export function readProducts(ctx: ServiceContext, ids: readonly number[]): ProductListRow[] {
  if (ids.length === 0) return [];
  return ctx.db
    .prepare<ProductListRow>(`${PRODUCT_SELECT} WHERE p.id IN (SELECT value FROM json_each(?))`)
    .all(JSON.stringify(ids));
}

export function readProduct(ctx: ServiceContext, id: number): ProductListRow | undefined {
  return findProduct(ctx, 'p.id = ?', id);
}

/** The first product that meets a condition on `p`. */
export function findProduct(
  ctx: ServiceContext,
  condition: string,
  ...params: SqlParam[]
): ProductListRow | undefined {
  return ctx.db.prepare<ProductListRow>(`${PRODUCT_SELECT} WHERE ${condition}`).get(...params);
}
