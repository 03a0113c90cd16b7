/*
 * Connects the workshop's services to the channels that the rest of the program calls.
 * Registration also enters the workshop as a trade provider, has fittings follow changes to
 * appointments, and puts a check in front of settings updates. The handlers stay thin: they
 * reshape input or wrap a result, and leave the rules to the services. Access is settled in two
 * layers, first by permission and module for each channel, then by who sold the order for the
 * channels named in guardOwnOrders.
 */
import { guard, serve } from '../../ipc/registry.ts';
import { longRead } from '../../platform/longReads/longRead.ts';
import { onAppointmentChanged } from '../appointments/appointments.ts';
import { registerTradeProvider } from '../tradeWork/providers.ts';
import { ownRecordsOnly } from '../users/visibility.ts';
import { createAlteration } from './alterations.ts';
import { cancelOrder } from './cancellation.ts';
import { measurementCardHtml, slipHtml, workOrdersHtml } from './documents.ts';
import { bookFitting, followAppointment, recordFitting } from './fittings.ts';
import { addGroupMember, createGroup, groupSummary, listGroups, updateGroup } from './groups.ts';
import { prepareHandover } from './handover.ts';
import { getOrder, listOrders, lookupWithOthers, readOrder } from './orders.ts';
import { debtors, listStaff, stageBoard } from './overviews.ts';
import { payDeliveredOrder } from './payments.ts';
import { sendSlip } from './sendSlip.ts';
import { assertStagesEmpty, issueMaterial, scanStage } from './stages.ts';
import { createOrder, updateOrder } from './takeOrder.ts';
import { atelierWork } from './tillWork.ts';

export function registerAtelierHandlers(): void {
  registerTradeProvider(atelierWork);
  onAppointmentChanged(followAppointment);
  const module = 'atelier';
  // These four pairs keep reading, order taking, stage work and payments apart, so that a person
  // can be given one without the others. All are tied to the same module.
  const use = { permission: 'atelier.use', module } as const;
  const order = { permission: 'atelier.order', module } as const;
  const stage = { permission: 'atelier.stage', module } as const;
  const payment = { permission: 'atelier.payment', module } as const;

  // A search beyond the open orders reads years of them.
  serve('atelier.orders', use, (ctx, filter) =>
    filter.q && (filter.status ?? 'open') !== 'open' && !filter.owing
      ? longRead(ctx, 'atelier.orders', filter)
      : listOrders(ctx, filter),
  );
  // No page exists at which a client could follow an order, so there is no address to give.
  serve('atelier.order', use, (ctx, { id }) => ({ ...getOrder(ctx, id), track_url: null }));
  serve('atelier.lookup', use, (ctx, { code }) => lookupWithOthers(ctx, code));
  serve('atelier.createOrder', { ...order, once: true }, createOrder);
  serve('atelier.updateOrder', order, (ctx, { id, ...patch }) => updateOrder(ctx, id, patch));
  serve('atelier.alteration', { ...order, once: true }, createAlteration);

  serve('atelier.scan', stage, scanStage);
  serve('atelier.issueMaterial', { ...stage, once: true }, issueMaterial);
  serve('atelier.bookFitting', order, (ctx, input) => ({ id: bookFitting(ctx, input) }));
  serve('atelier.recordFitting', order, recordFitting);

  // The booked callback reads the balance due from the stored order, not from an amount in the
  // request.
  serve(
    'atelier.pay',
    { ...payment, once: true, booked: (ctx, { order_id }) => readOrder(ctx, order_id).balance_due },
    payDeliveredOrder,
  );
  serve('atelier.prepareHandover', payment, prepareHandover);
  // The order permission is enough to call this, but cancelOrder itself still asks for someone
  // holding atelier.override to approve.
  serve('atelier.cancel', order, cancelOrder);

  serve('atelier.groups', use, (ctx, { status }) => listGroups(ctx, status));
  serve('atelier.group', use, (ctx, { id }) => groupSummary(ctx, id));
  serve('atelier.createGroup', order, (ctx, input) => ({ id: createGroup(ctx, input) }));
  serve('atelier.updateGroup', order, updateGroup);
  serve('atelier.addGroupMember', order, addGroupMember);

  serve('atelier.board', use, stageBoard);
  // The list of debtors needs the payment permission, unlike the other overviews, which open with
  // plain use.
  serve('atelier.debtors', payment, (ctx) => debtors(ctx));
  serve('atelier.staff', use, listStaff);

  serve('atelier.workOrder', use, (ctx, input) => ({ html: workOrdersHtml(ctx, input) }));
  serve('atelier.orderSlip', use, (ctx, { order_id }) => ({ html: slipHtml(ctx, getOrder(ctx, order_id)) }));
  serve('atelier.measurementCard', use, (ctx, { version_id }) => ({
    html: measurementCardHtml(ctx, version_id),
  }));
  serve('atelier.sendSlip', use, sendSlip);

  // The check runs only when the patch carries a list of stages, so other settings are saved
  // without consulting the workshop's orders.
  guard('settings.update', (app, patch) => {
    if (patch.fashion?.stages) assertStagesEmpty(app.serviceContext(), patch.fashion.stages);
    return undefined;
  });
  guardOwnOrders();
}

/**
 * Ties channels to the sales representative stored on the order. The owners query turns an id from
 * the request into that person, and key names the input field holding the id where it is not the
 * default. A channel added later that takes an order id is not covered until it is listed here.
 */
function guardOwnOrders(): void {
  const owners = 'SELECT sales_rep_id AS o FROM atelier_orders WHERE id = ?';
  const own = { entity: 'atelier', owners, orUnowned: true } as const;
  ownRecordsOnly('atelier.order', own);
  ownRecordsOnly('atelier.updateOrder', own);
  // What is checked is the earlier order being altered, since the new one does not exist yet.
  ownRecordsOnly('atelier.alteration', { ...own, key: 'parent_order_id' });
  // The id here belongs to a fitting, so the query first finds its order and then that order's
  // representative. With the plain query the number would be taken for an order id and match an
  // unrelated order.
  ownRecordsOnly('atelier.recordFitting', {
    ...own,
    owners:
      'SELECT sales_rep_id AS o FROM atelier_orders WHERE id = (SELECT order_id FROM atelier_fittings WHERE id = ?)',
  });
  for (const channel of [
    'atelier.bookFitting',
    'atelier.pay',
    'atelier.prepareHandover',
    'atelier.cancel',
    'atelier.orderSlip',
    'atelier.sendSlip',
  ] as const) {
    ownRecordsOnly(channel, { ...own, key: 'order_id' });
  }
  // Tailors and cutters sell no orders, and work on everybody's.
  for (const channel of ['atelier.issueMaterial', 'atelier.workOrder'] as const) {
    // The exception hangs on the stage permission and covers only these two channels. Someone with
    // that permission still meets the owner check when booking a fitting or cancelling.
    ownRecordsOnly(channel, { ...own, key: 'order_id', actsOnAny: ['atelier.stage'] });
  }
}
