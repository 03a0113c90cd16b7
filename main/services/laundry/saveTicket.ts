/*
 * Creates and edits laundry tickets. The input is priced first, then what it gives away against
 * the price list is checked against the user's rights, and only then are the ticket, its items and
 * its history written. Each exported function works in one transaction, so an error on the way
 * leaves no half-saved ticket. They end with an audit entry and return the ticket as read back
 * from the database.
 */
import { msg } from '../../../shared/i18n/descriptor.ts';
import { EDITABLE, isOpenTicket } from '../../../shared/laundry/stages.ts';
import type { ServiceContext } from '../../context.ts';
import { insertRow, requireRow, updateRow } from '../../db/rows.ts';
import { now } from '../../db/time.ts';
import { invalid, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { saveValuesForId } from '../customFields/saveValues.ts';
import { takeBookingDeposit } from '../sales/deposits.ts';
import { nextDocumentNumber } from '../settings/numbering.ts';
import { requirePriceRight } from '../users/priceRights.ts';
import { givenAway, priceTicket, type TicketInput, type TicketPricing } from './pricing.ts';
import type { TicketDetail } from './records.ts';
import { getTicket, ticketHistory } from './tickets.ts';

export function createTicket(ctx: ServiceContext, input: ChannelData<'laundry.create'>): TicketDetail {
  const user = requireUser(ctx);
  return ctx.db.transaction(() => {
    const customer = requireRow(ctx, 'customers', input.customer_id, msg('errors.missing.customer'));
    if (customer.is_walk_in) throw invalid(msg('errors.laundry.laundry_tickets_need_named_customer_so'));
    const { items, columns } = priceTicket(ctx, input);
    const { total, intake, return_mode, express, discount } = columns;
    // A garment listed at 1000 and charged at 800, with a discount of 50, gives away 250.
    const given = givenAway(ctx, { items, discount });
    const authorized_by = requirePriceRight(ctx, { given, discount }, input.authorized_by);
    // A deposit can't exceed the total: 5000 asked on a ticket of 3000 becomes 3000.
    const deposit = Math.min(input.deposit ?? 0, total);
    // Drawn after the checks on customer, price and rights, so a ticket they refuse doesn't get as
    // far as the numbering.
    const ticket_no = nextDocumentNumber(ctx, 'laundry_ticket');
    const status = intake === 'pickup' ? 'pickup_scheduled' : 'received';
    // The balance starts at the full total because no deposit has been taken yet;
    // `deposit_requested` records just the wish.
    const id = insertRow(ctx, 'laundry_tickets', {
      ...columns,
      ticket_no,
      status,
      customer_id: customer.id,
      received_at: now(),
      deposit_requested: deposit,
      balance_due: total,
      special_instructions: input.special_instructions,
      contact_phone: input.contact_phone?.trim() || customer.phone || null,
      user_id: user.id,
      approved_by: given > 0 ? (authorized_by ?? user.id) : null,
    });
    insertItems(ctx, id, ticket_no, items);
    ticketHistory.add(ctx, id, null, status);
    saveValuesForId(ctx, 'laundry_tickets', id, input.custom_fields, { creating: true });
    // Needs the ticket's id, so it follows the insert. Without a payment method no money is taken
    // here and the deposit stays a request.
    if (deposit > 0 && input.deposit_method_id)
      takeBookingDeposit(ctx, { kind: 'laundry_ticket', id }, deposit, input.deposit_method_id);
    const created = { ticket_no, total, deposit, items: items.length, intake, return_mode, express };
    const listed = given > 0 && { list_total: total + given, authorized_by };
    audit(ctx, 'laundry.ticket_created', 'laundry_ticket', id, null, { ...created, ...listed });
    return getTicket(ctx, id);
  });
}

export function updateTicket(
  ctx: ServiceContext,
  { id, ...input }: ChannelData<'laundry.update'>,
): TicketDetail {
  return ctx.db.transaction(() => {
    const ticket = requireOpenTicket(ctx, id);
    // The status locks just the garments. Other fields can still change while the ticket is open.
    if (input.items && !EDITABLE.includes(ticket.status)) throw invalid(msg('errors.laundry.items_locked'));
    // Undefined values must go, or the spread below would overwrite stored values with them. Null
    // stays, and so can clear a field.
    const sent = Object.fromEntries(Object.entries(input).filter(([, value]) => value !== undefined));
    const edited = { ...asInput(ticket), ...sent };
    // Once the garments are here, the pickup address no longer matters enough to hold up an edit.
    if (!edited.pickup_address?.trim() && ticket.status !== 'pickup_scheduled')
      edited.pickup_address = ticket.pickup_address || '-';
    const { items, columns } = priceTicket(ctx, edited, ticket);
    const { total, discount } = columns;
    const given = givenAway(ctx, { items, discount });
    // The stored ticket is measured against the same current price list as the edit. If a garment
    // charged at 500 is now listed at 600, both sides show 100 and the edit gives away nothing
    // more.
    const before = givenAway(ctx, ticket);
    const authorized_by = requirePriceRight(ctx, { given, before, discount }, input.authorized_by);
    // Keeps `balance_due` from going below zero; a total equal to the deposit is allowed.
    if (total < ticket.deposit) throw invalid(msg('errors.laundry.total_below_deposit'));

    // `ordered_at` moves only when garments were sent, and the approver changes only when this
    // edit gives away more than before.
    updateRow(ctx, 'laundry_tickets', id, {
      ...columns,
      balance_due: total - ticket.deposit,
      special_instructions: edited.special_instructions,
      contact_phone: edited.contact_phone?.trim() || null,
      rider: edited.rider?.trim() || null,
      ...(input.items && { ordered_at: now() }),
      ...(given > before && { approved_by: authorized_by ?? requireUser(ctx).id }),
    });
    // Priced items carry no row id, so they go in as new rows, and the old ones must be deleted
    // first. The tag is what follows a garment through an edit.
    if (input.items) {
      ctx.db.prepare('DELETE FROM laundry_ticket_items WHERE ticket_id = ?').run(id);
      insertItems(ctx, id, ticket.ticket_no, items);
    }
    const listed = given > before && { list_total: total + given, authorized_by };
    const after = { total, items: Boolean(input.items), ...listed };
    audit(ctx, 'laundry.ticket_updated', 'laundry_ticket', id, { total: ticket.total }, after);
    // The same status on both sides marks an edit without a move.
    ticketHistory.add(ctx, id, ticket.status, ticket.status, 'edited');
    return getTicket(ctx, id);
  });
}

/** The input that prices to the ticket as it is. */
function asInput(ticket: TicketDetail): TicketInput & Pick<TicketDetail, 'rider'> {
  // Without a unit price, pricing keeps the stored one. Sending it would add the starch charge a
  // second time: 450 that includes 50 for starch would become 500.
  const items = ticket.items.map((item) => ({ ...item, unit_price: undefined }));
  // Pricing tests `express === true`, so a stored 1 has to become a boolean or the ticket would
  // lose its express terms.
  return { ...ticket, items, express: Boolean(ticket.express) };
}

export function saveTicketDetails(
  ctx: ServiceContext,
  { id, custom_fields = {} }: ChannelData<'laundry.saveDetails'>,
): TicketDetail {
  return ctx.db.transaction(() => {
    requireOpenTicket(ctx, id);
    saveValuesForId(ctx, 'laundry_tickets', id, custom_fields, { creating: false });
    updateRow(ctx, 'laundry_tickets', id, {});
    // Names the fields that were sent, but not their values.
    audit(ctx, 'laundry.ticket_details', 'laundry_ticket', id, null, { fields: Object.keys(custom_fields) });
    return getTicket(ctx, id);
  });
}

/**
 * Hands back the ticket it checked, so that an edit can compare with the stored state without
 * reading it again.
 */
function requireOpenTicket(ctx: ServiceContext, id: number): TicketDetail {
  const ticket = getTicket(ctx, id);
  if (!isOpenTicket(ticket)) throw invalid(msg('errors.laundry.ticket_closed'));
  return ticket;
}

function insertItems(
  ctx: ServiceContext,
  ticket_id: number,
  ticketNo: string,
  items: TicketPricing['items'],
): void {
  // The tags hang on the garments, so those that were on the ticket already keep theirs.
  let last = Math.max(0, ...items.map(({ tag_no }) => Number(tag_no?.split('-').at(-1)) || 0));
  // With tags ending in 1 and 3, a new garment gets 4 and the gap stays. A tag without a readable
  // number counts as 0, so a ticket with no tags starts at 1.
  for (const item of items) {
    const tag_no = item.tag_no ?? `${ticketNo}-${++last}`;
    insertRow(ctx, 'laundry_ticket_items', { ...item, ticket_id, tag_no }, false);
  }
}
