/*
 * Moves a live order to another table, or folds live orders into one that stays. Each entry point
 * checks the module and the permission first, then reads, checks and writes within one
 * transaction, so a refusal halfway undoes the earlier steps. Order rows and table rows must agree
 * at the end: the order is updated first, then its old table is released. Totals, waiter calls and
 * the audit entry follow once the lines and tables are in place.
 */
import { msg } from '../../../shared/i18n/descriptor.ts';
import { english } from '../../../shared/i18n/english.ts';
import { SERVICE_STATUSES, type TableStatus } from '../../../shared/restaurant/statuses.ts';
import type { ServiceContext } from '../../context.ts';
import { findRow, requireRow, updateRow } from '../../db/rows.ts';
import { now } from '../../db/time.ts';
import { AppError, invalid } from '../../errors.ts';
import { audit } from '../audit/audit.ts';
import { copyMissingValues } from '../customFields/lifecycle.ts';
import { moveReadyCalls } from '../waiters/pickups.ts';
import { liveOrderAt, releaseTable, setTableStatus, TABLE_STATUS } from './floor.ts';
import { joinNote, requireLive, requireTableService } from './orderRules.ts';
import { getOrder, moveLine, recalc } from './orders.ts';
import type { MovedOrder, OrderDetail, RestaurantOrder } from './records.ts';

export function transferTable(ctx: ServiceContext, orderId: number, tableId: number): MovedOrder {
  requireTableService(ctx, 'restaurant.transfer', 'move');
  return ctx.db.transaction(() => {
    const { table_id: fromId, left_tables } = requireLive(ctx, orderId);
    const target = requireRow(ctx, 'restaurant_tables', tableId, msg('errors.missing.target_table'));
    if (fromId === tableId) throw invalid(msg('errors.restaurant.order_already_table'));
    // Whether the table is taken is asked of the live orders, not of the status in its row.
    if (liveOrderAt(ctx, target)) {
      const refusal = msg('errors.restaurant.target_name_already_order_merge_into', {
        target_name: target.name,
      });
      throw new AppError(
        'table_occupied',
        refusal,
        { table_id: tableId, order_id: target.current_order_id },
        409,
      );
    }

    const from = fromId ? findRow(ctx, 'restaurant_tables', fromId) : undefined;
    // The table's progress travels with the order: from an 'ordered' table the new one becomes
    // 'ordered' too. A takeaway has no table to take it from, so its new table starts as
    // 'occupied'.
    const status = from && from.status !== 'available' ? (from.status as TableStatus) : 'occupied';
    // The uuid of the table left behind is appended to the list, which starts empty when the
    // column is null. A takeaway leaves no table, so its list stays as it was.
    updateRow(ctx, 'restaurant_orders', orderId, {
      table_id: tableId,
      order_type: 'dine_in',
      moved_at: now(),
      left_tables: from ? JSON.stringify([...JSON.parse(left_tables ?? '[]'), from.uuid]) : left_tables,
    });
    // The order's row already names the new table, so the old one has to come from `fromId`, which
    // was read before the update.
    releaseTable(ctx, fromId, orderId);
    setTableStatus(ctx, tableId, status, orderId);
    moveReadyCalls(ctx);
    audit(
      ctx,
      'restaurant.table_transferred',
      'restaurant_order',
      orderId,
      { table_id: fromId },
      { table_id: tableId },
    );
    return { ...getOrder(ctx, orderId), from_table: from?.name ?? null, to_table: target.name };
  });
}

/**
 * The target takes the sources' lines, tickets, guests and tips, and keeps its own table and waiter. It also keeps its
 * status, unless only the sources were sent to the kitchen.
 */
