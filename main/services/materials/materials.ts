/*
 * Lists, checks and saves the products that carry a material kind. The list and LOW_MATERIALS sum
 * inventory_levels with the same rounding, so both agree on which materials have run low. Saving
 * runs in one transaction: the catalogue's saveProduct writes the product, then the columns
 * special to materials and an audit entry follow. Editing a material and receiving a roll both
 * pass through requireMaterial first.
 */
import { getProfile } from '../../../shared/business/resolution.ts';
import { MATERIAL_KINDS, type MaterialKind } from '../../../shared/fashion/production.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import { filters } from '../../db/filters.ts';
import { contains } from '../../db/like.ts';
import { findRow, updateRow } from '../../db/rows.ts';
import type { Tables } from '../../db/tables.ts';
import { invalid, notFound, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { productAsInput } from '../catalogue/imports/productCells.ts';
import { ensureCategory, saveProduct } from '../catalogue/saveProduct.ts';
import { STOCK_COST } from '../inventory/goods.ts';
import { getSettings } from '../settings/settings.ts';
import type { Material } from './records.ts';

/** A material is a product of the catalogue that has a material kind. */

const CATEGORY_FOR: Record<MaterialKind, string> = {
  fabric: 'Fabrics',
  lining: 'Linings & interfacing',
  interlining: 'Linings & interfacing',
  trim: 'Trims & notions',
  embellishment: 'Beads & stones',
  packaging: 'Packaging',
  composite: 'Composite materials',
};

/** SQL for the materials that are at or below their reorder level, over every warehouse. */
export const LOW_MATERIALS = `SELECT p.id, p.name, p.is_active, p.reorder_level,
    (SELECT ROUND(TOTAL(quantity), 6) FROM inventory_levels WHERE product_id = p.id) AS on_hand
  FROM products p INDEXED BY idx_products_material
  WHERE p.material_kind IS NOT NULL AND p.deleted_at IS NULL AND p.reorder_level > 0 AND on_hand <= p.reorder_level`;

/**
 * Kind and search narrow the rows in SQL, but `low` is worked out per row afterwards and filtered
 * here. A reorder level of 0 is never low: 5 on hand at level 5 is, 0 on hand at level 0 is not.
 */
export function listMaterials(
  ctx: ServiceContext,
  { kind, q, low }: ChannelData<'materials.list'> = {},
): Material[] {
  const { conditions, params, where } = filters('p.material_kind IS NOT NULL', 'p.deleted_at IS NULL');
  if (kind) where('p.material_kind = ?', kind);
  if (q?.trim()) {
    const [found, ...texts] = contains(q.trim(), { names: ['p.name', 'p.colour'], others: ['p.sku'] });
    const [inBatch, ...batches] = contains(q.trim(), { others: ['b.batch_no'] });
    // EXISTS keeps one row per material when several of its rolls match. Placeholders fill by
    // position, so the name and SKU values must come before the batch ones.
    where(
      `(${found} OR EXISTS (
         SELECT 1 FROM product_batches b WHERE b.product_id = p.id AND b.deleted_at IS NULL AND ${inBatch}))`,
      ...texts,
      ...batches,
    );
  }
  // TOTAL gives 0 where there are no rows, so a material without stock still compares with its
  // level. Rounding matters for that too: 0.1 + 0.2 would otherwise sit just above a level of 0.3.
  return ctx.db
    .prepare<Omit<Material, 'low'>>(
      `SELECT p.id, p.name, p.sku, p.barcode, p.material_kind, p.colour, p.fabric_width, p.unit_id, u.name AS unit_name,
         p.cost_price, p.reorder_level, p.track_batches, p.supplier_id, s.name AS supplier_name,
         (SELECT ROUND(TOTAL(quantity), 6) FROM inventory_levels WHERE product_id = p.id) AS on_hand,
         (SELECT ROUND(TOTAL(l.quantity * ${STOCK_COST})) FROM inventory_levels l
          LEFT JOIN product_variants v ON v.id = l.variant_id WHERE l.product_id = p.id) AS value,
         (SELECT COUNT(*) FROM product_batches WHERE product_id = p.id AND quantity > 0 AND deleted_at IS NULL) AS rolls
       FROM products p LEFT JOIN units u ON u.id = p.unit_id LEFT JOIN suppliers s ON s.id = p.supplier_id
       WHERE ${conditions.join(' AND ')} ORDER BY p.material_kind, p.name COLLATE NOCASE`,
    )
    .all(...params)
    .map((material) => ({
      ...material,
      low: material.reorder_level > 0 && material.on_hand <= material.reorder_level,
    }))
    .filter((material) => !low || material.low);
}

/**
 * An ordinary product gets the same "not found" error as an unknown id.
 */
export function requireMaterial(ctx: ServiceContext, id: number): Tables['products'] {
  const product = findRow(ctx, 'products', id);
  if (!product?.material_kind) throw notFound(msg('errors.missing.material'));
  return product;
}

/** An edit keeps what the input leaves out of the product: cloth may also be sold by the yard. */
export function saveMaterial(ctx: ServiceContext, input: ChannelData<'materials.save'>): number {
  requireUser(ctx);
  const { material_kind, colour, fabric_width = null, by_roll, opening_stock, ...product } = input;
  if (!MATERIAL_KINDS.includes(material_kind))
    throw invalid(msg('errors.materials.choose_what_kind_material'));
  const keepsCloth = getProfile(getSettings(ctx.db).business_type).family === 'fashion';
  // Outside fashion, everything except packaging shares one category: a trim goes to "Trims &
  // notions" in a fashion business, to "Raw materials" elsewhere.
  const category =
    keepsCloth || material_kind === 'packaging' ? CATEGORY_FOR[material_kind] : 'Raw materials';
  return ctx.db.transaction(() => {
    const stored = input.id ? requireMaterial(ctx, input.id) : null;
    // An explicit choice wins, even false; then what is stored; a new material is kept by roll
    // only if it is fabric in a fashion business.
    const byRoll =
      by_roll ?? (stored ? stored.track_batches === 1 : material_kind === 'fabric' && keepsCloth);
    // Later entries win: the price of 0 gives way to a stored or entered one, while the category
    // and stock settings at the end override both, on edits too.
    const id = saveProduct(ctx, {
      selling_price: 0,
      ...(stored && productAsInput(stored)),
      ...product,
      category_id: ensureCategory(ctx, category),
      track_stock: true,
      track_batches: byRoll,
      // Rolls are received one by one.
      opening_stock: byRoll ? null : opening_stock,
    });
    // Written on every save, so an edit without a colour or width clears it.
    updateRow(ctx, 'products', id, { material_kind, colour: colour?.trim() || null, fabric_width });
    audit(ctx, stored ? 'material.updated' : 'material.created', 'product', id, null, {
      kind: material_kind,
    });
    return id;
  });
}
