/*
 * Connects the restaurant's channels to the functions that do the work, and states which module or
 * permission each one asks for. Channels that need only a service context go through serve; those
 * that need the app itself, for instance to broadcast, to sync or to read its settings, go through
 * handle and make the context from it. Changes such as a sent order pass their answer through
 * tellKitchen, so that the kitchen displays hear of them, and sent or moved orders carry their
 * slips along as documents. registerRestaurantHandlers is the one way in.
 */
import { findRow } from '../../db/rows.ts';
import type { KitchenChange } from '../../ipc/events.ts';
import { after, done, guard, type HandlerContext, handle, serve } from '../../ipc/registry.ts';
import { longRead } from '../../platform/longReads/longRead.ts';
import { closeSlip, isSlipSettled } from '../printing/jobs.ts';
import { registerTradeProvider } from '../tradeWork/providers.ts';
import { restaurantWork } from './billing.ts';
import { floor, listSections, saveSection, saveTable } from './floor.ts';
import { sendToKitchen } from './kitchen/send.ts';
import {
  moveSlips,
  slipsToPrint,
  ticketSlip,
  waitingSlips,
  withCancelSlips,
  withMergeSlips,
} from './kitchen/slips.ts';
import { setStationMappings, stationMappings, stationSummaries } from './kitchen/stationMappings.ts';
import { setStationsMode, stationsMode } from './kitchen/stationSharing.ts';
import { deactivateStation, listStations, saveStation, setShopQueueMode } from './kitchen/stations.ts';
import { acknowledgeTicket, kdsTickets, setTicketStatus } from './kitchen/tickets.ts';
import { myKitchenWork } from './kitchen/timings.ts';
import { mergeOrders, transferTable } from './moveAndMerge.ts';
import { addItems, updateItem } from './orderItems.ts';
import { setOrderStatus } from './orderStatus.ts';
import { getOrder, listOrders, openOrder, saveOrderDetails } from './orders.ts';
import { counterCard, listTableCodes, shopCode, tableCards } from './qr/codes.ts';
import { qrPollerOf } from './qr/poller.ts';
import { acceptQrOrder, assertCounterOrder, listQrOrders, rejectQrOrder } from './qr/qrOrders.ts';
import type { SentOrder } from './records.ts';
import { priceSplit, splitOrder } from './splitOrder.ts';
import {
  addToOrder,
  claimToOrder,
  getWaiterOrder,
  placeOrder,
  sendOrder,
  setOrderStep,
} from './waiterOrders.ts';

export function registerRestaurantHandlers(): void {
  registerTradeProvider(restaurantWork);
  registerFloorAndOrders();
  registerWaiterOrders();
  registerKitchen();
  registerStations();
  registerQrOrdering();
}

/**
 * Serving guests and answering their QR orders takes the first; changing tables or sections, and
 * the QR codes of the tables, takes the second.
 */
const use = { module: 'restaurant', permission: 'restaurant.use' } as const;
const manage = { module: 'restaurant', permission: 'restaurant.manage' } as const;

/** Passes a finished change's answer on, and has the kitchen displays read again. */
function tellKitchen<Answer>(app: HandlerContext, change: KitchenChange, answer: Answer): Answer {
  // A display that read its tickets before the commit would still find the old ones. Callers pass
  // the answer as an argument, so the change has been made by now, and one that was refused has
  // thrown before anything is broadcast.
  app.db.afterCommit(() => app.broadcast('event.kdsChanged', change));
  return answer;
}

