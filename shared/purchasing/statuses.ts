export const PURCHASE_STATUSES = [
  'draft',
  'approved',
  'ordered',
  'partially_received',
  'received',
  'cancelled',
] as const;

export type PurchaseStatus = (typeof PURCHASE_STATUSES)[number];

/**
 * Where an order may go from each status. Only a goods receipt sets the two received ones, except that people close a
 * partly received order whose rest never comes.
 */
export const TRANSITIONS: Record<PurchaseStatus, readonly PurchaseStatus[]> = {
  draft: ['approved', 'cancelled'],
  approved: ['ordered', 'cancelled', 'draft'],
  ordered: ['partially_received', 'received', 'cancelled'],
  partially_received: ['received', 'partially_received'],
  received: [],
  cancelled: ['draft'],
};

/** Orders that are waiting for goods. An approved order may be received without being marked as ordered. */
export const OPEN_STATUSES: readonly PurchaseStatus[] = ['approved', 'ordered', 'partially_received'];
