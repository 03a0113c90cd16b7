import { usualProduct } from '../../../shared/business/resolution.ts';
import type { ServiceContext } from '../../context.ts';
import { updateRow } from '../../db/rows.ts';
import type { BusinessBefore } from './featureAudit.ts';
import { mayOversell, moduleEnabled } from './modules.ts';
import { getSettings, updateSettings } from './settings.ts';

/**
 * Where nobody counts stock, goods are sold of which none is on record. Once Inventory is switched on, the till would refuse them
 * all until somebody has counted the shop. So it goes on selling, and the owner may forbid that at any time.
 */
export function goOnSelling(ctx: ServiceContext, { modules, inventorySwitchedAt }: BusinessBefore): void {
  if (modules.inventory || !moduleEnabled(ctx.db, 'inventory')) return;
  const added = countGoodsAddedMeanwhile(ctx, inventorySwitchedAt);
  if (mayOversell(ctx.db)) return;
  const oversold = ctx.db.prepare(
    `SELECT 1 FROM inventory_levels l JOIN products p ON p.id = l.product_id
     WHERE l.quantity < 0 AND p.track_stock = 1 AND p.deleted_at IS NULL LIMIT 1`,
  );
  if (added > 0 || oversold.get()) updateSettings(ctx, { pos: { allow_negative_stock: true } });
}

/**
 * Nobody is asked whether to count goods that are added while Inventory is off, and so they aren't. Once it is on, a count of the whole shop
 * would leave them out. Dishes are never counted by themselves. Only the log tells when a change of trade has switched it off, and only
 * the switch when another computer did.
 */
function countGoodsAddedMeanwhile(ctx: ServiceContext, switchedAt: string): number {
  if (!usualProduct(getSettings(ctx.db).business_type).track_stock) return 0;
  const added = ctx.db
    .prepare<{ id: number }>(
      `SELECT id FROM products WHERE product_type IN ('standard', 'serialized') AND track_stock = 0 AND deleted_at IS NULL AND created_at >= (
         SELECT MAX(?, IFNULL(MAX(created_at), '')) FROM audit_logs WHERE action = 'feature.disabled' AND entity_id = 'inventory')`,
    )
    .all(switchedAt);
  for (const { id } of added) updateRow(ctx, 'products', id, { track_stock: true });
  return added.length;
}
