import type { MessageDescriptor } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import { updateRow } from '../../db/rows.ts';
import { now } from '../../db/time.ts';
import { invalid } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { dayOf } from '../settings/clock.ts';
import {
  addCashMovement,
  drawerForCash,
  drawerThatTook,
  type NewCashMovement,
  requireShift,
  shiftOpenedHere,
  usesAnyDrawer,
} from './drawer.ts';
import { countedDrawers, drawersElsewhere, kindByHand, movedByHand, placeChanged } from './places.ts';
import type { CashShift } from './records.ts';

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

/**
 * The shift whose drawer gives back what was entered by mistake: the one that took it, as `drawerThatTook` says. Where that stands at
 * another computer, only people know whether the cash comes out of it, or of one that is open here.
 */
export function drawerGivingBack(
  ctx: ServiceContext,
  tookId: number | null | undefined,
  drawer: SaidOfCash['drawer'],
  { needed = false } = {},
): CashShift | null {
  if (!tookId || shiftOpenedHere(ctx, tookId) || !usesAnyDrawer(ctx))
    return drawerThatTook(ctx, tookId) ?? drawerForCash(ctx, drawer, { needed });
  const cash = { amount: 1, branch_id: ctx.branchId };
  const elsewhere = drawersElsewhere(ctx, cash, `AND status = 'open' ORDER BY id = ? DESC, id DESC`, tookId);
  return drawerForCash(ctx, drawer, { needed, elsewhere, took: tookId });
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
