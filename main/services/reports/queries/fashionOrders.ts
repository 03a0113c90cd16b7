/** A fashion house's orders `o`, payments and clients. */

import { ageingBucket, deliveryRisk } from '../../../../shared/fashion/orders.ts';
import { DELIVERED_STAGE, normaliseStages, READY_STAGE } from '../../../../shared/fashion/stages.ts';
import { now } from '../../../db/time.ts';
import { MEMBER_ORDER_ID, ORDER_OWES, ORDER_OWING, ORDER_PAID } from '../../atelier/orderSql.ts';
import { allDays, dayOf } from '../../settings/clock.ts';
import { getSettings } from '../../settings/settings.ts';
import { earnedOn } from '../../tradeWork/returned.ts';
import { onlyOwner } from '../../users/visibility.ts';
import { depositsPosition, revenueByStream } from '../fashionFigures.ts';
import { percent, type ReportQueries, select, sum, visibleTo } from '../query.ts';
import { during, localDay, lookUp, onDays, optional, Sql, sql, userName } from '../sql.ts';

/**
 * Names just the columns that the pipeline computes with. The query selects more, and the spread
 * passes them on to the report.
 */
type OpenOrder = { stage: string; order_date: string; expected_at: string | null };
type OwingOrder = {
  customer_id: number;
  client: string;
  phone: string | null;
  order_date: string;
  balance_due: number;
};

const CLIENT = sql`${lookUp('customers', 'o.customer_id')} AS client`;
/**
 * Delivered orders stay in, so this is wider than the pipeline's condition, which asks for status
 * 'open'.
 */
const LIVE = sql`o.deleted_at IS NULL AND o.status <> 'cancelled'`;
/**
 * Wrapped in Sql so that it goes into a query as an expression. A plain string in the template
 * stands for a value, as READY_STAGE does in the groups query.
 */
const OWING = new Sql(ORDER_OWING);
/**
 * The keys are the results of deliveryRisk. The pipeline's late count compares with RISKS.late and
 * not with a literal, so a changed label keeps the count right.
 */
const RISKS = { late: 'Late', at_risk: 'At risk', on_time: 'On time' };

/** The sale `s` has more than atelier orders, which count by themselves. Few sales have any, so those are looked up. */
const SOLD_GOODS = sql`s.id NOT IN (SELECT i.sale_id FROM sale_items i WHERE i.source_kind = 'atelier_order'
  AND NOT EXISTS (SELECT 1 FROM sale_items WHERE sale_id = i.sale_id AND source_kind IS NOT 'atelier_order'))`;

