/*
 * Registers the laundry's channels and ties each to its service function, with the module and
 * permission it asks for. Most calls pass straight through; what is added here is the choice
 * between a quick and a long list read, the notice after a status change, the extra check for
 * cancelling by status, and the limit to a person's own tickets. The price list calls answer a
 * save with the fresh list.
 */
import { msg } from '../../../shared/i18n/descriptor.ts';
import { english } from '../../../shared/i18n/english.ts';
import { hasPermission } from '../../../shared/permissions/hasPermission.ts';
import type { ServiceContext } from '../../context.ts';
import { now } from '../../db/time.ts';
import { AppError, requireUser } from '../../errors.ts';
import { after, handle, serve } from '../../ipc/registry.ts';
import { longRead } from '../../platform/longReads/longRead.ts';
import { letterhead } from '../documents/letterhead.ts';
import { renderLaundryTicket } from '../documents/slips/laundryTicket.ts';
import { documentPaper } from '../printing/documentPaper.ts';
import { today } from '../settings/clock.ts';
import { registerTradeProvider } from '../tradeWork/providers.ts';
import { isQuickWorkList } from '../tradeWork/workList.ts';
import { ownRecordsOnly } from '../users/visibility.ts';
import { laundryWork } from './billing.ts';
import { listGarments, listPrices, listServices, saveGarment, savePrice, saveService } from './priceList.ts';
import { createTicket, saveTicketDetails, updateTicket } from './saveTicket.ts';
import { laundrySettings, saveLaundrySettings } from './settings.ts';
import { cancelTicket, setTicketStatus } from './status.ts';
import { listTickets, runs } from './ticketList.ts';
import { getTicket } from './tickets.ts';

const use = { module: 'laundry', permission: 'laundry.use' } as const;
const manage = { module: 'laundry', permission: 'laundry.manage' } as const;

export function registerLaundryHandlers(): void {
  // Makes the tickets known to the till's shared work list and billing, beside the channels
  // registered below.
  registerTradeProvider(laundryWork);
  registerTickets();
  registerPriceList();
}

function registerTickets(): void {
  // Lists that count as quick are read right here, the others go through `longRead`. Both are
  // given the present time from outside.
  serve('laundry.tickets', use, (ctx, query) =>
    isQuickWorkList(query) ? listTickets(ctx, query, now()) : longRead(ctx, 'laundry.tickets', query, now()),
  );
  serve('laundry.get', use, (ctx, { id }) => getTicket(ctx, id));
  serve('laundry.create', { ...use, once: true }, createTicket);
  serve('laundry.update', use, updateTicket);
  serve('laundry.saveDetails', use, saveTicketDetails);
  // Uses `handle` because it needs the app itself, for the database's commit hook and the
  // broadcast, and not just the service context.
  handle('laundry.setStatus', use, (app, input) => {
    const ctx = app.serviceContext();
    // Must come before `setTicketStatus`, which would already have changed the ticket.
    if (input.status === 'cancelled') assertMayCancel(ctx);
    const ticket = setTicketStatus(ctx, input);
    // Turns a status such as `out_for_delivery` into "out for delivery" for reading.
    const title = english('notifications.notice.laundry_status', {
      number: ticket.ticket_no,
      status: input.status.replaceAll('_', ' '),
    });
    // Waits for the commit, so that nobody is told of a change that was rolled back.
    app.db.afterCommit(() => app.broadcast('event.notification', { kind: 'laundry', title, level: 'info' }));
    return ticket;
  });
  serve('laundry.cancel', { ...use, booked: (ctx, { id }) => getTicket(ctx, id).deposit }, cancelTicket);
  // Without a date the run sheet is for today by the shop's clock settings.
  serve('laundry.runs', use, (ctx, { date }) => runs(ctx, date ?? today(ctx)));
  serve('laundry.ticketHtml', use, (ctx, { id }) => ({ html: ticketHtml(ctx, id) }));

  // These are the channels that take the id of one ticket. A new one that does so has to be added
  // here, or it would skip the check that the ticket's `user_id` is the caller.
  for (const verb of ['get', 'update', 'saveDetails', 'setStatus', 'cancel', 'ticketHtml'] as const) {
    ownRecordsOnly(`laundry.${verb}`, {
      entity: 'laundry',
      owners: 'SELECT user_id AS o FROM laundry_tickets WHERE id = ?',
    });
  }
}

/** The status "cancelled" books the deposit as income, so it needs the same right as "laundry.cancel". */
function assertMayCancel(ctx: ServiceContext): void {
  // Checked by hand because the channel itself asks for `laundry.use` alone, which is enough for
  // the other statuses. The error names the permission that was lacking.
  const { permissions, is_super_admin } = requireUser(ctx);
  const { permission } = manage;
  if (!hasPermission(permissions, permission, is_super_admin))
    throw new AppError('forbidden', msg('errors.permission'), { permission }, 403);
}

/**
 * Puts together what the printed slip needs: the ticket, the letterhead with its currency and
 * translations, and the paper chosen for laundry jobs.
 */
function ticketHtml(ctx: ServiceContext, id: number): string {
  const ticket = getTicket(ctx, id);
  const { organization, currency, t } = letterhead(ctx, ticket);
  const paper = documentPaper(ctx, 'service', { job_type: 'laundry' });
  return renderLaundryTicket(ticket, ticket.items, organization, currency, paper, t);
}

/**
 * Reading needs `laundry.use`, saving `laundry.manage`. Services and garments come back from a
 * save with inactive ones included, so that one just switched off doesn't vanish from the answer.
 */
function registerPriceList(): void {
  serve('laundry.services', use, (ctx, { activeOnly }) => listServices(ctx, activeOnly));
  serve(
    'laundry.saveService',
    manage,
    after(saveService, (ctx) => listServices(ctx, false)),
  );
  serve('laundry.garments', use, (ctx, { activeOnly }) => listGarments(ctx, activeOnly));
  serve(
    'laundry.saveGarment',
    manage,
    after(saveGarment, (ctx) => listGarments(ctx, false)),
  );
  serve('laundry.prices', use, listPrices);
  serve('laundry.savePrice', manage, after(savePrice, listPrices));
  serve('laundry.settings', use, laundrySettings);
  serve('laundry.saveSettings', manage, saveLaundrySettings);
}