export function mergeOrders(
  ctx: ServiceContext,
  targetId: number,
  from: number | readonly number[],
): OrderDetail {
  requireTableService(ctx, 'restaurant.merge', 'merge');
  // A single id and a list take the same path. An id given twice counts once: [5, 5] becomes [5],
  // or its guests and tip would be added twice.
  const sourceIds = [...new Set([from].flat())];
  if (sourceIds.length === 0) throw invalid(msg('errors.restaurant.choose_orders_merge'));
  if (sourceIds.includes(targetId)) throw invalid(msg('errors.restaurant.choose_two_different_orders'));

  return ctx.db.transaction(() => {
    const target = requireLive(ctx, targetId);
    // These rows are read before anything is written, so the sums below still see each source's
    // own guests, tip and table. One source that is not live refuses the whole merge.
    const sources = sourceIds.map((id) => requireLive(ctx, id));
    const custom_fields = copyAnswers(ctx, sources, target);
    for (const source of sources) mergeInto(ctx, source, target);

    const guests = sources.reduce((sum, source) => sum + source.guest_count, target.guest_count);
    // Sources without a customer drop out here. Customers 7, null and 7 give 7 to a target that
    // has none; 7 and 8 give null, as neither can be preferred.
    const customers = [...new Set(sources.flatMap((source) => source.customer_id ?? []))];
    const customer_id = target.customer_id ?? (customers.length === 1 ? customers[0] : null);
    const tip = sources.reduce((sum, source) => sum + source.tip, target.tip);
    updateRow(ctx, 'restaurant_orders', targetId, { guest_count: guests, customer_id, tip });
    if (!target.sent_at) carryProgress(ctx, sources, target);
    recalc(ctx, targetId);
    moveReadyCalls(ctx);
    const merged = { from: sources.map((source) => source.order_no), guests, custom_fields };
    audit(ctx, 'restaurant.orders_merged', 'restaurant_order', targetId, null, merged);
    return getOrder(ctx, targetId);
  });
}

/** The kitchen is cooking for the target now, which goes on from the source that is least far. */
function carryProgress(
  ctx: ServiceContext,
  sources: readonly RestaurantOrder[],
  { id, table_id, status: own }: RestaurantOrder,
): void {
  const sent = sources.filter((source) => source.sent_at);
  // The first step in the list that a sent source stands at wins, so the order of SERVICE_STATUSES
  // decides.
  const status = SERVICE_STATUSES.find((step) => sent.some((source) => source.status === step));
  if (!status) return;
  const sent_at = sent.map((source) => source.sent_at!).sort()[0];
  // A target whose status was already set by hand keeps it and its table's status, and takes over
  // just the earliest `sent_at`.
  updateRow(ctx, 'restaurant_orders', id, { sent_at, status: own === 'open' ? status : own });
  if (own === 'open') setTableStatus(ctx, table_id, TABLE_STATUS[status], id);
}

function mergeInto(ctx: ServiceContext, source: RestaurantOrder, target: RestaurantOrder): void {
  const lines = ctx.db.prepare<{ id: number }>('SELECT id FROM restaurant_order_items WHERE order_id = ?');
  // All ids are read before the first line moves, and cancelled lines go along too.
  for (const { id } of lines.all(source.id)) moveLine(ctx, id, target.id);
  ctx.db.prepare('UPDATE kitchen_tickets SET order_id = ? WHERE order_id = ?').run(target.id, source.id);
  // The subtotal goes to 0 because its lines now count on the target.
  updateRow(ctx, 'restaurant_orders', source.id, {
    status: 'merged',
    merged_into_order_id: target.id,
    subtotal: 0,
    closed_at: now(),
    settled_lines: '[]',
    note: joinNote(source.note, english('finance.memo.merged_into', { number: target.order_no })),
  });
  releaseTable(ctx, source.table_id, source.id);
}

/** Fills the target's empty custom fields. Returns, for the audit log, what was copied and what stayed behind. */
function copyAnswers(ctx: ServiceContext, sources: readonly RestaurantOrder[], target: RestaurantOrder) {
  const copied: [string, string[]][] = [];
  const kept: [string, string[]][] = [];
  // Sources are taken in the order given, so a field that the first one fills is no longer empty
  // for the second.
  for (const { uuid, order_no } of sources) {
    const keys = copyMissingValues(ctx, 'restaurant_orders', uuid, target.uuid);
    if (keys.copied.length > 0) copied.push([order_no, keys.copied]);
    if (keys.differing.length > 0) kept.push([order_no, keys.differing]);
  }
  if (copied.length + kept.length === 0) return undefined;
  return { copied: Object.fromEntries(copied), kept_on_source: Object.fromEntries(kept) };
}
