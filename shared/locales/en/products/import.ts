/**
 * Holds the English texts for importing products and prices from a CSV file, from choosing it and
 * settling doubtful columns to the summary and result. Plural texts swap # for the count, and an
 * exact =0 branch wins over the others: apply_products gives “Import products” for 0, “Import 1
 * product” for 1 and “Import 5 products” for 5. Each remark puts {count} after a colon instead, so
 * one wording fits any number. Quoted column names such as “track_stock” or “selling_price” are
 * meant to be typed literally, so they must not be reworded. Placeholder names must match the
 * values that callers pass.
 */
export const productImport = {
  'products.bulk.title': 'Import from a spreadsheet',
  'products.bulk.kind': 'What to import',
  'products.bulk.tab_products': 'Products',
  'products.bulk.tab_prices': 'Prices',
  'products.bulk.products_intro':
    'Save your list as a CSV file with one product to a row. Nothing changes before you have seen what it will do.',
  'products.bulk.prices_intro':
    'Export the price list, change what should change, and bring it back. Nothing changes before you have seen what it will do.',
  'products.bulk.price_rule_hint':
    'To work out the price from the cost, leave the selling price empty and fill in a markup or a margin: as a percentage such as 25%, or as an amount in the markup amount or margin amount column.',
  'products.bulk.mode': 'Existing products',
  'products.bulk.mode_upsert': 'Update them and add new ones',
  'products.bulk.mode_create': 'Skip them and add only new ones',
  'products.bulk.mode_update': 'Update them and add nothing new',
  'products.bulk.location_hint': 'For opening stock in rows without a location.',
  'products.bulk.price_list': 'Export the price list',
  'products.bulk.price_list_saved': 'Price list exported',
  'products.bulk.price_list_failed': 'Could not export the price list',
  'products.bulk.round_to': 'Round new prices to',
  'products.bulk.no_rounding': 'As they come out',
  'products.bulk.choose_another': 'Choose another file',
  'products.bulk.rows': '{count, plural, one {# row} other {# rows}}',
  'products.bulk.rows_label': 'What the file will do',
  'products.bulk.checking': 'checking, {done} so far…',
  'products.bulk.products_summary':
    '{created} to add, {updated} to change, {unchanged} as they are, {errors} with a problem.',
  'products.bulk.products_applied': '{created} added, {updated} changed, {unchanged} as they were.',
  'products.bulk.prices_summary':
    '{changed} to change, {unchanged} as they are, {missing} not found, {errors} with a problem, {warnings} worth a look.',
  'products.bulk.prices_applied': '{changed} changed, {unchanged} as they were, {missing} not found.',
  'products.bulk.fix_errors':
    'Correct these rows in your file and choose it again, or change the columns below. Nothing is saved until all are right.',
  'products.bulk.sections':
    'Left out as headings, since they hold nothing but a name: {names}. To import one as a product, give it a price.',
  'products.bulk.ignored': 'Columns that are not read: {columns}.',
  'products.bulk.remark.name_exists':
    'New products with the name of an existing one, but another code: {count}. They would be there twice if they are the same: then export your products, add the codes to that file, and import it.',
  'products.bulk.remark.same_name':
    'New products with the same name: {count}. Write their size or colour into the name too, or nobody can tell them apart at the till.',
  'products.bulk.remark.found_by_name':
    'Existing products without a code of their own that were found by their name: {count}. If some are other goods, give those another name in the file.',
  'products.bulk.remark.not_in_stock':
    'New products without stock, which the till sells only once they have some: {count}. For dishes and services, write “no” in a column “track_stock”.',
  'products.bulk.remark.negative_stock':
    'New products whose stock is below zero in the file, and which start at zero: {count}. Count them after the import.',
  'products.bulk.remark.stock_stays':
    'Existing products whose stock differs from the file and stays as it is: {count}. Say below if the file is right, or correct these with a stock count. For what another warehouse holds, name it in a column “location”.',
  'products.bulk.remark.other_name':
    'Products that the file calls something quite different: {count}. Its codes may be the supplier’s own and mean other goods. Check these rows.',
  'products.bulk.remark.below_cost':
    'Products whose price would be below their cost, or much closer to it than now: {count}. See whether the file has the cost of a single piece, and in the right column.',
  'products.bulk.remark.no_category':
    'New products without a category: {count}. Of merged cells, only the first row has the text: write it into every row.',
  'products.bulk.remark.first_category':
    'Products with several categories in the file, which get the first: {count}.',
  'products.bulk.remark.no_tax':
    'New products without a tax in the file, which get your usual one: {count}. Write “0%” for those without tax.',
  'products.bulk.remark.big_change':
    'Products whose price or cost would change by more than half: {count}. See whether the file has those of a single piece, and in your currency.',
  'products.bulk.remark.prices_stay':
    'Products with variants or customer groups that keep a price of their own: {count}. Change it on the product.',
  'products.bulk.remark.no_price':
    'New products without a selling price: {count}. If the file has their prices, call that column “selling_price”.',
  'products.bulk.remark.no_cost':
    'Products left without a cost: {count}. Their stock is worth nothing in the accounts, and its sales count as pure profit. Call the column with what you pay “cost_price”, even if the file says just “price”.',
  'products.bulk.remark.price_by_rule':
    'Products whose price comes from their markup or margin, and not from the price in the file: {count}. To keep the prices of the file, leave out its markup and margin columns.',
  'products.bulk.remark.becomes_inactive':
    'Products that become inactive although some are left: {count}. The till will not sell these any more. Write “yes” into the column “active” for them.',
  'products.bulk.remark.stays_inactive':
    'Products that are inactive and stay so: {count}. Write “yes” in a column “active” to sell them again.',
  'products.bulk.remark.variant_stays':
    'Variants of existing products, whose costs stay as they are: {count}. Change them in the product.',
  'products.bulk.remark.total_row':
    'Rows left out, since they hold the total of those above: {count}. To import one as a product, give it a code.',
  'products.bulk.column.row': 'Row',
  'products.bulk.column.product': 'Product',
  'products.bulk.column.what': 'What happens',
  'products.bulk.column.selling': 'Selling price',
  'products.bulk.column.cost': 'Cost price',
  'products.bulk.column.notes': 'Notes',
  'products.bulk.action_create': 'New',
  'products.bulk.action_update': 'Change',
  'products.bulk.stock_at': 'stock goes to {place}',
  'products.bulk.not_found': 'No such product',
  'products.bulk.warning.below_cost': 'Below cost',
  'products.bulk.warning.other_name': 'Another name',
  'products.bulk.warning.big_change': 'Big change',
  'products.bulk.warning.no_cost': 'No cost',
  'products.bulk.warning.price_moves_too': 'Price moves too',
  'products.bulk.warning.prices_stay': 'Some other prices stay as they are',
  'products.bulk.apply_products':
    '{count, plural, =0 {Import products} one {Import # product} other {Import # products}}',
  'products.bulk.apply_prices':
    '{count, plural, =0 {Change prices} one {Change # price} other {Change # prices}}',
  'products.bulk.products_done': '{created} added, {updated} changed',
  'products.bulk.prices_done': '{count, plural, one {# price changed} other {# prices changed}}',
  'products.import.download_template': 'Download a template',
  'products.import.choose_file': 'Choose a CSV file',
  'products.import.examples':
    'This is what the till will charge. If something looks wrong, correct the columns below or your file.',
  'products.import.customer_pays': 'Customer pays',
  'products.import.columns': 'Columns of the file',
  'products.import.no_column': 'Not in the file',
  'products.import.tax_on_top': 'The till adds the tax',
  'products.import.whose': 'Whose list is this?',
  'products.import.whose_own': 'Our own',
  'products.import.whose_supplier': 'A supplier’s',
  'products.import.whose_hint':
    'It only tells what goods cost. Names, categories, units and stock here stay as they are.',
  'products.import.unclear':
    'The file doesn’t say for sure which column is which. Choose those marked below.',
  'products.import.which_column': 'Which column is it?',
  'products.import.which_price':
    'Which column has the prices that you charge? If none has, choose “Not in the file”, and yours stay as they are.',
  'products.import.which_code':
    'Which column has the codes that you use? If they are your supplier’s own, choose “Not in the file”.',
  'products.import.which_stock':
    'Which column has your own stock? If it is what your supplier has, choose “Not in the file”.',
  'products.import.no_inventory': 'Stock is read only while “Inventory” is on, in Settings › Modules.',
  'products.import.other_prices':
    'Prices in the file that are not read: {columns}. See below whether the right ones are.',
  'products.import.other_currency':
    'The file has amounts such as “{amount}”, but your prices are in {currency}. They would come in as they stand: convert them in the file first.',
  'products.import.pack_size': 'Pieces in a pack',
  'products.import.costs_for': 'This file says how many pieces are in a pack. Its costs are for',
  'products.import.prices_for': 'Its selling prices are for',
  'products.import.quantities_for': 'A quantity of 1 in this file means',
  'products.import.costs_for_piece': 'One piece',
  'products.import.costs_for_pack': 'A whole pack',
  'products.import.renamed':
    '{count, plural, one {# row has} other {# rows have}} a new name or barcode, and the old one is gone. Are these the same products?',
  'products.import.renamed_same': 'Yes, the same',
  'products.import.renamed_new': 'No, new products',
  'products.import.set_back':
    'The file says of some products what it said before you last imported it. Have you set them back, as after a sale?',
  'products.import.set_back_yes': 'Yes, set back',
  'products.import.set_back_no': 'No, it is an older copy',
  'products.import.changed_here':
    '{count, plural, one {# product was} other {# products were}} changed or deleted here since the last import or export, and the file says the same as then. Which is right?',
  'products.import.changed_keep': 'What is here',
  'products.import.changed_replace': 'What the file says',
  'products.import.changed_hint': 'What you have corrected in the file comes in either way.',
  'products.import.other_stock':
    '{count, plural, one {# product has} other {# products have}} another stock here than in the file. Which is right?',
  'products.import.stock_here': 'The stock here',
  'products.import.stock_at_start': 'The file, as opening stock',
  'products.import.stock_now': 'The file, as stock now',
  'products.import.stock_hint':
    'Opening stock is what there was at the start: what was sold and delivered since still counts. Stock now is what lies on the shelves today.',
  'products.import.stock_exported': 'The file, as stock when exported',
  'products.import.stock_exported_hint':
    'Stock when exported: what was sold and delivered since still counts. Stock now is what lies on the shelves today.',
  'products.import.finished': 'Import finished',
  'products.import.failed': 'The import did not work',
} as const;
