/*
 * Renders one shift's report as printable HTML, under the letterhead and on the paper for shifts;
 * a shift that the caller may not see throws before anything is rendered.
 */
import type { ServiceContext } from '../../context.ts';
import { letterhead } from '../documents/letterhead.ts';
import { renderShiftReport } from '../documents/shift/report.ts';
import { documentPaper } from '../printing/documentPaper.ts';
import { getSettings } from '../settings/settings.ts';
import { shiftReport } from './report.ts';

export function shiftReportHtml(ctx: ServiceContext, id: number): string {
  const report = shiftReport(ctx, id);
  const { t, organization, settings, branding, currency } = letterhead(ctx, report.shift);
  // An empty name in the settings also falls through to the organization's own.
  const name = getSettings(ctx.db).business_name || organization.name;
  const context = { ...report, organization: { ...organization, name }, receipt: settings, branding };
  return renderShiftReport(context, currency, documentPaper(ctx, 'shift'), t);
}
