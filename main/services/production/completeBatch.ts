import { piecesLeft } from '../../../shared/fashion/production.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import { english } from '../../../shared/i18n/english.ts';
import { roundMoney } from '../../../shared/money.ts';
import { tidyQuantity } from '../../../shared/quantity.ts';
import type { ServiceContext } from '../../context.ts';
import { actWhileOpen } from '../../db/recordState.ts';
import { findRow, insertRow, updateRow } from '../../db/rows.ts';
import { asSameAct, isDoneElsewhere } from '../../db/sameAct.ts';
import { now } from '../../db/time.ts';
import { invalid, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { fashionOf } from '../atelier/settings.ts';
import { audit } from '../audit/audit.ts';
import { updateAverageCost } from '../inventory/averageCost.ts';
import { materialCut } from '../inventory/correctedPrices.ts';
import { moveEntered } from '../inventory/counts/lateDocuments.ts';
import { recordMovement, type StockMovementRequest } from '../inventory/movements.ts';
import { defaultWarehouseId } from '../inventory/places.ts';
import { beginBatches, settleBatches } from '../inventory/portions.ts';
import { postStockValue } from '../inventory/stockValue.ts';
import { postJournal } from '../ledger/posting.ts';
import { checkedCost } from '../workforce/checkedCost.ts';
import { unpaidLabour } from '../workforce/pieceRates.ts';
import { getBatch, openBatch, outputsOf } from './batches.ts';
import { withAllMaterial } from './lateMaterial.ts';
import { settleBatchPieces } from './madeApart.ts';
import type { BatchDetail, BatchOutput, ProductionBatch } from './records.ts';
import { variantsOf, variantToStock } from './variants.ts';

/**
 * Puts the good pieces into stock at what they really cost. They bear the cost of the rejected ones too. While others of the
 * batch are still being made, a piece costs what is known so far, and the last ones bear the rest.
 */
export function completeBatch(ctx: ServiceContext, input: ChannelData<'production.complete'>): BatchDetail {
  requireUser(ctx);
  const id = input.batch_id;
  return ctx.db.transaction(() => {
    const batch = withAllMaterial(ctx, openBatch(ctx, id));
    if (batch.status !== 'finishing' && batch.status !== 'qc') {
      throw invalid(msg('errors.production.batch_completed_after_finishing_quality'));
    }
    const variants = variantsOf(ctx, batch.product_id);
    const outputs = outputsOf(ctx, id).map((output) => {
      const count = input.outputs.find(({ output_id }) => output_id === output.id);
      // The style may be sold in sizes only since the batch was planned.
      const variant_id = variantToStock(variants, output);
      const good = count?.produced ?? 0;
      const rejected = output.rejected + (count?.rejected ?? 0);
      return { ...output, variant_id, good, produced: output.produced + good, rejected };
    });
    const earlier = stockedEarlier(ctx, id);
    const part = earlier.pieces > 0 ? [String(earlier.pieces)] : [];
    const act = (...steps: string[]) =>
      actWhileOpen('production_batches', batch, batch.uuid, 'complete', ...steps);
    const acts = [act(), ...outputs.map((_output, place) => act(String(place), ...part))];
    if (acts.some((one) => isDoneElsewhere(ctx, one)))
      throw invalid(
        msg('errors.production.batch_no_b_status', { batch_no: batch.batch_no, b_status: 'completed' }),
      );
    const good = outputs.reduce((sum, output) => sum + output.good, 0);
    const produced = outputs.reduce((sum, output) => tidyQuantity(sum + output.produced), 0);
    const rejected = outputs.reduce((sum, output) => sum + output.rejected, 0);
    const toCome = input.more_to_come ? outputs.reduce((sum, output) => sum + piecesLeft(output), 0) : 0;
    if (produced === 0 || (good === 0 && toCome > 0))
      throw invalid(msg('errors.production.count_least_one_good_piece_cancel'));

    const { expiry_date, before_count } = input;
    if (batch.track_expiry && good > 0 && !expiry_date)
      throw invalid(msg('errors.purchasing.expiry_date_required_name', { it_name: batch.product_name }));
    if (expiry_date) beginBatches(ctx, batch.product_id);

    // What a supplier's price was corrected by since is off the cost of sales already.
    const corrected = materialCut(ctx.db, id);
    const material_cost = Math.max(0, batch.material_cost - corrected);
    const { labour, overhead } = labourAndOverhead(ctx, { ...batch, material_cost }, produced + toCome);
    const total = checkedCost(material_cost + labour + overhead);
    const left = total - earlier.value;
    const unit_cost = good > 0 ? Math.max(0, roundMoney(left / (good + toCome))) : 0;
    for (const [place, output] of outputs.entries()) {
      updateRow(
        ctx,
        'batch_outputs',
        output.id,
        { variant_id: output.variant_id, produced: output.produced, rejected: output.rejected },
        false,
      );
      if (output.good > 0)
        asSameAct(ctx, act(String(place), ...part), () =>
          stockSize(ctx, batch, output, { unit_cost, expiry_date, before_count }),
        );
    }
    if (toCome > 0) {
      updateRow(ctx, 'production_batches', id, { produced_qty: produced, rejected_qty: rejected });
      audit(ctx, 'production.batch_partly_made', 'production_batch', id, null, { good, toCome, unit_cost });
      return getBatch(ctx, id);
    }
    updateRow(ctx, 'production_batches', id, {
      status: 'completed',
      completed_at: now(),
      produced_qty: produced,
      rejected_qty: rejected,
      material_cost: batch.material_cost,
      labour_cost: labour,
      overhead_cost: overhead,
      unit_cost: roundMoney(total / produced),
    });
    // The materials were part of the stock's value already, but for services such as embroidery.
    const absorbed = labour + overhead + servicesIn(ctx, id);
    asSameAct(ctx, act(), () =>
      postJournal(ctx, {
        memo: english('finance.memo.finished_goods', { number: batch.batch_no }),
        reference_type: 'production_batch',
        reference_id: id,
        lines: [
          { account: '1200', debit: absorbed },
          { account: '5200', credit: absorbed },
        ],
      }),
    );
    // What the rounded cost of a piece can't hold, no sale could take out of Inventory again.
    asSameAct(ctx, act('rounding'), () =>
      postStockValue(
        ctx,
        { sold: left + batch.material_cost - material_cost - unit_cost * good },
        english('finance.memo.finished_goods', { number: batch.batch_no }),
      ),
    );
    audit(ctx, 'production.batch_completed', 'production_batch', id, null, { produced, rejected, unit_cost });
    // Another computer may have counted some before it heard that the batch was opened again.
    settleBatchPieces(ctx, [id]);
    return getBatch(ctx, id);
  });
}

/** What the batch has put into stock so far. */
export function stockedEarlier(ctx: ServiceContext, batchId: number): { pieces: number; value: number } {
  return ctx.db
    .prepare<{ pieces: number; value: number }>(
      `SELECT TOTAL(quantity) AS pieces, TOTAL(quantity * unit_cost) AS value FROM stock_movements
       WHERE reference_type = 'production_batch' AND reference_id = ? AND movement_type = 'production_output'`,
    )
    .get(batchId)!;
}

export function servicesIn(ctx: ServiceContext, batchId: number): number {
  return ctx.db
    .prepare<{ cost: number }>(
      `SELECT TOTAL(ROUND((m.issued_qty - m.returned_qty) * m.unit_cost)) AS cost
       FROM batch_materials m JOIN products p ON p.id = m.product_id
       WHERE m.batch_id = ? AND p.track_stock = 0`,
    )
    .get(batchId)!.cost;
}

/**
 * At each stage, a piece costs what somebody earned by making it, or else what the bill says. The cost of fixing some comes
 * on top. Embellishment and packaging count as overhead.
 */
function labourAndOverhead(ctx: ServiceContext, batch: ProductionBatch, produced: number) {
  const bill = batch.bom_id ? findRow(ctx, 'style_boms', batch.bom_id) : undefined;
  const labour = batch.labour_cost + (bill ? unpaidLabour(ctx, batch.id, bill.id, produced) : 0);
  const percent = bill?.overhead_percent ?? fashionOf(ctx).overhead_percent;
  const perPiece = bill ? bill.overhead_per_unit + bill.embellishment_cost + bill.packaging_cost : 0;
  return {
    labour,
    overhead: roundMoney(((batch.material_cost + labour) * percent) / 100) + perPiece * produced,
  };
}

function stockSize(
  ctx: ServiceContext,
  batch: ProductionBatch,
  output: BatchOutput & { good: number },
  {
    unit_cost,
    expiry_date,
    before_count,
  }: Pick<ChannelData<'production.complete'>, 'expiry_date' | 'before_count'> & { unit_cost: number },
): void {
  const { variant_id, good: quantity } = output;
  const place = { product_id: batch.product_id, variant_id, warehouse_id: defaultWarehouseId(ctx) };
  // The till sells a style that is kept in batches only out of batches.
  const batch_id = findRow(ctx, 'products', batch.product_id)?.track_batches
    ? insertRow(ctx, 'product_batches', {
        ...place,
        batch_no: batch.batch_no,
        expiry_date: expiry_date || null,
        cost_price: unit_cost,
        quantity: 0,
      })
    : null;
  const made: StockMovementRequest = {
    ...place,
    batch_id,
    movement_type: 'production_output',
    quantity,
    unit_cost,
    reference_type: 'production_batch',
    reference_id: batch.id,
    note: `${batch.batch_no} · ${output.size}`,
    // An oversold style may still be below zero afterwards.
    allow_negative: true,
  };
  moveEntered(ctx, made, { before_count }, (goods) => recordMovement(ctx, goods));
  settleBatches(ctx, made);
  updateAverageCost(ctx, batch.product_id, { variant_id, quantity, unit_cost });
}
