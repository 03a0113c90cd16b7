/** What went into and out of stock. A movement is `m`, a stock issue `o`, a line of it `l`. */

import { ADJUSTMENT_KINDS, WAREHOUSE_MOVEMENT_TYPES } from '../../../../shared/reports/report.ts';
import type { ServiceContext } from '../../../context.ts';
import { IN_WAREHOUSE } from '../../inventory/history/rows.ts';
import { CORRECTED_AT } from '../../inventory/movements.ts';
import { correctedOn } from '../businessFigures.ts';
import { type ReportQueries, type RunParams, select } from '../query.ts';
import { during, goodsNameOf, lookUp, oneOf, optional, pinned, Sql, sql, userName } from '../sql.ts';

/**
 * select() only casts its rows. That `movement_type` is a key of ADJUSTMENT_KINDS therefore
 * depends on the types which the query asks for.
 */
type Adjustment = { movement_type: keyof typeof ADJUSTMENT_KINDS };

/**
 * The time is left out, because adjustmentLines() puts the corrected one in its place.
 */
const MOVED = sql`${goodsNameOf('m')} AS name, m.movement_type, m.note, ${userName('m.user_id')} AS user_name`;
const MOVEMENT = sql`m.created_at, ${MOVED}`;
const HERE = lookUp('warehouses', 'm.warehouse_id');
/**
 * A cost of 0 counts as unknown: first the movement's own cost, then the variant's, then the
 * product's. The sign follows the quantity, so 3 pieces lost with only a product cost of 250 are
 * worth -750.
 */
const VALUE = sql`ROUND(m.quantity * COALESCE(NULLIF(m.unit_cost, 0),
  NULLIF(${lookUp('product_variants', 'm.variant_id', 'cost_price')}, 0), ${lookUp('products', 'm.product_id', 'cost_price')}))`;
/**
 * The id decides between movements of the same moment, so that a limit cuts them at a fixed place.
 */
const NEWEST_FIRST = sql`m.created_at DESC, m.id DESC`;
/**
 * One map both selects the adjustment types and names their kinds. A type added there enters these
 * reports without a change here.
 */
const ADJUSTMENTS = Object.keys(ADJUSTMENT_KINDS);

/** The branch where the goods lie. Whoever moved them may work in another one. */
function movements(q: RunParams, types?: readonly string[], when = during('m.created_at', q)): Sql {
  // The text ends inside its WHERE, so a caller may go on with AND, GROUP BY or ORDER BY. A
  // movement type from the parameters comes on top of `types`: one that is not among them leaves
  // no rows.
  return sql`stock_movements m WHERE ${when} AND ${types ? oneOf('m.movement_type', types) : sql`TRUE`}
    ${optional(
      ['m.warehouse_id IN (SELECT id FROM warehouses WHERE branch_id = ?)', q.branchId],
      ['m.user_id = ?', q.userId],
      ['m.warehouse_id = ?', q.warehouseId],
      ['m.product_id = ?', q.productId],
      ['m.movement_type = ?', q.movementType],
      ['(SELECT category_id FROM products WHERE id = m.product_id) = ?', q.categoryId],
    )}`;
}

const withKind = (row: Adjustment) => ({ ...row, kind: ADJUSTMENT_KINDS[row.movement_type] });

/**
 * The types must be keys of ADJUSTMENT_KINDS, or withKind() leaves `kind` undefined; as plain
 * strings they are not checked by the compiler. ORDER BY 1 sorts by the first column, which is the
 * corrected time and not the movement's own.
 */
function adjustmentLines(ctx: ServiceContext, q: RunParams, types: readonly string[]) {
  return select<Adjustment>(
    ctx,
    sql`SELECT ${new Sql(CORRECTED_AT)} AS created_at, ${MOVED}, m.quantity, ${VALUE} AS value, ${HERE} AS warehouse_name
    FROM ${movements(q, types, correctedOn(q))} ORDER BY 1 DESC, m.id DESC LIMIT ${q.limit}`,
  ).map(withKind);
}

const ISSUED_FROM = lookUp('warehouses', 'o.from_warehouse_id');
/**
 * An issue without a receiving warehouse shows its department instead.
 */
const ISSUED_TO = sql`COALESCE(${lookUp('warehouses', 'o.to_warehouse_id')}, o.department)`;
/**
 * What was returned is not charged: 10 issued, 4 returned at 250 make 1500. Each line is rounded
 * by itself, so the totals of the other issue reports equal the sum of the lines shown.
 */
const ISSUED_VALUE = sql`ROUND((l.quantity_issued - l.quantity_returned) * l.unit_cost)`;

/** The other end of a movement: the supplier, or the place of its transfer or issue that is not the movement's own. */
const THERE = sql`CASE m.reference_type
  WHEN 'goods_receipt' THEN (SELECT u.name FROM goods_receipts g JOIN purchase_orders o ON o.id = g.purchase_order_id
    JOIN suppliers u ON u.id = o.supplier_id WHERE g.id = m.reference_id)
  WHEN 'stock_transfer' THEN (
    SELECT ${lookUp('warehouses', 'iif(o.from_warehouse_id = m.warehouse_id, o.to_warehouse_id, o.from_warehouse_id)')}
    FROM stock_transfers o WHERE o.id = m.reference_id)
  WHEN 'stock_issue' THEN (SELECT iif(o.from_warehouse_id = m.warehouse_id, ${ISSUED_TO}, ${ISSUED_FROM})
    FROM stock_issues o WHERE o.id = m.reference_id)
  END`;

