/*
 * Creates or changes a requisition together with its lines, custom field answers and audit entry,
 * in one transaction, so that a refusal at any step leaves nothing behind. The amount and category
 * are worked out from the priced lines, not taken from the input. For a change, the old approval
 * is cancelled before a decision is asked for again; in the reverse order the new request would be
 * the one cancelled.
 */
import { largestLine } from '../../../shared/expenses/lines.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import { insertRow, updateRow } from '../../db/rows.ts';
import { invalid, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { cancelApproval } from '../approvals/engine.ts';
import { audit } from '../audit/audit.ts';
import { saveValuesForId } from '../customFields/saveValues.ts';
import { nextDocumentNumber } from '../settings/numbering.ts';
import { priceLines, writeLines } from './lines.ts';
import type { Requisition } from './records.ts';
import { askForDecision, ownRequisition } from './requisitionStatus.ts';

type Fields = Pick<Requisition, 'title' | 'reason' | 'needed_by' | 'amount' | 'category_id' | 'status'>;

/** Returns the id. A requisition that is changed after it was sent stays sent, and is decided again from the start. */
export function saveRequisition(ctx: ServiceContext, input: ChannelData<'requisitions.save'>): number {
  requireUser(ctx);
  const title = input.title.trim();
  if (title === '') throw invalid(msg('errors.requisitions.say_what_money'), { field: 'title' });

  return ctx.db.transaction(() => {
    const { lines, total } = priceLines(ctx, input.items);
    // An empty list has no largest line, so this also detects missing items, and it must be
    // checked before the total to give the fitting message.
    const largest = largestLine(lines);
    if (!largest) throw invalid(msg('errors.requisitions.requisition_needs_least_one_thing_being'));
    if (total <= 0) throw invalid(msg('errors.requisitions.requisition_more_than_nothing'));
    // Ownership and status are checked before the first write. Without an id nothing is loaded,
    // and `stored` being undefined marks a new requisition from here on.
    const stored = input.id ? editableRequisition(ctx, input.id) : undefined;
    // Blank optional texts become null. A stored status of `submitted` wins over a missing
    // `submit`, so an edit cannot quietly withdraw a sent requisition.
    const fields: Fields = {
      title,
      reason: input.reason?.trim() || null,
      needed_by: input.needed_by || null,
      amount: total,
      category_id: largest.category_id,
      status: input.submit || stored?.status === 'submitted' ? 'submitted' : 'draft',
    };

    const id = stored ? updateRequisition(ctx, stored, fields) : createRequisition(ctx, fields);
    // The lines refer to the requisition, so its row has to exist first.
    writeLines(ctx, 'expense_requisition_items', id, lines);
    saveValuesForId(ctx, 'expense_requisitions', id, input.custom_fields, { creating: !stored });
    // Comes last, when the row and its lines already hold the new amount that is to be decided.
    if (fields.status === 'submitted') askForDecision(ctx, id);
    return id;
  });
}

function editableRequisition(ctx: ServiceContext, id: number): Requisition {
  const stored = ownRequisition(
    ctx,
    id,
    msg('errors.requisitions.only_person_who_raised_requisition_change'),
  );
  if (stored.status !== 'draft' && stored.status !== 'submitted') {
    throw invalid(
      msg('errors.requisitions.before_status_requisition_no_longer', { before_status: stored.status }),
    );
  }
  return stored;
}

function createRequisition(ctx: ServiceContext, fields: Fields): number {
  // Only a new requisition takes a document number and a requester; an update touches neither, so
  // both stay with it for life.
  const numbered = { ...fields, reference_no: nextDocumentNumber(ctx, 'requisition') };
  const id = insertRow(ctx, 'expense_requisitions', { ...numbered, requested_by: requireUser(ctx).id });
  audit(ctx, 'requisition.created', 'expense_requisition', id, null, numbered);
  return id;
}

function updateRequisition(ctx: ServiceContext, { id, amount }: Requisition, fields: Fields): number {
  updateRow(ctx, 'expense_requisitions', id, { ...fields, state_since: null });
  // Of the old state only the amount is recorded, next to the full set of new fields.
  audit(ctx, 'requisition.updated', 'expense_requisition', id, { amount }, fields);
  // An approval given for the earlier amount must not count for the new one: a requisition waiting
  // at level 2 goes back to level 1.
  cancelApproval(ctx, 'requisition', id, 'Changed after it was sent');
  return id;
}
