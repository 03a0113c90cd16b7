/*
 * Carries a request from pending to approved, rejected or cancelled. `gate` and `startApproval`
 * open it with a copy of the levels that the amount calls for; `decide` then closes it or moves it
 * up one level, and `cancelApproval` ends it without a decision. The row in `approval_requests` is
 * the shared state, and its `current_level` counts from 1. Each decision is one transaction that
 * also holds the area's `finalize` or `reject`, so an error thrown there takes the step, the new
 * status and the audit entry back.
 */
import { msg } from '../../../shared/i18n/descriptor.ts';
import { english } from '../../../shared/i18n/english.ts';
import type { ApprovalArea, ApprovalLevel, ApprovalWorkflow } from '../../../shared/settings/approvals.ts';
import type { ServiceContext, SessionUser } from '../../context.ts';
import { madeHere } from '../../db/madeHere.ts';
import { insertRow, updateRow } from '../../db/rows.ts';
import { now } from '../../db/time.ts';
import { AppError, invalid, requireUser } from '../../errors.ts';
import { audit } from '../audit/audit.ts';
import { notify } from '../notifications/notifications.ts';
import { moneyText } from '../settings/moneyText.ts';
import { getSettings } from '../settings/settings.ts';
import { areaOf } from './areas.ts';
import { approversOf, blockedReason, currentLevel } from './deciders.ts';
import type { ApprovalRequest } from './records.ts';
import { getRequest, pendingFor, trail } from './requests.ts';

/**
 * Documents that take effect once the levels of their area's workflow have said yes. A domain registers its area
 * (`registerArea`), and either asks `gate` before it acts or hands its own approve action to `decide`.
 */

/** Whether the document may take effect, and on whose word. */
export type ApprovalGate =
  | { state: 'free' }
  | { state: 'pending'; request: ApprovalRequest }
  | { state: 'approved'; request: ApprovalRequest; approver: number };

/**
 * A workflow that is enabled but has no levels counts as switched off, so callers need to check
 * only for null.
 */
export function workflowFor(ctx: ServiceContext, area: ApprovalArea): ApprovalWorkflow | null {
  const workflow = getSettings(ctx.db).approval_workflows?.[area];
  return workflow?.enabled && workflow.levels.length > 0 ? workflow : null;
}

/**
 * The workflow's minimum decides whether anybody is asked, and each level's own minimum whether
 * that level is. With 1,000 for the workflow and levels from 0, 50,000 and 0, an amount of 20,000
 * gets the first and third, and 999 gets none. An amount equal to a minimum counts as reached.
 */
function levelsFor(workflow: ApprovalWorkflow | null, amount: number): ApprovalLevel[] {
  if (!workflow || amount < (workflow.min_amount ?? 0)) return [];
  return workflow.levels.filter((level) => (level.min_amount ?? 0) <= amount);
}

export function applies(ctx: ServiceContext, area: ApprovalArea, id: number): boolean {
  const workflow = workflowFor(ctx, area);
  // The document is read only when there is a workflow. The answer can still be false then, if the
  // amount reaches no level.
  return workflow !== null && levelsFor(workflow, areaOf(area).describe(ctx, id).amount).length > 0;
}

/** Sends the document for approval; null when it needs none. One that already waits goes on waiting. */
export function startApproval(ctx: ServiceContext, area: ApprovalArea, id: number): ApprovalRequest | null {
  // Sending twice gives the same request back, with the amount and levels of the first time.
  const waiting = pendingFor(ctx, area, id);
  if (waiting) return waiting;
  const workflow = workflowFor(ctx, area);
  if (!workflow) return null;
  const document = areaOf(area).describe(ctx, id);
  const levels = levelsFor(workflow, document.amount);
  if (levels.length === 0) return null;
  return ctx.db.transaction(() => {
    const requestId = insertRow(ctx, 'approval_requests', {
      area,
      entity_id: id,
      reference: document.reference,
      summary: document.summary ?? null,
      amount: document.amount,
      status: 'pending',
      current_level: 1,
      total_levels: levels.length,
      // Levels that are changed in the settings from now on leave this document alone.
      levels_json: JSON.stringify(levels),
      distinct_approvers: workflow.distinct_approvers !== false,
      requested_by: document.requested_by,
    });
    const names = levels.map((level) => level.name);
    audit(ctx, 'approval.started', 'approval_request', requestId, null, {
      area,
      entity_id: id,
      levels: names,
    });
    // Read back from the books, because `announceLevel` and the caller need the levels as a list
    // and not as the stored JSON.
    const request = getRequest(ctx, requestId);
    announceLevel(ctx, request);
    return request;
  });
}

