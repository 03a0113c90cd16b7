import type { DocumentPaper, PrintedDocument } from '../../../shared/printing/documentPaper.ts';
import type { PrintJobType } from '../../../shared/printing/jobTypes.ts';
import { narrowerRoll, paperForPrinter, paperSpec } from '../../../shared/printing/paper.ts';
import { withPaper } from '../../../shared/printing/receiptLayoutRules.ts';
import type { PaperSize, ReceiptSettings } from '../../../shared/settings/receipt.ts';
import type { ServiceContext } from '../../context.ts';
import { findRow } from '../../db/rows.ts';
import { platform } from '../../platform/platform.ts';
import { type Letterhead, letterhead } from '../documents/letterhead.ts';
import type { PrinterProfile } from '../settings/records.ts';
import { getSettings } from '../settings/settings.ts';
import { receiptPrinter, resolveTargets } from './targets.ts';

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
  if (choice === 'receipt')
    return (
      forRoll(
        receipt,
        lookedUp(() => receiptPrinter(ctx)),
      ).paper_width || 80
    );
  if (choice !== 'printer') return choice;
  const { jobType, fallback } = DOCUMENT_KINDS[kind];
  return paperForPrinter(route.printer ?? routedPrinter(ctx, route.job_type ?? jobType, route)) ?? fallback;
}

function routedPrinter(ctx: ServiceContext, jobType: PrintJobType, { station, station_id }: DocumentRoute) {
  return lookedUp(() => {
    const [target] = resolveTargets(ctx, jobType, station, station_id);
    return target && findRow(ctx, 'printer_profiles', target.printer_profile_id);
  });
}

/**
 * What a receipt's context starts from. Its settings are those for the roll that is in its printer: on a narrower one than
 * they say, the text would be shrunk until its zeros look like eights.
 */
export function receiptHead(
  ctx: ServiceContext,
  record?: { branch_id: number | null },
  printer_profile_id?: number | null,
): Letterhead {
  const head = letterhead(ctx, record);
  const printer = lookedUp(() => receiptPrinter(ctx, printer_profile_id));
  return { ...head, settings: forRoll(head.settings, printer) };
}

export function forRoll(
  receipt: ReceiptSettings,
  printer: Pick<PrinterProfile, 'kind' | 'paper_width'> | undefined,
): ReceiptSettings {
  const roll = printer && narrowerRoll(paperSpec(receipt.paper_width), printer);
  return roll ? withPaper(receipt, roll.size) : receipt;
}

function lookedUp<Found>(find: () => Found): Found | undefined {
  try {
    return find();
  } catch (error) {
    // A document on the wrong paper is better than no document.
    platform().log.warn('The printer of a document could not be looked up', error);
    return undefined;
  }
}
