/*
 * Checks which report is asked for and with which parameters, with one rule for running and
 * exporting.
 */
import { z } from 'zod';

import { ID_PARAMS } from '../../../shared/reports/report.ts';
import { calendarDay, empty } from './parts.ts';

/** Every parameter that a drill can carry is here: an unknown one is dropped, and the report would show everything. */
export function reportParams() {
  // Zero passes as a row id, unlike a negative number or a fraction.
  const rowId = z.int().nonnegative().optional();
  const day = z.union([calendarDay, z.literal('')]).optional();
  // One optional id for each name in ID_PARAMS. Object.fromEntries loses the names in its type, so
  // the cast below restores them.
  const ids = Object.fromEntries(ID_PARAMS.map((name) => [name, rowId]));
  return z.object({
    ...(ids as Record<(typeof ID_PARAMS)[number], typeof rowId>),
    from: day,
    to: day,
    limit: z.int().min(1).optional(),
    accountCode: z.string().max(40).optional(),
    movementType: z.string().max(40).optional(),
    hour: z.string().max(5).optional(),
    taxRate: z.number().optional(),
    columns: z.array(z.string().max(100)).max(200).optional(),
  });
}

/**
 * Shared by run and export, so both accept the same parameters.
 */
const request = () => z.object({ key: z.string().min(1).max(60), params: reportParams().optional() });

export const reportSchemas = {
  'reports.list': () => empty.optional(),
  'reports.run': request,
  'reports.exportCsv': request,
};