/** Whoever is asked about 25 must not approve the 2,500 that it has become since. */
export function assertAmountShown(
  ctx: ServiceContext,
  area: ApprovalArea,
  id: number,
  shown: number | undefined,
): void {
  // The document is described even when no amount was shown, so one that the area refuses to
  // describe stops here as well.
  const { amount, reference } = areaOf(area).describe(ctx, id);
  if (shown === undefined || shown === amount) return;
  throw invalid(msg('errors.approvals.changed_meanwhile', { reference, amount: moneyText(ctx.db, amount) }));
}

type Decision = { approve: boolean; note?: string | null };

/** The signed-in person's word on the level that waits. */
export function decide(
  ctx: ServiceContext,
  requestId: number,
  { approve, note: typed }: Decision,
): { request: ApprovalRequest; finalized: boolean } {
  const user = requireUser(ctx);
  // Missing, null and blank notes all become null. A yes may go without one, a no may not.
  const note = typed?.trim() || null;
  if (!approve && !note) throw invalid(msg('errors.approvals.say_why_being_turned_down'));
  return ctx.db.transaction(() => {
    // Read inside the transaction, so the check and the writes that rest on it see the same level
    // and status.
    const before = getRequest(ctx, requestId);
    const reason = blockedReason(ctx.db, user, before);
    if (reason) throw new AppError('forbidden', reason, { level: before.current_level }, 403);
    // Taken from the request as it was before this decision. With two levels, a yes at level 1
    // gives 1 >= 2, not final, and a yes at level 2 is final. A no closes the request but never
    // counts as finalized.
    const finalized = approve && before.current_level >= before.total_levels;
    // The step goes in before `settle`, so that an area's handler finds this decision already
    // among the steps.
    recordStep(ctx, user, before, approve, note);
    settle(ctx, user, before, { approve, note, finalized });

    // `settle` changed the row, so it is read again: still pending means that the next level has
    // to be told, anything else that the requester has to be.
    const request = getRequest(ctx, requestId);
    if (request.status === 'pending') announceLevel(ctx, request);
    else if (!areaOf(request.area).tellsRequester) tellRequester(ctx, request, note);
    return { request, finalized };
  });
}

function recordStep(
  ctx: ServiceContext,
  user: SessionUser,
  request: ApprovalRequest,
  approve: boolean,
  note: string | null,
): void {
  // `blockedReason` has already refused a request without a waiting level, so there is one here.
  const { name } = currentLevel(request)!;
  const step = {
    request_id: request.id,
    level_no: request.current_level,
    level_name: name,
    decision: approve ? 'approved' : 'rejected',
    user_id: user.id,
    note,
    created_at: now(),
  };
  // It travels inside its request, which changes with every decision.
  insertRow(ctx, 'approval_steps', step, false);
  // The step says only yes or no; the audit log also tells a yes that leaves more levels from the
  // one that ends the request.
  const action = !approve
    ? 'rejected'
    : request.current_level >= request.total_levels
      ? 'approved'
      : 'level_approved';
  const after = { area: request.area, entity_id: request.entity_id, level: name, note };
  audit(ctx, `approval.${action}`, 'approval_request', request.id, { level: request.current_level }, after);
}

function settle(
  ctx: ServiceContext,
  user: SessionUser,
  { id, area, entity_id, current_level }: ApprovalRequest,
  { approve, note, finalized }: { approve: boolean; note: string | null; finalized: boolean },
): void {
  const handlers = areaOf(area);
  if (!approve) {
    updateRow(ctx, 'approval_requests', id, { status: 'rejected', decided_at: now() });
    // `decide` refuses a no without a note, so the empty text only satisfies the type.
    handlers.reject?.(ctx, entity_id, note ?? '', user);
  } else if (finalized) {
    // Written before `finalize` runs: if that asks `gate`, it must find the request approved and
    // not still waiting.
    updateRow(ctx, 'approval_requests', id, { status: 'approved', decided_at: now() });
    handlers.finalize?.(ctx, entity_id, user);
  } else {
    // Only a yes with levels left moves the number on. A closed request keeps the level at which
    // it ended.
    updateRow(ctx, 'approval_requests', id, { current_level: current_level + 1 });
  }
}

