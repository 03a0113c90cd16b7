/** "expired" is never stored: it is a draft or sent quote whose last day has passed. */
export const QUOTE_STATUSES = ['draft', 'sent', 'fulfilled', 'expired', 'cancelled'] as const;
export type QuoteStatus = (typeof QUOTE_STATUSES)[number];

export const DEFAULT_VALIDITY_DAYS = 14;

export function isOpenStatus(status: string): boolean {
  return status === 'draft' || status === 'sent';
}
