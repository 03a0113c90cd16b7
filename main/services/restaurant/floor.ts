import { msg } from '../../../shared/i18n/descriptor.ts';
import type { ServiceStatus, TableStatus } from '../../../shared/restaurant/statuses.ts';
import type { ServiceContext } from '../../context.ts';
import { assertLink, insertRow, requireRow, updateRow } from '../../db/rows.ts';
import { OTHER_BRANCH, SECTION_NAME, TABLE_ORDER } from '../../db/tableBranches.ts';
import { now } from '../../db/time.ts';
import { invalid, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { saveValuesForId } from '../customFields/saveValues.ts';
import { LIVE } from './orderRules.ts';
import type { FloorTable, FloorView, RestaurantSection, RestaurantTable } from './records.ts';

export function listSections(ctx: ServiceContext): RestaurantSection[] {
  return ctx.db
    .prepare<RestaurantSection>('SELECT * FROM restaurant_sections ORDER BY sort_order, name')
    .all();
}

export function saveSection(ctx: ServiceContext, input: ChannelData<'restaurant.saveSection'>): number {
  const section = { name: input.name.trim(), sort_order: input.sort_order ?? 0 };
  if (!section.name) throw invalid(msg('errors.restaurant.section_name_required'), { field: 'name' });
  if (!input.id) return insertRow(ctx, 'restaurant_sections', section, false);
  requireRow(ctx, 'restaurant_sections', input.id, msg('errors.missing.section'));
  updateRow(ctx, 'restaurant_sections', input.id, section, false);
  return input.id;
}

export function floor(ctx: ServiceContext): FloorView {
  const tables = ctx.db
    .prepare<FloorTable>(
      `SELECT t.*, ${SECTION_NAME}, u.full_name AS waiter_name, o.opened_at, o.guest_count,
         (SELECT COUNT(*) FROM restaurant_orders o WHERE o.table_id = t.id AND ${LIVE}) AS open_orders,
         (SELECT SUM(o.subtotal) FROM restaurant_orders o WHERE o.table_id = t.id AND ${LIVE}) AS order_total
       FROM restaurant_tables t
       LEFT JOIN restaurant_sections s ON s.id = t.section_id
       ${OTHER_BRANCH}
       LEFT JOIN restaurant_orders o ON o.id = t.current_order_id AND o.table_id = t.id AND ${LIVE}
       LEFT JOIN users u ON u.id = o.waiter_id
       WHERE t.deleted_at IS NULL ORDER BY b.name, ${TABLE_ORDER}`,
    )
    .all(ctx.branchId);
  // An order that was paid or moved on another till arrives without freeing its table here.
  const shown = tables.map((table) =>
    table.current_order_id && !table.opened_at
      ? { ...table, status: 'available', current_order_id: null }
      : table,
  );
  return { sections: listSections(ctx), tables: shown };
}

export function saveTable(ctx: ServiceContext, input: ChannelData<'restaurant.saveTable'>): number {
  requireUser(ctx);
  const stored = input.id ? requireTable(ctx, input.id) : undefined;
  if (stored && input.delete) return removeTable(ctx, stored);

  const table = {
    name: input.name?.trim() ?? '',
    section_id: input.section_id ?? null,
    seats: input.seats ?? 4,
    pos_x: input.pos_x ?? 0,
    pos_y: input.pos_y ?? 0,
  };
  if (!table.name) throw invalid(msg('errors.restaurant.table_name_required'), { field: 'name' });
  assertLink(ctx, 'restaurant_sections', table.section_id, stored?.section_id, msg('errors.missing.section'));
  return ctx.db.transaction(() => {
    if (stored) updateRow(ctx, 'restaurant_tables', stored.id, table);
    const id = stored?.id ?? insertRow(ctx, 'restaurant_tables', { ...table, status: 'available' });
    if (input.custom_fields) {
      saveValuesForId(ctx, 'restaurant_tables', id, input.custom_fields, { creating: !stored });
    }
    return id;
  });
}

function removeTable(ctx: ServiceContext, table: RestaurantTable): number {
  if (liveOrderAt(ctx, table)) throw invalid(msg('errors.restaurant.close_open_order_before_removing_table'));
  updateRow(ctx, 'restaurant_tables', table.id, { deleted_at: now() });
  return table.id;
}

/** Guests whom another computer had seated at a removed table are on the floor, and so is their table until they leave. */
export function bringBackWithGuests(ctx: ServiceContext, ids: readonly number[]): void {
  const inUse = ctx.db
    .prepare<RestaurantTable>(
      `SELECT * FROM restaurant_tables WHERE id IN (SELECT value FROM json_each(?)) AND deleted_at IS NOT NULL
         AND EXISTS (SELECT 1 FROM restaurant_orders o WHERE o.table_id = restaurant_tables.id AND ${LIVE})`,
    )
    .all(JSON.stringify(ids));
  for (const { id } of inUse) updateRow(ctx, 'restaurant_tables', id, { deleted_at: null });
}

export function requireTable(ctx: ServiceContext, id: number): RestaurantTable {
  return requireRow(ctx, 'restaurant_tables', id, msg('errors.missing.table'));
}

/** The id of the table's current order while that is live, else of its oldest live order. */
export function liveOrderAt(
  ctx: ServiceContext,
  table: Pick<RestaurantTable, 'id' | 'current_order_id'>,
): number | undefined {
  return ctx.db
    .prepare<{ id: number }>(
      `SELECT o.id FROM restaurant_orders o WHERE o.table_id = ? AND ${LIVE} ORDER BY o.id IS ? DESC, o.id LIMIT 1`,
    )
    .get(table.id, table.current_order_id)?.id;
}

/** A table's status and current order are this till's own, so they are written without queueing the table for sync. */
export function setTableStatus(
  ctx: ServiceContext,
  tableId: number | null,
  status: TableStatus,
  orderId: number | null,
): void {
  if (!tableId) return;
  updateRow(
    ctx,
    'restaurant_tables',
    tableId,
    { status, current_order_id: orderId, updated_at: now() },
    false,
  );
}

/** What a table shows while its order is at this step. An order that was not sent yet occupies it. */
export const TABLE_STATUS: Record<ServiceStatus, TableStatus> = {
  sent: 'ordered',
  preparing: 'preparing',
  ready: 'preparing',
  served: 'served',
  billing: 'billing',
};

/** Call it when an order leaves its table: the table goes to its next live order, or is free again. */
export function releaseTable(ctx: ServiceContext, tableId: number | null, orderId: number): void {
  if (!tableId) return;
  const next = ctx.db
    .prepare<{ id: number; status: ServiceStatus }>(
      `SELECT o.id, o.status FROM restaurant_orders o WHERE o.table_id = ? AND o.id <> ? AND ${LIVE} ORDER BY o.id`,
    )
    .get(tableId, orderId);
  if (!next) {
    setTableStatus(ctx, tableId, 'available', null);
    return;
  }
  // One that was free already has got its next order from another computer. Whoever asked for the bill has paid.
  ctx.db
    .prepare(
      `UPDATE restaurant_tables SET current_order_id = ?, updated_at = ?, status = iif(status IN ('available', 'billing'), ?, status)
       WHERE id = ? AND (current_order_id IS NULL OR current_order_id = ?)`,
    )
    .run(next.id, now(), TABLE_STATUS[next.status] ?? 'occupied', tableId, orderId);
}
