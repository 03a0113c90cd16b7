/*
 * Closes leave requests by approval, refusal or cancellation. A decision arrives either directly
 * from somebody who may decide or from the approval engine through its handlers, and both ways end
 * in the same settling step, which updates the row, writes the audit entry and tells the person.
 * Only a pending request can be decided, while cancelling also works on approved leave. Cancelling
 * withdraws the approval request as well.
 */
import { msg } from '../../../../shared/i18n/descriptor.ts';
import { english, englishOf } from '../../../../shared/i18n/english.ts';
import type { ServiceContext } from '../../../context.ts';
import { updateRow } from '../../../db/rows.ts';
import { now } from '../../../db/time.ts';
import { AppError, invalid, requireUser } from '../../../errors.ts';
import type { ChannelData } from '../../../ipc/schemas/index.ts';
import { may } from '../../../may.ts';
import type { AreaHandlers } from '../../approvals/areas.ts';
import { cancelApproval, gate } from '../../approvals/engine.ts';
import { audit } from '../../audit/audit.ts';
import { notify } from '../../notifications/notifications.ts';
import { today } from '../../settings/clock.ts';
import { needUnlessSelf } from '../access.ts';
import { optionalText } from '../input.ts';
import type { LeaveRequest } from './records.ts';
import { getRequest } from './requests.ts';

export function decide(
  ctx: ServiceContext,
  { id, approve, note }: ChannelData<'leave.decide'>,
): LeaveRequest {
  const approver = requireUser(ctx);
  const request = getRequest(ctx, id);
  // The right to decide is worked out for the current user when the request is read, so it has to
  // be read in the approver's context.
  if (!request.may_decide) {
    throw new AppError('forbidden', msg('errors.leave.not_yours_to_decide'), undefined, 403);
  }
  // Before the gate, which would send a closed request to the approvers.
  if (request.status !== 'pending') throw alreadyDecided(request);
  // Outside a transaction, so that the refusal keeps an approval request that the gate has just started.
  if (gate(ctx, 'leave_request', id).state === 'pending') {
    throw new AppError('in_approvals', msg('errors.leave.decide_in_approvals'));
  }
  settle(ctx, id, approve, note, approver.id);
  return getRequest(ctx, id);
}

/**
 * Changes the status, audits it and notifies the person in one transaction. The request is read
 * again and must still be pending, because the check in decide runs before this transaction and
 * the approval handlers may come here without one.
 */
function settle(
  ctx: ServiceContext,
  id: number,
  approve: boolean,
  note: string | null | undefined,
  approverId: number,
): void {
  ctx.db.transaction(() => {
    const request = getRequest(ctx, id);
    if (request.status !== 'pending') throw alreadyDecided(request);
    const status = approve ? 'approved' : 'rejected';
    updateRow(ctx, 'leave_requests', id, {
      status,
      decided_by: approverId,
      decided_at: now(),
      decision_note: optionalText(note, 500),
    });
    audit(ctx, `leave.${status}`, 'leave_request', id, { status: 'pending' }, { note: note ?? null });
    const dates = { from: request.start_date, to: request.end_date };
    notify(ctx, {
      kind: 'hr.personal',
      title: englishOf(msg(approve ? 'hr.notice.leave_approved' : 'hr.notice.leave_declined', dates)),
      entity: 'leave_request',
      entity_id: id,
      dedupe_key: `leave.decided:${id}`,
      user_ids: [request.user_id],
      route: '/me/hr',
    });
  });
}

/**
 * Pending leave can be withdrawn by its owner at any time, approved leave only until the day
 * before it starts. Leave that starts today already counts as started, and from then on it takes
 * the permission to manage leave.
 */
export function cancel(ctx: ServiceContext, { id }: ChannelData<'leave.cancel'>): LeaveRequest {
  requireUser(ctx);
  return ctx.db.transaction(() => {
    const request = getRequest(ctx, id);
    const { status } = request;
    needUnlessSelf(ctx, request.user_id, 'leave.manage');
    if (status === 'approved' && request.start_date <= today(ctx) && !may(ctx, 'leave.manage')) {
      throw invalid(msg('errors.leave.started_already'));
    }
    // Rejected or cancelled requests are final, for managers too.
    if (status !== 'pending' && status !== 'approved') throw alreadyDecided(request);
    updateRow(ctx, 'leave_requests', id, { status: 'cancelled' });
    // Without this the approvers would keep an open item for leave that no longer exists.
    cancelApproval(ctx, 'leave_request', id, 'Leave cancelled');
    // The old status was taken before the update, so the audit entry shows whether pending or
    // approved leave was cancelled.
    audit(ctx, 'leave.cancelled', 'leave_request', id, { status }, { status: 'cancelled' });
    return getRequest(ctx, id);
  });
}

function alreadyDecided({ status }: LeaveRequest): AppError {
  return invalid(msg('errors.leave.already_decided', { status }));
}

export const leaveApprovals: AreaHandlers = {
  permission: 'leave.approve',
  tellsRequester: true,
  // Supplies what the approval engine shows and compares. The amount is rounded up to whole days,
  // so half a day counts as 1 and 2.5 days as 3.
  describe(ctx, id) {
    const { user_id, full_name, start_date, end_date, half_day, days } = getRequest(ctx, id);
    return {
      reference: english('finance.memo.leave_for', { name: full_name }),
      // Not only the approvers read this line on their bell, so it does not say why the person is away.
      summary:
        start_date !== end_date
          ? `${start_date} – ${end_date}`
          : half_day
            ? english('finance.memo.half_day', { date: start_date })
            : start_date,
      amount: Math.ceil(days),
      // Not the booker: whoever is named here cannot sign, and nobody may approve their own leave.
      requested_by: user_id,
    };
  },
  // Final approval goes through the same check as a direct decision and throws if the request is
  // no longer pending, whereas a refusal of a closed request passes quietly.
  finalize: (ctx, id, approver) => settle(ctx, id, true, null, approver.id),
  reject(ctx, id, note, approver) {
    // It may have been closed on another computer. Turning it down is then the only way out of the inbox.
    if (getRequest(ctx, id).status === 'pending') settle(ctx, id, false, note, approver.id);
  },
};
