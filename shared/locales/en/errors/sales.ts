/**
 * Gives the English wording for refusals around deposits, deliveries, lay-bys, sales and single
 * sale lines. Several texts choose a branch by value: d_status out with status pending gives “A
 * delivery that is on its way cannot be marked as waiting.” The `other` branch catches unlisted
 * values, so an unknown channel reads as WhatsApp. In the two approval texts `other` also uses
 * {what}, which must then be supplied: an action outside the list with what “Opening the drawer”
 * gives “Opening the drawer needs a supervisor’s approval.” Prefixes do not decide the table, as
 * `errors.settings.method_kind_fixed` sits here. `errors.sales.line_name_err` puts a line's name
 * before another text.
 */
export const errorsSales = {
  'errors.trade.work_changed':
    '{ref} has changed since it was opened at the till. Open it again to charge what is owed now',
  'errors.trade.owed_changed':
    'What is owed on {ref} has changed from {before} to {owed} since it was opened at the till. Check whether a deposit was paid meanwhile',
  'errors.trade.work_not_here':
    '{ref} has not reached this computer yet. Void the deposit where it was taken',
  'errors.trade.nothing_owing': 'Nothing is owing on {ref}',
  'errors.trade.deposit_more_than_owing': 'The deposit is more than is still owing on {ref}',
  'errors.trade.deposit_more_than_total':
    'The deposit is more than {ref} comes to. Open {ref} and void the deposit to give it back, then charge it.',
  'errors.trade.deposit_already_used':
    'The deposit on {ref} has already been counted towards its balance. Void that sale instead',
  'errors.trade.deposit_on_its_own':
    'Take a deposit on its own: finish or hold this sale first, then take the deposit',
  'errors.trade.deposit_not_found': 'Deposit not found',
  'errors.trade.not_in_practice': 'Practice mode does not take deposits',
  'errors.trade.deposit_amount_required': 'Enter how much the deposit is',
  'errors.trade.deposit_in_own_currency': "Take a deposit in the shop's own currency",
  'errors.trade.deposit_not_with_method':
    'A deposit is money in hand: it cannot be paid by gift card, voucher or on account',
  'errors.trade.deposit_paid_in_full': 'A deposit is paid in full when it is taken',
  'errors.trade.deposit_already_voided': 'This deposit has already been voided',
  'errors.trade.legacy_deposit_not_voided':
    'This deposit was taken before deposits were taken at the till. Cancel the work to give it back',
  'errors.trade.not_allowed': 'Charging this work at the till is not switched on, or you are not allowed to',
  'errors.trade.part_not_offered': 'This work cannot be paid that way',
  'errors.trade.unknown_work': 'That work cannot be charged at the till',
  'errors.trade.take_at_till': 'Money towards work not yet handed over is taken at the till',
  'errors.deliveries.delivery_d_status':
    '{d_status, select, delivered {This delivery has arrived, so it can no longer be changed.} failed {This delivery failed, so it can no longer be changed.} other {This delivery was cancelled, so it can no longer be changed.}}',
  'errors.deliveries.delivery_d_status_cannot_become_status':
    'A delivery that is {d_status, select, pending {waiting} out {on its way} delivered {delivered} failed {marked as failed} other {cancelled}} cannot be marked as {status, select, pending {waiting} out {on its way} delivered {delivered} failed {failed} other {cancelled}}.',
  'errors.deliveries.sale_already_going_out_delivery_no': 'This sale is already going out as {delivery_no}.',
  'errors.deliveries.where_going_enter_address': 'Where is it going? Enter the address.',
  'errors.deliveries.who_going': 'Who is it going to?',
  'errors.deliveries.who_taking_enter_rider': 'Who is taking it? Enter the rider.',
  'errors.deliveries.nothing_goes': 'Nothing goes with this delivery yet. Say how much.',
  'errors.deliveries.only_left': 'Only {quantity} of {name} left to deliver.',
  'errors.layby.belongs_to_another_customer': 'Lay-by {reference} belongs to another customer.',
  'errors.layby.method_is_automatic':
    'This method stands for money that was taken earlier. It cannot be offered at the till.',
  'errors.layby.choose_how_money_paid': 'Choose how the money is paid.',
  'errors.layby.enter_what_being_paid': 'Enter what is being paid.',
  'errors.layby.lay_kept_somebody_choose_customer_first':
    'A lay-by is kept for somebody. Choose the customer first.',
  'errors.layby.lay_paid_cash_card_transfer': 'A lay-by is paid by cash, card or transfer.',
  'errors.layby.lay_starts_deposit': 'A lay-by starts with a deposit.',
  'errors.layby.pays_off_ring_lay_up_till': 'That pays it off. Ring the lay-by up at the till to finish it.',
  'errors.layby.say_why_lay_being_called_off': 'Say why the lay-by is being called off.',
  'errors.layby.whole_price_sell_instead': 'That is the whole price. Sell it instead.',
  'errors.sales.amount_too_large': 'That amount is too large. Check the quantities, prices and payments.',
  'errors.sales.cannot_return_quantity_name_only':
    '{quantity} of {it_name} cannot be returned: only {remaining} are left to return.',
  'errors.sales.cart_empty': 'The cart is empty.',
  'errors.sales.refund_above_rest': 'That is more than is left to refund of this sale.',
  'errors.sales.coupon_been_used_many_times_may': 'This coupon has been used as many times as it may be.',
  'errors.sales.coupon_not_valid_customer_today': 'This coupon is not valid for this customer today.',
  'errors.sales.coupon_once_per_customer_so_choose':
    'This coupon is limited for each customer, so choose the customer first.',
  'errors.sales.credit_sales_require_registered_customer': 'Sales on account need a named customer.',
  'errors.sales.currency_not_currency_shop_takes': '{currency} is not a currency that the shop takes.',
  'errors.settings.method_kind_fixed':
    'Money was taken with this method already, so its kind stays. Add a new method and hide this one.',
  'errors.sales.enter_how_much_currency_handed_over': 'Enter how much {currency} was handed over.',
  'errors.sales.enter_value_code':
    '{kind, select, voucher {Enter the code of the voucher.} other {Enter the code of the card.}}',
  'errors.sales.line_name_err': '{line_name}: {err}',
  'errors.sales.line_name_fraction': '{line_name}: {fraction}',
  'errors.sales.loyalty_not_enabled': 'Loyalty points are switched off.',
  'errors.sales.money_been_paid_against_lay_call':
    'Money has been paid against this lay-by. Call it off instead.',
  'errors.sales.not_email_address': 'That is not an email address.',
  'errors.sales.not_enough_unexpired_stock_p_name':
    'There is not enough unexpired stock of {p_name}: {picked} available.',
  'errors.sales.not_phone_number_whatsapp_reach': 'That is not a phone number WhatsApp can reach.',
  'errors.sales.held_sale_gone':
    'This sale was rung up, changed or deleted elsewhere in the meantime. Going on makes a new sale.',
  'errors.sales.nothing_hold': 'There is nothing to hold.',
  'errors.sales.only_cash_taken_another_currency': 'Only cash is taken in another currency.',
  'errors.sales.open_your_shift_before_making_sales': 'Open your shift before making sales.',
  'errors.sales.overpayment_only_allowed_cash_payments': 'Only cash can be more than what is owed.',
  'errors.sales.p_name_not_available_sale': '{p_name} is not available for sale.',
  'errors.sales.please_select_customer_sale': 'Select a customer for this sale.',
  'errors.sales.reason_required_void_sale': 'Give a reason for voiding the sale.',
  'errors.sales.sale_already_voided': 'This sale has already been voided.',
  'errors.sales.sale_not_paid_card_so_cannot':
    'This sale was not paid by that card, so it cannot be refunded to it.',
  'errors.sales.sale_refunds_cannot_voided_use_return': 'A sale with refunds cannot be voided. Use a return.',
  'errors.sales.sale_would_exceed_customer_name_s':
    'This sale would exceed {customer_name}’s credit limit. Still free: {free}.',
  'errors.sales.say_why_line_name_being_given': 'Say why {line_name} is being given away.',
  'errors.sales.select_customer_redeem_points': 'Select a customer to redeem points.',
  'errors.sales.select_least_one_item_return': 'Select at least one item to return.',
  'errors.sales.selected_payment_method_not_available': 'The selected payment method is not available.',
  'errors.sales.below_list_price': 'This is less than the usual price, so a supervisor has to approve it.',
  'errors.sales.user_not_allowed_approve_action': 'That person is not allowed to approve this.',
  'errors.sales.value_not_set_up_yet_switch':
    '{channel, select, email {Email} sms {SMS} other {WhatsApp}} is not set up yet. Switch it on in Settings › Notifications.',
  'errors.sales.void_work_cleared':
    'The work that this sale charged was cleared, and nothing can hold its deposit any more. Use a return.',
  'errors.sales.voided_sales_cannot_refunded': 'A voided sale cannot be refunded.',
  'errors.sales.what_needs_supervisors_approval':
    '{action, select, voiding_a_sale {Voiding a sale needs a supervisor’s approval.} voiding_a_deposit {Voiding a deposit needs a supervisor’s approval.} voiding_a_payment {Voiding a payment needs a supervisor’s approval.} refunds {A refund needs a supervisor’s approval.} other {{what} needs a supervisor’s approval.}}',
  'errors.sales.cancelling_needs_approval': 'Cancelling this needs a manager’s approval.',
  'errors.sales.what_requires_manager_authorization':
    '{action, select, applying_discounts {Applying discounts needs a manager’s approval.} changing_item_prices {Changing item prices needs a manager’s approval.} selling_on_credit {Selling on credit needs a manager’s approval.} other {{what} needs a manager’s approval.}}',
  'errors.sale_line.quantity_not_positive': 'Quantity must be greater than zero',
  'errors.sale_line.negative_price': 'Price cannot be negative',
  'errors.sale_line.below_minimum_price': 'Price is below the minimum allowed price',
  'errors.sale_line.whole_units': 'This is sold in whole units, so {quantity} is not an amount of it',
  'errors.sale_line.whole_units_of':
    'This is sold in whole units ({unit}), so {quantity} is not an amount of it',
} as const;
