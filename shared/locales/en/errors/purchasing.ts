export const errorsPurchasing = {
  'errors.purchasing.warehouse_required': 'Choose the warehouse this order is delivered to.',
} as const;
