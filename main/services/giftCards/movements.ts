import { shortCode } from '../../../shared/giftCards/giftCards.ts';
import { english } from '../../../shared/i18n/english.ts';
import type { ServiceContext } from '../../context.ts';
import { identityUuid } from '../../db/identities.ts';
import { uuidOf } from '../../db/links.ts';
import { insertRow, type RowData, updateRow } from '../../db/rows.ts';
import { type JournalPosting, postJournal, signedLine } from '../ledger/posting.ts';
import type { CardMovementType, GiftCard } from './records.ts';

/**
 * The only writers of a card's balance. Each writes the card and its movement together, because sync rebuilds the
 * balance as the sum of the movements. Call them inside a transaction.
 *
 * The account of the gift cards holds what is left on them. The entries of sales and returns say what a card paid or got
 * back. Any other movement has an entry of its own. What is left on an expired card is still owed until somebody cancels
 * it: many countries' laws say so.
 */

/**
 * Where the value of a card comes from, or goes to: cash, the bank, the sales of a website, discounts for a card that is given away, and other
 * income for what nobody can spend any more.
 */
export type ValueSource = '1000' | '1010' | '4000' | '4200' | '4300';

type Movement = {
  type: CardMovementType;
  /** Unless the entry of a sale or return says it. */
  source?: ValueSource;
  /** Cash that was given back for it came out of none. */
  no_drawer?: boolean;
  /** Positive adds value, negative takes it off. */
  amount: number;
  sale_id?: number | null;
  reference?: string | null;
  note?: string | null;
};

type NewCard = Omit<RowData<'gift_cards'>, 'balance' | 'status'> & {
  code: string;
  initial_balance: number;
  issued_sale_id?: number | null;
  batch_no?: string;
};

/** A batch posts its cards together, and passes no source. */
export function insertCard(ctx: ServiceContext, card: NewCard, source?: ValueSource): number {
  const amount = card.initial_balance;
  const id = insertRow(ctx, 'gift_cards', {
    ...card,
    balance: amount,
    status: 'active',
    issued_by: ctx.user?.id,
  });
  const issued = { type: 'issue', amount, sale_id: card.issued_sale_id, reference: card.batch_no } as const;
  movement(ctx, { id, code: card.code }, amount, { ...issued, source });
  return id;
}

/**
 * Moves value on or off a card, changes its other columns with it, and returns the card as it is now. One that two
 * computers spent while apart is below 0, and stays spent until it is worth something again.
 */
export function moveValue(
  ctx: ServiceContext,
  card: GiftCard,
  change: Movement,
  columns: Partial<Pick<GiftCard, 'note' | 'last_used_at'>> = {},
): GiftCard {
  const balance = card.balance + change.amount;
  const isVoid = card.status === 'void' || change.type === 'void';
  const after = { ...columns, balance, status: isVoid ? 'void' : balance > 0 ? 'active' : 'spent' } as const;
  updateRow(ctx, 'gift_cards', card.id, after);
  movement(ctx, card, balance, change);
  return { ...card, ...after };
}

function movement(
  ctx: ServiceContext,
  { id: card_id, code }: Pick<GiftCard, 'id' | 'code'>,
  balance_after: number,
  { source, no_drawer, ...change }: Movement,
): void {
  const row = { ...change, card_id, balance_after, user_id: ctx.user?.id };
  const id = insertRow(ctx, 'gift_card_transactions', row);
  if (!source) return;
  postCardValue(ctx, change.amount, source, {
    // Two computers that did the same have one movement, and so one entry.
    uuid: identityUuid(CARD_ENTRY, [uuidOf(ctx.db, 'gift_card_transactions', id)]),
    memo: english(change.type === 'void' ? 'finance.memo.cancelled' : 'finance.memo.gift_card_sold', {
      number: shortCode(code),
    }),
    no_drawer,
    reference_type: 'gift_card',
    reference_id: card_id,
  });
}

export const CARD_ENTRY = 'gift-card';

export function postCardValue(
  ctx: ServiceContext,
  amount: number,
  source: ValueSource | '3000',
  heading: Omit<JournalPosting, 'lines'>,
): void {
  postJournal(ctx, { ...heading, lines: [signedLine(source, amount), signedLine('2350', -amount)] });
}
