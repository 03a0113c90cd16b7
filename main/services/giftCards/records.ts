import type { CardKind } from '../../../shared/giftCards/giftCards.ts';
import type { PageResult } from '../../../shared/paging.ts';
import type { Tables } from '../../db/tables.ts';
import type { SavedCsv } from '../../platform/records.ts';

export type CardStatus = 'active' | 'spent' | 'void';
export type CardMovementType = 'issue' | 'redeem' | 'forfeit' | 'refund' | 'topup' | 'void';

export type GiftCard = Omit<Tables['gift_cards'], 'kind' | 'status'> & { kind: CardKind; status: CardStatus };

export type ListedCard = GiftCard & {
  customer_name: string | null;
  group_name: string | null;
  group_color: string | null;
  issued_by_name: string | null;
};

export type GiftCardTransaction = Omit<Tables['gift_card_transactions'], 'type'> & {
  type: CardMovementType;
  receipt_no: string | null;
  user_name: string | null;
};

export type CardHistory = ListedCard & { transactions: GiftCardTransaction[] };

export type CardCheck = {
  card: GiftCard;
  /** What may be taken from the card now. */
  applicable: number;
  /** What a voucher would lose. */
  forfeit: number;
};

export type BatchIssueResult = {
  batch_no: string;
  issued: number;
  /** Selected ids that were repeated or named nobody who can hold a card. */
  skipped: number;
  notified: number;
  /** Holders without a usable address for the chosen channel. */
  unreachable: number;
  /** Holders who weren't sent their code because they want no offers. */
  refused: number;
  cards: { id: number; code: string; customer_id: number | null; customer_name: string | null }[];
};

export type ListedBatch = Omit<Tables['gift_card_batches'], 'kind'> & {
  kind: CardKind;
  issued_by_name: string | null;
  group_name: string | null;
  balance_left: number;
  /** Cards that hold less than they were issued for. */
  used: number;
};

export interface GiftCardAnswers {
  'giftcards.check': CardCheck;
  'giftcards.list': PageResult<ListedCard>;
  'giftcards.history': CardHistory;
  'giftcards.cardHtml': { html: string };
  'giftcards.issue': GiftCard;
  'giftcards.topUp': GiftCard;
  'giftcards.void': { ok: true };
  'giftcards.saveFields': { ok: true };
  'giftcards.issueBatch': BatchIssueResult;
  'giftcards.batches': PageResult<ListedBatch>;
  'giftcards.batchExport': SavedCsv;
}
