/** The statuses that staff set by hand, in the order of service. */
export const SERVICE_STATUSES = ['sent', 'preparing', 'ready', 'served', 'billing'] as const;
export type ServiceStatus = (typeof SERVICE_STATUSES)[number];

/** An order is live until it is paid ("closed"), cancelled or merged. */
export const LIVE_STATUSES = ['open', ...SERVICE_STATUSES] as const;

export function isLiveStatus(status: string): boolean {
  return LIVE_STATUSES.some((live) => live === status);
}

/** Whether the kitchen has begun with a dish, whose ingredients are used up then. */
export const isBegun = (dish: { status: string }) => ['preparing', 'ready', 'served'].includes(dish.status);

export type TableStatus = 'available' | 'occupied' | 'ordered' | 'preparing' | 'served' | 'billing';

export const TICKET_STATUSES = ['new', 'preparing', 'ready', 'completed'] as const;
export type TicketStatus = (typeof TICKET_STATUSES)[number];

/** Whether a station takes its new tickets oldest first, or in any order. */
export const QUEUE_MODES = ['fifo', 'any'] as const;
export type QueueMode = (typeof QUEUE_MODES)[number];
