/** Stock movements that name the place at their other end. */
export const stockHistory = {
  'business.stock_history.issued_to': 'Issued to {place}',
  'business.stock_history.issued_elsewhere': 'Issued to another place',
  'business.stock_history.issued_for_use': 'Issued to {place} for use',
  'business.stock_history.issued_for_use_department': 'Issued to a department for use',
  'business.stock_history.received_from': 'Received from {place}',
  'business.stock_history.returned_from': 'Returned from {place}',
  'business.stock_history.returned_from_department': 'Returned from a department',
  'business.stock_history.returned_to': 'Returned to {place}',
  'business.stock_history.put_into_bin': 'Put into bin {place}',
  'business.stock_history.taken_from_bin': 'Taken from bin {place}',
  'business.stock_history.moved_within': 'Moved within the warehouse',
  'business.stock_history.dispatched': 'Dispatched from the warehouse',
  'business.stock_history.transfer_to': 'To {place}',
  'business.stock_history.transfer_from': 'From {place}',
} as const;
