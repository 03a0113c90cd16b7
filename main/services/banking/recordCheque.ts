/*
 * Enters one cheque, received or issued, and answers with the stored record. The input is rounded,
 * given its default dates and checked before the database is written to. Then one transaction
 * finds the party, stores the row, posts an issued cheque to the ledger and writes the audit
 * entry. A received cheque is only stored as pending here, with no posting of its own.
 */
import { type ChequeDirection, DEFAULT_COUNTER_ACCOUNT } from '../../../shared/expenses/statuses.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import { roundHalfUp } from '../../../shared/rounding.ts';
import type { ServiceContext } from '../../context.ts';
import { uuidOf } from '../../db/links.ts';
import { insertRow, type RowData, requireRow, updateRow } from '../../db/rows.ts';
import { asSameAct, nextTime } from '../../db/sameAct.ts';
import { invalid, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { today } from '../settings/clock.ts';
import { requireAccountCode, requireBank } from './bankAccounts.ts';
import { getCheque } from './chequeList.ts';
import { postIssuedCheque } from './chequePostings.ts';
import type { Cheque } from './records.ts';

type Input = ChannelData<'cheques.record'>;

export function recordCheque(ctx: ServiceContext, input: Input): Cheque {
  const user = requireUser(ctx);
  const { direction, cheque_no, bank_account_id } = input;
  // Rounded before the check below, so that 0.4 becomes 0 and is refused instead of being stored
  // as nothing.
  const amount = roundHalfUp(input.amount);
  const cheque_date = input.cheque_date || today(ctx);
  // An empty text counts as missing too. Without a due date the cheque is due on its own date,
  // which passes the check below.
  const due_date = input.due_date || cheque_date;
  if (cheque_no === '') throw invalid(msg('errors.cheques.number_required'), { field: 'cheque_no' });
  // Written this way round because NaN is not greater than 0 either, while `amount <= 0` would let
  // it through.
  if (!(amount > 0)) throw invalid(msg('errors.cheques.amount_required'), { field: 'amount' });
  if (direction !== 'received' && direction !== 'issued') throw invalid(msg('errors.cheques.bad_direction'));
  if (due_date < cheque_date) throw invalid(msg('errors.cheques.due_before_date'), { field: 'due_date' });

  // A refusal or a failed posting further down undoes the row as well, so no issued cheque stays
  // behind without its entry.
  return ctx.db.transaction(() => {
    const party = partyOf(ctx, direction, amount, input);
    if (bank_account_id) requireBank(ctx, bank_account_id);
    if (direction === 'issued') assertNumberFree(ctx, input);

    const record = () => {
      const id = insertRow(ctx, 'cheques', {
        ...party,
        cheque_no,
        direction,
        amount,
        cheque_date,
        due_date,
        bank_account_id,
        drawer_bank: (direction === 'received' && input.drawer_bank) || null,
        memo: input.memo || null,
        status: 'pending',
        recorded_by: user.id,
      });
      // The row has to exist first, since the posting starts from the cheque as read back by its
      // id. What the posting returns is then written onto that row.
      if (direction === 'issued') updateRow(ctx, 'cheques', id, postIssuedCheque(ctx, getCheque(ctx, id)));
      return id;
    };
    const id =
      direction === 'issued'
        ? asSameAct(ctx, nextTime(ctx.db, 'cheques', identityOf(ctx, input, amount)), record)
        : record();
    audit(ctx, 'cheque.recorded', 'cheque', id, null, {
      direction,
      cheque_no,
      amount,
      party_name: party.party_name,
    });
    return getCheque(ctx, id);
  });
}

/** Who the cheque is from or to, and which account it settles or is posted against. */
function partyOf(
  ctx: ServiceContext,
  direction: ChequeDirection,
  amount: number,
  input: Input,
): RowData<'cheques'> {
  const { party_name, customer_id, supplier_id } = input;
  // Comes before the direction, because a cheque for another purpose needs a name and an account
  // but neither customer nor supplier.
  if (input.purpose === 'other') {
    if (!party_name) throw invalid(msg('errors.cheques.party_required'), { field: 'party_name' });
    const counter_account = requireAccountCode(
      ctx,
      input.counter_account || DEFAULT_COUNTER_ACCOUNT[direction],
    );
    return { purpose: 'other', party_name, counter_account };
  }
  if (direction === 'issued') {
    if (!supplier_id) throw invalid(msg('errors.cheques.supplier_required'), { field: 'supplier_id' });
    const { name } = requireRow(ctx, 'suppliers', supplier_id, msg('errors.missing.supplier'));
    return { purpose: 'account', party_name: party_name || name, supplier_id };
  }
  if (!customer_id) throw invalid(msg('errors.cheques.customer_required'), { field: 'customer' });
  const { name, account_balance } = requireRow(ctx, 'customers', customer_id, msg('errors.missing.customer'));
  // A customer who owes 5000 can hand in a cheque for 5000, but not for 5001.
  if (amount > account_balance)
    throw invalid(msg('errors.cheques.more_than_owed', { name }), { field: 'amount' });
  return { purpose: 'account', party_name: party_name || name, customer_id };
}

/** Two computers that were apart may both enter one cheque. Those that differ in more than a name or a date are two. */
function identityOf(
  { db }: ServiceContext,
  { bank_account_id, cheque_no, purpose, supplier_id, counter_account }: Input,
  amount: number,
) {
  // Row ids are a computer's own, so the supplier and the bank account go in by uuid. Otherwise
  // the same cheque would not match between two computers.
  const payee = purpose === 'other' ? counter_account || null : uuidOf(db, 'suppliers', supplier_id ?? 0);
  return ['cheque', uuidOf(db, 'bank_accounts', bank_account_id ?? 0), cheque_no, amount, payee];
}

/** A cheque that was entered wrongly is cancelled, and entered again under the number on it. */
function assertNumberFree(ctx: ServiceContext, { bank_account_id, cheque_no }: Input): void {
  if (!bank_account_id) throw invalid(msg('errors.cheques.bank_required'), { field: 'bank_account_id' });
  // The number is taken per bank account, and a cancelled or deleted cheque gives it free again.
  const used = ctx.db
    .prepare(
      `SELECT 1 FROM cheques WHERE direction = 'issued' AND bank_account_id = ? AND cheque_no = ?
         AND status <> 'cancelled' AND deleted_at IS NULL`,
    )
    .get(bank_account_id, cheque_no);
  if (used) throw invalid(msg('errors.cheques.number_used', { number: cheque_no }), { field: 'cheque_no' });
}
