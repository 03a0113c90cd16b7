/*
 * Gathers what one cash shift sold, took in, paid out and should hold in its drawer. shiftReport
 * first fetches the shift, which also checks that the caller may see it, and then fills each list
 * from sales, payments, returns or audit entries. drawerFigures works out the expected cash and
 * can be called without the rest, as closing a shift does, but it checks no access. It adds what
 * leftFor finds on top of the shift's own columns, so its result depends on when it is called
 * during a closing.
 */
import { shiftMinutes } from '../../../shared/durations.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import { roundMoney } from '../../../shared/money.ts';
import type { ServiceContext } from '../../context.ts';
import { notFound } from '../../errors.ts';
import { maySee } from '../../may.ts';
import { assertVisible } from '../users/visibility.ts';
import { shiftOpenedHere } from './drawer.ts';
import { leftFor } from './leftToCount.ts';
import type {
  CashShift,
  DrawerFigures,
  ProductSold,
  ShiftDeposits,
  ShiftReport,
  ShiftRow,
  TenderTotal,
} from './records.ts';

/** The figures of one shift, open or closed, read afresh each time. Every query takes the shift's id. */

type Row<List extends keyof ShiftReport> = ShiftReport[List] extends (infer Item)[] ? Item : never;

/**
 * The condition sits in the join, so a query can append further joins and a WHERE of its own. It
 * holds one placeholder, for the shift's id. GIVEN, GIVER and SOLD_AS rely on the aliases s and i.
 */
const LINES_SOLD = `sales s JOIN sale_items i ON i.sale_id = s.id AND s.shift_id = ? AND s.status <> 'voided'`;

/** Guests who share a dish each have it as "Pizza (½ share)" on their bill. */
const SOLD_AS = `COALESCE(iif(i.source_kind = 'restaurant_order', (SELECT l.name FROM restaurant_order_items l
  WHERE l.order_id = i.source_id AND l.product_id = i.product_id AND l.variant_id IS i.variant_id), NULL), i.name)`;

/** What a person took off a line. The shop's own offers are nobody's, but a coupon is typed in. */
const GIVEN = '(i.discount_amount - IIF(p.id IS NULL, 0, i.own_discount))';
/**
 * Whoever approved the line goes first, then whoever approved the sale's discount, then the user
 * of the sale. With no approver on the line and user 7 on the sale's discount, the line counts for
 * user 7.
 */
const GIVER = 'COALESCE(i.approved_by, s.discount_approved_by, s.user_id)';

