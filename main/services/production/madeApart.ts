import { tidyQuantity } from '../../../shared/quantity.ts';
import type { ServiceContext } from '../../context.ts';
import { madeHere } from '../../db/madeHere.ts';
import type { Tables } from '../../db/tables.ts';
import { correctMovement } from '../inventory/lateMovement.ts';
import { outputsOf } from './batches.ts';

type Completed = Pick<Tables['production_batches'], 'id' | 'unit_cost'>;
type Stocked = Tables['stock_movements'];

/** Of several computers that completed a batch apart, the last one puts its stock right: it has all that it has moved. */
const COMPLETED_HERE = `SELECT b.id, b.unit_cost FROM production_batches b
  WHERE b.id IN (SELECT value FROM json_each(?)) AND b.status = 'completed' AND EXISTS (SELECT 1 FROM audit_logs l
    WHERE l.entity = 'production_batch' AND l.entity_id = CAST(b.id AS TEXT) AND l.action = 'production.batch_completed'
      AND l.created_at >= b.completed_at AND ${madeHere('l.device_id')})`;

const STOCKED = `SELECT * FROM stock_movements WHERE reference_type = 'production_batch' AND reference_id = ?
  AND movement_type = 'production_output' ORDER BY created_at DESC, id`;

/**
 * One computer may have counted some pieces of a batch that another one completed meanwhile. They are the same pieces, so a
 * completed batch has put as many of each size into stock as it says, also after it was opened again.
 */
export function settleBatchPieces(ctx: ServiceContext, batchIds: readonly number[]): void {
  const completed = ctx.db.prepare<Completed>(COMPLETED_HERE).all(JSON.stringify(batchIds), ctx.deviceId);
  for (const { id, unit_cost } of completed) {
    const stocked = ctx.db.prepare<Stocked>(STOCKED).all(id);
    const outputs = outputsOf(ctx, id);
    if (sumOf(stocked, 'quantity') === sumOf(outputs, 'produced')) continue;
    for (const [variant, moves] of Map.groupBy(stocked, ({ variant_id }) => variant_id)) {
      const size = outputs.filter(({ variant_id }) => variant_id === variant);
      const [last = moves[0]!, ...others] = moves.filter(({ quantity }) => quantity > 0);
      // What has gone out since the batch was opened again leaves nothing of what came in before.
      let left = tidyQuantity(sumOf(moves, 'quantity') - last.quantity);
      for (const other of others) {
        const quantity = Math.max(0, tidyQuantity(other.quantity - Math.max(0, left)));
        left = tidyQuantity(left - other.quantity + quantity);
        if (quantity !== other.quantity) correctMovement(ctx, other, { quantity, unit_cost });
      }
      correctMovement(ctx, last, { quantity: tidyQuantity(sumOf(size, 'produced') - left), unit_cost });
    }
  }
}

const sumOf = <Key extends string>(all: readonly { [K in Key]: number }[], key: Key) =>
  all.reduce((sum, one) => tidyQuantity(sum + one[key]), 0);
