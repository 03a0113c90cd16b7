/**
 * Gathers the English messages for expenses, assets, bank and budget entries, purchase
 * requisitions and cheques. Much of the wording states which status a record must have before a
 * step is allowed, so the texts have to agree with the status rules enforced where they are
 * raised. Values such as names, amounts and dates come in through slots, and a few messages also
 * turn a status code into words themselves.
 */
export const errorsExpenses = {
  'errors.expenses.date_required': 'Choose the date.',
  'errors.expenses.open_shift_pay_expense_from_cash': 'Open a shift to pay an expense from the cash drawer.',
  'errors.finance.asset_already_been_disposed': 'This asset has already been disposed of.',
  'errors.finance.asset_disposed_before_bought':
    'An asset cannot be disposed of before the day it was bought.',
  'errors.finance.asset_cost_something': 'Enter what the asset cost.',
  'errors.finance.choose_month': 'Choose the month.',
  'errors.finance.enter_how_much_went_bank': 'Enter how much went to the bank.',
  'errors.finance.money_go_from_one_account_another': 'Money has to go from one account to another.',
  'errors.finance.name_asset': 'Give the asset a name.',
  'errors.finance.say_how_many_months_will_last': 'Say how many months it will last.',
  'errors.finance.some_those_lines_not_account': 'Some of those lines are not of this account.',
  'errors.finance.some_those_lines_were_reconciled_already': 'Some of those lines were reconciled already.',
  'errors.finance.ticked_lines_come_cleared_which':
    'The ticked lines come to {cleared}, which is {difference} away from the statement.',
  'errors.finance.what_worth_end_less_than_cost':
    'What it is worth at the end has to be less than what it cost.',
  'errors.requisitions.only_submitted_requisition_decided': 'Only a submitted requisition can be decided.',
  'errors.requisitions.requisition_approved_somebody_other_than':
    'A requisition is approved by somebody other than the person who raised it.',
  'errors.expenses.amount_too_large': 'That amount is too large. Check the quantities and prices.',
  'errors.expenses.c_name_been_used_so_archive':
    '{c_name} has been used, so it can be archived but not deleted.',
  'errors.expenses.lines_add_up_linetotal_which_not':
    'The lines add up to {lineTotal}, which is not the amount of {amount}.',
  'errors.expenses.there_already_category_called_input_name':
    'There is already a category called {input_name}.',
  'errors.finance.budget_cannot_negative': 'A budget cannot be negative.',
  'errors.finance.budget_month_like_2026_09': 'A budget is for a month, like 2026-09.',
  'errors.requisitions.before_status_requisition_cannot':
    'This requisition is {before_status, select, draft {a draft} submitted {waiting for approval} approved {approved} spent {spent} rejected {turned down} other {withdrawn}}, so it cannot be {to, select, submitted {sent for approval} other {withdrawn}}.',
  'errors.requisitions.before_status_requisition_cannot_spent':
    'This requisition is {before_status, select, draft {a draft} submitted {waiting for approval} approved {approved} spent {spent} rejected {turned down} other {withdrawn}}, so it cannot be spent.',
  'errors.requisitions.before_status_requisition_no_longer':
    'This requisition is {before_status, select, draft {a draft} submitted {waiting for approval} approved {approved} spent {spent} rejected {turned down} other {withdrawn}}, so it can no longer be changed.',
  'errors.requisitions.each_line_needs_quantity_greater_than':
    'Each line needs a quantity greater than zero.',
  'errors.requisitions.line_cannot_negative_amount': 'A line cannot have a negative amount.',
  'errors.requisitions.only_approved_requisition_spent_against':
    'Only an approved requisition can be spent against.',
  'errors.requisitions.only_person_who_raised_requisition':
    'Only the person who raised a requisition can withdraw it.',
  'errors.requisitions.only_person_who_raised_requisition_change':
    'Only the person who raised a requisition can change it.',
  'errors.requisitions.only_person_who_raised_requisition_send':
    'Only the person who raised a requisition can send it.',
  'errors.requisitions.requisition_more_than_nothing': 'The total of a requisition must be above zero.',
  'errors.requisitions.requisition_needs_least_one_thing_being': 'Add at least one item to the requisition.',
  'errors.requisitions.say_what_money': 'Say what the money is for.',

  'errors.cheques.amount_required': 'Enter the amount of the cheque.',
  'errors.cheques.approver_not_allowed': 'That person may not approve voiding a cheque.',
  'errors.cheques.bad_account': 'Account {code} cannot be used here. Choose another.',
  'errors.cheques.bad_direction': 'A cheque is either received or issued.',
  'errors.cheques.bank_missing': 'That bank account was not found.',
  'errors.cheques.bank_name_required': 'Give the bank account a name.',
  'errors.cheques.bank_required': 'Choose the bank account that the cheque is drawn on.',
  'errors.cheques.cannot_bounce': 'Only a cheque that is waiting to clear can bounce.',
  'errors.cheques.cannot_clear': 'Only a pending cheque can be marked cleared.',
  'errors.cheques.cannot_deposit': 'Only a received cheque that is still pending can be deposited.',
  'errors.cheques.cannot_void': 'Only a pending or deposited cheque can be voided.',
  'errors.cheques.customer_required': 'Choose the customer whose account this cheque pays.',
  'errors.cheques.deposit_first': 'Only a deposited cheque can be marked cleared.',
  'errors.cheques.due_before_date': 'The due date cannot be before the date on the cheque.',
  'errors.cheques.missing': 'That cheque was not found.',
  'errors.cheques.more_than_owed': 'That is more than {name} owes.',
  'errors.cheques.needs_approval': 'Voiding a cheque needs a manager’s approval.',
  'errors.cheques.not_due': 'This cheque cannot be banked before {date}.',
  'errors.cheques.number_required': 'Enter the cheque number.',
  'errors.cheques.number_used': 'Cheque {number} was already written on this bank account.',
  'errors.cheques.party_required': 'Say who the cheque is from or to.',
  'errors.cheques.reason_required': 'Give a reason.',
  'errors.cheques.supplier_required': 'Choose the supplier that this cheque pays.',
} as const;
