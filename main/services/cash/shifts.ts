/*
 * Opens, closes and lists cash shifts, and corrects the count of a closed one. closeShift takes a
 * shift from open to closed, and goOnWithShifts sets it back if sales went on after the closing.
 * Opening and closing each run in one transaction, so the shift's row, its movements, the posted
 * difference and the audit entry stand or fall together. For a shift opened on another computer,
 * closing writes the totals straight into the row and adds no movements or posted difference here.
 */
import { msg } from '../../../shared/i18n/descriptor.ts';
import { english } from '../../../shared/i18n/english.ts';
import type { PageResult } from '../../../shared/paging.ts';
import type { ServiceContext } from '../../context.ts';
import { filters } from '../../db/filters.ts';
import { paginate } from '../../db/paginate.ts';
import { findRow, insertRow, updateRow } from '../../db/rows.ts';
import { now } from '../../db/time.ts';
import { AppError, invalid, notFound, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { may } from '../../may.ts';
import { audit } from '../audit/audit.ts';
import { notify } from '../notifications/notifications.ts';
import { moneyText } from '../settings/moneyText.ts';
import { getSettings } from '../settings/settings.ts';
import { requireApprover } from '../users/supervisors.ts';
import { ownerClause } from '../users/visibility.ts';
import { postDifference } from './difference.ts';
import {
  addCashMovement,
  correctFloat,
  currentShift,
  leaveColleaguesShift,
  ownShift,
  shiftOpenedHere,
} from './drawer.ts';
import { bookAsTaken, leftFor } from './leftToCount.ts';
import type { CashShift, ShiftReport, ShiftRow } from './records.ts';
import { drawerFigures, shiftReport } from './report.ts';

/**
 * Refuses anybody whose own shift is still open. A float of 0 is accepted, and an empty note is
 * stored as null.
 */
export function openShift(ctx: ServiceContext, openingFloat: number, note?: string | null): CashShift {
  const user = requireUser(ctx);
  if (openingFloat < 0) throw invalid(msg('errors.cash.opening_float_cannot_negative'));
  return ctx.db.transaction(() => {
    if (ownShift(ctx)) throw new AppError('shift_open', msg('errors.cash.you_already_open_shift'));
    const id = insertRow(ctx, 'cash_shifts', {
      user_id: user.id,
      opened_at: now(),
      opening_float: openingFloat,
      status: 'open',
      note: note || null,
    });
    correctFloat(ctx, id, openingFloat);
    leaveColleaguesShift(ctx);
    audit(ctx, 'shift.opened', 'cash_shift', id, null, { opening_float: openingFloat });
    return ownShift(ctx)!;
  });
}

/**
 * Compares the counted cash with what the drawer should hold, and posts the difference as over or short. A wrong count is put right
 * later on the day of that count, and a wrong opening float with either. A shortage may vanish with them, so that always takes the
 * right to approve one.
 */
export function closeShift(ctx: ServiceContext, input: ChannelData<'cash.closeShift'>): ShiftReport {
  const user = requireUser(ctx);
  return ctx.db.transaction(() => {
    // One that is named may have been opened on a computer that is gone, where nobody can close it any more.
    const shift = input.shift_id ? findRow(ctx, 'cash_shifts', input.shift_id) : currentShift(ctx);
    if (!shift) throw notFound(msg('errors.missing.open_shift'));
    const isOpenedHere = shiftOpenedHere(ctx, shift.id) !== null;
    // Set only when a correction is asked for and the shift is closed and was opened here; null
    // means a first closing. The steps below choose by it, and a closed shift without it is
    // refused.
    const counted = input.corrects_count && isOpenedHere && shift.status === 'closed' ? shift : null;
    if (shift.status !== 'open' && !counted) throw invalid(msg('errors.cash.shift_already_closed'));
    if (shift.user_id !== user.id && !may(ctx, 'cash.shift.any')) {
      throw new AppError('forbidden', msg('errors.cash.you_only_close_your_own_shift'), undefined, 403);
    }

    const { opening_float = shift.opening_float } = input;
    const changesFloat = opening_float !== shift.opening_float;
    // A correction starts from the expected cash stored at the closing, so entries made since
    // don't shift the old count. A first closing works it out before moveLeft runs, while `shift`
    // still matches the entries that are left.
    const before = counted?.expected_cash ?? drawerFigures(ctx, shift).expectedCash;
    // Only the change of the float matters: 30000 expected, with the float corrected from 10000 to
    // 12000, becomes 32000.
    const expected = before + opening_float - shift.opening_float;
    const actual = input.actual_cash;
    // Below zero is a shortage: 31500 counted against 32000 is -500. A correction posts just the
    // change, so going from -500 to -200 posts 300.
    const difference = actual - expected;
    if (!counted) moveLeft(ctx, shift, isOpenedHere);
    // The approver is settled while these values are gathered, so a refusal throws before the row
    // changes, and the transaction takes back what moveLeft did. A correction keeps the original
    // closed_at and closed_by.
    updateRow(ctx, 'cash_shifts', shift.id, {
      authorized_by: approverOfDifference(ctx, difference, { ...input, changesFloat }),
      ...(changesFloat && { opening_float }),
      ...(!counted && { closed_at: now(), closed_by: user.id, status: 'closed' }),
      expected_cash: expected,
      actual_cash: actual,
      difference,
      note: input.note || null,
    });
    if (changesFloat && isOpenedHere) correctFloat(ctx, shift.id, opening_float);
    // Elsewhere, it may be what that computer had not sent yet.
    if (isOpenedHere) postDifference(ctx, shift, difference - (counted?.difference ?? 0));
    const after = { expected, actual, difference, ...(changesFloat && { opening_float }) };
    const floatBefore = changesFloat && { opening_float: shift.opening_float };
    if (counted) {
      const before = { actual: counted.actual_cash, difference: counted.difference, ...floatBefore };
      audit(ctx, 'shift.count_corrected', 'cash_shift', shift.id, before, after);
      return shiftReport(ctx, shift.id);
    }
    audit(ctx, 'shift.closed', 'cash_shift', shift.id, floatBefore || null, after);

    // Read after the update, so that the report and the notice show the closed shift. A correction
    // has returned by now and sends no notice.
    const report = shiftReport(ctx, shift.id);
    notifyClosed(ctx, report, after);
    return report;
  });
}

/** What others have entered on other computers as paid out of the drawer or into it, which is counted with that. */
function moveLeft(ctx: ServiceContext, shift: CashShift, isOpenedHere: boolean): void {
  const allLeft = leftFor(ctx, shift.id);
  // No movement is added below for a shift from elsewhere, so its columns take the totals here.
  // This has to precede bookAsTaken, since drawerFigures adds what is still left: 1000 in cash_out
  // and an entry of 300 become 1300.
  if (!isOpenedHere && allLeft.length > 0) {
    const { cashIn, cashOut } = drawerFigures(ctx, shift);
    updateRow(ctx, 'cash_shifts', shift.id, { cash_in: cashIn, cash_out: cashOut });
  }
  for (const left of allLeft) {
    const { kind, amount, reason } = left;
    const reference = { reference_type: 'cash_shift', reference_id: shift.id };
    if (isOpenedHere) addCashMovement(ctx, { shift_id: shift.id, kind, amount, reason, ...reference });
    bookAsTaken(ctx, shift.id, left);
  }
}

/** Another computer has closed shifts, taking this one for gone. A drawer that went on selling here is still to be counted. */
export function goOnWithShifts(ctx: ServiceContext, ids: ReadonlySet<number>): void {
  const soldSince = ctx.db.prepare('SELECT 1 FROM sales WHERE shift_id = ? AND created_at > ?');
  for (const id of ids) {
    const shift = shiftOpenedHere(ctx, id);
    // Passes over a shift that wasn't opened here, one that is still open, and one without a sale
    // later than its closing.
    if (!shift?.closed_at || !soldSince.get(id, shift.closed_at)) continue;
    const { closed_at, closed_by, expected_cash, actual_cash, difference } = shift;
    // The results of the count go along with the status, so that the next closing counts afresh.
    // The audit entry keeps the old values.
    updateRow(ctx, 'cash_shifts', id, {
      ...{ status: 'open', closed_at: null, closed_by: null, authorized_by: null },
      ...{ expected_cash: null, actual_cash: null, difference: null },
    });
    const before = { closed_at, closed_by, expected_cash, actual_cash, difference };
    audit(ctx, 'shift.opened', 'cash_shift', id, before, null);
  }
}

/** What a count may be off by without anybody approving it. A limit of 0 never asks. */
const acceptedDifference = (ctx: ServiceContext) =>
  getSettings(ctx.db).shifts.require_authorization_above_difference || Number.POSITIVE_INFINITY;

/** An approver who is named is checked even when the difference needed none. */
function approverOfDifference(
  ctx: ServiceContext,
  difference: number,
  { authorized_by, corrects_count, changesFloat }: ChannelData<'cash.closeShift'> & { changesFloat: boolean },
) {
  const permission = 'cash.override_difference';
  const threshold = acceptedDifference(ctx);
  // Too much cash asks for approval just as too little does. With a limit of 500, a difference of
  // 500 passes and 501 doesn't.
  const overLimit = Math.abs(difference) > threshold;
  // A correction or a changed float needs approval even where the difference is 0, unless the
  // person closing holds the right.
  const needsApproval = (overLimit || corrects_count || changesFloat) && !may(ctx, permission);
  if (!needsApproval && !authorized_by) return null;
  const refusals = {
    needed: msg(
      overLimit
        ? 'errors.cash.cash_difference_exceeds_allowed_limit'
        : 'errors.cash.correction_needs_approval',
    ),
    notAllowed: msg('errors.sales.user_not_allowed_approve_action'),
  };
  return requireApprover(ctx, permission, authorized_by, refusals, { details: { difference, threshold } }).id;
}

/** The notice of a closed shift is given once. */
export const shiftClosedKey = (shiftId: number) => `shift.closed:${shiftId}`;

function notifyClosed(
  ctx: ServiceContext,
  { shift, sales }: ShiftReport,
  { expected, actual, difference }: { expected: number; actual: number; difference: number },
): void {
  const outcome = difference === 0 ? 'shift_balanced' : difference > 0 ? 'shift_over' : 'shift_short';
  // The minus sign is put in front of the absolute amount, so a shortage of 500 is formatted as
  // 500 and then marked.
  notify(ctx, {
    kind: 'shift.closed',
    level: difference === 0 ? 'info' : 'warning',
    priority: difference === 0 ? 'normal' : 'high',
    title: english(`notifications.notice.${outcome}`, { number: String(shift.id) }),
    body: english('notifications.notice.shift_figures', {
      cashier: shift.cashier_name ?? english('notifications.notice.unknown'),
      sales: String(sales.count),
      expected: moneyText(ctx.db, expected),
      counted: moneyText(ctx.db, actual),
      difference: `${difference < 0 ? '−' : ''}${moneyText(ctx.db, Math.abs(difference))}`,
    }),
    entity: 'cash_shift',
    entity_id: shift.id,
    dedupe_key: shiftClosedKey(shift.id),
  });
}

export function listShifts(
  ctx: ServiceContext,
  query: ChannelData<'cash.shifts'> = {},
): PageResult<ShiftRow> {
  const { conditions, params, where } = filters();
  const visible = ownerClause(ctx, 'shift', 's.user_id');
  // Added whatever the query asks for, so the filters below can only narrow what the caller may
  // see, also when userId names somebody else.
  where(visible.sql, ...visible.params);
  if (query.userId) where('s.user_id = ?', query.userId);
  if (query.status) where('s.status = ?', query.status);
  // orderBy stands after the spread, so the query can't replace it: the newest shift comes first.
  return paginate<ShiftRow>(
    ctx.db,
    `SELECT s.*, u.full_name AS cashier_name FROM cash_shifts s LEFT JOIN users u ON u.id = s.user_id
     WHERE ${conditions.join(' AND ')}`,
    params,
    { ...query, orderBy: 's.id DESC' },
  );
}
