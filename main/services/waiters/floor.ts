/*
 * Reads what the waiter's own screen shows: the home view with tables, shifts, unread alerts and
 * ring settings, and the list of orders. Both work for the acting user and widen for a manager,
 * who sees unclaimed tables whatever the claim setting and the orders of everybody. The home view
 * also records a sign of life before it reads presence; the list of orders does not.
 */
import { clamp } from '../../../shared/rounding.ts';
import type { ServiceContext } from '../../context.ts';
import { filters } from '../../db/filters.ts';
import { LIVE } from '../../db/liveOrders.ts';
import { OTHER_BRANCH, SECTION_NAME, TABLE_ORDER } from '../../db/tableBranches.ts';
import { requireUser } from '../../errors.ts';
import { isWaiterManager, myProfile } from './identity.ts';
import { heartbeat, isOnFloor } from './presence.ts';
import type { UnclaimedTable, WaiterFloorView, WaiterOrderRow, WaiterTable } from './records.ts';
import { waiterSettings } from './settings.ts';
import { shiftAround } from './shifts.ts';

/**
 * The query around it must call restaurant_orders `o`. Where a LEFT JOIN found no order, o.id is
 * NULL, nothing matches and the count is 0.
 */
const ITEMS_READY = `(SELECT COUNT(*) FROM restaurant_order_items WHERE order_id = o.id AND status = 'ready')`;

/** The home view of the waiter's screen. Reading it keeps a signed-on waiter on the floor. */
export function floor(ctx: ServiceContext): WaiterFloorView {
  const { id, full_name } = requireUser(ctx);
  // Goes before the presence queries, so that they already reflect this visit.
  heartbeat(ctx, id);
  // May be missing, for example for a manager who is no waiter. Code and employment status are
  // then null and can_claim is false.
  const profile = myProfile(ctx, id);
  const is_manager = isWaiterManager(ctx);
  const settings = waiterSettings(ctx);
  const shifts = shiftAround(ctx, id);
  // Someone without a presence row gives undefined here; spreading that below adds nothing, and
  // the null times stand.
  const presence = ctx.db
    .prepare<Omit<WaiterFloorView['presence'], 'on_floor'>>(
      'SELECT signed_in_at, last_seen_at FROM waiter_presence WHERE user_id = ?',
    )
    .get(id);
  // COUNT without GROUP BY yields a row even when nothing matches, which is why the result can be
  // asserted.
  const { unread } = ctx.db
    .prepare<{ unread: number }>(
      'SELECT COUNT(*) AS unread FROM waiter_alerts WHERE user_id = ? AND acknowledged_at IS NULL',
    )
    .get(id)!;
  // Claiming needs both the setting and an active profile, so a manager may see unclaimed tables
  // while can_claim is false. A volume that is not a number becomes 0, and 150 becomes 100.
  return {
    me: { user_id: id, full_name, code: profile?.code ?? null, is_manager },
    presence: { on_floor: isOnFloor(ctx, id), signed_in_at: null, last_seen_at: null, ...presence },
    employment_status: profile?.employment_status ?? null,
    shift_now: shifts.now,
    shift_next: shifts.next,
    can_claim: settings.allow_claim && profile?.employment_status === 'active',
    tables: heldTables(ctx, id),
    unclaimed: settings.allow_claim || is_manager ? unclaimedTables(ctx) : [],
    unread,
    ring: {
      sound: settings.ring_sound,
      volume: clamp(Number(settings.ring_volume) || 0, 0, 100),
      vibrate: settings.ring_vibrate,
    },
  };
}

/**
 * An order is joined only while it is live and still at this table; otherwise the order columns
 * are null. If the table still points to an order that no longer qualifies, its status reads
 * "available" instead of the stored one. The names in shared_with leave out the waiter's own row,
 * and a table held alone gives an empty list.
 */
