import {
  type DocumentKind,
  formatDocumentNumber,
  type NumberingSeries,
} from '../../../shared/business/numbering.ts';
import type { ServiceContext } from '../../context.ts';
import type { NodeSqliteDriver } from '../../db/driver.ts';
import { today } from './clock.ts';
import type { NumberingRow } from './records.ts';
import { getSettings } from './settings.ts';

/**
 * Where the numbers of each kind stand, so that one already taken is never given out again: by a record that came
 * from another till, a deleted one, or a reference that somebody typed. Adjustments have no column of their own.
 */
export const NUMBERED: ReadonlyMap<string, readonly [table: string, column: string]> = new Map<
  DocumentKind,
  [string, string]
>([
  ['appointment', ['appointments', 'appointment_no']],
  ['asset_repair', ['asset_repairs', 'repair_no']],
  ['atelier_group', ['atelier_groups', 'group_no']],
  ['atelier_order', ['atelier_orders', 'order_no']],
  ['consignment', ['consignments', 'consignment_no']],
  ['customer', ['customers', 'code']],
  ['customer_payment', ['customer_payments', 'receipt_no']],
  ['delivery', ['deliveries', 'delivery_no']],
  ['deposit', ['deposit_receipts', 'receipt_no']],
  ['dispense', ['dispense_orders', 'order_no']],
  ['expense', ['expenses', 'reference_no']],
  ['goods_receipt', ['goods_receipts', 'grn_number']],
  ['held', ['held_sales', 'reference']],
  ['invoice', ['invoices', 'invoice_no']],
  ['journal', ['journal_entries', 'entry_no']],
  ['kitchen_ticket', ['kitchen_tickets', 'ticket_no']],
  ['laundry_ticket', ['laundry_tickets', 'ticket_no']],
  ['lead', ['crm_leads', 'lead_no']],
  ['membership', ['gym_memberships', 'membership_no']],
  ['payroll_run', ['payroll_runs', 'run_no']],
  ['pick_list', ['pick_lists', 'pick_no']],
  ['preorder', ['preorders', 'preorder_no']],
  ['production_batch', ['production_batches', 'batch_no']],
  ['project', ['projects', 'project_no']],
  ['purchase_order', ['purchase_orders', 'po_number']],
  ['repair_job', ['repair_jobs', 'job_no']],
  ['requisition', ['expense_requisitions', 'reference_no']],
  ['restaurant_order', ['restaurant_orders', 'order_no']],
  ['return', ['sale_returns', 'return_no']],
  ['sale', ['sales', 'receipt_no']],
  ['stock_count', ['stock_counts', 'count_no']],
  ['stock_issue', ['stock_issues', 'issue_no']],
  ['supplier', ['suppliers', 'code']],
  ['supplier_return', ['supplier_returns', 'return_no']],
  ['support', ['support_requests', 'reference']],
  ['transfer', ['stock_transfers', 'transfer_no']],
]);

/**
 * Gives out the next free number of a kind. Call it in the transaction that writes the record: when that one is
 * rolled back, the number is free again.
 */
export function nextDocumentNumber(ctx: ServiceContext, kind: string): string {
  const { db } = ctx;
  const { prefix, padding, yearly } = seriesOf(db, kind);
  const calendarYear = Number(today(ctx).slice(0, 4));
  const year = yearly ? calendarYear : 0;
  const counter = db
    .prepare<{ value: number }>(
      `INSERT INTO document_sequences (key, year, prefix, next_value, padding, yearly) VALUES (?, ?, ?, 2, ?, ?)
       ON CONFLICT (key, year) DO UPDATE SET next_value = next_value + 1
       RETURNING next_value - 1 AS value`,
    )
    .get(kind, year, prefix, padding, yearly);

  const first = counter?.value ?? 1;
  let value = first;
  let number = formatDocumentNumber(prefix, value, padding, yearly, calendarYear);
  while (isTaken(db, kind, number)) {
    value += 1;
    number = formatDocumentNumber(prefix, value, padding, yearly, calendarYear);
  }
  if (value !== first) {
    db.prepare('UPDATE document_sequences SET next_value = ? WHERE key = ? AND year = ?').run(
      value + 1,
      kind,
      year,
    );
  }
  return number;
}

/** Whether a text that people may have typed looks like a number of this kind, also like one that `freeValue` gave out. */
export function isNumberOf({ db }: ServiceContext, kind: string, text: string): boolean {
  const { prefix } = seriesOf(db, kind);
  const isPrefixed = text.toLowerCase().startsWith(prefix.toLowerCase());
  return isPrefixed && /^-?(\d{4}-)?\d+(-[\dA-F]{4,})?$/i.test(text.slice(prefix.length));
}

function seriesOf(db: NodeSqliteDriver, kind: string): NumberingSeries {
  const { numbering } = getSettings(db);
  const series = Object.hasOwn(numbering, kind) ? numbering[kind] : undefined;
  return { prefix: kind.toUpperCase(), padding: 6, yearly: false, ...series };
}

function isTaken(db: NodeSqliteDriver, kind: string, number: string): boolean {
  const owner = NUMBERED.get(kind);
  if (!owner) return false;
  const [table, column] = owner;
  return db.prepare(`SELECT 1 FROM ${table} WHERE ${column} = ?`).get(number) !== undefined;
}

/** The series in their own order, with the values that the next number starts from. */
export function listNumbering(ctx: ServiceContext): NumberingRow[] {
  const year = Number(today(ctx).slice(0, 4));
  const counters = new Map(
    ctx.db
      .prepare<{ counter: string; next_value: number }>(
        `SELECT key || ' ' || year AS counter, next_value FROM document_sequences WHERE year IN (0, ?)`,
      )
      .all(year)
      .map(({ counter, next_value }) => [counter, next_value]),
  );
  return Object.entries(getSettings(ctx.db).numbering).map(([key, series]) => ({
    key,
    ...series,
    next_value: counters.get(`${key} 0`) ?? 1,
    next_this_year: counters.get(`${key} ${year}`) ?? 1,
  }));
}
