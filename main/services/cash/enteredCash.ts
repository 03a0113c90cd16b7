import type { MessageDescriptor } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { dayOf } from '../settings/clock.ts';
import { addCashMovement, type NewCashMovement, requireShift } from './drawer.ts';
import { movedByHand } from './movedBefore.ts';
import { shiftThatPaid } from './shifts.ts';

type Said = Pick<ChannelData<'workforce.addAdjustment'>, 'drawer' | 'explains_shortage' | 'moved_by_hand'>;

/**
 * The drawer of cash that may be entered only now: one in which it was moved by hand, or that was counted without it, on whose day it
 * had moved, or else one that is open. An amount below 0 came in.
 */
export function drawerOfCash(ctx: ServiceContext, amount: number, said: Said, noShift: MessageDescriptor) {
  const moved = movedByHand(ctx, { amount, branch_id: ctx.branchId }, said);
  if (moved) return { shift_id: moved.shift_id, entry_date: moved.day, move() {} };
  const counted = shiftThatPaid(ctx, { amount, branch_id: ctx.branchId, in_drawer: true }, said);
  const { id: shift_id } = counted ?? requireShift(ctx, noShift, said.drawer);
  return {
    shift_id,
    entry_date: counted?.closed_at ? dayOf(ctx, counted.closed_at) : undefined,
    move(movement: Pick<NewCashMovement, 'reason' | 'reference_type' | 'reference_id'>): void {
      const kind = amount > 0 ? 'cash_out' : 'cash_in';
      addCashMovement(ctx, { ...movement, shift_id, kind, amount: Math.abs(amount) });
    },
  };
}
