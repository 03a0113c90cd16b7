/*
 * Holds the English texts for choosing, laying out, previewing and printing product labels. Most
 * are written by hand, while the descriptions of label stocks are generated at load time:
 * textsFromWords walks LABEL_STOCKS, and for each stock the callback pairs the key from
 * stockUseKey with the stock's own use text. A new stock therefore gets its English text from that
 * table without an entry here, and code that looks one up needs the same stockUseKey to arrive at
 * the same key. The generated entries are spread last, so they would replace a handwritten text
 * with an equal key.
 */
import { LABEL_STOCKS, stockUseKey } from '../../../labels/stocks.ts';
import { textsFromWords } from '../fromTables.ts';

/**
 * Keys are flat strings, not nested objects, which is why 'products.labels.line.weight' can be a
 * text while 'products.labels.line.weight.400' is another. An empty plural branch drops a phrase:
 * summary_roll with 40, 30 and across 1 gives “40 × 30 mm on a roll”, and with across 3 it adds “,
 * 3 across”. Some warnings receive their limits as {least} or {edge}, but the 80% and 200% of the
 * barcode size, the 300 dpi and the quiet zone of 10 stand in the wording itself, so a changed
 * limit needs a changed text.
 */
export const productLabels = {
  'products.labels.title': 'Labels',
  'products.labels.description': 'Print shelf tickets, barcode stickers and hang tags.',
  'products.labels.print': '{count, plural, =0 {Print labels} one {Print # label} other {Print # labels}}',
  'products.labels.default_name': 'Label 40 × 30',

  'products.labels.profile.title': 'Printing profile',
  'products.labels.profile.sub': 'The saved layout that these labels print with.',
  'products.labels.profile.label': 'Profile',
  'products.labels.profile.not_saved': '{name} (not saved)',
  'products.labels.profile.summary_roll':
    '{width} × {height} mm on a roll{across, plural, one {} other {, # across}}',
  'products.labels.profile.summary_sheet': '{width} × {height} mm, {count} on each {paper}',
  'products.labels.profile.printer': 'Prints on {printer}',
  'products.labels.profile.printer_none': 'You choose the printer when you print.',
  'products.labels.profile.default_badge': 'Default',
  'products.labels.profile.unsaved': 'Unsaved changes',
  'products.labels.profile.unsaved_hint': 'They are used for this print. Save them to keep them.',
  'products.labels.profile.discard': 'Discard changes',
  'products.labels.profile.discard_title': 'Discard the changes to {name}?',
  'products.labels.profile.discard_message': 'The settings go back to the saved profile.',
  'products.labels.profile.saved_default': '{name} is now the default',
  'products.labels.new_profile.title': 'Save as a new profile',
  'products.labels.new_profile.name': 'Profile name',
  'products.labels.new_profile.copy_name': '{name} copy',
  'products.labels.delete.title': 'Delete {name}?',
  'products.labels.delete.message': 'The profile is removed on every till. Your products stay as they are.',
  'products.labels.toast.saved': 'Profile saved',
  'products.labels.toast.profile_created': 'Profile created',
  'products.labels.toast.deleted': 'Profile deleted',
  'products.labels.toast.build_failed': 'Could not prepare the labels',

  'products.labels.chosen.title': 'What to label',
  'products.labels.chosen.count': '{count, plural, one {# label} other {# labels}}',
  'products.labels.chosen.none': 'Nothing chosen yet',
  'products.labels.chosen.search': 'Search or scan to add: {product} name, SKU or barcode',
  'products.labels.chosen.no_barcode': 'No barcode',
  'products.labels.chosen.hint':
    'Search by name, SKU or barcode, or scan an item. Each one you choose is added here.',
  'products.labels.chosen.batch_of': 'Batch of {name}',
  'products.labels.chosen.first_batch': 'Batch that is sold first',
  'products.labels.chosen.each_size': 'Each size',
  'products.labels.chosen.each_size_aria': 'Each size of {name}',
  'products.labels.chosen.fewer': 'One label fewer of {name}',
  'products.labels.chosen.more': 'One label more of {name}',
  'products.labels.chosen.remove': 'Remove {name}',
  'products.labels.chosen.copies_of': 'Labels of {name}',

  'products.labels.preview.title': 'Preview',
  'products.labels.preview.frame': 'Preview of the labels',
  'products.labels.preview.size_roll_across':
    '{width} × {height} mm, {across, plural, one {one label per feed} other {# across, one row per feed}}',
  'products.labels.preview.size_sheet_count':
    '{width} × {height} mm, {count, plural, one {# label} other {# labels}} per sheet',
  'products.labels.preview.empty_title': 'Nothing to show yet',
  'products.labels.preview.empty_message': 'Add your first {product} to see its label here.',
  'products.labels.print_from.label': 'Start at label',
  'products.labels.print_from.hint': 'For a part-used sheet. Count across, then down, from 1 to {count}.',
  'products.labels.alignment.print': 'Print alignment sheet',
  'products.labels.alignment.title': 'Label alignment sheet',
  'products.labels.how.browser':
    'In the print dialog choose the paper {paper}, no margins and a scale of 100%.',
  'products.labels.how.roll':
    'Set the paper size to {width} × {height} mm in the driver of your label printer, or add it as a network label printer.',
  'products.labels.how.sheet':
    'Print at 100%. Try an alignment sheet on plain paper first, and hold it against the labels.',

  'products.labels.settings.open': 'Label settings',
  'products.labels.settings.title': 'Label settings',
  'products.labels.settings.description':
    '{name}. Changes show at once, and are used for this print until you save them.',
  'products.labels.settings.read_only':
    'Only someone who can edit products can save the profile. Your changes are used for this print.',
  'products.labels.settings.live_preview': 'Live preview',
  'products.labels.settings.set_default': 'Make default',
  'products.labels.settings.save_as_new': 'Save as new',
  'products.labels.settings.save': 'Save',
  'products.labels.settings.done': 'Done',

  'products.labels.paper.roll': 'Roll',
  'products.labels.paper.a4': 'A4 sheet',
  'products.labels.paper.letter': 'Letter sheet',
  'products.labels.stock.sheet_name': '{count} per sheet, {width} × {height} mm',
  'products.labels.stock.roll_name': 'Roll {width} × {height} mm',
  'products.labels.stock.roll_across_name': 'Roll {width} × {height} mm, {across} across',
  'products.labels.layout.title': 'Size and paper',
  'products.labels.layout.default_suffix': '{name} (default)',
  'products.labels.layout.stock': 'Label stock',
  'products.labels.layout.stock_hint':
    'Choose what is loaded in the printer; its margins and gaps come with it. The code on a pack tells you which sheet it is.',
  'products.labels.layout.stock_sheets': 'A4 sheets, for an inkjet or laser printer',
  'products.labels.layout.stock_rolls': 'Rolls, for a thermal label printer',
  'products.labels.layout.stock_custom': 'My own size',
  'products.labels.layout.stock_recommended': 'recommended',
  'products.labels.layout.stock_edge_hint':
    'These labels reach the very edge of the sheet, where most office printers cannot print. The outer ones may be cut.',
  'products.labels.layout.paper': 'Paper',
  'products.labels.layout.width': 'Width (mm)',
  'products.labels.layout.height': 'Height (mm)',
  'products.labels.layout.padding': 'Inner margin (mm)',
  'products.labels.layout.padding_hint': '1.5 to 2 leaves room for printer drift.',
  'products.labels.layout.roll_across': 'Labels across',
  'products.labels.layout.roll_gap': 'Gap between labels (mm)',
  'products.labels.layout.roll_gap_hint': 'Usually 2 to 3. The printer finds it with its sensor.',
  'products.labels.layout.liner': 'Liner on each side (mm)',
  'products.labels.layout.liner_hint': 'The bare backing paper, usually 1 to 2.',
  'products.labels.layout.across': 'Labels across',
  'products.labels.layout.down': 'Labels down',
  'products.labels.layout.fit_hint': '0 for as many as fit.',
  'products.labels.layout.per_sheet': 'Labels per sheet',
  'products.labels.layout.gap_across': 'Gap across (mm)',
  'products.labels.layout.gap_down': 'Gap down (mm)',
  'products.labels.layout.margin_top': 'Top margin (mm)',
  'products.labels.layout.margin_top_hint': 'The bottom margin is the same.',
  'products.labels.layout.margin_side': 'Side margin (mm)',
  'products.labels.layout.border': 'Print cutting guides',
  'products.labels.layout.printer': 'Printer',
  'products.labels.layout.dpi': 'Printer resolution (dpi)',
  'products.labels.layout.dpi_hint':
    'Bars are drawn in whole dots of the printer. A network label printer brings its own figure from Settings › Printers.',
  'products.labels.layout.nudge_right': 'Move right (mm)',
  'products.labels.layout.nudge_down': 'Move down (mm)',
  'products.labels.layout.nudge_hint':
    'Move a print that sits slightly off back into place. A minus moves it left or up.',

  'products.labels.canvas.title': 'On the label',
  'products.labels.canvas.sub_stacked':
    'Lines are stacked from the top, and made smaller when they do not fit.',
  'products.labels.canvas.sub_free':
    'Drag a line to move it, and its corner to resize it. It is drawn as large as its box allows.',
  'products.labels.canvas.toggle': 'Arrange the lines myself',
  'products.labels.canvas.toggle_hint': 'Place each line anywhere on the label.',
  'products.labels.canvas.reset': 'Put them back in order',
  'products.labels.canvas.hint':
    'The dashed line is the inner margin: keep what matters inside it. Arrow keys move the selected line, and Shift with an arrow resizes it.',
  'products.labels.line.add': 'Add a line',
  'products.labels.line.edit': 'Text style of {name}',
  'products.labels.line.up': 'Move {name} up',
  'products.labels.line.down': 'Move {name} down',
  'products.labels.line.remove': 'Remove the line {name}',
  'products.labels.line.text': 'Text',
  'products.labels.line.size': 'Size (pt)',
  'products.labels.line.weight': 'Weight',
  'products.labels.line.weight.400': 'Regular',
  'products.labels.line.weight.600': 'Medium',
  'products.labels.line.weight.700': 'Bold',
  'products.labels.line.weight.800': 'Extra bold',
  'products.labels.line.weight.900': 'Heavy',
  'products.labels.line.align': 'Alignment',
  'products.labels.line.align.left': 'Left',
  'products.labels.line.align.center': 'Centre',
  'products.labels.line.align.right': 'Right',
  'products.labels.line.uppercase': 'In capitals',
  'products.labels.field.business': 'Shop name',
  'products.labels.field.name': 'Product name',
  'products.labels.field.variant': 'Variant',
  'products.labels.field.category': 'Category',
  'products.labels.field.price': 'Price',
  'products.labels.field.wholesale': 'Wholesale price',
  'products.labels.field.barcode': 'Barcode',
  'products.labels.field.code': 'Code under the bars',
  'products.labels.field.sku': 'SKU',
  'products.labels.field.date': "Today's date",
  'products.labels.field.expiry': 'Expiry date',
  'products.labels.field.batch': 'Batch number',
  'products.labels.field.collection': 'Collection',
  'products.labels.field.style': 'Style code',
  'products.labels.field.custom': 'A line you write',

  'products.labels.barcode.title': 'Barcode',
  'products.labels.barcode.kind': 'Kind of barcode',
  'products.labels.barcode.auto': 'Automatic',
  'products.labels.barcode.auto_hint':
    'Chosen for each code: EAN or UPC for retail codes, Code 128 for the rest.',
  'products.labels.symbology.code128':
    'Anything: letters, digits and punctuation. The usual choice for your own SKUs.',
  'products.labels.symbology.ean13': 'The thirteen-digit code on retail packaging worldwide.',
  'products.labels.symbology.ean8': 'The short retail code, for packs too small for a full one.',
  'products.labels.symbology.upca': 'The twelve-digit North American retail code.',
  'products.labels.symbology.upce': 'The compressed six-digit form of a UPC, for small packs.',
  'products.labels.symbology.code39':
    'Capitals, digits and a few symbols. Common in warehouses and on job cards.',
  'products.labels.symbology.itf': 'Digits in pairs. Dense, and tolerant of poor printing.',
  'products.labels.symbology.itf14': 'The fourteen-digit code printed on outer cartons.',
  'products.labels.symbology.codabar': 'Digits and a few symbols. Libraries, blood banks and couriers.',
  'products.labels.barcode.module': 'Narrow bar (mm)',
  'products.labels.barcode.module_hint': '0.33 is the retail standard.',
  'products.labels.barcode.height': 'Bar height (mm)',
  'products.labels.barcode.height_hint': 'Set by its box while you arrange the lines yourself.',
  'products.labels.barcode.quiet_zone': 'Blank space each side',
  'products.labels.barcode.quiet_zone_hint': 'In narrow bars. Scanners need 10.',
  'products.labels.barcode.ratio': 'Wide to narrow bar',
  'products.labels.barcode.ratio_hint': 'For Code 39, Interleaved 2 of 5, ITF-14 and Codabar.',
  'products.labels.barcode.show_text': 'Print the digits with the bars',
  'products.labels.barcode.text_size': 'Size of the digits (pt)',

  'products.labels.warnings.title': 'Before you print',
  'products.labels.warning.sheet_too_wide':
    'The labels and margins come to {needed} mm across and the paper is {paper} mm.',
  'products.labels.warning.sheet_too_tall':
    'The labels and margins come to {needed} mm down and the paper is {paper} mm.',
  'products.labels.warning.edge_to_edge':
    'Labels within {edge} mm of the edge of the sheet: most office printers cannot print there, so the outer labels may be cut short.',
  'products.labels.warning.padding_small':
    'Less than {least} mm between the print and the edge of the label: printers drift, and the edge may be cut off.',
  'products.labels.warning.small_label_dpi':
    'A {width} mm label prints sharper on a 300 dpi printer, if yours is one.',
  'products.labels.warning.quiet_zone_raised':
    'The blank space either side of the barcode is kept at {least} bar widths at least, as scanners need.',
  'products.labels.warning.barcode_too_wide':
    'The barcode {code} needs {needed} mm with its quiet zones and the label is {width} mm wide. Use a wider label, a shorter code, or Code 128.',
  'products.labels.warning.barcode_reduced':
    'Bars narrowed from {from} mm to {to} mm so the barcode fits the label.',
  'products.labels.warning.module_unreadable':
    'A bar {module} mm wide is too narrow for most scanners. Use wider bars or a printer with more dots.',
  'products.labels.warning.barcode_undersized':
    'The barcode prints at {percent}% of its standard size; below 80% some scanners will not read it. Test a label first.',
  'products.labels.warning.barcode_oversized':
    'The barcode prints at {percent}% of its standard size, more than the 200% the standard allows.',
  'products.labels.warning.bad_code':
    '{name}: {code} cannot be drawn as this kind of barcode, so the code is printed as text.',
  'products.labels.warning.content_tall':
    '{name}: even at the smallest readable size the lines do not fit the label, so the bottom is cut off. Turn a line off or use a bigger label.',
  'products.labels.warning.content_fitted':
    '{name}: the lines are drawn at {percent}% of their size so that everything fits the label.',

  ...textsFromWords(LABEL_STOCKS, ({ id, use }) => [[stockUseKey(id), use]]),
} as const;
