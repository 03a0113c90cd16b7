/*
 * Limits what a waiter can reach on the restaurant channels before a request goes on. Order and
 * table channels run an access check, which can stop the request only by throwing; otherwise the
 * data passes on as it came. The order list is not refused but narrowed, by writing the waiter's
 * tables and id into its query. `waiterHeld` decides anew on each request whether these limits
 * apply.
 */
import type { ServiceContext } from '../../context.ts';
import { findRow } from '../../db/rows.ts';
import { requireUser } from '../../errors.ts';
import type { Channel } from '../../ipc/contract.ts';
import { guard } from '../../ipc/registry.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { assertOrderAccess, assertTableAccess, waiterHeld } from './access.ts';
import { tablesOf } from './tables.ts';

/** Keeps a waiter within their own tables on the restaurant's channels. Everybody else passes untouched. */
export function registerTableServiceGuards(): void {
  whenHeld('restaurant.getOrder', (ctx, { id }) => assertOrderAccess(ctx, id));
  for (const action of [
    'addItems',
    'sendToKitchen',
    'saveOrderDetails',
    'setStatus',
    'priceSplit',
    'splitOrder',
  ] as const) {
    whenHeld(`restaurant.${action}`, (ctx, { order_id }) => assertOrderAccess(ctx, order_id));
  }
  whenHeld('restaurant.transferTable', (ctx, { order_id, to_table_id }) => {
    assertOrderAccess(ctx, order_id);
    assertTableAccess(ctx, to_table_id, { claim: true });
  });
  whenHeld('restaurant.updateItem', (ctx, { item_id }) => {
    const line = findRow(ctx, 'restaurant_order_items', item_id);
    // An item that is not found passes without a check, as there is no order to test.
    if (line) assertOrderAccess(ctx, line.order_id);
  });
  whenHeld('restaurant.openOrder', (ctx, { table_id }) => assertTableAccess(ctx, table_id, { claim: true }));
  whenHeld('restaurant.mergeTables', (ctx, { target_order_id, source_order_ids, source_order_id }) => {
    // An empty list falls back to the single id, and the loop skips an absent id. One refused
    // order stops the whole merge.
    const sources = source_order_ids?.length ? source_order_ids : [source_order_id];
    for (const id of [target_order_id, ...sources]) if (id) assertOrderAccess(ctx, id);
  });
  guard('restaurant.orders', (app, query) => {
    const ctx = app.serviceContext();
    if (!waiterHeld(ctx)) return query;
    const { id } = requireUser(ctx);
    // The query is spread first, so these two limits override the same fields sent by the caller.
    return { ...query, only_tables: tablesOf(ctx, id), own_waiter_id: id };
  });
}

function whenHeld<C extends Channel>(
  channel: C,
  check: (ctx: ServiceContext, data: ChannelData<C>) => unknown,
): void {
  guard(channel, (app, data) => {
    const ctx = app.serviceContext();
    if (waiterHeld(ctx)) check(ctx, data);
    return data;
  });
}
