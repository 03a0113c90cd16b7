export const errorsPurchasing = {
  'errors.purchasing.warehouse_required': 'Choose the warehouse this order is delivered to.',
  'errors.purchasing.po_status_order_cannot_approved': 'An order that is {po_status} cannot be approved.',
  'errors.purchasing.received_on_future': 'Goods cannot be received on a day to come.',
  'errors.suppliers.supplier_name_required': 'A supplier needs a name.',
} as const;
