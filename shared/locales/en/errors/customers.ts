/**
 * Supplies the English wording for refusals about customers and their groups, gift cards and
 * vouchers, quotes, erasing personal data, and money owed on account. The map is flat: a dotted
 * key is the whole identifier, and the part after "errors." names an area, so one object serves
 * several areas. Names in braces are slots to be filled with values when the message is shown. The
 * object is spread into the combined errors map, where its keys sit beside those of the other
 * modules.
 */
export const errorsCustomers = {
  'errors.invoices.not_allowed_convert': 'You are not allowed to turn quotes into sales',
  'errors.customer_groups.group_needs_name': 'A group needs a name.',
  'errors.customer_groups.group_price_cannot_negative': 'A group price cannot be negative.',
  'errors.customer_groups.there_already_group_called_name': 'There is already a group called {name}.',
  'errors.customers.customer_does_not_enough_points': 'The customer does not have enough points.',
  'errors.customers.customer_group_no_longer_exists': 'That customer group no longer exists.',
  'errors.customers.terms_need_approval':
    'A supervisor has to approve a customer’s group, tier, credit limit and days to pay.',
  'errors.customers.customer_name_required': 'A customer needs a name.',
  'errors.customers.customer_still_owes_balance_cannot':
    'This customer still owes a balance and cannot be deleted.',
  'errors.customers.email_address_not_valid': 'That email address is not valid.',
  'errors.customers.phone_number_already_belongs_dup_name':
    'That phone number already belongs to {dup_name}.',
  'errors.customers.import_value_too_long': 'The column “{field}” holds more than {max} characters.',
  'errors.customers.walk_in_has_no_points': 'The walk-in customer cannot collect points.',
  'errors.customers.walk_customer_cannot_deleted': 'The walk-in customer cannot be deleted.',
  'errors.giftcards.batch_choose_group': 'Choose the group that the cards are for.',
  'errors.giftcards.batch_code_clash': 'The codes could not be made without repeating one. Try again.',
  'errors.giftcards.batch_count_required': 'Enter how many cards to make.',
  'errors.giftcards.batch_no_customers': 'There are no customers to give a card to.',
  'errors.giftcards.batch_too_many': 'Make at most {max} cards at a time.',
  'errors.giftcards.card_already_cancelled': 'This card has already been cancelled.',
  'errors.giftcards.needs_money_or_approval':
    'Take the money into your drawer, or have a supervisor approve the card.',
  'errors.giftcards.card_been_cancelled': 'This card has been cancelled.',
  'errors.giftcards.card_belongs_owner_name_select_them':
    'This card belongs to {owner_name}. Select them as the customer to use it.',
  'errors.giftcards.card_nothing_left': 'There is nothing left on this card.',
  'errors.giftcards.card_only_balance_left': 'This card has only {balance} left.',
  'errors.giftcards.card_only_group_name_select_member':
    'This card is only for {group_name}. Select a member of the group to use it.',
  'errors.giftcards.card_payment_something': 'Enter how much to take from the card.',
  'errors.giftcards.card_worth_something': 'Enter what the card is worth.',
  'errors.giftcards.enter_what_being_added_card': 'Enter what is being added to the card.',
  'errors.giftcards.give_card_one_customer_one_group':
    'Give the card to one customer or to one group, not both.',
  'errors.giftcards.no_gift_card_voucher_code': 'There is no gift card or voucher with that code.',
  'errors.giftcards.pay_back_otherwise':
    'The card that paid for this sale was cancelled or has expired. Return the items, and choose another way to pay the money back.',
  'errors.giftcards.say_why_card_being_cancelled': 'Say why the card is being cancelled.',
  'errors.giftcards.there_already_card_code_code': 'There is already a card with the code {code}.',
  'errors.giftcards.value_expired_expires':
    'This {kind, select, voucher {voucher} other {gift card}} expired on {expires_at}.',
  'errors.giftcards.walk_in_cannot_hold_card':
    'Choose a named customer. The walk-in customer cannot hold a card.',
  'errors.giftcards.voucher_issued_one_value_not_topped':
    'A voucher is issued for one value and cannot be topped up.',
  'errors.invoices.add_least_one_item_quote': 'Add at least one item to the quote.',
  'errors.invoices.became_sale_void_instead':
    'Quote {invoice_no} became sale {receipt_no}. Void that sale instead.',
  'errors.invoices.cancelled_quote_cannot_sent': 'A cancelled quote cannot be sent.',
  'errors.invoices.choose_named_customer_quote_not_walk':
    'Choose a named customer. A quote is not for the walk-in customer.',
  'errors.invoices.customer_name_no_email_address_send':
    '{customer_name} has no email address to send it to.',
  'errors.invoices.expiry_date_cannot_before_invoice_date':
    'A quote cannot run out before the day it is issued.',
  'errors.invoices.give_reason_cancelling_quote': 'Give a reason for cancelling the quote.',
  'errors.invoices.invoice_invoice_no_already_become_sale': 'Quote {invoice_no} has already become a sale.',
  'errors.invoices.invoice_invoice_no_already_cancelled': 'Quote {invoice_no} has already been cancelled.',
  'errors.invoices.invoice_invoice_no_cancelled': 'Quote {invoice_no} was cancelled.',
  'errors.invoices.invoice_invoice_no_expired_valid_until': 'Quote {invoice_no} ran out on {valid_until}.',
  'errors.invoices.laid_by': 'Quote {invoice_no} is on lay-by {reference}. Collect that at the till.',
  'errors.invoices.invoice_invoice_no_no_longer_changed': 'Quote {invoice_no} can no longer be changed.',
  'errors.invoices.quote_already_become_sale': 'This quote has already become a sale.',
  'errors.invoices.sale_voided_so_cannot_fulfil_quote':
    'That sale was voided, so it cannot fulfil the quote.',
  'errors.privacy.say_why_record_usually_asked_forgotten':
    'Say why, for the record. Usually: asked to be forgotten.',
  'errors.privacy.open_debt': 'They owe money on account',
  'errors.privacy.open_credit': 'The shop owes them credit on account',
  'errors.privacy.open_lay_by': 'They have goods on lay-by',
  'errors.privacy.open_consignment': 'They have goods of the shop on consignment',
  'errors.privacy.open_work': 'Work for them isn’t finished: {numbers}',
  'errors.privacy.settle_first_open': 'Settle this first: {open}.',
  'errors.privacy.walk_customer_not_person':
    'The walk-in customer is not a person, so there is no data of theirs.',
  'errors.receivables.account_cannot_pay_account':
    'An account cannot pay off an account. Choose cash, card or transfer.',
  'errors.receivables.card_cannot_pay_account': 'A gift card or voucher cannot be used to pay an account.',
  'errors.receivables.covered_by_cheque': '{name} has given a cheque for all that they owe.',
  'errors.receivables.credit_not_allowed': 'Selling on account is switched off.',
  'errors.receivables.email_off': 'Email is not set up. Turn it on in Settings › Notifications.',
  'errors.receivables.more_than_owed': '{name} owes only {balance}.',
  'errors.receivables.no_email': '{name} has no email address.',
  'errors.receivables.no_phone': '{name} has no phone number.',
  'errors.receivables.nothing_owed': '{name} owes nothing.',
  'errors.receivables.opted_out': '{name} asked not to be sent reminders.',
  'errors.receivables.payment_already_voided': 'That payment was voided already.',
  'errors.receivables.payment_missing': 'That payment was not found.',
  'errors.receivables.sale_not_owing': 'Nothing is owing on that sale.',
  'errors.receivables.sms_off': 'SMS is not set up. Turn it on in Settings › Notifications.',
  'errors.receivables.void_has_payments':
    'Payments were recorded against this sale, so it cannot be voided. Use a return.',
} as const;
