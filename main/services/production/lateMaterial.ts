import { english } from '../../../shared/i18n/english.ts';
import { roundMoney } from '../../../shared/money.ts';
import type { ServiceContext } from '../../context.ts';
import { madeHere } from '../../db/madeHere.ts';
import { updateRow } from '../../db/rows.ts';
import { asSameAct, writtenInAct } from '../../db/sameAct.ts';
import { takeOffBackTwice } from '../inventory/backTwice.ts';
import { postStockValue } from '../inventory/stockValue.ts';

type Late = { id: number; uuid: string; batch_no: string; counted: number; taken: number };

/**
 * SQL for the batches whose material comes to another cost than they have counted, by more than was rounded. Material
 * without stock moved nothing that could be compared.
 */
const late = (batches: string) => `
  SELECT b.id, b.uuid, b.batch_no, b.material_cost AS counted, TOTAL(-m.quantity * m.unit_cost) AS taken
  FROM production_batches b CROSS JOIN stock_movements m
    ON m.reference_type = 'production_batch' AND m.reference_id = b.id AND m.movement_type <> 'production_output'
  WHERE b.id IN (SELECT value FROM json_each(?)) AND ${batches}
    AND NOT EXISTS (SELECT 1 FROM batch_materials i JOIN products p ON p.id = i.product_id
      WHERE i.batch_id = b.id AND i.issued_qty > 0 AND p.track_stock = 0)
  GROUP BY b.id HAVING ABS(taken - counted) > COUNT(*) / 2.0`;

const LATE = late(`b.status = 'completed' AND ${madeHere('b.device_id')}`);

/** Two computers may both have taken material for an open batch, of which its record counts only the later. */
export function withAllMaterial<Batch extends { id: number; material_cost: number }>(
  ctx: ServiceContext,
  batch: Batch,
): Batch {
  const found = ctx.db.prepare<Late>(late('TRUE')).get(JSON.stringify([batch.id]));
  return found ? { ...batch, material_cost: roundMoney(found.taken) } : batch;
}

/**
 * One computer may have taken material for a batch, or brought some back, that another completed meanwhile. The pieces
 * keep the cost that they went into stock at, so the difference is a stock loss or gain. Both may have completed it, so
 * call it once nothing more is on its way.
 */
function writeOffLateMaterial(ctx: ServiceContext, batchIds: readonly number[]): void {
  const found = ctx.db.prepare<Late>(LATE).all(JSON.stringify(batchIds), ctx.deviceId);
  for (const { id, uuid, batch_no, counted, taken } of found) {
    const material_cost = roundMoney(taken);
    updateRow(ctx, 'production_batches', id, { material_cost });
    const act = [uuid, 'late material', String(counted), String(material_cost)];
    if (writtenInAct(ctx.db, 'journal_entries', act)) continue;
    asSameAct(ctx, act, () =>
      postStockValue(
        ctx,
        { corrected: counted - material_cost },
        english('finance.memo.stock_corrected', { number: batch_no }),
      ),
    );
  }
}

/** Material that two computers both brought back from a batch is on the shelf once, and what one of them added late is lost. */
export function settleBatchMaterial(ctx: ServiceContext, batchIds: readonly number[]): void {
  for (const id of batchIds) takeOffBackTwice(ctx, 'production_batch', id);
  writeOffLateMaterial(ctx, batchIds);
}
