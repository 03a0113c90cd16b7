import { reportsAccounting } from './accounting.ts';
import { reportsApplied } from './applied.ts';
import { reportsEod } from './eod.ts';
import { reportsExport } from './export.ts';
import { reportsFilter } from './filter.ts';
import { reportsPreview } from './preview.ts';
import { reportsWarehouseMovements } from './warehouseMovements.ts';

export const reports = {
  ...reportsAccounting,
  ...reportsApplied,
  ...reportsEod,
  ...reportsExport,
  ...reportsFilter,
  ...reportsPreview,
  ...reportsWarehouseMovements,
} as const;
