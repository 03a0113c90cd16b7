/*
 * Finds material of which more came back from a production batch than was issued to it, and takes
 * the surplus off the shelf again with a negative return. The SQL condition picks out such
 * batches, and the settling function works through the ids that it is given. Each correction is
 * written under a name made from shared facts, so running it again adds nothing.
 */
import type { ServiceContext } from '../../context.ts';
import { asSameAct, writtenInAct } from '../../db/sameAct.ts';
import type { Tables } from '../../db/tables.ts';
import { goodsUuids } from '../inventory/goods.ts';
import { recordLateMovement } from '../inventory/lateMovement.ts';
import { addUpMovedTwice } from '../inventory/movedTwice.ts';
import { writeOffLateMaterial } from './lateMaterial.ts';

/**
 * Issues count below 0 and returns above 0, so a sum above 0 is surplus: -10 + 6 + 6 leaves 2. The
 * text ends at GROUP BY so that its users can add their own HAVING.
 */
const MOVED = `stock_movements m WHERE m.reference_type = 'production_batch' AND m.reference_id = production_batches.id
  AND m.movement_type IN ('production_issue', 'production_return') GROUP BY m.product_id, m.variant_id`;

/** SQL for whether more of some material came back from one of the `production_batches` than it had got. */
export const MATERIAL_BACK_TWICE = `status <> 'cancelled' AND EXISTS (SELECT 1 FROM ${MOVED} HAVING SUM(m.quantity) > 5e-7)`;

type Back = Tables['stock_movements'] & { over: number; batch_uuid: string };

/**
 * The newest return of the same goods serves as the model for the correction, and the uuid settles
 * ties in time. IS also matches goods without a variant, where = would find nothing.
 */
const BACK = `SELECT r.*, over, batch_uuid FROM (
    SELECT production_batches.uuid AS batch_uuid, ROUND(SUM(m.quantity), 6) AS over, (SELECT l.id FROM stock_movements l
      WHERE l.reference_type = 'production_batch' AND l.reference_id = m.reference_id AND l.movement_type = 'production_return'
        AND +l.product_id = m.product_id AND l.variant_id IS m.variant_id AND l.quantity > 0
      ORDER BY l.created_at DESC, l.uuid DESC LIMIT 1) AS last
    FROM production_batches, ${MOVED.replace('WHERE', 'WHERE production_batches.id = ? AND')} HAVING over > 0
  ) JOIN stock_movements r ON r.id = last`;

/** Material that two computers both brought back from a batch is on the shelf once. */
export function settleMaterialBackTwice(ctx: ServiceContext, batchIds: readonly number[]): void {
  for (const id of batchIds) {
    for (const { over, batch_uuid, ...last } of ctx.db.prepare<Back>(BACK).all(id)) {
      // The name uses uuids and the surplus, not local row ids, which may differ between
      // computers.
      const act = [batch_uuid, 'back twice', ...goodsUuids(ctx.db, last), String(over)];
      if (writtenInAct(ctx.db, 'stock_movements', act)) continue;
      const { product_id, variant_id, warehouse_id, batch_id, unit_cost, note, created_at } = last;
      // With 2 too many, a return of -2 brings the batch's sum to 0, at the unit cost, warehouse
      // and time of the return that it corrects.
      asSameAct(ctx, act, () =>
        recordLateMovement(ctx, {
          ...{ product_id, variant_id, warehouse_id, batch_id, unit_cost, note, created_at },
          ...{ movement_type: 'production_return', quantity: -over },
          ...{ reference_type: 'production_batch', reference_id: id },
        }),
      );
    }
    addUpMovedTwice(ctx.db, new Map([['production_batches', new Set([id])]]), new Set());
  }
  writeOffLateMaterial(ctx, batchIds);
}