export function shiftReport(ctx: ServiceContext, shiftId: number): ShiftReport {
  // This has to come first: the queries below don't look at who is asking.
  const shift = visibleShift(ctx, shiftId);
  // Binds the id once, so the SQL must hold exactly one placeholder. HELD_MONEY has two and is
  // queried separately.
  const all = <Item>(sql: string) => ctx.db.prepare<Item>(sql).all(shiftId);
  // Fetched ahead of the rest because `voided` counts and sums these same rows, which keeps the
  // total in step with the list. Without a recorded voider, the cashier is named.
  const voidList = all<Row<'voidList'>>(
    `SELECT s.receipt_no, s.total AS amount, s.void_reason AS reason,
       COALESCE(voider.full_name, cashier.full_name, 'Not recorded') AS name
     FROM sales s LEFT JOIN users voider ON voider.id = s.voided_by LEFT JOIN users cashier ON cashier.id = s.user_id
     WHERE s.shift_id = ? AND s.status = 'voided' ORDER BY s.id`,
  );
  // Cash in byMethod can be lower than cashSales: a voided cash sale of 500 is left out of the
  // first and counted in the second, where refunds balance it. In productsSold, unit_price adds
  // the discounts and points back: 3 sold for 2700 after 300 off give (2700 + 300) / 3 = 1000. A
  // quantity of 0 gives null instead of a division by zero.
  return {
    shift,
    duration_minutes: shiftMinutes(shift.opened_at, shift.closed_at, new Date()),
    ...drawerFigures(ctx, shift),
    // CROSS JOIN fixes the order: from the shift's sales outwards, never through all payments of a method.
    byMethod: all<TenderTotal>(
      `SELECT m.name, m.kind, SUM(p.amount) AS amount, COUNT(DISTINCT s.id) AS count
       FROM sales s CROSS JOIN sale_payments p ON p.sale_id = s.id JOIN payment_methods m ON m.id = p.payment_method_id
       WHERE s.shift_id = ? AND s.status <> 'voided' GROUP BY m.id ORDER BY m.sort_order, m.id`,
    ),
    foreignCash: all<Row<'foreignCash'>>(
      `SELECT p.currency, SUM(p.foreign_amount) AS amount, CAST(SUM(ROUND(p.foreign_amount * p.exchange_rate)) AS INTEGER) AS worth
       FROM sales s CROSS JOIN sale_payments p ON p.sale_id = s.id
       WHERE s.shift_id = ? AND s.status <> 'voided' AND p.foreign_amount > 0 GROUP BY p.currency ORDER BY p.currency`,
    ),
    sales: all<ShiftReport['sales']>(
      `SELECT COUNT(*) AS count, COALESCE(SUM(total), 0) AS total, COALESCE(SUM(discount_total), 0) AS discounts,
         COALESCE(SUM(tax_total), 0) AS tax
       FROM sales WHERE shift_id = ? AND status <> 'voided'`,
    )[0]!,
    voided: { count: voidList.length, total: voidList.reduce((sum, sale) => sum + sale.amount, 0) },
    practised: cartsWithoutSale(ctx, shift, 'sale.practised'),
    discarded: cartsWithoutSale(ctx, shift, 'sale.cart_discarded'),
    voidList,
    movements: [
      ...all<Row<'movements'>>(
        `SELECT m.*, u.full_name AS moved_by FROM cash_movements m JOIN cash_shifts h ON h.id = m.shift_id
         LEFT JOIN users u ON u.id = m.user_id AND u.id <> h.user_id WHERE m.shift_id = ? ORDER BY m.id`,
      ),
      ...(shiftOpenedHere(ctx, shiftId) ? leftFor(ctx, shiftId) : []).map((left) => ({
        ...left,
        moved_by: null,
      })),
    ],
    givenAway: all<Row<'givenAway'>>(
      `SELECT COALESCE(u.full_name, 'Not recorded') AS name, COUNT(*) AS lines, SUM(${GIVEN}) AS amount,
         SUM(i.is_comp) AS comps,
         SUM(COALESCE(i.discount_reason, '') = '' AND COALESCE(s.discount_reason, '') = '') AS unexplained
       FROM ${LINES_SOLD} LEFT JOIN promotions p ON p.id = i.promotion_id AND p.kind <> 'coupon'
       LEFT JOIN users u ON u.id = ${GIVER}
       WHERE ${GIVEN} > 0 OR i.is_comp = 1
       GROUP BY ${GIVER} ORDER BY amount DESC`,
    ),
    // Only the audit log knows what the shelf price was. A wholesaler sells nearly everything at group prices.
    belowShelf: all<Row<'belowShelf'>>(
      `SELECT line ->> 'group' AS group_name, iif(line ->> 'group' IS NULL, line ->> 'name', NULL) AS name,
         ROUND(SUM(line ->> 'quantity'), 6) AS quantity, iif(line ->> 'group' IS NULL, line ->> 'unit_price', NULL) AS unit_price,
         iif(line ->> 'group' IS NULL, line ->> 'shelf_price', NULL) AS shelf_price, u.full_name AS given_by,
         CAST(ROUND(SUM((line ->> 'quantity') * ((line ->> 'shelf_price') - (line ->> 'unit_price')))) AS INTEGER) AS amount
       FROM (SELECT l.value AS line FROM sales s
         CROSS JOIN audit_logs a ON a.entity = 'sale' AND a.entity_id = CAST(s.id AS TEXT) AND a.action = 'sale.below_shelf_price'
         CROSS JOIN json_each(a.after_json, '$.lines') l WHERE s.shift_id = ? AND s.status <> 'voided')
       LEFT JOIN users u ON u.id = line ->> 'given_by'
       GROUP BY 1, 2, 4, 5, 6 ORDER BY amount DESC, 1, 2`,
    ),
    giftCards: giftCardsOf(ctx, shift),
    refundList: all<Row<'refundList'>>(
      `SELECT r.return_no, r.refund_total AS amount, r.reason, COALESCE(u.full_name, 'Not recorded') AS name,
         iif(r.payout > 0, m.name, NULL) AS method, IFNULL(r.payout, 0) AS payout
       FROM sale_returns r LEFT JOIN users u ON u.id = r.user_id LEFT JOIN payment_methods m ON m.id = r.refund_method_id
       WHERE r.shift_id = ? ORDER BY r.id`,
    ),
    productsSold: all<Omit<ProductSold, 'unit_price'> & { points: number }>(
      `SELECT ${SOLD_AS} AS name, MAX(i.source_kind) AS source_kind, MAX(i.sku) AS sku, ROUND(SUM(i.quantity), 6) AS quantity,
         ROUND(SUM(i.returned_quantity), 6) AS returned, SUM(i.discount_amount) AS discounts, SUM(i.line_total) AS total,
         SUM(i.points_discount) AS points
       FROM ${LINES_SOLD} GROUP BY 1, i.product_id, i.variant_id ORDER BY SUM(i.line_total) DESC, 1`,
    ).map(({ points, ...sold }) => ({
      ...sold,
      unit_price:
        sold.quantity === 0 ? null : roundMoney((sold.total + sold.discounts + points) / sold.quantity),
    })),
    categoriesSold: all<Row<'categoriesSold'>>(
      `SELECT COALESCE(c.name, '') AS name, ROUND(SUM(i.quantity), 6) AS quantity, SUM(i.line_total) AS total
       FROM ${LINES_SOLD} LEFT JOIN products p ON p.id = i.product_id LEFT JOIN categories c ON c.id = p.category_id
       GROUP BY c.id ORDER BY SUM(i.line_total) DESC`,
    ),
    accountPayments: all<Row<'accountPayments'>>(
      `SELECT p.amount, COALESCE(c.name, '') AS customer, COALESCE(m.name, '') AS method, p.created_at
       FROM customer_payments p LEFT JOIN customers c ON c.id = p.customer_id
       LEFT JOIN payment_methods m ON m.id = p.payment_method_id WHERE p.shift_id = ? ORDER BY p.id`,
    ),
    expenseList: all<Row<'expenseList'>>(
      `SELECT e.reference_no, e.amount, e.description, COALESCE(c.name, '') AS category
       FROM expenses e LEFT JOIN expense_categories c ON c.id = e.category_id
       LEFT JOIN payment_methods m ON m.id = e.payment_method_id
       WHERE e.shift_id = ? AND e.deleted_at IS NULL AND COALESCE(m.kind, 'cash') = 'cash' ORDER BY e.id`,
    ),
    deposits: shiftDeposits(ctx, shiftId),
  };
}

