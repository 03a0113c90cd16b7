/** What customers owe, and what is owed to suppliers. */

import { addDays, daysBetween } from '../../../../shared/days.ts';
import { ageBalances } from '../../../../shared/receivables/credit.ts';
import {
  CHARGED_BY_SALE,
  consignedDebts,
  PAID_LATER,
  REPORTS_BY_DAY,
  TAKEN_OFF_BY_RETURN,
} from '../../../db/documentSums.ts';
import { findRow } from '../../../db/rows.ts';
import { openingDebts } from '../../customers/openingDebt.ts';
import { owedByOrder } from '../../purchasing/owedByOrder.ts';
import { today } from '../../settings/clock.ts';
import { type ReportQueries, type RunParams, select, sum } from '../query.ts';
import { customerName, localDay, optional, Sql, sql } from '../sql.ts';
import { voidDay } from './conditions.ts';

const UNPAID = sql`s.balance_due > 0 AND s.status <> 'voided'`;

function daysOverdue(due: string | null, day: string): number {
  return due ? Math.max(daysBetween(due, day), 0) : 0;
}

/**
 * Every document that changed the customer's balance. What was paid at the till never touched it. A sale that was voided
 * on a later day stays, since the customer may have a statement with it, and the ledger has it until then. An online order
 * that was changed has a new sale since that day, which its earlier payment counts for from then on.
 */
function customerEntries(id: number, q: RunParams): Sql {
  const dayOfRow = localDay('created_at', q);
  const charged = new Sql(CHARGED_BY_SALE);
  const voidedLater = sql`s.status = 'voided' AND ${voidDay(q)} > s.sale_date`;
  const counted = sql`s.customer_id = ${id} AND (s.status <> 'voided' OR ${voidedLater})`;
  const paidLater = sql`sale_payments p WHERE p.sale_id = s.id AND ${new Sql(PAID_LATER)}`;
  return sql`SELECT s.created_at AS at, s.sale_date AS date, 'Sale' AS kind, s.receipt_no AS reference, ${charged} AS amount
    FROM sales s WHERE ${counted}
    UNION ALL SELECT p.created_at, MAX(s.sale_date, ${localDay('p.created_at', q)}), 'Payment', s.receipt_no, -p.amount
    FROM sales s JOIN ${paidLater} AND ${counted}
    UNION ALL SELECT s.voided_at, ${voidDay(q)}, 'Sale voided', s.receipt_no,
      (SELECT TOTAL(amount) FROM ${paidLater}) - (${charged})
    FROM sales s WHERE s.customer_id = ${id} AND ${voidedLater}
    UNION ALL SELECT r.created_at, ${localDay('r.created_at', q)}, 'Return', r.return_no,
      -(${new Sql(TAKEN_OFF_BY_RETURN)})
    FROM sales s JOIN sale_returns r ON r.sale_id = s.id LEFT JOIN payment_methods m ON m.id = r.refund_method_id
    WHERE s.customer_id = ${id}
    UNION ALL SELECT created_at, ${dayOfRow}, CASE WHEN is_opening THEN 'Brought forward' WHEN amount < 0 THEN 'Payment reversed' ELSE 'Payment' END,
      receipt_no, -amount
    FROM customer_payments WHERE customer_id = ${id}
    UNION ALL SELECT created_at, ${dayOfRow}, 'Consignment', consignment_no, SUM(amount)
    FROM (${new Sql(consignedDebts('?', REPORTS_BY_DAY), [id])}) GROUP BY consignment_no, created_at`;
}

/**
 * On the days on which the ledger has them: a delivery that is entered late changes no balance of an earlier month. The
 * supplier's own statement lists their invoices.
 */
