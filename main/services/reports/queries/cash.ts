/** Money taken and spent: payments, expenses, shifts and the drawer. */

import type { CashShift } from '../../cash/records.ts';
import { type Drawer, drawerFigures, MOVED_AT } from '../../cash/report.ts';
import { PAYMENT_SOURCES, type PaymentColumn } from '../../receivables/paymentSources.ts';
import { type ReportQueries, type RunParams, select } from '../query.ts';
import { during, joinSql, lookUp, onDays, optional, pinned, Sql, sql, userName } from '../sql.ts';

/** The rows of the Payments page, without the payments of voided sales. `each` finishes the query of one source. */
function payments(q: RunParams, names: readonly PaymentColumn[], each: (rows: Sql) => Sql): Sql {
  const sources = PAYMENT_SOURCES.map(({ columns, included, ofCustomer, byCustomer, byDate }) => {
    // Each source is asked for the same names in the same order, as UNION ALL matches columns by
    // position and not by name.
    const list = names.map((name) => `${columns[name]} AS ${name}`).join(', ');
    // A given customer switches the source to its byCustomer tables, otherwise byDate is read; the
    // conditions below are the same for both.
    const table = q.customerId === undefined ? byDate : byCustomer;
    return each(sql`${new Sql(`SELECT ${list} FROM ${table} WHERE ${included} AND ${columns.status} <> 'voided'`)}
      AND ${during('p.created_at', q)} ${optional(
        [ofCustomer, q.customerId],
        [`${columns.branch_id} = ?`, q.branchId],
        [`${columns.user_id} = ?`, q.userId],
        [`${columns.payment_method_id} = ?`, q.paymentMethodId],
      )}`);
  });
  // A plain UNION would merge equal rows: two cash payments of 500 have the same kind, method and
  // amount in payments_received, and one would be lost from the totals.
  return joinSql(sources, ' UNION ALL ');
}

export const cashQueries: ReportQueries = {
  // The rows pass through without a limit, since the sums need all of them. Refunds come as
  // negative amounts: 500 taken on sales and 200 given back show as on_sales 500, refunded 200 and
  // amount 300. Payments without a method form one group, Not recorded.
  payments_received: (ctx, q) =>
    select(
      ctx,
      sql`SELECT payment_method_id,
        COALESCE(${lookUp('payment_methods', 'payment_method_id')}, 'Not recorded') AS method,
        TOTAL(amount) FILTER (WHERE kind = 'sale') AS on_sales,
        TOTAL(amount) FILTER (WHERE kind = 'account') AS on_account,
        TOTAL(-amount) FILTER (WHERE kind = 'refund') AS refunded, SUM(amount) AS amount
      FROM (${payments(q, ['kind', 'payment_method_id', 'amount'], (rows) => rows)})
      GROUP BY payment_method_id ORDER BY amount DESC`,
    ),

  payments_list(ctx, q) {
    const names = [
      'created_at',
      'kind',
      'document_no',
      'customer_name',
      'method',
      'reference',
      'cashier_name',
      'amount',
    ] as const;
    // Cuts each source to its newest rows before they are put together: with a limit of 50, the 50
    // newest of all must be among the 50 newest of each. The outer SELECT is needed because SQLite
    // takes no ORDER BY or LIMIT directly on one part of a UNION ALL.
    const newest = (rows: Sql) => sql`SELECT * FROM (${rows} ORDER BY p.created_at DESC LIMIT ${q.limit})`;
    return select(
      ctx,
      sql`SELECT created_at, document_no, method, reference, amount, cashier_name AS user_name,
        CASE kind WHEN 'sale' THEN 'Sale' WHEN 'account' THEN 'On account' ELSE 'Refund' END AS kind,
        COALESCE(customer_name, 'Walk-in') AS customer
      FROM (${payments(q, names, newest)}) ORDER BY created_at DESC LIMIT ${q.limit}`,
    );
  },

  // The id breaks ties between expenses of the same day, so the limit cuts the list at the same
  // place each time.
  expenses: (ctx, q) =>
    select(
      ctx,
      sql`SELECT e.expense_date, e.reference_no, ${lookUp('expense_categories', 'e.category_id')} AS category,
        e.description, ${lookUp('payment_methods', 'e.payment_method_id')} AS method,
        ${userName('e.user_id')} AS user_name, e.amount
      FROM expenses e WHERE ${onDays('e.expense_date', q)} AND e.deleted_at IS NULL ${optional(
        ['e.branch_id = ?', q.branchId],
        ['e.user_id = ?', q.userId],
        ['e.payment_method_id = ?', q.paymentMethodId],
        ['e.category_id = ?', q.expenseCategoryId],
      )} ORDER BY e.expense_date DESC, e.id DESC LIMIT ${q.limit}`,
    ),

  /** A closed shift shows the figures that it was closed with, an open one what its drawer should hold now. */
  shift_summary: (ctx, q) =>
    select<Drawer & Pick<CashShift, 'closed_at' | 'expected_cash'>>(
      ctx,
      sql`WITH shifts AS (
        SELECT * FROM cash_shifts WHERE ${during('opened_at', q)} AND deleted_at IS NULL
          ${optional(['branch_id = ?', q.branchId], ['user_id = ?', q.userId])}
        ORDER BY opened_at DESC LIMIT ${q.limit}
      )
      SELECT h.id, h.opened_at, h.closed_at, ${userName('h.user_id')} AS cashier, COUNT(s.id) AS transactions,
        TOTAL(s.total) AS net, h.opening_float, h.cash_in, h.cash_out, h.cash_refunded, h.expected_cash, h.actual_cash, h.difference
      FROM shifts h LEFT JOIN sales s ON s.shift_id = h.id AND s.status <> 'voided'
      GROUP BY h.id ORDER BY h.opened_at DESC`,
    ).map((shift) => ({
      ...shift,
      shift_id: shift.id,
      expected_cash: shift.closed_at ? shift.expected_cash : drawerFigures(ctx, shift).expectedCash,
    })),

  // A float or cash_in fills the cash_in column, and every other kind goes to cash_out with its
  // amount as stored. The filters for branch and user look at the shift, while user_name comes
  // from the movement itself, so the two can be different people.
  cash_movement: (ctx, q) =>
    select(
      ctx,
      sql`SELECT ${new Sql(MOVED_AT)} AS created_at, m.kind, m.reason, ${userName('m.user_id')} AS user_name,
        iif(m.kind IN ('float', 'cash_in'), m.amount, NULL) AS cash_in,
        iif(m.kind IN ('float', 'cash_in'), NULL, m.amount) AS cash_out
      FROM cash_movements m JOIN cash_shifts s ON s.id = m.shift_id
      WHERE ${pinned('m.shift_id = ?', q.shiftId, during(MOVED_AT, q))}
        ${optional(['s.branch_id = ?', q.branchId], ['s.user_id = ?', q.userId])}
      ORDER BY m.id DESC LIMIT ${q.limit}`,
    ),
};
