import { english } from '../../../../shared/i18n/english.ts';
import type { ServiceContext } from '../../../context.ts';
import { updateRow } from '../../../db/rows.ts';
import { stockCost } from '../goods.ts';
import { recordLateMovement } from '../lateMovement.ts';
import { takenAt } from './documents.ts';
import { movementOf } from './pickLists.ts';
import type { PickLine, PickList } from './records.ts';
import { countSince, leaveArrivedCounts, leaveLaterCounts } from './soldPicks.ts';

/**
 * A transfer or another document may take its goods out of stock some time after a list has sent them. They are off the
 * stock in between too, so that a count on whichever computer was right to miss them. `out_of_count` says that this is
 * done.
 */
export function leaveWithDocument(
  ctx: ServiceContext,
  list: PickList,
  line: PickLine,
  created_at: string,
): void {
  const leftAt = list.dispatched_at!;
  const { picked_quantity: quantity } = line;
  if (line.out_of_count === quantity) return;
  if ((takenAt(ctx, list, line) ?? created_at) < leftAt) {
    leaveLaterCounts(ctx, list, line);
    return;
  }
  updateRow(ctx, 'pick_list_items', line.id, { out_of_count: quantity }, false);
  const { allow_negative: _, ...stock } = movementOf(list, line);
  const note = english('finance.memo.dispatched', { number: list.pick_no });
  const { leaves_with: sent_for } = line;
  const moved = { ...stock, reference_type: 'putaway', sent_for, note, user_id: ctx.user?.id };
  const gone = { ...moved, unit_cost: stockCost(ctx, stock), movement_type: 'transfer_out' };
  recordLateMovement(ctx, { ...gone, quantity: -quantity, created_at: leftAt });
  recordLateMovement(ctx, { ...gone, movement_type: 'transfer_in', quantity, created_at });
  const counted = ctx.db.prepare<{ id: number | null }>(
    `SELECT ${countSince('m')} AS id FROM (SELECT ? AS product_id, ? AS warehouse_id, ? AS created_at) m`,
  );
  const { id } = counted.get(line.product_id, list.warehouse_id, leftAt)!;
  if (id) leaveArrivedCounts(ctx, [id], line.product_id);
}
