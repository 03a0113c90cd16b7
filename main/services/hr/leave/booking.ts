/*
 * Books leave for oneself or, with permission, for somebody else. The input is checked first, then
 * a transaction tests for overlap and balance, stores the request and either approves it at once
 * or hands it on for a decision. A pending request goes to the approval engine, and the approvers
 * are notified directly only when the engine has no hold on it. The days are worked out at booking
 * and stored with the request, and the balances later add up those stored days.
 */
import { msg } from '../../../../shared/i18n/descriptor.ts';
import { englishOf } from '../../../../shared/i18n/english.ts';
import type { ServiceContext } from '../../../context.ts';
import { freeUuid, identityUuid } from '../../../db/identities.ts';
import { uuidOf } from '../../../db/links.ts';
import { insertRow } from '../../../db/rows.ts';
import { now } from '../../../db/time.ts';
import { AppError, invalid, notFound, requireUser } from '../../../errors.ts';
import type { ChannelData } from '../../../ipc/schemas/index.ts';
import { gate } from '../../approvals/engine.ts';
import { audit } from '../../audit/audit.ts';
import { notify } from '../../notifications/notifications.ts';
import { needUnlessSelf, supervisorOf } from '../access.ts';
import { requireDay, requirePerson } from '../input.ts';
import { balances } from './balances.ts';
import { listTypes } from './leaveTypes.ts';
import type { LeaveRequest } from './records.ts';
import { getRequest, mayDecide } from './requests.ts';
import { workingDays } from './workingDays.ts';

export function requestLeave(ctx: ServiceContext, input: ChannelData<'leave.request'>): LeaveRequest {
  const booker = requireUser(ctx);
  const user_id = input.user_id ?? booker.id;
  // Whoever books for another person needs one of these permissions. A booking for oneself needs
  // neither.
  needUnlessSelf(ctx, user_id, 'leave.approve', 'hr.manage');
  requirePerson(ctx, user_id);
  const start_date = requireDay(input.start_date, 'start_date');
  const end_date = requireDay(input.end_date, 'end_date');
  const { half_day = false } = input;
  if (end_date < start_date) throw invalid(msg('errors.leave.ends_before_starts'), { field: 'end_date' });
  if (half_day && end_date !== start_date) throw invalid(msg('errors.leave.half_day_one_day'));
  // The list leaves out types that are switched off, so these cannot be booked.
  const type = listTypes(ctx).find(({ id }) => id === input.leave_type_id);
  if (!type) throw notFound(msg('errors.missing.leave_type'));
  const days = workingDays(ctx, start_date, end_date, { half_day });
  // A range made up of weekends and holidays has nothing to deduct and is refused.
  if (days <= 0) throw invalid(msg('errors.leave.no_working_days'));

  // The checks and the insert share one transaction, so a failure in any step leaves no request
  // behind.
  return ctx.db.transaction(() => {
    assertNoOverlap(ctx, user_id, start_date, end_date);
    if (!type.allow_negative) {
      // The balance is read for the start date because the whole request counts in that leave
      // year. What remains is already less pending requests: with 20 days and 5 pending, only 15
      // can be booked. A type without a line counts as 0.
      const balance = balances(ctx, user_id, start_date).find((line) => line.leave_type_id === type.id);
      assertEnough(days, balance?.remaining ?? 0);
    }
    // A type that needs no approval is approved for anybody. Otherwise the booking is approved at
    // once only if the booker could have decided it.
    const approved = !type.requires_approval || mayDecide(ctx, user_id, supervisorOf(ctx, user_id));
    const status = approved ? 'approved' : 'pending';
    // The same uuid on every computer, so that leave that two of them book is one request.
    const identity = [uuidOf(ctx.db, 'users', user_id), uuidOf(ctx.db, 'leave_types', type.id)];
    const id = insertRow(ctx, 'leave_requests', {
      uuid: freeUuid(
        ctx.db,
        'leave_requests',
        identityUuid('leave', [...identity, start_date, end_date, half_day]),
      ),
      user_id,
      leave_type_id: type.id,
      start_date,
      end_date,
      half_day,
      days,
      reason: input.reason || null,
      status,
      requested_by: booker.id,
      ...(approved && { decided_by: booker.id, decided_at: now() }),
    });
    audit(ctx, 'leave.requested', 'leave_request', id, null, { user_id, days, type: type.code, status });
    const request = getRequest(ctx, id);
    // The gate is asked only for a pending request, since asking it can start an approval.
    if (!approved && gate(ctx, 'leave_request', id).state === 'free') notifyApprovers(ctx, request);
    return request;
  });
}

/**
 * Two ranges overlap when each starts no later than the other ends, which is why the end of the
 * new range is passed before its start. Both ends are inclusive, so leave up to the 10th clashes
 * with leave from the 10th, and two half days on one date clash as well.
 */
function assertNoOverlap(ctx: ServiceContext, userId: number, from: string, to: string): void {
  const other = ctx.db
    .prepare<{ from: string; to: string }>(
      `SELECT start_date AS "from", end_date AS "to" FROM leave_requests
       WHERE user_id = ? AND status IN ('pending', 'approved') AND deleted_at IS NULL
         AND start_date <= ? AND end_date >= ?`,
    )
    .get(userId, to, from);
  if (other) throw invalid(msg('errors.leave.overlaps', { ...other }));
}

/**
 * Using up the balance exactly is allowed: 10 days with 10 remaining passes, 10.5 does not.
 */
function assertEnough(days: number, remaining: number): void {
  if (days <= remaining) return;
  const message = msg('errors.leave.not_enough', { days: String(days), left: String(remaining) });
  throw new AppError('not_enough_leave', message, { days, remaining });
}

function notifyApprovers(ctx: ServiceContext, request: LeaveRequest): void {
  const { id, full_name: name, leave_type: type, start_date: from } = request;
  const supervisor = supervisorOf(ctx, request.user_id);
  // The notice is addressed to the supervisor if there is one; otherwise no recipients are named.
  notify(ctx, {
    kind: 'leave.requested',
    title: englishOf(msg('hr.notice.leave_requested', { name, type, days: String(request.days), from })),
    entity: 'leave_request',
    entity_id: id,
    dedupe_key: `leave.requested:${id}`,
    ...(supervisor && { user_ids: [supervisor] }),
  });
}
