/*
 * Plans waiters' shifts and answers which one is running and which comes next. Saving turns both
 * times into UTC text of one fixed form, and the queries then compare them as text. No two shifts
 * of a waiter may overlap, and the lookup of the current and next shift builds on that.
 */
import { msg } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import { filters } from '../../db/filters.ts';
import { assertLink, insertRow, requireRow, updateRow } from '../../db/rows.ts';
import { now } from '../../db/time.ts';
import { invalid, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { requireWaiter } from './identity.ts';
import type { ShiftsAround, WaiterShift } from './records.ts';

const LONGEST_SHIFT_MS = 24 * 3_600_000;

const SHIFT_SELECT = `
  SELECT w.*, u.full_name, s.name AS section_name FROM waiter_shifts w
  JOIN users u ON u.id = w.user_id
  LEFT JOIN restaurant_sections s ON s.id = w.section_id`;

/** The shifts that overlap the period. */
export function listShifts(
  ctx: ServiceContext,
  { from, to, user_id }: ChannelData<'waiters.shifts'>,
): WaiterShift[] {
  const { conditions, params, where } = filters('1');
  // Both limits are strict: a shift from 9 to 17 is not listed from 17:00 on, nor up to 9:00.
  if (from) where('w.ends_at > ?', from);
  if (to) where('w.starts_at < ?', to);
  if (user_id) where('w.user_id = ?', user_id);
  return ctx.db
    .prepare<WaiterShift>(
      `${SHIFT_SELECT} WHERE ${conditions.join(' AND ')} ORDER BY w.starts_at, w.id LIMIT 500`,
    )
    .all(...params);
}

/** A waiter's running shift and their next one. */
export function shiftAround(ctx: ServiceContext, userId: number): ShiftsAround {
  const at = now();
  // Two rows are enough: without overlaps at most one unfinished shift is running, and the other
  // is the next.
  const coming = ctx.db
    .prepare<WaiterShift>(
      `${SHIFT_SELECT} WHERE w.user_id = ? AND w.ends_at > ? ORDER BY w.starts_at LIMIT 2`,
    )
    .all(userId, at);
  return {
    now: coming.find((shift) => shift.starts_at <= at) ?? null,
    next: coming.find((shift) => shift.starts_at > at) ?? null,
  };
}

export function saveShift(ctx: ServiceContext, input: ChannelData<'waiters.saveShift'>): WaiterShift {
  const actor = requireUser(ctx);
  const length = Date.parse(input.ends_at) - Date.parse(input.starts_at);
  // Must be the first check, because NaN fails both comparisons below and would slip through.
  if (Number.isNaN(length)) throw invalid(msg('errors.waiters.shift_times'));
  if (length <= 0) throw invalid(msg('errors.waiters.shift_ends_before'));
  if (length > LONGEST_SHIFT_MS) throw invalid(msg('errors.waiters.shift_too_long'));
  requireWaiter(ctx, input.user_id);
  const stored = input.id
    ? requireRow(ctx, 'waiter_shifts', input.id, msg('errors.waiters.shift_missing'))
    : undefined;
  assertLink(
    ctx,
    'restaurant_sections',
    input.section_id,
    stored?.section_id,
    msg('errors.waiters.section_missing'),
  );

  // Offsets vanish here: 17:59 at +01:00 is stored as 16:59:00.000Z, which sorts correctly as
  // text.
  const shift = {
    user_id: input.user_id,
    starts_at: new Date(input.starts_at).toISOString(),
    ends_at: new Date(input.ends_at).toISOString(),
    section_id: input.section_id,
    note: input.note?.trim() || null,
  };
  // Shifts that only touch are allowed. IS NOT also holds for a new shift with no id to leave out,
  // where <> against NULL would match nothing and hide every overlap.
  const overlaps = ctx.db
    .prepare(
      'SELECT 1 FROM waiter_shifts WHERE user_id = ? AND starts_at < ? AND ends_at > ? AND id IS NOT ?',
    )
    .get(shift.user_id, shift.ends_at, shift.starts_at, stored?.id);
  if (overlaps) throw invalid(msg('errors.waiters.shift_overlaps'));

  if (stored) updateRow(ctx, 'waiter_shifts', stored.id, shift, false);
  const id =
    stored?.id ??
    insertRow(ctx, 'waiter_shifts', { ...shift, created_by: actor.id, created_at: now() }, false);
  // Read back through the join, since the written row lacks the names of the person and section.
  return ctx.db.prepare<WaiterShift>(`${SHIFT_SELECT} WHERE w.id = ?`).get(id)!;
}

export function deleteShift(ctx: ServiceContext, { id }: { id: number }): void {
  requireUser(ctx);
  // A missing shift is refused here; the delete alone would quietly remove nothing.
  requireRow(ctx, 'waiter_shifts', id, msg('errors.waiters.shift_missing'));
  ctx.db.prepare('DELETE FROM waiter_shifts WHERE id = ?').run(id);
}
