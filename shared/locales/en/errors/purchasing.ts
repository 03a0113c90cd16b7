/**
 * Words the English refusals for purchase orders, goods received or sent back, and supplier
 * payments. The order status picks the wording, and `other` stands for cancelled, so a status
 * without a branch reads as cancelled. For that reason the approval text, which has no `draft`
 * branch, must not be used for a draft, and the receiving text suits only draft, received or
 * cancelled orders. `missing` is a case for a deleted order. In the status change text, “a draft”
 * carries its article inside the branch because the other words take none: `draft` to `received`
 * gives “This order is a draft, so it cannot be marked as received.”
 */
export const errorsPurchasing = {
  'errors.purchasing.warehouse_required': 'Choose the warehouse this order is delivered to.',
  'errors.purchasing.unit_cost_cannot_negative': 'A unit cost cannot be negative.',
  'errors.purchasing.amount_too_large':
    'That comes to more than can be recorded. Check the quantities and costs.',
  'errors.purchasing.only_draft_purchase_orders_edited': 'Only a draft purchase order can be changed.',
  'errors.purchasing.po_status_order_cannot_approved':
    '{po_status, select, missing {This order was deleted, so it cannot be approved.} approved {This order is already approved.} ordered {This order has already been placed.} partially_received {Goods of this order have already arrived.} received {This order has already been received.} other {This order was cancelled, so it cannot be approved.}}',
  'errors.purchasing.cannot_change_status_from_po_status':
    'This order is {po_status, select, draft {a draft} approved {approved} ordered {ordered} partially_received {partially received} received {received} other {cancelled}}, so it cannot be marked as {status, select, draft {a draft} approved {approved} ordered {ordered} partially_received {partially received} received {received} other {cancelled}}.',
  'errors.purchasing.use_goods_receiving_mark_items_received':
    'Use “Receive goods” to record what has arrived.',
  'errors.purchasing.order_from_different_supplier': 'That order was placed with another supplier.',

  'errors.purchasing.enter_received_quantities': 'Enter the quantities that arrived.',
  'errors.purchasing.purchase_order_po_status_cannot_receive':
    'This order is {po_status, select, draft {still a draft} received {already received in full} other {cancelled}}, so no goods can be received on it.',
  'errors.purchasing.received_on_future': 'The date received cannot be in the future.',
  'errors.purchasing.cannot_receive_quantity_name_only':
    'Cannot receive {quantity} of {it_name}: only {remaining} still due. Enter the rest as a new order.',
  'errors.purchasing.batch_number_required_name': 'Enter the batch number of {it_name}.',
  'errors.purchasing.expiry_date_required_name': 'Enter the expiry date of {it_name}.',

  'errors.purchasing.say_why_goods_going_back': 'Say why the goods are going back.',
  'errors.purchasing.enter_what_going_back': 'Enter the quantities that are going back.',
  'errors.purchasing.say_why_prices_change':
    'Say which credit note or invoice it is, or why the price changes.',
  'errors.purchasing.enter_right_price': 'Enter the right price of at least one item.',
  'errors.purchasing.product_name_not_po_number': '{product_name} is not on {po_number}.',
  'errors.purchasing.only_returnable_product_name_arrived_po':
    'Only {returnable} of {product_name} can still go back on {po_number}.',

  'errors.purchasing.choose_least_one_thing_order': 'Choose at least one item to order.',
  'errors.purchasing.choose_supplier_p_name_never_been': 'Choose a supplier for {p_name}.',

  'errors.suppliers.supplier_name_required': 'A supplier needs a name.',
  'errors.suppliers.supplier_still_owed_money_cannot_deleted':
    'This supplier is still owed money and cannot be deleted.',
  'errors.suppliers.refund_above_credit': '{name} owes you only {credit}.',
  'errors.suppliers.drawer_counted':
    'The drawer that paid this has been counted since. Ask a manager or an accountant to void the payment.',
  'errors.suppliers.cancel_cheque_instead': 'Cancel the cheque instead, on the Cheques page.',
  'errors.suppliers.withholding_percentage_below_100':
    'The withholding rate must be at least 0% and under 100%.',
} as const;
