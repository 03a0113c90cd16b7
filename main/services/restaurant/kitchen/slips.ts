import { msg } from '../../../../shared/i18n/descriptor.ts';
import { english } from '../../../../shared/i18n/english.ts';
import { QUANTITY_EPSILON, tidyQuantity } from '../../../../shared/quantity.ts';
import { joinShares } from '../../../../shared/restaurant/tableOrder.ts';
import type { ServiceContext } from '../../../context.ts';
import { findRow } from '../../../db/rows.ts';
import { notFound } from '../../../errors.ts';
import { documentDates } from '../../documents/letterhead.ts';
import {
  type KitchenTicketHead,
  renderKitchenTicket,
  renderMoveSlip,
} from '../../documents/slips/kitchen.ts';
import { type TicketDish, ticketDishes, ticketLines } from '../../documents/slips/ticketDishes.ts';
import { documentTranslator } from '../../i18n/translatorFor.ts';
import { waitForPrintJobs } from '../../printing/dispatcher.ts';
import { documentPaper } from '../../printing/documentPaper.ts';
import { markPrinted } from '../../printing/itemFilters.ts';
import { recordSlip, unprintedSlips } from '../../printing/jobs.ts';
import { resolveTargets } from '../../printing/targets.ts';
import { getOrder } from '../orders.ts';
import type { DisplayTicket, KitchenDocument, KitchenTicket, MovedOrder, OrderDetail } from '../records.ts';
import { listStations } from './stations.ts';
import { findDisplayTicket } from './tickets.ts';

/**
 * The slip of a ticket as its order is now. `wanted` is false once every dish is cancelled, and `missing` once each of them
 * is on paper. Where printers share a station
 * and one failed, it holds the dishes that are on no paper yet: marked as a reprint, nobody would make them. So where
 * only some may be on one, these are marked by themselves.
 */
export function ticketSlip(
  ctx: ServiceContext,
  ticketId: number,
): KitchenDocument & { wanted: boolean; missing: boolean } {
  const ticket = findDisplayTicket(ctx, ticketId);
  if (!ticket) throw notFound(msg('errors.modules.kitchen_ticket_no_longer_exists'));
  const dishes = markPrinted(ctx, ticketId, ticketDishes(ctx, [ticketId])(ticketId));
  const missing = dishes.filter((dish) => !dish.isPrinted);
  return {
    ...slipOf(ctx, { ...ticket, items: missing.length > 0 ? missing : dishes }),
    wanted: dishes.length > 0,
    missing: missing.length > 0,
  };
}

/** After that, guests have eaten or gone. */
const SLIPS_WAIT_MS = 3 * 3_600_000;

/**
 * What this person sent and no kitchen has heard of: the window that was to offer it again can have been closed or loaded
 * anew. What is printing right now is waited for.
 */
export async function waitingSlips(ctx: ServiceContext): Promise<KitchenDocument[]> {
  await waitForPrintJobs(ctx.db);
  const since = new Date(Date.now() - SLIPS_WAIT_MS).toISOString();
  return unprintedSlips(ctx, since).flatMap(({ source_id, reference, station, document_html }) => {
    if (!source_id) {
      const station_id = listStations(ctx).find(({ name }) => name === station)?.id ?? null;
      return { ticket_id: 0, ticket_no: reference, station, station_id, html: document_html ?? '' };
    }
    const ticket = findDisplayTicket(ctx, source_id);
    const isNews = ticket?.status === 'new' && !ticket.acknowledged_at && ticket.items.length > 0;
    if (!isNews) return [];
    // What a printer missed may have been cancelled since.
    const slip = ticketSlip(ctx, source_id);
    return slip.missing ? slip : [];
  });
}

/** Whoever changed an order gets its slips to print, and is asked for them again should their window close before. */
export function slipsToPrint(ctx: ServiceContext, slips: readonly KitchenDocument[]): KitchenDocument[] {
  for (const { ticket_id, ticket_no, station, station_id, html } of slips) {
    const printers = resolveTargets(ctx, 'kitchen', station, station_id);
    // A kitchen without a real printer works from its screen.
    if (printers.every(({ connection }) => connection === 'preview')) continue;
    recordSlip(ctx, {
      job_type: 'kitchen',
      title: english('restaurant.kds.ticket_title', { ticket_no }),
      station,
      reference: ticket_no,
      source: 'kitchen_ticket',
      source_id: ticket_id || null,
      document_html: html,
    });
  }
  return [...slips];
}

/** What to print of a ticket. A slip can wait long for a printer, and the kitchen must not cook what was cancelled. */
export function slipToPrint(ctx: ServiceContext, ticketId: number): string {
  const { html, wanted } = ticketSlip(ctx, ticketId);
  if (!wanted) throw notFound(msg('errors.modules.kitchen_ticket_no_longer_exists'));
  return html;
}

function slipOf(
  ctx: ServiceContext,
  ticket: DisplayTicket & Pick<KitchenTicketHead, 'still_wanted'>,
): KitchenDocument {
  const { id, ticket_no, station, station_id, items } = ticket;
  const paper = documentPaper(ctx, 'kitchen', { station, station_id });
  const html = renderKitchenTicket(ticket, items, paper, documentTranslator(ctx.db), documentDates(ctx.db));
  return { ticket_id: id, ticket_no, station, station_id, html };
}