/** Only the audit log knows of them. */
function cartsWithoutSale(
  { db }: ServiceContext,
  { user_id, branch_id, opened_at, closed_at }: ShiftRow,
  action: string,
): { count: number; total: number } {
  // The entries are matched by person, branch and time, both ends included. An open shift has no
  // end yet, and '9999' sorts after the timestamps as text, so everything since the opening
  // counts. A shift without a branch compares the column with itself, which lets entries of
  // whichever branch through. The unary plus keeps SQLite from using an index on that column, so
  // the search goes by action.
  return db
    .prepare<{ count: number; total: number }>(
      `SELECT COUNT(*) AS count, COALESCE(SUM(after_json ->> 'total'), 0) AS total FROM audit_logs
       WHERE action = ? AND +user_id = ? AND +branch_id = COALESCE(?, branch_id) AND +created_at BETWEEN ? AND ?`,
    )
    .get(action, user_id, branch_id, opened_at, closed_at ?? '9999')!;
}

/**
 * A total goes before an amount: an entry with total 5000 and amount 500 counts as 5000.
 */
const CARD_VALUE = `COALESCE(after_json ->> 'total', after_json ->> 'amount')`;

/**
 * The audit log gives the cards and their value, the cash movements what the drawer got for them.
 * Rows are grouped by entity and code, so a card issued with 2000 and topped up with 1000 in the
 * same shift is one row of 3000.
 */
function giftCardsOf(
  { db }: ServiceContext,
  { id, uuid, user_id, branch_id, opened_at, closed_at }: ShiftRow,
): ShiftReport['giftCards'] {
  // The arguments follow the placeholders as they stand in the text, so the id for the subselect
  // comes before the uuid. An entry that names no shift makes the comparison NULL, and IFNULL then
  // goes by person and branch; the time range applies either way. Movements other than cash_in are
  // subtracted: 3000 in and 1000 out leave 2000 received.
  return db
    .prepare<Row<'giftCards'>>(
      `SELECT COALESCE(after_json ->> 'code', after_json ->> 'batch_no') AS code,
         SUM(${CARD_VALUE}) AS amount, SUM(iif(after_json ->> 'paid' = 'bank', ${CARD_VALUE}, 0)) AS by_bank,
         (SELECT COALESCE(SUM(iif(m.kind = 'cash_in', m.amount, -m.amount)), 0) FROM cash_movements m
          WHERE m.shift_id = ? AND m.reference_type = 'gift_card' AND m.reference_id = CAST(entity_id AS INTEGER)) AS received
       FROM audit_logs WHERE action IN ('giftcard.issued', 'giftcard.topped_up', 'giftcard.batch_issued')
         -- Older entries don't name the shift.
         AND IFNULL(after_json ->> 'shift' = ?, +user_id = ? AND +branch_id = COALESCE(?, branch_id))
         AND +created_at BETWEEN ? AND ?
       GROUP BY entity_id, code ORDER BY MIN(id)`,
    )
    .all(id, uuid, user_id, branch_id, opened_at, closed_at ?? '9999');
}

