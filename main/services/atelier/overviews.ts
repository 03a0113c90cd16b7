/*
 * Answers three questions about the whole workshop without changing a row: where work stands by
 * stage, who owes money and who can be given work. The board builds on the order list and sorts
 * its rows into stages, while debtors and staff come from queries of their own.
 */
import { ageingBucket } from '../../../shared/fashion/orders.ts';
import { DELIVERED_STAGE, stagePlace } from '../../../shared/fashion/stages.ts';
import type { ServiceContext } from '../../context.ts';
import { now } from '../../db/time.ts';
import { ORDER_OWES, ORDER_OWING, ORDER_PAID } from './orderSql.ts';
import { listOrders } from './orders.ts';
import type { BoardColumn, Debtor, Debtors, StaffMember } from './records.ts';
import { fashionOf } from './settings.ts';

/** The orders are those of the order list. The garments are counted over the whole workshop. */
export function stageBoard(ctx: ServiceContext): BoardColumn[] {
  const { stages } = fashionOf(ctx);
  // Called without a filter, the list gives open orders that the user may see, at most 300. The
  // garment counts below have neither bound, so a column can count more garments than its orders
  // account for.
  const ordersAt = Map.groupBy(listOrders(ctx), ({ stage }) => stagePlace(stages, stage));
  const counts = ctx.db
    .prepare<{ stage: string; garments: number }>(
      `SELECT l.stage, COUNT(*) AS garments FROM atelier_orders o CROSS JOIN atelier_order_lines l ON l.order_id = o.id
       WHERE o.status = 'open' AND o.deleted_at IS NULL GROUP BY l.stage`,
    )
    .all();
  // The index after the filter serves as the stage's place, which is right as long as the
  // delivered stage stands last.
  return stages
    .filter(({ code }) => code !== DELIVERED_STAGE)
    .map((stage, place) => {
      const orders = ordersAt.get(place) ?? [];
      // Garments are matched by place and not by code, so counts under different codes that share
      // a place are added together.
      const here = counts.filter((count) => stagePlace(stages, count.stage) === place);
      return {
        ...stage,
        garments: here.reduce((sum, { garments }) => sum + garments, 0),
        orders,
        late: orders.filter(({ risk }) => risk === 'late').length,
        at_risk: orders.filter(({ risk }) => risk === 'at_risk').length,
      };
    });
}

/** Every order with money owed, in work or delivered, aged by its order date. */
export function debtors(ctx: ServiceContext, at = now()): Debtors {
  const rows = ctx.db
    .prepare<Omit<Debtor, 'bucket'>>(
      `SELECT o.id, o.order_no, o.customer_id, c.name AS customer_name, c.phone, o.status, o.order_date,
         o.delivered_at, o.total, ${ORDER_PAID} AS paid, ${ORDER_OWING} AS balance_due
       FROM atelier_orders o JOIN customers c ON c.id = o.customer_id
       WHERE o.deleted_at IS NULL AND o.status <> 'cancelled' AND ${ORDER_OWES} ORDER BY o.order_date, o.id`,
    )
    .all()
    .map((row) => ({ ...row, bucket: ageingBucket(row.order_date, at) }));
  // The four start at 0, so a bucket without debts is still answered.
  const buckets = { '0-30': 0, '31-60': 0, '61-90': 0, '90+': 0 };
  for (const { bucket, balance_due } of rows) buckets[bucket] += balance_due;
  return { rows, buckets, total: rows.reduce((sum, { balance_due }) => sum + balance_due, 0) };
}

/** Everybody who can be named as a designer, sales representative or worker. */
export function listStaff(ctx: ServiceContext): StaffMember[] {
  // A user with several roles is joined to the one with the lowest id, so nobody is listed twice;
  // one without a role stays, with null role fields.
  return ctx.db
    .prepare<StaffMember>(
      `SELECT u.id, u.full_name, r.name AS role_name, r.code AS role_code FROM users u
       LEFT JOIN roles r ON r.id = (SELECT MIN(role_id) FROM user_roles WHERE user_id = u.id)
       WHERE u.is_active = 1 AND u.deleted_at IS NULL ORDER BY u.full_name COLLATE NOCASE`,
    )
    .all();
}
