import { shortCode } from '../../../shared/giftCards/giftCards.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import { english } from '../../../shared/i18n/english.ts';
import type { ServiceContext } from '../../context.ts';
import { maySee } from '../../may.ts';
import { addCashMovement, drawerThatTook, requireShift } from '../cash/drawer.ts';
import { requireApprover } from '../users/supervisors.ts';

/**
 * Cash goes into the person's drawer. A card that nobody pays for is a discount. The order of one that a website has sold is booked as
 * sales, with its money in the bank, and those come off once the card is owed.
 */
export const PAID_INTO = { cash: '1000', bank: '1010', online: '4000', not: '4200' } as const;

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
    const shift = requireShift(ctx, msg('errors.cash.open_shift_before_recording_cash'));
    const reason = english('finance.memo.gift_card_sold', { number: shortCode(code) });
    const reference = { reference_type: 'gift_card', reference_id: id };
    addCashMovement(ctx, { ...reference, shift_id: shift.id, kind: 'cash_in', amount, reason });
  } else requireCardRight(ctx, authorized_by);
}

/**
 * Whoever gives a cancelled card's money back takes it out of the drawer that took it, their own or the bank, and needs the same
 * right.
 */
export function payCardBack(
  ctx: ServiceContext,
  { paid_back, authorized_by }: { paid_back?: CardPayment['paid']; authorized_by?: number | null },
  { id, code, balance }: { id: number; code: string; balance: number },
): void {
  if (!paid_back || paid_back === 'not') return;
  requireCardRight(ctx, authorized_by);
  if (paid_back !== 'cash') return;
  const took = ctx.db
    .prepare<{ shift_id: number }>(
      `SELECT shift_id FROM cash_movements
       WHERE reference_type = 'gift_card' AND reference_id = ? AND kind = 'cash_in' ORDER BY id DESC LIMIT 1`,
    )
    .get(id);
  const shift =
    drawerThatTook(ctx, took?.shift_id) ??
    requireShift(ctx, msg('errors.cash.open_shift_before_recording_cash'));
  const reason = english('finance.memo.cancelled', { number: shortCode(code) });
  const reference = { reference_type: 'gift_card', reference_id: id };
  addCashMovement(ctx, { ...reference, shift_id: shift.id, kind: 'cash_out', amount: balance, reason });
}

export function requireCardRight(ctx: ServiceContext, authorizedBy: number | null | undefined): void {
  if (maySee(ctx, 'customer.credit')) return;
  requireApprover(ctx, 'customer.credit', authorizedBy, {
    needed: msg('errors.giftcards.needs_money_or_approval'),
    notAllowed: msg('errors.sales.user_not_allowed_approve_action'),
  });
}
