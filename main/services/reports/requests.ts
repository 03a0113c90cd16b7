/** What the Reports screen asks for. */

import { msg } from '../../../shared/i18n/descriptor.ts';
import { reportColumnLabel, type Translator } from '../../../shared/i18n/translator.ts';
import { availableReportLinks, availableReports } from '../../../shared/reports/access.ts';
import { findReport } from '../../../shared/reports/catalogue/index.ts';
import type { ReportEntry, ReportParams, ReportResult } from '../../../shared/reports/report.ts';
import type { ServiceContext } from '../../context.ts';
import { AppError, requireUser } from '../../errors.ts';
import type { AppContext } from '../../host/context.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { longRead } from '../../platform/longReads/longRead.ts';
import type { SavedCsv } from '../../platform/records.ts';
import { audit } from '../audit/audit.ts';
import { enabledModules } from '../settings/modules.ts';
import { saveCsv } from '../settings/saveCsv.ts';
import type { ReportFile } from './csv.ts';

type ReportRequest = ChannelData<'reports.run'>;

/**
 * Gathers the three arguments that `availableReports` and `availableReportLinks` both take, in
 * their order. `as const` keeps them a tuple, which the spread into those calls needs to
 * type-check.
 */
function rightsOf(ctx: ServiceContext) {
  const { permissions, is_super_admin } = requireUser(ctx);
  return [enabledModules(ctx.db), permissions, is_super_admin] as const;
}

/**
 * Reports and links come out as one list of the same shape: reports lose their column definitions,
 * and links get an empty filter list because they have none of their own.
 */
export function listReports(ctx: ServiceContext): ReportEntry[] {
  return [
    ...offeredReports(ctx).map(({ columns: _, ...entry }) => entry),
    ...availableReportLinks(...rightsOf(ctx)).map((link) => ({ ...link, filters: [] })),
  ];
}

export const offeredReports = (ctx: ServiceContext) => availableReports(...rightsOf(ctx));

/**
 * Looks the key up in the same list the screen is given, so an unknown key and a report this
 * person is not offered are refused alike, with a 403.
 */
export function assertOffered(ctx: ServiceContext, key: string): void {
  if (offeredReports(ctx).some((report) => report.key === key)) return;
  throw new AppError('forbidden', msg('errors.insights.report_not_available_you'), { key }, 403);
}

export function runOfferedReport(ctx: ServiceContext, { key, params }: ReportRequest): Promise<ReportResult> {
  // This has to come first: `runReport` narrows the rows and columns to the person but leaves it
  // to its caller to check that the report is offered.
  assertOffered(ctx, key);
  return longRead(ctx, 'reports.run', key, params);
}

/** A report as CSV, headed in the translator's language. */
export function prepareFile(
  ctx: ServiceContext,
  key: string,
  params: ReportParams,
  translator: Translator,
): Promise<ReportFile> {
  // Pairs of column key and translated label, turned into a plain object below. An unknown key
  // gives no headings here rather than an error.
  const headings = (findReport(key)?.columns ?? []).map((column) => [
    column.key,
    reportColumnLabel(translator, key, column.key, column.label),
  ]);
  return longRead(ctx, 'reports.file', key, params, Object.fromEntries(headings));
}

export async function exportReport(app: AppContext, { key, params = {} }: ReportRequest): Promise<SavedCsv> {
  const ctx = app.serviceContext();
  assertOffered(ctx, key);
  const file = await prepareFile(ctx, key, params, app.screenTranslator());
  const saved = await saveCsv(ctx, msg('shell.files.report'), key, file, file.days);
  // Only a save that ended with a path is logged; the caller gets the result either way.
  if (saved.path) audit(ctx, 'reports.exported', 'report', key, null, { path: saved.path, rows: saved.rows });
  return saved;
}
