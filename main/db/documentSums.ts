import { TIER_STEPS } from '../../shared/customers/loyalty.ts';
import { OF_AN_ACT } from './sameAct.ts';

/**
 * SQL for the figures that follow from documents: every computer works them out from those that it has. `own` is the row
 * that has the figure.
 */

export const SALE_STATUS = `CASE WHEN own.status = 'voided' THEN 'voided'
  WHEN NOT EXISTS (SELECT 1 FROM sale_returns WHERE sale_id = own.id) THEN 'completed'
  WHEN EXISTS (SELECT 1 FROM sale_items WHERE sale_id = own.id AND returned_quantity < quantity) THEN 'partially_refunded'
  ELSE 'refunded' END`;
const MONEY_PAID = `(SELECT TOTAL(amount) FROM sale_payments WHERE sale_id = own.id)
  + (SELECT TOTAL(amount) FROM customer_payment_allocations WHERE sale_id = own.id)`;
/**
 * A return first lowers what its sale owes; only the rest is paid out. What two returns of the same goods took off it was charged
 * once more (`creditedTwice.ts`).
 */
export const TAKEN_OFF = `MAX(0, (SELECT TOTAL(refund_total - payout) FROM sale_returns WHERE sale_id = own.id)
  + (SELECT TOTAL(amount) FROM customer_payments WHERE sale_id = own.id AND amount < 0))`;
/** What a sale owes before credit is set off. */
const MONEY_DUE = `iif(own.status = 'voided', 0, MAX(0, own.total - (${MONEY_PAID}) - ${TAKEN_OFF}))`;
export const SALE_PAID = `${MONEY_PAID} + own.credit_used`;
export const SALE_DUE = `${MONEY_DUE} - own.credit_used`;
export const RETURNED = `(SELECT ROUND(TOTAL(i.quantity), 6) FROM sale_returns r JOIN sale_return_items i ON i.return_id = r.id
  WHERE r.sale_id = own.sale_id AND i.sale_item_id = own.id)`;

/**
 * What the line `l` of the return `r` brought back of `whole`, a figure of its sale line `i`, where the return itself says
 * `back`. Two computers that worked apart may both have taken the same goods back, or one has voided the sale: what was
 * sold is undone only once.
 */
export const backOnce = (back: 'amount' | 'tax_amount', whole: 'line_total' | 'tax_amount') =>
  `CASE WHEN (SELECT status FROM sales WHERE id = r.sale_id) = 'voided' THEN 0 ELSE ${returnedOnce(back, whole)} END`;

/** The same for a sale that was not voided by then. */
export const returnedOnce = (back: 'amount' | 'tax_amount', whole: 'line_total' | 'tax_amount') => {
  const left = `i.${whole} - (SELECT TOTAL(e.${back}) FROM sale_returns o CROSS JOIN sale_return_items e ON e.return_id = o.id
    WHERE o.sale_id = r.sale_id AND e.sale_item_id = i.id AND (o.created_at, o.uuid, e.id) < (r.created_at, r.uuid, l.id))`;
  return `CASE WHEN i.returned_quantity <= i.quantity THEN l.${back}
    WHEN i.${whole} < 0 THEN MAX(l.${back}, MIN(0, ${left})) ELSE MIN(l.${back}, MAX(0, ${left})) END`;
};

/** With the payments below 0 by which the return gave a deposit back to its work, where `counted` says so. */
const takenOff = (
  counted: string,
) => `r.refund_total - iif(m.kind = 'credit', 0, COALESCE(r.payout, r.refund_total))
  + iif(${counted}, (SELECT TOTAL(amount) FROM sale_payments WHERE sale_id = s.id AND created_at = r.created_at), 0)`;
/**
 * What a return `r` by the method `m` took off the customer's account. What is paid out "on account" lowers it too, and
 * a deposit that went back to its work doesn't: that is among the sale's payments, unless another computer voided it.
 */
