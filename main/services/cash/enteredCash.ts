import { type MessageDescriptor, msg } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import { findRow, updateRow } from '../../db/rows.ts';
import { now } from '../../db/time.ts';
import { AppError, invalid } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { dayOf } from '../settings/clock.ts';
import { requireApprover } from '../users/supervisors.ts';
import {
  addCashMovement,
  drawerForCash,
  type NewCashMovement,
  openDrawerThatTook,
  requireShift,
} from './drawer.ts';
import { countedDrawers, drawersElsewhere, kindByHand, movedByHand, placeChanged } from './places.ts';

/** Where people say that cash came out of or went into. */
export type SaidOfCash = Pick<
  ChannelData<'workforce.addAdjustment'>,
  'drawer' | 'explains_shortage' | 'moved_by_hand'
>;

export type MovedBefore = {
  shift_id: number;
  day: string;
  /** The movement by which somebody had recorded it by hand, so that its drawer has counted with it. */
  by_hand?: number;
};

/** Where cash had moved that is entered only now, as people say: by hand, or in a drawer that was counted without it. */
export function cashMovedBefore(
  ctx: ServiceContext,
  cash: Parameters<typeof movedByHand>[1],
  { moved_by_hand, explains_shortage }: Omit<SaidOfCash, 'drawer'>,
): MovedBefore | null {
  if (moved_by_hand) {
    const [moved] = movedByHand(ctx, cash, 'AND m.id = ?', moved_by_hand);
    const size = Math.abs(cash.amount);
    // Several receipts may come out of one sum, but what a customer pays becomes that movement.
    if (!moved || (cash.amount > 0 ? moved.amount < size : moved.amount !== size))
      throw invalid(placeChanged());
    updateRow(ctx, 'cash_movements', moved.id, { entered_at: now() }, false);
    return { shift_id: moved.shift_id, day: dayOf(ctx, moved.created_at), by_hand: moved.id };
  }
  if (!explains_shortage) return null;
  const named = ['AND id = ?', explains_shortage] as const;
  const [counted] = [...countedDrawers(ctx, cash, ...named), ...drawersElsewhere(ctx, cash, ...named)];
  if (!counted) throw invalid(placeChanged());
  return { shift_id: counted.id, day: dayOf(ctx, counted.closed_at ?? now()) };
}

type TakenCash = { amount: number; created_at: string; shift_id: number | null | undefined };

/**
 * The drawer that gives back cash which a void takes off the books. While the one that took it is open, it is that one. Once that was
 * counted, only people know: the cash never was in there, or was given back before some count and not recorded, or leaves a drawer now.
 */
export function drawerGivingBack(
  ctx: ServiceContext,
  { amount, created_at, shift_id: tookId }: TakenCash,
  { drawer, authorized_by, ...said }: Omit<ChannelData<'deposits.void'>, 'id' | 'reason'>,
  /** The refusal where nobody has a drawer open or says that it came out of none. */
  noShift?: MessageDescriptor,
) {
  const took = tookId && tookId === said.explains_shortage ? findRow(ctx, 'cash_shifts', tookId) : null;
  const neverHad = took?.status === 'closed' ? took : null;
  // A shortage may vanish with that, also where somebody voids it who sees no counts.
  if (neverHad) {
    const needed = msg('errors.cash.correction_needs_approval');
    // Whoever may approve the void itself, such as a shift leader, may not correct counts for that.
    requireApprover(ctx, 'cash.override_difference', authorized_by, { needed, notAllowed: needed });
  }
  const cash = { amount, since: created_at, branch_id: ctx.branchId };
  const before = neverHad ? null : cashMovedBefore(ctx, cash, said);
  const shift_id =
    before?.shift_id ?? (neverHad ?? openDrawerThatTook(ctx, tookId) ?? drawerForCash(ctx, drawer))?.id;
  if (!shift_id && noShift && drawer !== 'none') throw new AppError('no_shift', noShift);
  return {
    shift_id,
    no_drawer: !shift_id,
    giveBack(movement: Pick<NewCashMovement, 'reason' | 'reference_type' | 'reference_id'>): void {
      if (shift_id && !before?.by_hand)
        addCashMovement(ctx, { ...movement, shift_id, kind: 'refund', amount });
    },
  };
}

/** The drawer of cash that may have moved before, or else one that is open. An amount below 0 came in. */
export function drawerOfCash(
  ctx: ServiceContext,
  amount: number,
  said: SaidOfCash,
  noShift: MessageDescriptor,
) {
  const before = cashMovedBefore(ctx, { amount, branch_id: ctx.branchId }, said);
  const shift_id = before?.shift_id ?? requireShift(ctx, noShift, said.drawer).id;
  return {
    shift_id,
    entry_date: before?.day,
    move(movement: Pick<NewCashMovement, 'reason' | 'reference_type' | 'reference_id'>): void {
      if (before?.by_hand) return;
      addCashMovement(ctx, { ...movement, shift_id, kind: kindByHand(amount), amount: Math.abs(amount) });
    },
  };
}

/** The same for cash that may also be in the safe: null where people say that it was in no drawer. */
export const drawerIfAny = (...[ctx, amount, said, noShift]: Parameters<typeof drawerOfCash>) =>
  said.drawer === 'none' ? null : drawerOfCash(ctx, amount, said, noShift);
