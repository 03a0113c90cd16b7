import { STOCK_MOVEMENT_WORDING } from '../../../inventory/stockMovements.ts';
import { STATUSES, statusInEnglish } from '../../../statuses.ts';
import { textsFromWords } from '../fromTables.ts';

/** "business.status.{status}" */
export const statuses = {
  ...textsFromWords(STATUSES, (status) => [[`business.status.${status}`, statusInEnglish(status)]]),
  ...textsFromWords(['issue_out', 'issue_in', 'issue_consume', 'issue_return'] as const, (type) => [
    [`business.status.${type}`, STOCK_MOVEMENT_WORDING[type]],
  ]),
  'business.status.ok': 'OK',
  'business.status.purchase': 'Purchase',
} as const;
