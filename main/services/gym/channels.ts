/*
 * Connects the gym's channels to the functions that answer them, each under a rule that names a
 * module and a permission. The handlers mostly just unpack the request into plain arguments, so
 * the gym's own rules live in the services. The door is different: how strict it is gets worked
 * out here and is handed to checkIn. The dues reminders go through handle instead of serve,
 * because they need the whole app and not only a service context.
 */
import { after, done, handle, serve } from '../../ipc/registry.ts';
import { maySee } from '../../may.ts';
import { longRead } from '../../platform/longReads/longRead.ts';
import { moduleEnabled } from '../settings/modules.ts';
import { registerTradeProvider } from '../tradeWork/providers.ts';
import { gymWork } from './billing.ts';
import { checkIn, listCheckins, removeCheckIn } from './checkins.ts';
import { book, cancelClass, listClasses, saveClass, setBooking } from './classes.ts';
import { remindDuesNow } from './dues.ts';
import { getMember, listMembers } from './members.ts';
import { cancel, createPending, freeze, setAutoRenew, startRenewal, unfreeze } from './memberships.ts';
import { archivePlan, listPlans, savePlan } from './plans.ts';

const view = { module: 'gym', permission: 'gym.view_members' } as const;
const door = { module: 'gym', permission: 'gym.check_in' } as const;
const plans = { module: 'gym', permission: 'gym.manage_plans' } as const;
const memberships = { module: 'gym', permission: 'gym.manage_memberships' } as const;
/**
 * Spread after view, door or memberships, this replaces their module 'gym' with 'gym_pro' and
 * leaves the permission as it was. The order matters: spread first, it would be overwritten by
 * 'gym' again.
 */
const pro = { module: 'gym_pro' } as const;
const classes = { ...pro, permission: 'gym.manage_classes' } as const;

export function registerGymHandlers(): void {
  registerTradeProvider(gymWork);

  serve('gym.plans', view, listPlans);
  serve('gym.savePlan', plans, savePlan);
  serve('gym.archivePlan', plans, after(archivePlan, done));

  serve('gym.members', view, listMembers);
  serve('gym.member', view, (ctx, { customer_id }) => getMember(ctx, customer_id));
  serve('gym.createPending', memberships, createPending);
  serve('gym.startRenewal', memberships, (ctx, { customer_id }) => startRenewal(ctx, customer_id));
  serve('gym.freeze', { ...memberships, ...pro }, (ctx, { id }) => freeze(ctx, id));
  serve('gym.unfreeze', { ...memberships, ...pro }, (ctx, { id }) => unfreeze(ctx, id));
  serve('gym.cancel', memberships, (ctx, { id, reason }) => cancel(ctx, id, reason));
  serve('gym.setAutoRenew', memberships, (ctx, { id, on }) => setAutoRenew(ctx, id, on));

  // Both door rules are worked out anew for each visit, so switching gym_pro off makes the door
  // lenient from the next check-in on. Overriding takes the permission to manage memberships,
  // which is a different one from the permission that opens this channel.
  serve('gym.checkIn', { ...door, once: true }, (ctx, visit) =>
    checkIn(ctx, visit, {
      strict: moduleEnabled(ctx.db, 'gym_pro'),
      mayOverride: maySee(ctx, 'gym.manage_memberships'),
    }),
  );
  serve('gym.removeCheckIn', door, after(removeCheckIn, done));
  serve('gym.checkins', view, listCheckins);

  serve('gym.classes', { ...view, ...pro }, listClasses);
  serve('gym.saveClass', classes, saveClass);
  serve('gym.cancelClass', classes, (ctx, { id }) => cancelClass(ctx, id));
  serve('gym.book', { ...door, ...pro }, (ctx, { class_id, customer_id }) =>
    book(ctx, class_id, customer_id),
  );
  serve('gym.setBooking', { ...door, ...pro }, (ctx, { id, status }) => setBooking(ctx, id, status));

  serve('gym.insights', { ...view, ...pro }, (ctx) => longRead(ctx, 'gym.insights'));
  handle('gym.remindDues', { ...memberships, ...pro }, (app) => {
    // The count is taken before the flush, so it says how many reminders were newly queued, not
    // how many were delivered.
    const queued = remindDuesNow(app);
    app.notificationCenter.flushSoon();
    return { queued };
  });
}
