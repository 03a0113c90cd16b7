export const purchasing = {
  'purchasing.orders.status.partially_received': 'partially received',
  'purchasing.requisitions.awaiting': '{count, plural, other {# waiting for a decision}}',
  'purchasing.save': 'Save as draft',
} as const;
