import { salesCash } from './cash.ts';
import { salesRecordPayment } from './recordPayment.ts';

export const sales = {
  ...salesCash,
  ...salesRecordPayment,
} as const;
