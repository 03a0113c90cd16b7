import type { MessageDescriptor } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { dayOf } from '../settings/clock.ts';
import { addCashMovement, type NewCashMovement, requireShift } from './drawer.ts';
import { kindByHand, type MovedBefore, movedByHand } from './movedBefore.ts';
import { shiftThatPaid } from './shifts.ts';

type Said = Pick<ChannelData<'workforce.addAdjustment'>, 'drawer' | 'explains_shortage' | 'moved_by_hand'>;

/** Where cash had moved that is entered only now: by hand, or in a drawer that was counted without it. Only people know. */
export function cashMovedBefore(
  ctx: ServiceContext,
  cash: Parameters<typeof shiftThatPaid>[1],
  said: Parameters<typeof shiftThatPaid>[2],
): MovedBefore | null {
  const moved = cash.in_drawer && movedByHand(ctx, cash, said);
  if (moved) return moved;
  const counted = shiftThatPaid(ctx, cash, said);
  return counted && { shift_id: counted.id, day: dayOf(ctx, counted.closed_at!) };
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
