import { STATUSES, statusInEnglish } from '../../../statuses.ts';
import { textsFromWords } from '../fromTables.ts';

/** "business.status.{status}" */
export const statuses = textsFromWords(STATUSES, (status) => [
  [`business.status.${status}`, statusInEnglish(status)],
]);