function registerFloorAndOrders(): void {
  serve('restaurant.floor', use, floor);
  serve('restaurant.sections', use, listSections);
  // Both saves answer with the whole floor as it is afterwards, so the caller needn't ask for it
  // again.
  serve('restaurant.saveTable', manage, after(saveTable, floor));
  serve('restaurant.saveSection', manage, after(saveSection, floor));

  serve('restaurant.openOrder', use, openOrder);
  serve('restaurant.saveOrderDetails', use, saveOrderDetails);
  serve('restaurant.getOrder', use, (ctx, { id }) => getOrder(ctx, id));
  // Open orders are read right here. Any other query may go back through all the past ones and
  // takes the long way, under the same channel name.
  serve('restaurant.orders', use, (ctx, query) =>
    query.open ? listOrders(ctx, query) : longRead(ctx, 'restaurant.orders', query),
  );
  serve('restaurant.addItems', use, (ctx, { order_id, items }) => addItems(ctx, order_id, items));
  serve('restaurant.updateItem', use, (ctx, { item_id, ...patch }) => {
    const update = () => updateItem(ctx, item_id, patch);
    // Only a cancellation needs the order, and it is looked up before the change. If the line
    // isn't there, order stays undefined and updateItem runs without slips, so it is the one to
    // deal with the missing line.
    const order = patch.cancel && findRow(ctx, 'restaurant_order_items', item_id)?.order_id;
    return order ? withCancelSlips(ctx, order, update) : update();
  });
  handle('restaurant.setStatus', use, (app, { order_id, status, ...details }) => {
    const ctx = app.serviceContext();
    const set = () => setOrderStatus(ctx, order_id, status, details);
    // withCancelSlips is handed the change as a function and runs it itself. Other statuses take
    // nothing back from the kitchen and are set directly.
    const order = status === 'cancelled' ? withCancelSlips(ctx, order_id, set) : set();
    return tellKitchen(app, { order_id }, order);
  });
  handle('restaurant.sendToKitchen', use, (app, { order_id }) => {
    const ctx = app.serviceContext();
    // Read from the inside out: the order is sent, the broadcast is put off until the commit, and
    // then the slips are made from the tickets that sending returned.
    return withSlips(app, tellKitchen(app, { order_id }, sendToKitchen(ctx, order_id)));
  });

  const module = 'table_service';
  handle(
    'restaurant.transferTable',
    { module, permission: 'restaurant.transfer' },
    (app, { order_id, to_table_id }) => {
      const ctx = app.serviceContext();
      const moved = tellKitchen(app, { order_id }, transferTable(ctx, order_id, to_table_id));
      // The slips are made from the outcome of the move, so the transfer has to come first.
      return { ...moved, documents: slipsToPrint(ctx, moveSlips(ctx, moved)) };
    },
  );
  handle('restaurant.mergeTables', { module, permission: 'restaurant.merge' }, (app, input) => {
    const { target_order_id: order_id, source_order_ids, source_order_id } = input;
    // Callers name several orders or a single one, and an empty list counts as none. A single 7
    // becomes [7]; if that is missing too, [[]].flat() leaves an empty list for mergeOrders to
    // judge.
    const sources = source_order_ids?.length ? source_order_ids : [source_order_id ?? []].flat();
    const ctx = app.serviceContext();
    return withMergeSlips(ctx, sources, () =>
      tellKitchen(app, { order_id }, mergeOrders(ctx, order_id, sources)),
    );
  });
  const split = { module, permission: 'restaurant.split' } as const;
  serve('restaurant.priceSplit', split, priceSplit);
  // Carried out once per request, since a repeated split would divide what is already divided. An
  // empty list of bills falls back to the chosen items, and without those to an empty list.
  serve('restaurant.splitOrder', { ...split, once: true }, (ctx, { order_id, bills, item_ids }) =>
    splitOrder(ctx, order_id, bills?.length ? bills : (item_ids ?? [])),
  );
}

function withSlips(app: HandlerContext, sent: SentOrder) {
  const ctx = app.serviceContext();
  const slips = sent.tickets.map(({ id }) => ticketSlip(ctx, id));
  return { ...sent, documents: slipsToPrint(ctx, slips) };
}

function registerWaiterOrders(): void {
  const onFloor = { module: 'waiters', permission: 'waiter.floor' } as const;
  // An order that was only written down has no tickets, so the displays have nothing new to read.
  // The answer has the same shape either way, with documents made from an empty list of slips.
  const tellIfSent = (app: HandlerContext, sent: SentOrder) =>
    withSlips(app, sent.tickets.length > 0 ? tellKitchen(app, { order_id: sent.order.id }, sent) : sent);
  // Sent again after a lost answer, an order would be cooked and charged twice.
  const ordering = { ...onFloor, once: true } as const;
  serve('waiter.order', onFloor, getWaiterOrder);
  // What claimToOrder returns is dropped here, so it can hold an order up only by throwing.
  guard('waiter.createOrder', (app, input) => void claimToOrder(app.serviceContext(), input));
  handle('waiter.createOrder', ordering, (app, input) =>
    tellIfSent(app, placeOrder(app.serviceContext(), input)),
  );
  handle('waiter.addToOrder', ordering, (app, input) =>
    tellIfSent(app, addToOrder(app.serviceContext(), input)),
  );
  handle('waiter.sendOrder', onFloor, (app, input) =>
    tellIfSent(app, sendOrder(app.serviceContext(), input)),
  );
  handle('waiter.setStep', onFloor, (app, input) =>
    tellKitchen(app, { order_id: input.order_id }, setOrderStep(app.serviceContext(), input)),
  );
}

