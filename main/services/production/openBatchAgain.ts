/*
 * Undoes what completeBatch did, in one transaction. It first reads what the batch cost and what
 * it put into stock, then takes the pieces out, corrects the product's cost and the journal, and
 * last clears the counts and puts the batch back to quality check. The reading must stay ahead of
 * the writing, since the later steps change the very rows and sums that the amounts come from.
 */
import { isOpenBatch } from '../../../shared/fashion/production.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import { english } from '../../../shared/i18n/english.ts';
import type { ServiceContext } from '../../context.ts';
import { BATCH_LABOUR } from '../../db/documentSums.ts';
import { actWhileOpen } from '../../db/recordState.ts';
import { updateRow } from '../../db/rows.ts';
import { asSameAct } from '../../db/sameAct.ts';
import type { Tables } from '../../db/tables.ts';
import { invalid, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { costWithoutTakenBack, postNewCosts } from '../inventory/averageCost.ts';
import { moveEntered } from '../inventory/counts/lateDocuments.ts';
import { stockCost } from '../inventory/goods.ts';
import type { StockMovementRequest } from '../inventory/movements.ts';
import { moveStock } from '../inventory/portions.ts';
import { postJournal, signedLine } from '../ledger/posting.ts';
import { getBatch } from './batches.ts';
import { servicesIn, stockedEarlier } from './completeBatch.ts';
import type { BatchDetail } from './records.ts';

type Stocked = Pick<Tables['stock_movements'], 'variant_id' | 'warehouse_id' | 'quantity'> & {
  /**
   * Never null here, because stockedBy leaves out movements without a cost.
   */
  unit_cost: number;
};

/**
 * For a batch that somebody counted or entered wrongly: its pieces leave the stock as if they had never come in, and it can be
 * counted again, get other material, or be cancelled.
 */
export function openBatchAgain(
  ctx: ServiceContext,
  { id, before_count }: ChannelData<'production.openAgain'>,
): BatchDetail {
  requireUser(ctx);
  return ctx.db.transaction(() => {
    const detail = getBatch(ctx, id);
    const { batch, outputs } = detail;
    const { uuid, batch_no, status, product_id, completed_at } = batch;
    // Somebody else has just opened it.
    if (isOpenBatch(status)) return detail;
    // Past this check the batch is neither open nor cancelled, so there is a completion to undo.
    if (status === 'cancelled')
      throw invalid(msg('errors.production.batch_no_b_status', { batch_no, b_status: status }));
    const memo = english('finance.memo.stock_corrected', { number: batch_no });
    const act = (...steps: string[]) =>
      actWhileOpen('production_batches', batch, uuid, 'open again', ...steps);
    // The same sum that completeBatch moved from 5200 to 1200. It is taken from the batch as read
    // above, before the overhead is cleared.
    const absorbed = batch.labour_cost + batch.overhead_cost + servicesIn(ctx, id);
    // What the pieces' unit costs could not hold. A batch that cost 1000 and stocked 3 pieces at
    // 333 leaves 1. Read after the loop below, the stocked value would already be reduced by the
    // pieces taken out.
    const rounded =
      batch.material_cost + batch.labour_cost + batch.overhead_cost - stockedEarlier(ctx, id).value;

    /** What the stock is worth beyond what the movements say. */
    let value = 0;
    for (const [place, { quantity, unit_cost, ...goods }] of stockedBy(ctx, id).entries()) {
      // Goes out as a negative production_output of the same batch, so stockedEarlier adds both up
      // and a new completion doesn't count these pieces as stocked before.
      const taken: StockMovementRequest = {
        ...{ ...goods, product_id, quantity: -quantity, unit_cost, note: batch_no, allow_negative: true },
        movement_type: 'production_output',
        ...{ reference_type: 'production_batch', reference_id: id },
      };
      // For 3 pieces that came in at 333 where stockCost gives 300, this adds 99.
      value += quantity * (unit_cost - stockCost(ctx, taken));
      const known_since = completed_at ?? undefined;
      asSameAct(ctx, act(String(place)), () =>
        moveEntered(ctx, taken, { before_count, known_since }, (moved) => moveStock(ctx, moved)),
      );
    }
    value += costWithoutTakenBack(
      ctx,
      product_id,
      new Set(outputs.flatMap(({ variant_id }) => variant_id ?? [])),
    );
    asSameAct(ctx, act('cost'), () => postNewCosts(ctx, memo, [[product_id, { sold: -value }]]));
    // The three lines add up to zero: with 400 absorbed and 1 rounded, they are 400, -399 and -1.
    asSameAct(ctx, act(), () =>
      postJournal(ctx, {
        memo,
        reference_type: 'production_batch',
        reference_id: id,
        lines: [
          { account: '5200', debit: absorbed },
          signedLine('1200', rounded - absorbed),
          signedLine('5000', -rounded),
        ],
      }),
    );

    // completeBatch adds its count to what the outputs hold, so old numbers left here would be
    // counted twice.
    for (const output of outputs)
      updateRow(ctx, 'batch_outputs', output.id, { produced: 0, rejected: 0 }, false);
    // Completing stored the labour with the bill's unpaid part included, and completing again adds
    // that part anew. So the labour is worked out afresh instead of being kept.
    const { labour_cost } = ctx.db
      .prepare<{ labour_cost: number }>(
        `SELECT ${BATCH_LABOUR} AS labour_cost FROM production_batches own WHERE id = ?`,
      )
      .get(id)!;
    // completeBatch accepts a batch in qc. The material cost stays as it is, since no material is
    // moved here.
    updateRow(ctx, 'production_batches', id, {
      ...{ status: 'qc', completed_at: null, produced_qty: 0, rejected_qty: 0 },
      ...{ labour_cost, overhead_cost: 0, unit_cost: 0 },
    });
    audit(
      ctx,
      'production.batch_opened_again',
      'production_batch',
      id,
      { produced: batch.produced_qty },
      null,
    );
    return getBatch(ctx, id);
  });
}

/**
 * What is still in stock from this batch, by variant, warehouse and unit cost. Pieces that came in
 * and were taken out at the same cost, such as 5 and -5, cancel out and are skipped, so a batch
 * can be opened again more than once. The tiny limit and the rounding keep remainders of decimal
 * sums from passing as goods. The fixed order matters because each row's place becomes part of its
 * act.
 */
function stockedBy({ db }: ServiceContext, batchId: number): Stocked[] {
  return db
    .prepare<Stocked>(
      `SELECT variant_id, warehouse_id, unit_cost, ROUND(SUM(quantity), 6) AS quantity FROM stock_movements
       WHERE reference_type = 'production_batch' AND reference_id = ? AND movement_type = 'production_output'
         AND unit_cost IS NOT NULL
       GROUP BY variant_id, warehouse_id, unit_cost HAVING SUM(quantity) > 5e-7 ORDER BY MIN(id)`,
    )
    .all(batchId);
}