const OFF_ACCOUNT = takenOff(`s.status = 'voided'`);
/** Whether the payment `p` is of an online order `s` that had come in unpaid. */
export const PAID_LATER = `s.source IS 'woocommerce' AND p.created_at > s.created_at`;
/**
 * The same account as it was on each day: the sale keeps the deposit that it had counted until the return, and an online
 * order is owed until it was paid.
 */
export const CHARGED_BY_SALE = `s.total - (SELECT TOTAL(amount) FROM sale_payments p WHERE sale_id = s.id AND NOT (${PAID_LATER})
  AND NOT (created_at > s.created_at AND created_at IN (SELECT created_at FROM sale_returns WHERE sale_id = s.id)))`;
export const TAKEN_OFF_BY_RETURN = takenOff(`s.status = 'voided' OR r.created_at > s.created_at`);
/**
 * Whether the payment `p` of the sale `s` says what became of a deposit. The void of a sale has undone its payments, but
 * not those that returns on another computer took off it.
 */
export const COUNTS_DEPOSIT = `(s.status <> 'voided'
  OR EXISTS (SELECT 1 FROM sale_returns WHERE sale_id = s.id AND created_at = p.created_at))`;

export const ACCOUNT_BALANCE = `(SELECT TOTAL(total) FROM sales WHERE customer_id = own.id AND status <> 'voided')
  - (SELECT TOTAL(p.amount) FROM sales s JOIN sale_payments p ON p.sale_id = s.id
     WHERE s.customer_id = own.id AND s.status <> 'voided')
  - (SELECT TOTAL(${OFF_ACCOUNT}) FROM sales s
     JOIN sale_returns r ON r.sale_id = s.id LEFT JOIN payment_methods m ON m.id = r.refund_method_id
     WHERE s.customer_id = own.id)
  - (SELECT TOTAL(amount) FROM customer_payments WHERE customer_id = own.id)
  + (SELECT TOTAL(ROUND(l.qty_sold * l.unit_price)) FROM consignments c
     JOIN consignment_lines l ON l.consignment_id = c.id WHERE c.partner_customer_id = own.id)`;

const STANDING_REPORTS = 'SELECT * FROM consignment_reports WHERE taken_back_at IS NULL';
/** Each report on its day, and on a later one its reversal. */
export const REPORTS_BY_DAY = `SELECT consignment_id, line_id, sold, created_at, uuid FROM consignment_reports
  UNION ALL SELECT consignment_id, line_id, -sold, taken_back_at, uuid FROM consignment_reports
  WHERE taken_back_at IS NOT NULL`;

/**
 * What these customers owe for each line that they reported as sold. It comes from the line's running total, so that
 * the charges for fractions add up to its value.
 */
export const consignedDebts = (customerIds: string, reports = STANDING_REPORTS) => `
  SELECT customer_id, consignment_no, created_at, uuid,
    ROUND(ROUND(sold_by_then, 6) * price) - ROUND(ROUND(sold_by_then - sold, 6) * price) AS amount
  FROM (
    SELECT c.partner_customer_id AS customer_id, c.consignment_no, r.created_at, r.uuid, l.unit_price AS price, r.sold,
      SUM(r.sold) OVER (PARTITION BY r.line_id ORDER BY r.created_at, r.uuid) AS sold_by_then
    FROM consignments c JOIN (${reports}) r ON r.consignment_id = c.id JOIN consignment_lines l ON l.id = r.line_id
    WHERE c.partner_customer_id IN (${customerIds})
  )`;

/**
 * What each sale of the customers in `ids` gets of the credit on its account. Credit pays the oldest debt first, and
 * what a partner has sold of a consignment is a debt like a sale. So the sales that still owe never owe more than the
 * account does, and a later debt takes nothing from one that is paid. Customers who have no credit are left out.
 */
