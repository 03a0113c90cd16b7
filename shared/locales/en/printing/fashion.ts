/**
 * Supplies the English print wording for fashion orders; {fabric} and {order_no} are filled in
 * when a text is shown.
 */
export const printingFashion = {
  'printing.fashion.client_own': 'Client’s own: {fabric}',
  'printing.fashion.to_be_chosen': 'To be chosen',
  'printing.fashion.client_own_fabric': 'Client’s own fabric',
  'printing.fashion.order': 'Order {order_no}',
} as const;
