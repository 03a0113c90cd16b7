/*
 * Turns a list of stock movements into rows ready to show. One SQL statement joins each movement
 * to the document that its reference type and id point to, then a pass in TypeScript adds the
 * balance and the words. The caller sets the order and the balances through the map it passes in.
 * Three helper columns feed the wording and are split off before a row is returned. Transfers get
 * a worded counterparty, while issues, bins and pick lists get a wording of their own.
 */
import { msg } from '../../../../shared/i18n/descriptor.ts';
import { englishOf } from '../../../../shared/i18n/english.ts';
import type { ServiceContext } from '../../../context.ts';
import { maySee } from '../../../may.ts';
import { CORRECTED_AT, MAYBE_LATE } from '../movements.ts';
import { PASSED_ON } from '../portions.ts';
import type { StockHistoryRow } from './records.ts';

/**
 * `id` is an SQL expression pasted into the statement, not a value, so pass only column
 * expressions written in the code. The subquery gives NULL when the id is NULL or matches no
 * warehouse, and the COALESCE calls below rely on that.
 */
const warehouse = (id: string) => `(SELECT name FROM warehouses WHERE id = ${id})`;
/**
 * Both expressions need a query that joins `stock_issues` under the alias `i`. An issue without a
 * destination warehouse falls back to the department's text.
 */
const ISSUED_FROM = warehouse('i.from_warehouse_id');
const ISSUED_TO = `COALESCE(${warehouse('i.to_warehouse_id')}, i.department)`;

/**
 * Stock that was put into a bin or a batch, or taken from one, and stays in the warehouse: what was picked does until
 * the pick list is dispatched.
 */
export const IN_WAREHOUSE = `(m.movement_type IN ('transfer_in', 'transfer_out') AND (m.reference_type = 'putaway'
  OR m.reference_type = 'pick_list' AND (m.bin_id IS NOT NULL OR m.movement_type = 'transfer_in')) OR ${PASSED_ON})`;

/** Whoever looks after the stock, but may not see customers, reads what was sold and not to whom: it may be a medicine. */
export const customerName = (ctx: ServiceContext, id: string) =>
  maySee(ctx, 'customer.view') ? `(SELECT name FROM customers WHERE id = ${id})` : 'NULL';

/**
 * Read for the wording only and kept out of the returned rows. SQLite has no boolean, so
 * `moved_within` arrives as a number and is tested for truth.
 */
type Places = { issue_place: string | null; bin: string | null; moved_within: number };

/** Reads movements, given as their ids with the balance after each, with the document and the other party. */
export function readHistoryRows(
  ctx: ServiceContext,
  balances: ReadonlyMap<number, number>,
): StockHistoryRow[] {
  // The ids travel as one JSON array in a single parameter, and `listed.key` is the position in
  // that array, so the rows come out in the map's own order. Joins test the reference type as well
  // as the id because ids of different tables overlap: without it, sale return 7 would also pick
  // up goods receipt 7. For a transfer the sign picks the other side: a negative quantity shows
  // the destination, a positive one the origin.
  return ctx.db
    .prepare<Omit<StockHistoryRow, 'balance'> & Places>(
      `SELECT m.id, iif(${MAYBE_LATE}, ${CORRECTED_AT}, m.created_at) AS created_at, m.movement_type, m.quantity, m.warehouse_id, m.variant_id, m.reference_type,
         m.reference_id, m.note, ${warehouse('m.warehouse_id')} AS warehouse_name,
         (SELECT name FROM product_variants WHERE id = m.variant_id) AS variant_name,
         (SELECT full_name FROM users WHERE id = m.user_id) AS user_name,
         COALESCE(r.return_no, s.receipt_no, g.grn_number, b.return_no, t.transfer_no, c.count_no, p.batch_no, i.issue_no)
           AS reference,
         i.id AS stock_issue_id, s.id AS sale_id, COALESCE(g.purchase_order_id, b.purchase_order_id) AS purchase_order_id,
         COALESCE(
           ${customerName(ctx, 's.customer_id')},
           (SELECT name FROM suppliers WHERE id = COALESCE(b.supplier_id, o.supplier_id)),
           ${warehouse('iif(m.quantity < 0, t.to_warehouse_id, t.from_warehouse_id)')},
           iif(m.warehouse_id = i.from_warehouse_id, ${ISSUED_TO}, ${ISSUED_FROM})
         ) AS counterparty,
         CASE m.movement_type
           WHEN 'issue_out' THEN ${ISSUED_TO}
           WHEN 'issue_consume' THEN i.department
           WHEN 'issue_in' THEN ${ISSUED_FROM}
           WHEN 'issue_return' THEN iif(m.quantity > 0, ${ISSUED_TO}, ${ISSUED_FROM})
         END AS issue_place,
         (SELECT code FROM warehouse_bins WHERE id = m.bin_id) AS bin, ${IN_WAREHOUSE} AS moved_within
       FROM json_each(?) listed
       JOIN stock_movements m ON m.id = listed.value
       LEFT JOIN sale_returns r ON m.reference_type = 'sale_return' AND r.id = m.reference_id
       LEFT JOIN sales s ON s.id = iif(m.reference_type = 'sale', m.reference_id, r.sale_id)
       LEFT JOIN goods_receipts g ON m.reference_type = 'goods_receipt' AND g.id = m.reference_id
       LEFT JOIN purchase_orders o ON o.id = g.purchase_order_id
       LEFT JOIN supplier_returns b ON m.reference_type = 'supplier_return' AND b.id = m.reference_id
       LEFT JOIN stock_transfers t ON m.reference_type = 'stock_transfer' AND t.id = m.reference_id
       LEFT JOIN stock_counts c ON m.reference_type = 'stock_count' AND c.id = m.reference_id
       LEFT JOIN production_batches p ON m.reference_type = 'production_batch' AND p.id = m.reference_id
       LEFT JOIN stock_issues i ON m.reference_type = 'stock_issue' AND i.id = m.reference_id
       ORDER BY listed.key`,
    )
    .all(JSON.stringify([...balances.keys()]))
    .map(({ issue_place, bin, moved_within, ...movement }) => {
      // The lookup cannot miss, as the query was given the map's own keys.
      const row = { ...movement, balance: balances.get(movement.id)! };
      // The words are spread last so that a transfer's worded counterparty replaces the plain
      // warehouse name.
      return { ...row, ...rowWords(row, { issue_place, bin, moved_within }) };
    });
}

