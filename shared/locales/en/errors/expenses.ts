export const errorsExpenses = {
  'errors.expenses.date_required': 'Choose the date.',
  'errors.expenses.open_shift_pay_expense_from_cash': 'Open a shift to pay an expense from the cash drawer.',
  'errors.finance.asset_already_been_disposed': 'This asset has already been disposed of.',
  'errors.finance.asset_cost_something': 'An asset has to cost something.',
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
} as const;
