import type { ServiceContext } from '../../context.ts';
import type { BusinessBefore } from './featureAudit.ts';
import { mayOversell } from './modules.ts';
import { updateSettings } from './settings.ts';

/**
 * Where nobody counts stock, goods are sold of which none is on record. Once Inventory is switched on, the till would refuse them
 * all until somebody has counted the shop. So it goes on selling, and the owner may forbid that at any time.
 */
export function goOnSelling(ctx: ServiceContext, { modules }: BusinessBefore): void {
  if (modules.inventory || mayOversell(ctx.db)) return;
  const oversold = ctx.db.prepare(
    `SELECT 1 FROM inventory_levels l JOIN products p ON p.id = l.product_id
     WHERE l.quantity < 0 AND p.track_stock = 1 AND p.deleted_at IS NULL LIMIT 1`,
  );
  if (oversold.get()) updateSettings(ctx, { pos: { allow_negative_stock: true } });
}
