/*
 * Approves and rejects stock issues, either directly or through the approval engine. With a
 * request the decision goes to the engine, which holds `markApproved` and `markRejected` through
 * `issueArea`; without one, the services call the same two functions themselves. So both routes
 * end in the same status change and audit entry.
 */
import { msg } from '../../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../../context.ts';
import { updateRow } from '../../../db/rows.ts';
import { now } from '../../../db/time.ts';
import { AppError, invalid } from '../../../errors.ts';
import type { ChannelData } from '../../../ipc/schemas/index.ts';
import type { AreaHandlers } from '../../approvals/areas.ts';
import { decide, startApproval } from '../../approvals/engine.ts';
import { pendingFor } from '../../approvals/requests.ts';
import { audit } from '../../audit/audit.ts';
import { assertIssuingOn, requirePermission } from './access.ts';
import { requireIssue } from './issues.ts';
import type { IssueRow } from './records.ts';
import { isBeforeHandOver } from './requests.ts';

/** Approval changes only the status: stock moves at the hand-over. */
export const issueArea: AreaHandlers = {
  permission: 'inventory.issue.approve',
  describe(ctx, id) {
    const { issue_no, from_warehouse_name, destination, value, requested_by } = requireIssue(ctx, id);
    const summary = `${from_warehouse_name} → ${destination}`;
    return { reference: issue_no, summary, amount: value, requested_by };
  },
  finalize: (ctx, id, approver) => markApproved(ctx, id, approver.id),
  reject: (ctx, id, note, approver) => markRejected(ctx, id, approver.id, note),
};

/**
 * Checked by `approveIssue` and again by `markApproved`, because the engine's handlers reach the
 * latter without passing through the former.
 */
function requireRequested(ctx: ServiceContext, id: number): IssueRow {
  const issue = requireIssue(ctx, id);
  if (issue.status === 'requested') return issue;
  throw invalid(msg('errors.stock_issues.only_issue_waiting_approval_approved'));
}

/** Under a workflow this is one level's yes, and the issue waits until the last one. */
export function approveIssue(ctx: ServiceContext, { id, note }: ChannelData<'stockIssues.approve'>): void {
  const user = requirePermission(ctx, 'inventory.issue.approve');
  assertIssuingOn(ctx);
  // The status check, the start of the request and the decision stand or fall together: if
  // `decide` throws, the request just started is undone as well.
  ctx.db.transaction(() => {
    const issue = requireRequested(ctx, id);
    const request = startApproval(ctx, 'stock_issue', id);
    // Without a request, whoever asked cannot approve: if user 4 asked, user 7 may approve at
    // once, but user 4 gets a 403 unless a super admin.
    if (request) decide(ctx, request.id, { approve: true, note });
    else if (issue.requested_by !== user.id || user.is_super_admin) markApproved(ctx, id, user.id);
    else {
      const refusal = msg('errors.stock_issues.somebody_other_than_person_who_asked');
      throw new AppError('forbidden', refusal, undefined, 403);
    }
  });
}

function markApproved(ctx: ServiceContext, id: number, approved_by: number): void {
  const { status } = requireRequested(ctx, id);
  // `decided_by` is filled by a rejection too, `approved_by` only here.
  const decision = { status: 'approved', approved_by, approved_at: now(), decided_by: approved_by };
  updateRow(ctx, 'stock_issues', id, decision);
  audit(ctx, 'stock_issue.approved', 'stock_issue', id, { status }, { approved_by });
}

export function rejectIssue(ctx: ServiceContext, { id, reason }: ChannelData<'stockIssues.reject'>): void {
  const user = requirePermission(ctx, 'inventory.issue.approve');
  // Trimmed first, so a reason of spaces counts as none.
  const note = reason.trim();
  if (!note) throw invalid(msg('errors.approvals.say_why_being_turned_down'));
  // Only looks for a pending request and starts none, unlike the approval. Nor does it ask whether
  // issuing is switched on, so open requests can still be turned down.
  const request = pendingFor(ctx, 'stock_issue', id);
  if (request) decide(ctx, request.id, { approve: false, note });
  else ctx.db.transaction(() => markRejected(ctx, id, user.id, note));
}

/**
 * Wider than the approval: an issue that is already approved can still be rejected while its goods
 * are in the store.
 */
function markRejected(ctx: ServiceContext, id: number, decided_by: number, reason: string): void {
  const issue = requireIssue(ctx, id);
  if (!isBeforeHandOver(issue)) throw invalid(msg('errors.stock_issues.only_issue_not_been_handed_over'));
  updateRow(ctx, 'stock_issues', id, { status: 'rejected', reject_reason: reason, decided_by });
  audit(ctx, 'stock_issue.rejected', 'stock_issue', id, { status: issue.status }, { reason });
}
