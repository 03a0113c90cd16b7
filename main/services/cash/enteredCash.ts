import type { MessageDescriptor } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { dayOf } from '../settings/clock.ts';
import { addCashMovement, type NewCashMovement, requireShift } from './drawer.ts';
import { kindByHand, type MovedBefore, movedByHand } from './movedBefore.ts';
import { countedWithout, shiftThatMoved } from './shifts.ts';

type Said = Pick<ChannelData<'workforce.addAdjustment'>, 'drawer' | 'explains_shortage' | 'moved_by_hand'>;

/**
 * Where cash had moved that is entered only now: by hand, or in a drawer that was counted without it. Only people know. Whoever leaves
 * the drawers out of it is asked only where a count may have lacked it.
 */
export function cashMovedBefore(
  ctx: ServiceContext,
  cash: Parameters<typeof countedWithout>[1],
  said: Said,
): MovedBefore | null {
  const counted = said.explains_shortage ? countedWithout(ctx, cash) : [];
  const moved = (cash.in_drawer || counted.length > 0) && movedByHand(ctx, cash, said);
  if (moved) return moved;
  const shift = shiftThatMoved(ctx, counted, cash.amount, said.explains_shortage);
  return shift && { shift_id: shift.id, day: dayOf(ctx, shift.closed_at!) };
}

/** The drawer of cash that may have moved before, or else one that is open. An amount below 0 came in. */
export function drawerOfCash(ctx: ServiceContext, amount: number, said: Said, noShift: MessageDescriptor) {
  const before = cashMovedBefore(ctx, { amount, branch_id: ctx.branchId, in_drawer: true }, said);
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
