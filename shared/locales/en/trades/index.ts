import { tradesCheques } from './cheques.ts';
import { tradesDeliveries } from './deliveries.ts';
import { tradesMaking } from './making.ts';
import { tradesWork } from './work.ts';

export const trades = {
  ...tradesWork,
  ...tradesDeliveries,
  ...tradesCheques,
  ...tradesMaking,
} as const;
