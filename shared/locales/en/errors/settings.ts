/**
 * Supplies the English refusals for outlets, the main business type, sample data and opening
 * addresses; only the first has slots, {product} and {outlet}, filled by name.
 */
export const errorsSettings = {
  'errors.outlets.not_carried': '{product} is not sold at {outlet}.',
  'errors.outlets.not_an_outlet': 'That is not a selling location in this branch.',
  'errors.license.main_business_type_kept':
    'The main type of business cannot be removed. Choose another main type first.',
  'errors.system.demo_data_already_been_loaded_database': 'The sample data has already been loaded.',
  'errors.system.only_web_addresses_opened': 'Only web addresses can be opened.',
} as const;
