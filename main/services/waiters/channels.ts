/*
 * Binds the waiter channels to their service functions, each with the permission it asks for.
 * Where the function's answer is all that is needed, `serve` passes it the service context and the
 * input; `handle` gets the app itself, for channels that also refresh the session or broadcast to
 * other screens. `after` runs a change and then answers with what the second function reads, so
 * the caller gets the new state in the same reply.
 */
import { after, done, handle, serve } from '../../ipc/registry.ts';
import { longRead } from '../../platform/longReads/longRead.ts';
import { assertOrderAccess, claimTable } from './access.ts';
import { acknowledgeAlerts, callWaiter, listAlerts } from './alerts.ts';
import { assignTables, handOver, listAssignments, unassignTable } from './assignments.ts';
import { floor, myOrders } from './floor.ts';
import { registerTableServiceGuards } from './guards.ts';
import { listLog } from './log.ts';
import { nudge } from './nudges.ts';
import { moveReadyCalls, pickUp, pickupStates } from './pickups.ts';
import { signIn, signOut } from './presence.ts';
import { getWaiter, listWaiters, saveWaiter } from './profiles.ts';
import { saveSettings, waiterSettings } from './settings.ts';
import { deleteShift, listShifts, saveShift } from './shifts.ts';
import { findTicket } from './tickets.ts';

const module = 'waiters';
const manage = { permission: 'waiter.manage', module } as const;
/**
 * This is a permission, not a state: waiter.signIn asks for it too, so it can't depend on being
 * signed on already.
 */
const onFloor = { permission: 'waiter.floor', module } as const;

export function registerWaiterHandlers(): void {
  serve('waiters.list', manage, listWaiters);
  serve('waiters.get', manage, (ctx, { user_id }) => getWaiter(ctx, user_id));
  handle('waiters.save', manage, (app, input) => {
    const waiter = saveWaiter(app.serviceContext(), input);
    // A suspended waiter's session ends, and a new waiter's gets the role's permissions.
    app.refreshSessionFromDb();
    return waiter;
  });
  serve('waiters.shifts', manage, listShifts);
  serve('waiters.saveShift', manage, saveShift);
  serve('waiters.deleteShift', manage, after(deleteShift, done));
  serve('waiters.assignments', manage, listAssignments);
  // The changing function returns nothing, so the fresh list of assignments becomes the answer.
  serve('waiters.assign', manage, after(assignTables, listAssignments));
  serve('waiters.deleteAssignment', manage, after(unassignTable, listAssignments));
  serve('waiters.transferTables', manage, handOver);
  serve('waiters.settings', manage, waiterSettings);
  serve('waiters.saveSettings', manage, saveSettings);
  serve('waiters.log', manage, listLog);
  serve('waiters.performance', { permission: 'reports.view', module }, (ctx, period) =>
    longRead(ctx, 'waiters.performance', period, Date.now()),
  );
  serve('waiters.callWaiter', { permission: 'restaurant.use', module }, callWaiter);
  // The service accepts either of two permissions.
  handle('waiters.nudge', { module }, (app, { ticket_id }) => {
    const sent = nudge(app.serviceContext(), ticket_id);
    // Sent after nudge has returned, so a nudge that throws is not announced to the kitchen
    // screens.
    app.broadcast('event.kdsChanged', { nudged: [ticket_id] });
    return sent;
  });
  serve('waiters.pickups', { permission: 'kds.use', module }, pickupStates);

  serve('waiter.floor', onFloor, floor);
  handle('waiter.signIn', onFloor, (app, input) => {
    signIn(app.serviceContext(), input);
    // Comes after signIn, because ready food can go to this waiter only once they count as on the
    // floor. The view below is read last and so reflects both steps.
    moveReadyCalls(app.serviceContext());
    app.broadcast('event.dataChanged', { channel: 'waiter.signIn' });
    return floor(app.serviceContext());
  });
  handle('waiter.signOut', onFloor, (app) => {
    signOut(app.serviceContext());
    app.broadcast('event.dataChanged', { channel: 'waiter.signOut' });
    // Read after signOut, so that the answer shows the waiter's state as it is now.
    return floor(app.serviceContext());
  });
  serve(
    'waiter.claimTable',
    onFloor,
    after((ctx, { table_id }) => claimTable(ctx, table_id), floor),
  );
  serve('waiter.orders', onFloor, myOrders);
  serve('waiter.alerts', onFloor, listAlerts);
  serve('waiter.markAlerts', onFloor, acknowledgeAlerts);
  handle('waiter.pickUp', onFloor, (app, input) => {
    const ctx = app.serviceContext();
    // The ticket decides when both are given, so that one's own order can't stand in for another's ticket.
    const orderId = input.ticket_id ? findTicket(ctx, input.ticket_id)?.order_id : input.order_id;
    // Checked before pickUp, so a refusal leaves nothing changed. If ticket 7 belongs to order 3
    // and the input also names order 9, access to order 3 is what counts.
    if (orderId) assertOrderAccess(ctx, orderId);
    const picked = pickUp(ctx, input);
    // Uses the ids that pickUp reports, since the input may name an order and no ticket.
    app.broadcast('event.kdsChanged', { picked_up: picked.ticket_ids });
    return picked;
  });

  registerTableServiceGuards();
}
