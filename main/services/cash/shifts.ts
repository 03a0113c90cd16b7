import { addDays } from '../../../shared/days.ts';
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
import { beginningOf, endOf, today } from '../settings/clock.ts';
import { moneyText } from '../settings/moneyText.ts';
import { getSettings } from '../settings/settings.ts';
import { buildSessionUser } from '../users/sessionUser.ts';
import { requireApprover } from '../users/supervisors.ts';
import { ownerClause } from '../users/visibility.ts';
import { postDifference } from './difference.ts';
import {
  correctFloat,
  currentShift,
  leaveColleaguesShift,
  openDrawers,
  ownShift,
  shiftOpenedHere,
} from './drawer.ts';
import { drawersSeen } from './movedBefore.ts';
import type { CashShift, ShiftReport, ShiftRow } from './records.ts';
import { drawerFigures, shiftReport } from './report.ts';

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
    const counted = input.corrects_count && isOpenedHere && shift.status === 'closed' ? shift : null;
    if (shift.status !== 'open' && !counted) throw invalid(msg('errors.cash.shift_already_closed'));
    if (shift.user_id !== user.id && !may(ctx, 'cash.shift.any')) {
      throw new AppError('forbidden', msg('errors.cash.you_only_close_your_own_shift'), undefined, 403);
    }

    const { opening_float = shift.opening_float } = input;
    const changesFloat = opening_float !== shift.opening_float;
    const before = counted?.expected_cash ?? drawerFigures(ctx, shift).expectedCash;
    const expected = before + opening_float - shift.opening_float;
    const actual = input.actual_cash;
    const difference = actual - expected;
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

    const report = shiftReport(ctx, shift.id);
    notifyClosed(ctx, report, after);
    return report;
  });
}

/** Another computer has closed shifts, taking this one for gone. A drawer that went on selling here is still to be counted. */
export function goOnWithShifts(ctx: ServiceContext, ids: ReadonlySet<number>): void {
  const soldSince = ctx.db.prepare('SELECT 1 FROM sales WHERE shift_id = ? AND created_at > ?');
  for (const id of ids) {
    const shift = shiftOpenedHere(ctx, id);
    if (!shift?.closed_at || !soldSince.get(id, shift.closed_at)) continue;
    const { closed_at, closed_by, expected_cash, actual_cash, difference } = shift;
    updateRow(ctx, 'cash_shifts', id, {
      ...{ status: 'open', closed_at: null, closed_by: null, authorized_by: null },
      ...{ expected_cash: null, actual_cash: null, difference: null },
    });
    const before = { closed_at, closed_by, expected_cash, actual_cash, difference };
    audit(ctx, 'shift.opened', 'cash_shift', id, before, null);
  }
}

type WithoutCash = { amount: number } & Pick<ChannelData<'sales.void'>, 'never_paid' | 'authorized_by'>;

/**
 * The counted shift that never had the cash which a void now gives back, such as where a card was charged: its count found that
 * missing. Only people know, so they are asked where whoever approves this may approve a difference too. `addCashMovement` then
 * corrects that count. A request that names nobody yet is refused at its end, and sent again with what was answered.
 */
export function shiftWithoutCash(
  ctx: ServiceContext,
  shiftId: number | null | undefined,
  { amount, never_paid, authorized_by }: WithoutCash,
): CashShift | null {
  const shift = shiftId && never_paid && amount !== 0 ? shiftOpenedHere(ctx, shiftId) : null;
  if (shift?.status !== 'closed' || !explains(amount, shift)) return null;
  const approver = authorized_by ? buildSessionUser(ctx.db, authorized_by) : null;
  if (approver && !may({ user: approver }, 'cash.override_difference')) return null;
  return shiftThatMoved(ctx, [shift], amount, never_paid);
}

/**
 * How much of an amount a count had lacked: 1 is all of it. It is below 0 where the count was off the other way. An amount below 0 came
 * in, and the count found too much.
 */
const partLacking = (amount: number, { difference }: Pick<CashShift, 'difference'>) => -difference! / amount;

/** Hardly any drawer is right to the cent, so people are asked about what would bring the count nearer. */
const explains = (amount: number, shift: Pick<CashShift, 'difference'>) => partLacking(amount, shift) > 0.5;

