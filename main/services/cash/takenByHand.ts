import { addDays } from '../../../shared/days.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import { AppError } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { may } from '../../may.ts';
import { beginningOf, dayOf, endOf, today } from '../settings/clock.ts';
import { ownerClause } from '../users/visibility.ts';
import { OPENED_HERE } from './drawer.ts';

/** For how long it may have been taken out before somebody enters what it paid. Next week's may be as much. */
const DAYS = 6;

/** SQL for the `cash_shifts` of a branch that somebody may be asked about. */
export function drawersSeen(ctx: ServiceContext, branch_id: number | null) {
  const seen = may(ctx, 'cash.shift.any')
    ? { sql: 'TRUE', params: [] }
    : ownerClause(ctx, 'shift', 'user_id');
  return {
    sql: `(branch_id <> ?) IS NOT TRUE AND ${OPENED_HERE} AND ${seen.sql}`,
    params: [branch_id, ctx.deviceId, ...seen.params],
  };
}

/** What was moved by hand, other than the owner's own money, which is in the ledger already. Name the movements `m`. */
export const BY_HAND = `m.reference_type IS NULL AND NOT EXISTS (
  SELECT 1 FROM journal_entries e JOIN journal_lines l ON l.entry_id = e.id AND l.posted_as = '3000'
  WHERE e.reference_type = 'cash_shift' AND e.reference_id = m.shift_id AND e.memo = m.reason AND l.debit + l.credit = m.amount)`;

/**
 * Whether somebody had recorded as cash out what is now entered as paid from a drawer, and on which day. That drawer has paid it
 * already, and another one would pay it a second time and be over at its count. Only people know, so they are asked.
 */
export function takenByHand(
  ctx: ServiceContext,
  { amount, day = today(ctx), branch_id }: { amount: number; day?: string; branch_id: number | null },
  { taken_by_hand }: Pick<ChannelData<'expenses.save'>, 'taken_by_hand'>,
): { shift_id: number; day: string } | null {
  if (!taken_by_hand) return null;
  const drawers = drawersSeen(ctx, branch_id);
  // Whoever enters it late may leave the day at today.
  const first = day === today(ctx) ? addDays(day, -DAYS) : day;
  const taken = ctx.db
    .prepare<{ shift_id: number; at: string; reason: string; name: string }>(
      `SELECT m.shift_id, m.created_at AS at, m.reason, COALESCE(u.full_name, '') AS name
       FROM cash_movements m LEFT JOIN users u ON u.id = m.user_id
       WHERE m.shift_id IN (SELECT id FROM cash_shifts WHERE COALESCE(closed_at, '9999') >= ? AND ${drawers.sql})
         AND m.kind = 'cash_out' AND m.amount = ? AND m.created_at >= ? AND m.created_at < ? AND ${BY_HAND}
       ORDER BY m.id DESC LIMIT 1`,
    )
    .get(beginningOf(ctx, first), ...drawers.params, amount, beginningOf(ctx, first), endOf(ctx, day));
  if (!taken) return null;
  if (taken_by_hand === 'ask')
    throw new AppError('taken_by_hand', msg('errors.cash.say_whether_taken_by_hand'), { ...taken, amount });
  return { shift_id: taken.shift_id, day: dayOf(ctx, taken.at) };
}
