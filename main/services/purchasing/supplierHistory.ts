/*
 * Gathers what was ordered from a supplier, billed, paid and returned, along with the products
 * bought. The account and the item list both query through the same reader, which limits records
 * to the supplier and to what the viewer may see, so totals can differ between viewers. Shared SQL
 * pieces decide which orders count and what their deliveries cost, which keeps the item list and
 * the received value in agreement. Those pieces expect the alias `r`, and the billed amounts also
 * need a `placed` table defined in front of them.
 */
import { roundMoney } from '../../../shared/money.ts';
import { costInUnit, type StoredLineCost } from '../../../shared/purchasing/costs.ts';
import { OPEN_STATUSES } from '../../../shared/purchasing/statuses.ts';
import { tidyQuantity } from '../../../shared/quantity.ts';
import type { ServiceContext } from '../../context.ts';
import { lineUnitSql } from '../inventory/units.ts';
import { purchasesOf } from './access.ts';
import { correctedPriceOf } from './billedPrices.ts';
import { mostRefund } from './paidTwice.ts';
import type { PurchaseOrder, SuppliedItem, SupplierAccount, SupplierHistory } from './records.ts';
import { storedSupplier } from './suppliers.ts';

const PLACED = `r.deleted_at IS NULL AND r.status NOT IN ('draft', 'cancelled')`;

/** What was delivered of an order `r`. CROSS JOIN keeps SQLite from reading the deliveries of all suppliers. */
const DELIVERED = `CROSS JOIN goods_receipts g ON g.purchase_order_id = r.id AND g.deleted_at IS NULL
  CROSS JOIN goods_receipt_items i ON i.goods_receipt_id = g.id`;

/** What deliveries of the orders `placed` were billed at by line, with corrected prices, without tax and freight. */
const BILLED = `SELECT i.purchase_order_item_id AS line_id, i.line_total - i.tax_amount AS amount FROM placed r ${DELIVERED}
  UNION ALL SELECT c.purchase_order_item_id, -100 * c.line_total / (100 + c.tax_rate)
  FROM placed r CROSS JOIN supplier_returns b ON b.purchase_order_id = r.id AND b.corrects_prices AND NOT b.adds_costs
  CROSS JOIN supplier_return_items c ON c.return_id = b.id`;

/** Reads records `r` of a supplier: only those that the viewer may see. */
function reader(ctx: ServiceContext, id: number) {
  const owner = purchasesOf(ctx, 'r.user_id');
  return {
    theirs: `r.supplier_id = ? AND ${owner.sql}`,
    // The id is bound first and the viewer's parameters after it, in the order in which `theirs`
    // uses them. A query must therefore contain `theirs` exactly once and no placeholder of its
    // own. Reading the orders through `placed` makes that possible even where they are needed
    // twice.
    read: <Row>(sql: string) => ctx.db.prepare<Row>(sql).all(id, ...owner.params),
  };
}

/** In a large shop the goods take far longer to add up than all the rest, so whoever writes answers without them. */
export function getSupplier(ctx: ServiceContext, { id }: { id: number }): SupplierHistory {
  return { ...supplierAccount(ctx, id), items: suppliedItems(ctx, id) };
}

function suppliedItems(ctx: ServiceContext, id: number): SuppliedItem[] {
  const { theirs, read } = reader(ctx, id);
  const supplied = read<Omit<SuppliedItem, 'last_unit_cost'> & StoredLineCost & { corrected: number | null }>(
    // Only products on which most was spent are looked up by name. The last cost is that of the latest line, and of free
    // goods only where nothing else was ordered: `latest` ends with the line's id.
    `WITH placed AS MATERIALIZED (
       SELECT r.id, r.order_date, ROW_NUMBER() OVER (ORDER BY r.order_date, r.id) AS place
       FROM purchase_orders r WHERE ${theirs} AND ${PLACED}
     ),
     billed AS MATERIALIZED (
       SELECT line_id, SUM(amount) AS amount FROM (${BILLED}) GROUP BY 1
     ),
     items AS MATERIALIZED (
       SELECT l.product_id, COUNT(DISTINCT r.id) AS orders, SUM(l.quantity) AS ordered,
         SUM(l.received_quantity) AS received, TOTAL(b.amount) AS spent, MAX(r.order_date) AS last_ordered,
         MAX(((l.line_total > 0) * 1000000000 + r.place) * 1000000000 + l.id) AS latest
       FROM placed r CROSS JOIN purchase_order_items l ON l.purchase_order_id = r.id
       LEFT JOIN billed b ON b.line_id = l.id GROUP BY l.product_id
     )
     SELECT i.product_id, COALESCE(p.name, l.name) AS name, p.sku, i.orders, i.ordered, i.received, i.spent,
       i.last_ordered, ${correctedPriceOf({ order: 'l.purchase_order_id', line: 'l.id' })} AS corrected, l.quantity, l.unit_factor, l.unit_cost, l.tax_rate, l.line_total,
       CASE WHEN l.unit_factor <> 1 THEN ${lineUnitSql('l', 'p')} END AS last_unit
     FROM items i JOIN purchase_order_items l ON l.id = i.latest % 1000000000 LEFT JOIN products p ON p.id = i.product_id
     WHERE ROUND(i.spent) >= (SELECT MIN(most) FROM (SELECT ROUND(spent) AS most FROM items ORDER BY 1 DESC LIMIT 200))
     ORDER BY ROUND(i.spent) DESC, 2 COLLATE NOCASE LIMIT 200`,
  );
  // The columns of the latest line serve to work out its cost and are dropped from the result. A
  // corrected price is per stock unit, so it is multiplied up to the unit ordered: 50 apiece in a
  // box of 12 gives 600.
  return supplied.map(({ quantity, unit_factor, unit_cost, tax_rate, line_total, corrected, ...item }) => ({
    ...item,
    ordered: tidyQuantity(item.ordered),
    received: tidyQuantity(item.received),
    spent: roundMoney(item.spent),
    last_unit_cost: roundMoney(
      corrected === null
        ? costInUnit({ quantity, unit_factor, unit_cost, tax_rate, line_total })
        : corrected * (unit_factor || 1),
    ),
  }));
}

