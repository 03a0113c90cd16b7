/*
 * Joins the separate groups of report texts into one flat object, in which the full translation
 * key is what keeps the texts apart.
 */
import { reportsAccounting } from './accounting.ts';
import { reportsApplied } from './applied.ts';
import { reportsCatalogue } from './catalogue.ts';
import { reportsEod } from './eod.ts';
import { reportsExport } from './export.ts';
import { reportsFilter } from './filter.ts';
import { reportsPage } from './page.ts';
import { reportsPreview } from './preview.ts';
import { reportsValues } from './values.ts';

/**
 * Where two groups hold the same key, the later spread wins without a type error. The catalogue
 * comes last, so its generated texts replace a handwritten one under the same key.
 */
export const reports = {
  ...reportsAccounting,
  ...reportsApplied,
  ...reportsEod,
  ...reportsExport,
  ...reportsFilter,
  ...reportsPage,
  ...reportsPreview,
  ...reportsValues,
  ...reportsCatalogue,
} as const;
