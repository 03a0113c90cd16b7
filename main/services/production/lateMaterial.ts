import { english } from '../../../shared/i18n/english.ts';
import { roundMoney } from '../../../shared/money.ts';
import type { ServiceContext } from '../../context.ts';
import { madeHere } from '../../db/madeHere.ts';
import { takeOffBackTwice } from '../inventory/backTwice.ts';
import { postJournal, signedLine } from '../ledger/posting.ts';

type Late = { id: number; batch_no: string; late: number };

/**
 * SQL for the batches whose material comes to another cost than they have counted, by more than was rounded. Material
 * without stock moved nothing that could be compared.
 */
const late = ({ batches = 'TRUE', writtenOff = '0' }) => `
  SELECT b.id, b.batch_no, TOTAL(-m.quantity * m.unit_cost) - b.material_cost - ${writtenOff} AS late
  FROM production_batches b CROSS JOIN stock_movements m
    ON m.reference_type = 'production_batch' AND m.reference_id = b.id AND m.movement_type <> 'production_output'
  WHERE b.id IN (SELECT value FROM json_each(?)) AND ${batches}
    AND NOT EXISTS (SELECT 1 FROM batch_materials i JOIN products p ON p.id = i.product_id
      WHERE i.batch_id = b.id AND i.issued_qty > 0 AND p.track_stock = 0)
  GROUP BY b.id HAVING ABS(late) > COUNT(*) / 2.0`;

const LATE_IN_OPEN = late({});
const LATE_IN_COMPLETED = late({
  batches: `b.status = 'completed' AND ${madeHere('b.device_id')}`,
  writtenOff: `(SELECT TOTAL(l.debit - l.credit) FROM journal_entries e JOIN journal_lines l ON l.entry_id = e.id
    WHERE e.reference_type = 'production_batch' AND e.reference_id = b.id AND l.posted_as = '5100')`,
});

/** Two computers may both have taken material for an open batch, of which its record counts only the later. */
export function withAllMaterial<Batch extends { id: number; material_cost: number }>(
  ctx: ServiceContext,
  batch: Batch,
): Batch {
  const found = ctx.db.prepare<Late>(LATE_IN_OPEN).get(JSON.stringify([batch.id]));
  return found ? { ...batch, material_cost: batch.material_cost + roundMoney(found.late) } : batch;
}

/**
 * One computer may have taken material for a batch, or brought some back, that another completed meanwhile. The pieces
 * keep the cost that they went into stock at, so the difference is a stock loss or gain. It changes when news of a later
 * count arrives, whose pieces bear that material.
 */
function writeOffLateMaterial(ctx: ServiceContext, batchIds: readonly number[]): void {
  const found = ctx.db.prepare<Late>(LATE_IN_COMPLETED).all(JSON.stringify(batchIds), ctx.deviceId);
  for (const { id, batch_no, late } of found) {
    const lost = roundMoney(late);
    postJournal(ctx, {
      memo: english('finance.memo.stock_corrected', { number: batch_no }),
      reference_type: 'production_batch',
      reference_id: id,
      lines: [signedLine('5100', lost), signedLine('1200', -lost)],
    });
  }
}

/** Material that two computers both brought back from a batch is on the shelf once, and what one of them added late is lost. */
export function settleBatchMaterial(ctx: ServiceContext, batchIds: readonly number[]): void {
  for (const id of batchIds) takeOffBackTwice(ctx, 'production_batch', id);
  writeOffLateMaterial(ctx, batchIds);
}