function heldTables(ctx: ServiceContext, userId: number): WaiterTable[] {
  return ctx.db
    .prepare<Omit<WaiterTable, 'shared_with'> & { shared_with: string }>(
      // An order that was paid on another till still stands in the table's row here.
      `SELECT t.id, t.name, t.seats, s.name AS section_name, a.role,
         IIF(t.current_order_id > 0 AND o.id IS NULL, 'available', t.status) AS status,
         o.id AS order_id, o.order_no, o.status AS order_status, o.guest_count, o.subtotal, o.opened_at,
         ${ITEMS_READY} AS items_ready,
         (SELECT COUNT(*) FROM restaurant_order_items
          WHERE order_id = o.id AND status IN ('new', 'sent', 'preparing')) AS items_waiting,
         (SELECT json_group_array(u.full_name ORDER BY u.full_name)
          FROM waiter_assignments other JOIN users u ON u.id = other.user_id
          WHERE other.table_id = t.id AND other.ended_at IS NULL AND other.id <> a.id) AS shared_with
       FROM waiter_assignments a
       JOIN restaurant_tables t ON t.id = a.table_id AND t.deleted_at IS NULL
       LEFT JOIN restaurant_sections s ON s.id = t.section_id
       LEFT JOIN restaurant_orders o ON o.id = t.current_order_id AND o.table_id = t.id AND ${LIVE}
       WHERE a.user_id = ? AND a.ended_at IS NULL ORDER BY ${TABLE_ORDER}`,
    )
    .all(userId)
    .map((table) => ({ ...table, shared_with: JSON.parse(table.shared_with) }));
}

/**
 * Ended assignments don't count, so a table is free again as soon as its last open row ends. The
 * branch id fills a placeholder in the shared SQL fragments, which also supply the alias `b` used
 * for sorting.
 */
function unclaimedTables(ctx: ServiceContext): UnclaimedTable[] {
  return ctx.db
    .prepare<UnclaimedTable>(
      `SELECT t.id, t.name, t.status, ${SECTION_NAME}
       FROM restaurant_tables t LEFT JOIN restaurant_sections s ON s.id = t.section_id ${OTHER_BRANCH}
       WHERE t.deleted_at IS NULL
         AND NOT EXISTS (SELECT 1 FROM waiter_assignments WHERE table_id = t.id AND ended_at IS NULL)
       ORDER BY b.name, ${TABLE_ORDER} LIMIT 100`,
    )
    .all(ctx.branchId);
}

/** The orders at the waiter's tables and their own takeaway orders; for a manager, everybody's. */
export function myOrders(ctx: ServiceContext, { live = true }: { live?: boolean }): WaiterOrderRow[] {
  const { id } = requireUser(ctx);
  // `where` adds a condition together with its values, so conditions and params stay in step for
  // the query below.
  const { conditions, params, where } = filters(live ? LIVE : 'o.deleted_at IS NULL');
  // An order at a table belongs to whoever holds the table now, even if waiter_id names someone
  // else; waiter_id decides only for orders without a table. The id is passed twice, once per
  // placeholder.
  if (!isWaiterManager(ctx)) {
    where(
      `IIF(o.table_id IS NULL, o.waiter_id = ?,
         o.table_id IN (SELECT table_id FROM waiter_assignments WHERE user_id = ? AND ended_at IS NULL))`,
      id,
      id,
    );
  }
  // The limit of 200 keeps the most recently opened orders, which matters most when closed ones
  // are included.
  return ctx.db
    .prepare<WaiterOrderRow>(
      `SELECT o.*, t.name AS table_name, u.full_name AS waiter_name, ${ITEMS_READY} AS items_ready
       FROM restaurant_orders o
       LEFT JOIN restaurant_tables t ON t.id = o.table_id
       LEFT JOIN users u ON u.id = o.waiter_id
       WHERE ${conditions.join(' AND ')} ORDER BY o.opened_at DESC, o.id DESC LIMIT 200`,
    )
    .all(...params);
}
