/**
 * Texts for reordering, purchase orders and requisitions. In the plural message the exact case =0
 * comes before the word forms, so 0 gives "Less than a day of stock left", 1 "Runs out in 1 day"
 * and 5 "Runs out in 5 days".
 */
export const purchasing = {
  'business.reorder.runs_out':
    '{count, plural, =0 {Less than a day of stock left} one {Runs out in # day} other {Runs out in # days}}',
  'business.reorder.at_level': 'At or below its reorder level of {level}',
  'purchasing.orders.status.partially_received': 'partially received',
  'purchasing.requisitions.awaiting': '{count, plural, other {# waiting for a decision}}',
  'purchasing.save': 'Save as draft',
} as const;