function supplierEntries(id: number, q: RunParams): Sql {
  const dayOfRow = localDay('created_at', q);
  const delivery = sql`'Delivery' AS kind, CONCAT_WS(' · ', g.grn_number, g.supplier_invoice_no) AS reference`;
  const deliveries = sql`purchase_orders o CROSS JOIN goods_receipts g ON g.purchase_order_id = o.id`;
  // What was counted before its paper was entered is owed from the count on.
  const countedBefore = (document: Sql, type: string) => sql`CROSS JOIN journal_entries e
    ON e.reference_type = ${type} AND e.reference_id = ${document} CROSS JOIN journal_lines l ON l.entry_id = e.id AND l.posted_as = '2000'`;
  return sql`SELECT MAX(at) AS at, date, kind, reference, SUM(amount) AS amount FROM (
      SELECT g.created_at AS at, ${localDay('g.created_at', q)} AS date, ${delivery}, g.total AS amount
      FROM ${deliveries} WHERE o.supplier_id = ${id}
      UNION ALL SELECT e.created_at, e.entry_date, ${delivery}, l.credit - l.debit
      FROM ${deliveries} ${countedBefore(sql`g.id`, 'late_goods_receipt')} WHERE o.supplier_id = ${id}
      UNION ALL SELECT created_at, ${dayOfRow},
        CASE WHEN adds_costs THEN iif(total < 0, 'Later bill', 'Credit note') WHEN corrects_prices THEN 'Price correction' ELSE 'Return' END,
        CONCAT_WS(' · ', return_no, iif(corrects_prices, reason, NULL)), -total
      FROM supplier_returns WHERE supplier_id = ${id}
      UNION ALL SELECT e.created_at, e.entry_date, 'Return', r.return_no, l.credit - l.debit
      FROM supplier_returns r ${countedBefore(sql`r.id`, 'late_supplier_return')} WHERE r.supplier_id = ${id}
    ) GROUP BY reference, date
    UNION ALL SELECT created_at, ${dayOfRow}, CASE WHEN voids_uuid IS NOT NULL THEN 'Payment reversed' WHEN amount < 0 THEN 'Refund' ELSE 'Payment' END,
      reference, discount - amount
    FROM supplier_payments WHERE supplier_id = ${id} AND amount <> discount
    UNION ALL SELECT created_at, ${dayOfRow}, 'Discount', reference, -discount
    FROM supplier_payments WHERE supplier_id = ${id} AND discount <> 0
    UNION ALL SELECT COALESCE(bounced_at, cancelled_at), ${localDay('COALESCE(bounced_at, cancelled_at)', q)},
      'Cheque not paid', cheque_no, amount
    FROM cheques
    WHERE supplier_id = ${id} AND direction = 'issued' AND purpose = 'account' AND status IN ('bounced', 'cancelled')
    UNION ALL SELECT created_at, purchase_date, 'Equipment', name, on_account
    FROM fixed_assets WHERE supplier_id = ${id}`;
}

/** The oldest delivery of an order that is not paid in full. Each is due in its own time, with what its invoice said otherwise. */
const OWED_SINCE = sql`COALESCE((
  SELECT MIN(day) FROM (
    SELECT day, SUM(total) OVER (ORDER BY day DESC, id DESC) - total AS later FROM (
      SELECT id, COALESCE(received_on, SUBSTR(created_at, 1, 10)) AS day, total - (
        SELECT TOTAL(i.line_total) FROM supplier_returns r CROSS JOIN supplier_return_items i ON i.return_id = r.id
        WHERE r.purchase_order_id = o.id AND +r.supplier_id = u.id AND i.goods_receipt_id = g.id) AS total
      FROM goods_receipts g WHERE purchase_order_id = o.id AND o.supplier_id = u.id))
  WHERE later < unpaid.owed), unpaid.delivered_on)`;

