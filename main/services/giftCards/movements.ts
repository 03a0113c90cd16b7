import type { ServiceContext } from '../../context.ts';
import { insertRow, type RowData, updateRow } from '../../db/rows.ts';
import type { CardMovementType, GiftCard } from './records.ts';

/**
 * The only writers of a card's balance. Each writes the card and its movement together, because sync rebuilds the
 * balance as the sum of the movements. Call them inside a transaction.
 */

type Movement = {
  type: CardMovementType;
  /** Positive adds value, negative takes it off. */
  amount: number;
  sale_id?: number | null;
  reference?: string | null;
  note?: string | null;
};

type NewCard = Omit<RowData<'gift_cards'>, 'balance' | 'status'> & {
  initial_balance: number;
  issued_sale_id?: number | null;
  batch_no?: string;
};

export function insertCard(ctx: ServiceContext, card: NewCard): number {
  const amount = card.initial_balance;
  const id = insertRow(ctx, 'gift_cards', {
    ...card,
    balance: amount,
    status: 'active',
    issued_by: ctx.user?.id,
  });
  movement(ctx, id, amount, {
    type: 'issue',
    amount,
    sale_id: card.issued_sale_id,
    reference: card.batch_no,
  });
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
  movement(ctx, card.id, balance, change);
  return { ...card, ...after };
}

function movement(ctx: ServiceContext, card_id: number, balance_after: number, change: Movement): void {
  insertRow(ctx, 'gift_card_transactions', { ...change, card_id, balance_after, user_id: ctx.user?.id });
}
