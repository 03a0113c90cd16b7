import { STATUSES, statusInEnglish } from '../../statuses.ts';
import { textsFromWords } from './fromTables.ts';

/** "common.status.{status}" */
export const statuses = textsFromWords(STATUSES, (status) => [
  [`common.status.${status}`, statusInEnglish(status)],
]);