/** Which of these counted drawers had moved an amount, as people say. A plain yes means the first. */
export function shiftThatMoved(
  { db }: ServiceContext,
  counted: readonly CashShift[],
  amount: number,
  said: ChannelData<'expenses.save'>['explains_shortage'],
): CashShift | null {
  if (said !== 'ask') return counted.find(({ id }) => said === true || said === id) ?? null;
  if (counted.length === 0) return null;
  const nameOf = db.prepare<{ full_name: string }>('SELECT full_name FROM users WHERE id = ?');
  const drawers = counted.map(({ id, user_id, closed_at, difference }) => {
    return {
      id,
      at: closed_at,
      missing: Math.abs(difference!),
      cashier_name: nameOf.get(user_id)?.full_name,
    };
  });
  const question = amount > 0 ? 'say_whether_cash_was_paid' : 'say_whether_cash_came_in';
  throw new AppError('cash_missing', msg(`errors.cash.${question}`), { amount: Math.abs(amount), drawers });
}

/** On how many days before a drawer may have been counted without what is entered only now: many do the books once a week. */
const DAYS_LATE = 7;

type Unentered = {
  /** Below 0, it came in. */
  amount: number;
  /** Without one, it was lately, and by a day that is known. */
  day?: string;
  by?: string | null | undefined;
  /** The moment from which on it can have moved. */
  since?: string;
  branch_id: number | null;
  /** It moves in the person's open drawer unless a counted one had paid it. */
  in_drawer?: boolean | undefined;
};

/**
 * The drawers that were counted without money which had moved before somebody enters it, the most likely one first. The difference
 * would be booked besides.
 */
export function countedWithout(
  ctx: ServiceContext,
  { amount, day, by, since = '', branch_id, in_drawer }: Unentered,
): CashShift[] {
  if (!may(ctx, 'cash.override_difference')) return [];
  const now = today(ctx);
  const last = day ?? (by || now);
  // Whoever enters it late may leave the day at today.
  const first = day && day !== now ? day : addDays(last, -DAYS_LATE);
  const drawers = drawersSeen(ctx, branch_id);
  const counted = ctx.db
    .prepare<CashShift>(
      `SELECT * FROM cash_shifts WHERE status = 'closed' AND opened_at < ? AND closed_at >= MAX(?, ?) AND ${drawers.sql}
       ORDER BY closed_at DESC`,
    )
    .all(endOf(ctx, last), beginningOf(ctx, first), since, ...drawers.params);
  // Most of what moves in an open drawer moves now. A late one costs nothing, since the next count finds the reverse, so it brings up
  // only a count that it explains: to the cent, or about as much where that was off by more than drawers usually are.
  const inOpenDrawer = in_drawer && openDrawers(ctx).length > 0;
  // From then on a count may also lack much more, of which this is a part. What no open drawer can pay came out of a counted one.
  const isCounted = in_drawer && !inOpenDrawer;
  const usual = isCounted ? 0 : acceptedDifference(ctx);
  const partsSince = inOpenDrawer ? '9999' : beginningOf(ctx, isCounted ? first : (day ?? first));
  const awayFrom = ({ difference }: CashShift) => Math.abs(difference! + amount);
  return counted
    .filter((shift) => {
      const part = partLacking(amount, shift);
      const isAlike = explains(amount, shift) && (part < 1.5 || shift.closed_at! >= partsSince);
      return part === 1 || (isAlike && Math.abs(shift.difference!) > usual);
    })
    .sort((one, other) => awayFrom(one) - awayFrom(other));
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
  const overLimit = Math.abs(difference) > threshold;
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
  where(visible.sql, ...visible.params);
  if (query.userId) where('s.user_id = ?', query.userId);
  if (query.status) where('s.status = ?', query.status);
  return paginate<ShiftRow>(
    ctx.db,
    `SELECT s.*, u.full_name AS cashier_name FROM cash_shifts s LEFT JOIN users u ON u.id = s.user_id
     WHERE ${conditions.join(' AND ')}`,
    params,
    { ...query, orderBy: 's.id DESC' },
  );
}
