import { tradesDeliveries } from './deliveries.ts';
import { tradesWork } from './work.ts';

export const trades = {
  ...tradesWork,
  ...tradesDeliveries,
} as const;