function visibleShift(ctx: ServiceContext, id: number): ShiftRow {
  const shift = ctx.db
    .prepare<ShiftRow>(
      `SELECT s.*, u.full_name AS cashier_name FROM cash_shifts s LEFT JOIN users u ON u.id = s.user_id WHERE s.id = ?`,
    )
    .get(id);
  if (!shift) throw notFound(msg('errors.missing.shift'));
  // The owner is read from the row, so an unknown id has to be refused before this. The right to
  // any shift skips the check.
  if (!maySee(ctx, 'cash.shift.any')) assertVisible(ctx, 'shift', shift.user_id);
  return shift;
}

export type Drawer = Pick<CashShift, 'id' | 'opening_float' | 'cash_in' | 'cash_out' | 'cash_refunded'>;

/** What the drawer should hold. Cash payments are stored net of change. */
export function drawerFigures(ctx: ServiceContext, shift: Drawer): DrawerFigures {
  // There is no filter on status, unlike in the report's own queries. The cash of a voided sale
  // leaves through the refunds, so leaving the sale out here would take its cash off twice.
  const { cashSales } = ctx.db
    .prepare<{ cashSales: number }>(
      `SELECT COALESCE(SUM(p.amount), 0) AS cashSales
       FROM sales s CROSS JOIN sale_payments p ON p.sale_id = s.id JOIN payment_methods m ON m.id = p.payment_method_id
       WHERE s.shift_id = ? AND m.kind = 'cash'`,
    )
    .get(shift.id)!;
  const { opening_float, cash_refunded: refunds } = shift;
  const allLeft = leftFor(ctx, shift.id);
  // Starts from the shift's own column and adds the left entries of that kind. With 1000 in
  // cash_in and a left cash_in of 200, cashIn is 1200; a left cash_out of 50 goes to cashOut
  // alone.
  const withLeft = (moved: 'cash_in' | 'cash_out') =>
    allLeft.reduce((sum, { kind, amount }) => sum + (kind === moved ? amount : 0), shift[moved]);
  const [cashIn, cashOut] = [withLeft('cash_in'), withLeft('cash_out')];
  // A float of 10000, cash sales of 25000, 1200 in, 3000 out and 500 refunded give 32700. Nothing
  // stops the result from falling below zero.
  return {
    cashSales,
    cashIn,
    cashOut,
    refunds,
    expectedCash: opening_float + cashSales + cashIn - cashOut - refunds,
  };
}

/**
 * When cash moved. What somebody enters only after the count of its drawer had moved before that. Name the movements `m` and their
 * shift `s`.
 */
export const MOVED_AT = 'MIN(m.created_at, COALESCE(s.closed_at, m.created_at))';

/**
 * Money held for a customer: deposits on work, and what was paid on lay-bys. It is no sale yet. Its cash is in the drawer
 * figures already, as "cash_in" movements.
 */
const HELD_MONEY = `(
  SELECT r.uuid AS payment, p.payment_method_id, p.amount
  FROM deposit_receipts r JOIN deposit_receipt_payments p ON p.receipt_id = r.id
  WHERE r.shift_id = ? AND r.legacy = 0 AND r.status <> 'voided'
  UNION ALL SELECT l.id, l.payment_method_id, l.amount FROM cash_shifts h JOIN layby_payments l ON l.shift_uuid = h.uuid
  WHERE h.id = ? AND l.refunded_at IS NULL)`;

/**
 * A receipt paid partly in cash and partly by card has two rows with the same `payment`. It counts
 * once in the total and once under each method, so the counts by method can add up to more than
 * `count`.
 */
function shiftDeposits({ db }: ServiceContext, shiftId: number): ShiftDeposits {
  const totals = db
    .prepare<{ count: number; total: number }>(
      `SELECT COUNT(DISTINCT payment) AS count, COALESCE(SUM(amount), 0) AS total FROM ${HELD_MONEY}`,
    )
    .get(shiftId, shiftId)!;
  const byMethod = db
    .prepare<TenderTotal>(
      `SELECT m.name, m.kind, SUM(amount) AS amount, COUNT(DISTINCT payment) AS count
       FROM ${HELD_MONEY} JOIN payment_methods m ON m.id = payment_method_id
       GROUP BY m.id ORDER BY m.sort_order, m.id`,
    )
    .all(shiftId, shiftId);
  return { ...totals, byMethod };
}
