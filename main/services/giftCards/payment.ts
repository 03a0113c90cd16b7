import { shortCode } from '../../../shared/giftCards/giftCards.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import { english } from '../../../shared/i18n/english.ts';
import type { ServiceContext } from '../../context.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { maySee } from '../../may.ts';
import { addCashMovement, requireShift } from '../cash/drawer.ts';
import { drawerGivingBack } from '../cash/enteredCash.ts';
import { takenCash } from '../cash/places.ts';
import { requireApprover } from '../users/supervisors.ts';

/**
 * Cash goes into the person's drawer. A card that nobody pays for is a discount. The order of one that a website has sold is booked as
 * sales, with its money in the bank, and those come off once the card is owed.
 */
export const PAID_INTO = { cash: '1000', bank: '1010', online: '4000', not: '4200' } as const;

const NO_SHIFT = msg('errors.cash.open_shift_before_recording_cash');

type PaidBack = Omit<ChannelData<'giftcards.void'>, 'id' | 'reason' | 'paid_back'> & {
  paid_back?: CardPayment['paid'];
};

export type CardPayment = {
  paid?: keyof typeof PAID_INTO;
  authorized_by?: number | null;
};

/**
 * A card is money. Whoever makes or loads one by hand puts the money into their drawer in the same step, or needs the
 * right to give credit, or a supervisor. What the program issues itself doesn't come here.
 */
export function payForCard(
  ctx: ServiceContext,
  { paid, authorized_by }: CardPayment,
  { id, code, amount }: { id: number; code: string; amount: number },
): void {
  if (paid === 'cash') {
    const shift = requireShift(ctx, NO_SHIFT);
    const reason = english('finance.memo.gift_card_sold', { number: shortCode(code) });
    const reference = { reference_type: 'gift_card', reference_id: id };
    addCashMovement(ctx, { ...reference, shift_id: shift.id, kind: 'cash_in', amount, reason });
  } else requireCardRight(ctx, authorized_by);
}

/**
 * Whoever gives a card's money back needs the same right, and says which drawer it came out of, if any. Returns whether it was cash that
 * came out of none.
 */
export function payCardBack(
  ctx: ServiceContext,
  { paid_back, ...said }: PaidBack,
  { id, code, amount }: { id: number; code: string; amount: number },
): boolean {
  if (!paid_back || paid_back === 'not') return false;
  requireCardRight(ctx, said.authorized_by);
  if (paid_back !== 'cash' || amount === 0) return false;
  const taken = takenCash(ctx, { type: 'gift_card', id })!;
  const { no_drawer, giveBack } = drawerGivingBack(ctx, { ...taken, amount }, said, NO_SHIFT);
  const reason = english('finance.memo.cancelled', { number: shortCode(code) });
  giveBack({ reason, reference_type: 'gift_card', reference_id: id });
  return no_drawer;
}

export function requireCardRight(ctx: ServiceContext, authorizedBy: number | null | undefined): void {
  if (maySee(ctx, 'customer.credit')) return;
  requireApprover(ctx, 'customer.credit', authorizedBy, {
    needed: msg('errors.giftcards.needs_money_or_approval'),
    notAllowed: msg('errors.sales.user_not_allowed_approve_action'),
  });
}
