/**
 * English texts for the screen on which products get further units besides the one they are
 * stocked in. Two empty states are kept apart: 'none_found' answers a search without a match,
 * while 'none_yet' and its hint are for a shop that has no conversions so far. The words for
 * buying and issuing start in lower case because they are fragments and not sentences. {unit} and
 * {product} are filled in by name, so a reworded text has to keep them as they are.
 */
export const conversions = {
  'inventory.units.title': 'Units & conversions',
  'inventory.units.lead': 'The units that each product is stocked, bought and issued in.',
  'inventory.units.search': 'Search products',
  'inventory.units.only_converted': 'Only products with other units',
  'inventory.units.none_found': 'No product matches',
  'inventory.units.none_yet': 'No conversions yet',
  'inventory.units.none_yet_hint': 'Search for a product to give it other units, such as a crate of 24.',
  'inventory.units.stocked_in': 'Stocked in {unit}',
  'inventory.units.conversions': 'Other units',
  'inventory.units.buy': 'for buying',
  'inventory.units.issue': 'for issuing',
  'inventory.units.edit': 'Edit units',
  'inventory.units.add': 'Add units',
  'inventory.units.editing': 'Units of {product}',
  'inventory.units.editing_hint':
    'Stock is always kept in the product’s own unit; these are converted to it.',
  'inventory.units.saved': 'Units of {product} saved',
} as const;
