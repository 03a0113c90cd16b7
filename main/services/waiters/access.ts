import { msg } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import { requireRow } from '../../db/rows.ts';
import { requireUser } from '../../errors.ts';
import { hasWaiterProfile, isWaiterManager } from './identity.ts';
import { forbidden, logWaiter } from './log.ts';
import { isOnFloor } from './presence.ts';
import { pushTo } from './pushes.ts';
import { waiterSettings, waitersOn } from './settings.ts';
import { requireTables, startAssignment, waitersOf } from './tables.ts';

type AccessOptions = {
  /** Lets the waiter take the table on the spot when nobody holds it. */
  claim?: boolean;
};

/** Managers, and people without a waiter profile such as cashiers, may serve everywhere. */
function servesEverywhere(ctx: ServiceContext): boolean {
  const { id } = requireUser(ctx);
  return isWaiterManager(ctx) || !hasWaiterProfile(ctx, id);
}

/** Whether the acting user is held to their own tables outside the waiter's screen. */
function restricts(ctx: ServiceContext): boolean {
  return ctx.user !== null && waiterSettings(ctx).restrict_to_assigned && !servesEverywhere(ctx);
}

export function waiterHeld(ctx: ServiceContext): boolean {
  return waitersOn(ctx) && restricts(ctx);
}

/** Does not read `restrict_to_assigned`: the caller decides whether the test applies. */
function canServeTable(
  ctx: ServiceContext,
  tableId: number | null | undefined,
  { claim = false }: AccessOptions = {},
): boolean {
  if (servesEverywhere(ctx) || !tableId) return true;
  const holders = waitersOf(ctx, tableId);
  if (holders.includes(requireUser(ctx).id)) return true;
  if (!claim || holders.length > 0 || !waiterSettings(ctx).allow_claim) return false;
  requireTables(ctx, [tableId]);
  takeTable(ctx, tableId, 'claimed by opening an order');
  return true;
}

export function canServeOrder(
  ctx: ServiceContext,
  order: { table_id: number | null; waiter_id: number | null },
): boolean {
  const isOwn = order.waiter_id === requireUser(ctx).id;
  if (!order.table_id) return isOwn || servesEverywhere(ctx);
  if (canServeTable(ctx, order.table_id)) return true;
  // While none of its table's waiters are on the floor, the order's own waiter is called, and so may serve it.
  return isOwn && !waitersOf(ctx, order.table_id).some((id) => isOnFloor(ctx, id));
}

export function assertTableAccess(
  ctx: ServiceContext,
  tableId: number | null | undefined,
  options?: AccessOptions,
): void {
  if (!canServeTable(ctx, tableId, options)) {
    throw forbidden('errors.waiters.not_your_table', { table_id: tableId }, ctx);
  }
}

export function assertOrderAccess(ctx: ServiceContext, orderId: number): { table_id: number | null } {
  const order = requireRow(ctx, 'restaurant_orders', orderId, msg('errors.missing.order'));
  const { table_id } = order;
  if (!canServeOrder(ctx, order)) {
    throw forbidden('errors.waiters.not_your_table', { table_id, order_id: orderId }, ctx);
  }
  return { table_id };
}

/** The acting waiter takes a table that nobody holds. */
export function claimTable(ctx: ServiceContext, tableId: number): void {
  const place = { table_id: tableId };
  if (!hasWaiterProfile(ctx, requireUser(ctx).id)) throw forbidden('errors.waiters.not_a_waiter', place, ctx);
  if (!waiterSettings(ctx).allow_claim) throw forbidden('errors.waiters.claim_off', place, ctx);
  requireTables(ctx, [tableId]);
  if (waitersOf(ctx, tableId).length > 0) throw forbidden('errors.waiters.table_taken', place, ctx);
  takeTable(ctx, tableId, 'claimed');
}

function takeTable(ctx: ServiceContext, tableId: number, note: string): void {
  const { id } = requireUser(ctx);
  ctx.db.transaction(() => {
    startAssignment(ctx, id, tableId, 'primary', note);
    logWaiter(ctx, 'info', 'assignments.claimed', { table_id: tableId });
    pushTo(ctx, [id], 'assignments');
  });
}
