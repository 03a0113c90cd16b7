/**
 * Wording for refusals in the pharmacy, gym, appointment and laundry trades, looked up by key.
 * {ref} and {name} are filled in when a text is shown, so a translation has to keep them spelled
 * the same. Several texts also tell the reader what to do next, such as renewing on the Gym page
 * or voiding a sale first, and so depend on those screens and steps keeping their names. The
 * trades are not kept in one block each: gym, appointment and pharmacy keys turn up again after
 * the laundry ones, so search the whole object before adding a key.
 */
export const errorsTrades = {
  'errors.pharmacy.order_already_paid': 'Prescription {ref} has already been paid for.',
  'errors.pharmacy.order_cancelled': 'Prescription {ref} was cancelled.',
  'errors.pharmacy.restricted_needs_prescription':
    '{name} is restricted: write it up as a prescription at the pharmacy counter, then charge it here.',
  'errors.gym.pending_exists':
    '{ref} is already waiting to be charged at the till. Charge it, or cancel it first',
  'errors.gym.membership_already_paid': '{ref} has already been paid for',
  'errors.gym.membership_cancelled': '{ref} was cancelled',
  'errors.gym.renew_first':
    '{ref} is not waiting to be paid for. Renew it on the Gym page first, then charge the renewal',
  'errors.appointments.not_chargeable': '{ref} did not take place, so there is nothing to charge',
  'errors.laundry.service_needs_step': 'Choose at least one step this service takes.',
  'errors.laundry.pickup_address_required': 'Give the address to collect the garments from.',
  'errors.laundry.delivery_address_required': 'Give the address to deliver the garments to.',
  'errors.laundry.items_locked': 'Work has started on these garments, so they can no longer be changed.',
  'errors.laundry.total_below_deposit':
    'The new total is less than the deposit already paid. Cancel the ticket and refund instead.',
  'errors.laundry.only_one_step_back': 'A ticket can only go back one step at a time.',
  'errors.laundry.rider_required': 'Say who is taking it out for delivery.',
  'errors.laundry.refund_needs_shift': 'Open a shift to give the deposit back in cash.',
  'errors.laundry.not_collected_yet': 'The garments have not been collected from the customer yet.',
  'errors.appointments.not_a_service': 'That is not a service that can be booked',
  'errors.appointments.bad_price': 'A price cannot be negative',
  'errors.appointments.already_charged': 'This appointment has already been charged',
  'errors.appointments.charged_void_sale_first':
    'This appointment has been charged. Void or refund its sale first',
  'errors.gym.nothing_to_renew': 'There is no membership to renew. Choose a plan instead',
  'errors.pharmacy.order_not_found': 'That prescription order could not be found.',
} as const;
