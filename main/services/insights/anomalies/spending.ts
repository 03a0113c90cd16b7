/*
 * Looks for irregularities in what the business pays: dearer purchase prices, supplier payments
 * made twice and spending that leaps up. Each detector reads its own span of days and compares
 * recent records with earlier ones of the same supplier, goods or category. Medians serve as the
 * usual price or spending, so that one odd order or month hardly moves them. Each finding names an
 * evidence report with filters, and a fingerprint made from what it is about.
 */
import { addDays } from '../../../../shared/days.ts';
import {
  baseline,
  median,
  robustZ,
  type Sensitivity,
  severityOf,
} from '../../../../shared/insights/anomalies.ts';
import { round1 } from '../../../../shared/insights/changes.ts';
import { roundHalfUp } from '../../../../shared/rounding.ts';
import type { ServiceContext } from '../../../context.ts';
import { daysEnding } from '../../reports/businessFigures.ts';
import { select } from '../../reports/query.ts';
import { during, localDay, lookUp, onDays, sql } from '../../reports/sql.ts';
import { beginningOf, clockDays } from '../../settings/clock.ts';
import type { Finding } from '../records.ts';
import { severityFrom } from './measures.ts';

/**
 * The rise in percent from which a price is reported. At normal, goods that usually cost 6.10 must
 * reach 7.32.
 */
const RISE_NEEDED: Record<Sensitivity, number> = { high: 10, normal: 20, low: 30 };

/**
 * Ends inside an open WHERE, to be continued with AND. Costs above zero also keep the median above
 * zero, by which the rise is divided.
 */
const ORDER_LINES = sql`purchase_orders o CROSS JOIN purchase_order_items i ON i.purchase_order_id = o.id
  WHERE o.status <> 'cancelled' AND o.deleted_at IS NULL AND i.unit_cost > 0`;

type OrderLine = Record<'supplier' | 'product' | 'po_number' | 'day', string> &
  Record<'supplier_id' | 'product_id' | 'unit_cost', number> & { variant_id: number | null };

/** A price far above what the same supplier asked for the same product in the half year before. */
export function supplierPriceJumps(ctx: ServiceContext, today: string, sensitivity: Sensitivity): Finding[] {
  const needed = RISE_NEEDED[sensitivity];
  // Only lines of the last 30 days can raise a finding, but the query reads 180 days more, so that
  // even the oldest of them has its full half year to be compared with.
  const since = addDays(today, -30);
  const lines = select<OrderLine>(
    ctx,
    sql`SELECT o.supplier_id, ${lookUp('suppliers', 'o.supplier_id')} AS supplier, o.po_number, substr(o.order_date, 1, 10) AS day,
      i.product_id, i.variant_id, i.name AS product, i.unit_cost
    FROM ${ORDER_LINES} AND ${onDays('o.order_date', { from: addDays(since, -180), to: today })}`,
  );
  const keyOf = (line: OrderLine) => `${line.supplier_id}:${line.product_id}`;
  // A large one always costs more than a small one.
  const goodsOf = (line: OrderLine) => `${keyOf(line)}:${line.variant_id ?? ''}`;
  const prices = Map.groupBy(lines, goodsOf);
  return lines.flatMap((line): Finding | [] => {
    if (line.day < since) return [];
    const from = addDays(line.day, -180);
    // Orders of the same day don't count as earlier, whatever their sequence. Every line was put
    // into a group itself, so the lookup cannot fail. With fewer than two earlier prices there is
    // no usual one yet, and a variant ordered for the first time raises nothing.
    const earlier = prices.get(goodsOf(line))!.filter(({ day }) => day >= from && day < line.day);
    if (earlier.length < 2) return [];
    const usual = median(earlier.map(({ unit_cost }) => unit_cost));
    // With earlier prices of 600, 610 and 620 the usual is 610, and 915 is a rise of 305, or 50%.
    // At normal that is medium, which starts at 40%; high starts at 60%.
    const rise = ((line.unit_cost - usual) * 100) / usual;
    if (rise < needed) return [];
    return {
      code: 'supplier_price_jump',
      severity: severityFrom(rise, 2 * needed, 3 * needed),
      entity: { type: 'supplier', id: line.supplier_id, name: line.supplier },
      period: { from: line.day, to: line.day },
      figures: {
        product: line.product,
        unit_cost: line.unit_cost,
        usual_cost: roundHalfUp(usual),
        rise_percent: round1(rise),
        order: line.po_number,
      },
      evidenceReport: {
        key: 'purchase_lines',
        filters: { from, to: today, productId: line.product_id, supplierId: line.supplier_id },
      },
      fingerprint: `supplier_price_jump:${keyOf(line)}:${line.po_number}`,
      about_staff: false,
    };
  });
}

