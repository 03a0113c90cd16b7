/*
 * Computes the main dashboard's figures in one object: sales, expenses, stock, debts and the work
 * that waits. The range is first settled into a period, which the sales and expense queries share,
 * while stock and most queues are counted as they stand now. What the person may see is decided in
 * two ways. Sales and expenses are narrowed to visible rows inside the SQL, whereas profit, debts
 * and stock value are replaced by zeros, so the answer has the same shape for everybody.
 */
import { addDays } from '../../../shared/days.ts';
import type { VisibilityEntityKey } from '../../../shared/permissions/visibilityEntities.ts';
import type { ServiceContext } from '../../context.ts';
import { now } from '../../db/time.ts';
import { maySee } from '../../may.ts';
import { IN_USE } from '../inventory/batches.ts';
import { OPEN_TICKET } from '../laundry/tickets.ts';
import { openInvoices } from '../quotes/quotes.ts';
import { OPEN_JOB } from '../repair/jobs.ts';
import {
  countRows,
  daysEnding,
  linesOn,
  owedByCustomers,
  owedToSuppliers,
  periodBefore,
  periodOf,
  refundsOf,
  saleHour,
  salesOn,
  stockPosition,
} from '../reports/businessFigures.ts';
import { select, selectOne, visibleTo } from '../reports/query.ts';
import type { Days, Period } from '../reports/records.ts';
import { CASHIER, CASHIER_NAME, during, lookUp, onDays, Sql, sql } from '../reports/sql.ts';
import { floor } from '../restaurant/floor.ts';
import { LATEST_FIRST } from '../sales/queries.ts';
import { clockDays, today } from '../settings/clock.ts';
import { enabledModules } from '../settings/modules.ts';
import { onlyOwner } from '../users/visibility.ts';
import type { DashboardSummary, SalesFigures, StockAlerts, WorkQueues } from './records.ts';

/** The figures of a period or of one day, over all branches. Without a signed-in person they are the whole business's. */
export function dashboardSummary(ctx: ServiceContext, range: Partial<Days> | string = {}): DashboardSummary {
  // A plain string is a single day: '2026-04-03' becomes both from and to. A partial range goes to
  // periodOf as it is.
  const period = periodOf(ctx, typeof range === 'string' ? { from: range, to: range } : range);
  // Null means that no single person's rows are singled out, so the scope is the whole business.
  const seesAll = onlyOwner(ctx, 'dashboard') === null;
  const seesProfit = maySee(ctx, 'reports.profit');
  const sales = salesFigures(ctx, period);
  // The count of low stock is split off because everybody gets it, while the rest, the value of
  // the stock, is blanked without both rights.
  const { low, ...stockValue } = stockPosition(ctx);
  // The order matters: both profit figures must follow the spread of the sales, which would
  // otherwise put the real amounts back over the zeros.
  return {
    date: period.to,
    period,
    previous_period: periodBefore(period),
    ...sales,
    gross_profit: seesProfit ? sales.gross_profit : 0,
    refunded_profit: seesProfit ? sales.refunded_profit : 0,
    expenses: expenseTotal(ctx, period),
    low_stock: low,
    ...expiringBatches(ctx),
    customer_balances: seesAll ? owedByCustomers(ctx) : { total: 0, customers: 0 },
    supplier_balances: seesAll ? owedToSuppliers(ctx) : { total: 0, suppliers: 0 },
    stock_value: seesAll && seesProfit ? stockValue : { cost: 0, retail: 0 },
    ...workQueues(ctx, period.to, seesAll),
    open_invoices: openInvoices(ctx, period.to),
    modules: enabledModules(ctx.db),
    scope: seesAll ? 'all' : 'own',
  };
}

