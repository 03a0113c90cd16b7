import { addDays } from '../../../shared/days.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import { english } from '../../../shared/i18n/english.ts';
import type { ServiceContext } from '../../context.ts';
import { updateRow } from '../../db/rows.ts';
import { now } from '../../db/time.ts';
import { AppError } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { may } from '../../may.ts';
import { pick } from '../../pick.ts';
import { beginningOf, dayOf, endOf, today } from '../settings/clock.ts';
import { ownerClause } from '../users/visibility.ts';
import { OPENED_HERE } from './drawer.ts';

/** For how long cash may have been moved by hand before somebody enters what it was. Next week's may be as much. */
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

/** What the till writes where cash went to the safe or the bank, or came from there. That has paid for nothing. */
const NOT_PAID = (['safe_drop', 'bank_deposit', 'change', 'float_top_up'] as const)
  .map((reason) => `'${english(`pos.register.reason.${reason}`)}'`)
  .join();

/** What was moved by hand, other than the owner's own money, which is in the ledger already. Name the movements `m`. */
const BY_HAND = `m.reference_type IS NULL AND NOT EXISTS (
  SELECT 1 FROM journal_entries e JOIN journal_lines l ON l.entry_id = e.id AND l.posted_as = '3000'
  WHERE e.reference_type = 'cash_shift' AND e.reference_id = m.shift_id AND e.memo = m.reason AND l.debit + l.credit = m.amount)`;

/**
 * SQL for what was moved by hand that comes to an amount, and its parameters: `m`, or `m` less the change that came `back` into that
 * drawer from petty cash.
 */
function cameTo(amount: number) {
  const size = Math.abs(amount);
  return {
    sql: `cash_movements m LEFT JOIN cash_movements back ON back.shift_id = m.shift_id AND back.id > m.id
        AND m.kind = 'cash_out' AND back.kind = 'cash_in' AND back.amount = m.amount - ? AND back.reference_type IS NULL
      WHERE m.kind = ? AND (m.amount = ? OR back.id IS NOT NULL) AND ${BY_HAND}`,
    params: [size, kindByHand(amount), size],
  };
}

/** Whether just as much was moved by hand in a drawer, which was counted with that. */
export function hadByHand({ db }: ServiceContext, shift_id: number, amount: number): boolean {
  const byHand = cameTo(amount);
  return !!db.prepare(`SELECT 1 FROM ${byHand.sql} AND m.shift_id = ?`).get(...byHand.params, shift_id);
}

export type MovedBefore = {
  shift_id: number;
  day: string;
  /** The movement by which somebody had recorded it by hand, so that its drawer has counted with it. */
  by_hand?: number;
};

type Cash = {
  /** Below 0, it came in. */
  amount: number;
  day?: string;
  /** It can't have moved before, as what a customer gets back for a sale. */
  since?: string;
  branch_id: number | null;
};

/**
 * Cash that somebody had taken out of a drawer or put into it by hand, and that is entered now: a supplier whom the cashier paid, or
 * a customer's debt that they may not book. That drawer has counted with it, and another one would move it a second time and be off
 * at its count. Only people know, so they are asked.
 */
export function movedByHand(
  ctx: ServiceContext,
  { amount, day = today(ctx), since = '', branch_id }: Cash,
  { moved_by_hand }: Pick<ChannelData<'expenses.save'>, 'moved_by_hand'>,
): MovedBefore | null {
  if (!moved_by_hand) return null;
  const drawers = drawersSeen(ctx, branch_id);
  const came_in = amount < 0;
  // Whoever takes payments themselves puts in only change by hand.
  const except = came_in ? ctx.user?.id : null;
  // Whoever enters it late may leave the day at today.
  const first = beginningOf(ctx, day === today(ctx) ? addDays(day, -DAYS) : day);
  const from = first > since ? first : since;
  const byHand = cameTo(amount);
  const [moved, ...others] = ctx.db
    .prepare<{ id: number; shift_id: number; at: string; reason: string; name: string; back: number }>(
      `SELECT m.id, m.shift_id, m.created_at AS at, m.reason, COALESCE(back.amount, 0) AS back,
         COALESCE((SELECT full_name FROM users WHERE id = m.user_id), '') AS name
       FROM ${byHand.sql} AND m.reason NOT IN (${NOT_PAID}) AND m.created_at >= ? AND m.created_at < ?
         AND IFNULL(m.user_id <> ?, TRUE)
         AND m.shift_id IN (SELECT id FROM cash_shifts WHERE COALESCE(closed_at, '9999') >= ? AND ${drawers.sql})
       ORDER BY m.entered_at IS NOT NULL, back.id IS NOT NULL, m.id DESC LIMIT 10`,
    )
    .all(...byHand.params, from, endOf(ctx, day), except ?? null, from, ...drawers.params);
  if (!moved) return null;
  const { id, shift_id, at, reason, name, back } = moved;
  if (moved_by_hand === 'ask') {
    // One question is about all that are as much: whoever is asked about the last fare alone says that this was another.
    const alike = others.map((other) => pick(other, ['at', 'reason', 'name']));
    const details = { at, reason, name, amount: Math.abs(amount) + back, back, came_in, others: alike };
    throw new AppError('moved_by_hand', msg('errors.cash.say_whether_moved_by_hand'), details);
  }
  // Several may be as much, such as each day's fare. One that was entered comes up again only after the others: what it was may have
  // been deleted, to be entered rightly.
  updateRow(ctx, 'cash_movements', id, { entered_at: now() }, false);
  return { shift_id, day: dayOf(ctx, at), by_hand: id };
}

/** An amount below 0 came in. */
export const kindByHand = (amount: number) => (amount > 0 ? 'cash_out' : 'cash_in');
