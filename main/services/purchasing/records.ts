import type { Tables } from '../../db/tables.ts';

/** What the channels of buying answer. */
export interface PurchasingAnswers {
  'suppliers.save': Tables['suppliers'];
}