function salesFigures(ctx: ServiceContext, period: Period): SalesFigures {
  // The plus keeps SQLite on the period's index, and off one that holds a person's sales of all years.
  const own = visibleTo(ctx, 'dashboard', '+s.user_id');
  // The filter on the person names the alias s, so each query that uses this must call the sales
  // table s. Passing other days, as for the previous period, keeps the same filter, so both sides
  // of a comparison cover the same people.
  const counted = (days: Days = period) => sql`${salesOn(days)} AND ${own}`;
  const days = clockDays(ctx, period);
  // TOTAL gives 0 where SUM would give NULL, so a period without sales shows zeros. Profit leaves
  // out tax: a total of 1150 with 150 tax and 600 cost yields 400. Lines without a product are
  // grouped by their name, and the top eight are chosen before product names are looked up, which
  // keeps the lookups to eight. Rounding the quantity hides binary noise such as 0.1 + 0.2. Recent
  // sales ignore the period but not the person. CROSS JOIN makes SQLite start from the filtered
  // sales instead of the payments.
  return {
    ...selectOne<
      Pick<SalesFigures, 'sales' | 'sales_previous' | 'transactions' | 'gross_profit' | 'discounts'>
    >(
      ctx,
      sql`SELECT TOTAL(total) AS sales, COUNT(*) AS transactions, TOTAL(discount_total) AS discounts,
        TOTAL(total - tax_total - cost_total) AS gross_profit,
        (SELECT TOTAL(total) FROM sales s WHERE ${counted(periodBefore(period))}) AS sales_previous
      FROM sales s WHERE ${counted()}`,
    ),
    ...refundsOf(ctx, sql`${during('r.created_at', days)} AND ${visibleTo(ctx, 'dashboard', 'r.user_id')}`),
    // A line may be called after the variant or a guest's share of the dish, or as the product was called then.
    top_products: select(
      ctx,
      sql`SELECT product_id, COALESCE(${lookUp('products', 'product_id')}, line_name) AS name, quantity, total
      FROM (
        SELECT i.product_id, i.name AS line_name, ROUND(TOTAL(i.quantity), 6) AS quantity, TOTAL(i.line_total) AS total
        FROM ${linesOn(period)} AND ${own} GROUP BY COALESCE(i.product_id, i.name) ORDER BY total DESC LIMIT 8
      ) ORDER BY total DESC`,
    ),
    recent_sales: select(
      ctx,
      sql`SELECT s.id, s.receipt_no, s.total, s.status, s.created_at, s.source, c.name AS customer_name,
        u.full_name AS cashier_name
      FROM sales s LEFT JOIN customers c ON c.id = s.customer_id LEFT JOIN users u ON u.id = s.user_id
      WHERE ${visibleTo(ctx, 'dashboard', 's.user_id')} ORDER BY ${new Sql(LATEST_FIRST)} LIMIT 8`,
    ),
    cashier_activity: select(
      ctx,
      sql`SELECT ${CASHIER_NAME} AS name, COUNT(*) AS transactions, TOTAL(s.total) AS total
      FROM sales s WHERE ${counted()} GROUP BY ${CASHIER} HAVING name IS NOT NULL ORDER BY 3 DESC LIMIT 6`,
    ),
    hourly: select(
      ctx,
      sql`SELECT ${saleHour(days)} AS hour, TOTAL(total) AS total, COUNT(*) AS count
      FROM sales s WHERE ${counted()} GROUP BY 1 ORDER BY 1`,
    ),
    weekly: select(
      ctx,
      sql`SELECT sale_date AS date, TOTAL(total) AS total, COUNT(*) AS count
      FROM sales s WHERE ${counted(period.days > 1 ? period : daysEnding(period.to, 14))} GROUP BY 1 ORDER BY 1`,
    ),
    payment_mix: select(
      ctx,
      sql`SELECT m.name, TOTAL(t.amount) AS total
      FROM sales s CROSS JOIN sale_payments t ON t.sale_id = s.id CROSS JOIN payment_methods m ON m.id = t.payment_method_id
      WHERE ${counted()} GROUP BY +m.id ORDER BY 2 DESC`,
    ),
  };
}

function expenseTotal(ctx: ServiceContext, period: Days): number {
  // An aggregate without GROUP BY gives one row even when nothing matches, so there is a total to
  // read, 0 for no expenses.
  return selectOne<{ total: number }>(
    ctx,
    sql`SELECT TOTAL(amount) AS total FROM expenses
    WHERE ${onDays('expense_date', period)} AND deleted_at IS NULL AND ${visibleTo(ctx, 'dashboard', 'user_id')}`,
  ).total;
}

