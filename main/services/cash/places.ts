import { addDays, daysBetween } from '../../../shared/days.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import { english } from '../../../shared/i18n/english.ts';
import type { ServiceContext } from '../../context.ts';
import { JOURNAL_REFERENCES } from '../../db/references.ts';
import type { Tables } from '../../db/tables.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { may } from '../../may.ts';
import { beginningOf, dayOf, endOf, today } from '../settings/clock.ts';
import { onlyOwner, ownerClause } from '../users/visibility.ts';
import {
  currentShift,
  mayCorrectCounts,
  OPENED_HERE,
  openDrawerThatTook,
  shiftOpenedHere,
  usableDrawers,
  usesAnyDrawer,
} from './drawer.ts';
import { enteredElsewhere, isLeftToCount, leftDrawer, leftFor } from './leftToCount.ts';
import type { CashPlace, CashShift } from './records.ts';
import { drawerFigures } from './report.ts';

/** For how many days counted drawers and cash that was moved by hand are offered: many do the books once a week. */
const DAYS_LATE = 7;
/** The same for what has no day of its own, such as an advance on wages: many enter that once a month. */
const DAYS_WITHOUT_DATE = 35;
const MOST = 30;
/** Of the drawers that were counted earlier than `DAYS_LATE`, only those that lacked most are offered. */
const MOST_LACKING = 10;

type Cash = {
  /** Below 0, it came in. */
  amount: number;
  since?: string | null | undefined;
  /** Whose drawers at this computer may have moved it, beside those of the branch at work. */
  branch_id: number | null;
  /** It went to the bank, also by way of the safe. */
  to_bank?: boolean | undefined;
};

/** What cash that is entered now may have come out of or gone into. Only people know which, so they choose one of these. */
export function cashPlaces(
  ctx: ServiceContext,
  { came_in, day, gives_back, branch_id, to_bank, ...sent }: ChannelData<'cash.places'>,
): CashPlace[] {
  const now = today(ctx);
  const lately = daysAgo(ctx, DAYS_LATE);
  const taken = gives_back && takenCash(ctx, gives_back);
  if (taken?.isLeftToCount) return [];
  const since = taken?.created_at ?? sent.since;
  const cash = { amount: came_in ? -1 : 1, since, branch_id: branch_id ?? ctx.branchId, to_bank };
  const own = currentShift(ctx);
  const took = openDrawerThatTook(ctx, taken?.shift_id);
  const open = (took ? [] : usableDrawers(ctx)).map(({ id, cashier_name, device_id }) => {
    const is_own = id === own?.id;
    const likely = is_own ? 0 : device_id === ctx.deviceId ? 1 : 2;
    const holds = is_own ? drawerFigures(ctx, own).expectedCash : undefined;
    return { kind: 'drawer' as const, id, cashier_name, is_own, holds, likely };
  });
  const onDay = day && day < now ? day : now;
  const paidSince = day ? onDay : addDays(now, -DAYS_WITHOUT_DATE);
  const usedSince = (moment: string) =>
    [
      `AND (${CLOSED_AT} >= ? OR (opened_at < ? AND ${CLOSED_AT} >= ?)) ORDER BY ${CLOSED_AT} DESC, id DESC LIMIT ?`,
      ...[moment, endOf(ctx, onDay), beginningOf(ctx, onDay), MOST],
    ] as const;
  const counted = [
    ...countedDrawers(ctx, cash, ...usedSince(lately)),
    // A bill is often older than its payment, for which the drawer was short then.
    ...(came_in
      ? []
      : countedDrawers(
          ctx,
          cash,
          'AND difference < 0 AND opened_at >= ? AND closed_at < ? ORDER BY difference LIMIT ?',
          ...[endOf(ctx, paidSince), lately, MOST_LACKING],
        )),
  ];
  // Whichever of them it was, the ledger comes to the same, so those of the day will do. Most takings go to the bank after a right count.
  const isNear = (drawer: CashShift) => Number(drawer.branch_id === cash.branch_id);
  const elsewhere = drawersElsewhere(ctx, cash, ...usedSince(daysAgo(ctx, 1)))
    .filter((drawer) => !to_bank || drawer.status === 'open' || stillOff(ctx, drawer) < 0)
    .sort((one, other) => isNear(other) - isNear(one));
  const countsSeenOf = may(ctx, 'cash.shift.any') ? null : onlyOwner(ctx, 'shift');
  const seesCount = ({ user_id }: CashShift) => countsSeenOf === null || countsSeenOf === user_id;
  const byHand = [
    ...movedByHand(ctx, cash, 'AND m.created_at >= ? ORDER BY m.id DESC LIMIT ?', lately, MOST),
    // For a receipt that has waited since then.
    ...movedByHand(
      ctx,
      cash,
      'AND m.created_at >= ? AND m.created_at < ? ORDER BY m.entered_at IS NOT NULL, m.id LIMIT ?',
      ...[beginningOf(ctx, paidSince), lately, MOST],
    ),
  ];
  // Whoever enters the receipts of a month looks for the cash of each one's day among all that.
  const daysOff = (moment: string) => Math.abs(daysBetween(onDay, dayOf(ctx, moment)));
  byHand.sort((one, other) => daysOff(one.created_at) - daysOff(other.created_at));
  counted.sort((one, other) => daysOff(one.closed_at!) - daysOff(other.closed_at!));
  return [
    ...open.sort((one, other) => one.likely - other.likely).map(({ likely, ...drawer }) => drawer),
    ...placeThatTook(ctx, taken?.shift_id, took !== null),
    // Before the counts, one of which has counted with it: named as that, it would leave twice.
    ...byHand.map(({ id, cashier_name, created_at, amount, reason, entered_at }) => ({
      ...{ kind: 'by_hand' as const, id, cashier_name },
      ...{ at: created_at, amount, reason, is_entered: entered_at !== null },
    })),
    ...counted.map((drawer) => ({
      ...{ kind: 'counted' as const, id: drawer.id, cashier_name: drawer.cashier_name },
      ...{ at: drawer.closed_at!, difference: stillOff(ctx, drawer) },
    })),
    ...elsewhere.map((drawer) => ({
      ...{ kind: 'elsewhere' as const, id: drawer.id, cashier_name: drawer.cashier_name },
      at: drawer.closed_at,
      difference: drawer.status === 'open' || !seesCount(drawer) ? null : stillOff(ctx, drawer),
      recorded: came_in ? drawer.recorded_in : drawer.recorded_out,
      took: drawer.id === taken?.shift_id,
    })),
  ];
}

