/** Booking a delivery, for the till and the page of a sale. */

export { type Contact, DeliveryDialog } from './DeliveryDialog.tsx';
