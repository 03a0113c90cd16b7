import { english } from '../../../../shared/i18n/english.ts';
import type { ServiceContext } from '../../../context.ts';
import { updateRow } from '../../../db/rows.ts';
import { now } from '../../../db/time.ts';
import { stockCost } from '../goods.ts';
import { recordLateMovement } from '../lateMovement.ts';
import { levelKey } from './binStock.ts';
import { countedBetween } from './countedBetween.ts';
import { DOCUMENTS } from './documents.ts';
import { movementOf } from './pickLists.ts';
import type { PickLine, PickList } from './records.ts';
import { leavePickedFor } from './soldPicks.ts';

const TAKEN = Object.entries(DOCUMENTS)
  .map(([table, { type, number }]) => `SELECT '${type}' AS type, id FROM ${table} WHERE ${number} = ?4`)
  .join(' UNION ALL ');

/** When the document that a line leaves with last took such goods out of the warehouse. */
export function takenAt(ctx: ServiceContext, { warehouse_id }: PickList, line: PickLine): string | null {
  const taken = ctx.db.prepare<{ at: string | null }>(
    `SELECT MAX(m.created_at) AS at FROM (${TAKEN}) d CROSS JOIN stock_movements m
       ON m.reference_type = d.type AND m.reference_id = d.id
     WHERE +m.product_id = ?1 AND IFNULL(m.variant_id, 0) = ?2 AND +m.warehouse_id = ?3 AND m.quantity < 0`,
  );
  return taken.get(...levelKey({ ...line, warehouse_id }), line.leaves_with)!.at;
}

/**
 * A transfer or another document may take its goods out of stock some time before they are picked, or after they have
 * left. A count in between has found them in their bin although they were off the stock, or missed them although they
 * weren't. `out_of_count` says that this is done.
 */
export function leaveCountsBetween(
  ctx: ServiceContext,
  list: PickList,
  line: PickLine,
  takenAt: string,
): void {
  if (line.out_of_count) return;
  const { picked_quantity: quantity } = line;
  const leftAt = list.dispatched_at ?? now();
  updateRow(ctx, 'pick_list_items', line.id, { out_of_count: quantity }, false);
  if (takenAt < leftAt) {
    leavePickedFor(ctx, list, line, { ...line, taken_at: takenAt }, quantity);
    return;
  }
  const { allow_negative: _, ...stock } = movementOf(list, line);
  if (!ctx.db.prepare(countedBetween('?4', '?5')).get(...levelKey(stock), leftAt, takenAt)) return;
  const note = english('finance.memo.dispatched', { number: list.pick_no });
  const moved = { ...stock, reference_type: 'putaway', note, user_id: ctx.user?.id };
  const gone = { ...moved, unit_cost: stockCost(ctx, stock), movement_type: 'transfer_out' };
  recordLateMovement(ctx, { ...gone, quantity: -quantity, created_at: leftAt });
  recordLateMovement(ctx, { ...gone, movement_type: 'transfer_in', quantity, created_at: takenAt });
}
