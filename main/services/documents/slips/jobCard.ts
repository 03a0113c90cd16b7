/*
 * Prints the card that goes with a device left for repair. Head, facts, text boxes, parts and
 * money are built separately from the job, then joined in that order and handed to the page shared
 * by the slips. Optional details leave no row or box when they are missing.
 */
import { html } from '../../../../shared/html.ts';
import type { Translator } from '../../../../shared/i18n/translator.ts';
import { hasPrice } from '../../../../shared/repair/jobs.ts';
import type { PaperSize } from '../../../../shared/settings/receipt.ts';
import type { Tables } from '../../../db/tables.ts';
import { wording } from '../docWords.ts';
import type { DocumentCurrency } from '../format.ts';
import { line, row, table, typed } from '../page.ts';
import { base } from './base.ts';
import {
  customerRows,
  moneyTable,
  type TicketBusiness,
  type TicketCustomer,
  ticketHead,
} from './serviceTicket.ts';

type Job = Tables['repair_jobs'];

export type PrintedRepairJob = TicketCustomer &
  Pick<Job, 'job_no' | 'status' | 'device_type' | 'received_at' | 'complaint'> &
  Pick<Job, 'parts_total' | 'labour_charge' | 'total' | 'deposit' | 'balance_due'> &
  Partial<
    Pick<
      Job,
      'brand' | 'model' | 'serial_no' | 'imei' | 'promised_at' | 'accessories' | 'diagnosis' | 'estimate'
    >
  > & {
    technician_name?: string | null;
    returned?: number;
    charged?: number;
  };

export function renderJobCard(
  job: PrintedRepairJob,
  parts: readonly Pick<Tables['repair_job_parts'], 'quantity' | 'name' | 'line_total'>[],
  organization: TicketBusiness,
  currency: DocumentCurrency,
  paper?: PaperSize | null,
  t?: Translator | null,
): string {
  const words = wording({ t, currency });
  const { T, ltr, money, qty, date, dateTime } = words;
  // The fallback text is the status with its underscores turned into spaces, so in_progress would
  // read as in progress before it is put in capitals.
  const status = words.t.tk(`business.status.${job.status}`, {}, job.status.replaceAll('_', ' '));
  const head = [ticketHead(organization, job.job_no, words), line('muted', status.toUpperCase())];
  // Empty parts of the device name are filtered out before joining, so a job without a brand gets
  // no double space.
  const facts = table('facts', [
    customerRows(job, words),
    row(T('printing.job.device'), typed([job.device_type, job.brand, job.model].filter(Boolean).join(' '))),
    job.serial_no && row(T('printing.job.serial'), ltr(job.serial_no)),
    job.imei && row('IMEI', ltr(job.imei)),
    row(T('printing.ticket.received'), typed(dateTime(job.received_at))),
    job.promised_at && row(T('printing.job.promised'), typed(date(job.promised_at))),
    job.technician_name && row(T('printing.job.technician'), typed(job.technician_name)),
  ]);
  const box = (caption: string, text: string) => line('box', [line('strong', caption), typed(text)]);
  // The reported fault has a box on every card; the other two need text.
  const boxes = [
    box(T('printing.job.reported_fault'), job.complaint),
    job.accessories && box(T('printing.job.accessories'), job.accessories),
    job.diagnosis && box(T('printing.job.diagnosis'), job.diagnosis),
  ];
  const partsUsed = table(
    'items',
    parts.map((part) => row(html`${qty(part.quantity)} × ${typed(part.name)}`, money(part.line_total))),
  );
  const charges = [
    row(T('printing.job.parts'), money(job.parts_total)),
    row(T('printing.job.labour'), money(job.labour_charge)),
  ];
  // A job that has a price gets the full charges. Otherwise the card shows the deposit, preceded
  // by the estimate if there is one other than zero.
  const amounts = hasPrice(job)
    ? moneyTable(charges, job, words)
    : table('money', [
        job.estimate ? row(T('printing.job.estimate'), money(job.estimate), 'strong') : null,
        row(T('printing.ticket.deposit'), money(job.deposit)),
      ]);
  // The rule above the parts sits inside their condition, so it prints only along with the table.
  const body = html`${line('centre', head)}<hr>${facts}${boxes}${partsUsed && html`<hr>${partsUsed}`}
<hr>${amounts}<hr>${line('centre muted', T('printing.job.storage_note'))}`;
  return base(words, job.job_no, paper, body);
}
