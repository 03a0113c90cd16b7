/**
 * Texts for the product and movement filters of a report, including the wording for when neither
 * narrows the result.
 */
export const reportsFilter = {
  'reports.filter.any_product': 'Any product',
  'reports.filter.clear_product': 'Clear product',
  'reports.filter.movement': 'Movement',
  'reports.filter.every_movement': 'Every movement',
} as const;