export const CREDIT_USED = `
  WITH account AS MATERIALIZED (
    SELECT id, account_balance AS balance FROM customers AS c WHERE is_walk_in = 0 AND id IN ids AND (
      balance <> (SELECT TOTAL(balance_due) FROM sales WHERE customer_id = c.id AND balance_due > 0 AND status <> 'voided')
      OR EXISTS (SELECT 1 FROM sales WHERE customer_id = c.id AND credit_used > 0)
      OR EXISTS (SELECT 1 FROM consignments WHERE partner_customer_id = c.id))
  ), debt AS MATERIALIZED (
    SELECT id, customer_id, created_at, uuid, ${MONEY_PAID} AS paid, ${MONEY_DUE} AS due FROM sales AS own
    WHERE customer_id IN (SELECT id FROM account)
    UNION ALL SELECT NULL, customer_id, created_at, uuid, 0, amount FROM (${consignedDebts('SELECT id FROM account')})
  )
  SELECT id, paid, due, MAX(0, MIN(due, credit - older)) AS used FROM (
    SELECT debt.*, SUM(due) OVER (PARTITION BY customer_id ORDER BY created_at, uuid) - due AS older,
      SUM(due) OVER (PARTITION BY customer_id) - balance AS credit
    FROM debt JOIN account ON account.id = customer_id
  ) WHERE id IS NOT NULL`;

/**
 * Sales and returns keep their own points, so that they arrive even where the server takes no movements of points. Two
 * computers may both have returned the same goods: no more points come back of a sale than it had.
 */
const pointsOf = (sold: string, returned: string, adjusted: string) =>
  `(SELECT TOTAL(${sold}) FROM sales WHERE customer_id = own.id AND status <> 'voided')
  + (SELECT TOTAL(${returned}) FROM (
    SELECT MIN(s.points_redeemed, SUM(r.points_given)) AS given, MIN(s.points_earned, SUM(r.points_taken)) AS taken
    FROM sales s JOIN sale_returns r ON r.sale_id = s.id
    WHERE s.customer_id = own.id AND s.status <> 'voided' GROUP BY s.id))
  + (SELECT TOTAL(${adjusted}) FROM loyalty_transactions WHERE customer_id = own.id AND reference_type IS NULL)`;
export const POINTS = pointsOf('points_earned - points_redeemed', 'given - taken', 'points');
export const LIFETIME_POINTS = pointsOf('points_earned', '-taken', 'MAX(points, 0)');
export const TIER = `CASE ${TIER_STEPS.map(
  ({ tier, from }) => `WHEN ${LIFETIME_POINTS} >= ${from} THEN '${tier}'`,
)
  .reverse()
  .join(' ')}
  WHEN ${LIFETIME_POINTS} > 0 THEN 'standard' ELSE own.tier END`;

/** What a purchase owes its supplier. It is still owed once the accounts were cleared, so its record keeps it. */
export const postedBy = (type: string, column: string) =>
  `COALESCE((SELECT SUM(l.credit) FROM journal_entries e CROSS JOIN journal_lines l ON l.entry_id = e.id
    WHERE e.reference_type = '${type}' AND e.reference_id = own.id AND l.posted_as = '2000'), own.${column})`;
export const entriesOf = (type: string) =>
  `SELECT reference_id FROM journal_entries WHERE +reference_type = '${type}' AND id IN ids`;

/** A cheque on account is a payment. Equipment that was bought on account is owed too. */
export const SUPPLIER_BALANCE = `(SELECT TOTAL(g.total) FROM purchase_orders o CROSS JOIN goods_receipts g ON g.purchase_order_id = o.id
     WHERE o.supplier_id = own.id)
  - (SELECT TOTAL(total) FROM supplier_returns WHERE supplier_id = own.id)
  - (SELECT TOTAL(amount) FROM supplier_payments WHERE supplier_id = own.id)
  + (SELECT TOTAL(amount) FROM cheques WHERE supplier_id = own.id AND direction = 'issued' AND purpose = 'account'
     AND status IN ('bounced', 'cancelled'))
  + (SELECT TOTAL(on_account) FROM fixed_assets WHERE supplier_id = own.id)`;
export const ORDER_PAID = '(SELECT TOTAL(amount) FROM supplier_payments WHERE purchase_order_id = own.id)';
/** Goods that have arrived say more than any other state. */
export const ORDER_STATUS = `CASE WHEN NOT EXISTS (SELECT 1 FROM goods_receipts WHERE purchase_order_id = own.id) THEN own.status
  WHEN NOT own.closed AND EXISTS (SELECT 1 FROM purchase_order_items WHERE purchase_order_id = own.id
    AND ROUND(quantity - received_quantity, 6) > 0) THEN 'partially_received'
  ELSE 'received' END`;
