/**
 * Defines a delivery's statuses and the table of moves between them, from which it also works out
 * whether one is open.
 */
export const DELIVERY_STATUSES = ['pending', 'out', 'delivered', 'failed', 'cancelled'] as const;
export type DeliveryStatus = (typeof DELIVERY_STATUSES)[number];

/** What a delivery may become next. */
export const DELIVERY_MOVES: Readonly<Record<DeliveryStatus, readonly DeliveryStatus[]>> = {
  pending: ['out', 'cancelled'],
  out: ['delivered', 'failed'],
  failed: ['out', 'cancelled'],
  delivered: [],
  cancelled: [],
};

export function isOpenDelivery(status: DeliveryStatus): boolean {
  // A failed delivery is still open, since it may go out again or be cancelled.
  return DELIVERY_MOVES[status].length > 0;
}
