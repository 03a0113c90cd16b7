/**
 * Provides the English texts for label layouts, print routes and the print log. `too_many` formats
 * both figures as numbers, so 1200 labels against a limit of 500 reads “That is 1,200 labels.
 * Print at most 500 at a time.” That limit comes from the caller, whereas the 300 mm for a label
 * is fixed in the words and has to be kept in step by hand.
 */
export const errorsPrinting = {
  'errors.labels.barcode_needs_module_width': 'The barcode needs a bar width above zero.',
  'errors.labels.give_layout_name_you_will_recognise': 'Give the layout a name that you will recognise.',
  'errors.labels.label_large_poster': 'A label that large is a poster. Use at most 300 mm.',
  'errors.labels.label_needs_width_height_millimetres': 'A label needs a width and a height in millimetres.',
  'errors.labels.too_many': 'That is {count, number} labels. Print at most {most, number} at a time.',
  'errors.printing.choose_printer_still_exists': 'That printer is no longer set up. Choose another one.',
  'errors.printing.print_job_no_longer_log': 'That print job is no longer in the log.',
  'errors.printing.printer_name_already_listed_printout':
    '{printer_name} is already listed for this printout.',
  'errors.printing.route_no_longer_exists': 'That print route no longer exists.',
} as const;
