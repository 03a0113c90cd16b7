/**
 * Keywords for the warehouse movements report, held as one comma-separated string like the
 * keywords that the catalogue joins.
 */
export const reportsWarehouseMovements = {
  'reports.warehouse_movements.keywords':
    'transfers, stock transfer report, warehouse report, inter-branch, issues',
} as const;
