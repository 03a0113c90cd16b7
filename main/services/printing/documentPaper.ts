import type { DocumentPaper, PrintedDocument } from '../../../shared/printing/documentPaper.ts';
import type { PrintJobType } from '../../../shared/printing/jobTypes.ts';
import { paperForPrinter } from '../../../shared/printing/paper.ts';
import type { PaperSize } from '../../../shared/settings/receipt.ts';
import type { ServiceContext } from '../../context.ts';
import { findRow } from '../../db/rows.ts';
import { platform } from '../../platform/platform.ts';
import type { PrinterProfile } from '../settings/records.ts';
import { getSettings } from '../settings/settings.ts';
import { resolveTargets } from './targets.ts';

/** The job type under which each kind looks for its printer, and its paper when it finds none. */
const DOCUMENT_KINDS: Readonly<Record<PrintedDocument, { jobType: PrintJobType; fallback: PaperSize }>> = {
  kitchen: { jobType: 'kitchen', fallback: 80 },
  service: { jobType: 'job_card', fallback: 80 },
  shift: { jobType: 'report', fallback: 80 },
  invoice: { jobType: 'report', fallback: 'a4' },
  stock_issue: { jobType: 'report', fallback: 'a4' },
  fashion: { jobType: 'job_card', fallback: 'a5' },
};

export type DocumentRoute = {
  printer?: Pick<PrinterProfile, 'kind' | 'paper_width'> | null;
  job_type?: PrintJobType;
  station?: string | null;
  station_id?: number | null;
};

/** The paper that a kind of document is laid out for. `override` replaces the saved choice, for a preview. */
export function documentPaper(
  ctx: ServiceContext,
  kind: PrintedDocument,
  route: DocumentRoute = {},
  override?: DocumentPaper | null,
): PaperSize {
  const { documents, receipt } = getSettings(ctx.db);
  const choice = override ?? documents[kind];
  if (choice === 'receipt') return receipt.paper_width || 80;
  if (choice !== 'printer') return choice;
  const { jobType, fallback } = DOCUMENT_KINDS[kind];
  return paperForPrinter(route.printer ?? routedPrinter(ctx, route.job_type ?? jobType, route)) ?? fallback;
}

function routedPrinter(ctx: ServiceContext, jobType: PrintJobType, { station, station_id }: DocumentRoute) {
  try {
    const [target] = resolveTargets(ctx, jobType, station, station_id);
    return target && findRow(ctx, 'printer_profiles', target.printer_profile_id);
  } catch (error) {
    // A document on the wrong paper is better than no document.
    platform().log.warn('The printer of a document could not be looked up', error);
    return undefined;
  }
}
