import { currentT } from '../../core/language.ts';

/** "New order: T4". Without a table the text ends before its colon. */
export function alertKindTitle(kind: string, table: string | null, fallback: string): string {
  const title = currentT().tk(`restaurant.waiter.alert.${kind}`, { table: table ?? '' }, fallback);
  return table ? title : title.replace(/[\s:：\u2066-\u2069]+$/, '');
}
