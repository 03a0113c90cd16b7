/*
 * Takes a requisition through its statuses: from draft to submitted, then to approved or rejected,
 * or to cancelled, and from approved to spent. Each step reads the stored record, refuses a status
 * that does not allow the move, and writes the new status with an audit entry. A decision goes
 * through the approval engine where startApproval gives a request, and is recorded directly where
 * it does not. Both ways end in recordDecision, so the stored outcome has the same shape.
 */
import { canWithdraw } from '../../../shared/expenses/statuses.ts';
import { type MessageDescriptor, msg } from '../../../shared/i18n/descriptor.ts';
import { english } from '../../../shared/i18n/english.ts';
import type { ServiceContext, SessionUser } from '../../context.ts';
import { updateRow } from '../../db/rows.ts';
import { asSameAct, writtenInAct } from '../../db/sameAct.ts';
import { now } from '../../db/time.ts';
import { invalid, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import type { AreaHandlers } from '../approvals/areas.ts';
import { assertAmountShown, cancelApproval, decide, startApproval } from '../approvals/engine.ts';
import { audit } from '../audit/audit.ts';
import { notify } from '../notifications/notifications.ts';
import { paymentAct } from './paidTwice.ts';
import type { Requisition, RequisitionRow } from './records.ts';
import { getRequisition } from './requisitions.ts';

const ENTITY = 'expense_requisition';

/** Refuses everybody but the person who raised it and a super admin. */
export function ownRequisition(ctx: ServiceContext, id: number, notYours: MessageDescriptor): Requisition {
  const user = requireUser(ctx);
  const requisition = getRequisition(ctx, id);
  if (requisition.requested_by !== user.id && !user.is_super_admin) throw invalid(notYours);
  return requisition;
}

export function submitRequisition(ctx: ServiceContext, id: number): RequisitionRow {
  return ctx.db.transaction(() => {
    const stored = ownRequisition(
      ctx,
      id,
      msg('errors.requisitions.only_person_who_raised_requisition_send'),
    );
    // The status moves first, so whoever is asked to decide finds a submitted requisition. An
    // error in asking undoes the move with the transaction.
    moveStatus(ctx, stored, 'submitted');
    askForDecision(ctx, id);
    return getRequisition(ctx, id);
  });
}

export function cancelRequisition(ctx: ServiceContext, id: number, reason?: string | null): RequisitionRow {
  // A reason of spaces alone counts as none: the stored decision_note is then left as it was, and
  // the approval is cancelled with 'Withdrawn'.
  const note = reason?.trim() || undefined;
  return ctx.db.transaction(() => {
    const stored = ownRequisition(ctx, id, msg('errors.requisitions.only_person_who_raised_requisition'));
    moveStatus(ctx, stored, 'cancelled', note);
    cancelApproval(ctx, 'requisition', id, note ?? 'Withdrawn');
    return getRequisition(ctx, id);
  });
}

function moveStatus(
  ctx: ServiceContext,
  { id, status }: Requisition,
  to: 'submitted' | 'cancelled',
  note?: string,
): void {
  // Only a draft can be submitted, so a second submission fails here before anybody is asked
  // again. Which statuses can be cancelled is up to canWithdraw.
  if (!(to === 'submitted' ? status === 'draft' : canWithdraw(status))) {
    throw invalid(msg('errors.requisitions.before_status_requisition_cannot', { before_status: status, to }));
  }
  updateRow(ctx, 'expense_requisitions', id, { status: to, ...(note && { decision_note: note }) });
  audit(ctx, `requisition.${to}`, ENTITY, id, { status }, { status: to });
}

/** Starts the approval workflow or, where none applies, tells whoever may approve. */
export function askForDecision(ctx: ServiceContext, id: number): void {
  if (!startApproval(ctx, 'requisition', id)) notifyWaiting(ctx, getRequisition(ctx, id));
}

function notifyWaiting(ctx: ServiceContext, { id, reference_no, title }: Requisition): void {
  notify(ctx, {
    kind: 'requisition.submitted',
    title: english('notifications.notice.waiting_for_approval', { number: reference_no }),
    body: title,
    entity: ENTITY,
    entity_id: id,
    dedupe_key: `requisition.submitted:${id}`,
  });
}

export function decideRequisition(
  ctx: ServiceContext,
  input: ChannelData<'requisitions.decide'>,
): RequisitionRow {
  const { id, approve } = input;
  const note = input.note?.trim() || null;
  return ctx.db.transaction(() => {
    const requisition = submittedRequisition(ctx, id);
    // Only an approval has to match the amount that the approver was shown; turning down commits
    // to no sum.
    if (approve) assertAmountShown(ctx, 'requisition', id, input.amount);
    // The same call as on submission picks the path. With a request, the engine decides and the
    // rules of decideDirectly are not run here; without one, they apply.
    const request = startApproval(ctx, 'requisition', id);
    if (request) decide(ctx, request.id, { approve, note });
    else decideDirectly(ctx, requisition, approve ? 'approved' : 'rejected', note);
    return getRequisition(ctx, id);
  });
}

type Outcome = 'approved' | 'rejected';

function decideDirectly(
  ctx: ServiceContext,
  requisition: Requisition,
  outcome: Outcome,
  note: string | null,
): void {
  const user = requireUser(ctx);
  const { id, reference_no, title, requested_by } = requisition;
  const approved = outcome === 'approved';
  // Holds for a super admin too, who may submit or cancel for others but not decide on a
  // requisition of their own.
  if (requested_by === user.id)
    throw invalid(msg('errors.requisitions.requisition_approved_somebody_other_than'));
  // A rejection needs a note. An approval may go without, and its notice then shows the title
  // instead.
  if (!approved && !note) throw invalid(msg('errors.approvals.say_why_being_turned_down'));
  recordDecision(ctx, requisition, outcome, note, user);
  notify(ctx, {
    kind: `requisition.${outcome}`,
    level: approved ? 'success' : 'warning',
    title: english(approved ? 'notifications.notice.approved' : 'notifications.notice.turned_down', {
      number: reference_no,
    }),
    body: note ?? title,
    entity: ENTITY,
    entity_id: id,
    dedupe_key: `requisition.decided:${id}`,
    user_ids: [requested_by],
  });
}

/**
 * Guards the direct decision as well as the engine's handlers, so a requisition that was cancelled
 * or already decided cannot be decided again.
 */
function submittedRequisition(ctx: ServiceContext, id: number): Requisition {
  const requisition = getRequisition(ctx, id);
  if (requisition.status !== 'submitted')
    throw invalid(msg('errors.requisitions.only_submitted_requisition_decided'));
  return requisition;
}

/**
 * Expects a requisition read before the update, since its status goes into the audit entry as the
 * old value. The amount is written there too, which keeps what was decided on.
 */
function recordDecision(
  ctx: ServiceContext,
  { id, status, amount }: Requisition,
  outcome: Outcome,
  note: string | null,
  decider: SessionUser,
): void {
  const decision = { status: outcome, decided_by: decider.id, decided_at: now(), decision_note: note };
  updateRow(ctx, 'expense_requisitions', id, decision);
  audit(ctx, `requisition.${outcome}`, ENTITY, id, { status }, { amount, note });
}

/** The approval engine tells the requester the outcome itself. */
export const requisitionArea: AreaHandlers = {
  permission: 'expense.approve',
  describe(ctx, id) {
    const { reference_no, title, amount, requested_by } = getRequisition(ctx, id);
    return { reference: reference_no, summary: title, amount, requested_by };
  },
  // The record is read again when the engine finishes, because it may have changed since the
  // request was started.
  finalize: (ctx, id, approver) =>
    recordDecision(ctx, submittedRequisition(ctx, id), 'approved', null, approver),
  reject: (ctx, id, note, approver) =>
    recordDecision(ctx, submittedRequisition(ctx, id), 'rejected', note, approver),
};

/**
 * Records the expense that a requisition is spent on, and once: two computers that work apart and spend the same amount on
 * it mean the same money.
 */
export function spendRequisition(
  ctx: ServiceContext,
  id: number,
  amount: number,
  recordExpense: () => number,
): number {
  // With an amount of 5000 the act is the requisition's uuid, 'spend' and '5000'. If an expense of
  // that act exists, the requisition counts as spent even while its own row still says approved,
  // and a second expense is refused. Another amount makes another act, so then the stored status
  // alone decides.
  const requisition = getRequisition(ctx, id);
  const act = paymentAct('expense_requisitions', requisition.uuid, amount);
  const status = writtenInAct(ctx.db, 'expenses', act) ? 'spent' : requisition.status;
  if (status !== 'approved') {
    throw invalid(
      msg('errors.requisitions.before_status_requisition_cannot_spent', { before_status: status }),
    );
  }
  // recordExpense has to insert the expense inside this call, which ties it to the act;
  // writtenInAct finds it by that above, and so does reportPaidTwice.
  const expense_id = asSameAct(ctx, act, recordExpense);
  // The link matters beyond the status: reportPaidTwice passes over an expense that a requisition
  // names, and looks only at those that none does.
  updateRow(ctx, 'expense_requisitions', id, { status: 'spent', expense_id });
  audit(ctx, 'requisition.spent', ENTITY, id, { status }, { expenseId: expense_id });
  return expense_id;
}
