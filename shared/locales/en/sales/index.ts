import { salesCash } from './cash.ts';
import { salesGiftCards } from './giftCards.ts';
import { salesPromotions } from './promotions.ts';
import { salesQuotes } from './quotes.ts';
import { salesRecordPayment } from './recordPayment.ts';

export const sales = {
  ...salesCash,
  ...salesPromotions,
  ...salesGiftCards,
  ...salesQuotes,
  ...salesRecordPayment,
} as const;