export const accountQueries: ReportQueries = {
  // Who has credit is listed too, also once they are deleted: the ledger has what is owed less all of that.
  receivables(ctx, q) {
    const accounts = select<{ customer_id: number; balance: number; open: string }>(
      ctx,
      sql`SELECT c.id AS customer_id, c.name AS customer, c.phone,
        MAX(c.account_balance, 0) AS balance, MAX(-c.account_balance, 0) AS in_credit, c.credit_limit,
        (SELECT json_group_array(json_object('sale_date', s.sale_date, 'balance_due', s.balance_due))
         FROM sales s WHERE s.customer_id = c.id AND ${UNPAID}) AS open
      FROM customers c WHERE c.id IN (
        SELECT id FROM customers WHERE account_balance <> 0 ${optional(['id = ?', q.customerId])}
        ORDER BY account_balance DESC LIMIT ${q.limit}
      ) ORDER BY c.account_balance DESC`,
    );
    const before = openingDebts(
      ctx,
      accounts.map(({ customer_id }) => customer_id),
    );
    return accounts.map(({ open, ...row }) => ({
      ...row,
      ...ageBalances(JSON.parse(open), row.balance, today(ctx), before.get(row.customer_id)),
    }));
  },

  // As on a statement, the totals leave out what came back: what was paid and what is owed add up to them.
  customer_invoices: (ctx, q) =>
    select<{ due_date: string | null }>(
      ctx,
      sql`SELECT s.id AS sale_id, s.sale_date, s.receipt_no,
        ${customerName('s.customer_id')} AS customer, s.due_date,
        s.paid_total + s.balance_due AS total, s.paid_total AS paid, s.balance_due
      FROM sales s INDEXED BY idx_sales_open WHERE ${UNPAID}
        ${optional(['s.branch_id = ?', q.branchId], ['s.user_id = ?', q.userId], ['s.customer_id = ?', q.customerId])}
      ORDER BY s.sale_date, s.id LIMIT ${q.limit}`,
    ).map((row) => ({ ...row, days_overdue: daysOverdue(row.due_date, today(ctx)) })),

  contact_statement(ctx, q) {
    const { customerId, supplierId, from, to, limit } = q;
    const source = customerId ? customerEntries(customerId, q) : supplierId && supplierEntries(supplierId, q);
    if (!source) return [];
    const entries = select<{ date: string; kind: string; amount: number }>(
      ctx,
      sql`SELECT date, kind, reference, amount FROM (${source}) WHERE amount <> 0 AND date <= ${to} ORDER BY date, at, amount DESC, reference`,
    );
    const opening = sum(
      entries.filter(({ date }) => date < from),
      'amount',
    );
    let balance = opening;
    const rows = entries
      .filter(({ date }) => date >= from)
      .map(({ amount, ...entry }) => {
        balance += amount;
        return {
          ...entry,
          charged: amount > 0 ? amount : null,
          settled: amount < 0 ? -amount : null,
          balance,
        };
      });
    // A period without entries still says what is owed.
    if (opening !== 0 || rows.length === 0)
      rows.unshift({ date: from, kind: 'Brought forward', charged: null, settled: null, balance: opening });
    const party = customerId ? findRow(ctx, 'customers', customerId) : findRow(ctx, 'suppliers', supplierId!);
    const account = party?.name ?? null;
    return { rows: rows.slice(0, limit), meta: { account, opening, closing: sum(entries, 'amount') } };
  },

  supplier_balances: (ctx, q) =>
    select(
      ctx,
      sql`SELECT id AS supplier_id, name AS supplier_name, phone, credit_days, balance
      FROM suppliers WHERE balance <> 0 AND deleted_at IS NULL ${optional(['id = ?', q.supplierId])}
      ORDER BY balance DESC LIMIT ${q.limit}`,
    ),

  payables: (ctx, q) =>
    select<{ owed_since: string; credit_days: number }>(
      ctx,
      sql`SELECT o.id AS purchase_order_id, o.order_date, o.po_number, u.name AS supplier_name, u.credit_days,
        ${OWED_SINCE} AS owed_since, unpaid.delivered_value, unpaid.owed AS balance_due
      FROM (${new Sql(owedByOrder('u.id = IFNULL(?, u.id)'), [q.supplierId ?? null])}) unpaid
      JOIN purchase_orders o ON o.id = unpaid.id JOIN suppliers u ON u.id = unpaid.supplier_id
      WHERE TRUE ${optional(['o.branch_id = ?', q.branchId], ['o.user_id = ?', q.userId])}
      ORDER BY owed_since, o.id LIMIT ${q.limit}`,
    ).map(({ owed_since, credit_days, ...row }) => {
      const due_date = addDays(owed_since, credit_days);
      return { ...row, due_date, days_overdue: daysOverdue(due_date, today(ctx)) };
    }),
};
