/**
 * Words the refusals met when keeping the catalogue, importing it from a spreadsheet, and setting
 * up options and promotions. Import texts name the column, value or row so that the user can find
 * the cell: column Code, value A1 and row 4 give “Code “A1” is already on row 4.” Many of them
 * also say how to repair the file, since spreadsheets may turn codes into dates, shorten long
 * numbers or lose letters before the import sees them. product_name_problem only frames another
 * text, so {problem} has to arrive as a finished sentence. A margin is a share of the selling
 * price, so 100% would leave nothing for the cost; a markup has no such ceiling.
 */
export const errorsCatalogue = {
  'errors.import.price_rule_twice':
    'Use one of markup, margin, markup_amount or margin_amount, not {columns}.',
  'errors.import.unknown_location':
    'No store or warehouse called “{value}”. Use a name or code from Settings › Branches, or leave the column blank.',
  'errors.catalog.margin_too_high': 'A margin must be under 100%.',
  'errors.catalog.barcode_barcode_already_used_another': '{name} already has the barcode {barcode}.',
  'errors.catalog.batch_number_required': 'A batch needs a number.',
  'errors.catalog.brand_name_required': 'A brand needs a name.',
  'errors.catalog.category_name_required': 'A category needs a name.',
  'errors.catalog.each_component_needs_quantity_greater':
    'Each component needs a quantity greater than zero.',
  'errors.catalog.minimum_price_cannot_exceed_selling_price':
    'The minimum price cannot exceed the selling price.',
  'errors.catalog.name_required': 'A new product needs a name.',
  'errors.catalog.prices_cannot_negative': 'Prices cannot be negative.',
  'errors.catalog.product_already_exists_enable_update':
    'This product already exists. Let the import update existing products to change it.',
  'errors.catalog.product_deleted': 'This product was deleted meanwhile, so it can’t be changed.',
  'errors.catalog.product_name_required': 'A product needs a name.',
  'errors.catalog.product_no_longer_exists': 'That product no longer exists.',
  'errors.catalog.quantity_cannot_negative': 'A quantity cannot be negative.',
  'errors.catalog.sku_sku_already_used_another_product': 'The code {sku} is already used by another product.',
  'errors.catalog.something_cannot_made_out_itself': 'Something cannot be made out of itself.',
  'errors.catalog.component_has_variants':
    '{name} comes in variants, and nothing here says which one to take. Choose a product without variants.',
  'errors.catalog.component_of_set':
    '{name} is part of {set}, which could then not be sold any more. Take it out of there first.',
  'errors.catalog.still_in_stock':
    '{name} is still in stock. Bring its stock to 0 first, so that its value leaves the accounts too.',
  'errors.catalog.stock_in_other_unit':
    '{name} is in stock, and one {unit} holds another quantity. Bring its stock to 0 before you count it in that unit.',
  'errors.catalog.component_is_set': '{name} is itself made of other products. Add those instead.',
  'errors.catalog.ingredient_of_option':
    '{name} is used up by the option “{option}”, which could then not say which piece to take. Take it out of there first.',
  'errors.catalog.there_already_brand_called_input_name': 'There is already a brand called {input_name}.',
  'errors.catalog.there_already_unit_called_input_name': 'There is already a unit called {input_name}.',
  'errors.catalog.two_these_made_out_each_other': 'Two of these are made out of each other.',
  'errors.catalog.unit_name_required': 'A unit needs a name.',
  'errors.catalog.variant_name_required': 'A variant needs a name.',
  'errors.catalog.variant_sku_sku_already_exists': 'A variant with the code {sku} already exists.',
  'errors.import.ambiguous_name': 'More than one product is called “{name}”. Give its code or barcode.',
  'errors.import.bad_change': '“{value}” is not a price change.',
  'errors.import.check_gone': 'That check has ended. Choose the file again.',
  'errors.import.check_incomplete':
    'The file has not been checked to its end, so nothing was imported. Choose the file again.',
  'errors.import.duplicate_in_file': '{column} “{value}” is already on row {row}.',
  'errors.import.name_twice':
    '“{name}” is on row {row} too. Write what differs into the names, such as the size, or put it all on one row.',
  'errors.import.no_identifier': 'This row has no code, barcode or name to find the product by.',
  'errors.import.not_a_number': '{column}: “{value}” is not a number.',
  'errors.import.not_yes_no': '{column}: “{value}” is neither yes nor no.',
  'errors.import.unknown_pack':
    'How many pieces are in one “{unit}”? Write the quantity and the cost in pieces, or add the unit to the product.',
  'errors.import.price_of_pack':
    'Barcode {barcode} is a pack of {count}. Give the prices of one piece, with its own code.',
  'errors.import.several_barcodes':
    '“{value}” is more than one barcode. Leave one here, and add the others to the product afterwards.',
  'errors.import.two_columns':
    'The columns “{first}” and “{second}” both give {column}, and differ. Delete or rename one of them in the spreadsheet, or put one list below the other, and choose the file again.',
  'errors.import.lost_digits':
    '{column}: a spreadsheet has put zeros in place of the last digits of “{value}”. Take the column from the original file again, and format it as text first.',
  'errors.import.code_of_other':
    '{code} is the code of {known} here, not of {name}. It may be the supplier’s own. Correct it, or leave that column out below.',
  'errors.import.product_twice': '{name} is in the file twice.',
  'errors.import.code_as_date':
    '{column}: the spreadsheet has turned the code into the date “{value}”. Format that column as text there, write the code again, and save the file.',
  'errors.import.too_many_cells':
    'Row {row} has more values than there are headings, so they would end up in the wrong columns. Correct it in a spreadsheet, and save the file again.',
  'errors.import.unsure_letters':
    'The letters of this file could not be read for certain. Save it in the spreadsheet as “CSV UTF-8”, and choose it again.',
  'errors.import.formula_error':
    '{column}: a formula in the spreadsheet has failed and left “{value}”. Correct it there, and save the file again.',
  'errors.import.lost_letters':
    '{column}: “{value}” has lost its letters. Save the file in the spreadsheet as “CSV UTF-8”, and choose it again.',
  'errors.import.shortened_number':
    '{column}: the spreadsheet has shortened “{value}”. Show that column as whole numbers there, and save the file again.',
  'errors.import.too_many_rows': 'A file can have at most {max} rows.',
  'errors.import.workbook':
    'This is a workbook. Save it as a CSV file in your spreadsheet program, and choose that one.',
  'errors.import.unknown_supplier':
    'There is no supplier called “{value}”. Add the supplier first, or leave that column out below.',
  'errors.import.unknown_tax_rate':
    'There is no tax rate “{value}”. Add it in Settings › Payments & tax, or write the percentage of one that you have into the file.',
  'errors.modifiers.add_least_one_option_group': 'Add at least one option to the group.',
  'errors.modifiers.give_group_name': 'Give the group a name.',
  'errors.modifiers.ingredient_o_name_not_catalogue': 'The ingredient of {o_name} is not in the catalogue.',
  'errors.modifiers.ingredient_has_serials':
    '{name} is sold by serial number, so an option can’t use it up. Sell it by itself or in a bundle.',
  'errors.modifiers.o_name_group_twice': '{o_name} is in the group twice.',
  'errors.modifiers.only_max_select_ticked_start': 'Only {max_select} can be ticked from the start.',
  'errors.modifiers.price_o_name_not_valid': 'The price of {o_name} is not valid.',
  'errors.modifiers.product_name_m_name_no_longer': '{product_name}: {m_name} is no longer offered.',
  'errors.modifiers.product_name_m_name_not_offered': '{product_name}: {m_name} is not offered with it.',
  'errors.modifiers.product_name_problem': '{product_name}: {problem}',
  'errors.modifiers.say_how_much_ingredient_o_name': 'Say how much of the ingredient {o_name} takes.',
  'errors.promotions.another_live_promotion_already_uses':
    'Another promotion that is running already uses this code.',
  'errors.promotions.buy_x_get_y_needs_both':
    'Buy X, get Y needs both a number to buy and a number that is free.',
  'errors.promotions.coupon_code_required': 'A coupon needs a code.',
  'errors.promotions.days_numbered_1_monday_7_sunday': 'Days are numbered from 1 (Monday) to 7 (Sunday).',
  'errors.promotions.end_time_like_19_00': 'Write the end time like 19:00.',
  'errors.promotions.percentage_cannot_exceed_100': 'A percentage cannot exceed 100.',
  'errors.promotions.promotion_name_required': 'A promotion needs a name.',
  'errors.promotions.start_time_like_17_00': 'Write the start time like 17:00.',
  'errors.promotions.value_cannot_negative': 'A value cannot be negative.',
} as const;