function registerKitchen(): void {
  const cook = { module: 'kds', permission: 'kds.use' } as const;
  serve('kds.tickets', cook, kdsTickets);
  handle('kds.acknowledge', cook, (app, { ticket_id }) => {
    const ticket = acknowledgeTicket(app.serviceContext(), ticket_id);
    // The caller names no status when acknowledging, so the one broadcast is what the ticket has
    // afterwards.
    return tellKitchen(app, { ticket_id, status: ticket.status }, ticket);
  });
  handle('kds.setStatus', cook, (app, { ticket_id, status, via }) =>
    tellKitchen(app, { ticket_id, status }, setTicketStatus(app.serviceContext(), ticket_id, status, via)),
  );
  // Whoever sends an order may have to print its slips again, also where the kitchen has no display.
  const slips = { permission: ['kds.use', 'restaurant.use', 'waiter.floor'] } as const;
  serve('kds.ticketHtml', slips, (ctx, { id }) => {
    const { html, wanted } = ticketSlip(ctx, id);
    // A settled slip still gives its text, so it can be printed again by hand; it just isn't
    // wanted any more.
    return { html, wanted: wanted && !isSlipSettled(ctx, id) };
  });
  serve('kds.waitingSlips', slips, waitingSlips);
  serve('kds.closeSlip', slips, after(closeSlip, done));
  serve('kds.mine', cook, myKitchenWork);
  handle('kds.openWindow', cook, (app) => {
    app.openKdsWindow?.();
    // Tells whether this app is able to open such a window at all, not whether one has appeared.
    return { opened: app.openKdsWindow !== undefined };
  });
}

function registerStations(): void {
  const setUp = { module: 'kds', permission: 'settings.manage' } as const;
  // No single ticket is meant when stations change, so the id is 0. The message only has to make
  // the displays read again.
  const stationsChanged = { ticket_id: 0, status: 'new' };
  // Names no permission, unlike the other station channels, so whoever has the module may see the
  // list.
  serve('stations.list', { module: 'kds' }, (ctx, { include_inactive }) =>
    listStations(ctx, include_inactive),
  );
  serve('stations.summaries', setUp, (ctx, { include_inactive }) => stationSummaries(ctx, include_inactive));
  handle('stations.save', setUp, (app, input) =>
    tellKitchen(app, stationsChanged, saveStation(app.serviceContext(), input)),
  );
  serve('stations.deactivate', setUp, after(deactivateStation, done));
  serve('stations.mappings', setUp, (ctx, { station_id }) => stationMappings(ctx, station_id));
  serve('stations.setMappings', setUp, (ctx, { station_id, ...lists }) => {
    setStationMappings(ctx, station_id, lists);
    return stationMappings(ctx, station_id);
  });
  handle('stations.sharing', setUp, (app) => ({
    mode: stationsMode(app.serviceContext()),
    sync_available: app.modules().sync,
  }));
  handle('stations.setSharing', setUp, (app, input) => {
    const mode = setStationsMode(app.serviceContext(), input.mode);
    // Put off until the commit, since a sync that ran sooner could miss the new mode. It is mode
    // that decides, which is what setStationsMode returned, not what was asked for.
    if (mode === 'shared' && app.modules().sync) app.db.afterCommit(() => app.sync.runOnce());
    return tellKitchen(app, stationsChanged, { mode });
  });
  serve('stations.queueMode', setUp, (ctx, { mode }) => {
    setShopQueueMode(ctx, mode);
    return { mode };
  });
}

function registerQrOrdering(): void {
  const pollNow = (app: HandlerContext) => qrPollerOf(app).runOnce();
  handle('qr.tables', manage, (app) => ({
    tables: listTableCodes(app.serviceContext()),
    settings: app.settings().qr_ordering,
  }));
  serve('qr.tableCards', manage, tableCards);
  serve('qr.orders', use, listQrOrders);
  serve('qr.accept', use, acceptQrOrder);
  serve('qr.reject', use, rejectQrOrder);
  handle('qr.sync', manage, pollNow);

  const counter = { module: 'qr_catalogue', permission: 'sale.create' } as const;
  handle('qrCatalogue.code', counter, (app) => ({
    ...shopCode(app.serviceContext()),
    settings: app.settings().qr_ordering,
  }));
  serve('qrCatalogue.card', { ...counter, permission: 'settings.manage' }, counterCard);
  // The channel comes after the query's own fields, so a caller at the counter can't ask for the
  // orders of the tables.
  serve('qrCatalogue.orders', counter, (ctx, query) => listQrOrders(ctx, { ...query, channel: 'counter' }));
  serve('qrCatalogue.accept', counter, acceptQrOrder);
  serve('qrCatalogue.reject', counter, rejectQrOrder);
  for (const channel of ['qrCatalogue.accept', 'qrCatalogue.reject'] as const) {
    // Accepting and rejecting use the same functions as the tables' channels, which take any id.
    // This check keeps somebody who may only sell at the counter to the counter's orders.
    guard(channel, (app, { id }) => void assertCounterOrder(app.serviceContext(), id));
  }
  handle('qrCatalogue.sync', counter, pollNow);
}
