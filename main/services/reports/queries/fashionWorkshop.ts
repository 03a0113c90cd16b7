/** A fashion house's production batches `b`, materials, workers and equipment `a`. */

import { assetTypeLabel } from '../../../../shared/fashion/equipment.ts';
import { roundMoney } from '../../../../shared/money.ts';
import { tidyQuantity } from '../../../../shared/quantity.ts';
import { costReport } from '../../equipment/costs.ts';
import { productivity } from '../../hr/pay/productivity.ts';
import { estimateVsActual } from '../../materials/costs.ts';
import { seesAll } from '../../users/visibility.ts';
import { percent, type ReportQueries, select, visibleTo } from '../query.ts';
import { during, lookUp, onDays, sql, userName } from '../sql.ts';
import { LINE_COST } from './conditions.ts';
import { fashionCosting } from './fashionCosting.ts';

/**
 * Lists the number columns that the code after a query computes with. It is a promise to the
 * compiler and checks nothing at run time, so a column renamed in the SQL must be renamed here
 * too.
 */
type Figures<Key extends string> = Record<Key, number>;
type Asset = { asset_type: string | null };

/**
 * Holds the condition and the order together, so just a LIMIT can follow it. A further condition
 * has to stand before it.
 */
const REGISTER = sql`a.deleted_at IS NULL ORDER BY a.asset_type, a.name`;

/**
 * Costing and assets show the present state and don't read the period. The other queries apply it,
 * by the date that fits their records.
 */