/** Issues, transfers and bins name the place that the goods came from or went to. */
function rowWords(row: StockHistoryRow, places: Places): Partial<StockHistoryRow> {
  // A movement of -5 on a transfer to Main gets the key ending in `transfer_to` with Main as its
  // place; the +5 on the other side gets `transfer_from`.
  if (row.reference_type === 'stock_transfer' && row.counterparty && !places.moved_within) {
    const key = `business.stock_history.transfer_${row.quantity < 0 ? 'to' : 'from'}` as const;
    const params = { place: row.counterparty };
    return { counterparty_key: key, counterparty_params: params, counterparty: englishOf(msg(key, params)) };
  }
  // `issue_place` is null for movement types outside the four in the query's CASE, so a bin
  // movement falls through to the bin's code.
  const place = places.issue_place ?? places.bin;
  const name =
    row.reference_type === 'stock_issue' && !places.moved_within
      ? issueWording(row, Boolean(place))
      : binWording(row, places);
  // Without a name the row keeps no wording keys at all, and the spread in the caller changes
  // nothing.
  if (!name) return {};
  const key = `business.stock_history.${name}` as const;
  const params = { place: place ?? '' };
  return { wording_key: key, wording_params: params, wording: englishOf({ key, params }) };
}

/**
 * A pick list movement that is not within the warehouse is the goods leaving, hence `dispatched`.
 * Within it, +3 with a bin reads as put in and -3 as taken out; a move with no bin gets the
 * neutral wording.
 */
function binWording({ reference_type, quantity }: StockHistoryRow, { bin, moved_within }: Places) {
  if (!moved_within) return reference_type === 'pick_list' ? 'dispatched' : null;
  if (!bin) return 'moved_within';
  return quantity > 0 ? 'put_into_bin' : 'taken_from_bin';
}

/**
 * One movement type, `issue_return`, serves both ends of a return, so the sign tells them apart:
 * -2 at the destination reads `returned_to`, +2 in the store reads `returned_from`.
 */
function issueWording({ movement_type, quantity }: StockHistoryRow, hasPlace: boolean) {
  switch (movement_type) {
    case 'issue_out':
      return hasPlace ? 'issued_to' : 'issued_elsewhere';
    case 'issue_consume':
      return hasPlace ? 'issued_for_use' : 'issued_for_use_department';
    case 'issue_in':
      return 'received_from';
    case 'issue_return':
      if (quantity < 0) return 'returned_to';
      return hasPlace ? 'returned_from' : 'returned_from_department';
    default:
      return null;
  }
}