type Taken = NonNullable<ChannelData<'cash.places'>['gives_back']>;

type TakenCash = Pick<Tables['sales'], 'shift_id' | 'created_at'>;

export function takenCash(ctx: ServiceContext, { type, id }: Taken) {
  if (type === 'gift_card') {
    // Only the computer whose drawer took it knows which that was.
    const taken = ctx.db
      .prepare<TakenCash>(
        `SELECT m.shift_id, COALESCE(m.created_at, g.created_at) AS created_at
         FROM gift_cards g LEFT JOIN cash_movements m ON m.id = (SELECT MAX(id) FROM cash_movements
           WHERE reference_type = 'gift_card' AND reference_id = g.id AND kind = 'cash_in') WHERE g.id = ?`,
      )
      .get(id);
    return taken && { ...taken, isLeftToCount: false };
  }
  if (type === 'layby_payment') {
    const taken = ctx.db
      .prepare<TakenCash>(
        `SELECT s.id AS shift_id, p.created_at
         FROM layby_payments p LEFT JOIN cash_shifts s ON s.uuid = p.shift_uuid WHERE p.id = ?`,
      )
      .get(id);
    // It stays on its computer, as its drawer does.
    return taken && { ...taken, isLeftToCount: false };
  }
  const taken = ctx.db
    .prepare<TakenCash>(`SELECT shift_id, created_at FROM ${JOURNAL_REFERENCES.get(type)} WHERE id = ?`)
    .get(id);
  return taken && { ...taken, isLeftToCount: isLeftToCount(ctx, { reference_type: type, reference_id: id }) };
}

/** The drawer that took what is voided. Whoever sees no counts is offered one that lacked cash, since a supervisor approves that. */
function placeThatTook(
  ctx: ServiceContext,
  shiftId: number | null | undefined,
  isOpen: boolean,
): CashPlace[] {
  const took = ctx.db.prepare<Drawer>(`${DRAWERS} WHERE id = ?`).get(shiftId ?? null);
  if (!took) return [];
  const { id, cashier_name, closed_at } = took;
  if (isOpen) return [{ kind: 'took', id, cashier_name, is_own: id === currentShift(ctx)?.id }];
  if (took.status === 'open') return [];
  const difference = stillOff(ctx, took);
  if (difference >= 0 && !mayCorrectCounts(ctx)) return [];
  const is_here = shiftOpenedHere(ctx, id) !== null;
  return [{ kind: 'never_paid', id, cashier_name, at: closed_at!, difference, is_here }];
}

const daysAgo = (ctx: ServiceContext, days: number) => beginningOf(ctx, addDays(today(ctx), -days));
const CLOSED_AT = `IFNULL(closed_at, '9999')`;

/** SQL for the `cash_shifts` that somebody sees of a branch and the one at work, which often pays for another, or of all. */
function drawersSeen(
  ctx: ServiceContext,
  branch_id: number | null,
  { where = OPENED_HERE, all = may(ctx, 'cash.shift.any') } = {},
) {
  const seen = all ? { sql: 'TRUE', params: [] } : ownerClause(ctx, 'shift', 'user_id');
  return {
    sql: `(branch_id <> ? AND branch_id <> ?) IS NOT TRUE AND ${where} AND ${seen.sql}`,
    params: [branch_id, ctx.branchId, ctx.deviceId, ...seen.params],
  };
}