export const fashionOrderQueries: ReportQueries = {
  // The stage code goes to deliveryRisk, while the row shows its label. Both read the untouched
  // `order`, so the label that replaces `stage` in the new row doesn't disturb the risk.
  fashion_pipeline(ctx, q) {
    const { stages, at_risk_hours } = getSettings(ctx.db).fashion;
    // A code that the settings no longer list has no entry here, and its order then shows the bare
    // code.
    const labels = new Map(normaliseStages(stages).map(({ code, label }) => [code, label]));
    // One instant serves the whole list, so the days open and the risk of two rows can't disagree
    // about the time. Days are whole and rounded down: an order placed 60 hours ago is 2 days
    // open.
    const at = new Date();
    // The limit applies to the open orders, as in the atelier's own list, and only then the period.
    const rows = select<OpenOrder>(
      ctx,
      sql`SELECT o.uuid AS order_uuid, o.order_no, ${CLIENT}, o.stage, o.order_date,
        o.expected_at, o.total, o.balance_due, ${userName('o.designer_id')} AS designer
      FROM atelier_orders o WHERE o.status = 'open' AND o.deleted_at IS NULL
        AND ${visibleTo(ctx, 'atelier', 'o.sales_rep_id', { orUnowned: true })}
        ${optional(['o.customer_id = ?', q.customerId || undefined])}
      ORDER BY o.expected_at NULLS LAST, o.id DESC LIMIT ${q.limit}`,
    )
      .map((order) => ({
        ...order,
        stage: labels.get(order.stage) ?? order.stage,
        order_date: dayOf(ctx, order.order_date),
        days_open: Math.floor((at.getTime() - Date.parse(order.order_date)) / 86_400_000),
        risk: RISKS[deliveryRisk(order.expected_at, order.stage, at_risk_hours, at)],
      }))
      .filter(({ order_date }) => order_date >= q.from && order_date <= q.to);
    // Counted after the limit and the period filter, so the figure matches the rows on show and
    // not the whole workshop.
    return { rows, meta: { late: rows.filter(({ risk }) => risk === RISKS.late).length } };
  },

  // Weeks start on Monday, and the days before a year's first Monday are week 00, so a week that
  // spans New Year gives two rows. An order without an expected date counts as on time, because
  // the IS NULL test makes its term 1.
  fashion_late_rate(ctx, q) {
    const rows = select<{ delivered: number; on_time: number }>(
      ctx,
      sql`SELECT strftime('%Y-W%W', ${localDay('o.delivered_at', q)}) AS week,
        COUNT(*) AS delivered, SUM(o.expected_at IS NULL OR julianday(o.delivered_at) <= julianday(o.expected_at)) AS on_time
      FROM atelier_orders o WHERE o.status = 'delivered' AND o.deleted_at IS NULL AND ${during('o.delivered_at', q)}
      GROUP BY week ORDER BY week`,
    ).map((week) => {
      // With 8 delivered and 6 on time, 2 were late, and the rate is 2 in 8.
      const late = week.delivered - week.on_time;
      return { ...week, late, late_rate: percent(late, week.delivered) };
    });
    // Taken from the sums, not as the mean of the weekly rates, so that busy weeks weigh more. A
    // week with 1 late of 2 and one with 0 late of 8 give 1 in 10, where the mean would be a
    // quarter.
    return { rows, meta: { late_rate: percent(sum(rows, 'late'), sum(rows, 'delivered')) } };
  },

  // The rows list the single payments other than final ones, with what their order still owes now.
  // The customer and user filters and the limit narrow the rows alone; the three totals depend on
  // just the period.
  fashion_deposits(ctx, q) {
    const { held, taken, recognised } = depositsPosition(ctx, q.from, q.to);
    return {
      rows: select(
        ctx,
        sql`SELECT p.created_at, o.order_no, ${CLIENT}, upper(substr(p.kind, 1, 1)) || substr(p.kind, 2) AS kind,
          ${lookUp('payment_methods', 'p.payment_method_id')} AS method, p.amount, ${userName('p.user_id')} AS taken_by,
          ${OWING} AS balance_due
        FROM atelier_payments p JOIN atelier_orders o ON o.id = p.order_id
        WHERE p.kind <> 'final' AND ${during('p.created_at', q)}
          ${optional(['o.customer_id = ?', q.customerId], ['p.user_id = ?', q.userId])}
        ORDER BY p.created_at DESC, p.id DESC LIMIT ${q.limit}`,
      ),
      meta: { deposits_held: held, deposits_taken: taken, deposits_recognised: recognised },
    };
  },

  // The period isn't applied, since a debt counts however old its order is. Orders are read oldest
  // first, which also settles ties: groups keep the order in which their clients first appear, and
  // the sort by total is stable, so of two equal debts the one with the older order comes first.
  fashion_debtors(ctx, q) {
    const owing = select<OwingOrder>(
      ctx,
      sql`SELECT o.customer_id, c.name AS client, c.phone, o.order_date, ${OWING} AS balance_due
      FROM atelier_orders o JOIN customers c ON c.id = o.customer_id
      WHERE ${LIVE} AND ${new Sql(ORDER_OWES)} ${optional(['o.customer_id = ?', q.customerId || undefined])} ORDER BY o.order_date`,
    );
    const at = now();
    return [...Map.groupBy(owing, ({ customer_id }) => customer_id).values()]
      .map((orders) => {
        // A group exists only because an order was put into it, so the first element is there. The
        // name and phone are the same on each order of a client.
        const { client, phone } = orders[0]!;
        // The text must match a result of ageingBucket exactly. A bucket that is renamed there
        // would drop out of these columns, while the total, which is summed from the orders
        // themselves, would still hold it.
        const owed = (bucket: string) =>
          sum(
            orders.filter(({ order_date }) => ageingBucket(order_date, at) === bucket),
            'balance_due',
          );
        // A client with 5000 in '0-30' and 2000 in '61-90' gets b0 5000, b61 2000 and a total of
        // 7000.
        const buckets = { b0: owed('0-30'), b31: owed('31-60'), b61: owed('61-90'), b91: owed('90+') };
        return { client, phone, orders: orders.length, ...buckets, total: sum(orders, 'balance_due') };
      })
      .sort((a, b) => b.total - a.total);
  },

  // A user who may see just their own sales gets their own streams without the deposit figures, as
  // those are for the whole house.
  fashion_revenue_stream(ctx, { from, to }) {
    // Null means no restriction. The test is against null and not for truthiness, so that any id
    // counts as a restriction.
    const seller = onlyOwner(ctx, 'sale');
    if (seller !== null) return revenueByStream(ctx, from, to, seller);
    const { held, recognised } = depositsPosition(ctx, from, to);
    return {
      rows: revenueByStream(ctx, from, to),
      meta: { deposits_held: held, deposits_recognised: recognised },
    };
  },

  /** The best clients of the period are found first; only their whole history is read. */
  fashion_retention(ctx, q) {
    // A visit is an atelier order or a sale of other goods. A sale that holds nothing but atelier
    // orders is left out, and a mixed one counts without its atelier lines, so tailoring isn't
    // added twice: a sale of 50,000 with 30,000 of it tailored adds 20,000, and the order adds its
    // own total. The unary plus keeps SQLite from using an index for those conditions. The outer
    // query sorts again because the joins don't keep the order of `best`.
    const rows = select<{ visits: number; first_visit: string }>(
      ctx,
      sql`WITH tailored AS MATERIALIZED (
        SELECT sale_id, SUM(line_total) AS amount FROM sale_items WHERE source_kind = 'atelier_order' GROUP BY sale_id
      ), best AS MATERIALIZED (
        SELECT customer_id, COUNT(*) AS visits, SUM(total) AS spent FROM (
          SELECT o.customer_id, o.total FROM atelier_orders o WHERE ${LIVE} AND ${during('o.order_date', q)}
            AND ${visibleTo(ctx, 'sale', 'o.sales_rep_id')}
          UNION ALL SELECT s.customer_id, s.total - COALESCE(t.amount, 0)
          FROM sales s LEFT JOIN tailored t ON t.sale_id = s.id
          WHERE ${onDays('s.sale_date', q)} AND s.status <> 'voided' AND ${SOLD_GOODS}
            AND ${visibleTo(ctx, 'sale', 's.user_id')}
        ) WHERE +customer_id IS NOT NULL AND +customer_id NOT IN (SELECT id FROM customers WHERE is_walk_in = 1)
        GROUP BY customer_id ORDER BY spent DESC LIMIT ${q.limit}
      )
      SELECT c.name AS client, c.phone, visits, spent, lifetime_visits, first_visit, last_visit
      FROM (
        SELECT customer_id, COUNT(*) AS lifetime_visits, MIN(day) AS first_visit, MAX(day) AS last_visit FROM (
          SELECT o.customer_id, ${localDay('o.order_date', allDays(ctx))} AS day FROM atelier_orders o
          WHERE o.customer_id IN (SELECT customer_id FROM best) AND ${LIVE}
          UNION ALL SELECT s.customer_id, s.sale_date FROM sales s
          WHERE s.customer_id IN (SELECT customer_id FROM best) AND s.status <> 'voided' AND ${SOLD_GOODS}
        ) GROUP BY customer_id
      ) JOIN best USING (customer_id) JOIN customers c ON c.id = customer_id ORDER BY spent DESC`,
    );
    // Two visits within the period are enough to repeat. Such a client may still be marked 'New'
    // in the rows, where just a first visit before the period makes somebody 'Returning'.
    const repeating = rows.filter(({ visits, first_visit }) => first_visit < q.from || visits > 1);
    return {
      rows: rows.map((row) => ({ ...row, returning: row.first_visit < q.from ? 'Returning' : 'New' })),
      meta: { clients: rows.length, repeat_rate: percent(repeating.length, rows.length) },
    };
  },

  // Members without an order have a null status, which IS NOT 'cancelled' keeps and `<>` would
  // drop; those whose order was cancelled go. COUNT(m.id) gives 0 for a group without members,
  // where COUNT(*) would count the empty joined row, and TOTAL gives 0 where SUM would give null.
  // The limit counts groups, since it applies after the grouping.
  fashion_groups: (ctx, q) =>
    select(
      ctx,
      sql`SELECT g.group_no, g.name, ${lookUp('customers', 'g.leader_customer_id')} AS organiser, g.event_date,
        COUNT(m.id) AS members, COUNT(m.measurement_version_id) AS measured,
        COUNT(*) FILTER (WHERE m.balance_due <= 0) AS paid_in_full,
        COUNT(*) FILTER (WHERE m.stage IN (${READY_STAGE}, ${DELIVERED_STAGE})) AS ready,
        TOTAL(m.total) AS total, TOTAL(m.balance_due) AS owing
      FROM atelier_groups g LEFT JOIN (
        SELECT m.id, m.group_id, o.measurement_version_id, ${OWING} AS balance_due, o.stage, o.total
        FROM atelier_group_members m LEFT JOIN atelier_orders o ON o.id = ${new Sql(MEMBER_ORDER_ID)}
        WHERE o.status IS NOT 'cancelled'
      ) m ON m.group_id = g.id
      WHERE g.deleted_at IS NULL GROUP BY g.id ORDER BY g.event_date NULLS LAST, g.id DESC LIMIT ${q.limit}`,
    ),

  // Grouped by the id and not by the name, so two reps of the same name keep separate rows, and
  // the orders without a rep share one. The user filter means the rep here, not whoever took the
  // payments.
  sales_by_rep: (ctx, q) =>
    select(
      ctx,
      sql`SELECT COALESCE(${userName('o.sales_rep_id')}, 'Not recorded') AS sales_rep, COUNT(*) AS orders,
        SUM(${new Sql(earnedOn('o'))}) AS total, SUM(${new Sql(ORDER_PAID)}) AS paid, SUM(${OWING}) AS balance_due
      FROM atelier_orders o WHERE ${LIVE} AND ${during('o.order_date', q)} ${optional(
        ['o.branch_id = ?', q.branchId],
        ['o.sales_rep_id = ?', q.userId],
        ['o.customer_id = ?', q.customerId],
      )} GROUP BY o.sales_rep_id ORDER BY total DESC`,
    ),
};