/** Goods that only went into a bin or out of one stayed in their warehouse. */
const LEFT_OR_CAME = new Sql(`(${IN_WAREHOUSE}) IS NOT TRUE`);

function issuesOf(q: RunParams): Sql {
  // A warehouse matches at either end. For an issue to a department the second end may be NULL,
  // which matches nothing but does not prevent a match on the first.
  return sql`${pinned('o.id = ?', q.issueId, during('o.created_at', q))} AND o.deleted_at IS NULL ${optional(
    ['o.branch_id = ?', q.branchId],
    ['o.requested_by = ?', q.userId],
    ['? IN (o.from_warehouse_id, o.to_warehouse_id)', q.warehouseId],
  )}`;
}

/**
 * The inner join drops issues that have no matching line. With a product chosen, the value of an
 * issue in stock_issues is that of this product's lines alone.
 */
function issuedLines(q: RunParams): Sql {
  return sql`stock_issues o JOIN stock_issue_items l ON l.issue_id = o.id
    WHERE ${issuesOf(q)} ${optional(['l.product_id = ?', q.productId])}`;
}

export const stockMovementQueries: ReportQueries = {
  // Without `types`, movements() puts TRUE in their place, so a movement of any type is listed.
  stock_movement: (ctx, q) =>
    select(
      ctx,
      sql`SELECT ${MOVEMENT}, m.quantity, m.after_quantity, ${HERE} AS warehouse_name
      FROM ${movements(q)} ORDER BY ${NEWEST_FIRST} LIMIT ${q.limit}`,
    ),

  /** The largest loss first. */
  stock_adjustments: (ctx, q) =>
    select<Adjustment>(
      ctx,
      sql`SELECT m.product_id, ${lookUp('products', 'm.product_id')} AS name, m.movement_type,
        COUNT(*) AS times, ROUND(TOTAL(MAX(m.quantity, 0)), 6) AS added, ROUND(TOTAL(MAX(-m.quantity, 0)), 6) AS removed,
        SUM(${VALUE}) AS value
      FROM ${movements(q, ADJUSTMENTS, correctedOn(q))} GROUP BY +m.product_id, m.movement_type ORDER BY value LIMIT ${q.limit}`,
    ).map(withKind),

  // It uses the same types and the same corrected day as stock_adjustments, so these are the lines
  // behind the sums there.
  stock_adjustment_lines: (ctx, q) => adjustmentLines(ctx, q, ADJUSTMENTS),

  // Both types must stay in ADJUSTMENT_KINDS, since the rows get their kind from it.
  stock_damage: (ctx, q) => adjustmentLines(ctx, q, ['damage', 'expiry']),

  // The sign tells the direction. A transfer of 5 from A to B reads "from A to B" on both of its
  // rows: on the -5 in A, HERE is the source, and on the 5 in B, THERE is. THERE is NULL for
  // references other than its three kinds. LEFT_OR_CAME uses IS NOT TRUE, which also keeps rows
  // where the test gives NULL.
  warehouse_movements: (ctx, q) =>
    select(
      ctx,
      sql`SELECT ${MOVEMENT}, ABS(m.quantity) AS moved,
        iif(m.quantity < 0, ${HERE}, ${THERE}) AS from_place, iif(m.quantity < 0, ${THERE}, ${HERE}) AS to_place
      FROM ${movements(q, WAREHOUSE_MOVEMENT_TYPES)} AND ${LEFT_OR_CAME} ORDER BY ${NEWEST_FIRST} LIMIT ${q.limit}`,
    ),

  // Grouping by the issue's id leaves one issue in each group, so its other columns have a single
  // value.
  stock_issues: (ctx, q) =>
    select(
      ctx,
      sql`SELECT o.id AS issue_id, o.created_at, o.issue_no, ${ISSUED_FROM} AS from_place,
        ${ISSUED_TO} AS to_place, o.status, ${userName('o.requested_by')} AS user_name, TOTAL(${ISSUED_VALUE}) AS value
      FROM ${issuedLines(q)} GROUP BY o.id ORDER BY o.id DESC LIMIT ${q.limit}`,
    ),

  // The name is looked up in products, while stock_issue_lines shows the one written on the line.
  // The two can differ after a product was renamed.
  stock_issues_by_item: (ctx, q) =>
    select(
      ctx,
      sql`SELECT l.product_id, ${lookUp('products', 'l.product_id')} AS name, ROUND(TOTAL(l.quantity_requested), 6) AS requested,
        ROUND(TOTAL(l.quantity_issued), 6) AS issued, ROUND(TOTAL(l.quantity_returned), 6) AS returned_quantity,
        TOTAL(${ISSUED_VALUE}) AS value
      FROM ${issuedLines(q)} GROUP BY l.product_id ORDER BY value DESC LIMIT ${q.limit}`,
    ),

  // The line's id keeps the lines of one issue in the order in which they were added.
  stock_issue_lines: (ctx, q) =>
    select(
      ctx,
      sql`SELECT o.created_at, o.issue_no, l.name, l.quantity_requested AS requested,
        l.quantity_issued AS issued, l.quantity_returned AS returned_quantity, ${ISSUED_VALUE} AS value
      FROM ${issuedLines(q)} ORDER BY o.id DESC, l.id LIMIT ${q.limit}`,
    ),
};