/** Without what the program took back, because two computers had received the same goods: the order still waits for others. */
export const RECEIVED = `ROUND((SELECT TOTAL(i.quantity) FROM goods_receipts g JOIN goods_receipt_items i ON i.goods_receipt_id = g.id
    WHERE g.purchase_order_id = own.purchase_order_id AND i.purchase_order_item_id = own.id AND i.product_id = own.product_id)
  - MAX(0, (SELECT TOTAL(i.quantity) FROM supplier_returns r JOIN supplier_return_items i ON i.return_id = r.id
    WHERE r.purchase_order_id = own.purchase_order_id AND i.purchase_order_item_id = own.id AND i.product_id = own.product_id
      AND r.${OF_AN_ACT})), 6)`;

/** The deposits that still stand on a piece of work, less what returns or a cancellation took off them. */
const DEPOSITS = `(SELECT TOTAL(l.amount - l.paid_back - l.released) FROM deposit_receipt_lines l JOIN deposit_receipts r ON r.id = l.receipt_id
  WHERE l.source_uuid = own.uuid AND r.status <> 'voided')`;
const LAUNDRY_DONE = `own.status IN ('collected', 'delivered', 'cancelled')`;
export const LAUNDRY_DEPOSIT = `iif(${LAUNDRY_DONE}, own.deposit, ${DEPOSITS})`;
export const LAUNDRY_DUE = `iif(${LAUNDRY_DONE}, 0, own.total - ${DEPOSITS})`;
export const PARTS = '(SELECT TOTAL(line_total) FROM repair_job_parts WHERE job_id = own.id)';
export const REPAIR_TOTAL = `own.labour_charge + ${PARTS}`;
const REPAIR_DONE = `own.status IN ('collected', 'cancelled')`;
export const REPAIR_DEPOSIT = `iif(${REPAIR_DONE}, own.deposit, ${DEPOSITS})`;
export const REPAIR_DUE = `iif(${REPAIR_DONE}, 0, ${REPAIR_TOTAL} - ${DEPOSITS})`;
export const PREORDER_PAID = `CASE own.status WHEN 'collected' THEN own.total WHEN 'cancelled' THEN own.paid ELSE ${DEPOSITS} END`;
/**
 * An order also lists its deposits itself, those with receipts as an act of that receipt. It may have some from before they
 * had receipts or that were taken without a shift. Earlier lists name the receipt by its number, which has a suffix since
 * if another one had got it first.
 */
export const BESPOKE_DEPOSITS = `(
  (SELECT TOTAL(iif(r.legacy, 0, l.amount) - l.paid_back - l.released) FROM deposit_receipt_lines l
    JOIN deposit_receipts r ON r.id = l.receipt_id WHERE l.source_uuid = own.uuid AND r.status <> 'voided')
  + (SELECT TOTAL(p.amount) FROM atelier_payments p WHERE p.order_id = own.id AND p.kind IN ('deposit', 'part')
    AND NOT p.${OF_AN_ACT} AND NOT EXISTS (SELECT 1 FROM deposit_receipt_lines l JOIN deposit_receipts r ON r.id = l.receipt_id
      WHERE l.source_uuid = own.uuid AND (r.receipt_no = p.reference OR r.receipt_no LIKE p.reference || '-%'))))`;
/** After the handover an order owes at most what its sale owes (`ORDER_OWING`). */
export const BESPOKE_PAID = `iif(own.status = 'open', ${BESPOKE_DEPOSITS}, own.paid)`;
export const BESPOKE_DUE = `iif(own.status = 'open', own.total - ${BESPOKE_DEPOSITS}, own.balance_due)`;

export const GARMENT_MATERIAL = `(SELECT TOTAL(ROUND(quantity * unit_cost)) FROM atelier_order_materials
  WHERE order_id = own.order_id AND line_id = own.id AND kind = 'fabric')`;
