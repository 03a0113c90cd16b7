/*
 * Reads purchase orders without writing anything: a filtered page of them, one order with its
 * lines and documents, or the bare row. The list works in two steps, first picking the ids of a
 * page from the plain table and then loading full rows for those ids. List and detail both load
 * through THESE_ORDERS, so payment figures are worked out the same way in both. The SQL fragments
 * are joined as text and depend on shared names: `o` for the order, `l` for its line and `?1` for
 * the bound id or ids. The bare lookups build on each other, each adding one check that throws.
 */
import { msg } from '../../../shared/i18n/descriptor.ts';
import { roundMoney } from '../../../shared/money.ts';
import type { PageResult } from '../../../shared/paging.ts';
import { costInUnit } from '../../../shared/purchasing/costs.ts';
import { tidyQuantity } from '../../../shared/quantity.ts';
import type { ServiceContext } from '../../context.ts';
import { filters } from '../../db/filters.ts';
import { type LargeList, listPage, type OrderTerm, pageIds } from '../../db/largeLists.ts';
import { contains } from '../../db/like.ts';
import { inOrder } from '../../db/paginate.ts';
import { OF_AN_ACT } from '../../db/sameAct.ts';
import { invalid, notFound } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { GOODS_SKU } from '../inventory/goods.ts';
import { ALLOWS_DECIMAL, fromStock, lineUnitSql } from '../inventory/units.ts';
import { purchasesOf } from './access.ts';
import { billedPriceOf, correctedPriceOf, correctedTaxOf, deliveredLines } from './billedPrices.ts';
import { receiptsThatMayRepeat } from './bookedApart.ts';
import { ordersWithPayments } from './owedByOrder.ts';
import type {
  PurchaseOrder,
  PurchaseOrderDetail,
  PurchaseOrderItem,
  PurchaseOrderRow,
  SupplierPayment,
} from './records.ts';

type Query = ChannelData<'purchasing.list'>;

const SUPPLIER_NAME = '(SELECT name FROM suppliers WHERE id = o.supplier_id)';
const WAREHOUSE_NAME = '(SELECT name FROM warehouses WHERE id = o.warehouse_id)';
/**
 * Counts lines, not goods: an order with two lines of 10 pieces each gives 2.
 */
const ITEM_COUNT = '(SELECT COUNT(*) FROM purchase_order_items WHERE purchase_order_id = o.id)';

/** The orders whose ids are the parameter. */
const THESE_ORDERS = `${ordersWithPayments(
  'u.id IN (SELECT supplier_id FROM purchase_orders WHERE id IN (SELECT value FROM json_each(?1)))',
)} WHERE o.id IN (SELECT value FROM json_each(?1))`;

/**
 * Sort keys a query may name, with the SQL each stands for. This text goes into the statement as
 * it is, so a key from the query is only looked up here and never spliced in itself.
 */
const SORTS = new Map([
  ['po_number', 'o.po_number COLLATE NOCASE'],
  ['supplier_name', `${SUPPLIER_NAME} COLLATE NOCASE`],
  ['warehouse_name', `${WAREHOUSE_NAME} COLLATE NOCASE`],
  ['item_count', ITEM_COUNT],
  ...['id', 'order_date', 'expected_date', 'total', 'paid_total', 'status', 'created_at', 'updated_at'].map(
    (column) => [column, `o.${column}`] as const,
  ),
]);

export function listPurchaseOrders(ctx: ServiceContext, query: Query): PageResult<PurchaseOrderRow> {
  const by = SORTS.get(query.sort ?? '');
  // The id settles ties between equal sort values, so rows keep a fixed order from page to page.
  // With no sort, or one that SORTS lacks, it is the whole order: highest id first.
  const order: OrderTerm[] = [{ by: 'o.id', dir: 'DESC' }];
  if (by) order.unshift({ by, dir: query.dir === 'desc' ? 'DESC' : 'ASC', gaps: by === 'o.expected_date' });
  return listPage(
    query,
    (range) => pageIds(ctx.db, matchingOrders(ctx, query), order, range),
    (ids) => {
      // One JSON array is bound once and serves both uses of `?1` in THESE_ORDERS. The subqueries
      // for names and counts therefore run for the rows of this page only.
      const rows = ctx.db
        .prepare<PurchaseOrderRow>(
          `SELECT o.*, ${SUPPLIER_NAME} AS supplier_name, ${WAREHOUSE_NAME} AS warehouse_name,
             ${ITEM_COUNT} AS item_count
           FROM ${THESE_ORDERS}`,
        )
        .all(JSON.stringify(ids));
      // The SELECT has no ORDER BY, so its rows may come in any order. For ids 9, 4, 7 this puts
      // them back as 9, 4, 7.
      return inOrder(ids, rows);
    },
  );
}

