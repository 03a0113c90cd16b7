/*
 * Takes a cheque from one status to the next, together with the ledger entries and the audit
 * record that belong to it. All changes run through changeCheque, which loads the cheque, applies
 * the change and reads it again in one transaction. Clearing, bouncing and voiding also pass
 * through endCheque, as they share a single ending. A received cheque is posted when it clears; an
 * issued one has been posted before, so it is reversed when it bounces or is voided.
 */
import { awaitsBank, canDeposit, isOpenCheque } from '../../../shared/expenses/statuses.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import { english } from '../../../shared/i18n/english.ts';
import type { ServiceContext } from '../../context.ts';
import { updateRow } from '../../db/rows.ts';
import { asSameAct, isDoneElsewhere } from '../../db/sameAct.ts';
import { now } from '../../db/time.ts';
import { invalid, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { notify } from '../notifications/notifications.ts';
import { dayOf, today, whenPaid } from '../settings/clock.ts';
import { requireApprover } from '../users/supervisors.ts';
import { requireBank } from './bankAccounts.ts';
import { getCheque } from './chequeList.ts';
import { endOf, postReceivedCheque, reverseIssuedCheque } from './chequePostings.ts';
import type { Cheque } from './records.ts';

export function depositCheque(
  ctx: ServiceContext,
  { id, bank_account_id }: ChannelData<'cheques.deposit'>,
): Cheque {
  return changeCheque(ctx, id, (cheque) => {
    if (!canDeposit(cheque)) throw invalid(msg('errors.cheques.cannot_deposit'));
    const bank = requireBank(ctx, bank_account_id);
    // Days compare as text, and a cheque that is due today can go.
    if (cheque.due_date > today(ctx)) throw invalid(msg('errors.cheques.not_due', { date: cheque.due_date }));
    // The account chosen here is the one whose ledger code postReceivedCheque uses once the cheque
    // clears.
    updateRow(ctx, 'cheques', id, { status: 'deposited', bank_account_id, deposited_at: now() });
    audit(ctx, 'cheque.deposited', 'cheque', id, null, { bank: bank.name });
  });
}

export function clearCheque(ctx: ServiceContext, { id, cleared_on }: ChannelData<'cheques.clear'>): Cheque {
  return endCheque(ctx, id, (cheque) => {
    const received = cheque.direction === 'received';
    if (!awaitsBank(cheque))
      throw invalid(msg(received ? 'errors.cheques.deposit_first' : 'errors.cheques.cannot_clear'));
    // An issued cheque keeps the payment and entry ids it has, because the empty object adds no
    // columns to the update. The day given in cleared_on dates the entries of a received one,
    // while cleared_at is the moment of marking.
    const posted = received ? postReceivedCheque(ctx, cheque, cleared_on) : {};
    updateRow(ctx, 'cheques', id, { ...posted, status: 'cleared', cleared_at: now() });
    audit(ctx, 'cheque.cleared', 'cheque', id, null, { amount: cheque.amount });
  });
}

export function bounceCheque(
  ctx: ServiceContext,
  { id, reason, bounced_on }: ChannelData<'cheques.bounce'>,
): Cheque {
  assertReason(reason);
  return endCheque(ctx, id, (cheque) => {
    if (!awaitsBank(cheque)) throw invalid(msg('errors.cheques.cannot_bounce'));
    // Posts the reversal first, because the update stores its entry id.
    const { at, reversal_entry_id } = takeBack(ctx, cheque, 'bounced', bounced_on);
    updateRow(ctx, 'cheques', id, {
      status: 'bounced',
      bounced_at: at,
      bounce_reason: reason,
      reversal_entry_id,
    });
    audit(ctx, 'cheque.bounced', 'cheque', id, null, { reason, amount: cheque.amount });
    notify(ctx, {
      kind: 'cheque.due',
      level: 'warning',
      title: english('notifications.notice.cheque_bounced', { cheque: cheque.cheque_no }),
      body: `${cheque.party_name} · ${reason}`,
      entity: 'cheque',
      entity_id: id,
      dedupe_key: `cheque_bounced:${cheque.uuid}`,
    });
  });
}

/** Needs a PIN every time, also from somebody who may void cheques themselves. */
export function voidCheque(
  ctx: ServiceContext,
  { id, reason, voided_on, authorized_by }: ChannelData<'cheques.void'>,
): Cheque {
  assertReason(reason);
  const refusals = {
    needed: msg('errors.cheques.needs_approval'),
    notAllowed: msg('errors.cheques.approver_not_allowed'),
  };
  return endCheque(ctx, id, (cheque) => {
    // The approver is stored on the cheque and may be somebody other than the user who voids it.
    const approved_by = requireApprover(ctx, 'cheque.void', authorized_by, refusals, { everyTime: true }).id;
    if (!isOpenCheque(cheque)) throw invalid(msg('errors.cheques.cannot_void'));
    const { at, reversal_entry_id } = takeBack(ctx, cheque, 'cancelled', voided_on);
    updateRow(ctx, 'cheques', id, {
      status: 'cancelled',
      cancelled_at: at,
      cancel_reason: reason,
      approved_by,
      reversal_entry_id,
    });
    // `cheque` was loaded before the update, so this records the status that the voiding ended.
    audit(
      ctx,
      'cheque.voided',
      'cheque',
      id,
      { status: cheque.status },
      { reason, approved_by, amount: cheque.amount },
    );
  });
}

/** Only an issued cheque was posted before it was paid. It can't have come back before it was written. */
function takeBack(
  ctx: ServiceContext,
  cheque: Cheque,
  outcome: 'bounced' | 'cancelled',
  day: string | null | undefined,
): { at: string; reversal_entry_id: number | null } {
  // Nothing was posted for it yet, so there is no entry to reverse, and the day given is not used.
  if (cheque.direction === 'received') return { at: now(), reversal_entry_id: null };
  // The earlier of the date on the cheque and the day it was entered, as a cheque can be dated
  // ahead. Entered on 2026-09-01 and dated 2026-09-20, it counts as written on 2026-09-01.
  const written = [cheque.cheque_date, dayOf(ctx, cheque.created_at)].sort()[0]!;
  // Takes the later of the two days: 2026-08-28 becomes 2026-09-01, and 2026-09-05 stays. If no
  // day is given, whenPaid gets the missing value as it is.
  const { created_at, entry_date } = whenPaid(ctx, day && [day, written].sort()[1]);
  return { at: created_at, reversal_entry_id: reverseIssuedCheque(ctx, cheque, outcome, entry_date) };
}

function assertReason(reason: string): void {
  if (reason === '') throw invalid(msg('errors.cheques.reason_required'));
}

/** The bank pays or refuses a cheque once, however many computers are told. */
function endCheque(ctx: ServiceContext, id: number, end: (cheque: Cheque) => void): Cheque {
  return changeCheque(ctx, id, (cheque) => {
    // Clearing, bouncing and voiding use the same key, made from the uuid, so they count as one
    // act.
    const act = endOf(cheque);
    // Changes just the copy that is handed on, not the row: the checks in `end` then judge the
    // cheque as cleared, whatever is stored here.
    const status = isDoneElsewhere(ctx, act) ? 'cleared' : cheque.status;
    // bookPaidAfterAll looks up the entries of this act by their places 0 and 1, so the number and
    // order of entries posted in an ending matter.
    asSameAct(ctx, act, () => end({ ...cheque, status }));
  });
}

/** Runs a change in one transaction, and answers the cheque as it stands afterwards. */
function changeCheque(ctx: ServiceContext, id: number, change: (cheque: Cheque) => void): Cheque {
  requireUser(ctx);
  return ctx.db.transaction(() => {
    change(getCheque(ctx, id));
    // Read again because the object given to `change` still has the old status and names.
    return getCheque(ctx, id);
  });
}
