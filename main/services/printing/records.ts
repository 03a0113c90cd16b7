import type { SystemPrinter } from '../../host/records.ts';
import type { PrinterProfile } from '../settings/records.ts';

/** What the print preview asks of the print routes and jobs. */
export interface PrintingAnswers {
  'printing.plan': PrintPlan;
  'printing.printers': { profiles: PrinterProfile[]; system: SystemPrinter[] };
  'printing.submit': PrintedJob;
}

/** The printers that the routes choose for a document, and what stands in their way. */
export type PrintPlan = {
  targets: PlannedTarget[];
  problems: { code: 'no_route' | 'printer_inactive' | 'no_address'; message: string }[];
};

export type PlannedTarget = {
  printer_profile_id: number;
  printer_name: string;
  connection: string;
  address: string | null;
  copies: number;
  /** Its profile is switched on; else `reason` says what is the matter. */
  available: boolean;
  reason?: string;
  /** The names of the categories that it is limited to. */
  categories: string[];
};

export type PrintedJob = {
  job: { id: number; status: 'sent' | 'partial' | 'failed' };
  targets: {
    printer_name: string;
    status: 'sent' | 'failed' | 'skipped' | 'pending';
    /** "no_items": nothing of the document is in the printer's categories. */
    error_code: string | null;
    error_message: string | null;
    copies: number;
  }[];
};
