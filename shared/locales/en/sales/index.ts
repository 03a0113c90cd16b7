/*
 * Joins the texts for sales, cash, gift cards, quotes, promotions and payments into one flat
 * object keyed by full translation key.
 */
import { salesCash } from './cash.ts';
import { salesGiftCards } from './giftCards.ts';
import { salesList } from './list.ts';
import { salesPayments } from './payments.ts';
import { salesPromotions } from './promotions.ts';
import { salesQuotes } from './quotes.ts';
import { salesRecordPayment } from './recordPayment.ts';

/**
 * A later spread replaces an earlier text with the same key, so keys must stay unique across these
 * groups.
 */
export const sales = {
  ...salesCash,
  ...salesPromotions,
  ...salesGiftCards,
  ...salesQuotes,
  ...salesRecordPayment,
  ...salesList,
  ...salesPayments,
} as const;
