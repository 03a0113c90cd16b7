import type { ServiceContext } from '../../context.ts';
import { updateRow } from '../../db/rows.ts';
import { audit } from '../audit/audit.ts';

/**
 * A deleted product comes back when stock of it arrives, such as a late delivery, since no list would show what it holds.
 * It stays inactive, like a product that was in stock when somebody deleted it.
 */
export function bringBackWithStock(ctx: ServiceContext, ids: Iterable<number>): void {
  const deleted = ctx.db
    .prepare<{ id: number; name: string }>(
      `SELECT id, name FROM products p WHERE id IN (SELECT value FROM json_each(?)) AND deleted_at IS NOT NULL
         AND EXISTS (SELECT 1 FROM inventory_levels WHERE product_id = p.id AND quantity > 0)`,
    )
    .all(JSON.stringify([...ids]));
  for (const { id, name } of deleted) {
    updateRow(ctx, 'products', id, { deleted_at: null });
    audit(ctx, 'products.restored', 'products', id, null, { name });
  }
}
