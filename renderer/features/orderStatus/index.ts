/** How a restaurant order and its lines stand, in the same words and colours on every screen. */

export { OrderStatusBadge, statusLabel } from './OrderStatusBadge.tsx';
