import type { PageResult } from '../../../shared/paging.ts';
import type { PrintJobType } from '../../../shared/printing/jobTypes.ts';
import type { Tables } from '../../db/tables.ts';
import type { PrinterReachability, SystemPrinter } from '../../platform/records.ts';
import type { ListedPrinter, PrinterProfile } from '../settings/records.ts';

export interface PrintingAnswers {
  'printing.routes': Routing & { printers: PrinterProfile[] };
  'printing.saveRoute': Routing;
  'printing.deleteRoute': Routing;
  'printing.plan': PrintPlan;
  'printing.printers': { profiles: PrinterChoice[]; system: SystemPrinter[] };
  'printing.submit': PrintJobRecord;
  'printing.jobs': PageResult<ListedPrintJob>;
  'printing.retryJob': PrintJobRecord;
  'printing.testConnection': PrinterReachability;
  'printing.alignmentTest': PrintResult;
  /** Without a receipt printer there is no job. */
  'settings.testPrint': PrintResult | { ok: false; message: string; job: null };
  'settings.testDrawer': { ok: boolean; message: string };
}

export type PrinterChoice = Pick<
  ListedPrinter,
  | 'id'
  | 'name'
  | 'kind'
  | 'connection'
  | 'address'
  | 'paper_width'
  | 'is_default'
  | 'is_active'
  | 'dpi'
  | 'computer'
>;

export type PrintRoute = Omit<Tables['print_routes'], 'job_type'> & { job_type: PrintJobType };

export type ListedRoute = PrintRoute &
  Pick<ListedPrinter, 'computer'> & {
    printer_name: string;
    printer_kind: string;
    printer_connection: string | null;
    printer_address: string | null;
    printer_is_active: number;
  };

export type RoutingProblem = {
  job_type: PrintJobType;
  station: string | null;
  code: 'no_route' | 'printer_inactive' | 'no_address';
  message: string;
};

export type Routing = {
  routes: ListedRoute[];
  problems: RoutingProblem[];
  /** The name of the printer that gets each job type while it has no route. */
  without_route: Partial<Record<PrintJobType, string>>;
};

/** The printers that the routes choose for a document, and what stands in their way. */
export type PrintPlan = { targets: PrintTarget[]; problems: RoutingProblem[] };

export type PrintTarget = Pick<ListedPrinter, 'computer'> & {
  printer_profile_id: number;
  printer_name: string;
  connection: string;
  address: string | null;
  copies: number;
  /** Of a network label printer, which we send the dots themselves. */
  dpi: number | null;
  /** Its profile is switched on; else `reason` says what is the matter. */
  available: boolean;
  reason?: string;
  /** The names of the categories that it is limited to. */
  categories: string[];
};

export type PrintJobStatus = 'pending' | 'sent' | 'partial' | 'failed';

/** The stored documents can be megabytes each and only a retry reads them, so answers leave them out. */
export type PrintJob = Omit<Tables['print_jobs'], 'document_html' | 'job_type' | 'status'> & {
  job_type: PrintJobType;
  status: PrintJobStatus;
};

export type PrintJobTarget = Omit<Tables['print_job_targets'], 'document_html' | 'status'> & {
  /** "skipped" with the error code "no_items" is no failure: nothing is in the printer's categories. */
  status: 'pending' | 'sent' | 'skipped' | 'failed';
};

export type PrintJobRecord = {
  job: PrintJob;
  targets: PrintJobTarget[];
  /** The items that are in none of the printers' categories, and so on no paper. */
  unprinted?: string[];
  /** From a host that leaves printing to the screen's own dialog. */
  html?: string;
};

/** `printed_since`: a later job has brought the document to a printer, so that this one needs no other try. */
export type ListedPrintJob = PrintJobRecord & { printed_since: boolean };

/** A failed print is no refusal: `ok` is false and `message` says why. */
export type PrintResult = { ok: boolean; message: string; job: PrintJobRecord; html?: string };
