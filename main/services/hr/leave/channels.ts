/*
 * Connects the leave services to their channels and to the approval engine. Most handlers pass the
 * input straight to a service; the others check access, parse days or wrap a bare id in an object.
 * Changes to types, holidays, adjustments and carry-over need the permission to manage leave.
 */
import { msg } from '../../../../shared/i18n/descriptor.ts';
import { requireUser } from '../../../errors.ts';
import { serve } from '../../../ipc/registry.ts';
import { platform } from '../../../platform/platform.ts';
import { registerArea } from '../../approvals/areas.ts';
import { letterhead } from '../../documents/letterhead.ts';
import { HR, needUnlessSelf } from '../access.ts';
import { optionalDay, requireDay } from '../input.ts';
import { adjustBalance, balances, carryOver } from './balances.ts';
import { requestLeave } from './booking.ts';
import { calendar } from './calendar.ts';
import { calendarIcs } from './calendarFile.ts';
import { cancel, decide, leaveApprovals } from './decisions.ts';
import { listHolidays, saveHoliday } from './holidays.ts';
import { listTypes, saveType } from './leaveTypes.ts';
import { listRequests } from './requests.ts';
import { workingDays } from './workingDays.ts';

export function registerLeaveHandlers(): void {
  const manage = { ...HR, permission: 'leave.manage' } as const;

  serve('leave.types', HR, listTypes);
  serve('leave.saveType', manage, (ctx, input) => ({ id: saveType(ctx, input) }));
  serve('leave.holidays', HR, listHolidays);
  serve('leave.saveHoliday', manage, (ctx, input) => ({ id: saveHoliday(ctx, input) }));

  serve('leave.balances', HR, (ctx, { user_id, on }) => {
    const person = user_id ?? requireUser(ctx).id;
    // People may read their own balances without further rights; those of others need one of these
    // three permissions.
    needUnlessSelf(ctx, person, 'hr.view', 'leave.approve', 'leave.manage');
    // A missing day must reach the service as undefined, because null would not trigger its
    // default: today, or the last day of somebody who has left.
    return balances(ctx, person, optionalDay(on, 'on') ?? undefined);
  });
  serve('leave.adjust', { ...manage, once: true }, (ctx, input) => ({ id: adjustBalance(ctx, input) }));
  serve('leave.carryOver', manage, carryOver);
  serve('leave.days', HR, (ctx, { start_date, end_date, half_day }) => ({
    days: workingDays(ctx, requireDay(start_date, 'start_date'), requireDay(end_date, 'end_date'), {
      half_day,
    }),
  }));

  // Who may do these depends on whose leave it is, so the services check.
  serve('leave.requests', HR, listRequests);
  serve('leave.request', HR, requestLeave);
  serve('leave.decide', HR, decide);
  serve('leave.cancel', HR, cancel);
  // The area name must match the one that booking and decisions pass to the gate.
  registerArea('leave_request', leaveApprovals);

  serve('leave.calendar', HR, calendar);
  serve('leave.calendarFile', HR, (ctx, range) =>
    platform().saveFile({
      title: msg('shell.files.leave_calendar'),
      suggestedName: `leave-${range.from}-to-${range.to}.ics`,
      contents: calendarIcs(ctx, range, letterhead(ctx).organization.name),
      mimeType: 'text/calendar',
    }),
  );
}
