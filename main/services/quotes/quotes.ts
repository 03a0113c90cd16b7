/*
 * Reads quotes out of the invoices table for the list, for a single view and for the dashboard.
 * The list and the single read build on one SELECT that joins customer, preparer and sale and
 * derives expiry from today's date, while the stored status stays as it was. That SELECT has a
 * placeholder ahead of the conditions, so the day must be bound before the other parameters. The
 * dashboard's figures come from a query of their own with the same rule for the last day.
 */
import { addDays } from '../../../shared/days.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import type { PageResult } from '../../../shared/paging.ts';
import type { ServiceContext } from '../../context.ts';
import { filters } from '../../db/filters.ts';
import { contains } from '../../db/like.ts';
import { paginate } from '../../db/paginate.ts';
import type { Tables } from '../../db/tables.ts';
import { notFound } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { today } from '../settings/clock.ts';
import { ownerClause } from '../users/visibility.ts';
import type { Invoice, InvoiceWithItems, OpenQuoteSummary } from './records.ts';

/** Its one parameter is today's date: a quote holds through the whole of its last day. */
const QUOTE = `
  SELECT i.*,
    CASE WHEN i.status IN ('draft', 'sent') AND i.valid_until < ? THEN 'expired' ELSE i.status END AS effective_status,
    c.name AS customer_name, c.phone AS customer_phone, c.email AS customer_email, u.full_name AS prepared_by,
    s.receipt_no, s.balance_due AS sale_balance_due, s.due_date AS sale_due_date
  FROM invoices i
  LEFT JOIN customers c ON c.id = i.customer_id
  LEFT JOIN users u ON u.id = i.user_id
  LEFT JOIN sales s ON s.id = i.sale_id`;

const SEARCHED = { names: ['c.name'], phones: ['c.phone'], others: ['i.invoice_no', 'i.note'] };

const EXPIRING_SOON_DAYS = 7;

export function listInvoices(
  ctx: ServiceContext,
  query: ChannelData<'invoices.list'> = {},
): PageResult<Invoice> {
  const { conditions, params, where } = filters('i.deleted_at IS NULL');
  const own = ownerClause(ctx, 'invoice', 'i.user_id');
  where(own.sql, ...own.params);
  if (query.search?.trim()) {
    where(...contains(query.search, SEARCHED));
  }
  // SQLite lets WHERE use an alias of the select list, so this compares the derived status: asking
  // for 'sent' leaves out a sent quote whose last day has passed, and asking for 'expired' finds
  // it.
  if (query.status) where('effective_status = ?', query.status);
  if (query.openOnly) where(`effective_status IN ('draft', 'sent')`);
  if (query.customerId) where('i.customer_id = ?', query.customerId);
  if (query.from) where('i.issue_date >= ?', query.from);
  if (query.to) where('i.issue_date <= ?', query.to);
  const sql = `${QUOTE} WHERE ${conditions.join(' AND ')}`;
  return paginate(ctx.db, sql, [today(ctx), ...params], { ...query, orderBy: 'i.id DESC' });
}

/** The quote without its lines. */
export function readInvoice(ctx: ServiceContext, id: number): Invoice {
  const invoice = ctx.db.prepare<Invoice>(`${QUOTE} WHERE i.id = ?`).get(today(ctx), id);
  if (!invoice) throw notFound(msg('errors.missing.invoice'));
  return invoice;
}

export function getInvoice(ctx: ServiceContext, id: number): InvoiceWithItems {
  const invoice = readInvoice(ctx, id);
  const items = ctx.db
    .prepare<Tables['invoice_items']>(
      'SELECT * FROM invoice_items WHERE invoice_id = ? ORDER BY sort_order, id',
    )
    .all(id);
  // The column holds the flag as a number, and InvoiceItem promises a boolean.
  return { invoice, items: items.map((item) => ({ ...item, tax_inclusive: item.tax_inclusive === 1 })) };
}

/** The dashboard's figures of the quotes that are still waiting for an answer on that day. */
export function openInvoices(ctx: ServiceContext, at = today(ctx)): OpenQuoteSummary {
  const own = ownerClause(ctx, 'invoice', 'user_id');
  // An aggregate without GROUP BY returns one row even when no quote matches, which the final
  // assertion relies on; SUM would be NULL there, hence the COALESCE. With 10 March as the day, a
  // last day of 9 March counts as expired, 10 to 17 March as expiring soon, and 18 March only in
  // count and value.
  return ctx.db
    .prepare<OpenQuoteSummary>(
      `SELECT COUNT(*) FILTER (WHERE holds) AS count, COALESCE(SUM(total) FILTER (WHERE holds), 0) AS value,
         COUNT(*) FILTER (WHERE holds AND soon) AS expiring_soon, COUNT(*) FILTER (WHERE NOT holds) AS expired
       FROM (SELECT total, valid_until >= ? AS holds, valid_until <= ? AS soon FROM invoices
         WHERE deleted_at IS NULL AND status IN ('draft', 'sent') AND ${own.sql})`,
    )
    .get(at, addDays(at, EXPIRING_SOON_DAYS), ...own.params)!;
}
