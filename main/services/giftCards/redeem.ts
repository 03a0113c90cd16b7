import { shortCode } from '../../../shared/giftCards/giftCards.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import { english } from '../../../shared/i18n/english.ts';
import { roundMoney } from '../../../shared/money.ts';
import type { ServiceContext } from '../../context.ts';
import { findRow } from '../../db/rows.ts';
import { now } from '../../db/time.ts';
import { AppError, invalid, notFound } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { today } from '../settings/clock.ts';
import { moneyText } from '../settings/moneyText.ts';
import { findRaw } from './codes.ts';
import { moveValue } from './movements.ts';
import type { CardCheck, GiftCard } from './records.ts';

/** Cards as a way of paying. What they pay and get back is in the entries of the sale and its returns. */

const FORFEIT_NOTE = english('finance.memo.voucher_remainder');

/** Whether the card can pay for a sale to this customer, and how much of what is due. Writes nothing. */
export function checkCode(
  ctx: ServiceContext,
  { code, due = 0, customer_id }: ChannelData<'giftcards.check'>,
): CardCheck {
  const card = findRaw(ctx, code);
  if (!card || card.deleted_at) throw notFound(msg('errors.giftcards.no_gift_card_voucher_code'));
  if (card.status === 'void') throw invalid(msg('errors.giftcards.card_been_cancelled'));
  // Two tills that spent the card while apart can leave it "active" without a balance.
  if (card.status === 'spent' || card.balance <= 0) throw invalid(msg('errors.giftcards.card_nothing_left'));
  if (hasExpired(ctx, card)) {
    const { kind, expires_at } = card;
    const name = kind === 'voucher' ? 'voucher' : 'card';
    throw invalid(msg('errors.giftcards.value_expired_expires', { kind: name, expires_at }));
  }
  assertHolder(ctx, card, customer_id ?? null);
  const applicable = due > 0 ? Math.min(card.balance, due) : card.balance;
  return { card, applicable, forfeit: card.kind === 'voucher' ? card.balance - applicable : 0 };
}

/** A card works through the whole of its last day, by the shop's clock. */
function hasExpired(ctx: ServiceContext, card: GiftCard): card is GiftCard & { expires_at: string } {
  return Boolean(card.expires_at && card.expires_at < today(ctx));
}

/** Nobody can choose a customer who was deleted, so their card is for whoever has its code, like a deleted group's. */
function assertHolder(ctx: ServiceContext, card: GiftCard, customerId: number | null): void {
  const holder = card.customer_id ? findRow(ctx, 'customers', card.customer_id) : undefined;
  if (holder && holder.id !== customerId) {
    throw invalid(msg('errors.giftcards.card_belongs_owner_name_select_them', { owner_name: holder.name }));
  }
  if (!card.customer_group_id) return;
  const customer = customerId ? findRow(ctx, 'customers', customerId) : undefined;
  if (customer?.customer_group_id !== card.customer_group_id) {
    const group = ctx.db
      .prepare<{ name: string }>('SELECT name FROM customer_groups WHERE id = ?')
      .get(card.customer_group_id);
    const group_name = group?.name ?? 'one customer group';
    throw invalid(msg('errors.giftcards.card_only_group_name_select_member', { group_name }));
  }
}

type SaleAmount = { code: string; amount: number; sale_id: number | null };

/** Takes one tender off a card, in the transaction of its sale. A voucher loses whatever is left. */
export function redeemForSale(
  ctx: ServiceContext,
  tender: SaleAmount & { reference?: string | null; customer_id?: number | null },
): { card: GiftCard; applied: number; forfeited: number } {
  const { sale_id, reference, customer_id } = tender;
  const amount = roundMoney(tender.amount);
  return ctx.db.transaction(() => {
    let { card, forfeit: forfeited } = checkCode(ctx, { code: tender.code, due: amount, customer_id });
    const { code, balance } = card;
    if (!(amount > 0)) throw invalid(msg('errors.giftcards.card_payment_something'));
    if (amount > balance) {
      const message = msg('errors.giftcards.card_only_balance_left', { balance: moneyText(ctx.db, balance) });
      throw new AppError('insufficient_balance', message, { code, balance });
    }
    card = moveValue(
      ctx,
      card,
      { type: 'redeem', amount: -amount, sale_id, reference },
      { last_used_at: now() },
    );
    if (forfeited > 0) {
      const rest = {
        type: 'forfeit',
        amount: -forfeited,
        sale_id,
        note: FORFEIT_NOTE,
        source: '4300',
      } as const;
      card = moveValue(ctx, card, rest);
    }
    audit(ctx, 'giftcard.redeemed', 'gift_card', card.id, null, {
      code: shortCode(code),
      amount,
      forfeited,
      sale_id,
    });
    return { card, applied: amount, forfeited };
  });
}

/** Puts value back for a void or return, whoever holds the card. An unknown code is nothing to do. */
export function refundToCard(ctx: ServiceContext, refund: SaleAmount): void {
  const amount = roundMoney(refund.amount);
  ctx.db.transaction(() => {
    const card = findRaw(ctx, refund.code);
    if (!card || !(amount > 0)) return;
    // Nobody could spend the money there. It may make good for a card that was overdrawn.
    if (card.balance + amount > 0 && (card.status === 'void' || hasExpired(ctx, card)))
      throw invalid(msg('errors.giftcards.pay_back_otherwise'));
    moveValue(ctx, card, { type: 'refund', amount, sale_id: refund.sale_id });
    audit(ctx, 'giftcard.refunded', 'gift_card', card.id, null, { code: shortCode(card.code), amount });
  });
}
