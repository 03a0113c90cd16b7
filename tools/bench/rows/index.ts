/**
 * The files of this folder that add a domain's rows to the large shop, after `base.ts` and in this order. Each
 * default-exports `(shop: Shop) => void`, which runs in a transaction. Add new ones at the end: the cached database
 * is reused up to the first file that is new or has changed.
 */
// biome-ignore format: one domain a line, so that additions never meet
export const DOMAIN_ROWS: readonly string[] = [
  'customers.ts',
  'cardsAndQuotes.ts',
  'sales.ts',
  'purchasing.ts',
  'expenses.ts',
  'restaurant.ts',
  'laundryAndRepair.ts',
  'production.ts',
  'atelier.ts',
  'workshop.ts',
  'crm.ts',
];
