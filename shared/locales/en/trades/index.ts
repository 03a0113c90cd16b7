import { tradesApiKeys } from './apiKeys.ts';
import { tradesCheques } from './cheques.ts';
import { tradesDeliveries } from './deliveries.ts';
import { tradesMaking } from './making.ts';
import { tradesWork } from './work.ts';

export const trades = {
  ...tradesWork,
  ...tradesApiKeys,
  ...tradesDeliveries,
  ...tradesCheques,
  ...tradesMaking,
} as const;
