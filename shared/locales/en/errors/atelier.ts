/**
 * Covers refusals in made-to-order work: orders, fittings and stages, clients' measurements,
 * tasks, reminders and rolls of material, each area under its own key prefix. Placeholder names
 * are part of the contract with the caller and must stay exactly as they are, even odd ones such
 * as {p_name} or {f_label}. The approval text selects a whole sentence by {action}:
 * cancelling_an_order gives “Cancelling an order needs a manager’s approval.”, and a value without
 * a branch falls to other, which puts {what} in front instead. stage_in_use writes the number
 * after a colon, “Garments at “Cutting”: 1.”, so it reads well for one or many without plural
 * forms.
 */
export const errorsAtelier = {
  'errors.atelier.already_stage': 'Every garment is already at that stage.',
  'errors.atelier.amount_too_large': 'The order comes to too much. Check its prices.',
  'errors.atelier.bespoke_order_needs_named_client_measure':
    'A bespoke order needs a named client to measure.',
  'errors.atelier.choose_when_fitting': 'Choose when the fitting is.',
  'errors.atelier.choose_when_order_due': 'Choose when the order is due.',
  'errors.atelier.client_already_group': 'That client already has an order in this group.',
  'errors.atelier.describe_fabric_client_brought_garment':
    'Describe the fabric that the client brought for the {garment_type}.',
  'errors.atelier.each_garment_line_needs_least_one': 'Each garment line needs at least one piece.',
  'errors.atelier.enter_amount': 'Enter an amount.',
  'errors.atelier.enter_how_much': 'Enter how much.',
  'errors.atelier.every_garment_ready_before_order_handed':
    'Every garment has to be ready before the order is handed over.',
  'errors.atelier.fitting_already_been_recorded': 'This fitting has already been recorded.',
  'errors.atelier.garment_delivered_handing_over_where':
    'A garment is delivered by handing over the order, where the balance is taken.',
  'errors.atelier.group_closed': 'This group is closed.',
  'errors.atelier.how_much_fabric_does_garment_take': 'Say how much fabric the garment takes.',
  'errors.atelier.fabric_is_settled': 'This garment has its fabric already.',
  'errors.atelier.more_than_balance_due_still_owed': 'That is more than the {balance_due} still owed.',
  'errors.atelier.name_group': 'Give the group a name.',
  'errors.atelier.not_phone_number_message_reach': 'That is not a phone number a message can reach.',
  'errors.atelier.nothing_matches_scan_code': 'Nothing matches “{scan_code}”.',
  'errors.atelier.only_issued_p_name_went_order': 'Only {issued} of {p_name} went to this order.',
  'errors.atelier.open_your_shift_before_paying_money': 'Open your shift before paying money back.',
  'errors.atelier.open_your_shift_before_taking_money': 'Open your shift before taking money.',
  'errors.atelier.order_no_been_delivered': 'Order {order_no} has been delivered.',
  'errors.atelier.printed_twice':
    'Two orders were printed with {scan_code} while the computers were apart. Choose the right one.',
  'errors.atelier.price_cannot_negative': 'A price cannot be negative.',
  'errors.atelier.say_what_each_garment': 'Say what each garment is.',
  'errors.atelier.say_why_order_cancelled': 'Say why the order is being cancelled.',
  'errors.atelier.no_stage_after_this': 'There is no stage after this one.',
  'errors.atelier.stage_in_use': 'Garments at “{stage}”: {count}. Move them on before you remove this stage.',
  'errors.atelier.there_no_stage_stage': 'There is no stage {to_stage}.',
  'errors.atelier.user_not_allowed_approve': 'That person is not allowed to approve this.',
  'errors.atelier.what_needs_managers_approval':
    '{action, select, handing_over_a_garment_with_money_owed {Handing over a garment with money owed needs a manager’s approval.} leaving_a_balance_on_the_account {Leaving a balance on the account needs a manager’s approval.} cancelling_an_order {Cancelling an order needs a manager’s approval.} other {{what} needs a manager’s approval.}}',
  'errors.atelier.whose_garment': 'Say whose garment it is.',
  'errors.atelier_clients.check_outside_outside_usual_range_value':
    'Check {outside}: outside the usual range ({value}).',
  'errors.atelier_clients.choose_picture': 'Choose a picture.',
  'errors.atelier_clients.compare_measurements_same_person':
    'Only measurements of the same person can be compared.',
  'errors.atelier_clients.enter_least_one_measurement': 'Enter at least one measurement.',
  'errors.atelier_clients.every_measurement_needs_name': 'Every measurement needs a name.',
  'errors.atelier_clients.f_label_lowest_sensible_value_above':
    '{f_label}: the lowest sensible value is above the highest.',
  'errors.atelier_clients.measurements_belong_named_client': 'Measurements belong to a named client.',
  'errors.atelier_clients.name_template': 'Give the template a name.',
  'errors.atelier_clients.say_whose_measurements_these_example_self':
    'Say whose measurements these are, for example “Self” or “Daughter”.',
  'errors.atelier_clients.template_needs_least_one_measurement': 'A template needs at least one measurement.',
  'errors.atelier_clients.two_measurements_one_template_same_name':
    'Two measurements of one template cannot have the same name.',
  'errors.fashion.task_belongs_someone_else': 'That task belongs to someone else.',
  'errors.fashion_reminders.message_needs_some_words': 'The message needs some words.',
  'errors.fashion_reminders.write_message': 'Write a message.',
  'errors.materials.choose_what_kind_material': 'Choose what kind of material it is.',
  'errors.materials.how_long_roll': 'Enter how long the roll is.',
  'errors.materials.material_not_kept_roll': 'This material is not kept by the roll.',
  'errors.materials.not_enough_p_name_rolls_available':
    'There is not enough {p_name} on the rolls: {picked} available.',
  'errors.materials.there_already_roll_roll_no': 'There is already a roll {roll_no}.',
} as const;