/** The same amount paid to the same supplier twice within three days. Whoever corrects a payment voids it and enters it again. */
export function duplicatePayments(ctx: ServiceContext, today: string): Finding[] {
  const month = clockDays(ctx, daysEnding(today, 31));
  // The first part reaches back 33 days although only the last 31 are reported, so a payment of
  // the first day still finds a twin three days older. A voided payment drops out through NOT
  // EXISTS and its negative counterpart through amount > 0, which leaves the corrected one alone.
  // Requiring a.id < b.id gives each pair once and never pairs a payment with itself; three equal
  // payments within three days make three findings.
  return select<
    Record<'name' | 'ids' | 'first' | 'second', string> & { supplier_id: number; amount: number }
  >(
    ctx,
    sql`WITH paid AS MATERIALIZED (
      SELECT id, supplier_id, amount, created_at FROM supplier_payments p
      WHERE amount > 0 AND created_at >= ${beginningOf(ctx, addDays(today, -33))}
        AND NOT EXISTS (SELECT 1 FROM supplier_payments WHERE supplier_id = p.supplier_id AND voids_uuid = p.uuid)
    )
    SELECT b.supplier_id, ${lookUp('suppliers', 'b.supplier_id')} AS name, b.amount, a.id || ':' || b.id AS ids,
      ${localDay('a.created_at', month)} AS first, ${localDay('b.created_at', month)} AS second
    FROM paid b JOIN paid a ON a.supplier_id = b.supplier_id AND a.amount = b.amount AND a.id < b.id
    WHERE ${during('b.created_at', month)} AND ABS(julianday(b.created_at) - julianday(a.created_at)) <= 3
    ORDER BY a.id, b.id`,
  ).map(({ supplier_id, name, ids, ...figures }) => {
    // A payment that arrived by sync may have the higher id and the earlier day.
    const { first, second } = figures;
    // Days are ISO text, so comparing them as strings gives their order in time. The figures keep
    // first and second as they came, by id.
    const period = first <= second ? { from: first, to: second } : { from: second, to: first };
    return {
      code: 'duplicate_supplier_payment',
      severity: 'high',
      entity: { type: 'supplier', id: supplier_id, name },
      period,
      figures,
      evidenceReport: { key: 'supplier_payments', filters: { ...period, supplierId: supplier_id } },
      fingerprint: `duplicate_supplier_payment:${ids}`,
      about_staff: false,
    };
  });
}

/** A category's last 30 days against the six spans of 30 days before. */
export function expenseSpikes(ctx: ServiceContext, today: string, threshold: number): Finding[] {
  // Span 0 holds today and the 29 days before it, span 1 days 30 to 59, and so on to span 6, which
  // ends at day 209. Expenses without a category form a group of their own, with a null id and the
  // name 'Expenses'.
  const spent = select<{ id: number | null; name: string; span: number; amount: number }>(
    ctx,
    sql`SELECT category_id AS id, IFNULL(${lookUp('expense_categories', 'e.category_id')}, 'Expenses') AS name,
      CAST((julianday(${today}) - julianday(date(expense_date))) / 30 AS INTEGER) AS span, TOTAL(amount) AS amount
    FROM expenses e WHERE deleted_at IS NULL AND ${onDays('expense_date', daysEnding(today, 210))} GROUP BY +category_id, 3`,
  );
  const period = daysEnding(today, 30);
  return [...Map.groupBy(spent, ({ id }) => id)].flatMap(([id, spans]): Finding | [] => {
    // A span without expenses has no row and counts as zero. The first of the seven is the current
    // one, the other six are its history.
    const [amount = 0, ...earlier] = Array.from(
      { length: 7 },
      (_, n) => spans.find(({ span }) => span === n)?.amount ?? 0,
    );
    // A category used in fewer than three of the six earlier spans has no habit to depart from, so
    // a new one raises nothing however large the amount.
    if (earlier.filter((value) => value > 0).length < 3) return [];
    const usual = baseline(earlier);
    const z = robustZ(amount, usual, usual.median / 10);
    // Half as much again is required besides the z score. A weekly bill of 20.00 falls five times
    // into some spans and four times into most: 100.00 against a usual 80.00 stays under the
    // 120.00 needed, while 400.00 passes.
    if (z < threshold || amount < 1.5 * usual.median) return [];
    return {
      code: 'expense_spike',
      severity: severityOf(z, threshold),
      entity: { type: 'expense_category', id, name: spans[0]!.name },
      period,
      figures: { amount, usual_amount: roundHalfUp(usual.median) },
      evidenceReport: { key: 'expenses', filters: { ...period, expenseCategoryId: id ?? undefined } },
      fingerprint: `expense_spike:${id}:${today.slice(0, 7)}`,
      about_staff: false,
    };
  });
}
