import { addDays, localMoment } from '../../../shared/days.ts';
import { lastDayServed, makesForTheDay } from '../../../shared/fashion/preorders.ts';
import { beforeFigure, decimalText } from '../../../shared/money.ts';
import { tidyQuantity } from '../../../shared/quantity.ts';
import type { ServiceContext } from '../../context.ts';
import { updateRow } from '../../db/rows.ts';
import { now } from '../../db/time.ts';
import { automaticChannels, remindClient } from '../atelier/reminders/send.ts';
import { audit } from '../audit/audit.ts';
import { sellingPlaceId, sellingPlaceIds, workshopIds } from '../inventory/places.ts';
import { EXPIRED_IN_LEVEL } from '../inventory/sellable.ts';
import { dayOf } from '../settings/clock.ts';
import { getSettings } from '../settings/settings.ts';
import { itemName, OPEN_PREORDER, preordersOf } from './preorders.ts';
import type { Preorder } from './records.ts';

/** As long as the computer that sends may stay away before another takes its place, and a day more. */
const TELL_WITHIN_MS = 4 * 86_400_000;

/** What an open pre-order takes out of stock: its own goods or, for a set, one of the products in it. */
type Taken = Pick<Preorder, 'id' | 'status' | 'product_id' | 'variant_id' | 'quantity'> & {
  in_stock: number;
  is_early: number;
};

/**
 * Marks as ready the waiting pre-orders whose stock has come to their branch, oldest first or, in a bakery, by their day,
 * and returns how many. Nothing is reserved in stock: a ready pre-order only counts against the others. It waits again once
 * its goods were sold to somebody else or thrown away, so that they are made again. Every branch is looked at, because the
 * scan runs in none.
 */
export function checkPreorders(ctx: ServiceContext, at = now()): number {
  const branches = ctx.db.prepare<{ branch_id: number | null }>(
    `SELECT DISTINCT o.branch_id FROM preorders o WHERE ${OPEN_PREORDER} AND o.deleted_at IS NULL`,
  );
  // Whoever looks may work at an outlet, but what is ready must not depend on them.
  const ready = branches
    .all()
    .map(({ branch_id }) => checkBranch({ ...ctx, user: null, branchId: branch_id }, at));
  tellClients(ctx, at);
  return ready.reduce((sum, count) => sum + count, 0);
}

function checkBranch(ctx: ServiceContext, at: string): number {
  const selling = sellingPlaceIds(ctx);
  const settings = getSettings(ctx.db);
  const today = dayOf(ctx, at);
  // What nobody came for yesterday gets what today's leave.
  const soonest = makesForTheDay(settings) ? `o.due_date IS NOT '${today}', o.due_date NULLS LAST,` : '';
  const open = ctx.db
    .prepare<Taken>(
      `SELECT o.id, o.status, o.quantity * COALESCE(i.quantity, 1) AS quantity,
         TOTAL(l.quantity - iif(s.product_type = 'composite', 0, ${EXPIRED_IN_LEVEL})) AS in_stock,
         IFNULL(o.due_date, '') > ? AS is_early, p.id AS product_id, iif(i.id, NULL, o.variant_id) AS variant_id
       FROM preorders o CROSS JOIN products s ON s.id = o.product_id
       LEFT JOIN product_bundle_items i ON i.bundle_product_id = s.id AND s.product_type IN ('bundle', 'composite')
         AND (SELECT track_stock FROM products WHERE id = i.component_product_id) = 1
       CROSS JOIN products p ON p.id = COALESCE(i.component_product_id, s.id)
       LEFT JOIN inventory_levels l ON l.product_id = p.id
         AND l.variant_id = iif(i.id, 0, COALESCE(o.variant_id, 0)) AND (l.warehouse_id IN (SELECT value FROM json_each(?))
           OR s.product_type = 'composite' AND l.warehouse_id IN (SELECT value FROM json_each(?)))
       WHERE ${OPEN_PREORDER} AND o.deleted_at IS NULL AND o.branch_id IS ?
       GROUP BY o.id, i.id ORDER BY ${soonest} o.status = 'waiting', o.id`,
    )
    .all(
      today,
      lastDayServed(settings, today),
      JSON.stringify(selling.length > 0 ? selling : [sellingPlaceId(ctx)]),
      JSON.stringify(workshopIds(ctx)),
      ctx.branchId,
    );

  const free = new Map<string, number>();
  const arrived: number[] = [];
  const gone: number[] = [];
  for (const [id, goods] of Map.groupBy(open, (taken) => taken.id)) {
    const left = goods.map(({ product_id, variant_id, quantity, in_stock }) => {
      const piece = `${product_id}:${variant_id}`;
      return [piece, tidyQuantity((free.get(piece) ?? in_stock) - quantity)] as const;
    });
    const isWaiting = goods[0]!.status === 'waiting';
    if (goods[0]!.is_early || left.some(([, quantity]) => quantity < 0)) {
      if (!isWaiting) gone.push(id);
      continue;
    }
    for (const [piece, quantity] of left) free.set(piece, quantity);
    if (isWaiting) arrived.push(id);
  }
  if (arrived.length + gone.length > 0) {
    ctx.db.transaction(() => {
      for (const id of gone) {
        updateRow(ctx, 'preorders', id, { status: 'waiting', ready_at: null });
        audit(ctx, 'preorder.reopened', 'preorder', id, { status: 'ready' }, { status: 'waiting' });
      }
      for (const id of arrived) {
        updateRow(ctx, 'preorders', id, { status: 'ready', ready_at: at });
        audit(ctx, 'preorder.ready', 'preorder', id);
      }
    });
  }
  return arrived.length;
}

/**
 * Only one computer of a business sends automatic messages, and another may have been the one to see the stock come.
 * So every pre-order that became ready lately is looked at; the outbox drops what was sent before.
 */
function tellClients(ctx: ServiceContext, at: string): void {
  const settings = getSettings(ctx.db);
  const { currency_symbol, decimal_places, timezone, fashion } = settings;
  // Whoever ordered bread for Sunday should not come for today's, nor be told at midnight.
  const { date, time } = localMoment(at, timezone);
  const today = time < fashion.hours.open ? addDays(date, -1) : date;
  const lastDay = makesForTheDay(settings) ? today : '9999';
  const ready = ctx.db
    .prepare<Preorder>(
      `${preordersOf(ctx)} AND o.status = 'ready' AND IFNULL(o.due_date, '') <= ? AND MAX(o.ready_at, IFNULL(o.due_date, '')) >= ?`,
    )
    .all(lastDay, new Date(Date.parse(at) - TELL_WITHIN_MS).toISOString());
  if (ready.length === 0) return;
  const channels = automaticChannels(ctx, at);
  for (const preorder of ready) {
    const { id, customer_id, preorder_no, total, paid } = preorder;
    const balance = beforeFigure(currency_symbol) + decimalText(total - paid, decimal_places);
    remindClient(
      ctx,
      'preorder_ready',
      customer_id,
      { item: itemName(preorder), preorder_no, balance },
      `preorder:${id}`,
      channels,
    );
  }
}
