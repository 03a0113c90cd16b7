/**
 * Holds the English refusals for kitchen tickets, guest orders, tables, stations, and merging,
 * moving or splitting orders. Names in braces are slots filled by name, so a slot renamed here
 * must be renamed wherever its value is passed. The `select` form picks wording by value: a
 * row_status of accepted gives “This order has already been accepted.”, and whatever else arrives
 * falls to `other` and reads “turned away”, so a further status needs its own branch. In this
 * message syntax a straight apostrophe directly before a brace starts literal text, and the slot
 * would be printed unfilled; curly quotes, as around {name}, avoid that.
 */
export const errorsRestaurant = {
  'errors.modules.kitchen_ticket_no_longer_exists': 'That kitchen ticket no longer exists.',
  'errors.modules.set_address_your_ordering_page_under':
    'Set the address of your ordering page under Settings › Table ordering first.',
  'errors.qr_orders.order_already_been_row_status':
    'This order has already been {row_status, select, accepted {accepted} other {turned away}}.',
  'errors.qr_orders.choose_variant': '{name} comes in several variants. Say which one the guest gets.',
  'errors.qr_orders.how_much': '{name} is weighed or measured. Say how much the guest gets.',
  'errors.qr_orders.whose_guests':
    'The guests of {table} have gone on to another bill. Say whether they ordered this, or new guests did.',
  'errors.qr_orders.guests_paid':
    'Guests at {table} have paid since this order came. Say whether it is theirs, or from those who sit there now.',
  'errors.qr_orders.say_why_being_turned_away': 'Say why it is being turned away.',
  'errors.restaurant.bills_would_not_add_up_order':
    'The bills would not add up to the order, so nothing was split.',
  'errors.restaurant.cancelling_item_already_sent_kitchen':
    'Cancelling an item that is made, or was sent to the kitchen, needs a supervisor.',
  'errors.restaurant.choose_orders_merge': 'Choose the orders to merge.',
  'errors.restaurant.choose_two_different_orders': 'Choose two different orders.',
  'errors.restaurant.close_open_order_before_removing_table':
    'Close the open order before removing the table.',
  'errors.restaurant.gone_kitchen_cancel_order_again_new':
    'It has gone to the kitchen. Cancel it and order it again as new.',
  'errors.restaurant.menu_item_not_available': '“{name}” is not available any more.',
  'errors.restaurant.no_items_add': 'There are no items to add.',
  'errors.restaurant.not_allowed_merge': 'You are not allowed to merge orders.',
  'errors.restaurant.not_allowed_move': 'You are not allowed to move orders to another table.',
  'errors.restaurant.not_allowed_split': 'You are not allowed to split orders.',
  'errors.restaurant.not_your_station': 'That is not your station.',
  'errors.restaurant.order_already_closed': 'This order is already closed.',
  'errors.restaurant.order_already_table': 'The order is already at that table.',
  'errors.restaurant.order_closed': 'This order is closed.',
  'errors.restaurant.order_no_already_been_merged_into':
    'Order {order_no} has already been merged into another one.',
  'errors.restaurant.order_no_already_been_paid': 'Order {order_no} has already been paid.',
  'errors.restaurant.order_no_cancelled': 'Order {order_no} was cancelled.',
  'errors.restaurant.order_no_items': 'This order has no items.',
  'errors.restaurant.quantity_must_positive': 'The quantity must be above zero.',
  'errors.restaurant.queue_is_fifo': 'This station takes its tickets in order. Start with the oldest one.',
  'errors.restaurant.reduce_quantity_cancelling_item_after':
    'It has gone to the kitchen. Reduce it by cancelling the item and adding it again.',
  'errors.restaurant.section_name_required': 'A section needs a name.',
  'errors.restaurant.table_name_required': 'A table needs a name.',
  'errors.restaurant.table_service_off_merge': 'Table service is switched off, so orders cannot be merged.',
  'errors.restaurant.table_service_off_move': 'Table service is switched off, so orders cannot be moved.',
  'errors.restaurant.table_service_off_split': 'Table service is switched off, so orders cannot be split.',
  'errors.restaurant.target_name_already_order_merge_into':
    '{target_name} already has an order. Merge into it instead.',
  'errors.restaurant.there_no_new_items_send': 'There are no new items to send.',
  'errors.stations.last_one': 'This is the last active station, so it stays on.',
  'errors.stations.missing': 'That station was not found.',
  'errors.stations.name_required': 'A station needs a name.',
} as const;
