/**
 * English texts for stock counts, from starting one and filling in its sheet to applying it. The
 * questions under 'before' come in opposite pairs: where a count found too many, goods are not
 * added again; where it found too few, they are not taken off again. Mixing these up would make
 * staff give the wrong answer about stock. Placeholders are matched by name, and those with
 * 'number' or 'plural' follow ICU message syntax: in 'applying_body' a count of 1 gives “1 line is
 * being applied”, and 3 gives “3 lines are being applied”. Both plural branches therefore need
 * their own verb.
 */
export const counts = {
  'inventory.counts.title': 'Stock counts',
  'inventory.counts.description': 'Count the shelves, and set the stock to what is there.',
  'inventory.counts.start': 'Start a count',
  'inventory.counts.empty.title': 'No counts yet',
  'inventory.counts.empty.message': 'Start a count to compare the shelves with the stock on record.',
  'inventory.counts.column.reference': 'Number',
  'inventory.counts.column.warehouse': 'Warehouse',
  'inventory.counts.column.type': 'Type',
  'inventory.counts.column.items': 'Lines',
  'inventory.counts.column.started': 'Started',
  'inventory.counts.column.status': 'Status',
  'inventory.counts.kind.full': 'Full',
  'inventory.counts.kind.cycle': 'Cycle',
  'inventory.counts.run': 'Apply',
  'inventory.counts.run_for': 'Apply {count_no}',
  'inventory.counts.run_progress': '{applied, number} of {counted, number} applied',
  'inventory.counts.start_modal.title': 'Start a stock count',
  'inventory.counts.start_modal.sold':
    'First enter the deliveries that are on the shelves, and write off what is damaged or expired, or they count twice. Leave out goods that are sold and wait to be sent or collected: they are off the stock already. Count what is kept for customers but not sold yet.',
  'inventory.counts.opening': 'These goods were here before the program kept their stock',
  'inventory.counts.opening_hint':
    'What the count finds then changes what the business began with, and not the profit. Untick this if they were all bought or brought here since.',
  'inventory.counts.start_modal.start': 'Start',
  'inventory.counts.field.type': 'Type',
  'inventory.counts.field.warehouse': 'Warehouse',
  'inventory.counts.type.full': 'Full count',
  'inventory.counts.type.cycle': 'Cycle count',
  'inventory.counts.category_hint': 'To count single products, select them under Products and press “Count”.',
  'inventory.counts.before.title': 'Before or after the count?',
  'inventory.counts.before.too_many':
    'The count of {when} found {quantity} more of {name} than expected. Were these goods already there by then? If so, they were counted and are not added again.',
  'inventory.counts.before.first':
    'The stock of {name} was first counted or typed on {when}. Had the goods that you are entering now already arrived by then? If so, they were counted and are not added again.',
  'inventory.counts.before.all_entered':
    'All deliveries from before this count are entered now. Don’t ask again.',
  'inventory.counts.before.missing':
    'The count of {when} found {quantity} fewer of {name} than expected. Had the goods that you are entering now already gone by then? If so, they are not taken off again.',
  'inventory.counts.before.entered_too_many':
    'The count of {when} found {quantity} more of {name} than expected. {document} was entered only afterwards. Had its goods already arrived when you counted? If so, they are not added again.',
  'inventory.counts.before.entered_missing':
    'The count of {when} found {quantity} fewer of {name} than expected. {document} was entered only afterwards. Had its goods already gone when you counted? If so, they are not taken off again.',
  'inventory.counts.before.other_goods':
    'Does that also hold for the other goods on the same document, such as {name}? The count of {when} doesn’t show it.',
  'inventory.counts.before.yes': 'Yes, before the count',
  'inventory.counts.before.no': 'No, after the count',
  'inventory.counts.before.same_title': 'Are these the same goods?',
  'inventory.counts.before.added_by_hand':
    'On {when}, {quantity} of {name} were added to the stock by hand. Are these the goods that you are entering now? If so, they are not added again.',
  'inventory.counts.before.taken_off_by_hand':
    'On {when}, {quantity} of {name} were taken off the stock by hand. Are these the goods that you are entering now? If so, they are not taken off again.',
  'inventory.counts.before.same': 'Yes, the same goods',
  'inventory.counts.before.others': 'No, other goods',
  'inventory.counts.before.mistyped':
    'On {when}, somebody counted {name}. Some have come or gone since then. Was {quantity} counted on that day, or just now?',
  'inventory.counts.authorize_message':
    'This count changes more stock value than is allowed without approval.',
  'inventory.counts.approval_reference': 'The count',
  'inventory.counts.sheet.fallback_title': 'Stock count',
  'inventory.counts.sheet.progress': '{counted, number} of {total, number} counted',
  'inventory.counts.sheet.progress_applied':
    '{counted, number} of {total, number} counted, {applied, number} applied',
  'inventory.counts.sheet.applying': 'The count is being applied. You can close this and go on working.',
  'inventory.counts.sheet.run_error': 'The count stopped before it was finished: {error}',
  'inventory.counts.sheet.column.product': 'Product',
  'inventory.counts.sheet.column.expected': 'Expected',
  'inventory.counts.sheet.column.counted': 'Counted',
  'inventory.counts.sheet.column.difference': 'Difference',
  'inventory.counts.sheet.counted_for': 'Counted: {name}',
  'inventory.counts.sheet.also_kept':
    'Also count what is picked or kept for customers, wherever it lies: {goods}',
  'inventory.counts.sheet.not_sold':
    'Leave out what is sold and to be delivered, if it is still here: {goods}',
  'inventory.counts.sheet.overtaken':
    'Counted by somebody else meanwhile: {goods}. Save again to keep yours.',
  'inventory.counts.sheet.left_out':
    'Somebody applied this count before you saved: {goods}. Enter them in a new count.',
  'inventory.counts.sheet.unreadable': 'Enter a quantity of 0 or more for {name}.',
  'inventory.counts.sheet.how': 'How are you counting?',
  'inventory.counts.sheet.how_shelves': 'At the shelves, now',
  'inventory.counts.sheet.how_paper': 'From a list on paper',
  'inventory.counts.sheet.say_how': 'Say above how you are counting.',
  'inventory.counts.sheet.counted_at': 'Counted on paper at',
  'inventory.counts.sheet.counted_at_hint':
    'When somebody began to fill it in. What was sold or delivered since then is taken into account.',
  'inventory.counts.sheet.when_counted': 'When were these counted?',
  'inventory.counts.sheet.just_now': 'Just now',
  'inventory.counts.sheet.mistyped': 'Typing error, counted {when}',
  'inventory.counts.sheet.listed': 'On paper, {when}',
  'inventory.counts.sheet.readings_title': 'How were these counted?',
  'inventory.counts.sheet.readings_help':
    'These figures can mean several things, and what you choose changes the stock.',
  'inventory.counts.sheet.all_lines': 'For all:',
  'inventory.counts.sheet.packs': 'Whole packs, {figures}',
  'inventory.counts.sheet.places': 'In several places, {figures}',
  'inventory.counts.sheet.kept': '{quantity} more are kept for customers',
  'inventory.counts.sheet.sold': '{quantity} of them are sold already',
  'inventory.counts.sheet.right': 'right',
  'inventory.counts.sheet.missing': '{quantity} missing',
  'inventory.counts.sheet.too_many': '{quantity} too many',
  'inventory.counts.sheet.search': 'Name, code or barcode…',
  'inventory.counts.sheet.uncounted': 'Only what isn’t counted',
  'inventory.counts.sheet.need_one': 'Enter at least one quantity.',
  'inventory.counts.sheet.save_progress': 'Save progress',
  'inventory.counts.sheet.run_now': 'Apply now',
  'inventory.counts.toast.approved': 'Count approved',
  'inventory.counts.toast.applying': 'Applying {count_no}',
  'inventory.counts.toast.applying_body':
    '{count, plural, one {# line is} other {# lines are}} being applied. You can go on working.',
  'inventory.counts.toast.saved': 'Count saved',
  'inventory.counts.toast.start_failed': 'Could not start the count',
  'inventory.counts.toast.save_failed': 'Could not save the count',
  'inventory.counts.toast.run_failed': 'Could not apply the count',
} as const;
