/*
 * Finds what the staff should hear about: orders at risk or due today, low materials and machine
 * services. Each function builds a query whose rows carry a scope, a record id and a JSON array of
 * user ids, and hands it to remindDueStaff, which drops what was already announced and sends the
 * rest. The scope decides how often something is repeated, so changing its text announces current
 * cases again.
 */
import type { ServiceContext } from '../../../context.ts';
import { dueServices } from '../../equipment/maintenance.ts';
import { LOW_MATERIALS } from '../../materials/materials.ts';
import { beginningOf, endOf } from '../../settings/clock.ts';
import { fashionOf } from '../settings.ts';
import { momentText, orderVars } from './orderVars.ts';
import { remindDueStaff, type Scan } from './sendDue.ts';

/**
 * Either id may be null, which later matches no user; the notice is raised all the same.
 */
const ORDERS_IN_WORK = `SELECT id AS entity_id, expected_at, json_array(designer_id, sales_rep_id) AS people
  FROM atelier_orders WHERE status = 'open' AND stage <> 'ready' AND deleted_at IS NULL`;

/** Staff read the client's full name. */
function staffVars(ctx: ServiceContext, orderId: number) {
  // The name must follow the spread, or the one from orderVars would win.
  const order = orderVars(ctx, orderId);
  return { ...order?.vars, name: order?.o.customer_name };
}

/** An order is announced once as at risk, and once as late. */
export function ordersAtRisk(scan: Scan): number {
  const { ctx, at, seconds } = scan;
  // With at_risk_hours at 48, order 12 expected in 30 hours gets the scope "order:12:at risk".
  // Once its time has passed the scope becomes "order:12:late", a new key, so it is announced a
  // second time.
  const horizon = new Date((seconds + fashionOf(ctx).at_risk_hours * 3600) * 1000).toISOString();
  return remindDueStaff<{ risk: string }>(scan, 'order_at_risk', 'atelier_order', {
    sql: `SELECT 'order:' || entity_id || ':' || risk AS scope, * FROM (
      SELECT *, iif(expected_at < ?, 'late', 'at risk') AS risk FROM (${ORDERS_IN_WORK})
      WHERE expected_at <= ? AND unixepoch(expected_at) IS NOT NULL)`,
    params: [at, horizon],
    vars: ({ entity_id, risk }) => ({ ...staffVars(ctx, entity_id), risk }),
  });
}

export function ordersDueToday(scan: Scan): number {
  const { ctx, today } = scan;
  // The day is part of the scope, so an order moved to another day is announced again on that day.
  // The range includes the day's beginning and excludes its end.
  return remindDueStaff(scan, 'stage_due_today', 'atelier_order', {
    sql: `SELECT 'order:' || entity_id || ':' || ? AS scope, * FROM (${ORDERS_IN_WORK})
      WHERE expected_at >= ? AND expected_at < ?`,
    params: [today, beginningOf(ctx, today), endOf(ctx, today)],
    vars: ({ entity_id }) => staffVars(ctx, entity_id),
  });
}

/** Once a day, for as long as the material stays low. */
export function lowMaterials(scan: Scan): number {
  // A user with both roles is listed twice in people, but remindStaff selects users by id and
  // writes to each once.
  return remindDueStaff<{ name: string; on_hand: number; reorder_level: number }>(
    scan,
    'low_material',
    'product',
    {
      sql: `SELECT 'material:' || id || ':' || ? AS scope, id AS entity_id, name, on_hand, reorder_level,
        (SELECT json_group_array(ur.user_id) FROM user_roles ur JOIN roles r ON r.id = ur.role_id
         WHERE r.code IN ('store_keeper', 'owner')) AS people
      FROM (${LOW_MATERIALS}) WHERE is_active = 1`,
      params: [scan.today],
      vars: ({ name, on_hand, reorder_level }) => ({
        material: name,
        quantity: on_hand,
        reorder: reorder_level,
      }),
    },
  );
}

/** Once for each service that falls due, also to the phone of whoever has the machine. */
export function servicesDue(scan: Scan): number {
  const { ctx, at } = scan;
  // A service that has been done gets a new last_done_at and so a new scope, which lets its next
  // due date be announced. A due_at that is absent or still ahead is replaced by the scan's
  // moment.
  const due = dueServices(ctx, at, 0).map((service) => ({
    scope: `maintenance:${service.id}:${service.last_done_at}`,
    entity_id: service.asset_id,
    people: [service.assigned_user_id],
    asset: service.asset_name,
    task: service.task,
    due_at: service.due_at && service.due_at <= at ? service.due_at : at,
  }));
  // The key from json_each is the index in the array, which leads vars back to the full entry in
  // due. The -> operator keeps people as JSON text, as remindDueStaff expects, while ->> yields
  // plain values.
  return remindDueStaff<{ place: number }>(scan, 'maintenance_due', 'fixed_asset', {
    sql: `SELECT key AS place, value ->> 'scope' AS scope, value ->> 'entity_id' AS entity_id, value -> 'people' AS people
      FROM json_each(?)`,
    params: [JSON.stringify(due)],
    vars: ({ place }) => {
      const { asset, task, due_at } = due[place]!;
      return { asset, task, due: momentText(ctx, due_at, 'date') };
    },
  });
}
