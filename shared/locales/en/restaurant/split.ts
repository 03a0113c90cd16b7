/**
 * Messages for a bill split that cannot go ahead: too much of an item moved, nothing moved, or
 * nothing left behind.
 */
export const restaurantSplit = {
  'restaurant.split.problem.not_on_order': 'More of an item is being moved than the order has',
  'restaurant.split.problem.too_many': 'Put something on a new bill',
  'restaurant.split.problem.empty_bill': 'Leave at least one item on this bill',
} as const;
