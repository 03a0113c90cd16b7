/*
 * Works out three read-only views of production: open batches by stage, material used against
 * plan, and styles to make more of. The board is built in memory from listBatches, while the other
 * two let SQL do the sums and finish the percentages or suggestions per row. Nothing is stored, so
 * each call reflects the database as it is then.
 */
import {
  BATCH_LABELS,
  BATCH_STATUSES,
  isOpenBatch,
  variancePercent,
} from '../../../shared/fashion/production.ts';
import { tidyQuantity } from '../../../shared/quantity.ts';
import { roundTo } from '../../../shared/rounding.ts';
import type { ServiceContext } from '../../context.ts';
import { filters } from '../../db/filters.ts';
import { expiredStock } from '../inventory/sellable.ts';
import { beginningOf, endOf, today } from '../settings/clock.ts';
import { listBatches, OPEN_BATCH } from './batches.ts';
import { newestBom } from './costing.ts';
import { orderedAhead } from './orderedAhead.ts';
import type { RestockSuggestion, VarianceRow, WipBoard } from './records.ts';

export function wipBoard(ctx: ServiceContext): WipBoard {
  // Grouping keeps the order of listBatches, so each column stays sorted by due date.
  const batchesIn = Map.groupBy(listBatches(ctx, 'open'), ({ status }) => status);
  // Goes over the statuses and not the groups, so a stage without batches still gets a column,
  // with 0 pieces.
  const columns = BATCH_STATUSES.filter(isOpenBatch).map((status) => {
    const batches = batchesIn.get(status) ?? [];
    return {
      status,
      label: BATCH_LABELS[status],
      batches,
      pieces: batches.reduce((sum, batch) => sum + batch.left, 0),
      late: batches.filter((batch) => batch.late).length,
    };
  });
  // Only a strictly larger column takes over, so the earlier stage wins a tie: with 12, 30 and 30
  // pieces the second is the bottleneck. When every column is at 0 there is none.
  const fullest = columns.reduce((most, column) => (column.pieces > most.pieces ? column : most));
  return { columns, bottleneck: fullest.pieces > 0 ? fullest.status : null };
}

/**
 * These are pieces of SQL that variance puts straight into its query, so they must stay fixed
 * text. The left join keeps material without a worker, under 'Not recorded'.
 */
const GROUPS = {
  style: { name: 'p.name', join: 'JOIN products p ON p.id = b.product_id' },
  worker: { name: `COALESCE(u.full_name, 'Not recorded')`, join: 'LEFT JOIN users u ON u.id = m.worker_id' },
};

/** Material planned against material used, in the batches that were cut in the period. */
export function variance(
  ctx: ServiceContext,
  by: keyof typeof GROUPS,
  from?: string | null,
  to?: string | null,
): VarianceRow[] {
  // Cancelled batches still count, as their material was used. Once either end of the period is
  // given, a batch without cut_at drops out, because a comparison with NULL does not hold.
  const { conditions, params, where } = filters('b.deleted_at IS NULL', `b.status <> 'planned'`);
  if (from) where('b.cut_at >= ?', beginningOf(ctx, from));
  if (to) where('b.cut_at < ?', endOf(ctx, to));
  const { name, join } = GROUPS[by];
  // cost_over is rounded for each material line before summing, and is negative where less was
  // used than planned. With 10 planned, 12 issued, 1 returned and a unit cost of 500, the line
  // adds 500. Rows are grouped by name, so two styles with the same name share one.
  return ctx.db
    .prepare<Omit<VarianceRow, 'variance_percent' | 'waste_percent'>>(
      `SELECT ${name} AS name, ROUND(SUM(m.planned_qty), 6) AS planned,
         ROUND(SUM(m.issued_qty - m.returned_qty), 6) AS used, ROUND(SUM(m.wasted_qty), 6) AS wasted,
         SUM(ROUND(ROUND(m.issued_qty - m.returned_qty - m.planned_qty, 6) * m.unit_cost)) AS cost_over
       FROM production_batches b JOIN batch_materials m ON m.batch_id = b.id ${join}
       WHERE ${conditions.join(' AND ')} GROUP BY 1 ORDER BY ${name} COLLATE NOCASE`,
    )
    .all(...params)
    .map((row) => ({
      ...row,
      variance_percent: variancePercent(row.planned, row.used),
      waste_percent: row.used > 0 ? roundTo((row.wasted / row.used) * 100, 1) : 0,
    }));
}

/**
 * Styles with a bill that are at or below their reorder level, with the pieces that bring them to twice that. What is in
 * stock or being made for pre-orders is not there for the shop.
 */
export function restockSuggestions(ctx: ServiceContext): RestockSuggestion[] {
  const aheadOf = Map.groupBy(orderedAhead(ctx), ({ product_id }) => product_id);
  // TOTAL gives 0 for a style without stock rows, where SUM would give NULL and lose the figure.
  // MAX(0, …) keeps a batch that made more than planned from reducing what the others will bring.
  return ctx.db
    .prepare<Omit<RestockSuggestion, 'promised' | 'suggested'>>(
      `SELECT p.id, p.name, p.reorder_level, bill.id AS bom_id,
         ROUND((SELECT TOTAL(quantity) FROM inventory_levels WHERE product_id = p.id)
           - ${expiredStock('product_id = p.id')}, 6) AS on_hand,
         COALESCE(making.pieces, 0) AS in_production
       FROM style_boms bill CROSS JOIN products p ON p.id = bill.product_id
       LEFT JOIN (SELECT b.product_id, SUM(MAX(0, b.planned_qty - b.produced_qty - b.rejected_qty)) AS pieces
         FROM production_batches b
         WHERE ${OPEN_BATCH} AND b.deleted_at IS NULL GROUP BY b.product_id) making ON making.product_id = p.id
       WHERE bill.id = ${newestBom('p.id')} AND bill.is_composite = 0
         AND p.deleted_at IS NULL AND p.is_active = 1 AND p.reorder_level > 0
       ORDER BY p.name COLLATE NOCASE, p.id`,
    )
    .all(today(ctx))
    .flatMap((style) => {
      // Only the part of each pre-order that is not missing is promised: 8 ordered with 3 missing
      // takes 5 from what the shop can count on.
      const promised = (aheadOf.get(style.id) ?? []).reduce(
        (sum, { ordered, missing }) => sum + ordered - missing,
        0,
      );
      // With 6 on hand, 4 in production and 5 promised, 5 are covered. At a reorder level of 5 the
      // style is listed, and 2 × 5 − 5 suggests 5 more.
      const covered = tidyQuantity(style.on_hand + style.in_production - promised);
      if (covered > style.reorder_level) return [];
      // Tidied before rounding up, so that a tiny floating-point remainder does not add a whole
      // piece.
      return { ...style, promised, suggested: Math.ceil(tidyQuantity(2 * style.reorder_level - covered)) };
    });
}