/**
 * Builds the conditions of the list, joined to the ones every list has: not deleted, and within
 * what purchasesOf allows for this context. An absent or empty filter adds nothing.
 */
function matchingOrders(ctx: ServiceContext, query: Query): LargeList {
  const { conditions, params, where } = filters('o.deleted_at IS NULL');
  const owner = purchasesOf(ctx, 'o.user_id');
  where(owner.sql, ...owner.params);
  if (query.search?.trim()) {
    const text = query.search.trim();
    // The text may match the order number, the supplier's name or an invoice number on a receipt.
    // The parameters must be passed in the same order as the three conditions stand in the SQL
    // below.
    const [numbered, ...numbers] = contains(text, { others: ['o.po_number'] });
    const [named, ...names] = contains(text, { names: ['name'] });
    const [invoiced, ...invoices] = contains(text, { others: ['supplier_invoice_no'] });
    where(
      `(${numbered} OR o.supplier_id IN (SELECT id FROM suppliers WHERE ${named})
        OR o.id IN (SELECT purchase_order_id FROM goods_receipts WHERE ${invoiced}))`,
      ...numbers,
      ...names,
      ...invoices,
    );
  }
  if (query.status) where('o.status = ?', query.status);
  if (query.supplierId) where('o.supplier_id = ?', query.supplierId);
  // Unlike the search, this compares the whole invoice number, ignoring the case of ASCII letters.
  // EXISTS keeps an order to one row even when several of its receipts carry that number.
  if (query.invoiceNo) {
    where(
      `EXISTS (SELECT 1 FROM goods_receipts WHERE purchase_order_id = o.id AND deleted_at IS NULL
        AND supplier_invoice_no = ? COLLATE NOCASE)`,
      query.invoiceNo.trim(),
    );
  }
  // Both ends are inclusive, and either may be left out.
  if (query.from) where('o.order_date >= ?', query.from);
  if (query.to) where('o.order_date <= ?', query.to);
  // The alias `o` has to stay, because the conditions above and the expressions in SORTS refer to
  // it.
  return { from: 'purchase_orders o', id: 'o.id', conditions, params };
}

export function getPurchaseOrder(ctx: ServiceContext, { id }: { id: number }): PurchaseOrderDetail {
  const order = ctx.db
    .prepare<Omit<PurchaseOrderDetail, 'items' | 'receipts' | 'delivered' | 'payments' | 'returns'>>(
      `SELECT o.*, ${SUPPLIER_NAME} AS supplier_name, ${WAREHOUSE_NAME} AS warehouse_name,
         (SELECT full_name FROM users WHERE id = o.user_id) AS user_name
       FROM ${THESE_ORDERS}`,
    )
    .get(JSON.stringify([id]));
  // Thrown before the lines and documents are queried, so those run only for an order that was
  // found.
  if (!order) throw notFound(msg('errors.missing.purchase_order'));
  // Receipts and returns share the columns used here, so one query serves both. The LEFT JOIN
  // keeps a document whose user has no row, with a null user_name.
  const documents = <Row>(table: 'goods_receipts' | 'supplier_returns') =>
    ctx.db
      .prepare<Row>(
        `SELECT d.*, u.full_name AS user_name FROM ${table} d LEFT JOIN users u ON u.id = d.user_id
         WHERE d.purchase_order_id = ? AND d.deleted_at IS NULL ORDER BY d.id`,
      )
      .all(id);
  const repeated = receiptsThatMayRepeat(ctx, id);
  return {
    ...order,
    items: orderItems(ctx, id),
    receipts: documents<Omit<PurchaseOrderDetail['receipts'][number], 'may_repeat'>>('goods_receipts').map(
      (receipt) => ({
        ...receipt,
        may_repeat: repeated.find((one) => one.id === receipt.id)?.grn_number,
      }),
    ),
    delivered: deliveredLines(ctx, id),
    payments: ctx.db
      .prepare<SupplierPayment>('SELECT * FROM supplier_payments WHERE purchase_order_id = ? ORDER BY id')
      .all(id),
    returns: documents('supplier_returns'),
  };
}

/**
 * Tells the price fragments how to refer to the order and the line inside the query of orderItems.
 * Reusing `?1` means that the order id is bound just once.
 */
const LINE = { order: '?1', line: 'l.id' };

/**
 * SQL for whether some of the goods of a line `l` of the order `?1` were written off, fitted in repairs or cut for garments since.
 * They may go back without being in stock, such as a broken part that was exchanged under warranty.
 */
const WRITTEN_OFF = `((l.product_id, IFNULL(l.variant_id, 0)) IN (
    SELECT i.product_id, IFNULL(i.variant_id, 0) FROM sale_returns r CROSS JOIN sale_return_items b ON b.return_id = r.id
    CROSS JOIN sale_items i ON i.id = b.sale_item_id
    WHERE NOT r.restock AND r.created_at > (SELECT order_date FROM purchase_orders WHERE id = ?1))
  OR EXISTS (SELECT 1 FROM stock_movements m WHERE m.product_id = l.product_id AND m.variant_id IS l.variant_id
    AND m.created_at > (SELECT order_date FROM purchase_orders WHERE id = ?1) AND m.movement_type IN ('damage', 'expiry', 'repair_part', 'bespoke_issue')))`;

