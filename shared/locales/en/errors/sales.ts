export const errorsSales = {
  'errors.trade.work_changed':
    '{ref} has changed since it was opened at the till. Open it again to charge what is owed now',
  'errors.trade.nothing_owing': 'Nothing is owing on {ref}',
  'errors.trade.deposit_more_than_owing': 'The deposit is more than is still owing on {ref}',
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
} as const;