/** Calls food of an order off, with a slip for each station that would otherwise go on making it from its paper. */
export function withCancelSlips(
  ctx: ServiceContext,
  orderId: number,
  callOff: () => OrderDetail,
  returnId: number | null = null,
): OrderDetail & { documents: KitchenDocument[] } {
  const ids = ctx.db
    .prepare<{ id: number }>(
      `SELECT id FROM kitchen_tickets WHERE status <> 'completed'
         AND id IN (SELECT kitchen_ticket_id FROM restaurant_order_items WHERE order_id = ?)`,
    )
    .all(orderId)
    .map(({ id }) => id);
  const before = ticketLines(ctx, ids, returnId);
  // Once its own order is called off, a ticket goes over to other guests, who may sit at another table.
  const tickets = ids.flatMap((id) => findDisplayTicket(ctx, id) ?? []);
  const order = callOff();
  const left = ticketLines(ctx, ids).filter(({ status }) => status !== 'served');
  // A dish that guests share is made for as long as one of them wants it.
  const stillWanted = ({ id, share_label, share_of, quantity }: TicketDish) =>
    share_label && left.some((line) => line.share_label && line.share_of === share_of)
      ? quantity
      : (left.find((line) => line.id === id)?.quantity ?? 0);
  const dishesOf = (lines: readonly TicketDish[], quantityOf: (line: TicketDish) => number) =>
    joinShares(
      lines
        .map((line) => ({ ...line, quantity: quantityOf(line) }))
        .filter(({ quantity }) => quantity > QUANTITY_EPSILON),
    );
  const documents = tickets.flatMap((ticket) => {
    const lines = before.filter((line) => line.kitchen_ticket_id === ticket.id);
    const items = dishesOf(lines, (line) => tidyQuantity(line.quantity - stillWanted(line)));
    if (items.length === 0) return [];
    const slip = slipOf(ctx, { ...ticket, items, still_wanted: dishesOf(lines, stillWanted) });
    // Without its ticket's id, a printer with categories gets this slip, and not the dishes that are left.
    return { ...slip, ticket_id: 0, ticket_no: `CANCEL-${ticket.ticket_no}` };
  });
  return { ...order, documents: slipsToPrint(ctx, documents) };
}

/** Merges orders, with slips that tell where the food of those from other tables goes now. */
export function withMergeSlips(
  ctx: ServiceContext,
  sourceIds: readonly number[],
  merge: () => OrderDetail,
): OrderDetail & { documents: KitchenDocument[] } {
  const sources = [...new Set(sourceIds)]
    .filter((id) => findRow(ctx, 'restaurant_orders', id))
    .map((id) => getOrder(ctx, id));
  const order = merge();
  const documents = sources
    .filter(({ table_id }) => table_id !== order.table_id)
    .flatMap((source) =>
      moveSlips(ctx, { ...source, from_table: source.table_name, to_table: order.table_name }),
    );
  return { ...order, documents: slipsToPrint(ctx, documents) };
}

type Move = Omit<MovedOrder, 'to_table'> & { to_table: string | null };

/** Tells each station that still has food for the guests where they went, but no printer twice. */
export function moveSlips(ctx: ServiceContext, moved: Move): KitchenDocument[] {
  const told = new Set<number>();
  // Not the order's own tickets: a split bill has its dishes on those of the order that it was split from.
  const tickets = ctx.db
    .prepare<KitchenTicket>(
      `SELECT * FROM kitchen_tickets WHERE status <> 'completed' AND id IN (SELECT value FROM json_each(?)) ORDER BY id`,
    )
    .all(JSON.stringify(moved.items.map((line) => line.kitchen_ticket_id)));
  const ids = tickets.map(({ id }) => id);
  // A dish that guests share is one plate, which goes where its first share does.
  const dishes = joinShares(ticketLines(ctx, ids))
    .filter(({ id }) => moved.items.some((line) => line.id === id))
    .map((dish) => ({ ...dish, moved_to: null }));
  const stations = new Map(
    tickets
      .filter(({ id }) => dishes.some((dish) => dish.kitchen_ticket_id === id))
      .map(({ station, station_id }) => [station_id ?? station, { station, station_id }]),
  );
  return [...stations.values()].flatMap((place, index) => {
    const printers = resolveTargets(ctx, 'kitchen', place.station, place.station_id);
    const isTold = index > 0 && printers.every(({ printer_profile_id: id }) => told.has(id));
    for (const { printer_profile_id } of printers) told.add(printer_profile_id);
    if (isTold) return [];
    const paper = documentPaper(ctx, 'kitchen', place);
    const html = renderMoveSlip(
      { ...moved, dishes },
      paper,
      documentTranslator(ctx.db),
      documentDates(ctx.db),
    );
    return { ticket_id: 0, ticket_no: `MOVE-${moved.order_no}`, ...place, html };
  });
}
