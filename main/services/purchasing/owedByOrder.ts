/** A carrier's bill for the same goods is owed to the carrier. The plus keeps SQLite off all that the supplier ever credited. */
const CREDITED = `(SELECT COALESCE(SUM(total), 0) FROM supplier_returns
  WHERE purchase_order_id = o.id AND +supplier_id = o.supplier_id)`;

/**
 * SQL for what the business still owes for each delivered order, of the suppliers `u` that meet the condition. A payment on
 * account names no order and settles the oldest ones, so a supplier's balance is laid on their newest open orders. What
 * is left of it is owed for goods that were settled, and paid back since: by the supplier, or by a cheque that bounced. Ids
 * would put the orders of one day in another order on each computer. What a carrier billed for an order is a debt beside it.
 */
export const owedByOrder = (suppliers: string) => `
  WITH owing AS (SELECT * FROM suppliers u WHERE u.balance > 0 AND u.deleted_at IS NULL AND ${suppliers}),
  delivered AS MATERIALIZED (
    SELECT o.id, o.uuid, o.created_at, o.supplier_id, u.balance, SUM(g.total) AS delivered_value,
      MAX(COALESCE(g.received_on, SUBSTR(g.created_at, 1, 10))) AS delivered_on,
      o.paid_total + ${CREDITED} AS settled
    FROM owing u JOIN purchase_orders o ON o.supplier_id = u.id JOIN goods_receipts g ON g.purchase_order_id = o.id
    GROUP BY o.id
    UNION ALL SELECT o.id, o.uuid, o.created_at, r.supplier_id, u.balance, TOTAL(-r.total) FILTER (WHERE r.total < 0),
      MAX(SUBSTR(r.created_at, 1, 10)) FILTER (WHERE r.total < 0), TOTAL(r.total) FILTER (WHERE r.total > 0)
    FROM owing u JOIN supplier_returns r ON r.supplier_id = u.id
    JOIN purchase_orders o ON o.id = r.purchase_order_id AND o.supplier_id <> u.id GROUP BY o.id, u.id
  ), parts AS (
    SELECT *, 0 AS was_settled, MAX(delivered_value - settled, 0) AS part, balance AS left_to_pay FROM delivered
    UNION ALL SELECT *, 1, MAX(0, MIN(delivered_value, settled)),
      balance - (SELECT COALESCE(SUM(on_account), 0) FROM fixed_assets a WHERE a.supplier_id = delivered.supplier_id)
    FROM delivered
  ), laid AS (
    SELECT *, MAX(0, MIN(part, left_to_pay + part - SUM(part) OVER (PARTITION BY supplier_id
      ORDER BY was_settled, delivered_on DESC, created_at DESC, uuid DESC))) AS share FROM parts
  )
  SELECT id, supplier_id, delivered_on, delivered_value, SUM(share) AS owed FROM laid WHERE share > 0 GROUP BY id, supplier_id`;

/**
 * SQL for the purchase orders `o`, each with what was paid for it, by its number or on account, and what is still owed. The
 * condition on the suppliers `u` only saves time.
 */
export const ordersWithPayments = (suppliers = 'TRUE') => `(
  SELECT o.*, COALESCE(unpaid.owed, 0) AS owed,
    MAX(o.paid_total, (SELECT COALESCE(SUM(total), 0) FROM goods_receipts WHERE purchase_order_id = o.id)
      - ${CREDITED}
      - COALESCE(unpaid.owed, 0)) AS paid
  FROM purchase_orders o LEFT JOIN (${owedByOrder(suppliers)}) unpaid
    ON unpaid.id = o.id AND unpaid.supplier_id = o.supplier_id) o`;
