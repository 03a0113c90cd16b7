/** The work of the trades. The job, ticket, booking or delivery is `w`, a line of it `l`. */

import type { ReportRow } from '../../../../shared/reports/report.ts';
import { OPEN_HELD_SALES, STANDING } from '../../../db/heldSales.ts';
import { LABOUR_RETURNED } from '../../repair/jobs.ts';
import { momentOnClock } from '../../settings/clock.ts';
import { chargedFor } from '../../tradeWork/returned.ts';
import { type ReportQueries, type RunParams, select, visibleTo } from '../query.ts';
import {
  customerName,
  during,
  lookUp,
  minutesBetween,
  onDays,
  optional,
  pinned,
  Sql,
  sql,
  userName,
} from '../sql.ts';

const CUSTOMER = sql`${customerName('w.customer_id')} AS customer`;

/**
 * `when` is a column name and becomes part of the SQL. `starts_at` is compared as a day by
 * onDays(), the other columns as a moment by during(). Only the reports on single lines pass an
 * id.
 */
function workOf(q: RunParams, when: string, id?: number): Sql {
  return sql`${pinned('w.id = ?', id, (when === 'starts_at' ? onDays : during)(`w.${when}`, q))} AND w.deleted_at IS NULL
    ${optional(['w.branch_id = ?', q.branchId], ['w.customer_id = ?', q.customerId])}`;
}

/** Cancelled work is listed, but brings no money. */
const unlessCancelled = (column: string) => new Sql(`iif(w.status = 'cancelled', 0, w.${column})`);
/**
 * The status is among these columns because it explains the zeros of cancelled work.
 */
const WORK_SUMS = sql`w.status, iif(w.status = 'cancelled', 0, ${new Sql(chargedFor('w'))}) AS total, ${unlessCancelled('deposit')} AS deposit,
    ${unlessCancelled('balance_due')} AS balance_due`;
const FROM_JOB = new Sql(LABOUR_RETURNED);

/** The tax rate of a repair's part: what its sale charged or, before that, what it will. */
const PART_TAX = new Sql(`COALESCE(
  (SELECT tax_rate FROM sale_items i WHERE i.sale_id = w.sale_id AND i.source_uuid = w.uuid
     AND i.name = l.name AND i.unit_price = l.unit_price),
  (SELECT t.rate FROM products p LEFT JOIN tax_rates t ON t.id = p.tax_rate_id
   WHERE iif(l.product_id IS NULL, p.sku = 'REPAIR-LABOUR', p.id = l.product_id)), 0)`);

/**
 * Lists of whole jobs, tickets, bookings and deliveries keep cancelled work with its money at 0.
 * The two lists of their lines, repair_parts and laundry_items, leave it out entirely.
 */
