/*
 * Turns a search in one warehouse into the products or live variants that can be requested, with
 * the quantity held there. One query finds and ranks the goods, and one further lookup brings the
 * units of the products found. Each row then gets a usual unit and its stock expressed in that
 * unit.
 */
import type { ServiceContext } from '../../../context.ts';
import { contains } from '../../../db/like.ts';
import { requireUser } from '../../../errors.ts';
import type { ChannelData } from '../../../ipc/schemas/index.ts';
import { GOODS_BARCODE, GOODS_NAME, GOODS_SKU, GOODS_TEXTS, piecesOfCode, STOCK_COST } from '../goods.ts';
import { fromStock, lineUnitSql, unitsForMany } from '../units.ts';
import type { IssuableItem, StoreItem } from './records.ts';

/** What can be asked of a store, with what it holds first. A product with variants is offered as its variants. */
export function issuableItems(
  ctx: ServiceContext,
  { warehouse_id, q, limit = 12 }: ChannelData<'stockIssues.items'>,
): IssuableItem[] {
  requireUser(ctx);
  const text = q?.trim() ?? '';
  // The first element is an SQL condition and the rest are its parameters. Without a search text,
  // TRUE adds no restriction.
  const [found, ...texts] = text ? contains(text, GOODS_TEXTS) : ['TRUE'];
  // NULL leaves `code_pieces` empty for a blank search, so the order falls to stock held and then
  // name.
  const [pieces, ...codes] = text ? piecesOfCode(text) : ['NULL'];
  // The parameters follow the placeholders from top to bottom: code, warehouse, texts, limit.
  // Levels of goods without a variant are found under variant 0, hence the COALESCE in the join.
  const items = ctx.db
    .prepare<StoreItem>(
      `SELECT ${pieces} AS code_pieces, p.id AS product_id, v.id AS variant_id, ${GOODS_NAME} AS name,
         ${GOODS_SKU} AS sku, ${GOODS_BARCODE} AS barcode, ${lineUnitSql('p', 'p')} AS unit,
         COALESCE(s.quantity, 0) AS available, ${STOCK_COST} AS unit_cost, p.track_batches,
         IFNULL(p.material_kind, '') = 'fabric' OR p.id IN (SELECT component_product_id FROM product_bundle_items
           UNION ALL SELECT component_product_id FROM bom_items
           UNION ALL SELECT ingredient_product_id FROM modifier_options WHERE ingredient_product_id IS NOT NULL) AS is_ingredient
       FROM products p
       LEFT JOIN product_variants v ON v.product_id = p.id AND v.deleted_at IS NULL
       LEFT JOIN inventory_levels s
         ON s.product_id = p.id AND s.variant_id = COALESCE(v.id, 0) AND s.warehouse_id = ?
       WHERE p.deleted_at IS NULL AND p.is_active = 1 AND p.track_stock = 1 AND COALESCE(v.is_active, 1) = 1
         AND (code_pieces IS NOT NULL OR ${found})
       ORDER BY code_pieces IS NULL, available > 0 DESC, name COLLATE BINARY LIMIT ?`,
    )
    .all(...codes, warehouse_id, ...texts, Math.min(limit, 50));
  const unitsByProduct = unitsForMany(
    ctx,
    items.map((item) => item.product_id),
  );
  return items.map((item) => {
    const units = unitsByProduct.get(item.product_id) ?? [];
    // Without a unit marked as default the first one serves; with no units at all the stock unit
    // stays, at factor 1.
    const usual = units.find((unit) => unit.is_issue_default) ?? units[0];
    return {
      ...item,
      units,
      issue_unit_id: usual?.unit_id ?? null,
      issue_unit: usual ? usual.abbreviation || usual.name : item.unit,
      issue_unit_factor: usual?.factor ?? 1,
      available_in_issue_unit: fromStock(item.available, usual?.factor),
    };
  });
}
