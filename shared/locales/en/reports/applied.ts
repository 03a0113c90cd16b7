export const reportsApplied = {
  'reports.applied.product': 'Product: {name}',
  'reports.applied.movement': 'Movement: {name}',
} as const;
