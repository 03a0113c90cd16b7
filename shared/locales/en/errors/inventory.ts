/**
 * Provides the English messages for units of measure, stock counts and movements, serial numbers,
 * stock issued between places, and work with bins and pick lists. Several areas refuse for similar
 * reasons, such as a quantity that is not above zero, yet each has its own key so that its wording
 * can change alone. Slots carry product names, quantities and places, and select blocks turn codes
 * for a purpose or a status into words. The object is spread into the combined errors map with the
 * other modules.
 */
export const errorsInventory = {
  'errors.units.not_for_product':
    '{product} is not counted in that unit. Add it in Units & conversions first.',
  'errors.units.same_as_stock': '{unit} is already the unit {product} is stocked in.',
  'errors.units.bad_factor': 'Say how many {stock} one {unit} holds: a number above nought.',
  'errors.units.twice': '{unit} is listed twice for {product}.',
  'errors.units.needs_decimals':
    '{stock} has to allow parts (like 0.5) for {unit} to work, as one {unit} is not a whole number of {stock}.',
  'errors.units.no_stock_unit': 'Give {product} its own unit first; conversions are counted from it.',
  'errors.inventory.warehouses_hold_stock':
    'Stock is still held in {places}. Move it to each branch’s main warehouse before switching warehouses off.',
  'errors.inventory.warehouses_in_transit':
    'Stock is still on its way between warehouses ({count}). Receive it before switching warehouses off.',
  'errors.inventory.add_least_one_item': 'Add at least one item.',
  'errors.inventory.approver_not_active_user': 'The approver is not an active user.',
  'errors.inventory.bin_code_required': 'A bin needs a code.',
  'errors.inventory.count_already_being_applied': 'This count is already being applied.',
  'errors.inventory.count_already_completed': 'This count has already been completed.',
  'errors.inventory.before_count':
    'Nothing has been booked yet. Try again once you know whether these goods came or went before the count.',
  'errors.inventory.moved_by_hand':
    'Nothing has been booked yet. Try again once you know whether these goods have been added or taken off by hand already.',
  'errors.inventory.count_being_applied_right_now': 'This count is being applied right now.',
  'errors.inventory.count_moves_more_stock_value_than':
    'This count moves more stock value than allowed without approval.',
  'errors.inventory.count_needs_approval': 'This count has to be approved before it is applied.',
  'errors.inventory.count_no_longer_open': 'This count is no longer open.',
  'errors.inventory.count_not_running': 'This count is not being applied.',
  'errors.inventory.movement_quantity_must_non_zero_number': 'A movement needs a quantity other than zero.',
  'errors.inventory.no_change_quantity': 'That is no change in quantity.',
  'errors.inventory.not_kept_in_stock': '{name} is not kept in stock, so none can be added.',
  'errors.inventory.no_warehouse_configured': 'No warehouse is set up for this branch.',
  'errors.inventory.not_enough_stock_p_name_available': 'Not enough stock of {p_name}: {before} available.',
  'errors.inventory.not_enough_stock_selected_batch': 'There is not enough stock in the selected batch.',
  'errors.inventory.not_enough_stock_selected_bin': 'There is not enough stock in the selected bin.',
  'errors.inventory.nothing_been_counted_yet_enter_least':
    'Nothing has been counted yet. Enter at least one quantity.',
  'errors.inventory.only_draft_transfers_edited': 'Only draft transfers can be edited.',
  'errors.inventory.quantities_must_positive': 'Quantities must be above zero.',
  'errors.inventory.source_destination_warehouses_must_differ': 'Choose two different warehouses.',
  'errors.inventory.transfer_already_been_dispatched': 'This transfer has already been dispatched.',
  'errors.inventory.transfer_must_dispatched_before_received':
    'A transfer has to be dispatched before it is received.',
  'errors.inventory.user_not_allowed_approve_stock': 'That person is not allowed to approve stock changes.',
  'errors.inventory.write_off_adds_stock':
    'A write-off takes stock out. {quantity} is more than the {available} held.',
  'errors.inventory.warehouse_code_name_required': 'A warehouse needs a code and a name.',
  'errors.serials.enter_least_one_serial_number': 'Enter at least one serial number.',
  'errors.serials.input_name_sold_serial_number_choose':
    '{input_name} is sold by serial number. Choose {quantity}.',
  'errors.serials.input_name_tracked_serial_number_quantity':
    '{input_name} is tracked by serial number: {quantity} received, {length} entered.',
  'errors.serials.only_onshelf_product_name_shelf_known':
    'Only {onShelf} of {product_name} are on the shelf, {known} of them known already, so {count} more can be added.',
  'errors.serials.product_name_not_tracked_serial_number': '{product_name} is not tracked by serial number.',
  'errors.serials.s_already_record_product': '{s} is already on record for this product.',
  'errors.serials.s_list_twice': '{s} is in the list twice.',
  'errors.serials.same_serial_input_name_twice': 'The same serial number of {input_name} is chosen twice.',
  'errors.serials.serial_already_been_sold': '{serial} has already been sold.',
  'errors.serials.of_other_variant': '{serial} belongs to another variant than {input_name}.',
  'errors.serials.not_here': '{serial} is not in stock there.',
  'errors.serials.more_than_pieces': 'Choose at most {quantity} serial numbers: no more pieces go.',
  'errors.serials.serial_not_record_input_name': '{serial} is not on record for {input_name}.',
  'errors.stock_issues.batch_name_not_store_being_issued':
    'That batch of {it_name} is not in the store it is being issued from.',
  'errors.stock_issues.choose_department_warehouse_stock':
    'Choose the department or the warehouse that the stock is for.',
  'errors.stock_issues.choose_selling_point_stock_going':
    'Choose the selling point that the stock is going to.',
  'errors.stock_issues.choose_which_p_name_wanted': 'Choose which {p_name} is wanted.',
  'errors.stock_issues.from_name_purpose_word_not_store':
    '{from_name} is {purpose, select, selling {a selling point} other {a place for processing}}, not a store.',
  'errors.stock_issues.hand_over_least_one_item_cancel': 'Hand over at least one item, or cancel the issue.',
  'errors.stock_issues.issue_already_been_handed_over_closed':
    'This issue has already been handed over or closed.',
  'errors.stock_issues.issue_approved_before_store_hands':
    'An issue has to be approved before the store hands it over.',
  'errors.stock_issues.more_name_than_asked_cannot_handed':
    'More {it_name} than was asked for cannot be handed over.',
  'errors.stock_issues.more_name_than_handed_over_cannot':
    'More {it_name} than was handed over cannot be received.',
  'errors.stock_issues.name_purpose_word_stock_value_goes':
    '{wanted, select, selling {Stock to sell goes to a selling point, and {to_name} is not one.} other {Stock to use goes to a place for processing, and {to_name} is not one.}}',
  'errors.stock_issues.only_issue_nobody_approved_handed_over':
    'Only an issue that nobody has approved or handed over can be changed.',
  'errors.stock_issues.only_issue_not_been_handed_over':
    'Only an issue that has not been handed over can be stopped.',
  'errors.stock_issues.only_issue_waiting_approval_approved':
    'Only an issue waiting for approval can be approved.',
  'errors.stock_issues.only_left_name_come_back_what':
    'Only {left} of {it_name} can come back from what was issued.',
  'errors.stock_issues.only_person_who_asked_approver_cancel':
    'Only the person who asked, or an approver, can cancel it.',
  'errors.stock_issues.only_person_who_asked_approver_change':
    'Only the person who asked, or an approver, can change it.',
  'errors.stock_issues.only_stock_arrived_been_issued_use':
    'Only stock that has arrived can be brought back.',
  'errors.stock_issues.only_stock_way_warehouse_signed':
    'Only stock on its way to a warehouse can be signed for.',
  'errors.stock_issues.p_name_not_kept_stock_so': '{p_name} is not kept in stock, so it cannot be issued.',
  'errors.stock_issues.quantities_handed_over_cannot_less_than':
    'A quantity handed over cannot be below zero.',
  'errors.stock_issues.quantities_must_more_than_nothing': 'Quantities must be above zero.',
  'errors.stock_issues.quantities_received_cannot_less_than': 'A quantity received cannot be below zero.',
  'errors.stock_issues.quantities_returned_cannot_less_than': 'A quantity returned cannot be below zero.',
  'errors.stock_issues.say_how_much_something_coming_back': 'Say how much of something is coming back.',
  'errors.stock_issues.say_why_being_cancelled': 'Say why it is being cancelled.',
  'errors.stock_issues.somebody_other_than_person_who_asked':
    'Somebody other than the person who asked has to approve it.',
  'errors.stock_issues.stock_go_somewhere_other_than_store':
    'Stock has to go somewhere other than the store it comes from.',
  'errors.stock_issues.stock_issuing_switched_off_manager_turn':
    'Stock issuing is switched off. An administrator can turn it on in Settings.',
  'errors.stock_issues.stock_left_store_brought_back_return':
    'The stock has left the store. It is brought back by a return.',
  'errors.stock_issues.you_not_allowed_see_stock_issues': 'You are not allowed to see stock issues.',
  'errors.stock_issues.you_not_allowed_what': 'You are not allowed to do this ({permission}).',
  'errors.warehouse.add_least_one_line_pick': 'Add at least one line to pick.',
  'errors.warehouse.bin_b_code_no_longer_use': 'Bin {b_code} is no longer in use.',
  'errors.warehouse.bin_belongs_different_warehouse': 'That bin belongs to a different warehouse.',
  'errors.warehouse.bin_from_code_holds_only_available': 'Bin {from_code} holds only {available}.',
  'errors.warehouse.bin_holds_only_available': 'The bin holds only {available}.',
  'errors.warehouse.choose_bin_line_picked_from': 'Choose the bin that the line is picked from.',
  'errors.warehouse.choose_different_destination_bin': 'Choose a different bin to put it in.',
  'errors.warehouse.only_free_unit_s_free_pick': 'Only {free} are free to pick.',
  'errors.warehouse.only_quantity_left_pick_line': 'Only {quantity} are left to pick on this line.',
  'errors.warehouse.only_unassigned_unit_s_waiting_put': 'Only {unassigned} are waiting to be put away.',
  'errors.warehouse.only_unstarted_pick_list_edited':
    'Only a pick list that nobody has started can be edited.',
  'errors.warehouse.pick_list_no_longer_being_picked': 'This pick list is no longer being picked.',
  'errors.warehouse.picked_quantity_must_greater_than_zero': 'The quantity picked must be greater than zero.',
  'errors.warehouse.pl_status_pick_list_cannot_marked':
    'A pick list that is {pl_status, select, open {open} picking {being picked} picked {picked} packed {packed} dispatched {dispatched} other {cancelled}} cannot be marked {status, select, packed {packed} dispatched {dispatched} other {cancelled}}.',
  'errors.warehouse.put_away_quantity_must_greater_than': 'The quantity put away must be greater than zero.',
  'errors.warehouse.not_sold_with': 'Sale {receipt} took none of these goods out of this warehouse.',
  'errors.warehouse.sale_undone':
    'These goods are no longer sold, or another computer sends them. Cancel this pick list, and they go back into their bins.',
  'errors.warehouse.quantities_must_greater_than_zero': 'Quantities must be greater than zero.',
} as const;