export const GARMENT_LABOUR = `(SELECT TOTAL(earnings) FROM worker_tasks
  WHERE line_id = own.id AND status = 'done' AND deleted_at IS NULL)`;
export const BATCH_LABOUR = `(SELECT TOTAL(earnings) FROM worker_tasks
    WHERE batch_id = own.id AND status = 'done' AND deleted_at IS NULL)
  + (SELECT TOTAL(cost) FROM rework_log WHERE batch_id = own.id AND deleted_at IS NULL)`;
/** What the order took out of stock and kept, and what was earned on it. */
export const BESPOKE_COST = `(SELECT MAX(0, TOTAL(iif(kind = 'return', -1, 1) * ROUND(quantity * unit_cost)))
    FROM atelier_order_materials WHERE order_id = own.id)
  + (SELECT TOTAL(labour_cost) FROM atelier_order_lines WHERE order_id = own.id)
  + (SELECT TOTAL(cost) FROM rework_log WHERE order_id = own.id AND deleted_at IS NULL)`;

/** Only a visit that is included in the membership counts. */
export const VISITS = `iif(own.visit_limit > 0, (SELECT COUNT(*) FROM gym_checkins WHERE customer_id = own.customer_id
  AND membership_id = own.id AND outcome = 'ok' AND deleted_at IS NULL), own.visits_used)`;
export const LEVEL = `MIN(own.total_levels, 1 + (SELECT COALESCE(MAX(level_no), 0) FROM approval_steps
  WHERE request_id = own.id AND decision = 'approved'))`;

export const reported = (figure: string) =>
  `(SELECT ROUND(TOTAL(${figure}), 6) FROM consignment_reports WHERE line_id = own.id AND taken_back_at IS NULL)`;
/** Two computers may have written down more of one line than the partner was sent. */
export const CONSIGNED = `iif(EXISTS (SELECT 1 FROM consignment_lines
  WHERE consignment_id = own.id AND ROUND(qty_sent - qty_sold - qty_returned, 6) > 0), 'open', 'settled')`;

export const RECOVERIES = `payroll_lines l CROSS JOIN json_each(l.detail_json, '$.counted.recoveries') recovery`;
const OF_LOAN = `FROM ${RECOVERIES} JOIN payroll_runs r ON r.id = l.run_id
  WHERE l.user_id = own.user_id AND recovery.value ->> 'uuid' = own.uuid AND r.status`;
/**
 * What runs and repayments have brought back. Two computers can both recover before they hear of each other, and both give
 * back what that was too much: then some of it is owed again, and it may be more than was lent. So it is when one of the
 * runs is withdrawn. Older runs didn't name what they recovered.
 */
export const RECOVERED = `MIN(own.amount, MAX(
  iif(EXISTS (SELECT 1 ${OF_LOAN} = iif(recovery.value ->> 'amount' < 0, 'posted', 'withdrawn')), -1e15, own.recovered),
  (SELECT COALESCE(SUM(recovery.value ->> 'amount'), 0) ${OF_LOAN} = 'posted')
    + (SELECT COALESCE(SUM(amount), 0) FROM payroll_adjustments WHERE loan_uuid = own.uuid)))`;

export const DISHES = `(SELECT TOTAL(ROUND(1e-7 + quantity * (unit_price
    + (SELECT TOTAL(value ->> 'price') FROM json_each(modifiers_json)))))
  FROM restaurant_order_items WHERE order_id = own.id AND status <> 'cancelled')`;

export const CARD_BALANCE =
  '(SELECT TOTAL(amount) FROM gift_card_transactions WHERE card_id = own.id AND deleted_at IS NULL)';
/** What an order gave as a gift card when it was cancelled. */
export const STORE_CREDIT =
  'COALESCE((SELECT initial_balance FROM gift_cards WHERE id = own.gift_card_id), own.store_credit)';
export const CARD_STATUS = `CASE WHEN own.status = 'void' THEN 'void' WHEN ${CARD_BALANCE} > 0 THEN 'active' ELSE 'spent' END`;