/** The lines of an order with what arrived and went back, both in stock units and in the unit that was ordered. */
export function orderItems(ctx: ServiceContext, orderId: number): PurchaseOrderItem[] {
  // Returns are summed per line before the join, so several returns don't multiply the line. Rows
  // matching OF_AN_ACT are totalled apart and can only lower the result: 5 returned plainly with
  // -2 from those rows gives 3, while +2 leaves it at 5. A line without returns gets 0.
  return ctx.db
    .prepare<
      Omit<PurchaseOrderItem, `${string}_in_unit`> & { billed: number | null; corrected: number | null }
    >(
      `SELECT l.*, ${GOODS_SKU} AS sku, p.track_stock, p.track_stock AND p.track_batches AS track_batches,
         p.track_stock AND p.track_expiry AS track_expiry, p.track_serials, ${lineUnitSql('l', 'p')} AS unit,
         p.track_stock AND p.has_variants AND l.variant_id IS NULL AS lacks_variant,
         ${ALLOWS_DECIMAL} AS unit_allow_decimal,
         (SELECT COALESCE(NULLIF(abbreviation, ''), name) FROM units WHERE id = p.unit_id) AS stock_unit,
         COALESCE(back.quantity, 0) AS returned_quantity, ${billedPriceOf(LINE)} AS billed,
         ${correctedPriceOf(LINE)} AS corrected, COALESCE(${correctedTaxOf(LINE)}, l.tax_rate) AS next_tax_rate,
         ${WRITTEN_OFF} AS written_off
       FROM purchase_order_items l JOIN products p ON p.id = l.product_id
       LEFT JOIN product_variants v ON v.id = l.variant_id
       LEFT JOIN (
         SELECT i.purchase_order_item_id AS line_id, TOTAL(i.quantity) FILTER (WHERE NOT r.${OF_AN_ACT})
           + MIN(0, TOTAL(i.quantity) FILTER (WHERE r.${OF_AN_ACT})) AS quantity
         FROM supplier_returns r JOIN supplier_return_items i ON i.return_id = r.id
         WHERE r.purchase_order_id = ?1 AND r.deleted_at IS NULL GROUP BY 1
       ) back ON back.line_id = l.id
       WHERE l.purchase_order_id = ?1 ORDER BY l.id`,
    )
    .all(orderId)
    .map(({ billed, corrected, ...line }) => {
      // A missing or zero factor counts as 1, meaning the line was ordered in the stock unit.
      const unit_factor = line.unit_factor || 1;
      const ordered = costInUnit(line);
      // The values are all computed before Object.assign changes the line, so returned_in_unit
      // starts from the untidied quantity. Billed and corrected prices are per stock unit: 2.5
      // with a factor of 12 becomes 30. A null price falls back to the ordered cost, and a
      // negative one counts as 0.
      return Object.assign(line, {
        unit_factor,
        returned_quantity: tidyQuantity(line.returned_quantity),
        quantity_in_unit: fromStock(line.quantity, unit_factor),
        received_in_unit: fromStock(line.received_quantity, unit_factor),
        returned_in_unit: fromStock(line.returned_quantity, unit_factor),
        unit_cost_in_unit: ordered,
        billed_in_unit: billed === null ? ordered : Math.max(0, billed) * unit_factor,
        next_in_unit: corrected === null ? ordered : roundMoney(Math.max(0, corrected) * unit_factor),
      });
    });
}

/**
 * Gives undefined for a deleted order as well as for an unknown id. The row comes straight from
 * the table, without the names and payment figures that THESE_ORDERS adds.
 */
export function findOrder(ctx: ServiceContext, id: number): PurchaseOrder | undefined {
  return ctx.db
    .prepare<PurchaseOrder>('SELECT * FROM purchase_orders WHERE id = ? AND deleted_at IS NULL')
    .get(id);
}

export function requireOrder(ctx: ServiceContext, id: number): PurchaseOrder {
  const order = findOrder(ctx, id);
  if (!order) throw notFound(msg('errors.missing.purchase_order'));
  return order;
}

/** The order that a payment or a return names, which must be one placed with the same supplier. */
export function orderOfSupplier(ctx: ServiceContext, id: number, supplierId: number): PurchaseOrder {
  // Existence is checked first, so an unknown or deleted order is reported as not found and not as
  // another supplier's.
  const order = requireOrder(ctx, id);
  if (order.supplier_id !== supplierId) throw invalid(msg('errors.purchasing.order_from_different_supplier'));
  return order;
}
