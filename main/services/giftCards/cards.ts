/*
 * Lists, shows, issues, loads, cancels and edits single gift cards and vouchers. A change to a
 * card runs in one transaction: the card or its links are checked, money is taken or given back,
 * the value moves, and the audit log gets an entry, so a failure at any step undoes the rest.
 * Money passes through payForCard and payCardBack, value through insertCard and moveValue, and
 * both sides must be given the same amount. What a user sees is limited to their own cards, unless
 * openByCode has opened another.
 */
import { type CardKind, DEFAULT_PREFIX, shortCode } from '../../../shared/giftCards/giftCards.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import { roundMoney } from '../../../shared/money.ts';
import type { PageResult } from '../../../shared/paging.ts';
import type { ServiceContext } from '../../context.ts';
import { filters } from '../../db/filters.ts';
import { contains } from '../../db/like.ts';
import { paginate } from '../../db/paginate.ts';
import { assertLink, requireRow } from '../../db/rows.ts';
import { asSameAct } from '../../db/sameAct.ts';
import { invalid, notFound, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { currentShift } from '../cash/drawer.ts';
import { saveValuesForId } from '../customFields/saveValues.ts';
import { moneyText } from '../settings/moneyText.ts';
import { openToPerson, ownerClause } from '../users/visibility.ts';
import { findRaw, normaliseCode, randomCode } from './codes.ts';
import { insertCard, moveValue, type ValueSource } from './movements.ts';
import { PAID_INTO, payCardBack, payForCard } from './payment.ts';
import type { CardHistory, GiftCard, GiftCardTransaction, ListedCard } from './records.ts';

/**
 * Left joins keep a card that has no customer, group or issuer. Deleted cards are not left out
 * here, so whoever uses this must add that condition.
 */
const LISTED_CARD = `
  SELECT g.*, c.name AS customer_name, cg.name AS group_name, cg.color AS group_color, u.full_name AS issued_by_name
  FROM gift_cards g
  LEFT JOIN customers c ON c.id = g.customer_id
  LEFT JOIN customer_groups cg ON cg.id = g.customer_group_id
  LEFT JOIN users u ON u.id = g.issued_by`;

const LONGEST_REASON = 300;

/**
 * A card belongs to whoever issued it. openByCode and the guards on the channels share this, so
 * that a card opened by its code gets past those guards.
 */
export const CARD_TO_OPEN = {
  entity: 'giftcard',
  owners: 'SELECT issued_by AS o FROM gift_cards WHERE id = ?',
} as const;

/** Customers bring a card to any cashier, who reads its code: then they see what is left on it, and can load it. */
export function openByCode(ctx: ServiceContext, code: string): void {
  const card = findRaw(ctx, code);
  // The text may as well be a customer's name, so one that is no code opens nothing and raises no
  // error.
  if (card) openToPerson(ctx, CARD_TO_OPEN, card.id);
}

export function listCards(
  ctx: ServiceContext,
  query: ChannelData<'giftcards.list'> = {},
): PageResult<ListedCard> {
  const { conditions, params, where } = filters('g.deleted_at IS NULL');
  const own = ownerClause(ctx, 'giftcard', 'g.issued_by');
  const search = query.search?.trim();
  // The user's own cards, or the one card whose whole code was typed. The brackets matter: without
  // them the OR would let deleted cards through once the conditions are joined with AND.
  where(`(${own.sql} OR g.code = ?)`, ...own.params, normaliseCode(search ?? ''));
  if (search) {
    // This narrows the condition above and never widens it, so part of a code finds a card only
    // among those the user may see.
    where(...contains(search, { names: ['c.name', 'cg.name'], others: ['g.code'] }));
  }
  if (query.kind) where('g.kind = ?', query.kind);
  if (query.status) where('g.status = ?', query.status);
  const sql = `${LISTED_CARD} WHERE ${conditions.join(' AND ')}`;
  return paginate(ctx.db, sql, params, { ...query, orderBy: 'g.id DESC' });
}

export function cardHistory(ctx: ServiceContext, { id }: { id: number }): CardHistory {
  const card = ctx.db.prepare<ListedCard>(`${LISTED_CARD} WHERE g.id = ? AND g.deleted_at IS NULL`).get(id);
  if (!card) throw notFound(msg('errors.missing.gift_card'));
  // Movements come newest first. The left joins keep those without a sale, such as a top-up.
  const transactions = ctx.db
    .prepare<GiftCardTransaction>(
      `SELECT t.*, s.receipt_no, u.full_name AS user_name FROM gift_card_transactions t
       LEFT JOIN sales s ON s.id = t.sale_id LEFT JOIN users u ON u.id = t.user_id
       WHERE t.card_id = ? AND t.deleted_at IS NULL ORDER BY t.id DESC`,
    )
    .all(id);
  return { ...card, transactions };
}

/** The kind and value of a new card. */
export function cardTerms(input: { kind?: string; amount: number }): { kind: CardKind; amount: number } {
  // Rounding comes before the check, so that 0.4 becomes 0 and is refused instead of making a card
  // worth nothing.
  const amount = roundMoney(input.amount);
  if (!Number.isFinite(amount) || amount <= 0) {
    throw invalid(msg('errors.giftcards.card_worth_something'), { field: 'amount' });
  }
  // Whatever is not a voucher, a missing kind included, becomes a gift card.
  return { kind: input.kind === 'voucher' ? 'voucher' : 'gift', amount };
}

/** Issues a card by hand, which somebody has to pay for. */
export function issueCard(ctx: ServiceContext, input: ChannelData<'giftcards.issue'>): GiftCard {
  return ctx.db.transaction(() => {
    // The payment is given the stored card, so the card is made first. If the payment is then
    // refused, say for want of an open shift, this transaction takes the card away again.
    const card = createCard(ctx, input, PAID_INTO[input.paid ?? 'not']);
    payForCard(ctx, input, { ...card, amount: card.initial_balance });
    return card;
  });
}

/** Also makes the card for store credit, whose money the shop holds already. */
export function createCard(
  ctx: ServiceContext,
  input: ChannelData<'giftcards.issue'>,
  source: ValueSource,
): GiftCard {
  requireUser(ctx);
  const { kind, amount } = cardTerms(input);
  const { customer_id, customer_group_id, sale_id } = input;
  if (customer_id && customer_group_id) {
    throw invalid(msg('errors.giftcards.give_card_one_customer_one_group'));
  }
  // Custom fields are saved last, and a failure there must leave neither card nor audit entry
  // behind, also when the caller has no transaction of its own.
  return ctx.db.transaction(() => {
    if (customer_id && requireRow(ctx, 'customers', customer_id, msg('errors.missing.customer')).is_walk_in) {
      throw invalid(msg('errors.giftcards.walk_in_cannot_hold_card'), { field: 'customer' });
    }
    assertLink(ctx, 'customer_groups', customer_group_id, null, msg('errors.missing.customer_group'));
    assertLink(ctx, 'sales', sale_id, null, msg('errors.missing.sale'));
    // A typed code counts as it is after normalising: ' xmas 01 ' becomes XMAS01, and nothing but
    // spaces gives a random code with the prefix of the kind.
    const code = normaliseCode(input.code ?? '') || randomCode(ctx, DEFAULT_PREFIX[kind]);
    if (findRaw(ctx, code)) {
      throw invalid(msg('errors.giftcards.there_already_card_code_code', { code }), { field: 'code' });
    }
    const card = {
      code,
      kind,
      initial_balance: amount,
      customer_id,
      customer_group_id,
      expires_at: input.expires_at || null,
      note: input.note,
      issued_sale_id: sale_id,
    };
    const id = insertCard(ctx, card, source);
    // The log gets a short form of the code, because the whole one is enough to spend the card.
    audit(ctx, 'giftcard.issued', 'gift_card', id, null, {
      code: shortCode(code),
      kind,
      amount,
      paid: input.paid,
      shift: currentShift(ctx)?.uuid,
    });
    saveValuesForId(ctx, 'gift_cards', id, input.custom_fields, { creating: true });
    return requireCard(ctx, id);
  });
}

/** Neither checks nor changes the expiry date. What was loaded by mistake comes off again, with its money. */
export function topUp(ctx: ServiceContext, input: ChannelData<'giftcards.topUp'>): GiftCard {
  requireUser(ctx);
  const amount = roundMoney(input.amount);
  if (!Number.isFinite(amount) || amount <= 0) {
    throw invalid(msg('errors.giftcards.enter_what_being_added_card'));
  }
  return ctx.db.transaction(() => {
    const card = requireCard(ctx, input.id);
    // Only cancelling shuts a card for good. A spent card passes and can be used again once
    // loaded.
    if (card.status === 'void') throw invalid(msg('errors.giftcards.card_been_cancelled'));
    // This stands before takes_off is looked at, so a voucher cannot be lowered either. It can
    // still be cancelled.
    if (card.kind === 'voucher') throw invalid(msg('errors.giftcards.voucher_issued_one_value_not_topped'));
    const { code, balance } = card;
    // With 5000 on the card, taking off 5000 is allowed and 5001 is refused, so the balance cannot
    // fall below 0.
    if (!input.takes_off) payForCard(ctx, input, { ...card, amount });
    else if (amount > balance) {
      throw invalid(msg('errors.giftcards.card_only_balance_left', { balance: moneyText(ctx.db, balance) }), {
        field: 'amount',
      });
    } else {
      // For a correction, paid says how the load was paid, and the money goes back the same way.
      const { paid: paid_back, authorized_by } = input;
      payCardBack(ctx, { paid_back, authorized_by }, { ...card, amount });
    }
    // A correction is another top-up with a minus sign. Loading 3000 by mistake and taking it off
    // leaves two movements, 3000 and -3000.
    const added = input.takes_off ? -amount : amount;
    audit(ctx, 'giftcard.topped_up', 'gift_card', card.id, null, {
      code: shortCode(code),
      amount: added,
      paid: input.paid,
      shift: currentShift(ctx)?.uuid,
    });
    // Load and correction name the same source, so that their entries cancel out, even when nobody
    // had paid.
    const source = PAID_INTO[input.paid ?? 'not'];
    return moveValue(ctx, card, { type: 'topup', amount: added, note: input.note, source });
  });
}

/** What nobody gets back, the shop keeps. */
export function voidCard(
  ctx: ServiceContext,
  { id, reason, ...payment }: ChannelData<'giftcards.void'>,
): void {
  requireUser(ctx);
  ctx.db.transaction(() => {
    const card = requireCard(ctx, id);
    if (card.status === 'void') throw invalid(msg('errors.giftcards.card_already_cancelled'));
    // The movement keeps the first 300 characters of the trimmed reason, while the audit entry
    // below gets the reason as it was sent.
    const note = reason.trim().slice(0, LONGEST_REASON);
    if (!note) throw invalid(msg('errors.giftcards.say_why_card_being_cancelled'));
    // This must come before the movement, which needs its answer. When no_drawer is set, the audit
    // entry also shows the balance as cash outside shifts.
    const no_drawer = payCardBack(ctx, payment, { ...card, amount: card.balance });
    // Without paid_back the balance goes to 4300, as what the shop keeps.
    const source = payment.paid_back ? PAID_INTO[payment.paid_back] : '4300';
    const cancel = () =>
      moveValue(ctx, card, { type: 'void', amount: -card.balance, note, source, no_drawer }, { note });
    // With nothing left on it this has no entry, and must not take the place of what another computer cancels, which has one.
    if (card.balance === 0) cancel();
    else asSameAct(ctx, [card.uuid, 'void'], cancel);
    const after = {
      code: shortCode(card.code),
      reason,
      ...(no_drawer && { cash_outside_shifts: card.balance }),
    };
    audit(ctx, 'giftcard.voided', 'gift_card', id, null, after);
  });
}

export function saveCardFields(
  ctx: ServiceContext,
  { id, custom_fields = {} }: ChannelData<'giftcards.saveFields'>,
): void {
  requireUser(ctx);
  ctx.db.transaction(() => {
    requireCard(ctx, id);
    saveValuesForId(ctx, 'gift_cards', id, custom_fields, { creating: false });
    // The log names the fields that were sent, not the values in them.
    audit(ctx, 'giftcard.details_changed', 'gift_card', id, null, { fields: Object.keys(custom_fields) });
  });
}

/**
 * Throws when there is no such card, so callers can use the row without a check of their own.
 */
export function requireCard(ctx: ServiceContext, id: number): GiftCard {
  return requireRow(ctx, 'gift_cards', id, msg('errors.missing.gift_card')) as GiftCard;
}