type Drawer = CashShift & { cashier_name: string; recorded_in: number; recorded_out: number };
const DRAWERS = `SELECT *, COALESCE((SELECT full_name FROM users WHERE users.id = cash_shifts.user_id), '') AS cashier_name,
    cash_in - ${enteredElsewhere('credit')} AS recorded_in, cash_out - ${enteredElsewhere('debit')} AS recorded_out FROM cash_shifts`;

/** What a count was off by, less what others have entered since on other computers. */
export const stillOff = (ctx: ServiceContext, { id, difference }: Pick<CashShift, 'id' | 'difference'>) =>
  leftFor(ctx, id, 'closed').reduce((sum, left) => sum + leftDrawer(left), difference!);

export function countedDrawers(
  ctx: ServiceContext,
  { since, branch_id }: Cash,
  rest: string,
  ...params: (string | number)[]
): Drawer[] {
  if (!mayCorrectCounts(ctx)) return [];
  const drawers = drawersSeen(ctx, branch_id);
  return ctx.db
    .prepare<Drawer>(`${DRAWERS} WHERE status = 'closed' AND closed_at >= ? AND ${drawers.sql} ${rest}`)
    .all(since ?? '', ...drawers.params, ...params);
}

/**
 * The drawers of other computers, which may have paid or taken what is entered here: in all branches where somebody works, since an
 * office is often a branch of its own. Their counts stay as they are. One that was neither opened nor sold from lately may be that of a
 * computer that is gone.
 */
export function drawersElsewhere(
  ctx: ServiceContext,
  { amount, since }: Cash,
  rest: string,
  ...params: (string | number)[]
): Drawer[] {
  // A cashier's own count has to find what customers pay them.
  if (amount < 0 && !usesAnyDrawer(ctx)) return [];
  const drawers = drawersSeen(ctx, null, { where: `NOT ${OPENED_HERE}`, all: usesAnyDrawer(ctx) });
  const lately = daysAgo(ctx, DAYS_LATE);
  const branches = JSON.stringify(ctx.user?.branch_ids ?? []);
  return ctx.db
    .prepare<Drawer>(
      `${DRAWERS} WHERE (status = 'closed' OR opened_at >= ? OR id IN (SELECT shift_id FROM sales WHERE created_at >= ?))
         AND (branch_id IN (SELECT value FROM json_each(?))) IS NOT FALSE AND ${CLOSED_AT} >= ? AND ${drawers.sql} ${rest}`,
    )
    .all(lately, lately, branches, since ?? '', ...drawers.params, ...params);
}

/** What the till writes where cash went to the safe or the bank, or came from there. That has paid for nothing. */
const NOT_PAID = (['safe_drop', 'bank_deposit', 'change', 'float_top_up'] as const)
  .map((reason) => `'${english(`pos.register.reason.${reason}`)}'`)
  .join();

type Moved = {
  id: number;
  shift_id: number;
  created_at: string;
  amount: number;
  reason: string;
  entered_at: string | null;
  cashier_name: string;
};

/**
 * What was moved by hand and may have paid for something, or gone to the bank: neither the owner's own money, which is in the ledger
 * already, nor, for what was paid, the safe's.
 */
export function movedByHand(
  ctx: ServiceContext,
  { amount, since, branch_id, to_bank }: Cash,
  rest: string,
  ...params: (string | number)[]
): Moved[] {
  // Whoever takes payments themselves puts in only change by hand.
  const except = amount < 0 ? ctx.user?.id : null;
  // Whoever may pay out of a drawer has to see what has left it already, or it would leave twice.
  const drawers = drawersSeen(ctx, branch_id, { all: usesAnyDrawer(ctx) });
  return ctx.db
    .prepare<Moved>(
      `SELECT m.id, m.shift_id, m.created_at, m.amount, m.reason, m.entered_at,
         COALESCE((SELECT full_name FROM users WHERE id = m.user_id), '') AS cashier_name
       FROM cash_movements m WHERE m.kind = ? AND m.created_at >= ? AND IFNULL(m.user_id <> ?, TRUE) AND m.reference_type IS NULL
         ${to_bank ? '' : `AND m.reason NOT IN (${NOT_PAID})`}
         AND NOT EXISTS (
           SELECT 1 FROM journal_entries e JOIN journal_lines l ON l.entry_id = e.id AND l.posted_as = '3000'
           WHERE e.reference_type = 'cash_shift' AND e.reference_id = m.shift_id AND e.memo = m.reason
             AND l.debit + l.credit = m.amount)
         AND m.shift_id IN (SELECT id FROM cash_shifts WHERE ${drawers.sql}) ${rest}`,
    )
    .all(kindByHand(amount), since ?? '', except ?? null, ...drawers.params, ...params);
}

/** An amount below 0 came in. */
export const kindByHand = (amount: number) => (amount > 0 ? 'cash_out' : 'cash_in');

/** What somebody has chosen may be counted, entered or taken back by the time they save. */
export const placeChanged = () => msg('errors.cash.place_changed');
