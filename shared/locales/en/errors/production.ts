/**
 * Collects the English refusals for equipment, production batches, ready-made collections and
 * staff pay. Status choices name one value and leave the rest to `other`: a batch that is not
 * `completed` reads “cancelled”, and a run that is `posted` reads “paid” while any other reads
 * “discarded”. These texts therefore fit only finished records; an open batch would be called
 * cancelled. Placeholder names are case-sensitive, so `onHand` must be passed in just that form.
 * Apostrophes are the curly kind, since in ICU messages a straight one right before a brace starts
 * quoted text and the placeholder would be printed literally.
 */
export const errorsProduction = {
  'errors.equipment.choose_what_kind_equipment': 'Choose what kind of equipment it is.',
  'errors.equipment.bought_on_account': 'It was bought on account, so its supplier can’t be changed.',
  'errors.equipment.how_many_litres': 'Enter how many litres.',
  'errors.equipment.meter_already_reads_run_hours': 'The meter already reads {run_hours}.',
  'errors.equipment.name_already_down_under_repair_no': '{a_name} is already down, under {repair_no}.',
  'errors.equipment.repair_no_closed': 'Repair {repair_no} is closed.',
  'errors.equipment.say_how_often_every_so_many':
    'Say how often: every so many days, or every so many hours of use.',
  'errors.equipment.what_did_cost': 'Enter what it cost.',
  'errors.equipment.owed_to_whom': 'Choose the supplier it is owed to.',
  'errors.equipment.serviced_meanwhile':
    'Somebody else has logged this service meanwhile. If yours is another one, close this and open it again.',
  'errors.equipment.what_service': 'Say what the service is.',
  'errors.equipment.what_wrong': 'Say what is wrong.',
  'errors.production.already_closed': 'This has already been closed.',
  'errors.production.batch_b_status':
    'This batch is {b_status, select, completed {completed} other {cancelled}}.',
  'errors.production.batch_completed_after_finishing_quality':
    'A batch is completed after finishing or quality check.',
  'errors.production.batch_moves_forward_rework_logged_instead':
    'A batch only moves forward. Log rework instead.',
  'errors.production.batch_no_b_status':
    'Batch {batch_no} is {b_status, select, completed {completed} other {cancelled}}.',
  'errors.production.bill_materials_needs_least_one_material':
    'A bill of materials needs at least one material.',
  'errors.production.cost_too_large': 'That comes to too large an amount. Check the quantities and prices.',
  'errors.production.count_least_one_good_piece_cancel':
    'Count at least one good piece, or cancel the batch.',
  'errors.production.count_what_made_complete_batch': 'Count what was made to complete the batch.',
  'errors.production.every_material_needs_quantity': 'Every material needs a quantity.',
  'errors.production.material_cannot_contain_style_used_make':
    'A material cannot contain the style that it is used to make.',
  'errors.production.material_not_gone_batch': 'That material has not gone into this batch.',
  'errors.production.nothing_been_cut_batch_yet': 'Nothing has been cut for this batch yet.',
  'errors.production.only_onhand_still_batch': 'Only {onHand} of it is still with the batch.',
  'errors.production.plan_least_one_piece': 'Plan at least one piece.',
  'errors.production.size_not_in_style':
    'This style does not come in {size}. Add that size to the product first.',
  'errors.production.stock_not_counted':
    'The stock of {name} is not counted, so finished pieces can’t go into it.',
  'errors.production.rework_belongs_batch_order': 'Rework belongs to a batch or an order.',
  'errors.production.say_what_wrong': 'Say what is wrong.',
  'errors.production.there_no_stage_after': 'There is no stage after this one.',
  'errors.rtw.add_what_going': 'Add what is going.',
  'errors.rtw.choose_partner_store': 'Choose the partner store.',
  'errors.rtw.consignment_no_settled': 'Consignment {consignment_no} is settled.',
  'errors.rtw.report_taken_back': 'That report was taken back already.',
  'errors.rtw.each_line_needs_quantity': 'Each line needs a quantity.',
  'errors.rtw.give_look_name': 'Give the look a name.',
  'errors.rtw.how_many': 'Enter how many.',
  'errors.rtw.markdown_cannot_start_before_collection': 'A markdown cannot start before the collection does.',
  'errors.rtw.markdown_less_than_100': 'A markdown has to be less than 100%.',
  'errors.rtw.more_than_pre_order_comes': 'That is more than the pre-order comes to.',
  'errors.rtw.less_than_paid':
    'That comes to less than the deposit that was paid. Cancel the pre-order and take a new one.',
  'errors.rtw.name_collection': 'Give the collection a name.',
  'errors.rtw.not_arrived_yet': 'It has not arrived yet.',
  'errors.rtw.only_partner_product_name_partner':
    'Only {with_partner} of {product_name} is with the partner.',
  'errors.rtw.pre_order_needs_named_client_call': 'A pre-order needs a named client to call.',
  'errors.rtw.preorder_no_closed': 'Pre-order {preorder_no} is closed.',
  'errors.rtw.say_why': 'Say why.',
  'errors.rtw.two_markdowns_start_same_day': 'Two markdowns start on the same day.',
  'errors.workforce.already_started': 'This task has already been started.',
  'errors.workforce.commission_between_0_100': 'A commission is a percentage between 0 and 100.',
  'errors.workforce.full_name_already_open_tasks_open':
    '{full_name} already has {open, plural, one {# open task} other {# open tasks}}, of at most {limit}.',
  'errors.workforce.more_than_planned':
    'Pieces planned: {planned, number}. Everybody is paid for the pieces of their own task.',
  'errors.workforce.pieces_already_given':
    'At this stage, {given, number} of {planned, number} pieces have been given already: {names}. Everybody is paid for the pieces of their own task.',
  'errors.workforce.how_much_comes_back_each_payroll': 'Enter how much comes back each payroll.',
  'errors.workforce.adjustment_stays':
    'A payroll has settled it already. Record a bonus or a deduction for the difference.',
  'errors.workforce.open_your_shift_before_paying_out': 'Open your shift before paying out cash.',
  'errors.workforce.open_your_shift_before_paying_wages': 'Open your shift before paying wages in cash.',
  'errors.workforce.paid_run_stays_record': 'A paid run stays on record.',
  'errors.workforce.period_already_been_paid_run_no': 'This period has already been paid, in {run_no}.',
  'errors.workforce.period_ends_before_starts': 'The period ends before it starts.',
  'errors.workforce.rate_cannot_negative': 'A rate cannot be negative.',
  'errors.workforce.run_no_already_run_status':
    '{run_no} is already {run_status, select, posted {paid} other {discarded}}.',
  'errors.workforce.someone_cannot_supervise_themselves': 'Someone cannot supervise themselves.',
  'errors.workforce.stage_already_rate_garment': 'That stage already has a rate for this garment.',
  'errors.workforce.task_closed': 'This task is closed.',
  'errors.workforce.task_one_garment_one_batch': 'A task is for one garment or one batch.',
  'errors.workforce.which_stage': 'Choose which stage.',
} as const;
