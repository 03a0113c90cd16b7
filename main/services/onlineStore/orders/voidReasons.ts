import { english } from '../../../../shared/i18n/english.ts';

/** Why the sales of online orders are voided without a person. A stored reason is recognised by `%` in each place. */

/** Two computers had each booked the order. */
export const bookedTwice = (number: string, receipt: string) =>
  english('errors.stored.store_order_twice', { number, receipt });

/** The order was cancelled or refunded in the store. */
export const undoneInStore = (number: string, status: string) =>
  english('errors.stored.store_order_undone', { number, status });
