import { english } from '../../../shared/i18n/english.ts';
import type { ServiceContext } from '../../context.ts';
import type { Tables } from '../../db/tables.ts';

export type TicketAtTable = Tables['kitchen_tickets'] & { table_id: number | null };

const TICKET_SELECT =
  'SELECT k.*, o.table_id FROM kitchen_tickets k JOIN restaurant_orders o ON o.id = k.order_id';

/** A kitchen ticket with the table at which its order stands now. */
export function findTicket(ctx: ServiceContext, ticketId: number): TicketAtTable | undefined {
  return ctx.db.prepare<TicketAtTable>(`${TICKET_SELECT} WHERE k.id = ?`).get(ticketId);
}

export function ticketsOfOrder(ctx: ServiceContext, orderId: number): TicketAtTable[] {
  return ctx.db.prepare<TicketAtTable>(`${TICKET_SELECT} WHERE k.order_id = ? ORDER BY k.id`).all(orderId);
}

/** "Bar · KT-000012", as the alerts name a ticket. */
export function ticketLabel({ station, ticket_no }: { station: string | null; ticket_no: string }): string {
  return `${station || english('notifications.notice.kitchen')} · ${ticket_no}`;
}
