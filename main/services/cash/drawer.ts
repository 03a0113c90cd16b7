import { type MessageDescriptor, msg } from '../../../shared/i18n/descriptor.ts';
import { english } from '../../../shared/i18n/english.ts';
import type { ServiceContext } from '../../context.ts';
import type { NodeSqliteDriver } from '../../db/driver.ts';
import { FORMER_LINKED_TILLS, madeHere } from '../../db/madeHere.ts';
import { findRow, insertRow, updateRow } from '../../db/rows.ts';
import { now } from '../../db/time.ts';
import { AppError, invalid, notFound, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { may } from '../../may.ts';
import { correctExpected } from './difference.ts';
import { leaveToCount } from './leftToCount.ts';
import { openDrawerForCash } from './openDrawer.ts';
import type { CashMovementKind, CashShift, ColleaguesShift } from './records.ts';

/** The open shift, and the cash that enters or leaves its drawer outside a sale. */

/**
 * Shifts sync between computers but their cash movements do not, so only a shift that was opened on this database
 * can take cash or be closed here: by this computer or by a till linked to it, also when that has opened it while it was
 * linked to the computer that this one replaces. The condition takes the asking device's id.
 */
export const OPENED_HERE = `(device_id IS NULL OR ${madeHere('device_id')} OR device_id IN (${FORMER_LINKED_TILLS}))`;

/**
 * A computer's id changes with its name, and when the database is restored on a new one. The shifts that were open
 * under the old id go on, or nobody could ever close them. Call it at start-up, before the new id is recorded.
 */
export function carryOverOpenShifts(db: NodeSqliteDriver, deviceId: string): void {
  db.prepare(
    `UPDATE cash_shifts SET device_id = ?
     WHERE status = 'open' AND device_id = (SELECT value FROM sync_state WHERE key = 'device.self' AND value <> ?)`,
  ).run(deviceId, deviceId);
}

/** The newest shift that is open in the branch where the signed-in person works, whose closing adds up to its own drawers. */
function openShiftWhere(ctx: ServiceContext, condition: string, ...params: (number | string | undefined)[]) {
  const shift = ctx.db
    .prepare<CashShift>(
      `SELECT * FROM cash_shifts WHERE ${condition} AND status = 'open' AND ${OPENED_HERE}
         AND (branch_id <> ?) IS NOT TRUE ORDER BY id DESC LIMIT 1`,
    )
    .get(...params, ctx.deviceId, ctx.branchId);
  return shift ?? null;
}

/** The open shift that the signed-in person has opened themselves. */
export function ownShift(ctx: ServiceContext): CashShift | null {
  return openShiftWhere(ctx, 'user_id = ?', ctx.user?.id);
}

/**
 * The open shift whose drawer the signed-in person uses: that of a colleague whom they relieve at this till, or else their own, which
 * may stand at another one.
 */
export function currentShift(ctx: ServiceContext): CashShift | null {
  const joined = 'uuid = (SELECT value FROM sync_state WHERE key = ?) AND device_id = ?';
  return openShiftWhere(ctx, joined, JOINED + ctx.user?.id, ctx.deviceId) ?? ownShift(ctx);
}

/** How the keys begin in `sync_state` that keep which colleague's shift somebody has joined, by that person. */
const JOINED = 'drawer.joined:';

/**
 * Whoever relieves a colleague for a while sells from the same drawer. In a shift of their own, its cash would be counted in both, and
 * what they sell would be over in the colleague's.
 */
export function joinShift(ctx: ServiceContext, { id }: ChannelData<'cash.joinShift'>): CashShift {
  const shift = shiftOpenedHere(ctx, id);
  if (shift?.status !== 'open') throw notFound(msg('errors.missing.open_shift'));
  ctx.db
    .prepare('INSERT OR REPLACE INTO sync_state (key, value) VALUES (?, ?)')
    .run(JOINED + requireUser(ctx).id, shift.uuid);
  return shift;
}

/** Whoever opens a drawer of their own has left the colleague's, and doesn't go on with it, or count it, once theirs is closed. */
export function leaveColleaguesShift(ctx: ServiceContext): void {
  ctx.db.prepare('DELETE FROM sync_state WHERE key = ?').run(JOINED + ctx.user?.id);
}

/** The shifts that colleagues have open at this till, the newest first: beside its drawer, each waiter may have a purse. */
export function colleaguesShifts(ctx: ServiceContext): ColleaguesShift[] {
  return ctx.db
    .prepare<ColleaguesShift>(
      `SELECT s.id, u.full_name AS cashier_name FROM cash_shifts s JOIN users u ON u.id = s.user_id
       WHERE s.status = 'open' AND s.device_id = ? AND (s.branch_id <> ?) IS NOT TRUE AND s.user_id <> ?
       ORDER BY s.id DESC`,
    )
    .all(ctx.deviceId, ctx.branchId, ctx.user?.id);
}

/** Whoever changes the branch before the first sale had opened the shift in the wrong one. */
export function takeUnusedShiftAlong(ctx: ServiceContext, branchId: number): void {
  const shift = ownShift(ctx);
  if (!shift || ownShift({ ...ctx, branchId })) return;
  const used =
    shift.cash_in + shift.cash_out + shift.cash_refunded > 0 ||
    ctx.db.prepare('SELECT 1 FROM sales WHERE shift_id = ?').get(shift.id);
  if (!used) updateRow(ctx, 'cash_shifts', shift.id, { branch_id: branchId });
}

/** The same for what cannot be done without one: refuses with the code "no_shift" and the caller's message. */
export function requireShift(ctx: ServiceContext, message: MessageDescriptor, drawer?: Drawer): CashShift {
  const shift = drawerForCash(ctx, drawer, { needed: true });
  if (!shift) throw new AppError('no_shift', message);
  return shift;
}

type Drawer = ChannelData<'sales.refund'>['drawer'];

/**
 * The shift whose drawer the cash comes out of or goes into: the one that people name, or else their own. Somebody who has none, such
 * as a technician who calls off a repair, says whose it is. Only they know, and the count of a drawer that isn't told finds that cash
 * missing.
 */
export function drawerForCash(
  ctx: ServiceContext,
  drawer: Drawer,
  /** Where it can't be other cash. */
  { needed = false } = {},
): CashShift | null {
  const own = currentShift(ctx);
  // A cashier's own count has to find what customers pay them.
  const mayLeaveOut = !own || may(ctx, 'cash.shift.any');
  if (drawer === 'none' && mayLeaveOut) return null;
  const open = usableDrawers(ctx);
  if (drawer && drawer !== 'ask') {
    const chosen = open.find(({ id }) => id === drawer);
    if (!chosen) throw invalid(msg('errors.cash.place_changed'));
    return chosen;
  }
  if (own || !drawer || open.length === 0) return own;
  const drawers = open.map(({ id, cashier_name }) => ({ id, cashier_name }));
  throw new AppError('which_drawer', msg('errors.cash.say_whose_drawer'), { drawers, needed });
}

/** Whoever has a drawer of their own leaves the others alone, unless they may close those too. */
export const usesAnyDrawer = (ctx: ServiceContext, own = currentShift(ctx)) =>
  !own || may(ctx, 'cash.shift.any');

/** The shifts whose drawers are open in the branch where the signed-in person works, and that they may pay out of. */
export function usableDrawers(ctx: ServiceContext) {
  const own = currentShift(ctx);
  const usesAny = usesAnyDrawer(ctx, own);
  return ctx.db
    .prepare<CashShift & { cashier_name: string }>(
      `SELECT *, (SELECT full_name FROM users WHERE users.id = cash_shifts.user_id) AS cashier_name
       FROM cash_shifts WHERE status = 'open' AND ${OPENED_HERE} AND (branch_id <> ?) IS NOT TRUE ORDER BY id DESC`,
    )
    .all(ctx.deviceId, ctx.branchId)
    .filter(({ id }) => usesAny || id === own?.id);
}

/**
 * The shift whose drawer gives back what was entered by mistake, whoever puts that right: the one that took it, while it is open.
 * The cash never was in there, such as where a card was charged, or is given back where the customer paid. Nor does another branch
 * give money out of it.
 */
export function openDrawerThatTook(
  ctx: ServiceContext,
  shiftId: number | null | undefined,
): CashShift | null {
  const took = shiftId ? shiftOpenedHere(ctx, shiftId) : null;
  const own = currentShift(ctx);
  return took?.status === 'open' && (!own || own.branch_id === took.branch_id) ? took : null;
}

/** Once that drawer was counted it is the person's own, whose count then finds the reverse of what the other one found. */
export const drawerThatTook = (ctx: ServiceContext, shiftId: number | null | undefined) =>
  openDrawerThatTook(ctx, shiftId) ?? currentShift(ctx);

export function shiftOpenedHere(ctx: ServiceContext, id: number): CashShift | null {
  const sql = `SELECT * FROM cash_shifts WHERE id = ? AND ${OPENED_HERE}`;
  return ctx.db.prepare<CashShift>(sql).get(id, ctx.deviceId) ?? null;
}

export type NewCashMovement = {
  shift_id: number;
  kind: CashMovementKind;
  /** Above 0: the kind gives the direction. */
  amount: number;
  reason: string;
  reference_type?: string;
  reference_id?: number;
};

/** Where the shift adds up each kind, for the computers that don't get the movements themselves. */
const SUMS = {
  float: null,
  cash_in: 'cash_in',
  cash_out: 'cash_out',
  expense: 'cash_out',
  petty_cash: 'cash_out',
  refund: 'cash_refunded',
} as const satisfies Record<CashMovementKind, keyof CashShift | null>;

/** These sums of a shift, worked out anew from its movements. */
export function sumsOfMovements({ db }: ServiceContext, shiftId: number) {
  const sums = { cash_in: 0, cash_out: 0, cash_refunded: 0 };
  const moved = db.prepare<{ kind: CashMovementKind; amount: number }>(
    'SELECT kind, SUM(amount) AS amount FROM cash_movements WHERE shift_id = ? GROUP BY kind',
  );
  for (const { kind, amount } of moved.all(shiftId)) {
    const sum = SUMS[kind];
    if (sum) sums[sum] += amount;
  }
  return sums;
}

/**
 * The only writer of drawer rows. Call it in the transaction of the document that moves the cash. A drawer that was counted already
 * should have held that much more or less: whatever was over or short changes with it.
 */
export function addCashMovement(ctx: ServiceContext, movement: NewCashMovement): void {
  const { shift_id, kind, amount } = movement;
  if (!(amount > 0)) throw invalid(msg('errors.cash.amount_must_greater_than_zero'));
  const sum = SUMS[kind];
  const shift = findRow(ctx, 'cash_shifts', shift_id)!;
  if (!shiftOpenedHere(ctx, shift_id)) {
    leaveToCount(ctx, shift, { ...movement, amount: kind === 'cash_in' ? -amount : amount });
    return;
  }
  if (sum) updateRow(ctx, 'cash_shifts', shift_id, { [sum]: shift[sum] + amount });
  if (sum && shift.status === 'closed') correctExpected(ctx, shift, kind === 'cash_in' ? amount : -amount);
  // A drawer that is closed by now is not at hand, nor is that of somebody at another till.
  ctx.db.afterCommit(() => {
    const { device_id, status } = findRow(ctx, 'cash_shifts', shift_id)!;
    const atHand = device_id === ctx.deviceId ? status === 'open' : currentShift(ctx)?.id === shift_id;
    return atHand ? openDrawerForCash(ctx) : undefined;
  });
  insertRow(ctx, 'cash_movements', { ...movement, user_id: ctx.user?.id, created_at: now() }, false);
}

/** Writes down what was in the drawer at first. It may have been typed wrongly. */
export function correctFloat(ctx: ServiceContext, shift_id: number, amount: number): void {
  ctx.db.prepare(`DELETE FROM cash_movements WHERE shift_id = ? AND kind = 'float'`).run(shift_id);
  const reason = english('finance.memo.opening_float');
  if (amount > 0) addCashMovement(ctx, { shift_id, kind: 'float', amount, reason });
}

/** What has left a drawer for a record, less what was put back. Name the movements of that record `m`. */
export const TAKEN = `SUM(iif(m.kind = 'cash_in', -m.amount, m.amount))`;

/**
 * Whether somebody may enter what a counted drawer had paid or taken. A difference may vanish with that, so it takes the right to
 * approve one. Accountants have the ledger instead, where they could write off any difference: the receipts that a till forgot
 * come to them.
 */
export const mayCorrectCounts = (ctx: ServiceContext) =>
  may(ctx, 'cash.override_difference') || may(ctx, 'accounting.post');

/** Whether a drawer follows when what it paid is put right. That of another computer doesn't. */
export function followsCorrections(ctx: ServiceContext, shiftId: number | null): boolean {
  const shift = shiftId ? shiftOpenedHere(ctx, shiftId) : null;
  return shift?.status === 'open' || (shift !== null && mayCorrectCounts(ctx));
}

/**
 * Puts right what a record took out of a drawer, by a movement of the difference: 0 puts all of it back. Returns whether that drawer
 * follows.
 */
export function correctTaken(ctx: ServiceContext, taken: NewCashMovement): boolean {
  const { shift_id, kind, reference_type, reference_id, amount } = taken;
  const drawer = ctx.db
    .prepare<{ taken: number }>(
      `SELECT ${TAKEN} AS taken FROM cash_movements m JOIN cash_shifts s ON s.id = m.shift_id
       WHERE s.id = ? AND m.kind IN (?, 'cash_in') AND m.reference_type = ? AND m.reference_id = ? GROUP BY s.id`,
    )
    .get(shift_id, kind, reference_type, reference_id);
  if (!drawer || !followsCorrections(ctx, shift_id)) return false;
  const more = amount - drawer.taken;
  if (more !== 0)
    addCashMovement(ctx, { ...taken, kind: more > 0 ? kind : 'cash_in', amount: Math.abs(more) });
  return true;
}