export const tradeQueries: ReportQueries = {
  // A delivery for no known customer shows its contact's name. visibleTo() further limits the rows
  // by the delivery's user.
  deliveries: (ctx, q) =>
    select(
      ctx,
      sql`SELECT w.created_at, w.delivery_no, COALESCE(${lookUp('customers', 'w.customer_id')}, w.contact_name) AS customer,
        w.address, w.rider, w.status, w.delivered_at, ROUND(${minutesBetween('w.dispatched_at', 'w.delivered_at')}) AS minutes,
        ${unlessCancelled('fee')} AS fee
      FROM deliveries w WHERE ${workOf(q, 'created_at')} AND ${visibleTo(ctx, 'delivery', 'w.user_id')}
      ORDER BY w.id DESC LIMIT ${q.limit}`,
    ),

  // Open laybys are listed whatever the period, since no date is compared. The inner query names
  // the paid sum so that the outer one can subtract it: payments of 2000 and 500 on 5000 leave
  // 2500. TOTAL makes a layby without payments 0 paid rather than NULL. SQLite would put a missing
  // due date first, hence NULLS LAST.
  laybys_open: (ctx, q) =>
    select(
      ctx,
      sql`SELECT *, total - paid AS balance_due FROM (
        SELECT w.created_at, w.reference, ${CUSTOMER}, w.due_date, w.total,
          (SELECT TOTAL(amount) FROM layby_payments WHERE held_sale_id = w.id AND ${new Sql(STANDING)}) AS paid
        FROM ${new Sql(OPEN_HELD_SALES)} w WHERE w.layby = 1 ${optional(['w.user_id = ?', q.userId], ['w.customer_id = ?', q.customerId])}
      ) ORDER BY due_date NULLS LAST, created_at LIMIT ${q.limit}`,
    ),

  // A missed booking brings no money either, so it is priced at 0 like a cancelled one. The start
  // is turned into clock time after the query, so sorting and the limit work on the stored value.
  appointments: (ctx, q) =>
    select<ReportRow & { starts_at: string }>(
      ctx,
      sql`SELECT w.starts_at, w.appointment_no, COALESCE(${lookUp('customers', 'w.customer_id')}, w.customer_name) AS customer,
        w.service, ${userName('w.staff_user_id')} AS user_name, w.duration_minutes AS minutes, w.status,
        iif(w.status IN ('cancelled', 'no_show'), 0, w.price) AS price
      FROM appointments w WHERE ${workOf(q, 'starts_at')} ${optional(['w.staff_user_id = ?', q.userId])}
      ORDER BY w.starts_at DESC LIMIT ${q.limit}`,
    ).map((booking) => ({ ...booking, starts_at: momentOnClock(ctx, booking.starts_at) })),

  // concat_ws skips NULL, so a device without a brand has no gap in its name. Labour that was
  // returned comes off the labour charge. The person in the parameters is matched with the
  // technician, not with whoever took the job in.
  repair_jobs: (ctx, q) =>
    select(
      ctx,
      sql`SELECT w.id AS job_id, w.received_at, w.job_no, ${CUSTOMER},
        concat_ws(' ', w.device_type, w.brand, w.model) AS device, ${userName('w.technician_id')} AS technician,
        ${unlessCancelled('labour_charge')} - ${FROM_JOB} AS labour, ${unlessCancelled('parts_total')} AS parts, ${WORK_SUMS}
      FROM repair_jobs w WHERE ${workOf(q, 'received_at')} ${optional(['w.technician_id = ?', q.userId])}
      ORDER BY w.id DESC LIMIT ${q.limit}`,
    ),

  // The price includes tax, which has to come out before the cost. A line of 1230 at 23% holds 230
  // of tax; with 2 pieces at a cost of 300, the profit is 400. The 100.0 avoids a division of
  // whole numbers. The inner query works out the rate under a name, so the outer one can use it
  // twice. Jobs without a technician are visible too, through `orUnowned`.
  repair_parts: (ctx, q) =>
    select(
      ctx,
      sql`SELECT received_at, job_no, name, quantity, unit_price, line_total,
        line_total - ROUND(line_total * tax_rate / (100.0 + tax_rate)) - ROUND(quantity * unit_cost) AS profit
      FROM (
        SELECT w.received_at, w.job_no, l.*, ${PART_TAX} AS tax_rate
        FROM repair_jobs w JOIN repair_job_parts l ON l.job_id = w.id
        WHERE ${workOf(q, 'received_at', q.jobId)} AND w.status <> 'cancelled'
          AND ${visibleTo(ctx, 'repair', 'w.technician_id', { orUnowned: true })} ${optional(['l.product_id = ?', q.productId])}
        ORDER BY w.id DESC, l.id LIMIT ${q.limit}
      )`,
    ),

  // The person in the parameters is matched with the ticket's user, as laundry tickets have no
  // technician here.
  laundry_tickets: (ctx, q) =>
    select(
      ctx,
      sql`SELECT w.id AS ticket_id, w.received_at, w.ticket_no, ${CUSTOMER}, w.expected_at, w.collected_at,
        ${WORK_SUMS}
      FROM laundry_tickets w WHERE ${workOf(q, 'received_at')} ${optional(['w.user_id = ?', q.userId])}
      ORDER BY w.id DESC LIMIT ${q.limit}`,
    ),

  // A ticket's id can be passed, which leads from laundry_tickets to its items. Newer tickets come
  // first, but the items within one keep their order.
  laundry_items: (ctx, q) =>
    select(
      ctx,
      sql`SELECT w.received_at, w.ticket_no, l.garment_name AS garment, l.service_name AS service, l.quantity,
        l.unit_price, l.line_total
      FROM laundry_tickets w JOIN laundry_ticket_items l ON l.ticket_id = w.id
      WHERE ${workOf(q, 'received_at', q.ticketId)} AND w.status <> 'cancelled' AND ${visibleTo(ctx, 'laundry', 'w.user_id')}
      ORDER BY w.id DESC, l.id LIMIT ${q.limit}`,
    ),
};