export const fashionWorkshopQueries: ReportQueries = {
  fashion_costing: fashionCosting,

  // Revenue is without tax, and atelier lines are left out. IS NOT also keeps lines whose
  // source_kind is null, which `<>` would drop. The best sellers are limited before products are
  // joined, so names are looked up for those rows alone, and the order is then set again. The
  // margin is on revenue and the markup on cost: 15,000 sold at a cost of 10,000 gives 5,000 in
  // 15,000 and 5,000 in 10,000. Without a cost there is no markup.
  fashion_revenue_style: (ctx, q) =>
    select<Figures<'revenue' | 'cost'>>(
      ctx,
      sql`SELECT COALESCE(${lookUp('collections', 'p.collection_id')}, 'No collection') AS collection,
        p.name AS style, p.style_code, units, revenue, cost
      FROM (
        SELECT i.product_id, ROUND(SUM(i.quantity), 6) AS units,
          SUM(i.line_total - i.tax_amount) AS revenue, SUM(${LINE_COST}) AS cost
        FROM sales s CROSS JOIN sale_items i ON i.sale_id = s.id
        WHERE ${onDays('s.sale_date', q)} AND s.status <> 'voided' AND i.source_kind IS NOT 'atelier_order' AND +i.product_id IS NOT NULL
          AND ${visibleTo(ctx, 'sale', 's.user_id')}
        GROUP BY i.product_id ORDER BY revenue DESC LIMIT ${q.limit}
      ) sold JOIN products p ON p.id = sold.product_id ORDER BY revenue DESC`,
    ).map((row) => ({
      ...row,
      margin: percent(row.revenue - row.cost, row.revenue),
      markup: row.cost ? percent(row.revenue - row.cost, row.cost) : null,
    })),

  /** An order names its client and what it is worth. */
  fashion_estimate_actual: (ctx, q) =>
    (seesAll(ctx, 'atelier') ? (['orders', 'batches'] as const) : (['batches'] as const))
      .flatMap((kind) =>
        estimateVsActual(ctx, kind, q.from, q.to).map(({ id: _, status: __, ...row }) => ({
          ...row,
          kind: kind === 'orders' ? 'Order' : 'Batch',
          difference_percent: row.difference_percent ?? 0,
          margin_percent: row.margin_percent ?? 0,
        })),
      )
      .slice(0, q.limit),

  /** Tailors who have no production keep their cloth among the other products. */
  fashion_material_usage: (ctx, q) =>
    select<Figures<'planned' | 'batches' | 'wasted' | 'bespoke' | 'cost_price'>>(
      ctx,
      sql`SELECT p.name AS material,
        p.material_kind, p.cost_price, COALESCE(cut.planned, 0) AS planned, COALESCE(cut.used, 0) AS batches,
        COALESCE(cut.wasted, 0) AS wasted, COALESCE(ordered.used, 0) AS bespoke
      FROM products p LEFT JOIN (
        SELECT m.product_id, ROUND(SUM(m.planned_qty), 6) AS planned, ROUND(SUM(m.issued_qty - m.returned_qty), 6) AS used,
          ROUND(SUM(m.wasted_qty), 6) AS wasted
        FROM batch_materials m JOIN production_batches b ON b.id = m.batch_id
        WHERE ${during('COALESCE(b.cut_at, b.created_at)', q)} GROUP BY m.product_id
      ) cut ON cut.product_id = p.id LEFT JOIN (
        SELECT product_id, ROUND(SUM(iif(kind = 'return', -quantity, quantity)), 6) AS used
        FROM atelier_order_materials WHERE ${during('created_at', q)} GROUP BY product_id
      ) ordered ON ordered.product_id = p.id
      WHERE p.deleted_at IS NULL AND p.id IN (
        SELECT id FROM products WHERE material_kind IS NOT NULL
        UNION SELECT product_id FROM atelier_order_materials WHERE ${during('created_at', q)}
      ) ORDER BY +p.name COLLATE NOCASE LIMIT ${q.limit}`,
    ).flatMap(({ cost_price, ...row }) => {
      // Cloth goes into batches and into bespoke orders, and both count as used. With 44 in
      // batches and 6 bespoke, 50 were used.
      const used = tidyQuantity(row.batches + row.bespoke);
      // A material that was planned but not used stays in, as its variance matters. Rows dropped
      // here have already counted towards the SQL limit, so the report may be shorter than the
      // limit.
      if (!used && !row.planned) return [];
      // Bespoke use has no plan to be held against, so it stays out: 44 in batches against 40
      // planned is 4 over in 40, whatever the orders took.
      const variance = percent(row.batches - row.planned, row.planned);
      // Waste is recorded for batches alone and is measured against their use. The value takes the
      // product's present cost price, not the price at the time of use.
      return {
        ...row,
        used,
        variance,
        waste_rate: percent(row.wasted, row.batches),
        value: roundMoney(used * cost_price),
      };
    }),

  // The yield waits for completion: until then it shows 0, which doesn't mean that everything
  // failed. The estimate is for the whole batch, so it is divided by the planned pieces and
  // rounded down, as 100,000 for 30 pieces gives 3,333, to stand beside unit_cost. A batch with
  // nothing planned gets 0 instead of a division by zero.
  fashion_batch_yield: (ctx, q) =>
    select<Figures<'planned_qty' | 'produced_qty' | 'estimated_cost'> & { status: string }>(
      ctx,
      sql`SELECT b.uuid AS batch_uuid,
        b.batch_no, ${lookUp('products', 'b.product_id')} AS style, b.status, b.planned_qty, b.produced_qty, b.rejected_qty,
        b.estimated_cost, b.unit_cost, b.completed_at
      FROM production_batches b WHERE b.deleted_at IS NULL AND ${during('b.created_at', q)}
      ORDER BY b.id DESC LIMIT ${q.limit}`,
    ).map(({ estimated_cost, ...row }) => ({
      ...row,
      yield: row.status === 'completed' ? percent(row.produced_qty, row.planned_qty) : 0,
      estimated_unit: row.planned_qty ? Math.floor(estimated_cost / row.planned_qty) : 0,
    })),

  // Sets what workers earned by their tasks beside what payroll paid them. The workers come from
  // productivity, so somebody with a payslip but no line there doesn't appear.
  fashion_productivity(ctx, q) {
    // A posted run that overlaps the period at all counts in full. A run for days 1 to 30 goes
    // whole into a report on days 25 to 31, so paid and earned may cover different days.
    const payslips = select<Figures<'user_id' | 'pieces' | 'net'>>(
      ctx,
      sql`SELECT l.user_id, SUM(l.piece_earnings) AS pieces, SUM(l.net) AS net
      FROM payroll_lines l JOIN payroll_runs r ON r.id = l.run_id
      WHERE r.status = 'posted' AND r.deleted_at IS NULL AND r.period_to >= ${q.from} AND r.period_from <= ${q.to}
      GROUP BY l.user_id`,
    );
    // The query groups by user, so no entry overwrites another. Workers without a payslip find
    // none and show 0.
    const paid = new Map(payslips.map((row) => [row.user_id, row]));
    return productivity(ctx, q).map((worker) => ({
      user_id: worker.user_id,
      name: worker.full_name,
      pieces: worker.pieces,
      tasks: worker.tasks,
      earned: worker.earnings,
      paid_piece: paid.get(worker.user_id)?.pieces ?? 0,
      paid_net: paid.get(worker.user_id)?.net ?? 0,
      on_time: worker.on_time_percent ?? 0,
      rework: worker.rework_percent,
      variance: worker.material_variance_percent ?? 0,
    }));
  },

  // Joins two logs into one list, newest first. The columns of a UNION are matched by position and
  // named by the first SELECT, so both halves must keep the same order. A failed check has no
  // quantity or cost and gives the labels of its failed items as the reason.
  fashion_rework(ctx, q) {
    const found = select(
      ctx,
      sql`SELECT r.created_at AS at, 'Rework' AS kind,
        COALESCE(${lookUp('production_batches', 'r.batch_id', 'batch_no')}, ${lookUp('atelier_orders', 'r.order_id', 'order_no')}) AS reference,
        r.stage, r.reason, r.quantity, r.cost, ${userName('r.responsible_user_id')} AS responsible, r.status
      FROM rework_log r WHERE r.deleted_at IS NULL AND ${during('r.created_at', q)}
      UNION ALL SELECT c.created_at, 'QC failure', ${lookUp('production_batches', 'c.reference_id', 'batch_no')}, 'Quality check',
        (SELECT group_concat(value ->> 'label', ', ') FROM json_each(c.items_json) WHERE NOT value ->> 'ok'),
        0, 0, ${userName('c.user_id')}, 'failed'
      FROM checklist_runs c WHERE c.reference_type = 'production_batch' AND c.passed = 0 AND ${during('c.created_at', q)}
      ORDER BY at DESC`,
    );
    // Counted before the slice, so the totals cover the whole period even when the limit hides
    // rows: of 12 found with 9 'Rework', 3 are QC failures. The text must match the literal in the
    // SQL.
    const rework = found.filter(({ kind }) => kind === 'Rework').length;
    return { rows: found.slice(0, q.limit), meta: { rework, qc_failures: found.length - rework } };
  },

  // TOTAL gives 0 for an asset without depreciation, where SUM would give null, so its book value
  // is its cost. One that cost 500,000 with 120,000 written off stands at 380,000. The column name
  // "with" is quoted because it is an SQL keyword.
  fashion_assets: (ctx, q) =>
    select<Asset & Figures<'cost' | 'depreciated'>>(
      ctx,
      sql`SELECT a.name, a.asset_type, a.serial_no, a.purchase_date, a.cost,
        (SELECT TOTAL(amount) FROM asset_depreciation WHERE asset_id = a.id) AS depreciated,
        replace(a.condition, '_', ' ') AS condition, COALESCE(${userName('a.assigned_user_id')}, 'Workshop') AS "with",
        a.location, a.status
      FROM fixed_assets a WHERE ${REGISTER} LIMIT ${q.limit}`,
    ).map(({ asset_type, ...row }) => ({
      ...row,
      type: assetTypeLabel(asset_type),
      book_value: row.cost - row.depreciated,
    })),

  // A fuel figure of 0 may also mean that there was none to compute, since null becomes 0 here.
  fashion_maintenance: (ctx, q) =>
    costReport(ctx, q.from, q.to).map(({ id: _, ...row }) => ({
      ...row,
      fuel_per_hour: row.fuel_per_hour ?? 0,
    })),
};
