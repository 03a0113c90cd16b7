import { msg } from '../../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../../context.ts';
import { notFound } from '../../../errors.ts';
import { documentDates } from '../../documents/letterhead.ts';
import { renderKitchenTicket, renderMoveSlip } from '../../documents/slips/kitchen.ts';
import { documentTranslator } from '../../i18n/translatorFor.ts';
import { documentPaper } from '../../printing/documentPaper.ts';
import { resolveTargets } from '../../printing/targets.ts';
import type { KitchenDocument, MovedOrder } from '../records.ts';
import { findDisplayTicket } from './tickets.ts';

export function ticketSlip(ctx: ServiceContext, ticketId: number): KitchenDocument {
  const ticket = findDisplayTicket(ctx, ticketId);
  if (!ticket) throw notFound(msg('errors.modules.kitchen_ticket_no_longer_exists'));
  const { ticket_no, station, station_id, items } = ticket;
  const paper = documentPaper(ctx, 'kitchen', { station, station_id });
  const html = renderKitchenTicket(ticket, items, paper, documentTranslator(ctx.db), documentDates(ctx.db));
  return { ticket_id: ticketId, ticket_no, station, station_id, html };
}

/** Tells each station that still has food for the guests where they went, but no printer twice. */
export function moveSlips(ctx: ServiceContext, moved: MovedOrder): KitchenDocument[] {
  const told = new Set<number>();
  const stations = new Map(
    moved.tickets
      .filter(({ status }) => status !== 'completed')
      .map(({ station, station_id }) => [station_id ?? station, { station, station_id }]),
  );
  return [...stations.values()].flatMap((place, index) => {
    const printers = resolveTargets(ctx, 'kitchen', place.station, place.station_id);
    const isTold = index > 0 && printers.every(({ printer_profile_id: id }) => told.has(id));
    for (const { printer_profile_id } of printers) told.add(printer_profile_id);
    if (isTold) return [];
    const paper = documentPaper(ctx, 'kitchen', place);
    const html = renderMoveSlip(moved, paper, documentTranslator(ctx.db), documentDates(ctx.db));
    return { ticket_id: 0, ticket_no: `MOVE-${moved.order_no}`, ...place, html };
  });
}
