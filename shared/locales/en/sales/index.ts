import { salesQuotes } from './quotes.ts';
import { salesGiftCards } from './giftCards.ts';
import { salesPromotions } from './promotions.ts';
import { salesCash } from './cash.ts';

export const sales = {
  ...salesCash,
  ...salesPromotions,
  ...salesGiftCards,
  ...salesQuotes,
} as const;
