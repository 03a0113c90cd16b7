/*
 * Ties each staff channel to the function that answers it, along with the options under which it
 * is served. The hours, the entries and the commission go to `longRead` under their channel's own
 * name, while the remaining channels call their function from here. Nothing is served until
 * `registerStaffHandlers` has run.
 */
import { after, done, serve } from '../../ipc/registry.ts';
import { longRead } from '../../platform/longReads/longRead.ts';
import { currentShift } from '../cash/drawer.ts';
import { approvalsWaiting } from './approvalsWaiting.ts';
import { listChecklists, recordChecklist } from './checklists.ts';
import { setCommissionRate } from './commissions.ts';
import { correctEntry, removeHours } from './hours.ts';
import { clockSelf, myDay, onTheClock, punch } from './timeClock.ts';

/** None asks for a module: every business has staff. */
export function registerStaffHandlers(): void {
  // Shared by the channels that show or change other people's hours and commission, so a change
  // here moves them all to another permission.
  const manage = { permission: 'users.manage' } as const;
  const shifts = { permission: 'cash.shift' } as const;

  serve('staff.punch', { public: true }, punch);
  serve('staff.onClock', { public: true }, onTheClock);
  serve('staff.myDay', {}, myDay);
  serve('staff.clockSelf', { once: true }, clockSelf);
  serve('staff.hours', manage, (ctx, period) => longRead(ctx, 'staff.hours', period));
  serve('staff.entries', manage, (ctx, filter) => longRead(ctx, 'staff.entries', filter));
  serve('staff.correct', { ...manage, once: true }, after(correctEntry, done));
  serve('staff.removeHours', manage, after(removeHours, done));
  // `setCommissionRate` takes the person and the rate as separate arguments, so the request is
  // taken apart here; the two corrections above take it whole.
  serve('staff.setCommission', manage, (ctx, { user_id, rate }) => {
    setCommissionRate(ctx, user_id, rate);
    return done();
  });
  serve('staff.commission', manage, (ctx, period) => longRead(ctx, 'staff.commission', period));
  // The shift is looked up when the run is recorded, not taken from the request. With no current
  // shift the run is kept with null.
  serve('staff.recordChecklist', shifts, (ctx, run) =>
    recordChecklist(ctx, run, currentShift(ctx)?.id ?? null),
  );
  serve('staff.checklists', shifts, listChecklists);
  // Names no permission because `approvalsWaiting` checks one for each list: a user with neither
  // gets two empty lists and a total of 0.
  serve('staff.approvals', {}, approvalsWaiting);
}