/**
 * The window has no lower end, which is why expired batches count in both figures. On 2026-04-03
 * it reaches to 2026-05-03: a batch dated 2026-04-02 is expiring and expired, one dated 2026-04-03
 * only expiring. Dates are compared as text, so an empty one must be shut out, or it would sort
 * before today and count as expired.
 */
function expiringBatches(ctx: ServiceContext): Omit<StockAlerts, 'low_stock'> {
  return selectOne(
    ctx,
    sql`SELECT COUNT(*) AS expiring_soon, COUNT(*) FILTER (WHERE expiry_date < ${today(ctx)}) AS expired
    FROM product_batches b CROSS JOIN products p ON p.id = b.product_id
    WHERE ${new Sql(IN_USE)} AND b.quantity > 0 AND b.expiry_date <> '' AND b.expiry_date <= ${addDays(today(ctx), 30)}`,
  );
}

/** Somebody who doesn't see the whole business sees as many here as on the page of that work. */
function workQueues(ctx: ServiceContext, day: string, seesAll: boolean): WorkQueues {
  // Whoever sees everything skips the test of ownership but not that of deletion. The column
  // deleted_at has no alias here, so a query that uses this must read from just one table that has
  // it.
  const live = (entity: VisibilityEntityKey, owner: string, options?: { orUnowned: boolean }) =>
    seesAll ? sql`deleted_at IS NULL` : sql`deleted_at IS NULL AND ${visibleTo(ctx, entity, owner, options)}`;
  // Some counts overlap on purpose of their filters: a ready laundry ticket past its time is in
  // ready and in overdue, and a repair awaiting approval is also open. Tables and kitchen tickets
  // are counted for the whole restaurant, whoever asks. Appointments go by the period's last day,
  // so for a past period their figure named today belongs to that day.
  return {
    restaurant: {
      open_tables: floor(ctx).tables.filter((table) => table.status !== 'available').length,
      // The first test lets SQLite use the index of open tickets.
      kitchen_queue: countRows(
        ctx,
        sql`kitchen_tickets k JOIN restaurant_orders o ON o.id = k.order_id
          WHERE k.status <> 'completed' AND k.status IN ('new', 'preparing') AND o.status <> 'cancelled'`,
      ),
    },
    laundry: selectOne(
      ctx,
      sql`SELECT COUNT(*) FILTER (WHERE status <> 'ready') AS in_progress, COUNT(*) FILTER (WHERE status = 'ready') AS ready,
        COUNT(*) FILTER (WHERE expected_at < ${now()}) AS overdue
      FROM laundry_tickets w WHERE ${new Sql(OPEN_TICKET)} AND ${live('laundry', 'user_id')}`,
    ),
    repair: selectOne(
      ctx,
      sql`SELECT COUNT(*) FILTER (WHERE status <> 'ready') AS open, COUNT(*) FILTER (WHERE status = 'ready') AS ready,
        COUNT(*) FILTER (WHERE status = 'awaiting_approval') AS awaiting_approval
      FROM repair_jobs w WHERE ${new Sql(OPEN_JOB)} AND ${live('repair', 'technician_id', { orUnowned: true })}`,
    ),
    deliveries: selectOne(
      ctx,
      sql`SELECT COUNT(*) FILTER (WHERE status = 'pending') AS pending, COUNT(*) FILTER (WHERE status = 'out') AS out,
        COUNT(*) FILTER (WHERE status = 'failed') AS failed
      FROM deliveries WHERE status IN ('pending', 'out', 'failed') AND ${live('delivery', 'user_id')}`,
    ),
    appointments: selectOne(
      ctx,
      sql`SELECT COUNT(*) AS today, COUNT(*) FILTER (WHERE status = 'booked') AS waiting FROM appointments
      WHERE ${onDays('starts_at', { from: day, to: day })} AND status IN ('booked', 'arrived', 'done')
        AND ${live('appointment', 'staff_user_id', { orUnowned: true })}`,
    ),
    pending_transfers: countRows(
      ctx,
      sql`stock_transfers WHERE status IN ('draft', 'dispatched') AND ${live('stock', 'user_id')}`,
    ),
    pending_purchases: countRows(
      ctx,
      sql`purchase_orders WHERE status IN ('draft', 'approved', 'ordered', 'partially_received') AND ${live('purchase', 'user_id')}`,
    ),
  };
}