export function supplierAccount(ctx: ServiceContext, id: number): SupplierAccount {
  const supplier = storedSupplier(ctx, id);
  const { theirs, read } = reader(ctx, id);
  // An aggregate without GROUP BY returns one row even when nothing matches, and TOTAL then gives
  // 0 rather than NULL, so the first row can be read unchecked.
  const sum = (sql: string) => read<{ amount: number }>(sql)[0]!.amount;
  const open = OPEN_STATUSES.map((status) => `'${status}'`).join(', ');
  // Drafts and cancelled orders are left out here, though the list of orders below shows them.
  // Without any placed order the counts are 0 and both dates are null.
  const [placed] = read<Omit<SupplierHistory['summary'], 'received_value' | 'paid' | 'returned'>>(
    `SELECT COUNT(*) AS orders, COUNT(*) FILTER (WHERE r.status IN (${open})) AS open_orders,
       TOTAL(r.total) AS ordered_value, MIN(r.order_date) AS first_order, MAX(r.order_date) AS last_order
     FROM purchase_orders r WHERE ${theirs} AND ${PLACED}`,
  );

  // The lists stop at 50 records while the summary covers them all, so it cannot be added up from
  // the lists. A voided payment and the entry that voids it are both marked `voided`, which takes
  // precedence over `cheque`. What was paid is reduced by issued cheques on account that bounced
  // or were cancelled.
  return {
    ...supplier,
    most_refund: mostRefund(ctx, supplier),
    orders: read<PurchaseOrder>(
      `SELECT * FROM purchase_orders r WHERE ${theirs} AND r.deleted_at IS NULL ORDER BY r.id DESC LIMIT 50`,
    ),
    payments: read<SupplierAccount['payments'][number]>(
      `SELECT *, CASE
         WHEN voids_uuid IS NOT NULL
           OR EXISTS (SELECT 1 FROM supplier_payments WHERE supplier_id = r.supplier_id AND voids_uuid = r.uuid) THEN 'voided'
         WHEN EXISTS (SELECT 1 FROM cheques WHERE payment_id = r.id AND direction = 'issued') THEN 'cheque' END AS state
       FROM supplier_payments r WHERE ${theirs} ORDER BY r.created_at DESC, r.id DESC LIMIT 50`,
    ),
    returns: read<SupplierHistory['returns'][number]>(
      `SELECT r.id, r.return_no, r.reason, r.total, r.created_at, o.po_number
       FROM supplier_returns r LEFT JOIN purchase_orders o ON o.id = r.purchase_order_id
       WHERE ${theirs} AND r.deleted_at IS NULL ORDER BY r.id DESC LIMIT 50`,
    ),
    summary: {
      ...placed!,
      received_value: roundMoney(
        sum(
          `WITH placed AS MATERIALIZED (SELECT r.id FROM purchase_orders r WHERE ${theirs} AND ${PLACED})
           SELECT TOTAL(amount) AS amount FROM (${BILLED})`,
        ),
      ),
      paid: sum(
        `SELECT TOTAL(r.amount - COALESCE(unpaid.amount, 0)) AS amount FROM supplier_payments r
         LEFT JOIN cheques unpaid ON unpaid.payment_id = r.id AND unpaid.direction = 'issued'
           AND unpaid.purpose = 'account' AND unpaid.status IN ('bounced', 'cancelled')
         WHERE ${theirs}`,
      ),
      returned: sum(
        `SELECT TOTAL(r.total) AS amount FROM supplier_returns r WHERE ${theirs} AND r.deleted_at IS NULL`,
      ),
    },
  };
}