/** For a document that was changed or cancelled while it waited. */
export function cancelApproval(ctx: ServiceContext, area: ApprovalArea, id: number, reason: string): void {
  // Only a request that still waits is withdrawn; a decided one stays as it is. No handler is
  // called and no step is written, so the area's document is left alone.
  const request = pendingFor(ctx, area, id);
  if (!request) return;
  ctx.db.transaction(() => {
    updateRow(ctx, 'approval_requests', request.id, { status: 'cancelled', decided_at: now() });
    const after = { area, entity_id: id, reason };
    audit(ctx, 'approval.cancelled', 'approval_request', request.id, null, after);
  });
}

/** Whoever had to approve may have left. With their workflow switched off, documents go on by their own rules. */
export function withdrawSwitchedOff(ctx: ServiceContext): void {
  withdrawUnneeded(ctx, 'TRUE');
}

/** The same where another computer switched it off, which hadn't heard of what was sent for approval here. */
export function withdrawSwitchedOffElsewhere(ctx: ServiceContext): void {
  withdrawUnneeded(ctx, madeHere('device_id'), ctx.deviceId);
}

/**
 * `condition` becomes part of the SQL text, so it has to come from code; values go in through
 * `params`.
 */
function withdrawUnneeded(ctx: ServiceContext, condition: string, ...params: string[]): void {
  const waiting = ctx.db
    .prepare<{ area: ApprovalArea; entity_id: number }>(
      `SELECT area, entity_id FROM approval_requests WHERE status = 'pending' AND deleted_at IS NULL AND ${condition}`,
    )
    .all(...params);
  // The list was read in full first, as cancelling changes the very rows that it selects. Requests
  // of areas whose workflow is still on are passed over.
  for (const { area, entity_id } of waiting) {
    if (!workflowFor(ctx, area))
      cancelApproval(ctx, area, entity_id, 'The approval workflow was switched off');
  }
}

/** Asked before the document takes effect; sends it for approval where that is needed and wasn't done. */
export function gate(ctx: ServiceContext, area: ApprovalArea, id: number): ApprovalGate {
  // A waiting request comes before the settings: it holds the document even if the amount or the
  // workflow would no longer ask for approval.
  const pending = pendingFor(ctx, area, id);
  if (pending) return { state: 'pending', request: pending };
  if (!applies(ctx, area, id)) return { state: 'free' };
  // Only the newest request counts. An earlier yes is worth nothing once a later request was
  // turned down or withdrawn.
  const newest = trail(ctx, area, id);
  const lastYes = newest?.steps.findLast((step) => step.decision === 'approved');
  if (newest?.status === 'approved' && lastYes) {
    return { state: 'approved', request: newest, approver: lastYes.user_id };
  }
  // Reached when the document was never sent, or its newest request ended without approval. It
  // starts again at level 1.
  const request = startApproval(ctx, area, id);
  return request ? { state: 'pending', request } : { state: 'free' };
}

function announceLevel(ctx: ServiceContext, request: ApprovalRequest): void {
  const level = currentLevel(request);
  if (!level) return;
  const place = english('notifications.notice.level_of', {
    level: String(request.current_level),
    total: String(request.total_levels),
  });
  // The level is part of the key, so each level of a request has a notice of its own. Those told
  // are worked out now, without the requester and, where approvers must differ, without those who
  // have already approved.
  notify(ctx, {
    kind: 'approval.waiting',
    title: english('notifications.notice.waiting_for_level', {
      number: request.reference,
      level: level.name,
    }),
    body: request.summary ? `${place} · ${request.summary}` : place,
    entity: 'approval_request',
    entity_id: request.id,
    dedupe_key: `approval:${request.id}:${request.current_level}`,
    user_ids: approversOf(ctx, request),
  });
}

function tellRequester(ctx: ServiceContext, request: ApprovalRequest, note: string | null): void {
  const { id, status, reference } = request;
  const approved = status === 'approved';
  // The number didn't move when the request closed, so this is the level that said no.
  const level = currentLevel(request)?.name || english('notifications.notice.approval');
  // Called only for a request that has just been approved or rejected. The decider's note is the
  // text if there is one, otherwise the summary.
  notify(ctx, {
    kind: `approval.${status}`,
    level: approved ? 'success' : 'warning',
    title: approved
      ? english('notifications.notice.approved', { number: reference })
      : english('notifications.notice.turned_down_at', { number: reference, level }),
    body: note ?? request.summary,
    entity: 'approval_request',
    entity_id: id,
    dedupe_key: `approval:${id}:${status}`,
    user_ids: [request.requested_by],
  });
}
